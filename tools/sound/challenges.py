#!/usr/bin/python3
"""A challenge is met: an arrow strikes, and a horn calls."""
import studio
from studio import Score


def complete():
    score = Score(150, 3)
    score.instrument(0, 60, -20, -0.2, 0.4)
    score.instrument(1, 9, -25, 0.3, 0.5)
    score.instrument(2, 47, -24, 0, 0.3)
    score.line(0, 0, "C4 .33 F4 .33 A4 .34 C5 .75 A4 .25 F5 2", 100)
    score.line(1, 2, "F6 .25 A6 .25 C7 .25 F7 1.25", 84)
    score.line(2, 0, "F2 1 C2 1 F2 2", 96)
    strike = studio.both(studio.tone(180, 0.2, 0.04, ((1, 1), (2.7, 0.6), (5.1, 0.3))))
    return studio.put(score.sound(), strike, 0, 0.25)


if __name__ == "__main__":
    studio.save("challenges/complete", complete(), -17, folder=studio.SOUNDS.parents[1] / "challenges/sounds")
