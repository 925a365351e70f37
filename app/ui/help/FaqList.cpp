/*
 * Builds one row for each question of a category and resizes row and list as answers open and
 * close. Show turns addresses in an answer into link tags through CheckForLinks and ShortLink.
 * TextLinks later reads the address back from the tapped text and opens it.
 */
#include "app/ui/help/FaqList.h"

#include "app/core/texts/LetterCase.h"
#include "runtime/core/Log.h"
#include "runtime/data/JsonFields.h"
#include "runtime/device/Device.h"
#include "runtime/templates/Expose.h"

#include <regex>

namespace App {

JSON_FIELDS(HelpPopupModel::Question, JSON_KEYS(HelpPopupModel::Question, Title, Answer))
JSON_FIELDS(HelpPopupModel::Category, JSON_KEYS(HelpPopupModel::Category, Name, Questions))
JSON_FIELDS(HelpPopupModel::FAQData, JSON_KEYS(HelpPopupModel::FAQData, Categories))
JSON_FIELDS(HelpPopupModel, JSON_KEYS(HelpPopupModel, FAQ, HowToPlay))
EXPOSE(OV_FAQQuestion, Component, QuestionTitle, ExpendedQuestionTitle, ExpendedQuestionAnswer, QuestionExpendedPanel,
       QuestionClosedPanel, QuestionButton)
EXPOSE(TextLinks, Component)
EXPOSE(FaqList, Component, _questionTemplate)

namespace {

void SetHeight(SceneObject& object, float height) {
    object.SetSize({object.Size().x, height});
}

}

void TextLinks::OnPointerClick(const PointerEvent& event) {
    const std::string link(Get<Text>()->LinkAt(event.world));
    if (link.empty()) return;
    const std::string address = LowerCase(link).starts_with("www.") ? "http://" + link : link;
    Log::Info("Open link {}", address);
    Device::OpenUrl(address);
}

void FaqList::Show(const HelpPopupModel::Category& category) {
    // The list is emptied before the old rows go, so the indices below start from 0 again.
    for (auto& question : std::exchange(_questions, {}))
        question->DestroyNow();
    SceneObject& content = *_questionTemplate->Object().Parent();
    // The template stays hidden in the list; its copies are switched on once they are filled.
    _questionTemplate->Object().SetActive(false);
    for (const auto& [title, answer] : category.Questions) {
        OV_FAQQuestion& question = Instantiate(*_questionTemplate, {&content});
        question.QuestionIndex = int(_questions.size());
        question.QuestionTitle->SetText(title);
        question.ExpendedQuestionTitle->SetText(title);
        question.ExpendedQuestionAnswer->SetText(CheckForLinks(answer));
        question.QuestionButton->onClick.Add(question, [this, &question] { OnQuestionClick(question); });
        question.Object().SetName(fmt::format("Question{}", question.QuestionIndex + 1));
        question.Object().SetActive(true);
        _questions.push_back(&question.Object());
    }
    // One row more than there are questions: four give 5 * 130 = 650.
    SetHeight(content, float(_questions.size() + 1) * TemplateObjectHeight);
}

void FaqList::OnQuestionClick(OV_FAQQuestion& question) {
    Log::Info("Question '{}' was clicked!", question.QuestionTitle->GetText());
    const bool opens = !question.QuestionExpendedPanel->IsActive();
    question.QuestionExpendedPanel->SetActive(opens);
    question.QuestionClosedPanel->SetActive(!opens);

    const Text& answer = *question.ExpendedQuestionAnswer;
    // Measured at the label's present width, since wrapping decides the height.
    const float more = opens ? answer.PreferredSize(answer.Object().Size().x).y + QuestionTotalGapsHeight : 0;
    SceneObject &row = question.Object(), &content = *row.Parent();
    // The list swaps the row's old height for the new one, so it must come before the row is
    // resized. An answer 100 high makes the row 130 + 100 + 42 = 272 and the list 142 taller;
    // closing takes the same 142 away.
    SetHeight(content, content.Size().y - row.Size().y + TemplateObjectHeight + more);
    SetHeight(row, TemplateObjectHeight + more);
}

std::string FaqList::CheckForLinks(const std::string& text) {
    static const std::regex link(R"(((http://|https://|www\.)([A-Z0-9.-:]{1,})\.[0-9A-Z?;~&#=\-_\./]{2,}))",
                                 std::regex::icase);
    std::string linked;
    auto rest = text.cbegin();
    // Each round copies the text before a match unchanged and goes on right behind it; what
    // follows the last match is appended at the end.
    for (std::smatch match; std::regex_search(rest, text.cend(), match, link); rest = match[0].second)
        linked += match.prefix().str() + ShortLink(match.str());
    return linked.append(rest, text.cend());
}

std::string FaqList::ShortLink(const std::string& link) {
    constexpr std::size_t Longest = 28, Start = 9, End = 16;
    // A link of 40 characters shows its first 9, three dots and its last 16, which makes 28 again.
    // Only the label is cut; the tag keeps the full address for the tap.
    const std::string label =
        link.size() <= Longest ? link : link.substr(0, Start) + "..." + link.substr(link.size() - End);
    return fmt::format(R"(<#7f7fe5><u><link="{0}">{1}</link></u></color>)", link, label);
}

}
