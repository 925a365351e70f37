#!/usr/bin/python3
"""The machine Wyrmhoard as it sounds: horns and war drums in a cave, a flight for its free spins, and the dragon.

Usage: wyrmhoard.py [FILE...], see SOUNDS below for the files.
"""
import sys

import effects
import numpy as np
import places
import studio
from studio import DRUMS, Score, put

FOLDER = studio.SOUNDS.parents[1] / "wyrmhoard/sounds/Wyrmhoard"
SNARE, CYMBAL = 38, 57

# bass, harmony, tune
BARS = [
    ("D2", "A3 D4 F4", "D4 1.5 A4 .5 A4 1.5 G4 .25 F4 .25"),
    ("C2", "G3 C4 E4", "G4 1.5 E4 .5 C4 2"),
    ("Bb1", "Bb3 D4 F4", "D4 1 F4 .5 Bb4 .5 D5 1.5 C5 .5"),
    ("A1", "A3 C4 E4", "A4 3 - 1"),
    ("D2", "A3 D4 F4", "D5 1.5 A4 .5 F5 1 E5 .5 D5 .5"),
    ("G1", "B3 D4 G4", "B4 1.5 D5 .5 G4 2"),
    ("Bb1", "Bb3 D4 F4", "F4 .5 G4 .5 Bb4 1 D5 1 F5 1"),
    ("A1", "A3 C#4 E4", "E5 2 C#5 1 A4 1"),
    ("F2", "A3 C4 F4", "C5 1.5 A4 .5 F4 1 A4 .5 C5 .5"),
    ("C2", "G3 C4 E4", "E5 1.5 D5 .5 C5 2"),
    ("G1", "Bb3 D4 G4", "Bb4 1.5 D5 .5 G5 1 F5 .5 D5 .5"),
    ("D2", "A3 D4 F4", "F5 2 E5 1 D5 1"),
    ("Eb2", "Bb3 Eb4 G4", "G5 1.5 Eb5 .5 Bb4 2"),
    ("Bb1", "Bb3 D4 F4", "F5 1 D5 .5 Bb4 .5 F4 1 Bb4 1"),
    ("G1", "Bb3 D4 G4", "G4 .5 A4 .5 Bb4 1 D5 1 G5 1"),
    ("A1", "A3 C#4 E4", "E5 1.5 C#5 .5 A4 2"),
]


def lair():
    """Three times through: the horn has the tune, then the flute, then nobody."""
    score = Score(88, 21)
    horn, dulcimer, cellos, choir, taiko, flute = range(6)
    score.instrument(horn, 60, -22, -0.2, 0.45, 120)
    score.instrument(dulcimer, 15, -26, 0.35, 0.4, 200)
    score.instrument(cellos, 48, -24, 0, 0.25)
    score.instrument(choir, 52, -29, 0.1, 0.55, 150)
    score.instrument(taiko, 116, -25, 0, 0.35)
    score.instrument(flute, 75, -23, 0.2, 0.5, 250)
    for bar, (root, chord, tune) in enumerate(BARS * 3):
        beat, keys = bar * 4, [studio.pitch(key) for key in chord.split()]
        for at in (0, 0.75, 1.5, 2, 2.75, 3.5):
            score.note(cellos, beat + at, studio.pitch(root) + 12, 0.45, 92 if at % 2 == 0 else 72)
        for i, step in enumerate((0, 2, 1, 2, 0, 2, 1, 2)):
            score.note(dulcimer, beat + i / 2, keys[step] + 12, 0.6, 62)
        for at, key, loud in ((0, 43, 104), (1.5, 48, 66), (2, 43, 88), (3.5, 50, 60), (3.75, 48, 66)):
            score.note(taiko, beat + at, key, 0.5, loud)
        score.chord(choir, beat, chord, 4, 60)
        if bar < 2 * len(BARS):
            score.line(*((horn, beat, tune, 84) if bar < len(BARS) else (flute, beat, tune, 84, 12)))
    return score.loop(12 * len(BARS), 2.6)


def flight(tempo, up, lead):
    score = Score(tempo, 22)
    brass, strings, bass, choir, taiko, bells = range(6)
    score.instrument(DRUMS, 48, -24, 0, 0.2)
    score.instrument(brass, lead, -20.5, 0.15, 0.3, 150)
    score.instrument(strings, 48, -23, -0.3, 0.25, 120)
    score.instrument(bass, 58, -24, 0, 0.15)
    score.instrument(choir, 52, -25, 0, 0.45, 150)
    score.instrument(taiko, 116, -22, 0, 0.25)
    score.instrument(bells, 9, -27, 0.4, 0.35, 400)
    for bar, (root, chord, tune) in enumerate(BARS):
        beat, keys = bar * 4, [studio.pitch(key) + up for key in chord.split()]
        for i in range(4):  # a gallop
            for at, key in zip((0, 0.5, 0.75), keys):
                score.note(strings, beat + i + at, key, 0.24, 94)
            score.note(bass, beat + i, studio.pitch(root) + up, 0.6, 96)
            score.note(taiko, beat + i, 43 + 5 * (i % 2), 0.5, 104)
        score.chord(choir, beat, [key + 12 for key in keys], 4, 72)
        score.line(brass, beat, tune, 98, up)
        score.line(bells, beat, tune, 76, up + 12)
        score.drums(beat, {SNARE: "x.oox.oo x.ooxxxx" if bar % 4 == 3 else "x.oox.oo x.oox.oo"})
        if bar % 4 == 0:
            score.note(DRUMS, beat, CYMBAL, 2, 96)
    return score.loop(4 * len(BARS), 1.6)


def roar():
    """A growl that swells, and its fire."""
    t = studio.seconds(1.9)
    swell = np.sin(np.pi * (t / 1.9) ** 0.55) ** 1.5
    throat = np.cumsum(52 + 46 * swell + 5 * np.sin(2 * np.pi * 9 * t)) / studio.RATE % 1 - 0.5
    rasp = 0.65 + 0.35 * np.sin(2 * np.pi * 29 * t)
    growl = studio.band(np.tanh(throat * 6 + studio.noise(1.9, 120, 900, 4) * 5), 70, 1500) * rasp * swell
    sound = put(put(studio.silence(2), growl, 0), studio.noise(1.9, 500, 5000, 6) * swell**2, 0.15, 0.3)
    return studio.room(sound, 0.4, 1.8)


def with_roar(sound, at):
    growl = roar()
    return put(growl / np.abs(growl).max(), sound / np.abs(sound).max(), at)


def anvil():
    """A coin lands, heavy as the hoard."""
    sound = put(studio.silence(0.9), studio.tone((130, 62), 0.25, 0.07), 0, 0.8)
    sound = put(sound, studio.tone(1175, 0.8, 0.2, ((1, 1), (1.5, 0.5), (2.76, 0.4, 2), (5.4, 0.2, 3))), 0, 0.4)
    return studio.room(put(sound, effects.ring(7), 0.02, 0.5), 0.25, 1.2)


def stone():
    sound = put(studio.silence(0.3), studio.tone((170, 70), 0.18, 0.045), 0)
    return studio.room(put(sound, effects.hit(300, 2200, 0.09, 0.018), 0, 0.7), 0.18, 0.7)


# file: sound, loudness in LUFS, whether it is a loop
SOUNDS = {
    "main/Sounds/bgmusic": (lair, -18.5, True),
    "freespin_mode1/Sounds/bgmusic": (lambda: flight(126, 0, 60), -17, True),
    "freespin_mode2/Sounds/bgmusic": (lambda: flight(148, 3, 56), -16, True),
    "main/Sounds/introtune": (lambda: with_roar(effects.fanfare(), 0.7), -15, False),
    "main/Sounds/noises": (places.cave, places.LEVEL, True),
    "main/Sounds/buttonclick": (effects.click, -26, False),
    "main/Sounds/buttonrelease": (lambda: effects.whoosh(0.75, True, 9), -23, False),
    "main/Sounds/reelstop": (stone, -21, False),
    "main/Sounds/anticipation": (effects.short_anticipation, -16, False),
    "main/Sounds/winningtune": (effects.win_medium, -16, False),
    "main/Sounds/coincountup": (effects.count, -22, True),
    "main/Sounds/scatter": (lambda: effects.scatter(1), -17, False),
    "main/Sounds/coin": (anvil, -19, False),
    "main/Sounds/wild": (lambda: effects.whoosh(0.6, False, 5), -22, False),
    "Roar": (roar, -15, False),
    "Hoard": (lambda: with_roar(effects.coins(), 0.4), -15, False),
}

if __name__ == "__main__":
    for name in sys.argv[1:] or SOUNDS:
        make, level, loop = SOUNDS[name]
        studio.save(name, make(), level, loop=loop, quality=2, folder=FOLDER)
