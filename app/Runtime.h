// The app writes the runtime's names short.
#pragma once

namespace Runtime {}
namespace App {
using namespace Runtime;
}
