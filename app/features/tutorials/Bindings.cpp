#include "app/core/start/Bindings.h"

namespace App {

void BindTutorialsManager(Container&) {}

void BindTutorialDownloaders(Container&) {}

void BindTutorialLoader(Container&) {}

}
