/*
 * Plays the sound and tells the listeners, but only while usable.
 */
#include "runtime/ui/Button.h"

#include "runtime/templates/Expose.h"

namespace Runtime {

void Button::Click() {
    if (!IsUsable()) return;
    PlaySound(_sound);
    onClick.Invoke();
}

EXPOSE(Button, Control, onClick, Click)

}
