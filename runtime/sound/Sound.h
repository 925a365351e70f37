// Where sound goes. Without a sound device, and under a test clock, it is rendered frame by frame and thrown away.
#pragma once

#include <string>

namespace Runtime::Sound {

void RecordTo(const std::string& wavFile); // everything heard from now on, a frame's length a frame; "" ends it
float Loudness();                          // highest sample of the last rendered frame, 0 to 1; 0 on a real device

}
