#!/usr/bin/python3
"""The lottery: the drum roll of the draw, a ticket's chime, the last seconds, and the bet's bar."""
import numpy as np
import studio
from effects import DRUMS, arpeggio, orchestra


def draw():
    """A roll that swells while the faces go by, and the hit on the winner's."""
    score = orchestra(60)
    for at in np.arange(0, 1.2, 0.045):
        score.note(DRUMS, at, 38, 0.05, int(52 + 46 * at))
        score.note(4, at, "G2", 0.1, int(50 + 40 * at))
    arpeggio(score, 3, 0, "G3 B3 D4 F4 G4 B4 D5 F5 G5 B5 D6 F6", 0.1, 70, 0.3)
    for channel in (0, 1):
        score.chord(channel, 1.25, "C4 E4 G4 C5", 0.9, 100)
    score.note(4, 1.25, "C3", 1, 110)
    score.note(DRUMS, 1.25, 49, 1.5, 104)
    return score.sound(1.5)


def chime(notes, step):
    score = orchestra(60)
    arpeggio(score, 2, 0, notes, step, 82, 0.3)
    arpeggio(score, 3, 0, notes, step, 76, 0.3)
    return score.sound(1.0)


def glide(start, end):
    return studio.both(studio.tone((start, end), 0.14, 0.05))


if __name__ == "__main__":
    for name, sound, level in (
        ("draw", draw(), -16),
        ("ticket", chime("E5 G5 C6 E6 G6", 0.06), -20),
        ("last-seconds", chime("G5 G5 C6", 1), -21),
        ("more", glide(600, 900), -31),
        ("less", glide(700, 460), -33),
    ):
        studio.save(f"lottery/{name}", sound, level, folder=studio.SOUNDS.parents[1] / "lottery/sounds")
