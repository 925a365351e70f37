#!/usr/bin/python3
"""Diro's pots: one desert tune that grows more anxious with each strike, breaking clay, thunder, and the fennec's yip."""
import numpy as np
import studio
from studio import Score, both, noise, put, room, seconds, silence, tone

FOLDER = studio.SOUNDS.parents[1] / "diro/sounds/diro"
TUNE = [("D2", "D3 A3 D4 F#4", "D5 1 Eb5 .5 F#5 .5 G5 1 A5 1"), ("D2", "D3 A3 D4 F#4", "Bb5 .5 A5 .5 G5 .5 F#5 .5 A5 2"),
        ("C2", "C3 G3 C4 Eb4", "G5 1 F#5 .5 Eb5 .5 C5 1 Eb5 1"), ("D2", "D3 A3 D4 F#4", "F#5 .5 Eb5 .5 D5 2 - 1"),
        ("G2", "G3 Bb3 D4 G4", "G5 .5 A5 .5 Bb5 1 D6 1 C6 .5 Bb5 .5"), ("D2", "D3 A3 D4 F#4", "A5 1.5 G5 .5 F#5 1 A5 1"),
        ("Eb2", "Eb3 G3 Bb3 Eb4", "G5 .5 Bb5 .5 A5 .5 G5 .5 F#5 1 Eb5 1"), ("D2", "D3 A3 D4 F#4", "D5 3 - 1")]
DRUMS = [{64: "X..x..x.", 63: "..o..o.x"}, {64: "X..xX.x.", 63: "..x..x.x", 54: "o.o.o.o."}, {41: "X..XX.X.", 63: ".xx..xxx", 54: "xoxoxoxo"}]


def music(strikes):
    score = Score((96, 110, 128)[strikes], 5)
    score.instrument(0, 32, -24, 0, 0.1)
    score.instrument(1, (46, 107, 45)[strikes], -26, -0.35, 0.35)
    score.instrument(2, (75, 68, 111)[strikes], -22, 0.2, 0.45)
    score.instrument(3, 104, -23, 0.3, 0.4)
    score.instrument(4, 44, -34 + 4 * strikes, 0, 0.5)
    score.instrument(studio.DRUMS, 0, -27 + 2 * strikes, 0, 0.2)
    for bar, (root, chord, tune) in enumerate(TUNE * 2):
        score.line(0, bar * 4, f"{root} 1.5 {root} 1.5 {root} 1")
        for step, key in enumerate((0, 1, 2, 1, 3, 2, 1, 2)):
            score.note(1, bar * 4 + step / 2, chord.split()[key], 0.6, 70)
        score.line(2 + bar // 8, bar * 4, tune, 84, -12 * (bar // 8))
        score.chord(4, bar * 4, chord.split()[:2], 4, 60)
        score.drums(bar * 4, DRUMS[strikes])
    return score.loop(64, 2)


def jingle(tempo, *voices):
    score = Score(tempo)
    for channel, (program, tune) in enumerate(voices):
        score.instrument(channel, program, -20 - 2 * channel, 0.3 * (channel % 3 - 1), 0.4)
        score.line(channel, 0, tune, 96)
    return score.sound()


def breaking():
    random = np.random.default_rng(2)
    sound = put(silence(0.8), noise(0.2, 500, 7000) * np.exp(-seconds(0.2) / 0.03), 0, 1.6)
    sound = put(sound, tone((260, 120), 0.16, 0.04), 0)
    for at in 0.02 + random.random(22) ** 2 * 0.6:
        clink = tone(random.uniform(1400, 4200), 0.1, 0.016, ((1, 1), (1.53, 0.6), (2.3, 0.3)))
        sound = put(sound, both(clink, random.uniform(-0.7, 0.7)), at, 0.5 * np.exp(-at * 3))
    return room(sound, 0.2, 0.7)


def thunder():
    sound = put(silence(2), noise(0.4, 900, 9000) * np.exp(-seconds(0.4) / 0.07), 0)
    return room(put(sound, noise(1.9, 40, 320, 3) * np.exp(-seconds(1.9) / 0.5) * (1 + 0.4 * np.sin(seconds(1.9) * 31)), 0.02, 7), 0.3)


def yips():
    sound = silence(0.7)
    for at, hertz in ((0, (620, 1050)), (0.15, (700, 1200)), (0.32, (800, 1560))):
        sound = put(sound, tone(hertz, 0.13 + at / 3, 0.12, ((1, 1), (2, 0.5), (3, 0.25)), 0.015), at)
    return room(sound)


def rolling(first, last):
    sound = silence(2)
    for step in range(26):
        sound = put(sound, tone(first * (last / first) ** (step / 25), 0.12, 0.03, ((1, 1), (2.76, 0.4))), 1.8 * (step / 25) ** 1.4)
    return room(sound)


if __name__ == "__main__":
    for strikes in range(3):
        studio.save(f"music-{strikes + 1}", music(strikes), -15, loop=True, quality=2, folder=FOLDER)
    for name, sound, level in (
        ("break", breaking(), -18), ("thunder", thunder(), -17), ("happy", yips(), -20),
        ("roll-up", rolling(1200, 2400), -27), ("roll-down", rolling(900, 300), -25),
        ("sun", jingle(150, (46, "D4 .25 F#4 .25 A4 .25 D5 .25 F#5 .25 A5 .25 D6 1"), (9, "- 2.5 D6 .25 A6 .25 D7 1"), (52, "- 1 A4 3")), -19),
        ("storm", jingle(110, (58, "D2 .75 Eb2 .75 D2 1.5"), (47, "D2 .75 D2 .75 D2 1"), (44, "Eb4 3")), -19),
        ("offer", jingle(96, (69, "A4 1 Bb4 .5 A4 .5 G4 1 F#4 .5 Eb4 .5 F#4 1 A4 3"), (48, "D3 4 C3 1 D3 3"), (46, "D4 1 A3 1 Bb3 1 G3 1 C4 1 D4 3")), -20),
        ("summary", jingle(132, (56, "D5 .33 D5 .33 D5 .34 A5 1 G5 .5 F#5 .5 G5 .5 Bb5 .5 A5 1 C6 .5 A5 .5 D6 3"), (61, "F#4 1 F#4 1 Eb4 1 G4 1 F#4 1 G4 1 A4 3"),
                           (47, "D2 1 A2 1 D2 1 G2 1 A2 1 A2 .5 A2 .5 D2 2"), (9, "- 6 D6 .25 F#6 .25 A6 .25 D7 2")), -17),
    ):
        studio.save(name, sound, level, folder=FOLDER)
