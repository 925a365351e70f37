#!/usr/bin/python3
"""What wheels and pick'em games sound like, unless a machine brings sounds of these names."""
import effects
import studio
from studio import put, silence

FOLDER = studio.SOUNDS.parents[1] / "engine/sounds/Bonus/Sounds"


def pins(times, length):
    sound, pin = silence(length), effects.wheel()
    for at in times:
        sound = put(sound, pin, at)
    return sound[: len(silence(length))]


def slowing(length=2.5, count=16):
    """As the wheel: the way grows with 1 - (1 - t)^2."""
    return pins([length * (1 - (1 - i / count) ** 0.5) for i in range(count)], length)


# file: sound, loudness in LUFS, whether it is a loop
SOUNDS = {
    "wheelspinbegin": (lambda: put(pins([0, 0.2, 0.7, 0.85, 0.95], 1.1), effects.whoosh(0.6), 0.5, 0.5), -21, False),
    "wheelspinning": (lambda: pins([i / 13 for i in range(13)], 1), -22, True),
    "wheelspinend": (slowing, -22, False),
    "wheelwin": (effects.collect, -16, False),
    "pickembuttonselected": (effects.tap, -23, False),
    "pickemprizereveal": (effects.sparkle, -20, False),
    "pickemcomplete": (effects.coins, -17, False),
}

if __name__ == "__main__":
    for name, (make, level, loop) in SOUNDS.items():
        studio.save(name, make(), level, loop=loop, quality=2, folder=FOLDER)
