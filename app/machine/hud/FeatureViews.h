// For a machine's own templates: objects that come and go with its features.
#pragma once

#include "app/machine/session/SlotEngineController.h"
#include "runtime/data/NamedEnum.h"

namespace Runtime {
class SpriteRenderer;
class Text;
}

namespace App {

class SessionView : public Component {
protected:
    Injected<SlotEngineController> _slotEngineController;
};

// Shows its targets during respins only; without `enable`, hides them then. Without targets it means its own object.
class EnableInRespins : public SessionView {
protected:
    void Start() override;

private:
    std::vector<Ref<SceneObject>> gameObjects;
    std::vector<Ref<SpriteRenderer>> spriteRenderers;
    std::vector<Ref<Text>> texts;
    bool enable = false;
};

class HideInEndlessFreeSpins : public SessionView {
protected:
    void Start() override;
};

class FreeSpinsForegroundElements : public SessionView {
protected:
    void Start() override;

private:
    std::vector<Ref<SceneObject>> endlessObjects, nonEndlessObjects;
};

NAMED_ENUM(JackpotType, NotDefined, collect_minor_jackpot, collect_major_jackpot)

struct JackpotPanel {
    JackpotType Type = JackpotType::NotDefined;
    std::vector<Ref<SceneObject>> Objects;
};

// Shows a panel's objects while the bet qualifies for its jackpot; reversed, while it does not.
class JackpotFeature : public SessionView {
public:
    static constexpr std::string_view FeatureName = "jackpot";

protected:
    void Awake() override; // it listens also while its mode is hidden, to be right when that comes

private:
    void OnFeatureStateChange(const SlotEngineController::FeatureState& state);

    std::vector<JackpotPanel> panels;
    bool isReversed = false;
};

// For a machine that masks its symbols itself: switches off the engine's masks.
class MachineCustomMask : public SessionView {
protected:
    void Start() override;
};

// A collection's progress, as a marker on its way from one place to another. A full one begins anew.
class ProgressBarView : public SessionView {
public:
    void SetTarget(int target) { _targetSteps = target; }
    void SetProgress(int level);

protected:
    void Start() override;

private:
    void OnCollections(const SlotEngineController::Collections& collections);

    SlotEngine::TextLocationId _locationId = SlotEngine::TextLocationId::MINOR_JACKPOT_COLLECTION;
    bool IsHorizontal = false;
    Ref<SceneObject> StartPos, EndPos, MovingObject;
    Ref<Text> ProgressText; // if it has one
    bool _initialDone = false;
    int _targetSteps = 0;
};

// How a machine wants a text of a shared template to look.
struct TextModel {
    std::string ObjectName;
    Runtime::Color Color;
    std::string Font, FontMaterial; // a font and a text style; "": as it is
};

class OldTextConfigurator : public Component {
public:
    void Init(const std::vector<TextModel>& models); // for the texts below
};

}
