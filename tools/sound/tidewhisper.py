#!/usr/bin/python3
"""The machine Tidewhisper as it sounds: a harp's barcarole under water, steel drums for its bonuses, and bubbles.

Usage: tidewhisper.py [FILE...], see SOUNDS below for the files.
"""
import sys

import effects
import numpy as np
import places
import studio
from studio import DRUMS, Score, put

FOLDER = studio.SOUNDS.parents[1] / "tidewhisper/sounds/Tidewhisper"
KICK, CONGA, LOW_CONGA, SHAKER, CLAVES = 36, 63, 64, 70, 75

# bass, harmony, the tune in three, the tune in four
BARS = [
    ("F2", "F3 A3 C4 E4", "A4 1.5 C5 .5 E5 1", "A4 .75 C5 .75 F5 .5 - .5 E5 .5 C5 1"),
    ("F2", "G3 B3 D4 F4", "D5 2 B4 1", "B4 .75 D5 .75 G5 1 F5 .5 D5 1"),
    ("E2", "E3 G3 B3 D4", "G4 1.5 B4 .5 D5 1", "G4 .75 B4 .75 E5 .5 - .5 D5 .5 B4 1"),
    ("A2", "E3 A3 C4 E4", "C5 3", "C5 .75 E5 .75 A5 1.5 - 1"),
    ("D2", "F3 A3 C4 D4", "F5 1.5 E5 .5 D5 1", "A5 .5 F5 .5 D5 .5 F5 1 A5 .5 G5 .5 F5 .5"),
    ("G2", "G3 B3 D4 F4", "B4 1 D5 1 G5 1", "G5 .75 D5 .75 B4 1 D5 .5 F5 1"),
    ("C2", "G3 B3 C4 E4", "E5 2 D5 .5 C5 .5", "E5 .5 G5 .5 E5 .5 C5 1 D5 .5 E5 1"),
    ("C2", "G3 Bb3 C4 E4", "G4 2 - 1", "C5 .75 Bb4 .75 G4 1.5 - 1"),
    ("Bb1", "F3 Bb3 D4 F4", "D5 1.5 F5 .5 A5 1", "F5 .75 D5 .75 Bb4 .5 - .5 D5 .5 F5 1"),
    ("A2", "F3 A3 C4 F4", "C5 2 F5 1", "A5 .75 F5 .75 C5 1 D5 .5 F5 1"),
    ("G2", "G3 Bb3 D4 F4", "Bb4 1.5 D5 .5 G5 1", "G5 .75 F5 .75 D5 .5 - .5 Bb4 .5 D5 1"),
    ("D2", "F3 A3 D4 F4", "F5 2 - 1", "A4 .75 D5 .75 F5 1.5 - 1"),
    ("Eb2", "G3 Bb3 D4 Eb4", "G5 1.5 F5 .5 D5 1", "G5 .5 Bb5 .5 G5 .5 D5 1 Eb5 .5 F5 .5 G5 .5"),
    ("Bb1", "F3 Bb3 D4 F4", "F5 1 D5 1 Bb4 1", "F5 .75 D5 .75 Bb4 1 C5 .5 D5 1"),
    ("G2", "G3 Bb3 D4 E4", "Bb4 1 D5 1 E5 1", "E5 .5 D5 .5 Bb4 .5 D5 1 E5 .5 G5 1"),
    ("C2", "G3 Bb3 C4 E4", "C5 2 - 1", "C5 .75 E5 .75 C5 1.5 - 1"),
]


def barcarole(tempo, leads, up=0):
    """The tune once for each of the leads; None leaves it out."""
    score = Score(tempo, 31)
    harp, pad, bass = range(3)
    score.instrument(harp, 46, -23, -0.3, 0.45, 120)
    score.instrument(pad, 89, -29, 0.1, 0.5, 150)
    score.instrument(bass, 35, -26, 0, 0.1)
    for i, lead in enumerate(filter(None, leads)):
        score.instrument(3 + i, lead, -22.5, 0.25, 0.55, 200)
    for bar, (root, chord, tune, _) in enumerate(BARS * len(leads)):
        beat, keys = bar * 3, [studio.pitch(key) + up for key in chord.split()]
        for i, step in enumerate((0, 1, 2, 3, 2, 1)):
            score.note(harp, beat + i / 2, keys[step] + 12 * (bar % 2), 1.2, 80 if i == 0 else 64)
        score.chord(pad, beat, keys, 3, 60)
        score.note(bass, beat, studio.pitch(root) + up, 2.6, 80)
        if leads[bar // len(BARS)]:
            score.line(3 + bar // len(BARS), beat, tune, 78, up)
    return score.loop(3 * len(BARS) * len(leads), 3)


def calypso(tempo, lead, up):
    score = Score(tempo, 32)
    tune_of, marimba, bass, guitar = range(4)
    score.instrument(DRUMS, 0, -24, 0, 0.12)
    score.instrument(tune_of, lead, -20.5, 0.15, 0.3, 180)
    score.instrument(marimba, 12, -25, -0.35, 0.25, 150)
    score.instrument(bass, 32, -23, 0, 0.08)
    score.instrument(guitar, 24, -27, 0.4, 0.2, 180)
    for bar, (root, chord, _, tune) in enumerate(BARS):
        beat, keys = bar * 4, [studio.pitch(key) + up for key in chord.split()]
        for at, step in ((0, 0), (1.5, 7), (2, 12), (3, 7)):
            score.note(bass, beat + at, studio.pitch(root) + up + step, 0.7, 96)
        for i in range(8):
            score.note(marimba, beat + i / 2, keys[i * 3 % 4] + 12, 0.4, 76)
        for i in range(4):
            score.chord(guitar, beat + i + 0.5, keys, 0.3, 76, 0.015)
        score.line(tune_of, beat, tune, 96, up)
        rhythm = {KICK: "x...x...x...x...", SHAKER: "xoxoxoxoxoxoxoxo", CLAVES: "o..o..o...o.o..."}
        score.drums(beat, {**rhythm, CONGA: "...x..x....x..xo", LOW_CONGA: ".......x.....x.."})
    return score.loop(4 * len(BARS), 1.5)


def blub(hertz):
    """One bubble: its pitch rises as it closes."""
    return studio.tone((hertz, hertz * 2.1), 0.14, 0.04)


def bubbles(length, count, seed=1):
    random, sound = np.random.default_rng(seed), studio.silence(length)
    for at in np.sort(random.random(count)):
        one = studio.both(blub(random.uniform(280, 620) * (1 + at)), random.uniform(-0.7, 0.7))
        sound = put(sound, one, at * length, random.uniform(0.4, 1))
    return studio.room(sound, 0.3, 0.9)


def reel_stop():
    return studio.room(put(put(studio.silence(0.3), studio.tone((150, 72), 0.18, 0.05), 0), blub(310), 0.01, 0.5), 0.2, 0.6)


def sonar():
    ping = studio.tone(1319, 0.9, 0.2, ((1, 1), (1.5, 0.3), (2, 0.2, 2)))
    return studio.room(put(put(bubbles(0.25, 4) * 0.4, ping, 0), ping, 0.28, 0.3), 0.5, 1.8)


def glissando(keys, program=46, step=0.12):
    score = Score(120, 33)
    score.instrument(0, program, -18, 0, 0.5, 150)
    score.chord(0, 0, keys, 3, 92, step)
    return score.sound(1.8)


def surge(sound):
    """A wave breaks, and brings the sound with it."""
    t = studio.seconds(1.8)
    surf = studio.noise(1.8, 250, 4200, 2) * np.sin(np.pi * (t / 1.8) ** 0.5) ** 3
    return put(studio.both(surf / np.abs(surf).max() * 0.6), sound / np.abs(sound).max(), 0.25)


RISING = "C4 E4 G4 A4 C5 E5 G5 A5 C6 E6"

# file: sound, loudness in LUFS, whether it is a loop
SOUNDS = {
    "main/Sounds/bgmusic": (lambda: barcarole(84, (11, 73, None)), -19, True),
    "freespin_mode1/Sounds/bgmusic": (lambda: barcarole(138, (53, 8), 3), -17, True),
    "freespin_mode2/Sounds/bgmusic": (lambda: calypso(132, 114, 0), -16.5, True),
    "pickem_mode3/Sounds/bgmusic": (lambda: calypso(100, 108, 2), -19, True),
    "pickem_mode3/Sounds/pickembuttonselected": (lambda: bubbles(0.2, 5, 3), -19, False),
    "pickem_mode3/Sounds/pickemprizereveal": (lambda: glissando("D5 A5 D6", 8), -18, False),
    "main/Sounds/introtune": (lambda: surge(glissando(RISING)), -16, False),
    "main/Sounds/noises": (places.sea, places.LEVEL, True),
    "main/Sounds/buttonclick": (lambda: studio.both(blub(520)), -26, False),
    "main/Sounds/buttonrelease": (lambda: bubbles(0.45, 12), -24, False),
    "main/Sounds/reelstop": (reel_stop, -22, False),
    "main/Sounds/anticipation": (effects.short_anticipation, -16, False),
    "main/Sounds/winningtune": (lambda: glissando("C5 E5 G5 E5 A5 C6", 114, 0.25), -17, False),
    "main/Sounds/coincountup": (effects.count, -22, True),
    "main/Sounds/scatter": (sonar, -18, False),
    "main/Sounds/wild": (lambda: glissando("G5 A5 C6 E6", step=0.08), -21, False),
    "Surge": (lambda: surge(glissando(RISING, 114)), -15, False),
}

if __name__ == "__main__":
    for name in sys.argv[1:] or SOUNDS:
        make, level, loop = SOUNDS[name]
        studio.save(name, make(), level, loop=loop, quality=2, folder=FOLDER)
