// Questions and answers, how to play, and the ways to support. Its texts are downloaded each time that it opens.
#pragma once

#include "app/ui/help/FaqList.h"
#include "app/ui/popups/Popup.h"
#include "runtime/streams/Container.h"
#include "runtime/ui/ScrollView.h"

namespace App {

// Declares the help popup, which switches between a main screen, the questions and the text on how
// to play. The two text screens draw on m_HelpData, which stays empty until the downloaded file is
// ready, so their buttons ask through OpenWhenReady. The way back to the main screen calls
// OpenScreen directly and waits for nothing.
struct HostsConfig;
class IServerConnection;
class PurchaseRecovery;
class ServerEnvironmentInfo;

// OnCategoryClick receives this whole component, so the index travels together with the label and
// the button.
class OV_FAQCategory : public Component {
public:
    int CategoryIndex = 0;
    Ref<Text> CategoryName;
    Ref<Button> CategoryButton;
};

class HelpPopup : public Popup {
public:
    enum eHelpScreen { MAIN_SCREEN, FAQ_SCREEN, HOW_TO_PLAY_SCREEN };

    void Init(std::shared_ptr<PopupSettings> settings) override;

private:
    void DownloadHelpFile();
    void OnHelpFile(const std::string& text);
    void OpenWhenReady(eHelpScreen screen);
    void OpenScreen(eHelpScreen screen);
    void BuildCategories();
    void ShowHowToPlay();
    void OnCategoryClick(const OV_FAQCategory& category);

    // This click and the next go through OpenWhenReady rather than OpenScreen, because the player
    // can tap before m_HelpData is filled.
    void OnFAQClick() { OpenWhenReady(FAQ_SCREEN); }
    void OnHowToPlayClick() { OpenWhenReady(HOW_TO_PLAY_SCREEN); }
    void BackToMain() { OpenScreen(MAIN_SCREEN); }
    void BackToCategories();
    void RestorePurchases();
    void ContactSupport();

    Injected<HostsConfig> _hosts;
    Injected<ServerEnvironmentInfo> _serverEnvironmentInfo;
    Injected<IServerConnection> _connection;
    Injected<PurchaseRecovery> _purchaseRecovery;

    Ref<SceneObject> m_MainPopup, m_FAQPopup, m_HowToPlayPopup;
    Ref<Text> m_RestoredInfo;
    Ref<SceneObject> m_CategoriesPanel, m_CategoriesScrollbar;
    Ref<ScrollView> m_CategoriesScrollRect;
    Ref<OV_FAQCategory> m_CategoryTemplate;
    Ref<SceneObject> m_QuestionsPanel;
    Ref<Text> m_QuestionsPanelTitle;
    Ref<ScrollView> m_QuestionsScrollRect;
    Ref<FaqList> _questions;
    Ref<Text> m_HowToPlayText;
    Ref<SceneObject> m_HowToPlayContent;

    std::optional<HelpPopupModel> m_HelpData; // none until the file is ready
    std::vector<Ref<SceneObject>> m_CategoryGameObjects;
    bool _hasDownloadFailed = false; // it begins anew when the player asks
    // Kept as a member so that the wait can be stopped or replaced by a later one.
    TimerHandle _waitingForFile;
};

}
