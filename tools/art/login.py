#!/usr/bin/python3
"""The pictures of the way to the lobby, and of what goes wrong with a connection.

    tools/art/login.py EMOJI     EMOJI: the folder of the 3D pictures, named by code point
"""
import math
import sys
from pathlib import Path

import numpy as np
from PIL import Image

sys.path.insert(0, str(Path(__file__).resolve().parents[1] / "kit"))
import metal

PICTURES = {
    "dish": "1f4e1",
    "phone": "1f4f1",
    "sleeper": "1f634",
    "tools": "1f6e0-fe0f",
    "globe": "1f30d",
}
SYMBOLS = "seven cherry diamond bell clover dice lock".split()


def emoji(code):
    return Image.open(Path(sys.argv[1]) / f"{code}.webp")


def picture(path):
    return Image.open(metal.CONTENT / f"{path}.webp").convert("RGBA")


def save(image, name):
    metal.save(image, f"login/pictures/login/{name}")


def bulbs(phase, size=(960, 540)):
    """Every third bulb of the gate in the kit's background, alight."""
    w, h = size
    y, x = np.mgrid[0 : 1 : h * 1j, 0 : 1 : w * 1j]
    x = (x - 0.5) * w / h
    high, wide, foot, count = 0.66, 0.70, 0.80, 57
    core, glow = np.zeros_like(x), np.zeros_like(x)
    for i in range(phase, count, 3):
        t = math.pi * i / (count - 1)
        d = np.hypot(x - (wide - 0.026 * wide / high) * math.cos(t), y - foot + (high - 0.026) * math.sin(t))
        core += np.exp(-((d / 0.0095) ** 3))
        glow += np.exp(-((d / 0.026) ** 1.6)) * 0.75
    core = np.clip(core, 0, 1)[..., None]
    color = metal.rgb("#ffa524") * (1 - core) + metal.rgb("#fffbe6") * core
    pixels = np.dstack([color, np.clip(core[..., 0] + glow, 0, 1)])
    return Image.fromarray((pixels * 255 + 0.5).astype(np.uint8))


def heap(things, size=(720, 560)):
    """Pictures on top of each other: (path, middle x, middle y, width, degrees)."""
    image = Image.new("RGBA", size)
    for path, x, y, width, turn in things:
        thing = picture(path)
        thing = thing.resize((width, round(width * thing.height / thing.width)), Image.LANCZOS)
        thing = thing.rotate(turn, Image.BICUBIC, expand=True)
        image.alpha_composite(thing, (x - thing.width // 2, y - thing.height // 2))
    return image


def treasure():
    symbol, coins = "symbols/pictures/symbol/", "kit/pictures/coins/"
    left = [
        ("kit/pictures/chest/gold-open", 290, 250, 440, 0),
        (coins + "3", 200, 420, 380, 0),
        (coins + "2", 500, 450, 340, 0),
        (symbol + "sapphire", 470, 390, 120, -14),
        (symbol + "ruby", 330, 480, 130, 12),
    ]
    right = [
        (coins + "5", 430, 310, 540, 0),
        (symbol + "crown", 440, 150, 250, -10),
        (coins + "2", 200, 455, 330, 0),
        (symbol + "emerald", 380, 470, 125, -10),
        (symbol + "amethyst", 590, 450, 140, 14),
    ]
    save(heap(left), "treasure-left")
    save(heap(right), "treasure-right")


def apple():
    shape = emoji("1f34e").convert("RGBA").resize((128, 128), Image.LANCZOS)
    white = Image.new("RGBA", shape.size, "white")
    white.putalpha(shape.getchannel("A"))
    return white


if __name__ == "__main__":
    for name, code in PICTURES.items():
        save(metal.glazed(emoji(code)), name)
    for name in SYMBOLS:  # copies: the first picture of the game does not wait for all the symbols
        save(picture(f"symbols/pictures/symbol/{name}"), name)
    for phase in range(3):
        save(bulbs(phase), f"bulbs-{phase}")
    treasure()
    save(apple(), "apple")
