// What the log has left on the disk.
#pragma once

namespace Runtime::Log {

void ClearFiles(); // the one of ToFile, which goes on, and those that it has followed

}
