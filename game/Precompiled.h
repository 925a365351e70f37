// What nearly every part of the engine and the server uses of the runtime, compiled once.
#pragma once

#include "runtime/Precompiled.h"

#include "runtime/core/Component.h"
#include "runtime/core/Log.h"
#include "runtime/core/SceneObject.h"
#include "runtime/core/Tween.h"
#include "runtime/core/World.h"
#include "runtime/data/JsonFields.h"
#include "runtime/data/KeyValueObject.h"
#include "runtime/draw/Drawable.h"
#include "runtime/draw/Sprite.h"
#include "runtime/streams/Command.h"
#include "runtime/streams/Container.h"
#include "runtime/streams/EventBus.h"
#include "runtime/streams/Property.h"
#include "runtime/streams/SignalHub.h"
#include "runtime/streams/Subject.h"
#include "runtime/templates/Expose.h"
