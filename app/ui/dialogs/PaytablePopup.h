// A machine's paytable as pictures, page by page. The slot engine has another of its own.
#pragma once

#include "app/ui/popups/Popup.h"
#include "runtime/ui/Image.h"
#include "runtime/ui/Layout.h"

namespace App {

class PaytablePopup : public Popup {
public:
    // Where a button's or a dot's picture is left out, the kit's stays.
    struct Settings : PopupSettings {
        std::vector<Asset<Sprite>> Pages;
        Asset<Sprite> Button, ButtonPressed, Arrow, ArrowPressed, Dot, DotEmpty;
    };

    void Init(std::shared_ptr<PopupSettings> settings) override;

private:
    void MakePages(const std::vector<Asset<Sprite>>& pictures);
    void MakeDots();
    void NextPage() { ShowPage(m_CurrentPage + 1); }
    void PreviousPage() { ShowPage(m_CurrentPage + m_Pages.size() - 1); }
    void ShowPage(std::size_t page); // round and round

    Ref<Image> m_ReturnButton, m_ArrowLeft, m_ArrowRight, m_PageTemplate, m_DotTemplate;
    Ref<HorizontalLayout> m_DotsLayoutGroup;
    Asset<Sprite> m_DotSprite, m_DotEmptySprite;

    std::vector<Ref<Image>> m_Pages, m_Dots;
    std::size_t m_CurrentPage = 0;
};

}
