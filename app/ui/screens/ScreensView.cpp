/*
 * Names the views' members to the templates; a frame may come without its tint.
 */
#include "app/ui/screens/ScreensView.h"

#include "runtime/templates/UnsetReferences.h"

namespace App {

EXPOSE(ScreensView, Component, Container)
EXPOSE(ScreenFrame, Component, Container, _screenBlockingTint)
OPTIONAL_REFERENCES(ScreenFrame, _screenBlockingTint)

}
