// Work outside the main thread, and its way back. The functions that others use are in Async.h.
#pragma once

namespace Runtime::Workers {

void WaitForPending(double seconds); // throws after that time, naming what is still under way
void DeliverMessages();              // what PostToMain was given before this call
void DropMessages() noexcept;        // without running them
void Stop() noexcept;                // after every job is done: some of them save things

}
