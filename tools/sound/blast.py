#!/usr/bin/python3
"""The blast event: a tune that tiptoes through a cave, a bomb with its fuse, and what it lays bare."""
import numpy as np
import studio
from fusegulch import hiss, rubble
from studio import Score, put

FOLDER = studio.SOUNDS.parents[1] / "blast/sounds"
TEMPO = 112
FUSE = 0.8  # seconds, as in the rock's animation

BARS = [("D2", "A2", "D3 F3 A3", "D5 .5 - .5 F5 .5 A5 .5 G#5 .5 A5 .5 - 1"), ("D2", "A2", "D3 F3 A3", "F5 .5 - .5 D5 .5 F5 .5 E5 1 - 1"),
        ("Bb1", "F2", "D3 F3 Bb3", "D5 .5 - .5 F5 .5 Bb5 .5 A5 .5 Bb5 .5 D6 1"), ("A1", "E2", "C#3 E3 A3", "C#6 .5 A5 .5 E5 .5 G5 .5 A5 1 - 1"),
        ("G1", "D2", "D3 G3 Bb3", "Bb5 .5 - .5 G5 .5 Bb5 .5 D6 .5 Bb5 .5 - 1"), ("D2", "A2", "D3 F3 A3", "A5 .5 - .5 F5 .5 A5 .5 D6 1 - 1"),
        ("E2", "A1", "C#3 G3 A3", "E6 .5 D6 .5 C#6 .5 Bb5 .5 A5 .5 G5 .5 E5 1"), ("D2", "A2", "D3 F3 A3", "F5 .5 E5 .5 D5 1 - 2")]


def band():
    score = Score(TEMPO, 5)
    score.instrument(0, 32, -24, 0, 0.1)  # bass
    score.instrument(1, 45, -28, -0.35, 0.4)  # plucked strings
    score.instrument(2, 12, -22, 0.25, 0.5)  # marimba
    score.instrument(3, 8, -23, 0.1, 0.8)  # celesta
    score.instrument(studio.DRUMS, 0, -31, 0, 0.3)
    return score


def music():
    score = band()
    for bar, (root, fifth, chord, tune) in enumerate(BARS * 2):
        score.line(0, bar * 4, f"{root} 1 - 1 {fifth} 1")
        for beat in (1, 2.5, 3):
            score.chord(1, bar * 4 + beat, chord, 0.4, 70)
        score.line(2 + bar // len(BARS), bar * 4, tune, 86)
        score.drums(bar * 4, {36: "x...x...", 70: ".o.o.o.o", 76: "..x...xo"})
    return score.loop(8 * len(BARS), 2.2)


def intro():
    score = band()
    score.line(0, 0, "A1 1 A1 .5 B1 .5 C#2 1")
    score.line(3, 0, "A4 .25 C#5 .25 E5 .25 G5 .25 A5 .25 C#6 .25 E6 .25 G6 .25 A6 1")
    return score.sound(1)[: int(4 * 60 / TEMPO * studio.RATE)]


def bomb():
    t = studio.seconds(1.0)
    bang = np.tanh(studio.noise(1.0, 40, 600, 7) * 14 * np.exp(-t / 0.16) + studio.noise(1.0, 600, 7000, 8) * 2 * np.exp(-t / 0.05))
    sound = put(put(hiss(FUSE) * 0.18, studio.tone((240, 120), 0.1, 0.03), 0.2, 0.4), bang, FUSE)
    return studio.room(put(put(sound, studio.tone((120, 38), 0.6, 0.18), FUSE, 0.8), rubble(0.7, 16, 2), FUSE + 0.15, 0.25), 0.35, 1.4)


def chime(notes, step, fall):
    sound = studio.silence(0.1)
    for i, note in enumerate(notes.split()):
        sound = put(sound, studio.tone(studio.frequency(note), fall * 5, fall, ((1, 1), (2.76, 0.3, 2), (5.4, 0.12, 4))), i * step)
    return studio.room(sound, 0.35, 1.4)


def hollow():
    return studio.room(put(studio.both(studio.tone((330, 290), 0.25, 0.09)), studio.tone((250, 190), 0.45, 0.16), 0.16), 0.3, 1.2)


if __name__ == "__main__":
    studio.save("blast/music", music(), -17, loop=True, quality=2, folder=FOLDER)
    for name, sound, level in (("intro", intro(), -19), ("bomb", bomb(), -15), ("empty", hollow(), -22),
                               ("coins", chime("A5 D6 F#6 A6", 0.055, 0.12), -18), ("energy", chime("E6 B6", 0.06, 0.06), -31),
                               ("gem", chime("D5 F#5 A5 D6 F#6 A6 D7 A6 D7 F#7", 0.075, 0.3), -14)):
        studio.save(f"blast/{name}", sound, level, folder=FOLDER)
