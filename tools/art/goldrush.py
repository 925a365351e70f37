#!/usr/bin/python3
"""The gold rush: ten boards that one track winds down through, the miner in his cart, and what he finds."""
import math
import sys

import numpy as np
from PIL import Image, ImageDraw

from fusegulch import LINE, SANDSTONE, TURQUOISE, Figure, beam, cactus, cart, dynamite, lantern, mirrored, nugget, painted
from fusegulch import pickaxe, points, rounded, star, stone, timbered

import metal
from metal import GEMS, GOLD, ONYX, PLATINUM, SILVER, rgb
from paint import clouds, crystals, facets, load, put

OUT = "goldrush/pictures"
SIZE = (860, 870)
GROUND = 168  # from the top
# From the board's middle, y upwards. The way points of goldrush/Board are these.
TRACK = [(-330, 95), (250, 75), (315, 55), (352, 0), (352, -60), (315, -115), (250, -135), (-250, -145), (-315, -165),
         (-352, -218), (-352, -278), (-315, -335), (-250, -355), (190, -362)]  # fmt: skip


def ramp(*colors):
    return list(zip(np.linspace(0, 1, len(colors)), colors))


BOARDS = [  # sky from above, rock from dark to light, crystals
    (ramp("#2a7ae0", "#7cd0ff", "#ffe9b0"), SANDSTONE, TURQUOISE),
    (ramp("#5a2a9c", "#ff6a7a", "#ffd070"), ramp("#06142a", "#16406a", "#2c84a4", "#9ae4e0"), TURQUOISE),
    (ramp("#1a8ac8", "#90e4e0", "#f4ffc8"), ramp("#061c12", "#14502c", "#3c9444", "#c0e880"), GEMS["emerald"]),
    (ramp("#0c0838", "#40208c", "#d060c0"), ramp("#120428", "#3c1678", "#7c3cc4", "#e0b0ff"), GEMS["amethyst"]),
    (ramp("#3a6ac8", "#a8d8ff", "#ffffff"), ramp("#0c2450", "#3470b4", "#8cc8f0", "#ffffff"), PLATINUM),
    (ramp("#300418", "#c82828", "#ffb040"), ramp("#0c0408", "#38141c", "#782820", "#f07830"), GEMS["ruby"]),
    (ramp("#040c30", "#143c8c", "#50b0e0"), ramp("#040824", "#142470", "#2c54c8", "#98c0ff"), GEMS["sapphire"]),
    (ramp("#a03cb0", "#ff90b8", "#fff0d0"), ramp("#28041c", "#781c54", "#d05890", "#ffd0e0"), GEMS["ruby"]),
    (ramp("#02020c", "#1c1c50", "#7070b8"), ONYX, SILVER),
    (ramp("#7a1c9c", "#ff8a3c", "#fff0a0"), ramp("#240c00", "#7a4004", "#d89410", "#fff0a0"), GEMS["amethyst"]),
]


def on_picture(place, scale=1):
    return (SIZE[0] / 2 + place[0]) * scale, (SIZE[1] / 2 - place[1]) * scale


def along(path, step):
    """Places at even distances, each with the direction there."""
    lengths = np.concatenate([[0], np.cumsum(np.hypot(*np.diff(path, axis=0).T))])
    places = np.stack([np.interp(np.arange(0, lengths[-1], step), lengths, side) for side in path.T], 1)
    ways = np.gradient(places, axis=0)
    return places, ways / np.hypot(*ways.T)[:, None]


def winding(scale=1):
    return rounded([on_picture(place, scale) for place in [(-450, 100), *TRACK, (330, -364)]], 2, False)


def band(width, up=0):
    mask = Image.new("L", SIZE)
    pen = ImageDraw.Draw(mask)
    for x, y in along(winding(), 3)[0]:
        pen.ellipse((x - width / 2, y - up - width / 2, x + width / 2, y - up + width / 2), fill=255)
    return np.array(mask, np.float32) / 255


def track():
    image = Image.new("RGBA", (SIZE[0] * 3, SIZE[1] * 3))
    pen = ImageDraw.Draw(image)
    for color, more in ((LINE, 6), ("#b8702c", 0)):
        for place, (dx, dy) in zip(*along(winding(3), 96)):
            across = np.array([-dy, dx]) * (74 + more)
            pen.line([tuple(place - across), tuple(place + across)], fill=color, width=40 + 2 * more)
    places, ways = along(winding(3), 4)
    for color, radius, down in ((LINE, 15, 3), ("#7c88a4", 9, 0), ("#f0f6ff", 4, -3)):
        for side in (-42, 42):
            for x, y in places + ways[:, ::-1] * (-side, side):
                pen.ellipse((x - radius, y + down - radius, x + radius, y + down + radius), fill=color)
    return image.resize(SIZE, Image.LANCZOS)


def ore(radius, seed):
    f = Figure(96)
    nugget(f, 50, 50 + seed % 7 / 10, 42)
    return f.done().resize((radius * 2, radius * 2), Image.LANCZOS)


def board(level, sky, rock, gems, rails):
    random = np.random.default_rng(level)
    y, x = np.mgrid[0 : SIZE[1], 0 : SIZE[0]].astype(np.float32)
    faces, cracks = facets(random, SIZE, 230)
    rough = clouds(random, SIZE, (16, 16), 3) - 0.5
    hollow = metal.blur(np.maximum(band(150, 36), np.hypot(x - 730, (y - 745) * 1.1) < 140), 10) + rough * 0.9
    tunnel = np.clip((hollow - 0.5) * 14, 0, 1)
    lip = np.clip(1 - np.abs(hollow - 0.4) * 7, 0, 1)
    tone = (0.36 + 0.42 * faces) * np.clip(0.45 + cracks / 4, 0, 1) * (1.12 - 0.3 * y / SIZE[1]) + 0.2 * lip
    deep = (0.05 + 0.12 * faces) * np.clip(0.6 + cracks / 6, 0, 1) * (0.3 + 0.9 * metal.blur(tunnel, 22) ** 2)
    color = metal.colors(rock, np.clip(tone * (1 - tunnel) + deep * tunnel, 0, 1))
    veins = np.exp(-cracks / 1.5) * np.clip(clouds(random, SIZE, (7, 7), 2) * 8 - 4, 0, 1) * (1 - 0.7 * tunnel)
    color += veins[..., None] * rgb("#ffb81c")

    lamps = [on_picture(place) for place in ((-130, 172), (170, 162), (-40, -52), (-70, -272))]
    for (at_x, at_y), reach in [(lamp, 62) for lamp in lamps] + [((740, 745), 110)]:
        color += (np.exp(-np.hypot(x - at_x, y - at_y) / reach) * (0.3 + 0.7 * tunnel))[..., None] * rgb("#ff9020") * 0.8

    air = metal.colors(sky, np.clip(y / GROUND, 0, 1))
    air += np.exp(-np.hypot(x - 660, y - 120) / 46)[..., None] * rgb("#fff0c0")
    for height, haze in ((86, 0.45), (48, 0.8)):
        hills = GROUND - height * np.clip(clouds(random, SIZE, (7, 1), 2)[0] * 4 - 1.3, 0.1, 1)
        cover = (np.clip(y - hills, 0, 1) * haze)[..., None]
        air = air * (1 - cover) + metal.colors(rock, np.full(y.shape, 0.72 - haze * 0.3)) * cover
    below = y - GROUND + rough * 16
    color += (np.exp(-np.abs(below - 5) / 5) * 0.5)[..., None] * metal.colors(rock, np.full(y.shape, 0.95))
    earth = np.clip(below, 0, 1)[..., None]
    image = painted(air * (1 - earth) + color * earth)

    for at in lamps:  # each hangs in a set of timbers
        for side in (-52, 52):
            put(image, beam(128, 17, int(at[0]), 0.42).transpose(Image.TRANSPOSE), at[0] + side, at[1] + 20)
        put(image, lantern(), at[0], at[1] - 8, 66)
        put(image, beam(146, 21, int(at[1]), 0.55), at[0], at[1] - 42)
    for seed, (at, width, turn) in enumerate((((-372, -40), 130, -25), ((385, -170), 110, 20), ((380, 205), 100, 160),
                                              ((-395, -385), 110, -30), ((120, -195), 74, 180))):  # fmt: skip
        put(image, crystals(gems, seed + level), *on_picture(at), width, turn)
    solid = np.argwhere((metal.blur(tunnel, 12) < 0.08) & (y > GROUND + 26))
    for seed, (at_y, at_x) in enumerate(solid[random.integers(len(solid), size=14 + 2 * level)]):
        put(image, ore(int(random.integers(8, 16)), seed), at_x, at_y, turn=seed * 40)
    if level in (1, 2, 6, 10):
        put(image, cactus(), 60, GROUND - 36, 84)
    image.alpha_composite(rails)
    file = metal.CONTENT / OUT / f"gr_level_{level}_bg.webp"
    image.convert("RGB").save(file, quality=80)


def boards():
    rails = track()
    for level, looks in enumerate(BOARDS, 1):
        board(level, *looks, rails)


def miner(size):
    f = Figure(size)
    f.shape(mirrored("50 62 22 66 15 84 15 100 15 100 50 100"), "#e8342a", puff=5)
    for x in (31, 69):
        f.stroke(f"{x} 74 {x} 98", 8, "#2c6ad8", line=0.8)
    for x in (25, 75):
        f.oval(x, 46, 5, 6.5, "#f0a070")
    f.shape(mirrored("50 20 27 22 25 50 30 68 44 74"), "#ffbc88", puff=5, gloss=0.12)
    f.shape(mirrored("50 58 36 58 27 46 22 60 27 73 33 72 35 85 42 83 50 95 50 95"), "#f4f0ec", 2, puff=3, gloss=0.1)
    f.shape(mirrored("50 62 39 61 42 73 50 75"), "#6a0a14", puff=0, line=0.6)
    f.shape("51 63 56 63 56 68 51 68", "#ffc21c", 1, puff=0, line=0.3)
    f.shape("44 63 50 63 50 68 44 68", "#ffffff", 1, puff=0, line=0.3)
    for side in (-1, 1):
        flip = lambda numbers: points(numbers) * (side, 1) + (50, 0)
        f.oval(50 + side * 18, 52, 4.6, 3.4, "#ff8a78", line=0, puff=0)
        f.oval(50 + side * 10, 44, 5.4, 5.8, "#ffffff", line=0.7, puff=0)
        f.oval(51.4 + side * 10, 44.6, 3.2, 3.6, "#1a8ac8", line=0.3, puff=0)
        f.oval(51.6 + side * 10, 44.6, 1.7, 2, "#100404", line=0, puff=0)
        f.oval(50.4 + side * 10, 43.2, 1, 1, "#ffffff", line=0, puff=0)
        f.shape(flip("3 38 7 33 15 33 21 40 21 40 12 37"), "#ffffff", puff=1, line=0.6)
        f.shape(flip("0 55 8 53 16 58 24 55 24 55 22 65 9 65 0 61"), "#ffffff", puff=2, line=0.8, gloss=0.1)
    f.oval(51, 53, 6.4, 5.4, "#ff8468", line=0.7)
    f.shape(mirrored("50 2 30 4 23 22 23 32 23 32 50 30"), "#ffc21c", puff=5, gloss=0.6)
    f.stroke("18 32 34 29 66 29 84 32", 5.5, "#ff9e10", gloss=0.6)
    f.oval(54, 16, 10, 10, "#8c98b0", puff=2)
    f.oval(54.6, 16, 7, 7, "#fffce0", puff=0, line=0.6)
    return f.done()


def tub(size):
    f = Figure(size)
    f.shape("9 30 91 30 82 74 18 74", "#2c9cac", 0, puff=4, line=1.4)
    for strap in ("27 34 31 72", "73 34 69 72", "7 30 93 30"):
        f.stroke(strap, 7.5, "#c4d0dc", line=1)
    f.shape(star(5, 13, 6, 50, 53), "#ffd23a", 0, puff=1, line=0.9, gloss=0.7)
    return f.done()


def wheel(size):
    f = Figure(size)
    f.oval(50, 50, 42, 42, "#6a6880", puff=6, line=4)
    for turn in range(3):
        dx, dy = 28 * math.cos(turn * math.pi / 3), 28 * math.sin(turn * math.pi / 3)
        f.stroke([(50 - dx, 50 - dy), (50 + dx, 50 + dy)], 9, "#d0d8e4", line=1.5)
    f.oval(50, 50, 15, 15, "#ffc21c", line=2)
    return f.done()


def lode(ramp):
    f = Figure(192)
    for x, y, r in ((50, 36, 27), (26, 62, 21), (74, 63, 21), (50, 70, 22)):
        stone(f, x, y, r, ramp, 2.2)
    return f.done()


def rubble():
    f = Figure(192)
    for x, y, r in ((28, 76, 14), (72, 77, 14), (50, 78, 16)):
        stone(f, x, y, r, SILVER, 2)
    f.oval(50, 44, 21, 21, "#2cc040", line=2, puff=4)
    for part in ("40 45 47 53", "47 53 61 35"):
        f.stroke(part, 7, "#ffffff", line=0, puff=0)
    return f.done()


def treasure():
    image = put(Image.new("RGBA", (520, 440)), load("kit/pictures/chest/gold-open"), 270, 198, 374)
    put(image, metal.pile(440, 50, 4, (520, 190), 64), 260, 345)
    for seed, (x, y, radius) in enumerate(((70, 350, 46), (450, 355, 42), (150, 390, 34), (370, 392, 32))):
        put(image, ore(radius, seed), x, y)
    return image


def blast():
    f, random = Figure(256), np.random.default_rng(5)
    for reach, color in ((48, "#e8280c"), (38, "#ff8a10"), (28, "#ffd83a"), (16, "#fffce0")):
        f.shape(star(11, reach * random.uniform(0.8, 1, 22), reach * 0.58), color, 0, puff=2, line=0)
    return f.done()


def parts():
    made = {"miner": miner(256), "tub": tub(256), "wheel": wheel(96), "pickaxe": pickaxe(192), "lode": lode(GOLD),
            "rubble": rubble(), "treasure": treasure(), "dynamite": dynamite(192), "blast": blast(), "nugget": ore(32, 0),
            "miner-large": miner(448), "cart": cart(448),
            "frame": timbered(Image.new("RGBA", (890, 900)), (10, 10, 880, 890), 30),
            "title": metal.lettering("GOLD RUSH", GOLD, 620, "#ff7a1a", LINE),
            "board-cleared": metal.lettering("BOARD|CLEARED", GOLD, 760, "#ff7a1a", LINE),
            "grand-prize": metal.lettering("GRAND|PRIZE", GOLD, 700, "#ff2c6a", LINE)}  # fmt: skip
    for name, image in made.items():
        metal.save(image, f"{OUT}/goldrush/{name}")


if __name__ == "__main__":
    for part in sys.argv[1:] or ("parts", "boards"):
        globals()[part]()
