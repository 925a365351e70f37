#!/usr/bin/python3
"""The machine Owlwick Hollow as it sounds: a waltz on tiptoe, a witches' jig for free spins, an owl and much magic.

Usage: owlwickhollow.py [FILE...], see SOUNDS below for the files.
"""
import sys

import numpy as np

import effects
import places
import studio
from effects import BELL, GLASS, WOOD
from studio import DRUMS, Score, both, frequency, put, room, silence, tone

FOLDER = studio.SOUNDS.parents[1] / "owlwickhollow/sounds/OwlwickHollow"
KICK, SNARE, CRASH, TAMBOURINE, HIGH_BLOCK, LOW_BLOCK, TRIANGLE = 36, 38, 49, 54, 76, 77, 81

# bass, harmony, tune: three beats a bar
BARS = [
    ("D2", "A3 D4 F4", "D5 .5 E5 .5 F5 1 A5 1"),
    ("A2", "A3 D4 F4", "G#5 1 A5 1 - 1"),
    ("G2", "G3 B3 D4", "B5 .5 A5 .5 G5 1 D5 1"),
    ("D2", "A3 D4 F4", "F5 2 - 1"),
    ("Bb1", "Bb3 D4 F4", "D5 .5 F5 .5 Bb5 1 D6 1"),
    ("G2", "G3 Bb3 E4", "C6 .5 Bb5 .5 G5 1 E5 1"),
    ("A1", "A3 C#4 E4", "F5 .5 E5 .5 C#5 1 E5 1"),
    ("A2", "G3 C#4 E4", "A4 2 - 1"),
    ("F2", "A3 C4 F4", "A5 1 C6 1.5 A5 .5"),
    ("C2", "G3 C4 E4", "G5 1 E5 1 C5 1"),
    ("G2", "G3 Bb3 D4", "Bb5 1 D6 1.5 Bb5 .5"),
    ("D2", "A3 D4 F4", "A5 1 F5 1 D5 1"),
    ("Eb2", "G3 Bb3 Eb4", "Eb5 .5 G5 .5 Bb5 1 G5 1"),
    ("Bb1", "G#3 D4 F4", "F5 .5 G#5 .5 D6 1 G#5 1"),
    ("A1", "G3 C#4 E4", "A5 .5 G5 .5 E5 1 C#5 1"),
    ("D2", "A3 D4 F4", "D5 2 - 1"),
    ("D2", "A3 D4 F#4", "F#5 1 A5 1 D6 1"),
    ("E2", "G#3 B3 E4", "B5 1.5 G#5 .5 E5 1"),
    ("G2", "G3 B3 D4", "D5 .5 G5 .5 B5 1 A5 1"),
    ("A2", "A3 C#4 E4", "A5 2 - 1"),
    ("F2", "A3 C4 F4", "C6 1 A5 1 F5 1"),
    ("Eb2", "G3 Bb3 Eb4", "Bb5 1.5 G5 .5 Eb5 1"),
    ("G2", "G3 Bb3 D4", "D5 .5 G5 .5 Bb5 1 G5 1"),
    ("A1", "G3 C#4 E4", "E5 1 C#5 1 A4 1"),
]


def waltz():
    """Three times through: the clarinet has the tune, then the music box, then nobody."""
    score = Score(132, 31)
    bassoon, plucked, clarinet, box, choir, harp = range(6)
    score.instrument(DRUMS, 0, -33, 0.1, 0.3)
    score.instrument(bassoon, 70, -23, -0.1, 0.2)
    score.instrument(plucked, 45, -24, 0.25, 0.3, 120)
    score.instrument(clarinet, 71, -22, -0.25, 0.35, 150)
    score.instrument(box, 10, -22, 0.3, 0.45, 250)
    score.instrument(choir, 53, -30, 0, 0.5, 150)
    score.instrument(harp, 46, -28, -0.4, 0.4, 150)
    for bar, (root, chord, tune) in enumerate(BARS * 3):
        beat = bar * 3
        score.note(bassoon, beat, studio.pitch(root) + 12, 0.6, 88)
        for after in (1, 2):
            score.chord(plucked, beat + after, chord, 0.4, 72 - 5 * after)
        score.chord(choir, beat, chord, 3, 56)
        if bar < len(BARS):
            score.line(clarinet, beat, tune, 78, -12)
        elif bar < 2 * len(BARS):
            score.line(box, beat, tune, 86)
            score.chord(harp, beat, [studio.pitch(key) + 12 for key in chord.split()], 2.5, 66, strum=0.5)
        score.drums(beat, {TRIANGLE: "o....."} if bar % 4 < 3 else {HIGH_BLOCK: "....x.", LOW_BLOCK: ".....x"}, 3)
    return score.loop(len(BARS) * 9, 2)


def jig():
    score = Score(216, 32)
    bass, harpsichord, fiddle, bones, horns, flute = range(6)
    score.instrument(DRUMS, 0, -22, 0, 0.12)
    score.instrument(bass, 32, -21, 0, 0.05)
    score.instrument(harpsichord, 6, -25, -0.35, 0.2, 150)
    score.instrument(fiddle, 48, -22, -0.15, 0.25, 150)
    score.instrument(bones, 13, -24, 0.35, 0.25, 250)
    score.instrument(horns, 60, -25, 0.15, 0.3, 100)
    score.instrument(flute, 73, -24, 0.25, 0.3, 250)
    for bar, (root, chord, tune) in enumerate(BARS * 2):
        beat, keys = bar * 3, [studio.pitch(key) for key in chord.split()]
        score.note(bass, beat, root, 1.4, 104)
        score.note(bass, beat + 2, studio.pitch(root) + 12, 0.8, 88)
        for i, step in enumerate((0, 1, 2, 1, 2, 1)):
            score.note(harpsichord, beat + i / 2, keys[step] + 12, 0.5, 80)
        score.chord(horns, beat, chord, 2.6, 78)
        score.line(fiddle, beat, tune, 96)
        score.line(bones if bar < len(BARS) else flute, beat, tune, 88)
        score.drums(beat, {KICK: "X.....", TAMBOURINE: "x.xox.", SNARE: "..xxxX" if bar % 4 == 3 else "....x."}, 3)
        if bar % 8 == 0:
            score.note(DRUMS, beat, CRASH, 2, 90)
    return score.loop(len(BARS) * 6, 1.3)


def chimes(notes, step, partials=GLASS, fall=0.2):
    sound = silence(0.2)
    for i, note in enumerate(notes.split()):
        sound = put(sound, both(tone(frequency(note), fall * 4, fall, partials), np.sin(i * 2) * 0.5), i * step, 0.5)
    return room(sound, 0.35, 1.2)


def hoot():
    sound = silence(1.2)
    for at, length in ((0, 0.2), (0.3, 0.5)):
        sound = put(sound, tone((440, 370), length, length * 0.7, ((1, 1), (2, 0.12)), attack=0.05), at)
    return put(room(sound, 0.5, 1.6), chimes("D6 A6", 0.06, BELL), 0, 0.5)


def bubbles(count):
    random, sound = np.random.default_rng(count), silence(0.3)
    for i in range(count):
        low = random.uniform(220, 420) * (1 + i / count)
        sound = put(sound, both(tone((low, low * 2.4), 0.1, 0.04), random.uniform(-0.6, 0.6)), i * 0.06)
    return room(sound, 0.25, 0.9)


def spell():
    score = effects.orchestra(120, 33)
    score.instrument(6, 52, -21, 0, 0.5, 150)
    effects.arpeggio(score, 3, 0, "D4 F4 G#4 A4 D5 F5 G#5 A5 D6 F6", 0.1)
    for channel in (1, 6):
        score.chord(channel, 1, "D4 A4 D5 F#5", 2.6, 100)
    score.note(4, 1, "D2", 1, 110)
    effects.arpeggio(score, 2, 1, "D6 F#6 A6 D7", 0.25)
    return put(score.sound(2), bubbles(14), 0, 0.04)


def cast():
    return put(effects.whoosh(0.6) * 0.8, chimes("D5 E5 F#5 G#5 Bb5 C6 D6 E6 F#6 G#6", 0.05), 0.25)


def knock():
    return room(put(put(silence(0.3), tone((150, 70), 0.2, 0.05), 0), tone(330, 0.12, 0.025, WOOD), 0, 0.6), 0.12, 0.6)


# file: sound, loudness in LUFS, whether it is a loop
SOUNDS = {
    "main/Sounds/bgmusic": (waltz, -18.5, True),
    "freespin_mode1/Sounds/bgmusic": (jig, -16.5, True),
    "main/Sounds/introtune": (spell, -16, False),
    "main/Sounds/noises": (places.wood, places.LEVEL, True),
    "main/Sounds/buttonclick": (effects.click, -26, False),
    "main/Sounds/buttonrelease": (effects.spin, -21, False),
    "main/Sounds/reelstop": (knock, -21, False),
    "main/Sounds/anticipation": (effects.short_anticipation, -16, False),
    "main/Sounds/winningtune": (lambda: chimes("C5 E5 G5 C6 G5 C6 E6", 0.09, BELL, 0.25), -18, False),
    "main/Sounds/coincountup": (effects.count, -22, True),
    "main/Sounds/scatter": (hoot, -17, False),
    "main/Sounds/wild": (effects.sparkle, -21, False),
    "main/Sounds/potion": (lambda: bubbles(5), -19, False),
    "main/Sounds/end": (lambda: chimes("A3 F3 D3", 0.3, BELL, 0.5), -16, False),
    "main/Sounds/reveal": (lambda: chimes("A5 D6 E6 A6 D7", 0.07), -21, False),
    "main/Sounds/spell": (spell, -15, False),
    "main/Sounds/sparks_animation": (cast, -19, False),
    "Cast": (cast, -17, False),
    "Flight": (lambda: effects.whoosh(0.25), -27, False),
    "Arrival": (lambda: chimes("A6 D7", 0.03, fall=0.1), -23, False),
    "Hoot": (hoot, -16, False),
}

if __name__ == "__main__":
    for name in sys.argv[1:] or SOUNDS:
        make, level, loop = SOUNDS[name]
        studio.save(name, make(), level, loop=loop, quality=3, folder=FOLDER)
