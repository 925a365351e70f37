#!/usr/bin/python3
"""The duck shooter's polka on a fairground organ, its quacks and its water."""
import numpy as np
import studio
from studio import RATE, Score, noise, put, seconds, silence, tone

FOLDER = studio.SOUNDS.parents[1] / "duckshooter/sounds"
F, C7, BB = ("F2", "C2", "A3 C4 F4"), ("C2", "G2", "G3 Bb3 E4"), ("Bb1", "F2", "Bb3 D4 F4")
POLKA = [(F, "C5 .5 F5 .25 G5 .25 A5 .5 A5 .5"), (F, "A5 .25 G#5 .25 A5 .5 F5 .5 C5 .5"),
         (C7, "E5 .5 G5 .25 A5 .25 Bb5 .5 Bb5 .5"), (C7, "Bb5 .25 A5 .25 Bb5 .5 G5 1"),
         (BB, "D6 .5 Bb5 .5 F5 .5 D6 .5"), (F, "C6 .5 A5 .5 F5 .5 A5 .5"),
         (C7, "G5 .25 A5 .25 Bb5 .25 G5 .25 E5 .5 C5 .5"), (F, "F5 .5 C6 .5 F5 .5 - .5")]
CALLIOPE, XYLOPHONE, CLARINET, TUBA, ACCORDION, GLOCKENSPIEL = 82, 13, 71, 58, 21, 9


def polka():
    leads = (CALLIOPE, XYLOPHONE, CLARINET)
    score = Score(122, 4)
    score.instrument(0, TUBA, -24, 0, 0.1)
    score.instrument(1, ACCORDION, -27, -0.3, 0.25)
    score.instrument(studio.DRUMS, 0, -31)
    for i, lead in enumerate(leads):
        score.instrument(2 + i, lead, -22, 0.25, 0.35)
    for bar, ((root, fifth, chord), tune) in enumerate(POLKA * len(leads)):
        for beat, bass in enumerate((root, fifth)):
            score.note(0, bar * 2 + beat, bass, 0.45)
            score.chord(1, bar * 2 + beat + 0.5, chord, 0.25, 66)
        score.drums(bar * 2, {36: "x...x...", 38: "..o...oo"}, 2)
        score.line(2 + bar // len(POLKA), bar * 2, tune, 84)
    return score.loop(2 * len(POLKA) * len(leads), 1.6)


def jingle(tune, *programs):
    score = Score(150)
    for channel, program in enumerate(programs):
        score.instrument(channel, program, -20, 0, 0.3)
        score.line(channel, 0, tune)
    return score.sound()


def quack(hertz, length):
    """A buzz that falls, heard through a beak."""
    t = seconds(length)
    phase = np.cumsum(hertz * (1.15 - 0.35 * t / length)) / RATE
    buzz = sum(np.sin(2 * np.pi * phase * n) / n**0.5 for n in range(1, 16))
    return (studio.band(buzz, 900, 1500) + 0.6 * studio.band(buzz, 2200, 3000)) * np.sin(np.pi * t / length) ** 0.5


def bubbles(count, length, seed):
    sound, random = silence(length), np.random.default_rng(seed)
    for i in range(count):
        hertz = random.uniform(450, 900) * (1 - 0.5 * i / count)
        sound = put(sound, tone((hertz, hertz * 2.2), 0.08, 0.03), (i + random.random() / 2) * length / count)
    return sound


def squirt():
    t = seconds(0.5)
    hiss = noise(0.5, 1800, 8000) * np.sin(np.pi * (t / 0.5) ** 0.4) * (0.8 + 0.2 * np.sin(t * 190))
    return put(studio.both(hiss), tone((180, 520), 0.14, 0.05), 0, 0.8)


def splash():
    water = studio.both(noise(0.7, 400, 6000, 2) * np.exp(-seconds(0.7) / 0.14))
    return put(put(water, bubbles(6, 0.4, 1), 0.05, 0.4), quack(430, 0.22), 0.04, 0.5)


if __name__ == "__main__":
    studio.save("duckshooter/music", polka(), -16, loop=True, quality=2, folder=FOLDER)
    for name, sound, level in (
        ("intro", jingle("C5 .25 F5 .25 A5 .25 C6 .5 A5 .25 C6 1.5", 56, GLOCKENSPIEL), -18),
        ("close", jingle("C6 .25 A5 .25 G5 .25 F5 1", CALLIOPE, XYLOPHONE), -20),
        ("prize", jingle("F6 .15 A6 .15 C7 .15 F7 .8", GLOCKENSPIEL, XYLOPHONE), -19),
        ("count", jingle(" ".join(f"{note}{octave} .17" for octave in (5, 6) for note in "CDEFGAB") + " C7 1", XYLOPHONE), -25),
        ("quack", put(studio.both(quack(330, 0.14)), quack(300, 0.19), 0.17), -20),
        ("sink", bubbles(7, 0.55, 5), -26),
        ("squirt", squirt(), -22),
        ("splash", splash(), -18),
    ):
        studio.save(f"duckshooter/{name}", sound, level, folder=FOLDER)
