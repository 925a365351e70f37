#!/usr/bin/python3
"""The machine Moon Vault as it sounds: a tune by moonlight, the same in a rush for free spins, and its effects.

Usage: moonvault.py [FILE...], see SOUNDS below for the files.
"""
import sys

import effects
import places
import studio
from studio import DRUMS, Score

FOLDER = studio.SOUNDS.parents[1] / "moonvault/sounds/MoonVault"
KICK, RIM, CLAP, CLOSED, OPEN, CRASH, SHAKER, TRIANGLE, TAMBOURINE = 36, 37, 39, 42, 46, 49, 82, 81, 54

# bass, harmony, tune
BARS = [
    ("A2", "A3 C4 E4", "E5 1.5 A5 .5 C6 1 B5 .5 A5 .5"),
    ("F2", "A3 C4 F4", "A5 1.5 G5 .5 F5 1 - 1"),
    ("C3", "G3 C4 E4", "G5 1.5 E5 .5 C5 1 D5 .5 E5 .5"),
    ("B2", "G3 B3 D4", "D5 2 B4 1 - 1"),
    ("A2", "A3 C4 E4", "E5 1.5 A5 .5 C6 1 E6 .5 D6 .5"),
    ("F2", "A3 C4 F4", "C6 1.5 A5 .5 F5 1 - 1"),
    ("D2", "A3 D4 F4", "F5 1.5 G5 .5 A5 1 D5 1"),
    ("E2", "G#3 B3 E4", "G#5 2 B5 1 - 1"),
    ("A2", "A3 C4 E4", "C6 1 B5 .5 C6 .5 A5 2"),
    ("G2", "G3 B3 E4", "B5 1 A5 .5 B5 .5 G5 2"),
    ("F2", "A3 C4 F4", "A5 1 G5 .5 A5 .5 F5 2"),
    ("E2", "G3 C4 E4", "G5 1 E5 1 C5 1 - 1"),
    ("D2", "A3 D4 F4", "F5 1 A5 1 D6 1.5 C6 .5"),
    ("C2", "A3 C4 E4", "C6 1 E6 1 A5 1 - 1"),
    ("B1", "A3 D4 F4", "D6 1.5 B5 .5 A5 1 F5 1"),
    ("E2", "G#3 B3 D4", "G#5 1 B5 1 E5 1 - 1"),
]


def moonlight():
    score = Score(94, 11)
    harp, celesta, bass, strings, choir, flute = range(6)
    score.instrument(DRUMS, 0, -31, 0, 0.2)
    score.instrument(harp, 46, -23, -0.3, 0.35, 120)
    score.instrument(celesta, 8, -21.5, 0.25, 0.4, 200)
    score.instrument(bass, 45, -22.5, 0, 0.2)
    score.instrument(strings, 49, -26, -0.1, 0.4, 120)
    score.instrument(choir, 52, -31, 0.1, 0.5, 150)
    score.instrument(flute, 73, -26, -0.35, 0.45, 200)
    for bar, (root, chord, tune) in enumerate(BARS):
        beat, keys = bar * 4, [studio.pitch(key) for key in chord.split()]
        for i, step in enumerate((0, 1, 2, 3, 4, 3, 2, 1)):
            score.note(harp, beat + i / 2, keys[step % 3] + 12 * (step // 3), 1, 64 + 10 * (i == 0))
        score.note(bass, beat, root, 1, 92)
        score.note(bass, beat + 2, keys[-1] - 12, 0.8, 74)
        score.note(bass, beat + 3.5, root, 0.4, 66)
        score.chord(strings, beat, chord, 4, 62)
        score.chord(choir, beat, chord.split()[1:], 4, 56)
        score.line(celesta, beat, tune, 82)
        if bar >= 8:
            score.line(flute, beat, tune, 62, -12)
        kit = {SHAKER: "o.x.o.x. o.x.o.x.", RIM: "........ ....o..."}
        if bar % 4 == 0:
            kit[TRIANGLE] = "x......."
        score.drums(beat, kit)
    return score.loop(64, 2.2)


def rush():
    score = Score(138, 12)
    harp, bells, bass, strings, brass, choir = range(6)
    score.instrument(DRUMS, 0, -20.5, 0, 0.08)
    score.instrument(harp, 46, -25, -0.35, 0.25, 150)
    score.instrument(bells, 9, -22, 0.3, 0.3, 300)
    score.instrument(bass, 38, -21, 0, 0.03)
    score.instrument(strings, 48, -23, -0.2, 0.3, 150)
    score.instrument(brass, 61, -23, 0.25, 0.2, 120)
    score.instrument(choir, 52, -27, 0, 0.4, 150)
    for bar, (root, chord, tune) in enumerate(BARS):
        beat, low, keys = bar * 4, studio.pitch(root), [studio.pitch(key) for key in chord.split()]
        low -= 12 if low > 40 else 0
        for eighth in range(8):
            score.note(bass, beat + eighth / 2, low + (12 if eighth % 2 else 0), 0.4, 96)
        for i in range(16):
            score.note(harp, beat + i / 4, keys[i % 3] + 12 * (1 + i % 2), 0.3, 62)
        score.chord(choir, beat, chord, 4, 66)
        for at, length in ((0, 0.4), (0.75, 0.2), (1.5, 0.4), (2.5, 0.3), (3, 0.6)):
            score.chord(brass, beat + at, chord, length, 84)
        score.line(bells, beat, tune, 82)
        score.line(strings, beat, tune, 84)
        kit = {
            KICK: "X...X... X...X.x.",
            CLAP: "....X... ....X...",
            OPEN: "..x...x. ..x...x.",
            CLOSED: "xx.xxx.x xx.xxx.x",
            TAMBOURINE: "o.x.o.x. o.x.o.x.",
        }
        if bar % 8 == 7:
            kit[38] = "....x... x.xxxxXX"
        if bar % 8 == 0:
            score.note(DRUMS, beat, CRASH, 2, 94)
        score.drums(beat, kit)
    return score.loop(64, 1.3)


# file: sound, loudness in LUFS, whether it is a loop
SOUNDS = {
    "main/Sounds/bgmusic": (moonlight, -18.5, True),
    "freespins/Sounds/bgmusic": (rush, -16.5, True),
    "main/Sounds/introtune": (effects.fanfare, -15, False),
    "main/Sounds/noises": (places.garden, places.LEVEL, True),
    "main/Sounds/buttonclick": (effects.click, -26, False),
    "main/Sounds/buttonrelease": (effects.spin, -21, False),
    "main/Sounds/reelstop": (lambda: effects.reel_stop(2), -20, False),
    "main/Sounds/anticipation": (effects.short_anticipation, -16, False),
    "main/Sounds/winningtune": (effects.win_medium, -16, False),
    "main/Sounds/coincountup": (effects.count, -22, True),
    "main/Sounds/scatter": (lambda: effects.scatter(3), -17, False),
    "main/Sounds/wild": (effects.sparkle, -21, False),
}

if __name__ == "__main__":
    for name in sys.argv[1:] or SOUNDS:
        make, level, loop = SOUNDS[name]
        studio.save(name, make(), level, loop=loop, quality=3, folder=FOLDER)
