/*
 * Builds a paytable popup from a list of pictures. Init takes over the given sprites, copies a
 * page and a dot from their templates for each picture, and opens the first page. Turning pages
 * then only switches copies on and off and swaps the dots' sprites; the arrows reach ShowPage
 * through NextPage and PreviousPage.
 */
#include "app/ui/dialogs/PaytablePopup.h"

#include "app/ui/ViewSample.h"

namespace App {

namespace {

// The dots share the row; a negative spacing draws a few together.
constexpr float DotDistance = 80, DotsWidth = 645;

void Dress(Image& button, const Asset<Sprite>& normal, const Asset<Sprite>& pressed) {
    // Without a normal sprite the pressed one is ignored too, so that the button keeps a matching
    // pair.
    if (!normal) return;
    button.SetSprite(normal);
    button.Get<Button>()->SetSprites(pressed, nullptr);
}

Image& CopyOf(const Image& original, Asset<Sprite> picture) {
    // Placed beside the template, under the same parent.
    Image& copy = Instantiate(original, {original.Object().Parent()});
    copy.SetSprite(std::move(picture));
    return copy;
}

}

EXPOSE(PaytablePopup, Popup, m_ReturnButton, m_ArrowLeft, m_ArrowRight, m_PageTemplate, m_DotTemplate,
       m_DotsLayoutGroup, m_DotSprite, m_DotEmptySprite, NextPage, PreviousPage)

void PaytablePopup::Init(std::shared_ptr<PopupSettings> settings) {
    Popup::Init(settings);
    const auto own = std::dynamic_pointer_cast<Settings>(settings);
    if (!own) return;
    KeepRoomAlive();
    // Replaced before MakeDots and ShowPage, which read both dot sprites.
    if (own->Dot) m_DotSprite = own->Dot;
    if (own->DotEmpty) m_DotEmptySprite = own->DotEmpty;
    Dress(*m_ReturnButton, own->Button, own->ButtonPressed);
    Dress(*m_ArrowLeft, own->Arrow, own->ArrowPressed);
    Dress(*m_ArrowRight, own->Arrow, own->ArrowPressed);
    MakePages(own->Pages);
    MakeDots();
    ShowPage(0);
}

void PaytablePopup::MakePages(const std::vector<Asset<Sprite>>& pictures) {
    // Each new page becomes the first sibling, so the pages stand in reverse order, ahead of the
    // template.
    for (auto& picture : pictures)
        m_Pages.emplace_back(&CopyOf(*m_PageTemplate, picture))->Object().SetAsFirstSibling();
    m_PageTemplate->Object().SetActive(false);
}

void PaytablePopup::MakeDots() {
    // One dot for each page: ShowPage uses the same index for both lists.
    while (m_Dots.size() < m_Pages.size())
        m_Dots.push_back(&CopyOf(*m_DotTemplate, m_DotEmptySprite));
    m_DotTemplate->Object().SetActive(false);
    // Five dots give 400 - 645 = -245; from nine on, 720 - 645 = 75 is cut to 0.
    m_DotsLayoutGroup->SetSpacing(std::min(float(m_Dots.size()) * DotDistance - DotsWidth, 0.0f));
}

void PaytablePopup::ShowPage(std::size_t page) {
    // Without pages the remainder below would divide by zero.
    if (m_Pages.empty()) return;
    // Of three pages, next from the last is 3 % 3 = 0, and previous from the first is (0 + 3 - 1)
    // % 3 = 2.
    m_CurrentPage = page % m_Pages.size();
    for (std::size_t i = 0; i < m_Pages.size(); ++i) {
        m_Pages[i]->Object().SetActive(i == m_CurrentPage);
        m_Dots[i]->SetSprite(i == m_CurrentPage ? m_DotSprite : m_DotEmptySprite);
    }
}

namespace {

Routine ShowSample(IPopupManager* popups) {
    auto settings = std::make_shared<PaytablePopup::Settings>();
    // The pictures load one after another, and the popup opens once it has them all.
    for (auto page : {"title/free-spins", "title/big-win", "title/mega-win"})
        settings->Pages.push_back(co_await Assets::Load<Sprite>(page));
    popups->ShowPopup("PaytablePopup", settings);
}

const ViewSample sample("PaytablePopup", [](Container& services) {
    StartRoutine(*Scene::Roots().front(), ShowSample(&services.Resolve<IPopupManager>()));
});

}

}
