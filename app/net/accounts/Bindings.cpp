#include "app/core/start/Bindings.h"

namespace App {

void BindFacebookAuthManager(Container&) {}

void BindAppleSignInService(Container&) {}

}
