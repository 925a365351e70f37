#include "app/ui/screens/ScreensView.h"

namespace App {

EXPOSE(ScreensView, Component, Container)
EXPOSE(ScreenFrame, Component, Container, _screenBlockingTint)

}
