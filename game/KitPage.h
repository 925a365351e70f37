// The page that shows the kit's pieces together: its big button throws coins and lets the number roll.
#pragma once

#include "runtime/draw/ParticleSystem.h"
#include "runtime/sound/SoundSource.h"
#include "runtime/text/Text.h"

class KitPage : public Runtime::Component {
public:
    void Win();

private:
    void Start() override { Win(); }
    void Show(double counted);

    Runtime::Ref<Runtime::Text> _amount, _balance;
    std::vector<Runtime::Ref<Runtime::ParticleSystem>> _effects;
    Runtime::Ref<Runtime::SoundSource> _count, _end; // while the number rolls, and when it stands
    double _prize = 0, _coins = 0;
};
