#!/usr/bin/python3
"""The machine Fuse Gulch as it sounds: a whistler on a slow horse, a hoedown for the dig, rocks and dynamite.

Usage: fusegulch.py [FILE...], see SOUNDS below for the files.
"""
import sys

import effects
import numpy as np
import places
import studio
from studio import DRUMS, Score, put

FOLDER = studio.SOUNDS.parents[1] / "fusegulch/sounds/FuseGulch"
KICK, SNARE, CLIP, CLOP = 36, 38, 76, 77

# bass, harmony, tune
BARS = [
    ("G2", "G3 B3 D4", "D5 .75 E5 .25 G5 1 B5 1.5 A5 .5"),
    ("G2", "G3 B3 D4", "G5 .75 E5 .25 D5 2 - 1"),
    ("C2", "G3 C4 E4", "E5 .75 G5 .25 A5 1 C6 1 B5 .5 A5 .5"),
    ("G2", "G3 B3 D4", "B5 3 - 1"),
    ("E2", "G3 B3 E4", "B5 .75 D6 .25 B5 1 G5 1 E5 1"),
    ("F2", "A3 C4 F4", "F5 .75 A5 .25 C6 1.5 A5 .5 F5 1"),
    ("D2", "F#3 A3 D4", "D5 .5 F#5 .5 A5 1 B5 .5 A5 .5 F#5 1"),
    ("G2", "G3 B3 D4", "G5 3 - 1"),
    ("E2", "G3 B3 E4", "E5 .75 G5 .25 B5 1.5 A5 .5 G5 1"),
    ("B1", "F#3 A3 D#4", "F#5 .75 A5 .25 B5 2 - 1"),
    ("C2", "G3 C4 E4", "C6 .75 B5 .25 G5 1 E5 1 G5 1"),
    ("G2", "G3 B3 D4", "D5 3 - 1"),
    ("A2", "A3 C4 E4", "E5 .75 A5 .25 C6 1.5 B5 .5 A5 1"),
    ("F2", "A3 C4 F4", "C6 .75 A5 .25 F5 1 A5 1 C6 1"),
    ("C2", "G3 C4 E4", "G5 .5 E5 .5 C5 1 E5 .5 G5 .5 C6 1"),
    ("D2", "F#3 A3 D4", "A5 2 F#5 1 D5 1"),
]


def trail():
    """Three times through: the whistler has the tune, then the harmonica, then only the banjo goes on."""
    score = Score(104, 31)
    whistle, harmonica, guitar, bass, banjo = range(5)
    score.instrument(DRUMS, 0, -30, 0.2, 0.2)
    score.instrument(whistle, 78, -23, -0.1, 0.5, 300)
    score.instrument(harmonica, 22, -23, 0.15, 0.35, 200)
    score.instrument(guitar, 25, -25, -0.35, 0.2, 120)
    score.instrument(bass, 32, -24, 0, 0.1)
    score.instrument(banjo, 105, -29, 0.4, 0.2, 200)
    for bar, (root, chord, tune) in enumerate(BARS * 3):
        beat, keys = bar * 4, [studio.pitch(key) for key in chord.split()]
        for at, fifth in ((0, 0), (2, 7)):
            score.note(bass, beat + at, studio.pitch(root) + fifth, 1.2, 96)
            score.chord(guitar, beat + at + 1, chord, 0.7, 78, 0.02)
            score.chord(guitar, beat + at + 1.75, chord, 0.25, 56, 0.01)
        for i in range(8 if bar >= len(BARS) else 0):
            score.note(banjo, beat + i / 2, keys[i % 3] + 12, 0.5, 70)
        score.drums(beat, {CLIP: "x... ...o x... ...o", CLOP: ".... x... .... x..."})
        if bar < 2 * len(BARS):
            score.line(*((whistle, beat, tune, 86) if bar < len(BARS) else (harmonica, beat, tune, 86, -12)))
    return score.loop(12 * len(BARS), 1.8)


def hoedown(tempo, up, lead):
    score = Score(tempo, 32)
    fiddle, banjo, piano, bass = range(4)
    score.instrument(DRUMS, 40, -25, 0, 0.15)
    score.instrument(fiddle, lead, -21, 0.15, 0.3, 200)
    score.instrument(banjo, 105, -23, -0.35, 0.2, 180)
    score.instrument(piano, 3, -25, 0.35, 0.2, 150)
    score.instrument(bass, 32, -22, 0, 0.1)
    for bar, (root, chord, tune) in enumerate(BARS):
        beat, keys = bar * 4, [studio.pitch(key) + up for key in chord.split()]
        for i in range(16):
            score.note(banjo, beat + i / 4, keys[i % 8 % 3] + 12, 0.3, 92 if i % 8 % 3 == 0 else 70)
        for i in range(4):
            score.note(bass, beat + i, studio.pitch(root) + up + 7 * (i % 2), 0.6, 100)
            score.chord(piano, beat + i + 0.5, keys, 0.3, 80)
        score.drums(beat, {KICK: "x...x...x...x...", SNARE: "o.xoo.xoo.xoo.xo"})
        score.line(fiddle, beat, tune, 96, up)
    return score.loop(4 * len(BARS), 1.2)


def yeehaw():
    score = Score(150, 33)
    score.instrument(0, 105, -20, -0.2, 0.25)
    score.instrument(1, 56, -19, 0.2, 0.35)
    score.line(0, 0, "G3 .25 B3 .25 D4 .25 G4 .25 B4 .25 D5 .25 E5 .25 F#5 .25", 100)
    score.chord(0, 2, "G3 D4 G4 B4 G5", 3, 110, 0.03)
    score.line(1, 1, "D5 .33 D5 .33 D5 .34 G5 .75 E5 .25 B5 2", 104)
    return score.sound()


def hiss(length=0.5):
    t = studio.seconds(length)
    crackle = 0.5 + np.abs(studio.noise(length, 10, 90, 2)) * 14
    return studio.both(studio.noise(length, 3000, 11000, 1) * crackle * np.sin(np.pi * t / length) ** 0.4)


def rubble(length, stones, seed):
    random, sound = np.random.default_rng(seed), studio.silence(length)
    for i, at in enumerate(np.sort(random.random(stones)) ** 1.6 * length):
        pitch = random.uniform(400, 1600)
        sound = put(sound, effects.hit(pitch, pitch * 2.5, 0.06, 0.012, i), at, 1 - at / length * 0.8)
    return sound / np.abs(sound).max()


def blast():
    """The fuse burns for as long as the wilds wait."""
    t = studio.seconds(1.5)
    bang = np.tanh(studio.noise(1.5, 35, 500, 3) * 16 * np.exp(-t / 0.25) + studio.noise(1.5, 500, 6000, 4) * 2 * np.exp(-t / 0.07))
    sound = put(put(hiss(0.45) * 0.2, bang, 0.45), studio.tone((110, 34), 0.8, 0.25), 0.45, 0.8)
    return studio.room(put(sound, rubble(0.9, 22, 5), 0.7, 0.25), 0.3, 1.6)


def knock():
    return put(studio.both(studio.tone((210, 110), 0.09, 0.022)), effects.hit(500, 2400, 0.04, 0.008), 0, 0.5)


def pickaxe():
    ring = studio.tone(1870, 0.4, 0.07, ((1, 1), (1.48, 0.6), (2.9, 0.4, 2)))
    return studio.room(put(put(knock(), ring, 0, 0.5), rubble(0.35, 9, 6), 0.04, 0.5), 0.2, 0.9)


# file: sound, loudness in LUFS, whether it is a loop
SOUNDS = {
    "main/Sounds/bgmusic": (trail, -19, True),
    "pickem_mode1/Sounds/bgmusic": (lambda: hoedown(124, 0, 110), -17.5, True),
    "pickem_mode2/Sounds/bgmusic": (lambda: hoedown(140, 2, 56), -17, True),
    "pickem_mode1/Sounds/pickembuttonselected": (pickaxe, -18, False),
    "pickem_mode2/Sounds/pickembuttonselected": (pickaxe, -18, False),
    "main/Sounds/introtune": (yeehaw, -16, False),
    "main/Sounds/noises": (places.prairie, places.LEVEL, True),
    "main/Sounds/buttonclick": (effects.click, -26, False),
    "main/Sounds/buttonrelease": (lambda: rubble(0.5, 16, 7), -27, False),
    "main/Sounds/collapsedropping": (lambda: effects.whoosh(0.16, False, 4), -38, False),
    "main/Sounds/collapselanding": (knock, -31, False),
    "main/Sounds/Blast": (blast, -13, False),
    "main/Sounds/wild_exploding": (effects.sparkle, -21, False),
    "main/Sounds/gridwin": (lambda: effects.coins(1.2), -18, False),
    "main/Sounds/winningtune": (effects.win_medium, -16, False),
    "main/Sounds/coincountup": (effects.count, -22, True),
    "main/Sounds/map": (lambda: effects.scatter(2), -17, False),
    "Yeehaw": (yeehaw, -15, False),
}

if __name__ == "__main__":
    for name in sys.argv[1:] or SOUNDS:
        make, level, loop = SOUNDS[name]
        studio.save(name, make(), level, loop=loop, quality=2, folder=FOLDER)
