/*
 * A screen closes itself through the manager, as long as its definition still exists.
 */
#include "app/ui/screens/ScreenBase.h"

namespace App {

EXPOSE(ScreenBase, Component, CloseScreen)

void ScreenBase::CloseScreen(bool forceClose) {
    if (auto definition = Definition.lock()) _screenManager->CloseScreen(definition, forceClose);
}

}
