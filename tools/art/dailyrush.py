#!/usr/bin/python3
"""The daily rush: its name, the wall that missions hang on, their cards, and the icons that the server hands out."""
import numpy as np
from PIL import Image, ImageDraw

from fusegulch import LINE, WOOD, Figure, boards, dynamite, nugget, painted, pickaxe, timbered

import metal
from metal import CREAM, GEMS, GOLD
from paint import clouds, load, put

OUT = "dailyrush/pictures/dailyrush"
ICONS = metal.CONTENT.parent / "server/data/web/missions"
PAPER = [(0, "#b8702c"), (0.5, "#f4cc88"), (1, "#fff4d4")]
MISSIONS = {"spins": ("symbols/pictures/symbol/slot", "sapphire"), "wins": ("symbols/pictures/symbol/clover", "amethyst"),
            "win": ("symbols/pictures/symbol/moneybag", "amethyst"), "bet": ("kit/pictures/coins/2", "ruby"),
            "big": ("symbols/pictures/symbol/trophy", "sapphire"), "free": ("symbols/pictures/symbol/gift", "emerald"),
            "bonus": ("symbols/pictures/symbol/crown", "ruby")}  # fmt: skip


def card(size, ramp, rim=GOLD):
    """A sheet with a cast edge."""
    w, h = size[0] * 2, size[1] * 2
    y, x = np.mgrid[0:h, 0:w]
    edge = np.minimum(np.minimum(x, w - x), np.minimum(y, h - y))
    grain = clouds(np.random.default_rng(2), (w, h), (30, 6), 3)
    face = metal.colors(ramp, np.clip(0.98 - 0.3 * y / h - 0.4 * np.exp(-edge / 26) + 0.2 * (grain - 0.5), 0, 1))
    image = Image.new("RGBA", (w, h))
    for inset, color in ((0, Image.new("RGBA", (w, h), LINE)), (5, painted(metal.colors(rim, 0.9 - 0.5 * y / h))),
                         (13, Image.new("RGBA", (w, h), LINE)), (16, painted(face))):  # fmt: skip
        mask = Image.new("L", (w, h))
        ImageDraw.Draw(mask).rounded_rectangle((inset, inset, w - 1 - inset, h - 1 - inset), 52 - inset, fill=255)
        image.paste(color, mask=mask)
    return image.resize(size, Image.LANCZOS)


def medal(ramp, size):
    f = Figure(size)
    x, y = f.field()
    rays = 0.06 * np.clip(np.sin(np.arctan2(y, x) * 12) * 9, -1, 1)
    f.oval(50, 50, 46, 46, "#ffb81c", puff=1.6, gloss=0.7, line=1.4)
    f.oval(50, 50, 39.5, 39.5, metal.colors(ramp, np.clip(0.8 - np.hypot(x, y) * 0.55 + rays, 0, 1)), puff=0, line=0.9)
    return f


def dial(ramp):
    f = medal(ramp, 220)
    for x, y, r in ((50, 68, 14), (31, 72, 11), (69, 72, 11)):
        nugget(f, x, y, r)
    return f.done()


def wall():
    image = Image.new("RGBA", (890, 900))
    image.paste(boards(850, 860, 108, 0.26), (20, 20))
    return timbered(image, (10, 10, 880, 890), 30)


if __name__ == "__main__":
    made = {"title": metal.lettering("DAILY RUSH", CREAM, 660, "#ff7a1a", LINE), "wall": wall(),
            "card": card((800, 150), PAPER), "card-done": card((800, 150), [(0, "#2c7c24"), (0.5, "#84d450"), (1, "#d0f8a0")]),
            "card-shade": card((800, 150), [(0, "#140602"), (1, "#2c140a")], WOOD),
            "card-bonus": card((800, 214), [(0, "#1c0438"), (0.6, "#6a1cb0"), (1, "#a03ce0")]),
            "banner": card((240, 300), PAPER), "dial": dial(GEMS["sapphire"]), "dial-bonus": dial(GEMS["amethyst"]),
            "pickaxe": pickaxe(160), "dynamite": dynamite(128)}  # fmt: skip
    for name, image in made.items():
        metal.save(image, f"{OUT}/{name}")
    ICONS.mkdir(exist_ok=True)
    for name, (picture, gem) in MISSIONS.items():
        put(medal(GEMS[gem], 192).done(), load(picture), 96, 94, 128).save(ICONS / f"mission-{name}.webp", quality=88)
