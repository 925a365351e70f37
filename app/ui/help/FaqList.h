// Questions that open to their answers, in a list that scrolls. Addresses in answers become links.
#pragma once

#include "app/Runtime.h"
#include "runtime/input/PointerEvent.h"
#include "runtime/text/Text.h"
#include "runtime/ui/Button.h"

namespace App {

struct HelpPopupModel {
    struct Question {
        std::string Title, Answer;
    };
    struct Category {
        std::string Name;
        std::vector<Question> Questions;
    };
    struct FAQData {
        std::vector<Category> Categories;
    };
    FAQData FAQ;
    std::string HowToPlay;
};

class OV_FAQQuestion : public Component {
public:
    int QuestionIndex = 0;
    Ref<Text> QuestionTitle, ExpendedQuestionTitle, ExpendedQuestionAnswer;
    Ref<SceneObject> QuestionExpendedPanel, QuestionClosedPanel;
    Ref<Button> QuestionButton;
};

// Beside a text that takes touches: a tap on one of its links opens that.
class TextLinks : public Component, public PressHandler {
public:
    void OnPointerClick(const PointerEvent& event) override;
};

class FaqList : public Component {
public:
    static constexpr float TemplateObjectHeight = 130, QuestionTotalGapsHeight = 42;

    void Show(const HelpPopupModel::Category& category); // in place of those before
    void OnQuestionClick(OV_FAQQuestion& question);

    static std::string CheckForLinks(const std::string& text);
    static std::string ShortLink(const std::string& link);

private:
    Ref<OV_FAQQuestion> _questionTemplate; // the content of the list holds it
    std::vector<Ref<SceneObject>> _questions;
};

}
