#!/usr/bin/python3
"""The daily wheel's waltz, its turn, its stop, its prize and its pointer; the scratch card's shuffle and its coin on the
foil; a royal chest that opens."""
import effects
import numpy as np
import studio
from studio import DRUMS, Score

CONTENT = studio.SOUNDS.parents[1]
LID = 0.9  # seconds until a chest's lid opens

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


def turn():
    """It climbs for longer than the wheel turns."""
    score = Score(150, 8)
    score.instrument(0, 45, -22, -0.3, 0.25, 120)
    score.instrument(1, 48, -24, 0.2, 0.3, 150)
    score.instrument(2, 47, -24, 0, 0.2)
    score.instrument(3, 9, -27, 0.4, 0.3, 300)
    for beat in range(20):
        root = studio.pitch("G3") + beat * 3 // 4
        for i, step in enumerate((0, 7, 12, 7)):
            score.note(0, beat + i / 4, root + step, 0.25, 66 + beat * 2)
            score.note(2, beat + i / 4, "G2", 0.25, 44 + beat * 3)
        score.note(3, beat, root + 24, 0.5, 60 + beat * 2)
        if beat % 2 == 0:
            score.chord(1, beat, [root, root + 5, root + 9], 2.05, 60 + beat * 2)
    return score.sound(1)


def prize():
    """The chord when it stops, then bells for as long as somebody counts."""
    score = Score(168, 9)
    score.instrument(0, 61, -20, -0.2, 0.3, 120)
    score.instrument(1, 48, -22, 0.2, 0.35, 120)
    score.instrument(2, 9, -21, 0.3, 0.35, 300)
    score.instrument(3, 46, -23, -0.35, 0.35, 150)
    score.instrument(4, 47, -22, 0, 0.2)
    score.chord(0, 0, "C4 E4 G4 C5", 3, 100)
    score.chord(1, 0, "C4 G4 C5 E5", 6, 92)
    score.note(4, 0, "C3", 2, 108)
    for bar, (_, chord, tune) in enumerate(WALTZ * 2):
        keys = [studio.pitch(key) + 12 for key in chord.split()]
        for i, step in enumerate((0, 1, 2, 1, 2, 1)):
            score.note(2, bar * 3 + i / 2, keys[step] + 12, 0.5, 84 if i == 0 else 68)
        if bar >= 2:
            score.chord(3, bar * 3, keys, 2.5, 70, 0.1)
            score.chord(1, bar * 3, [key - 12 for key in keys], 3, 56)
        if bar >= 8:
            score.line(3, bar * 3, tune, 84)
    return score.loop(48, 2)


def stop():
    """The pointer catches, and a bell tells it."""
    sound = studio.put(studio.silence(1.5), effects.wheel(), 0, 1.2)
    for i, note in enumerate(("G5", "C6", "E6", "G6")):
        bell = studio.tone(studio.frequency(note), 1.2, 0.3, effects.BELL)
        sound = studio.put(sound, studio.both(bell, (i - 1.5) * 0.3), 0.06 + i * 0.07, 0.7)
    return studio.room(sound, 0.3, 1.2)


def chest():
    """It shakes and swells until the lid flies open, and there is the fanfare."""
    beat = LID / 2  # seconds
    score = effects.orchestra(60 / beat)
    for i in range(16):
        score.note(DRUMS, i / 8, 38, 0.1, 34 + i * 4)
        score.note(4, i / 8, "C3", 0.12, 44 + i * 4)
        score.note(3, i / 8, studio.pitch("C4") + (0, 2, 4, 7, 9, 12, 14, 16, 19, 21, 24, 26, 28, 31, 33, 35)[i], 0.2, 60 + i * 2)
    score.chord(1, 0, "G3 D4 F4 B4", 1.95, 66)
    score.chord(1, 1, "B3 F4 G4 D5", 0.95, 84)
    score.line(5, 2, "C5 .5 C5 .25 C5 .25 E5 .5 G5 .5 C6 3", 100)
    for at, chord, length in ((2, "E4 G4 C5", 0.95), (3, "F4 A4 C5", 0.45), (3.5, "D4 G4 B4", 0.45), (4, "C4 E4 G4 C5", 3)):
        score.chord(0, at, chord, length, 94)
        score.chord(1, at, chord, length, 90)
    effects.arpeggio(score, 2, 2, "C6 E6 G6 C7", 0.08, 88)
    effects.arpeggio(score, 3, 3.7, "C4 E4 G4 C5 E5 G5 C6 E6", 0.05, 86)
    for at in (2, 4):
        score.note(4, at, "C3", 1, 108)
        score.note(DRUMS, at, 49, 2, 100)
    return studio.put(score.sound(1.5), effects.coins(1.6, 28, 7), LID, 0.06)


def scratch():
    sound = studio.noise(0.3, 1800, 7000)
    stroke = np.sin(np.linspace(0, np.pi, len(sound))) * (0.7 + 0.3 * np.sin(np.linspace(0, 150, len(sound))))
    return studio.both(sound * stroke)


if __name__ == "__main__":
    wheel, card = CONTENT / "dailywheel/sounds", CONTENT / "scratchcard/sounds"
    studio.save("dailywheel/music", in_three(WALTZ, 168, 21, (82, 9)), -18, loop=True, quality=2, folder=wheel)
    studio.save("dailywheel/turn", turn(), -17, quality=2, folder=wheel)
    studio.save("dailywheel/prize", prize(), -17, loop=True, quality=2, folder=wheel)
    studio.save("dailywheel/tick", studio.both(studio.tone(1400, 0.05, 0.008, ((1, 1), (2.4, 0.5)))), -28, folder=wheel)
    studio.save("dailywheel/stop", stop(), -20, folder=wheel)
    studio.save("royalchests/open", chest(), -14, folder=CONTENT / "royalchests/sounds")
    studio.save("scratchcard/music", in_three(JIG, 176, 25, (78, 110)), -19, loop=True, quality=2, folder=card)
    studio.save("scratchcard/scratch", scratch(), -25, folder=card)
