"""What is heard at each machine's place before there is music: noises without pulse or key."""
import numpy as np

import studio
from studio import both, noise, put, seconds, tone

LENGTH, LEVEL = 26, -30  # of the loop: seconds, LUFS


def wandering(every, seed):
    """A curve between 0 and 1 that goes somewhere else every few seconds, and at last to where it began."""
    count = round(LENGTH / every)
    points = np.random.default_rng(seed).random(count)
    time = seconds(LENGTH) / LENGTH * count
    step = time.astype(int)
    part = (1 - np.cos(np.pi * (time - step))) / 2
    return points[step] * (1 - part) + points[(step + 1) % count] * part


def around(sound):
    """What still sounds at the loop's end is heard at its start."""
    size = len(seconds(LENGTH))
    loop, rest = sound[:size].copy(), sound[size:]
    loop[: len(rest)] += rest
    return loop


def wind(low, high, seed, every=2.3, calm=0.15):
    sides = [noise(LENGTH, low, high, seed + i) * (calm + wandering(every, seed + 5 + i)) ** 2 for i in range(2)]
    wind = np.stack(sides, -1)
    return wind / np.abs(wind).max()


def here_and_there(ground, make, count, seed, loud):
    """Puts `count` noises into it, each somewhere else; `make` is given a source of chance."""
    random = np.random.default_rng(seed)
    for at in random.random(count) * LENGTH:
        sound = make(random)
        ground = put(ground, both(sound / np.abs(sound).max(), random.uniform(-0.9, 0.9)), at, loud * random.uniform(0.3, 1))
    return around(ground)


def cricket(random):
    """A few strokes of the wings."""
    hertz, pace, sound = random.uniform(3900, 5200), random.uniform(0.028, 0.04), np.zeros(int(0.5 * studio.RATE))
    for i in range(int(random.integers(3, 9))):
        start, stroke = int(i * pace * studio.RATE), tone(hertz * random.uniform(0.99, 1.01), 0.022, 0.012, attack=0.005)
        sound[start : start + len(stroke)] += stroke
    return sound


def drip(random):
    hertz = random.uniform(700, 1900)
    return tone((hertz, hertz * random.uniform(1.3, 1.9)), 0.12, 0.03)


def crackle(random):
    hertz = random.uniform(900, 4000)
    return noise(0.03, hertz, hertz * 2.5, int(random.integers(1000))) * np.exp(-seconds(0.03) / 0.004)


def frog(random):
    """A croak: a throat that opens some forty times a second."""
    length, pace = random.uniform(0.25, 0.5), random.uniform(34, 48)
    t = seconds(length)
    hertz = random.uniform(350, 600)
    return noise(length, hertz, hertz * 1.8, int(random.integers(1000))) * np.exp(-(t * pace % 1) * 5) * np.sin(np.pi * t / length)


def rustle(random):
    length = random.uniform(0.3, 0.8)
    return noise(length, 2500, 8000, int(random.integers(1000))) * np.sin(np.pi * seconds(length) / length) ** 2


def garden():
    """By night, with the moon up."""
    return here_and_there(wind(180, 900, 1) * 0.5, cricket, 90, 2, 0.3)


def sea():
    """Waves come in, and what lives below lets go of its air."""
    surf = wind(150, 2600, 11, 3.1, 0.05) + wind(60, 400, 21, 4.3) * 0.6
    return here_and_there(surf, drip, 24, 12, 0.18)


def cave():
    """Far away something breathes."""
    drops = here_and_there(studio.silence(LENGTH), drip, 34, 32, 0.5)
    return around(studio.room(drops, 1.2, 2.8)) + wind(50, 260, 31, 2.9) * 0.7


def prairie():
    return here_and_there(here_and_there(wind(300, 1500, 41, 1.9), rustle, 14, 42, 0.3), cricket, 30, 43, 0.12)


def volcano():
    """It glows below the trees."""
    embers = here_and_there(wind(35, 190, 51, 2.7, 0.4), crackle, 260, 52, 0.5)
    return here_and_there(embers, rustle, 22, 53, 0.25)


def wood():
    return here_and_there(here_and_there(wind(200, 1300, 61, 2.6) * 0.7, frog, 22, 62, 0.4), rustle, 16, 63, 0.25)
