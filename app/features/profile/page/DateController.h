// Three wheels for a birthday.
#pragma once

#include "app/Runtime.h"
#include "runtime/streams/Subject.h"
#include "runtime/text/Text.h"

namespace App {

class DateController : public Component {
public:
    static inline Subject<std::string> OnChangeDate; // as GetCurrentDate has it
    // An index outside 0 to 11 throws, so callers check the month first.
    static std::string_view GetMonth(int index);     // from 0

    void Init(std::string_view month, int day, int year);
    // The count includes both end years: 2004 - 1920 + 1 makes 85 rows.
    void NextYear() { Turn(currentYear, 1, maxYear - minYear + 1); }
    void PreviousYear() { Turn(currentYear, -1, maxYear - minYear + 1); }
    void NextMonth() { Turn(currentMonth, 1, 12); }
    void PreviousMonth() { Turn(currentMonth, -1, 12); }
    void NextDay() { Turn(currentDay, 1, totalMonthDays); }
    void PreviousDay() { Turn(currentDay, -1, totalMonthDays); }

    std::string GetCurrentDate() const;               // "Feb 07 1990"
    std::string GetCurrentDateInServerFormat() const; // "1990-02-07"

private:
    // A year's row is its distance from minYear, so changing minYear shifts what currentYear
    // means.
    static constexpr int minYear = 1920, maxYear = 2004;

    void Awake() override;
    void Update() override;
    void AddRow(SceneObject& wheel, std::string_view label);
    // Takes one of the current fields by reference, so the month length is worked out from the
    // moved value.
    void Turn(int& index, int step, int count);
    void UpdateMonthLength();

    Ref<SceneObject> _months, _days, _years; // the wheels' contents
    Ref<Text> _rowTemplate;
    float dist = 90, smoothing = 5;

    int currentMonth = 0, currentDay = 0, currentYear = 0; // rows, from 0
    // Also the limit for NextDay. Starting at 31 lets Awake build a row for every possible day.
    int totalMonthDays = 31;
};

}
