/*
 * Keeps a date as three row numbers and slides the wheels towards them. A button moves one number
 * by one, the length of the month is worked out again, and the new date is published as text.
 * Update only moves the picture and never changes the date.
 */
#include "app/features/profile/page/DateController.h"

#include "app/core/texts/LetterCase.h"
#include "runtime/core/Clock.h"
#include "runtime/templates/Expose.h"

namespace App {

EXPOSE(DateController, Component, _months, _days, _years, _rowTemplate, dist, smoothing, NextYear, PreviousYear,
       NextMonth, PreviousMonth, NextDay, PreviousDay)

namespace {

constexpr std::array<std::string_view, 12> Months{"Jan", "Feb", "Mar", "Apr", "May", "Jun",
                                                  "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"};

}

std::string_view DateController::GetMonth(int index) {
    return Months.at(std::size_t(index));
}

void DateController::Awake() {
    for (auto month : Months)
        AddRow(*_months, month);
    for (int day = 1; day <= totalMonthDays; ++day)
        AddRow(*_days, std::to_string(day));
    for (int year = minYear; year <= maxYear; ++year)
        AddRow(*_years, std::to_string(year));
}

void DateController::AddRow(SceneObject& wheel, std::string_view label) {
    // Rows hang downwards in order of creation: with dist 90 the first lies at 0 and the third at
    // -180.
    const float y = -dist * float(wheel.ChildCount());
    Text& row = Instantiate(*_rowTemplate, {&wheel});
    row.SetText(label);
    row.Object().SetName(std::string(label));
    row.Object().SetAnchoredPosition({0, y});
    row.Object().SetActive(true);
}

void DateController::Update() {
    // Covers a share of the remaining way: 0.02 s at smoothing 5 gives 0.1, so a wheel at 0 bound
    // for 180 moves to 18. The clamp stops a long frame from overshooting.
    const float part = Clamp01(Time::Delta() * smoothing);
    for (auto [wheel, row] : {std::pair(_months, currentMonth), {_days, currentDay}, {_years, currentYear}}) {
        const Vec2 now = wheel->AnchoredPosition();
        wheel->SetAnchoredPosition({now.x, now.y + (dist * float(row) - now.y) * part});
    }
}

void DateController::Init(std::string_view month, int day, int year) {
    for (std::size_t i = 0; i < Months.size(); ++i)
        if (EqualsIgnoringCase(Months[i], month)) currentMonth = int(i);
    // 1990 becomes row 70, and 2010 is held at 2004, row 84. A month name that matches none leaves
    // the month as it was.
    currentYear = std::clamp(year, minYear, maxYear) - minYear;
    currentDay = std::max(day, 1) - 1;
    UpdateMonthLength();
}

void DateController::Turn(int& index, int step, int count) {
    // The wheels do not wrap: a step beyond either end changes and publishes nothing.
    if (index + step < 0 || index + step >= count) return;
    index += step;
    UpdateMonthLength();
    OnChangeDate.OnNext(GetCurrentDate());
}

void DateController::UpdateMonthLength() {
    using namespace std::chrono;
    totalMonthDays = int(unsigned((year(minYear + currentYear) / (currentMonth + 1) / last).day()));
    // Surplus day rows are hidden, not destroyed, so a longer month can show them again.
    for (int row = 0; row < _days->ChildCount(); ++row)
        _days->Child(row).SetActive(row < totalMonthDays);
    if (currentDay < totalMonthDays) return;
    // A day the month lacks falls back to the first, not to the last: Jan 31 turned to February
    // becomes Feb 01.
    currentDay = 0;
    OnChangeDate.OnNext(GetCurrentDate());
}

std::string DateController::GetCurrentDate() const {
    return fmt::format("{} {:02} {}", GetMonth(currentMonth), currentDay + 1, minYear + currentYear);
}

std::string DateController::GetCurrentDateInServerFormat() const {
    return fmt::format("{}-{:02}-{:02}", minYear + currentYear, currentMonth + 1, currentDay + 1);
}

}
