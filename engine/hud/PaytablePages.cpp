/*
 * Turns a page in a routine that waits for the picture, shows it and only then asks for the rest,
 * so the wanted page does not have to share the start with them.
 */
#include "engine/hud/PaytablePages.h"

namespace KVR::SlotEngine::Client {

namespace {

AwaitedPicture Await(const Asset<Sprite>& page) {
    return AwaitedPicture(page ? page->texture : nullptr);
}

}

void PaytablePages::Close() {
    _turning.Stop();
    _pages.clear();
    _awaited.clear();
}

void PaytablePages::TurnTo(std::size_t page, Owner& reader, std::function<void()> show) {
    // A turn that still waits is dropped, or its page could appear after a later one.
    _turning.Stop();
    _turning = StartRoutine(reader, ShowWhenReady(page, std::move(show)));
}

Routine PaytablePages::ShowWhenReady(std::size_t page, std::function<void()> show) {
    const AwaitedPicture wanted = Await(page < _pages.size() ? _pages[page] : nullptr);
    while (!wanted.IsReady())
        co_await NextFrame();
    show();
    // Done once for each opening, as Close empties the list.
    if (_awaited.empty()) std::ranges::transform(_pages, std::back_inserter(_awaited), Await);
}

}
