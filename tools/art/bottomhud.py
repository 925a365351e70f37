#!/usr/bin/python3
"""The icons of the lobby's bottom bar.

    tools/art/bottomhud.py EMOJI     EMOJI: the folder of the 3D pictures, named by code point
"""
import sys
from pathlib import Path

import numpy as np
from PIL import Image, ImageDraw, ImageEnhance

from scene import metal, put, symbol, wide

SIZE = 192
SLICES = ["#ff3a5c", "#ffc62e", "#2fd04a", "#2a8cff", "#b03cff", "#ff8a1a", "#18d0e0", "#ff5ad0"]


def keep(image, key):
    metal.save(image, f"bottomhud/pictures/{key}")


def icon(*parts):
    """Of pictures, each with its width, x, y and turn."""
    base = Image.new("RGBA", (SIZE, SIZE))
    for picture, width, *place in parts:
        put(base, wide(picture, width), *place)
    return base


def wheel(size=768):
    disc = Image.new("RGBA", (size, size))
    for i, color in enumerate(SLICES):
        ImageDraw.Draw(disc).pieslice((60, 60, size - 60, size - 60), i * 45, i * 45 + 45, color, "#fff3c4", 7)
    ring = Image.new("L", (size, size))
    ImageDraw.Draw(ring).ellipse((36, 36, size - 36, size - 36), outline=255, width=62)
    disc.alpha_composite(metal.to_image(metal.enamel(np.asarray(ring) > 127, metal.GOLD, 24, line=14), 1))
    put(disc, wide(symbol("coin/00"), 210), 0, 0)
    return wide(disc, SIZE)


if __name__ == "__main__":
    def emoji(code):
        return metal.glazed(Image.open(Path(sys.argv[1]) / f"{code}.webp"))

    keep(wheel(), "bottomhud/wheel")
    metal.save(wide(wheel(), 128), "levelup/pictures/levelup/daily")
    keep(ImageEnhance.Brightness(ImageEnhance.Color(wheel()).enhance(0.35)).enhance(0.8), "Lobby/DailySpin_OFF")
    keep(icon((symbol("coins/2"), 200, 0, -20), (emoji("26cf-fe0f"), 150, -4, 14, 10)), "bottomhud/rush")
    keep(icon((symbol("ruby"), 110, 40, -34, -14), (symbol("bomb"), 160, -14, 10)), "bottomhud/blast")
    keep(icon((symbol("ticket"), 160, -8, 20, 24), (emoji("1f3ab"), 160, 8, -16, 4)), "bottomhud/lottery")
    keep(icon((symbol("trophy"), 180, 0, 0)), "bottomhud/tournaments")
    keep(icon((symbol("slot"), 184, 0, 0)), "bottomhud/slots")
    keep(icon((symbol("joker"), 160, -18, 12, 14), (symbol("dice"), 104, 40, -38, -12)), "bottomhud/live")
