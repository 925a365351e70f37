#include "app/lobby/categories/CategoryPanel.h"

#include "app/lobby/categories/CategoryHandler.h"
#include "runtime/templates/Expose.h"

namespace App {

EXPOSE(CategoryPanel, Component, SeMachinesContainer, PromosContainer, _scrollRect)

void CategoryPanel::Init(const LobbyData& data, std::shared_ptr<CategoryHandler> handler) {
    _handler = std::move(handler);
    _handler->Init(*this, data);
}

void CategoryPanel::ScrollToMachine(const Component& tile) {
    _scrolling.Stop();
    _scrolling = StartRoutine(ScrollTo(&tile.Object()));
}

// The whole strip's length in a second.
Routine CategoryPanel::ScrollTo(Ref<const SceneObject> tile) {
    co_await NextFrame(); // a strip that was just made or shown has its places then
    if (!tile) co_return;
    _scrollRect->StopMoving();
    const float direction = tile->Position().x < 0 ? -1 : 1;
    while (tile && tile->Position().x * direction > 0 && !_scrollRect->IsDragging()) {
        const float before = _scrollRect->NormalizedPosition().x, left = tile->Position().x;
        const float position = before + direction * Time::Delta();
        _scrollRect->SetHorizontalPosition(Clamp01(position));
        const float moved = left - tile->Position().x;
        if (std::abs(moved) > std::abs(left)) // a long frame has led it past the middle
            _scrollRect->SetHorizontalPosition(std::lerp(before, Clamp01(position), left / moved));
        if (position <= 0 || position >= 1 || _scrollRect->NormalizedPosition().x == 0) co_return;
        co_await NextFrame();
    }
}

}
