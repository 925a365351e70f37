// Short tutorials that introduce a feature. The server lists those that the player has still to see.
#pragma once

#include "app/Runtime.h"
#include "runtime/data/NamedEnum.h"
#include "runtime/streams/Command.h"

namespace App {

class TutorialBase;

NAMED_ENUM(TutorialFeatureId, blast, challenges, daily_rush, gold_rush, hourly_spin, inbox, leaderboard, on_boarding,
           royal_chests)

class ITutorialsManager {
public:
    virtual ~ITutorialsManager() = default;

    virtual const Property<bool>& IsReady() const = 0;          // the list has come
    virtual const Property<bool>& IsActiveTutorial() const = 0; // one is playing: popups hold back
    virtual const Property<bool>& IsReconnecting() const = 0;
    virtual const Property<bool>& IsBonusCollected() const = 0; // since the current one began
    virtual const Observable<TutorialFeatureId>& OnComplete() const = 0;

    virtual bool Check(TutorialFeatureId id) const = 0; // it is listed
    virtual void Play(TutorialBase& tutorial) = 0;      // a listed one; it becomes the current one
    virtual void Skip() = 0;                            // tells the server
    virtual void CollectBonus() = 0;
    virtual void Complete(TutorialFeatureId id, bool sendSkip = false, double delaySeconds = 0) = 0;
};

}
