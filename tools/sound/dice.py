#!/usr/bin/python3
"""The dice table's sounds, which its page plays: dice, chips, wins, and a quiet trio."""
import effects
import numpy as np
import studio
from effects import hit
from studio import DRUMS, RATE, Score, both, put, seconds, silence, tone

TABLES = studio.SOUNDS.parents[2] / "server/data/web/tables"
BONE = ((1, 1), (1.58, 0.7, 1.3), (2.41, 0.5, 1.8), (3.7, 0.25, 2.5))
RIDE, PEDAL, RIM, BRUSH = 51, 44, 37, 38


def knock(random, loud=1.0):
    """A die on a die."""
    body = tone(random.uniform(1500, 2300), 0.06, random.uniform(0.004, 0.009), BONE, 0.0004)
    return both(body + hit(2500, 9000, 0.06, 0.0025, int(random.integers(99))) * 0.6, random.uniform(-0.4, 0.4)) * loud


def rattle():
    """In the hand, as a loop: to and fro, five times a second."""
    random = np.random.default_rng(3)
    sound = np.zeros((RATE, 2))
    for shake in range(5):
        for at in np.sort(random.normal(0, 0.028, 6)):
            one = knock(random, random.uniform(0.35, 1))
            np.add.at(sound, (int(((shake + 0.5) / 5 + at) * RATE) + np.arange(len(one))) % RATE, one)
        palm = both(tone(random.uniform(380, 470), 0.09, 0.014)) * 0.5
        np.add.at(sound, (int((shake + 0.5) / 5 * RATE) + np.arange(len(palm))) % RATE, palm)
    return sound


def land():
    """Both fall on the felt three times, each lower, and tumble until they lie."""
    random = np.random.default_rng(5)
    sound = silence(1.1)
    for late, side in ((0, -0.3), (0.07, 0.3)):
        for at, loud in ((0, 1), (0.32, 0.5), (0.5, 0.25)):
            thud = tone((190, 95), 0.16, 0.035) * 1.3 + hit(200, 1600, 0.16, 0.012, int(at * 99)) * 0.9
            sound = put(sound, both(thud, side), at + late, loud)
            sound = put(sound, knock(random, 0.75), at + late, loud)
        for i in range(3):
            sound = put(sound, knock(random, 0.16 - i * 0.04), 0.58 + late + i * 0.09)
    return studio.room(sound, 0.1, 0.5)


def chip():
    sound = silence(0.2)
    for at, hertz, loud in ((0, 2450, 1), (0.034, 2900, 0.55)):
        sound = put(sound, tone(hertz, 0.08, 0.009, BONE, 0.0005), at, loud)
        sound = put(sound, hit(700, 4000, 0.05, 0.005, int(hertz)), at, loud * 0.6)
    return sound


def win():
    """As long as the coins fly."""
    score = effects.orchestra(126)
    score.line(2, 0, "G5 .25 C6 .25 E6 .25 G6 1.2", 86)
    score.line(5, 0, "G4 .25 C5 .25 E5 .25 G5 .9", 78)
    score.chord(0, 0.75, "E4 G4 C5", 0.9, 74)
    score.chord(1, 0.75, "C4 G4 E5", 1.2, 80)
    return put(score.sound(1.1), effects.coins_land(), 0.45, 0.05)


def lucky_win():
    """The field that pays most."""
    score = effects.orchestra(138)
    score.line(5, 0, "G4 .33 C5 .33 E5 .34 G5 .75 E5 .25 G5 .5 C6 2.2", 98)
    score.line(2, 1, "G5 .75 E5 .25 G5 .5 C6 .33 E6 .33 G6 .34 C7 1.4", 84)
    for at, chord, length in ((0, "C4 E4 G4", 0.9), (1, "F4 A4 C5", 0.95), (2, "D4 G4 B4", 0.45), (2.5, "C4 E4 G4 C5", 2.4)):
        score.chord(0, at, chord, length, 92)
        score.chord(1, at, chord, length, 88)
    effects.arpeggio(score, 3, 2.1, "C4 E4 G4 C5 E5 G5 C6 E6", 0.05, 86)
    for at in (1, 2.5):
        score.note(4, at, "C3", 1, 104)
        score.note(DRUMS, at, 49, 2, 92)
    return put(score.sound(1.4), effects.coins(1.6, 26, 12), 0.6, 0.06)


def music():
    """Late at the table: bass and brushes, a piano that waits, vibes now and then."""
    score = Score(88, 21)
    bass, piano, vibes, guitar = range(4)
    score.instrument(DRUMS, 0, -28, 0.1, 0.12)
    score.instrument(bass, 32, -22, 0, 0.06)
    score.instrument(piano, 4, -24, -0.3, 0.22, 120)
    score.instrument(vibes, 11, -24, 0.3, 0.35, 200)
    score.instrument(guitar, 26, -29, 0.5, 0.2, 200)
    bars = [  # walking bass, chord
        ("C2 E2 G2 A2", "E3 B3 D4 G4"), ("A1 C2 E2 G2", "G3 C4 E4 B4"),
        ("D2 F2 A2 C3", "F3 C4 E4 A4"), ("G1 B1 D2 F2", "F3 B3 E4 A4"),
        ("E2 G2 B2 D3", "G3 B3 D4 F#4"), ("A1 C#2 E2 G2", "G3 C#4 F4 B4"),
        ("D2 A2 F2 D2", "F3 A3 C4 E4"), ("G1 D2 F2 B1", "F3 A3 B3 E4"),
    ]
    tune = [
        "- 1 G5 .67 E5 .33 D5 1 B4 1", "C5 2.67 E5 .33 G5 1", "A5 1 F5 .67 E5 .33 C5 2", "- 1 B4 .67 D5 .33 A5 1 G5 1",
        "F#5 1.67 D5 .33 B4 2", "- 1 C#5 .67 E5 .33 B5 1 A5 1", "F5 1 E5 .67 C5 .33 A4 2", "B4 1 E5 1 D5 2",
    ]
    for part in range(2):
        for i, (walk, chord) in enumerate(bars):
            beat = (part * 8 + i) * 4
            for step, key in enumerate(walk.split()):
                score.note(bass, beat + step, key, 0.92, 92 if step % 2 else 84)
            late = (i + part) % 2
            score.chord(piano, beat + (0.67 if late else 0), chord, 1.6, 58, 0.015)
            score.chord(piano, beat + 2.67, chord, 0.5, 50)
            for off in range(4):
                score.chord(guitar, beat + off, chord.split()[1:], 0.3, 50)
            for swing in (0, 1, 1.67, 2, 3, 3.67):
                score.note(DRUMS, beat + swing, RIDE, 0.2, 46 if swing % 1 else 62)
            for back in (1, 3):
                score.note(DRUMS, beat + back, PEDAL, 0.2, 70)
                score.note(DRUMS, beat + back, BRUSH, 0.2, 24)
            if part == 0 or i % 2:
                score.line(vibes, beat, tune[i], 74 - part * 8)
    return score.loop(64, 1.6)


# name: sound, loudness in LUFS, whether it is a loop
CLIPS = {
    "rattle": (rattle, -22, True),
    "land": (land, -20, False),
    "chip": (chip, -27, False),
    "win": (win, -18, False),
    "lucky-win": (lucky_win, -15.5, False),
    "music": (music, -23, True),
}

if __name__ == "__main__":
    for name, (make, level, loop) in CLIPS.items():
        studio.save(name, make(), level, loop=loop, quality=2, folder=TABLES)
