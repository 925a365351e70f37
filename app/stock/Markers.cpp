// Components that only templates name.
#include "app/Runtime.h"

namespace App {

// For what helps while a view is being laid out, and that players must not see.
class DestroyOnProd : public Component {
    void Awake() override { Object().Destroy(); }
};
EXPOSE(DestroyOnProd, Component)

// Marks where platforms may differ.
class PlatformHelper : public Component {};
EXPOSE(PlatformHelper, Component)

}
