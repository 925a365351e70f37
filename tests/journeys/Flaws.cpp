/*
 * Turns what the current frame shows into a list of sentences, one for each flaw. The renderer's
 * drawables are first narrowed down to those a player could notice, each paired with its box in
 * screen pixels, and their drawing order is kept, because later ones count as lying above earlier
 * ones. Each text is then checked against its own place, the screen's edge and whatever was drawn
 * after it. Controls are gathered from the scene instead, as they are not drawables. The answer
 * holds only for the frame at hand.
 */
#include "tests/journeys/Flaws.h"

#include "runtime/draw/Renderer.h"
#include "runtime/draw/SpriteRenderer.h"
#include "runtime/ui/CanvasGroup.h"
#include "runtime/ui/ScrollView.h"
#include "tests/journeys/Journey.h"

namespace Tests {

namespace {

constexpr float Faint = 0.5f;   // alpha
// In a place 100 wide, letters may be up to 104 wide before they count as running out.
constexpr float Slack = 1.04f;  // of a text's place
constexpr float Leading = 0.2f; // of a line's height: the empty room above and below its letters
constexpr float Touching = 4;   // pixels

struct Seen {
    const Drawable* drawn;
    Box box; // on the screen
};

// Both corners go through Include, so the box comes out well formed even where the view turns an
// axis over. A turned object gets the upright box around it, which is larger than the object.
Box OnScreen(const SceneObject& object, Box local) {
    const View view = ViewOf(object);
    const Box world = object.ToWorld().Apply(local);
    Box screen;
    screen.Include(view.WorldToScreen(world.min));
    screen.Include(view.WorldToScreen(world.max));
    return screen;
}

// Boxes that do not meet give a max below the min, hence a negative side: the spans 0 to 10 and 15
// to 20 give 15 to 10, a width of -5.
Box Common(Box a, Box b) {
    return {{std::max(a.min.x, b.min.x), std::max(a.min.y, b.min.y)},
            {std::min(a.max.x, b.max.x), std::min(a.max.y, b.max.y)}};
}

bool IsSeen(const SceneObject& object, Vec2 world, float alpha = 1) {
    for (const SceneObject* above = &object; above; above = above->Parent())
        for (const DrawScope* scope : above->GetAll<DrawScope>()) {
            if (!scope->IsEnabled()) continue;
            if (above != &object && !scope->Shows(world)) return false;
            if (auto* group = dynamic_cast<const CanvasGroup*>(scope)) alpha *= group->Alpha();
        }
    return alpha >= Faint;
}

// Compares areas: with 0.02 allowed, a box of 200 by 50 is reported when the common area comes out
// below 9,800. What sits in a scroll view is exempt, since it may be scrolled partly out.
bool LeavesScreen(const SceneObject& object, Box box, float allowed) {
    if (object.GetInParents<ScrollView>()) return false;
    const Box shown = Common(box, Box::FromSize({}, ViewOf(object).pixels));
    return shown.Width() * shown.Height() < box.Width() * box.Height() * (1 - allowed);
}

Box Letters(const Text& text) {
    Box box = text.TextBox();
    const float empty = text.CaretAt(0).Height() * Leading;
    box.min.y += empty, box.max.y -= empty;
    return box;
}

// The field is looked up by name at run time, so renaming it in Text breaks this without a
// compiler error, and T must be the field's own type.
template <class T>
T FieldOf(const Text& text, std::string_view name) {
    return *text.Class().Field(name)->As<T>(const_cast<Text&>(text));
}

std::vector<Seen> WhatIsDrawn() {
    std::vector<Seen> all;
    for (int i = 0, count = Renderer::Get().DrawnCount(); i < count; ++i) {
        const Drawable* drawn = Renderer::Get().Drawn(i);
        if (!drawn || !drawn->IsVisible()) continue;
        auto* text = dynamic_cast<const Text*>(drawn);
        if (text ? text->CharacterCount() == 0
                 : !dynamic_cast<const Image*>(drawn) && !dynamic_cast<const SpriteRenderer*>(drawn))
            continue;
        if (text && text->GetMaskMode() == MaskMode::Inside) continue; // on a reel, whose window may hide it
        // Only the centre decides: a picture half scrolled away still counts while its middle
        // shows.
        if (!IsSeen(drawn->Object(), drawn->WorldBounds().Center(), drawn->GetColor().a)) continue;
        const Box box = OnScreen(drawn->Object(), text ? Letters(*text) : drawn->LocalBounds());
        if (box.Width() > 1 && box.Height() > 1) all.push_back({drawn, box});
    }
    return all;
}

std::string Named(const Text& text) {
    return fmt::format("\"{}\" ({})", text.GetText(), text.Object().Path());
}

void CheckFit(const Text& text, Box box, std::vector<std::string>& flaws) {
    // Both boxes are in the text's own space, so its turn and scale on the screen do not matter
    // here.
    const Box place = text.Object().LocalRect(), letters = Letters(text);
    const bool hasPlace = text.Object().HasRect() && place.Width() > 0 && place.Height() > 0;
    // Height counts only for text that wraps; a single line is judged by its width alone.
    const bool isTooHigh = FieldOf<bool>(text, "wrap") && letters.Height() > place.Height() * Slack;
    if (hasPlace && (letters.Width() > place.Width() * Slack || isTooHigh))
        flaws.push_back(Named(text) + " runs out of its place");
    else if (text.HasAutoSize() && text.FontSize() <= FieldOf<float>(text, "minSize"))
        flaws.push_back(Named(text) + " has shrunk to its least size");
    if (LeavesScreen(text.Object(), box, 0.02f)) flaws.push_back(Named(text) + " is cut by the screen's edge");
}

// The upright boxes around two turned texts meet long before their letters do.
bool ReachesInto(const Text& text, const Text& other) {
    const Box letters = Letters(text);
    Box seen;
    // The other text is upright in its own space, so only this one still needs a box around its
    // turned corners. That box may be too large, and a hit in one direction alone proves little.
    for (Vec2 corner : {letters.min, letters.max, {letters.min.x, letters.max.y}, {letters.max.x, letters.min.y}})
        seen.Include(other.Object().ToLocal().Apply(text.Object().ToWorld().Apply(corner)));
    const Box common = Common(seen, Letters(other));
    return common.Width() > 0 && common.Height() > 0;
}

// A picture between two texts hides the lower one.
void CheckOverlaps(std::span<const Seen> fromHereUp, std::vector<std::string>& flaws) {
    // The first of the span must be a text; the cast does not check it.
    const auto& lower = static_cast<const Text&>(*fromHereUp.front().drawn);
    for (std::size_t i = 1; i < fromHereUp.size(); ++i) {
        auto* upper = dynamic_cast<const Text*>(fromHereUp[i].drawn);
        const Box common = Common(fromHereUp.front().box, fromHereUp[i].box);
        if (!upper || common.Width() < Touching || common.Height() < Touching) continue;
        if (upper->GetText() == lower.GetText()) continue; // its own glow or shadow
        const bool isTurned = upper->Object().Rotation() != 0 || lower.Object().Rotation() != 0;
        if (isTurned && !(ReachesInto(*upper, lower) && ReachesInto(lower, *upper))) continue;
        // Looks at what was drawn strictly between the two: for i = 3 the entries 1 and 2, for i =
        // 1 none. A picture there counts as cover once it contains the centre of the common box.
        const bool isCovered = std::ranges::any_of(fromHereUp.subspan(1, i - 1), [&](const Seen& between) {
            return !dynamic_cast<const Text*>(between.drawn) && between.box.Contains(common.Center());
        });
        if (!isCovered) flaws.push_back(Named(*upper) + " lies on " + Named(lower));
    }
}

}

std::vector<std::string> FlawsOnScreen() {
    std::vector<std::string> flaws;
    const std::vector<Seen> all = WhatIsDrawn();
    for (std::size_t i = 0; i < all.size(); ++i)
        if (auto* text = dynamic_cast<const Text*>(all[i].drawn)) {
            CheckFit(*text, all[i].box, flaws);
            CheckOverlaps(std::span(all).subspan(i), flaws);
        }
    for (const Control* control : Scene::FindAllByType<Control>()) {
        const SceneObject& button = control->Object();
        if (!control->IsActiveAndEnabled() || !button.HasRect() || !IsSeen(button, button.WorldRect().Center()))
            continue;
        const Box box = OnScreen(button, button.LocalRect());
        // Something as wide as the screen, to within a pixel, is a surface to tap beside a popup
        // rather than a button, and may reach over the edges.
        const bool isBackdrop = box.Width() >= ViewOf(button).pixels.x - 1;
        if (!isBackdrop && LeavesScreen(button, box, 0.25f)) flaws.push_back(button.Path() + " is off the screen");
    }
    return flaws;
}

}
