#!/usr/bin/python3
"""The machine Cinder Orchard as it sounds: a calypso on marimba and steel drums, a carnival for its wheel, a jingle a fruit.

Usage: cinderorchard.py [FILE...], see SOUNDS below for the files.
"""
import sys

import effects
import numpy as np
import places
import studio
from studio import DRUMS, Score

FOLDER = studio.SOUNDS.parents[1] / "cinderorchard/sounds/CinderOrchard"
KICK, RIM, CRASH, COWBELL, CONGA, LOW_CONGA, TIMBALE, MARACAS = 36, 37, 49, 56, 63, 64, 65, 70
MARIMBA, STEEL, GUITAR, BASS, BRASS, BELLS = range(6)

# bass, harmony, tune
BARS = [
    ("F2", "A3 C4 F4", "A4 .5 C5 1 F5 .5 - .5 F5 .5 E5 .5 F5 .5"),
    ("Bb1", "Bb3 D4 F4", "G5 .75 F5 .75 D5 1.5 - 1"),
    ("C2", "G3 C4 E4", "G4 .5 C5 1 E5 .5 - .5 E5 .5 D5 .5 E5 .5"),
    ("F2", "A3 C4 F4", "F5 .75 C5 .75 A4 1.5 - 1"),
    ("F2", "A3 C4 F4", "A4 .5 C5 1 F5 .5 - .5 F5 .5 G5 .5 A5 .5"),
    ("Bb1", "Bb3 D4 F4", "Bb5 .75 A5 .75 G5 1 F5 .5 D5 1"),
    ("C2", "Bb3 C4 E4", "C5 .5 E5 1 G5 .5 - .5 Bb4 .5 C5 .5 E5 .5"),
    ("F2", "A3 C4 F4", "F5 1.5 F5 .5 - 2"),
    ("Bb1", "Bb3 D4 F4", "D5 .75 F5 .75 Bb5 1.5 A5 .5 G5 .5"),
    ("A1", "A3 C4 F4", "A5 .75 F5 .75 C5 1.5 - 1"),
    ("G2", "Bb3 D4 G4", "Bb4 .75 D5 .75 G5 1.5 F5 .5 E5 .5"),
    ("D2", "A3 D4 F4", "F5 .75 A5 .75 D5 1.5 - 1"),
    ("Bb1", "Bb3 D4 F4", "D5 .75 F5 .75 Bb5 1.5 C6 .5 D6 .5"),
    ("A1", "A3 C4 F4", "C6 .75 A5 .75 F5 1.5 - 1"),
    ("G2", "B3 D4 F4", "G5 .5 A5 1 G5 .5 F5 1 D5 1"),
    ("C2", "Bb3 C4 E4", "E5 .75 G5 .75 C5 1 - 1.5"),
]


def band(tempo):
    score = Score(tempo, 21)
    score.instrument(DRUMS, 0, -26, 0, 0.12)
    score.instrument(MARIMBA, 12, -21, -0.25, 0.2, 120)
    score.instrument(STEEL, 114, -22, 0.25, 0.25, 160)
    score.instrument(GUITAR, 24, -26, -0.45, 0.15, 140)
    score.instrument(BASS, 32, -22, 0, 0.04)
    score.instrument(BRASS, 61, -22, 0.15, 0.2, 140)
    score.instrument(BELLS, 14, -21, 0, 0.3, 200)
    return score


def calypso(tempo, bars, carnival):
    score = band(tempo)
    for bar, (root, chord, tune) in enumerate(bars):
        beat, low = bar * 4, studio.pitch(root)
        for at, step, length in ((0, 0, 1.2), (1.5, 12, 0.4), (2, 0, 0.9), (3, 12, 0.7)):
            score.note(BASS, beat + at, low + step, length, 92)
        for at in (0.5, 1.5, 2.5, 3.25, 3.5):
            score.chord(GUITAR, beat + at, chord, 0.25, 72, 0.015)
        score.line(MARIMBA, beat, tune, 88)
        if carnival or bar >= 4:
            score.line(STEEL, beat, tune, 80 if carnival or bar >= 8 else 56)
        kit = {MARACAS: "x.oox.oo x.oox.oo", CONGA: "...x..x. ...x....", LOW_CONGA: "........ ......xx", KICK: "x....... x......."}
        if carnival:
            kit |= {KICK: "X...X... X...X...", COWBELL: "x..x..x. ..x.x...", RIM: "..x...x. ..x...x."}
            for at in (0, 0.75, 1.5, 3):
                score.chord(BRASS, beat + at, chord, 0.35, 92)
        if bar % 4 == 3:
            kit[TIMBALE] = "........ ..x.xxox"
        score.drums(beat, kit)
    return score.loop(4 * len(bars), 1.2)


def jingle(lead, tune, full=False):
    """It ends on the band's chord."""
    score = band(150)
    last = score.line(lead, 0, tune, 100) - float(tune.split()[-1])
    score.chord(GUITAR, last, "F3 A3 C4 F4", 1, 84, 0.03)
    score.note(BASS, last, "F2", 1, 96)
    if full:
        score.line(STEEL, 0, tune, 90)
        score.chord(BRASS, last, "F3 C4 F4 A4", 1.5, 100)
        score.note(DRUMS, last, CRASH, 2, 92)
    return score.sound(1.1)


def plink():
    score = band(150)
    score.line(STEEL, 0, "C6 .2 F6 .6", 96)
    return score.sound(0.8)


def eruption():
    t = studio.seconds(1.6)
    roar = studio.noise(1.6, 50, 1400, 4) * np.minimum(t / 0.25, 1) * np.exp(-t / 0.5)
    sound = studio.put(studio.put(studio.silence(2), roar, 0, 2.5), effects.whoosh(0.45), 0, 0.6)
    return studio.put(sound, effects.boom(), 0.3)


JINGLES = {
    "cherry": (MARIMBA, "C5 .25 A5 .25 F5 1"),
    "lemon": (MARIMBA, "G5 .25 G#5 .25 A5 .5 F5 1"),
    "orange": (MARIMBA, "F5 .25 G5 .25 A5 .25 C6 1"),
    "apple": (STEEL, "A4 .5 C5 .5 E5 .25 F5 1"),
    "grapes": (MARIMBA, "F6 .2 D6 .2 C6 .2 A5 .2 G5 .2 A5 .2 C6 .2 F6 1"),
    "watermelon": (STEEL, "F4 .5 A4 .25 C5 .5 D5 .25 C5 .5 F5 1"),
    "bell": (BELLS, "A4 .6 F4 .6 G4 .6 C5 2"),
    "seven": (BRASS, "C5 .33 C5 .33 C5 .34 F5 .75 C5 .25 A5 2", True),
    "several": (MARIMBA, "A4 .25 C5 .5 F5 .5 F5 .25 G5 .25 A5 .25 C6 1.5", True),
}

# file: sound, loudness in LUFS, whether it is a loop
SOUNDS = {
    "main/Sounds/bgmusic": (lambda: calypso(112, BARS, False), -19, True),
    "wheel/Sounds/bgmusic": (lambda: calypso(144, BARS[:8], True), -17, True),
    "wheel/Sounds/wheelwin": (lambda: jingle(*JINGLES["seven"]), -16, False),
    "main/Sounds/introtune": (lambda: jingle(*JINGLES["several"]), -16, False),
    "main/Sounds/noises": (places.volcano, places.LEVEL, True),
    "main/Sounds/buttonclick": (effects.click, -26, False),
    "main/Sounds/buttonrelease": (effects.spin, -21, False),
    "main/Sounds/reelstop": (lambda: effects.reel_stop(1), -19, False),
    "main/Sounds/anticipation": (effects.short_anticipation, -16, False),
    "main/Sounds/coincountup": (effects.count, -23, True),
    "main/Sounds/scatter": (lambda: effects.scatter(1), -17, False),
    "main/Sounds/wild": (effects.boom, -20, False),
    "main/Sounds/collect": (plink, -21, False),
    "main/Sounds/eruption": (eruption, -15, False),
    **{f"Jingles/{name}": (lambda notes=notes: jingle(*notes), -17, False) for name, notes in JINGLES.items()},
}

if __name__ == "__main__":
    for name in sys.argv[1:] or SOUNDS:
        make, level, loop = SOUNDS[name]
        studio.save(name, make(), level, loop=loop, quality=3, folder=FOLDER)
