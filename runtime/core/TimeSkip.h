// Lets time pass without living through it, to try what takes hours.
#pragma once

namespace Runtime::Time {

// Game time, real time and UTC jump ahead. In the next frame every timer that is due fires, a repeating one as often as
// it would have; what moves by Delta does not notice.
void Skip(double seconds);

// The computer's calendar alone moves, as when it has slept or its clock was set. From the next frame on, real time and
// UTC have gone on as far, but never back.
void MoveCalendar(double seconds);

}
