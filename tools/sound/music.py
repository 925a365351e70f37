#!/usr/bin/python3
"""Writes the game's music as loops into content/kit/sounds/music. Usage: music.py [NAME...]"""
import sys

import studio
from studio import DRUMS, Score

KICK, RIM, SNARE, CLAP, CLOSED, PEDAL, OPEN, RIDE, CRASH = 36, 37, 38, 39, 42, 44, 46, 51, 49
TAMBOURINE, COWBELL, LOW_CONGA, HIGH_CONGA, SHAKER, TRIANGLE = 54, 56, 64, 63, 82, 81


def lobby():
    """A night lounge: electric piano, round bass, vibraphone, then flute; twice around the falling fifths."""
    score = Score(106, 3)
    piano, bass, vibes, flute, strings, guitar, harp = range(7)
    score.instrument(DRUMS, 0, -23, 0, 0.08)
    score.instrument(piano, 4, -24, -0.25, 0.2, 120)
    score.instrument(bass, 33, -21, 0, 0.04)
    score.instrument(vibes, 11, -22, 0.2, 0.3, 200)
    score.instrument(flute, 73, -21.5, -0.2, 0.35, 200)
    score.instrument(strings, 48, -29, 0, 0.4, 200)
    score.instrument(guitar, 26, -31, 0.5, 0.15, 200)
    score.instrument(harp, 46, -24, -0.45, 0.3, 150)
    bars = [  # left hand and fifth for the bass, chord, pad
        ("A1", "E2", "G3 B3 C4 E4", "C4 E4 B4"),
        ("D2", "A1", "F#3 B3 C4 E4", "C4 F#4 B4"),
        ("G1", "D2", "F#3 A3 B3 D4", "B3 F#4 A4"),
        ("C2", "G1", "E3 G3 B3 D4", "B3 E4 G4"),
        ("F#1", "C2", "E3 A3 C4 E4", "C4 E4 A4"),
        ("B1", "F#2", "D#3 A3 C4 F#4", "C4 D#4 A4"),
        ("E2", "B1", "G3 B3 D4 F#4", "B3 D4 G4"),
        ("E1", "B1", "G#3 D4 F4 B4", "B3 D4 G#4"),
    ]
    first = [
        "- .5 E5 .5 G5 .5 B5 1 A5 .5 G5 1",
        "F#5 1.5 E5 .5 D5 1 - 1",
        "- .5 D5 .5 F#5 .5 A5 1 G5 .5 F#5 1",
        "E5 1.5 D5 .5 B4 1 - 1",
        "- .5 C5 .5 E5 .5 A5 1 G5 .5 F#5 1",
        "D#5 1.5 C5 .5 B4 1 A4 1",
        "G4 .5 B4 .5 D5 .5 F#5 1 E5 1.5",
        "D5 .5 B4 .5 G#4 1 - 2",
    ]
    second = [
        "B5 1.5 C6 .5 B5 .5 A5 .5 G5 1",
        "A5 2 - .5 F#5 .5 E5 .5 D5 .5",
        "A5 1.5 B5 .5 A5 .5 G5 .5 F#5 1",
        "G5 2 - .5 E5 .5 D5 .5 B4 .5",
        "E5 1.5 A5 .5 G5 .5 F#5 .5 E5 1",
        "F#5 2 D#5 1 C5 1",
        "B4 1 E5 1 F#5 .5 G5 1.5",
        "G#5 1.5 F5 .5 D5 1 - 1",
    ]
    for part in range(3):
        for i, (root, fifth, chord, pad) in enumerate(bars):
            beat = (part * 8 + i) * 4
            nxt = studio.pitch(bars[(i + 1) % 8][0])
            score.note(bass, beat, root, 1.3, 100)
            score.note(bass, beat + 1.5, root, 0.4, 78)
            score.note(bass, beat + 2, fifth, 1.1, 92)
            score.note(bass, beat + 3.5, nxt + (1 if nxt < studio.pitch(root) else -1), 0.45, 84)
            score.chord(piano, beat + 0.02, chord, 1.2, 70, 0.012)
            score.chord(piano, beat + 1.5, chord, 0.5, 62)
            if i % 2:
                score.chord(piano, beat + 3, chord, 0.4, 58)
            score.chord(strings, beat, pad, 4, 52 + 8 * part)
            if part:
                for off in (0.5, 1.5, 2.5, 3.5):
                    score.chord(guitar, beat + off, chord.split()[1:], 0.16, 56)
            kit = {
                KICK: "X.....x. X..o....",
                RIM: "....x... ....x..o",
                CLOSED: "x.o.x.o. x.o.x.oo",
                SHAKER: "oxoooxoo oxoooxoo",
            }
            if i == 7:
                kit |= {OPEN: "........ ......x.", SNARE: "........ ..o.o.xo"}
            score.drums(beat, kit)
            if part == 0:
                score.line(vibes, beat, first[i], 86)
            elif part == 1:
                score.line(flute, beat, second[i], 80)
                score.line(vibes, beat, second[i], 50, -12)
            elif i % 2 == 0:  # harp runs and short answers leave room
                for k, key in enumerate(chord.split() + [studio.pitch(n) + 12 for n in chord.split()]):
                    score.note(
                        harp, beat + k * 0.25, key if isinstance(key, int) else studio.pitch(key), 0.6, 66 + k * 2
                    )
                score.line(vibes, beat, "- 2 " + " ".join(first[i].split()[2:8]), 74)
            else:
                score.line(vibes, beat, first[i], 78)
                score.line(flute, beat, first[i], 46, 0)
    return score.loop(96, 1.5), -17


def celebration():
    """While a big win counts up: a march of brass and bells."""
    score = Score(150, 9)
    trumpets, horns, bass, strings, bells, timpani, piano = range(7)
    score.instrument(DRUMS, 0, -21, 0, 0.08)
    score.instrument(trumpets, 56, -21, -0.2, 0.22, 150)
    score.instrument(horns, 60, -24, 0.3, 0.25, 120)
    score.instrument(bass, 38, -22, 0, 0.03)
    score.instrument(strings, 48, -25, -0.35, 0.3, 180)
    score.instrument(bells, 9, -24.5, 0.4, 0.3, 300)
    score.instrument(timpani, 47, -25, 0.1, 0.25)
    score.instrument(piano, 0, -29, -0.4, 0.15, 200)
    bars = [
        ("C2", "E4 G4 C5"),
        ("G1", "D4 G4 B4"),
        ("A1", "E4 A4 C5"),
        ("F1", "F4 A4 C5"),
        ("C2", "E4 G4 C5"),
        ("E2", "E4 G#4 B4"),
        ("F1", "F4 A4 C5"),
        ("G1", "F4 G4 B4"),
    ]
    tune = [
        "G5 .5 G5 .25 G5 .25 C6 1 G5 1 E5 1",
        "D5 .5 G5 .5 B5 1 G5 2",
        "C6 .5 C6 .25 B5 .25 A5 1 E5 1 A5 1",
        "C6 1 A5 .5 G5 .5 F5 2",
        "G5 .5 G5 .25 G5 .25 C6 1 D6 1 E6 1",
        "E6 1 D6 .5 B5 .5 G#5 2",
        "A5 .5 C6 .5 F6 1 E6 1 C6 1",
        "D6 1 B5 1 G5 1 - 1",
    ]
    for bar, (root, chord) in enumerate(bars):
        beat, low = bar * 4, studio.pitch(root)
        for eighth in range(8):
            score.note(bass, beat + eighth / 2, low + (12 if eighth % 2 else 0), 0.4, 94)
        score.chord(strings, beat, chord, 4, 82)
        for at, length in ((0, 0.45), (0.5, 0.2), (0.75, 0.2), (1, 0.9), (2, 0.9), (3, 0.45)):
            score.chord(horns, beat + at, chord, length, 84)
        score.line(trumpets, beat, tune[bar], 94)
        score.line(bells, beat, tune[bar], 76)
        notes = [studio.pitch(key) + 12 for key in chord.split()]
        for sixteenth in range(16):
            score.note(piano, beat + sixteenth / 4, notes[[0, 1, 2, 1][sixteenth % 4]], 0.2, 60)
        score.note(timpani, beat, low + 12, 0.8, 96)
        score.note(timpani, beat + 3.5, low + 12, 0.4, 80)
        kit = {
            KICK: "X...X... X...X...",
            SNARE: "....X..x ....X.xx",
            OPEN: "..x...x. ..x...x.",
            TAMBOURINE: "x.xxx.xx x.xxx.xx",
        }
        if bar in (0, 4):
            score.note(DRUMS, beat, CRASH, 2, 100)
        score.drums(beat, kit)
    return score.loop(32, 1.4), -14.5


if __name__ == "__main__":
    for name in sys.argv[1:] or ["lobby", "celebration"]:
        sound, level = globals()[name]()
        studio.save(f"music/{name}", sound, level, loop=True, quality=3)
