#!/usr/bin/python3
"""The daily wheel's waltz and its pointer, and the scratch card's shuffle and its coin on the foil."""
import numpy as np
import studio
from studio import Score

CONTENT = studio.SOUNDS.parents[1]

WALTZ = [("C2", "E3 G3 C4", "E5 1 G5 1 C6 1"), ("G2", "F3 G3 B3", "B5 2 A5 .5 G5 .5"), ("G2", "F3 G3 B3", "F5 1 D5 1 G5 1"),
         ("C2", "E3 G3 C4", "E5 2 - 1"), ("F2", "F3 A3 C4", "A5 1 C6 1 A5 1"), ("C2", "E3 G3 C4", "G5 1.5 F5 .5 E5 1"),
         ("G2", "F3 G3 B3", "D5 1 G5 1 B4 1"), ("C2", "E3 G3 C4", "C5 2 - 1")]
JIG = [("G2", "G3 B3 D4", "G5 .5 B5 .5 D6 .5 B5 .5 G5 .5 A5 .5"), ("C2", "G3 C4 E4", "G5 1 E5 .5 C5 1 E5 .5"),
       ("G2", "G3 B3 D4", "D5 .5 G5 .5 B5 .5 D6 1 B5 .5"), ("D2", "F#3 A3 D4", "A5 1.5 - 1.5"),
       ("E2", "G3 B3 E4", "G5 .5 B5 .5 E6 .5 D6 .5 B5 .5 G5 .5"), ("C2", "G3 C4 E4", "C6 1 A5 .5 G5 1 E5 .5"),
       ("D2", "F#3 A3 D4", "D5 .5 F#5 .5 A5 .5 C6 1 F#5 .5"), ("G2", "G3 B3 D4", "G5 1.5 - 1.5")]


def in_three(bars, tempo, band, leads):
    """Bass on one, chords on two and three; the tune once for each of the leads."""
    score = Score(tempo, 7)
    score.instrument(0, 32, -24, 0, 0.1)
    score.instrument(1, band, -27, -0.3, 0.3)
    for i, lead in enumerate(leads):
        score.instrument(2 + i, lead, -22, 0.25, 0.45)
    for bar, (root, chord, tune) in enumerate(bars * len(leads)):
        score.note(0, bar * 3, studio.pitch(root), 0.9, 88)
        for beat in (1, 2):
            score.chord(1, bar * 3 + beat, [studio.pitch(key) for key in chord.split()], 0.5, 64)
        score.line(2 + bar // len(bars), bar * 3, tune, 82)
    return score.loop(3 * len(bars) * len(leads), 3)


def scratch():
    sound = studio.noise(0.3, 1800, 7000)
    stroke = np.sin(np.linspace(0, np.pi, len(sound))) * (0.7 + 0.3 * np.sin(np.linspace(0, 150, len(sound))))
    return studio.both(sound * stroke)


if __name__ == "__main__":
    wheel, card = CONTENT / "dailywheel/sounds", CONTENT / "scratchcard/sounds"
    studio.save("dailywheel/music", in_three(WALTZ, 168, 21, (82, 9)), -18, loop=True, quality=2, folder=wheel)
    studio.save("dailywheel/tick", studio.both(studio.tone(1400, 0.05, 0.008, ((1, 1), (2.4, 0.5)))), -28, folder=wheel)
    studio.save("scratchcard/music", in_three(JIG, 176, 25, (78, 110)), -19, loop=True, quality=2, folder=card)
    studio.save("scratchcard/scratch", scratch(), -25, folder=card)
