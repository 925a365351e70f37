/*
 * Downloads the help texts and shows them as a main screen, a list of categories with their
 * questions, and a page on how to play. Init starts the download, and OpenWhenReady holds back a
 * screen until the parsed data is there. OpenScreen then switches the panels and builds the
 * content anew from that data, so the methods behind it read m_HelpData without a check. Restoring
 * purchases and contacting support do not depend on the file.
 */
#include "app/ui/help/HelpPopup.h"

#include "app/core/components/ScreenRatio.h"
#include "app/core/config/HostsConfig.h"
#include "app/core/config/ReadFromFileHelper.h"
#include "app/core/session/SessionUtils.h"
#include "app/core/texts/RichText.h"
#include "app/features/purchases/PurchaseRecovery.h"
#include "app/net/connection/IServerConnection.h"
#include "app/net/connection/ServerEnvironmentInfo.h"

namespace App {

EXPOSE(OV_FAQCategory, Component, CategoryName, CategoryButton)
EXPOSE(HelpPopup, Popup, m_MainPopup, m_FAQPopup, m_HowToPlayPopup, m_RestoredInfo, m_CategoriesPanel,
       m_CategoriesScrollbar, m_CategoriesScrollRect, m_CategoryTemplate, m_QuestionsPanel, m_QuestionsPanelTitle,
       m_QuestionsScrollRect, _questions, m_HowToPlayText, m_HowToPlayContent, OnFAQClick, OnHowToPlayClick, BackToMain,
       BackToCategories, RestorePurchases, ContactSupport)

namespace {

constexpr float TabletScale = 0.75f;
constexpr float RowHeight = FaqList::TemplateObjectHeight, CategoriesMargin = 70;
constexpr std::size_t CategoriesInSight = 5;
constexpr float RestoredFade = 0.5f, RestoredStay = 3;

}

void HelpPopup::Init(std::shared_ptr<PopupSettings> settings) {
    Popup::Init(std::move(settings));
    const DeviceTypes shape = ScreenRatioHelper::GetScreenRatio();
    Log::Info("Device Type: {}", EnumName(shape));
    // The questions screen is left out of the scaling and keeps its size.
    if (shape == DeviceTypes::Tablet)
        for (auto& screen : {m_MainPopup, m_HowToPlayPopup})
            screen->SetLocalScale({TabletScale, TabletScale, 1});
    DownloadHelpFile();
}

void HelpPopup::DownloadHelpFile() {
    // Cleared at the start, so a failure refers to the latest download and a running one is not
    // taken for failed.
    _hasDownloadFailed = false;
    ReadFromFileHelper::Download(*this, _hosts->ConfigFile(ReadFromFileHelper::HelpFile),
                                 [this](const std::string& text) { OnHelpFile(text); });
}

// A file that cannot be read throws, and comes again as an empty one.
void HelpPopup::OnHelpFile(const std::string& text) {
    // An empty text is the sign of failure; it leaves m_HelpData unset and lets the next request
    // for a screen try again.
    _hasDownloadFailed = text.empty();
    if (text.empty()) return Log::Info("{}", Utils_StringHexCodes::RedBold("Error: Help file is null or empty!"));
    Log::Info("Help file download success!");
    m_HelpData = FromJson<HelpPopupModel>(Json::Parse(text));
    Log::Info("{}", text);
}

void HelpPopup::OpenWhenReady(eHelpScreen screen) {
    // Drops the former wait, so if the player asks for two screens before the file arrives, only
    // the later one opens.
    _waitingForFile.Stop();
    if (m_HelpData) return OpenScreen(screen);
    // Only a failed download is repeated; one under way is simply waited for. Should the repeat
    // fail too, the wait goes on until a screen is asked for again.
    if (_hasDownloadFailed) DownloadHelpFile();
    _waitingForFile = When(
        *this, [this] { return m_HelpData.has_value(); }, [this, screen] { OpenScreen(screen); });
}

void HelpPopup::OpenScreen(eHelpScreen screen) {
    KeepRoomAlive(screen != MAIN_SCREEN);
    m_MainPopup->SetActive(screen == MAIN_SCREEN);
    m_FAQPopup->SetActive(screen == FAQ_SCREEN);
    m_HowToPlayPopup->SetActive(screen == HOW_TO_PLAY_SCREEN);
    // Rows go on every change of screen, even to the same one, and BuildCategories starts with an
    // empty list. Otherwise the indices would no longer match the data.
    for (auto& category : std::exchange(m_CategoryGameObjects, {}))
        category->DestroyNow();
    if (screen == FAQ_SCREEN) BuildCategories();
    if (screen == HOW_TO_PLAY_SCREEN) ShowHowToPlay();
}

void HelpPopup::BuildCategories() {
    BackToCategories();
    SceneObject& content = m_CategoriesScrollRect->Content();
    const auto& categories = m_HelpData->FAQ.Categories;
    for (const auto& given : categories) {
        OV_FAQCategory& category = Instantiate(*m_CategoryTemplate, {&content});
        // The count before this row is added equals its position in the data, which
        // OnCategoryClick uses to look the category up.
        const int index = category.CategoryIndex = int(m_CategoryGameObjects.size());
        category.CategoryName->SetText(given.Name);
        category.CategoryButton->onClick.Add(category, [this, &category] { OnCategoryClick(category); });
        SceneObject& row = category.Object();
        row.SetName(fmt::format("Category{}", index + 1));
        // Rows are placed by hand, counted from the template's position: the third sits 2 * 130 =
        // 260 below it.
        row.SetAnchoredPosition(row.AnchoredPosition() - Vec2{0, RowHeight * float(index)});
        row.SetActive(true);
        m_CategoryGameObjects.push_back(&row);
    }
    // Six categories need 6 * 130 + 70 = 850. Six is also the first count that scrolls and shows
    // the scrollbar.
    content.SetSize({content.Size().x, RowHeight * float(categories.size()) + CategoriesMargin});
    m_CategoriesScrollRect->SetVerticalPosition(1);
    m_CategoriesScrollRect->SetEnabled(categories.size() > CategoriesInSight);
    m_CategoriesScrollbar->SetActive(categories.size() > CategoriesInSight);
}

void HelpPopup::OnCategoryClick(const OV_FAQCategory& category) {
    // Refers into m_HelpData rather than copying, so the category is read while the data stays in
    // place.
    const auto& chosen = m_HelpData->FAQ.Categories[category.CategoryIndex];
    Log::Info("Category '{}' was clicked!", chosen.Name);
    m_QuestionsPanelTitle->SetText(chosen.Name);
    m_CategoriesPanel->SetActive(false);
    m_QuestionsPanel->SetActive(true);
    _questions->Show(chosen);
    m_QuestionsScrollRect->SetVerticalPosition(1);
}

void HelpPopup::BackToCategories() {
    m_CategoriesPanel->SetActive(true);
    m_QuestionsPanel->SetActive(false);
}

void HelpPopup::ShowHowToPlay() {
    m_HowToPlayText->SetText(m_HelpData->HowToPlay);
    // The text's height at its present width becomes the height of the content, so the page is as
    // long as what is written on it.
    const float height = m_HowToPlayText->PreferredSize(m_HowToPlayText->Object().Size().x).y;
    m_HowToPlayContent->SetSize({m_HowToPlayContent->Size().x, height});
}

void HelpPopup::RestorePurchases() {
    _purchaseRecovery->RestoreApplePurchases(Bound(*this, [this] {
        // Without this, the delayed fade-out of an earlier restore could hide the new message too
        // soon.
        Tween::StopAll(*m_RestoredInfo);
        Tween::Fade(*m_RestoredInfo, 1, RestoredFade);
        // The delay counts from now, not from the end of the fade-in: visible after 0.5 seconds,
        // fading from 3, gone at 3.5.
        Tween::Fade(*m_RestoredInfo, 0, RestoredFade).SetDelay(RestoredStay);
    }));
}

void HelpPopup::ContactSupport() {
    // Passes the same support id that the connection gives elsewhere, along with the support page
    // of the current server environment.
    OV_SessionUtils::ContactSupport(_serverEnvironmentInfo->GetCurrentSupportPageUrl(), _connection->SupportId());
}

}
