// Bodies that other parts of the runtime replace as they come.
#include "runtime/core/ObjectTree.h"

namespace Runtime {

[[gnu::weak]] void InjectMembers(Component&, Container*) {}

}
