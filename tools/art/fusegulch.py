#!/usr/bin/python3
"""Paints the machine Fuse Gulch: a timbered pit in a canyon at sundown, and the mine below it.

Usage: fusegulch.py [PART...], a part being one of symbols, props, frame, logo, canyon, mine, popups, loading, pages. Each
uses what those before it have made.
"""
import math
import sys
from pathlib import Path

import numpy as np
from PIL import Image, ImageDraw, ImageFilter, ImageFont

sys.path[:0] = [str(Path(__file__).resolve().parents[1] / folder) for folder in ("kit", "slots")]
import metal
import paytable
from metal import CREAM, GEMS, GOLD, rgb
from paint import SHAPES, clouds, crystals, facets, load, put
from paytable import picture, text

OUT = "fusegulch/pictures/FuseGulch"
SYMBOLS = f"{OUT}/main/Symbols_Sprite"
LINE = "#2a0c04"
WOOD = [(0, "#1c0a04"), (0.3, "#5a2a10"), (0.6, "#a45a24"), (0.85, "#dc9448"), (1, "#ffd08a")]
SANDSTONE = [(0, "#2a0c24"), (0.3, "#7a2230"), (0.6, "#d0542c"), (0.85, "#ff9a4a"), (1, "#ffd890")]
TURQUOISE = [(0, "#02202a"), (0.25, "#066a7a"), (0.5, "#14bcc0"), (0.72, "#6af0e0"), (1, "#ffffff")]


def painted(color):
    return Image.fromarray((np.clip(color, 0, 1) * 255 + 0.5).astype(np.uint8)).convert("RGBA")


def save_scene(image, name):
    file = metal.CONTENT / OUT / f"{name}.webp"
    file.parent.mkdir(parents=True, exist_ok=True)
    image.convert("RGB").save(file, quality=80)


def word(content, width, ramp=CREAM, **finish):
    return metal.word(content, width, ramp, **{"line": 13, "line_color": LINE, **finish})


def points(numbers):
    return np.array(numbers.split(), float).reshape(-1, 2)


def mirrored(numbers):
    """A left half, from top to bottom, and its right one."""
    half = points(numbers)
    return np.concatenate([half, (half * (-1, 1) + (100, 0))[::-1]])


def rounded(corners, times, closed=True):
    """Cuts corners off. One that is given twice stays sharp."""
    corners = points(corners) if isinstance(corners, str) else np.array(corners, float)
    for _ in range(times):
        here, there = (corners, np.roll(corners, -1, 0)) if closed else (corners[:-1], corners[1:])
        cut = np.stack([here * 0.75 + there * 0.25, here * 0.25 + there * 0.75], 1).reshape(-1, 2)
        corners = cut if closed else np.concatenate([corners[:1], cut, corners[-1:]])
    return corners


def star(rays, outer, inner, x=50, y=50):
    turns = np.arange(2 * rays) * math.pi / rays
    reach = np.where(np.arange(2 * rays) % 2, inner, outer)
    return np.stack([x + reach * np.sin(turns), y - reach * np.cos(turns)], 1)


class Figure:
    """Rounded, outlined shapes, laid over each other on a square of 100 x 100."""

    def __init__(self, size=256):
        self.size, self.unit = size * 2, size / 50
        self.image = Image.new("RGBA", (self.size, self.size))

    def _pen(self):
        mask = Image.new("L", self.image.size)
        return mask, ImageDraw.Draw(mask)

    def shape(self, corners, color, soft=3, **finish):
        mask, pen = self._pen()
        pen.polygon([tuple(corner) for corner in rounded(corners, soft) * self.unit], fill=255)
        self.lay(mask, color, **finish)

    def oval(self, x, y, w, h, color, **finish):
        mask, pen = self._pen()
        pen.ellipse([side * self.unit for side in (x - w, y - h, x + w, y + h)], fill=255)
        self.lay(mask, color, **{"puff": min(w, h) * 0.5, **finish})

    def stroke(self, path, width, color, **finish):
        mask, pen = self._pen()
        path, r = rounded(path, 3, False) * self.unit, width * self.unit / 2
        pen.line([tuple(place) for place in path], fill=255, width=int(2 * r))
        for x, y in path:
            pen.ellipse((x - r, y - r, x + r, y + r), fill=255)
        self.lay(mask, color, **{"puff": width * 0.25, **finish})

    def lay(self, mask, color, puff=3, line=1.1, gloss=0.3):
        """`color` is one, or a field over the whole square."""
        margin = int((line + 2 * puff + 3) * self.unit)
        box = tuple(np.clip(np.add(mask.getbbox(), (-margin, -margin, margin, margin)), 0, self.size))
        mask = mask.crop(box)
        color = rgb(color) if isinstance(color, str) else color[box[1] : box[3], box[0] : box[2]]
        inside = np.array(mask, np.float32) / 255
        if line:
            edge = mask.filter(ImageFilter.GaussianBlur(line * self.unit * 0.7)).point(lambda v: min(255, max(0, v - 14) * 22))
            shadow = edge.filter(ImageFilter.GaussianBlur(self.unit * 0.8)).point(lambda v: v * 0.4)
            for cover, down in ((shadow, int(self.unit * 1.1)), (edge, 0)):
                dark = Image.new("RGBA", mask.size, LINE)
                dark.putalpha(cover)
                self.image.alpha_composite(dark, (box[0], box[1] + down))
        if puff:
            height = metal.blur(inside, puff * self.unit * 0.8)
            down, right = np.gradient(height * puff * self.unit * 2.2)
            light = (down * 0.85 + right * 0.45)[..., None]
            color = color * (1 + np.minimum(light, 0) * np.array([0.5, 0.7, 0.72])) * (0.84 + 0.2 * height[..., None])
            color = color + np.maximum(light, 0) * (0.25 * color + gloss * np.array([1, 0.92, 0.7]))
        face = painted(np.broadcast_to(color, (*inside.shape, 3)))
        face.putalpha(mask)
        self.image.alpha_composite(face, box[:2])

    def field(self):
        """x and y from -1 to 1."""
        return np.mgrid[-1 : 1 : self.size * 1j, -1 : 1 : self.size * 1j][::-1]

    def done(self):
        return self.image.resize((self.size // 2, self.size // 2), Image.LANCZOS)


# --- symbols ------------------------------------------------------------------------------------------------------

LARGE = 512  # those that may cover nine cells


def plaque(ramp):
    f = Figure(LARGE)
    x, y = f.field()
    rays = 0.07 * np.clip(np.sin(np.arctan2(y, x) * 14) * 9, -1, 1)

    def square(edge):
        return mirrored(f"50 {edge} {edge + 13} {edge} {edge} {edge} {edge} {edge + 13} {edge} {87 - edge} {edge} {100 - edge} {edge + 13} {100 - edge}")

    f.shape(square(3), "#ffb81c", puff=1.4, gloss=0.7)
    f.shape(square(7), metal.colors(ramp, np.clip(0.88 - np.hypot(x, y) * 0.5 + rays, 0, 1)), puff=0, line=0.7)
    return f


def cowboy(f):
    f.shape(mirrored("50 70 27 70 22 80 36 90 50 98 50 98"), "#e0201c")
    for x, y in ((33, 83), (42, 89), (50, 92), (58, 89), (67, 83)):
        f.oval(x, y, 1.2, 1.2, "#fff0d8", line=0, puff=0)
    for x in (26, 74):
        f.oval(x, 54, 4.5, 6.5, "#f0a070")
    f.shape(mirrored("50 28 27 30 26 58 29 78 43 87"), "#ffbc88", puff=5, gloss=0.12)
    f.shape(mirrored("50 69 38 69 42 79 50 80"), "#5a0a0a", puff=0, line=0.6)
    f.shape("41 69 59 69 58 75 42 75", "#ffffff", 1, puff=0, line=0)
    f.shape("52 70 56 70 56 75 52 75", "#ffc21c", 1, puff=0, line=0.3)
    for side in (-1, 1):
        flip = lambda numbers: points(numbers) * (side, 1) + (50, 0)
        f.oval(50 + side * 10, 52, 5.2, 4.4, "#ffffff", line=0.7, puff=0)
        f.oval(50 + side * 9.4, 52, 2.9, 3.2, "#1a8ac8", line=0.3, puff=0)
        f.oval(50 + side * 9.4, 52, 1.5, 1.7, "#100404", line=0, puff=0)
        f.oval(49 + side * 9.4, 51, 0.8, 0.8, "#ffffff", line=0, puff=0)
        f.shape(flip("2 50 4 45 14 42 20 47 20 47 12 47"), "#7a3410", puff=1, line=0.6)
        f.shape(flip("0 62 8 59 17 66 25 65 28 58 28 58 30 70 18 76 6 71 0 68"), "#9a4414", puff=2, line=0.8)
    f.oval(50, 60, 6, 5, "#ff9470", line=0.7)
    f.shape(mirrored("50 9 37 1 29 9 26 36 50 40"), "#b8682a", puff=5)
    f.shape("27 24 27 24 50 29 73 24 73 24 74 36 26 36", "#3a1a10", 2, puff=1, line=0.5)
    f.shape(mirrored("50 35 24 33 11 24 5 17 0 27 12 41 34 45 50 45"), "#cc7c34")
    f.shape(star(5, 7.5, 3.4, 50, 27), "#ffd23a", 0, puff=1, line=0.7, gloss=0.7)
    return f.done()


def eagle(f):
    f.shape("36 60 80 50 92 76 92 93 92 93 26 93 26 93 28 76", "#7a3c16")
    for x in (36, 50, 64, 78):
        f.shape(points("-7 72 7 72 7 84 1 93 1 93 -6 85") + (x + 2, 0), "#9a5420", puff=2, line=0.6)
    neck = "95 47 95 47 85 46 92 68 92 68 82 63 81 82 81 82 70 72 63 87 63 87 55 74 45 85 45 85 42 73 30 80 30 80"
    f.shape(f"24 34 30 17 52 9 74 14 90 28 90 28 82 28 {neck} 37 60", "#fff8f0", puff=5, gloss=0.05)
    for feather in ("64 26 72 30 77 37", "64 44 71 50 74 58", "52 58 57 62 59 69"):
        f.stroke(feather, 1, "#c8b4b0", line=0, puff=0)
    f.shape("15 49 50 47 50 47 38 58 20 57", "#e8900c", puff=1.5, line=0.9)
    f.shape("29 29 29 29 12 32 3 46 9 65 9 65 15 52 32 50 52 50 52 50 37 41", "#ffc21c", puff=2.5, gloss=0.55)
    f.oval(25, 38, 2, 1.1, "#6a2a04", line=0, puff=0)
    f.oval(47, 34, 6, 5.6, "#ffb01a", line=1, puff=0)
    f.oval(46, 34.5, 3, 3.2, "#100404", line=0, puff=0)
    f.oval(47.5, 34, 1, 1, "#ffffff", line=0, puff=0)
    f.shape("33 34 33 34 40 24 62 21 62 21 52 29", "#ffffff", puff=0, line=0)
    f.stroke("34 34 48 31 60 24", 2.2, LINE, line=0, puff=0)
    return f.done()


def horse(f):
    f.shape("50 12 72 12 90 30 90 30 85 33 96 54 96 54 89 55 96 78 96 78 88 76 90 92 90 92 60 80", "#ffe0a0")
    f.shape("42 30 66 18 80 44 84 93 84 93 38 93 38 93 47 70", "#b4521c", puff=5)
    f.shape("39 24 38 10 41 2 41 2 50 12 50 22", "#96400f", puff=2)
    f.shape("44 14 64 18 70 42 60 60 40 65 28 81 11 77 7 62 25 40 33 24", "#d46c28", puff=5)
    f.shape("54 24 56 10 64 2 64 2 68 14 64 27", "#d46c28", puff=2)
    f.shape("37 25 41 29 27 46 16 60 11 58 26 40", "#fff4e4", puff=0, line=0)
    f.shape("10 57 24 57 33 68 27 81 11 77 7 65", "#6a3420", line=0)
    f.oval(16, 65, 2.2, 3, "#1c0804", line=0, puff=0)
    f.stroke("15 76 24 74 31 69", 1.1, LINE, line=0, puff=0)
    for strap in ("21 49 32 55 38 65", "34 57 54 47 65 29"):
        f.stroke(strap, 3.4, "#14bcc0", line=0.6)
    f.oval(34, 57, 3.2, 3.2, "#ffd23a", line=0.6, gloss=0.7)
    f.oval(45, 36, 4.4, 4, "#ffffff", line=0.8, puff=0)
    f.oval(44.2, 36, 3, 3.4, "#1c0804", line=0, puff=0)
    f.oval(43.4, 34.8, 1, 1, "#ffffff", line=0, puff=0)
    f.shape("58 17 46 9 33 17 26 32 26 32 37 25 38 30 38 30 50 24", "#ffe0a0", puff=2, line=0.8)
    return f.done()


def spark(f, x, y, reach):
    f.shape(star(9, reach, reach * 0.45, x, y), "#ff8a10", 0, puff=0, line=0)
    f.shape(star(7, reach * 0.66, reach * 0.3, x, y), "#fff6a0", 0, puff=0, line=0)


def dynamite(size=256):
    f = Figure(size)
    f.stroke("50 30 49 14 62 9 68 18 76 15", 3, "#f0d8a0", line=0.9)
    for x, top, color in ((31, 27, "#e01c18"), (69, 27, "#e01c18"), (50, 30, "#ff3422")):
        f.shape(points(f"-11 {top} 11 {top} 11 {top + 8} 11 {top + 56} 11 {top + 64} -11 {top + 64} -11 {top + 56} -11 {top + 8}") + (x, 0), color, puff=4, gloss=0.5)
        f.oval(x, top + 3, 8.5, 3, "#ffb890", line=0.5, puff=0)
    f.shape("17 48 17 48 50 52 83 48 83 48 83 74 83 74 50 79 17 74 17 74", "#34201c", 2, puff=2)
    spark(f, 78, 15, 15)
    return put(f.done(), word("TNT", int(size * 0.56), GOLD, line=6), size / 2, size * 0.64).rotate(-12, Image.BICUBIC)


def badge():
    f = Figure()
    f.shape(star(14, 49, 38), "#f03410", 0, puff=2, line=0.8)
    f.shape(star(6, 42, 24), "#ffc21c", 0, puff=3, gloss=0.8)
    for x, y in star(6, 41, 0)[::2]:
        f.oval(x, y, 4.6, 4.6, "#ffd23a", gloss=0.8, line=0.9)
    f.shape("3 36 3 36 50 33 97 36 97 36 93 51 93 51 97 66 97 66 50 69 3 66 3 66 7 51 7 51", "#0c8c9c", 2, puff=2)
    return put(f.done(), word("WILD", 214), 128, 133)


def treasure_map(size=256):
    f = Figure(size)
    x, y = f.field()
    f.shape(star(18, 50, 44), "#b43cf0", 1, puff=0, line=0)
    paper = metal.colors(CREAM, np.clip(0.68 - np.hypot(x, y + 0.1) ** 2 * 0.36, 0, 1))
    f.shape("13 15 36 18 40 23 44 17 87 12 88 76 60 78 55 73 51 79 13 80", paper, 0, puff=1.5, gloss=0.1)
    for at in (12, 88):
        f.stroke(f"{at} 14 {at} 78", 9, "#f0c078")
    f.shape("21 42 30 26 35 35 40 30 47 42", "#b8682a", 0, puff=1, line=0.5)
    for place in rounded("25 60 34 48 44 66 54 56 58 48", 2, False)[::3]:
        f.oval(*place, 1.5, 1.5, "#6a2a10", line=0, puff=0)
    for bar in ("58 26 75 44", "75 26 58 44"):
        f.stroke(bar, 6, "#f01c18", line=0)
    return f.done()


def royal(letter, color):
    """A saloon's letter, cut from a painted board."""
    f = Figure()
    mask, pen = f._pen()
    font = ImageFont.truetype("DejaVuSerif-Bold.ttf", 400 if letter in "AK" else 345)
    left, top, right, bottom = pen.textbbox((0, 0), letter, font)
    pen.text((256 - (left + right) / 2, 252 - (top + bottom) / 2), letter, 255, font, stroke_width=17)
    rim = mask.filter(ImageFilter.GaussianBlur(9)).point(lambda v: min(255, max(0, v - 20) * 20))
    f.lay(rim, "#ffe6b8", puff=1, line=1.3)
    grain = clouds(np.random.default_rng(ord(letter)), mask.size, (3, 46), 3)
    f.lay(mask, metal.colors(color, np.clip(0.36 + grain * 0.3 - f.field()[1] * 0.26, 0, 1)), puff=1.3, line=0.45)
    return f.done()


def symbols():
    made = {
        "cowboy": cowboy(plaque(GEMS["amber"])),
        "eagle": eagle(plaque(GEMS["sapphire"])),
        "horse": horse(plaque(GEMS["emerald"])),
        "moneybag": load("symbols/pictures/symbol/moneybag"),
        "dynamite": dynamite(),
        "wild": badge(),
        "map": put(treasure_map(), word("BONUS", 240, GOLD), 128, 208),
    }
    for letter, ramp in zip("AKQJ", (GEMS["ruby"], GEMS["amethyst"], TURQUOISE, GEMS["sapphire"])):
        made[letter.lower()] = royal(letter, ramp)
    for name, image in made.items():
        metal.save(image, f"{SYMBOLS}/{name}")


# --- props --------------------------------------------------------------------------------------------------------


def stone(f, x, y, r, ramp, line):
    """Broken into faces around a flat top, lit from the upper left."""
    random = np.random.default_rng(int(x * 100 + y))
    rim = (star(4, r, r, 0, 0) + random.uniform(-0.16, 0.16, (8, 2)) * r) * (1, 0.9)
    top = rim * random.uniform(0.4, 0.62, (8, 1)) - r * 0.12
    f.shape(rim + (x, y), metal.colors(ramp, np.full((f.size, f.size), 0.5)), 0, puff=0, line=line)
    pen = ImageDraw.Draw(f.image)
    faces = [([rim[i - 1], rim[i], top[i], top[i - 1]], 0.58 - (rim[i - 1] + rim[i]) @ (0.07, 0.13) / r) for i in range(8)]
    for face, light in faces + [(top, 0.72)]:
        fill, edge = (tuple(int(c * 255) for c in metal.colors(ramp, light + more)) for more in (0, 0.1))
        pen.polygon([tuple((corner + (x, y)) * f.unit) for corner in face], fill, edge, 2)


def nugget(f, x, y, r):
    stone(f, x, y, r, GOLD, min(2.5, r / 9))


def cart(size=256):
    f = Figure(size)
    for x, y, r in ((50, 20, 12), (34, 28, 11), (66, 27, 12), (21, 37, 9), (50, 35, 11), (79, 37, 9)):
        nugget(f, x, y, r)
    f.shape("11 42 89 42 80 80 20 80", "#3c8c9c", 0, puff=4)
    for band in ("30 46 33 78", "70 46 67 78", "9 43 91 43"):
        f.stroke(band, 6.5, "#b8c4d0", line=0.8)
    f.shape(star(5, 10, 4.6, 50, 62), "#ffd23a", 0, puff=1, line=0.7)
    for x in (31, 69):
        f.oval(x, 83, 11, 11, "#5a5868", puff=2)
        f.oval(x, 83, 4.5, 4.5, "#ffc21c", line=0.7)
    return f.done()


def pickaxe(size=256):
    f = Figure(size)
    f.stroke("18 88 68 24", 9, "#cc7c34")
    f.shape("20 14 20 14 56 6 84 28 94 64 94 64 74 38 50 20", "#c4d4e4", puff=2.5, gloss=0.6)
    f.stroke("63 30 71 20", 12, "#5a5868", line=0.8)
    return f.done()


def boulder():
    f = Figure()
    stone(f, 50, 51, 45, SANDSTONE, 1.5)
    for x, y, r in ((33, 69, 9), (72, 56, 7), (44, 36, 6)):
        nugget(f, x, y, r)
    return f.done()


def cactus():
    f = Figure(420)
    for limb, width in (("48 66 25 66 25 50 25 34", 13), ("52 52 75 52 75 38 75 22", 13), ("50 96 50 13", 19)):
        f.stroke(limb, width, "#48a03c", gloss=0.4, line=0.7)
        f.stroke(limb, 0.8, "#22642c", line=0, puff=0)
    f.shape(star(6, 6, 3, 55, 6), "#ff5aa0", 1, puff=1, line=0.5)
    return f.done()


def lantern():
    f = Figure()
    f.stroke("50 2 50 20", 2.5, "#5a5868")
    x, y = f.field()
    f.shape("36 32 64 32 74 58 64 82 36 82 26 58", metal.colors(GOLD, np.clip(1.05 - np.hypot(x, y - 0.16), 0, 1)), puff=0)
    for part in ("42 18 58 18 70 35 30 35", "32 78 68 78 72 90 28 90"):
        f.shape(part, "#c8301c", 1, puff=2)
    return f.done()


def props():
    fire, smoke, gold = Figure(384), Figure(), Figure(128)
    random = np.random.default_rng(3)
    for reach, color in ((48, "#e8280c"), (38, "#ff8a10"), (28, "#ffd83a"), (16, "#fffce0")):
        fire.shape(star(12, reach * random.uniform(0.8, 1, 24), reach * 0.58), color, 0, puff=2, line=0)
    for x, y, r in ((50, 34, 22), (28, 50, 19), (72, 50, 20), (40, 66, 19), (60, 64, 20)):
        smoke.oval(x, y, r, r, "#f0d4b8", line=0, gloss=0.1)
    nugget(gold, 50, 50, 40)
    rope = Figure(384)
    for width, color in ((3.4, "#ff8a10"), (1.4, "#fff6c8")):
        for side in ("50 12 88 50", "88 50 50 88", "50 88 12 50", "12 50 50 12"):
            ends = points(side)
            rope.stroke(ends + (ends[::-1] - ends) * 0.3, width, color, line=0, puff=0)
    pit = Figure(200)
    glow = metal.colors(WOOD, np.clip(0.34 - np.hypot(*pit.field()) * 0.22, 0, 1))
    pit.shape("0 0 12 0 88 0 100 0 100 12 100 88 100 100 88 100 12 100 0 100 0 88 0 12", glow, 2, puff=0, line=0)
    made = {"Pit": pit.done(), "Fire": fire.done(), "Smoke": smoke.done(), "Nugget": gold.done(), "Cart": cart(384), "Pickaxe": pickaxe(),
            "Boulder": boulder(), "Diamond": rope.done(), "Outlaw": cowboy(Figure(384))}  # fmt: skip
    for name, image in made.items():
        metal.save(image, f"{OUT}/Props/{name}")


# --- timber -------------------------------------------------------------------------------------------------------


def beam(length, width, seed, light=0.6):
    random = np.random.default_rng(seed)
    y, x = np.mgrid[0:width, 0:length]
    grain = clouds(random, (length, width), (length / 260, width / 5), 3)
    rings = np.abs(np.sin(clouds(random, (length, width), (length / 300, width / 30), 2) * 26)) ** 8
    edge = np.minimum(np.minimum(x, length - 1 - x), np.minimum(y, width - 1 - y))
    tone = light * (0.62 + 0.75 * grain - 0.16 * rings) + 0.3 * np.exp(-y / 6) - 0.3 * np.exp((y - width) / 7)
    return painted(metal.colors(WOOD, np.clip(tone * np.clip((edge - 1) / 2.5, 0, 1), 0, 1)))


def iron():
    f = Figure(128)
    f.shape(star(2, 60, 60, 0, 0) @ np.array([[0.707, 0.707], [-0.707, 0.707]]) + 50, "#56606e", 0, puff=3, line=2.5)
    f.shape(star(5, 30, 14), "#ffc21c", 0, puff=3, line=2, gloss=0.7)
    for x in (19, 81):
        for y in (19, 81):
            f.oval(x, y, 5, 5, "#d0d8e4", line=1.5)
    return f.done()


def timbered(image, box, width, top=None):
    """Four beams inside the box, held by iron plates."""
    left, upper, right, lower = box
    top = top or width
    for seed, x in enumerate((left, right - width)):
        image.alpha_composite(beam(lower - upper, width, seed).transpose(Image.TRANSPOSE), (x, upper))
    image.alpha_composite(beam(right - left, top, 2), (left, upper))
    image.alpha_composite(beam(right - left, width, 3), (left, lower - width))
    plate = iron()
    for x in (left + width / 2, right - width / 2):
        for y in (upper + top / 2, lower - width / 2):
            put(image, plate, x, y, width * 1.55)
    return image


def boards(w, h, plank, light):
    image = Image.new("RGBA", (w, h))
    for seed, y in enumerate(range(0, h, plank)):
        image.paste(beam(w, plank, 10 + seed, light * (1 + 0.12 * math.sin(seed * 2.4))), (0, y))
    return image


def sign(w, h, edge=44):
    image = Image.new("RGBA", (w, h))
    image.paste(boards(w - 40, h - 40, 88, 0.24), (20, 20))
    return timbered(image, (14, 14, w - 14, h - 14), edge)


def frame():
    """The pit's timbers around a window of 1200 x 660, and a fuse that runs along the top."""
    image = timbered(Image.new("RGBA", (1340, 812)), (18, 22, 1322, 796), 52, 62)
    pen = ImageDraw.Draw(image)
    for radius, colors in ((7.5, [LINE] * 2), (5, ("#f4dca8", "#b88a4c"))):
        for x in range(96, 1244, 2):
            y = 53 + 11 * math.sin(x / 34)
            pen.ellipse((x - radius, y - radius, x + radius, y + radius), fill=colors[x % 14 < 4])
    put(image, load(f"{SYMBOLS}/dynamite"), 1268, 54, 112, -20)
    metal.save(image, f"{OUT}/main/ReelFrame")

    back = boards(660, 1200, 200, 0.21).transpose(Image.TRANSPOSE)
    y, x = np.mgrid[-1:1:660j, -1:1:1200j]
    shade = (1.12 - 0.5 * y**4 - 0.25 * x**4)[..., None]
    metal.save(painted(np.array(back)[..., :3] / 255 * shade + rgb("#0a0410")), f"{OUT}/main/ReelBack")
    panel = Image.new("RGBA", (480, 480))
    ImageDraw.Draw(panel).rectangle((20, 20, 460, 460), "#32160c")
    metal.save(timbered(panel, (10, 10, 470, 470), 22), f"{OUT}/main/Panel")
    metal.save(sign(1040, 680), f"{OUT}/Sign")


def logo():
    name = metal.lettering("FUSE|GULCH", CREAM, 760, "#ff7a1a", LINE)
    image = put(Image.new("RGBA", (1200, 760)), load(f"{OUT}/Props/Fire"), 600, 380, 800)
    for x, turn in ((185, 30), (1010, -8)):
        put(image, dynamite(384), x, 200, 330, turn)
    metal.save(put(image, name, 600, 390, 820), f"{OUT}/Logo")
    plate = put(Image.new("RGBA", (560, 120)), beam(520, 96, 5, 0.3), 280, 60)
    metal.save(put(plate, word("FUSE GULCH", 490, rim=7), 280, 62), f"{OUT}/Name")


# --- canyon and mine ----------------------------------------------------------------------------------------------

WORLD = (2400, 1440)  # each shape of screen shows its middle
SKY = [(0, "#2c1a6a"), (0.2, "#7a2c8c"), (0.36, "#e8507a"), (0.5, "#ff9a3c"), (0.62, "#ffe08a"), (1, "#ffe08a")]


def canyon():
    random, (w, h) = np.random.default_rng(8), WORLD
    y, x = np.mgrid[0 : 1 : h * 1j, -1 : 1 : w * 1j].astype(np.float32)
    image = metal.colors(SKY, y)
    sun = np.hypot((x + 0.66) * w / 2, (y - 0.5) * h)
    streaks = np.clip((clouds(random, WORLD, (5, 26), 4) - 0.54) * 9, 0, 1) * np.clip((0.5 - y) * 5, 0, 1)
    image += (metal.colors(SKY, y + 0.2) - image) * streaks[..., None] * 0.8
    image += (np.exp(-sun / 230) * 0.6 + np.clip(96 - sun, 0, 1))[..., None] * rgb("#fff0b0")
    image = np.minimum(image, 1)
    strata = clouds(random, WORLD, (4, 60), 3)
    gullies, wobble = clouds(random, WORLD, (60, 4), 3), clouds(random, (8, h), (2, 30), 3)[:, :1] - 0.5

    def cover(inside, color):
        nonlocal image
        image += (color - image) * np.clip(inside, 0, 1)[..., None]

    def buttes(places, foot, haze):
        air = metal.colors(SKY, y * 0.5 + 0.14)
        for at, half, top in places:
            down = np.clip((y - top) / (foot - top), 0, 2)
            reach = half * (1 + 0.18 * down + 0.22 * wobble) + np.maximum(down - 0.5, 0) ** 2 * (foot - top) * 2.4
            across = (x - at) / reach
            lit = np.clip((-across * np.sign(at + 0.66) - 0.2 + (gullies - 0.5) * 2) * 9, 0, 1)
            tone = 0.1 + 0.3 * lit + 0.4 * np.round(strata * 7) / 7 + 0.2 * gullies - 0.1 * down
            rock = metal.colors(SANDSTONE, tone)
            cover(np.minimum((1 - np.abs(across)) * reach * w / 2, (y - top - 0.012 * gullies[:1]) * h), rock + (air - rock) * haze)

    far = y - 0.605 + 0.02 * clouds(random, (w, 8), (9, 2), 3)[:1]  # land behind them all: no gap ends in a point
    cover(far * h, metal.colors(SANDSTONE, 0.5 + 0.2 * strata) * 0.5 + metal.colors(SKY, y * 0.5 + 0.2) * 0.5)
    buttes(((-0.78, 0.03, 0.53), (-0.4, 0.1, 0.47), (0.1, 0.16, 0.5), (0.62, 0.05, 0.48)), 0.66, 0.55)
    buttes(((-0.93, 0.08, 0.3), (-0.5, 0.035, 0.36), (0.44, 0.08, 0.38), (0.68, 0.018, 0.33), (0.84, 0.1, 0.26)), 0.7, 0.1)
    for line, tone in ((0.655, 0.84), (0.7, 0.72), (0.76, 0.62)):
        edge = y - line - 0.03 * clouds(random, (w, 8), (7, 2), 3)[:1] + 0.015
        cover(edge * h, metal.colors(SANDSTONE, np.clip(tone - edge * 1.5 + (strata - 0.5) * 0.16, 0, 1)))

    world, plant = painted(image), cactus()
    wagon, rock, sticks = load(f"{OUT}/Props/Cart"), load(f"{OUT}/Props/Boulder"), load(f"{SYMBOLS}/dynamite")
    for name, (w, h) in SHAPES.items():
        left, top = (WORLD[0] - w) // 2, (WORLD[1] - h) // 2
        scene = world.crop((left, top, left + w, top + h))
        for at in range(20, w, 90):
            put(scene, beam(64, 34, at, 0.45), at, h - 178, turn=62)
        for down, color in ((196, "#8a8090"), (168, "#b8b0bc")):
            ImageDraw.Draw(scene).rectangle((-5, h - down, w + 5, h - down + 12), color, LINE, 3)
        put(scene, plant, w - 130, h - 440, 420)
        put(scene, plant, 235, h - 420, 190, flip=True)
        put(scene, rock, w - 210, h - 260, 130)
        put(scene, sticks, w - 80, h - 290, 130)
        put(scene, wagon, 140, h - 295, 280)
        metal.glints(scene, [(110, h - 385, 26), (190, h - 360, 18)])
        save_scene(scene, f"main/{name}")


def mine():
    """A gallery that leads to the lode; one picture for all screens."""
    random, size = np.random.default_rng(4), (1300, 760)
    y, x = np.mgrid[-1 : 1 : size[1] * 1j, -1 : 1 : size[0] * 1j]
    faces, cracks = facets(random, size, 260)
    tone = (0.3 + 0.4 * faces) * np.clip(0.4 + cracks / 5, 0, 1) * (1.25 - 0.6 * np.hypot(x, y))
    color = metal.colors([(0, "#04060f"), (0.35, "#142440"), (0.7, "#2c5c78"), (1, "#7ad0d0")], np.clip(tone, 0, 1))
    veins = np.exp(-cracks / 1.6) * np.clip(clouds(random, size, (9, 6), 2) * 7 - 3.8, 0, 1)
    color += veins[..., None] * rgb("#ffb81c")
    for at in (-0.6, 0.6):
        color += np.exp(-np.hypot((x - at) * 1.7, y + 0.44) / 0.2)[..., None] * rgb("#ff9a2a") * 0.8
    image = painted(color).resize((2600, 1520), Image.BICUBIC)
    for flip, at in ((True, 420), (False, 2180)):
        put(image, beam(1520, 90, at, 0.42).transpose(Image.TRANSPOSE), at, 760)
        put(image, crystals(TURQUOISE, 3), at, 1090, 440, flip=flip)
    put(image, beam(2600, 80, 7, 0.42), 1300, 330)
    put(image, metal.pile(760, 50, 9, (1700, 190), 70), 1300, 1270, 2100)
    put(image, boards(2600, 200, 100, 0.3), 1300, 1420)
    for at in (520, 2080):
        put(image, lantern(), at, 420, 140)
    save_scene(image, "pickem_mode2/Mine")


# --- popups, loading, paytable ------------------------------------------------------------------------------------


def popups():
    """The crests that stand on them, and the name of the mine."""
    for name, title, middle in (("Dig", "GOLD DIG", treasure_map(384)), ("Haul", "WHAT A HAUL!", load(f"{OUT}/Props/Cart"))):
        crest, tool = Image.new("RGBA", (860, 420)), pickaxe(300)
        put(crest, tool, 620, 190, turn=-12)
        put(crest, tool, 240, 190, turn=12, flip=True)
        put(crest, middle, 430, 165, 330)
        metal.save(put(crest, word(title, 420 + 30 * len(title), GOLD, rim=9), 430, 345), f"{OUT}/Crests/{name}")
    metal.save(word("MOTHER LODE", 700, GOLD, rim=9), f"{OUT}/Crests/Lode")


def loading():
    image = put(load(f"{OUT}/main/Background"), load(f"{OUT}/Logo"), 960, 398, 920)
    for name, x, turn in (("eagle", 735, 8), ("horse", 1185, -8), ("cowboy", 960, 0)):
        put(image, load(f"{SYMBOLS}/{name}"), x, 745, 200 if turn else 230, turn)
    save_scene(image, "Sprites/Loading/FuseGulch_loading_bg")


class Pages(paytable.Pages):
    corner = 0

    def __init__(self, definition):
        super().__init__(definition)
        self.modes = {name: mode["game_definition"] for name, mode in definition["game_modes"].items()}

    def feature_page(self):
        yield text("DYNAMITE AND GIANTS", 960, 90, 1400, 100, "title", 80)
        blast = self.modes["main"]["math"]["exploding_wilds"]
        for x, id, title, rules in (
            (340, "D", "DYNAMITE", f"Blows up into a wild,\nand blasts {blast['least']} to {blast['most']} more\ninto the places around it."),
            (960, "W", "WILD", "Substitutes for every symbol\nexcept map and dynamite."),
            (1580, "C", "GIANTS", "Outlaw, eagle and horse\ncan land in blocks of\n2 x 2 or 3 x 3."),
        ):
            yield self.card(x, 590, 600, 840)
            yield self.symbol(id, x, 390, 320)
            yield text(title, x, 630, 520, 80, "amount", 60)
            yield text(rules, x, 800, 520, 220, size=36)

    def bonus_page(self):
        yield text("THE GOLD DIG", 960, 90, 1400, 100, "title", 80)
        scatter = self.scatters[0]
        key = next(p for p in self.modes["pickem_mode1"]["prize_pool"] if p["winning_image"] == "key")
        for x, mode, opener, cover, title, rules in (
            (500, "pickem_mode1", "FuseGulch/main/Symbols_Sprite/map", "Boulder",
             f"{scatter['number']} MAPS WIN {scatter['bonus_prize']['rounds']} PICKS",
             f"and {scatter['pays']} x your bet. Boulders hide\n%s x your bet, more picks,\nmultipliers for the picks that follow,\nWIN ALL, or the key to the mine."),
            (1420, "pickem_mode2", "symbol/key", "Cart", f"THE KEY WINS {key['bonus_prize']['rounds']} PICKS",
             "in the Mother Lode. Its carts hide\n%s x your bet, more picks,\nor multipliers for all\nthat you find down there."),
        ):  # fmt: skip
            pays = [p["coin_pay"] for p in self.modes[mode]["prize_pool"] if "coin_pay" in p]
            yield self.card(x, 590, 860, 840)
            yield picture(opener, x - 150, 380, 270)
            yield picture(f"FuseGulch/Props/{cover}", x + 150, 380, 270)
            yield text(title, x, 600, 780, 80, "amount", 54)
            yield text(rules % f"{min(pays)} to {max(pays)}", x, 790, 780, 270, size=36)

    def pattern_page(self):
        yield text("MONEY BAG PATTERNS", 960, 90, 1400, 100, "title", 80)
        for x, prize in zip((340, 960, 1580), (p for p in self.prizes if p["win_type"] == "pattern")):
            yield self.card(x, 550, 600, 760)
            middle = (len(prize["pattern"]) - 1) / 2
            for reel, marks in enumerate(prize["pattern"]):
                for row, mark in enumerate(marks):
                    place = x + (reel - middle) * 122, 470 + (row - middle) * 122
                    yield paytable.box("Cell", *place, 116, 116, Image={"sprite": "white", "color": "#5a2c14"})
                    if mark != ".":
                        yield self.symbol(mark, *place, 116)
            yield text(f"{prize['pays']} x BET", x, 810, 500, 90, "amount", 68)
        yield text("Patterns pay anywhere on the reels, on top of line wins. Wilds don't count.", 960, 990, 1700, 60)

    def all(self):
        for objects in (self.feature_page(), self.bonus_page(), self.pattern_page(), self.prize_page(), self.line_page()):
            yield list(objects)


def pages():
    paytable.publish(Pages(paytable.definition_of("FuseGulch")))


if __name__ == "__main__":
    for part in sys.argv[1:] or ["symbols", "props", "frame", "logo", "canyon", "mine", "popups", "loading", "pages"]:
        globals()[part]()
