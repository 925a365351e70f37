#!/usr/bin/python3
"""The leaderboards' crowd, which applauds the winners after a roll of the drums."""
import studio
from studio import Score

if __name__ == "__main__":
    score = Score(120)
    score.instrument(0, 56, -20, 0.2, 0.4)
    score.instrument(1, 61, -23, -0.2, 0.4)
    score.instrument(2, 126, -27, 0, 0.3)
    score.instrument(studio.DRUMS, 48, -24, 0, 0.3)
    score.drums(0, {38: "oooooooo xxxxxxXX"}, 2)
    score.drums(2, {57: "X", 36: "X"}, 1)
    score.line(0, 2, "Bb4 .5 F5 .25 F5 .25 Eb5 .5 F5 .5 Bb5 2.5", 104)
    for beat, keys, length in ((2, "Bb2 F3 D4", 1), (3, "Eb3 G3 Bb3", 1), (4, "Bb2 F3 D4 F4", 2.5)):
        score.chord(1, beat, keys, length)
    score.note(2, 2.5, "C4", 6)
    studio.save("ceremony", score.sound(), -18, quality=2, folder=studio.SOUNDS.parents[1] / "leaderboards/sounds/leaderboards")
