#!/usr/bin/python3
"""The daily rush's banjo, and what is heard in the gold rush's mine."""
import numpy as np
import studio
from studio import Score

CONTENT = studio.SOUNDS.parents[1]


def banjo(tune, chord, at):
    score = Score(168, 3)
    score.instrument(0, 105, -20, -0.1, 0.25)
    score.instrument(1, 22, -25, 0.3, 0.35)
    score.line(0, 0, tune, 96)
    score.chord(0, at, chord, 2, 92, strum=0.04)
    score.chord(1, at, chord, 2, 76)
    return score.sound()


def clink(hertz=2100):
    return studio.tone(hertz, 0.5, 0.09, ((1, 1), (1.51, 0.6), (2.76, 0.4)))


def strike():
    sound = studio.silence(1.1)
    for at, hertz in ((0, 1900), (0.18, 2400), (0.36, 3170)):
        sound = studio.put(sound, studio.both(clink(hertz)), at)
    return studio.room(sound, 0.25)


def wheels():
    """A rumble, and the joints of the rails; one second that repeats."""
    time = studio.seconds(1)
    joints = np.exp(-(time % 0.25) / 0.012) + 0.6 * np.exp(-((time + 0.18) % 0.25) / 0.012)
    return studio.both(studio.noise(1, 50, 260) * 0.7 + studio.noise(1, 700, 2600, 1) * joints)


def fuse():
    time = studio.seconds(1.2)
    return studio.both(studio.noise(1.2, 3000, 9000) * np.sin(time / 1.2 * np.pi) * (0.7 + 0.3 * np.sin(time * 170)))


if __name__ == "__main__":
    daily, gold = CONTENT / "dailyrush/sounds", CONTENT / "goldrush/sounds"
    studio.save("dailyrush/open", banjo("G3 .25 B3 .25 D4 .25 E4 .25 D4 .5", "G3 B3 D4 G4", 1.5), -21, folder=daily)
    studio.save("dailyrush/ready", banjo("D4 .25 G4 .25 B4 .25", "G4 B4 D5", 0.75), -20, folder=daily)
    cleared = "G3 .5 B3 .25 D4 .25 G4 .5 E4 .25 G4 .25 A4 .5 G4 .25 A4 .25 B4 .25 D5 .25 B4 .25 A4 .25 C5 .5 E5 .5 D5 .5 F#5 .5"
    studio.save("goldrush/cleared", banjo(cleared, "G4 B4 D5 G5", 6), -17, folder=gold)
    studio.save("goldrush/strike", strike(), -21, folder=gold)
    studio.save("goldrush/wheels", wheels(), -25, loop=True, folder=gold)
    studio.save("goldrush/fuse", fuse(), -27, folder=gold)
