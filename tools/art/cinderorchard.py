#!/usr/bin/python3
"""Paints the machine Cinder Orchard: a fruit stall among the trees below a volcano.

Usage: cinderorchard.py [PART...], see the last line for the parts.
"""
import math
import sys
from pathlib import Path

import numpy as np
from PIL import Image, ImageDraw, ImageEnhance

sys.path[:0] = [str(Path(__file__).resolve().parents[1] / folder) for folder in ("kit", "slots")]
import draw
import metal
import paytable
from metal import rgb
from paint import SHAPES, clouds, put
from paytable import text

OUT = "cinderorchard/pictures/CinderOrchard"
PICTURES = metal.CONTENT / OUT
LINE = "#4a0210"

SUNSET = [(0, "#3c0a3c"), (0.2, "#8a1640"), (0.4, "#e8482a"), (0.56, "#ffa03a"), (0.68, "#ffe08a"), (1, "#ffe08a")]
NIGHT = [(0, "#0c0214"), (0.25, "#2c0620"), (0.5, "#7a0c1c"), (0.68, "#e03c10"), (1, "#e03c10")]
LAVA = [(0, "#2a0208"), (0.3, "#a00c0c"), (0.55, "#f4480a"), (0.75, "#ffa818"), (0.9, "#ffe86a"), (1, "#fffbe0")]
LEAF = [(0, "#06180c"), (0.3, "#0e4418"), (0.55, "#2c8420"), (0.78, "#86c42c"), (1, "#ffe878")]
WOOD = [(0, "#1e0406"), (0.35, "#5c1010"), (0.65, "#9c2c16"), (1, "#e07a3a")]


def shared(name):
    return Image.open(metal.CONTENT / f"symbols/pictures/symbol/{name}.webp").convert("RGBA")


def own(name):
    return Image.open(PICTURES / f"{name}.webp").convert("RGBA")


def symbol(name):
    return own(f"main/Symbols_Sprite/{name}")


def picture_of(color, alpha=1.0):
    alpha = np.broadcast_to(alpha, color.shape[:2])[..., None]
    return Image.fromarray((np.clip(np.concatenate([color, alpha], -1), 0, 1) * 255).astype(np.uint8), "RGBA")


def save_jpeg(picture, name):
    file = PICTURES / f"{name}.jpg"
    file.parent.mkdir(parents=True, exist_ok=True)
    picture.convert("RGB").save(file, quality=86)


# --- the orchard --------------------------------------------------------------------------------------------------


def leaf(pen, x, y, length, angle, light):
    """Its halves take the light differently."""
    along, across = np.array([math.cos(angle), math.sin(angle)]), np.array([-math.sin(angle), math.cos(angle)])

    def half(side):
        steps = np.linspace(0, 1, 9)
        return [tuple((x, y) + length * (along * t + across * side * math.sin(t**0.8 * math.pi))) for t in steps]

    def shade(by):
        return tuple(int(c * 255) for c in metal.colors(LEAF, light + by))

    pen.polygon(half(0.3) + half(-0.3)[::-1], fill=shade(-0.34))
    pen.polygon(half(0.25), fill=shade(0.06))
    pen.polygon(half(-0.25), fill=shade(-0.07))


def foliage(size, bunches, length, random, fruits=()):
    """Bunches (x, y, radius) of leaves, dark inside and lit from above."""
    layer = Image.new("RGBA", (size[0] * 2, size[1] * 2))
    pen = ImageDraw.Draw(layer)
    for x, y, radius in bunches:
        count = int(11 * (radius / length) ** 2) + 5
        for i in range(count):
            angle, reach = random.uniform(0, 2 * math.pi), radius * math.sqrt(random.random()) * (1 - 0.3 * i / count)
            dx, dy = reach * math.cos(angle), reach * math.sin(angle)
            light = 0.3 + 0.34 * i / count - 0.24 * dy / radius + random.normal(0, 0.05)
            leaf(pen, (x + dx) * 2, (y + dy) * 2, length * random.uniform(1.6, 2.3), angle + random.normal(0, 0.6), light)
    layer = layer.resize(size, Image.LANCZOS)
    for name, *place in fruits:
        put(layer, shared(name), *place, random.uniform(-20, 20))
    return layer


def trunk(picture, x, top, lean, random):
    w, h = 420, picture.height - top
    v, u = np.mgrid[0 : 1 : h * 1j, -w / 2 : w / 2]
    across = (u - lean * 46 * np.sin(v * 4.4 + 1.6)) / (46 + 90 * v**5 + 50 * (1 - v) ** 6)
    bark = clouds(random, (w, h), (26, 4), 4)
    light = 0.1 + 0.2 * np.sqrt(np.clip(1 - across**2, 0, 1)) + 0.6 * np.clip(across * lean, 0, 1) ** 4 + (bark - 0.5) * 0.6
    put(picture, picture_of(metal.colors(WOOD, light) * (0.8, 0.9, 0.8), (1 - np.abs(across)) * 40), x, top + h / 2, w)


def landscape(size, sky, peak, fury, random):
    W, H = size
    y, x = np.mgrid[0:H, 0:W].astype(float)
    horizon, top = H * 0.68, H * 0.68 - 400
    image = metal.colors(sky, y / H)
    streaks = np.clip((clouds(random, size, (4, 16)) - 0.5) * 5, 0, 1) * np.clip(1.1 - y / horizon, 0, 1)
    image += streaks[..., None] * (metal.colors(sky, y / H + 0.2) - image)
    image += np.exp(-np.hypot(x - peak, y - top) / (150 * fury))[..., None] * rgb("#ff7a1a") * 0.8

    billows = clouds(random, size, (W / 110, H / 110), 4)
    rise = np.clip(top - y, 0, None)
    smoke = np.clip((1 - np.abs(x - peak + rise * 0.25) / (50 + rise * 0.8) + (billows - 0.55) * 2) * 5, 0, 1) * (y < top + 8)
    lit = np.exp(-rise / 210) * 0.75 + np.gradient(metal.blur(billows, 3), axis=0) * -20
    image += smoke[..., None] * 0.9 * (metal.colors([(0, "#30102c"), (0.4, "#8a2430"), *LAVA[2:]], lit) - image)

    def ridge(line, color):
        image[:] += np.clip(y - line, 0, 1)[..., None] * (color - image)

    def wavy(cells):
        return clouds(random, (W, 8), (cells, 2), 4)[:1]

    ridge(horizon - 150 * wavy(7), metal.colors(sky, 0.42) * 0.8)
    fall = np.clip(y - top, 0, None)
    fan = (x - peak) / (60 + fall * 0.7 + fall**2 / 520)  # -1 to 1 from one flank to the other
    gullies = clouds(random, (512, H), (14, 5), 4)[y.astype(int), np.clip((fan + 1.2) * 212, 0, 511).astype(int)]
    rock = metal.colors([(0, "#1c0620"), (0.5, "#54143c"), (1, "#d8583c")], 0.3 - fan * 0.26 + (gullies - 0.5) * 1.2)
    rock += np.clip(fall / 480, 0, 1)[..., None] ** 2 * (metal.colors(sky, 0.42) * 0.7 - rock)
    heat = np.exp(-np.abs(gullies - 0.5) / 0.03) * np.exp(-fall / (230 * fury)) * 1.2 + np.exp(-fall / 26)
    rock += np.clip(heat * 2.2, 0, 1)[..., None] * (metal.colors(LAVA, heat * 0.6 + 0.3) - rock)
    cone = np.clip((1 - np.abs(fan) + (billows - 0.5) * 0.12) * 90, 0, 1) * np.clip(y - top - 16 * billows, 0, 1)
    image += cone[..., None] * (rock - image)

    for step, (light, dark) in enumerate((("#c88a2c", "#6a5420"), ("#8aa028", "#2c5218"), ("#4c8420", "#0c2810"))):
        line = horizon + step * H * 0.06 - 60 * wavy(3) + 30
        ridge(line, metal.colors([(0, light), (1, dark)], (y - line) / 130 + (billows - 0.5) * 0.5) / fury)
    return picture_of(image)


def orchard(size, sky=SUNSET, peak=None, fury=1.0):
    W, H = size
    random = np.random.default_rng(5)
    picture = landscape(size, sky, peak or W / 2 + 730, fury, random)
    trees = Image.new("RGBA", size)
    for y, radius in ((0.69, 20), (0.745, 38)):
        row = [(x + random.normal(0, 8), H * y + random.normal(0, 5), radius) for x in range(30, W, radius * 4)]
        pen = ImageDraw.Draw(trees)
        for x, middle, _ in row:
            pen.line((x, middle, x, middle + radius * 1.7), "#3a140c", radius // 4)
        fruits = [
            ("orange" if i % 2 else "apple", x + random.normal(0, radius * 0.45), middle + random.normal(0, radius * 0.4), radius * 0.42)
            for i, (x, middle, _) in enumerate(row * 5)
        ]
        trees.alpha_composite(foliage(size, row, radius * 0.36, random, fruits))
    trunk(trees, 90, 150, 1, random)
    crown = [(30, 380, 110), (190, 290, 110), (380, 150, 110), (40, 210, 150), (220, 120, 140), (570, 70, 100)]
    crown += [(W - 10, 130, 110), (W - 150, 40, 100)]
    hanging = [("apple", 60, 400, 92), ("apple", 215, 320, 100), ("apple", 80, 230, 96), ("apple", 250, 180, 88), ("apple", 420, 170, 84)]
    hanging += [("orange", W - 50, 190, 96)]
    bushes = [(x, H - 130 + random.normal(0, 14), 95) for x in range(0, W + 100, 150)]
    fallen = [("watermelon", 250, H - 235, 150), ("grapes", 70, H - 250, 140), ("lemon", 160, H - 200, 110), ("orange", W - 330, H - 200, 110)]
    trees.alpha_composite(foliage(size, crown + bushes, 40, random, hanging + fallen))
    picture.alpha_composite(ImageEnhance.Brightness(trees).enhance(1 / fury))
    return picture


def backgrounds():
    for name, size in SHAPES.items():
        save_jpeg(orchard(size), f"main/{name}")
    save_jpeg(orchard((2520, 1440), NIGHT, 1860, 1.9).resize((1890, 1080), Image.LANCZOS), "wheel/Night")


# --- symbols ------------------------------------------------------------------------------------------------------


def flames(size, seed):
    """Tongues of fire that rise from the lower edge."""
    random = np.random.default_rng(seed)
    y, x = np.mgrid[1 : 0 : size[1] * 1j, -1 : 1 : size[0] * 1j]
    heat = np.full(x.shape, -1.0)
    for middle in np.linspace(-0.62, 0.62, 7):
        up = np.clip((y - 0.03 - 0.3 * middle**2) / (0.95 - abs(middle) * random.uniform(0.5, 0.8)), 0, 1)
        sway = middle * (0.6 + 0.75 * up**0.6) + 0.09 * up * np.sin(up * 8 + random.uniform(0, 6))
        heat = np.maximum(heat, 0.85 * np.sqrt(up) * (1 - up) - np.abs(x - sway) - 0.004)
    inside = np.clip(heat * size[0] / 2, 0, 1)
    return picture_of(metal.colors(LAVA, 0.3 + metal.blur(inside, size[0] / 26) * 0.36 + heat * 0.9 + (0.5 - y) * 0.1), inside)


def medallion(ramp, points=0):
    y, x = np.mgrid[-1.25 : 1.25 : 512j, -1.25 : 1.25 : 512j]
    shape = np.hypot(x, y + 0.03) < 0.98 + (0.05 * np.cos(np.arctan2(y, x) * points) if points else 0)
    return metal.to_image(metal.enamel(shape, ramp, 40, line=6, rim=13, drop=10, line_color=LINE), 2)


def green_apple():
    """The shared one is red, and too like a cherry."""
    apple = np.array(shared("apple")) / 255
    y, x = np.mgrid[-1 : 1 : apple.shape[0] * 1j, -1 : 1 : apple.shape[1] * 1j]
    skin = np.clip((apple[..., 0] - apple[..., 1] - 0.12) * 8, 0, 1)[..., None]
    shine = np.exp(-((np.hypot((x + 0.42 + y * 0.4) * 2, y + 0.14) / 0.24) ** 3))
    light = 0.3 + apple[..., :3].mean(-1) * 1.1 - np.hypot(x + 0.25, y + 0.1) ** 2 * 0.36 + shine * 0.3
    green = metal.colors([(0, "#0a3c0c"), (0.4, "#2c9414"), (0.7, "#8ad81e"), (0.88, "#d4f45a"), (1, "#fcffe0")], light)
    return picture_of(green * skin + apple[..., :3] * 0.8 * (1 - skin), apple[..., 3])


def ripe_orange():
    """Darker than the shared one, which is too like a lemon."""
    orange = np.array(shared("orange")) / 255
    skin = np.clip((orange[..., 0] - orange[..., 1]) * 12, 0, 1)
    orange[..., 1] **= 1 + skin * 0.9
    orange[..., 2] **= 1 + skin * 1.2
    return picture_of(orange[..., :3], orange[..., 3])


def bell():
    y, x = np.mgrid[-1.2 : 1.2 : 512j, -1.2 : 1.2 : 512j]
    waist = 0.52 * np.sqrt(np.clip(1 - (np.minimum(y + 0.25, 0) / 0.55) ** 2, 0, 1)) + 0.36 * np.clip((y + 0.25) / 0.85, 0, 1) ** 2.6
    whole = Image.new("RGBA", (256, 256))
    for shape, bevel in (
        (np.hypot(x, y - 0.78) < 0.2, 22),
        (np.abs(np.hypot(x, y + 0.86) - 0.14) < 0.055, 8),
        ((np.abs(x) < waist) & (y < 0.6), 70),
        (np.hypot(np.clip(np.abs(x) - 0.82, 0, 9), y - 0.62 + 0.08 * x**2) < 0.11, 16),
    ):
        whole.alpha_composite(metal.to_image(metal.enamel(shape, metal.GOLD, bevel, line=7, drop=4, line_color=LINE), 2))
    metal.glints(whole, [(100, 78, 30)])
    return whole


def disc():
    return draw.wheel(["red", "green", "red", "gold", "red", "purple", "red", "gold", "red", "blue", "red", "green"])


def toy_wheel():
    whole = medallion(LAVA)
    face = Image.new("RGBA", (768, 768))
    pen = ImageDraw.Draw(face)
    for i in range(12):
        color = ("#e8153a", "#fff2c8", "#23a6ff", "#ffc21a", "#2cb428", "#a83cf0")[i % 6]
        pen.pieslice((0, 0, 767, 767), i * 30 - 15, i * 30 + 15, color, "#5c2000", 7)
    put(whole, face, 128, 125, 192)
    put(whole, medallion(metal.GOLD), 128, 126, 66)
    metal.glints(whole, [(70, 60, 26)])
    return whole


def symbols():
    def word(content, width):
        return metal.word(content, width, line=12, bevel=15, line_color=LINE)

    seven, wild, bonus = Image.new("RGBA", (256, 256)), medallion(LAVA, 14), toy_wheel()
    put(seven, flames((512, 512), 4), 128, 126, 256)
    put(seven, shared("seven"), 128, 134, 236)
    put(wild, shared("volcano"), 128, 104, 190)
    metal.centered(wild, word("WILD", 226), 68)
    metal.centered(bonus, word("BONUS", 250), 70)
    fire = medallion([(0, "#0a0210"), (0.6, "#38103c"), (0.9, "#8a3060"), (1, "#ffc0a0")])
    put(fire, shared("fire"), 128, 120, 206)
    made = {"seven": seven, "volcano": wild, "bonus": bonus, "fire": fire, "apple": green_apple(), "orange": ripe_orange(), "bell": bell()}
    for name in ("watermelon", "grapes", "lemon", "cherry"):
        made[name] = ImageEnhance.Contrast(shared(name)).enhance(1.12)
    for name, picture in made.items():
        metal.save(picture, f"{OUT}/main/Symbols_Sprite/{name}")


def eruption():
    """What a volcano makes of its reel."""
    size = (256, 680)
    y, x = np.mgrid[0 : 1 : size[1] * 1j, -1 : 1 : size[0] * 1j]
    flow = clouds(np.random.default_rng(3), size, (7, 4), 4)
    column = picture_of(metal.colors(LAVA, 0.86 - np.abs(x) ** 1.4 * 0.55 - (1 - y) * 0.16 + (flow - 0.5) * 0.7))
    put(column, shared("volcano").crop((0, 94, 256, 222)), 128, 596, 340)
    ImageDraw.Draw(column).rectangle((0, 0, size[0] - 1, size[1] - 1), outline="#ffd65a", width=5)
    metal.save(column, f"{OUT}/main/Lava")
    letters = Image.new("RGBA", (256, 520))
    for i, letter in enumerate("WILD"):
        cast = metal.word(letter, 200, line=14, bevel=15, line_color=LINE)
        put(letters, cast, 128, 72 + i * 124, cast.width * 136 / cast.height)
    metal.save(letters, f"{OUT}/main/WildLetters")
    metal.save(flames((256, 400), 9), f"{OUT}/main/Flames")


# --- the stall ----------------------------------------------------------------------------------------------------


def frame():
    """Red wood with lamps around the reels, and a post on either side for the jackpots. 100 pixels a unit."""
    size = (1400, 810)
    y, x = np.mgrid[0 : size[1], 0 : size[0]] - np.array([405, 700])[:, None, None] + 0.5
    random = np.random.default_rng(2)

    def inside(cx, cy, w, h, r):
        dx, dy = np.abs(x - cx) - w / 2 + r, np.abs(y - cy) - h / 2 + r
        return r - np.hypot(np.clip(dx, 0, None), np.clip(dy, 0, None)) - np.minimum(np.maximum(dx, dy), 0)

    canvas = np.zeros((*x.shape, 4))
    grain = clouds(random, size, (5, 70), 3) - 0.5

    def board(far):
        metal.over(canvas, rgb("#14020a"), metal.blur(np.roll(far > 0, 6, 0).astype(float), 5) * 0.7)
        metal.over(canvas, rgb(LINE), far + 3)
        nx, ny, nz = metal.normals(metal.blur(np.sin(np.clip(far / 11, 0, 1) * math.pi) * 5, 1))
        metal.over(canvas, metal.colors(metal.GOLD, metal.studio(2 * nz * ny + 0.22 - nx * 0.4)), far)
        metal.over(canvas, metal.colors(WOOD, 0.2 + 0.36 * np.clip((far - 10) / 12, 0, 1) + grain * 0.55 - y / 3000), far - 10)

    for beam in (-120, 140):
        board(np.minimum(inside(0, beam, 1100, 46, 8), np.abs(x) - 400))
    for side in (-1, 1):
        board(inside(side * 570, 10, 132, 520, 60))
    board(np.minimum(inside(0, 20, 860, 756, 56), -inside(0, 25, 744, 654, 16)))
    picture = metal.to_image(canvas, 1)
    bunches = [(700 + side * dx, cy, r) for side in (-1, 1) for dx, cy, r in ((400, 66, 34), (340, 52, 22), (190, 56, 26), (412, 768, 20))]
    fruits = [("cherry", 306, 76, 104), ("grapes", 1096, 84, 108), ("lemon", 368, 54, 66), ("orange", 1030, 52, 68)]
    picture.alpha_composite(foliage(size, bunches, 27, random, fruits))
    metal.save(picture, f"{OUT}/main/ReelFrame")

    lamps = [(side * 401, -240 + i * 57) for side in (-1, 1) for i in range(11)] + [(i * 57, 375) for i in range(-6, 7)]
    for name, lit in (("Lamps", None), ("LampsOdd", 1), ("LampsEven", 0)):
        p = draw.Picture(430, 405)  # half the size: they are soft
        glass = p.radial(["#ffffff 0", "#fff3b0 .3", "#ffb42e .5 .6", "#ff9a1a 1 0"] if lit is not None else ["#ffc860 0", "#b8560a .75", "#3a0f00 1"])
        for i, (lx, ly) in enumerate(lamps):
            if lit in (None, i % 2):
                p.circle(215 + lx / 2, 202.5 + ly / 2, 5 if lit is None else 12, glass)
        p.save(name, PICTURES / "main")


def fittings():
    folder = PICTURES / "main"
    p = draw.Picture(96, 480)
    p.rect(0, 0, 96, 480, 0, p.linear(["#8a3c1a 0", "#e8b070 .1", "#fff0cc .28", "#fffcf0 .5", "#fff0cc .72", "#e8b070 .9", "#8a3c1a 1"]))
    p.rect(0, 0, 96, 480, 0, p.linear(["#4a1404 0 .8", "#a85a20 .04 .25", "#a85a20 .2 0", "#a85a20 .8 0", "#a85a20 .96 .25", "#4a1404 1 .8"], 1, 0))
    p.save("ReelBack", folder)
    draw.frame_of_any_size(("#b82c1a", "#5c0e14", "#2c040c"), "#ff7a1a").save("Panel", folder)
    draw.panel((240, 140), 34, 8, ["#5c0c12 0", "#24030a 1"], "#ff5a1a", 8).save("Sign", folder)
    for name, (light, body, deep, *_) in (("Juice", draw.COLORS["green"]), ("Magma", ("#fff08a", "#ff8a14", "#d8200c"))):
        p = draw.Picture(76, 400)
        p.rect(0, 0, 76, 400, 0, p.linear([f"{deep} 0", f"{light} .35", f"{body} .6", f"{deep} 1"], 1, 0))
        for i in range(22):
            p.circle(10 + i * 37 % 56, 20 + i * 17, 2 + i % 4, "#ffffff", opacity=0.35)
        p.rect(0, 0, 76, 7, 0, "#ffffff", opacity=0.8).save(name, folder)
    p = draw.Picture(92, 396)
    p.rect(14, 18, 12, 360, 6, "#ffffff", opacity=0.28)
    for i in range(1, 10):
        p.rect(58 if i != 5 else 44, 8 + i * 38, 26 if i != 5 else 40, 3, 1, "#ffe9b0", opacity=0.7)
    p.rect(5, 5, 82, 386, 14, stroke=LINE, stroke_width=10).rect(5, 5, 82, 386, 14, stroke=p.linear(draw.GOLD), stroke_width=6)
    p.save("Glass", folder)
    disc().save("Disc", PICTURES / "wheel")
    ring = draw.wheel_frame()
    for purple, red in (("#8a35e0", "#c8401a"), ("#4a148c", "#7a1414"), ("#2a0a5c", "#4c0812")):
        ring.defs = [paint.replace(purple, red) for paint in ring.defs]
    ring.save("Ring", PICTURES / "wheel")


def names():
    metal.save(metal.lettering("CINDER|ORCHARD", metal.GOLD, 760, "#ff5a1a", LINE), f"{OUT}/Logo")
    for name, fruit, ramp in (("Minor", "apple", metal.GEMS["emerald"]), ("Major", "fire", metal.GOLD)):
        crest = Image.new("RGBA", (1000, 520))
        if name == "Major":
            put(crest, flames((900, 500), 6), 500, 250, 900)
        else:
            bunches = [(x, 300 - 110 * math.sin(x / 1000 * math.pi), 90) for x in range(180, 900, 80)]
            crest.alpha_composite(foliage(crest.size, bunches, 48, np.random.default_rng(1)))
        for x, turn in ((130, 16), (870, -16)):
            put(crest, symbol(fruit), x, 350, 230, turn)
        put(crest, metal.lettering(f"{name.upper()}|JACKPOT", ramp, 760, "#ff5a1a", LINE), 500, 300, 700)
        metal.save(crest, f"{OUT}/Crests/{name}")


def loading():
    picture = orchard(SHAPES["Background"], peak=1560)
    for name, x, y, width, turn in (("bell", 500, 560, 230, 16), ("cherry", 640, 730, 200, 8), ("watermelon", 1290, 730, 200, -8), ("seven", 960, 265, 270, 0)):
        put(picture, symbol(name), x, y, width, turn)
    put(picture, own("Logo"), 960, 540, 820)
    save_jpeg(picture, "Sprites/Loading/CinderOrchard_loading_bg")


# --- the paytable -------------------------------------------------------------------------------------------------


class Pages(paytable.Pages):
    def __init__(self, definition):
        super().__init__(definition)
        self.jackpots = definition["global_definitions"]["jackpot_list"]
        self.wedges = [wedge["coin_pay"] for wedge in definition["game_modes"]["wheel"]["game_definition"]["prize_pool"]]

    def of_type(self, win_type):
        return [prize for prize in self.prizes if prize["win_type"] == win_type]

    def prize_page(self):
        yield text("THREE ON A LINE", 960, 90, 1400, 100, "title", 80)
        for i, prize in enumerate(self.of_type("line")):
            x, y = 285 + 450 * (i % 4), 350 + 390 * (i // 4)
            yield self.card(x, y, 430, 380)
            for dx, size in ((-105, 150), (105, 150), (0, 200)):
                yield self.symbol(prize["symbol"], x + dx, y - 50, size)
            yield text(f"x{prize['pays']}", x, y + 100, 300, 90, "amount", 76)
        yield text(f"Prizes are multiplied by your bet per line, which is your bet divided by {len(self.lines)}.", 960, 1000, 1700, 60, size=40)

    def feature_page(self):
        yield text("VOLCANO, SEVENS AND WHEEL", 960, 90, 1600, 100, "title", 80)
        for x, id in ((340, "W"), (960, "7"), (1580, "F")):
            yield self.card(x, 590, 600, 840)
            yield self.symbol(id, x, 370, 300)
        yield text("FILLS ITS REEL", 340, 590, 540, 70, "amount", 48)
        yield text("Lands on the middle reel.\nSubstitutes for sevens,\nbells and all fruit.", 340, 770, 540, 220, size=36)
        yield text("REELS FULL OF 7", 960, 590, 540, 70, "amount", 48)
        for i, prize in enumerate(self.of_type("reels_filled")):
            yield text(f"{prize['number']} {'reels' if i else 'reel'}", 830, 695 + i * 80, 220, 70, size=42)
            yield text(f"{prize['pays']} x BET", 1070, 695 + i * 80, 260, 70, "heading", 46)
        yield text("SPINS THE WHEEL", 1580, 590, 540, 70, "amount", 48)
        for i, prize in enumerate(self.scatters):
            turns = prize["bonus_prize"]["rounds"]
            won = f"{prize['number']}:  {turns} SPIN{'S' * (turns > 1)} + {prize['pays']} x BET"
            yield text(won, 1580, 690 + i * 70, 540, 66, "heading", 42)
        yield text(f"A spin pays {min(self.wedges)} to {max(self.wedges)}\ntimes your bet per line.", 1580, 875, 540, 120, size=36)

    def jackpot_page(self):
        yield text("TWO JACKPOTS", 960, 90, 1400, 100, "title", 80)
        for x, meter, what in zip((500, 1420), self.of_type("collection"), ("APPLES", "EMBERS")):
            name = meter["bonus_prize"]["game_name"]
            yield self.card(x, 555, 860, 770)
            yield paytable.picture(f"{self.name}/Crests/{name.title()}", x, 390, 720, 375)
            yield text(f"COLLECT {meter['number']} {what}", x, 635, 780, 80, "amount", 58)
            rules = f"Pays {self.jackpots[name]['win_bonus_percentage'] // 100} times your bet,\nand a pot that grows with every spin."
            if "qualifying_bet" in meter:
                rules += f"\nNeeds a bet of {meter['qualifying_bet']:,} or more."
            yield text(rules, x, 785, 780, 190, size=38)
        yield text("Each bet has its own meters, which keep what you've collected.", 960, 1000, 1700, 60, size=40)

    def line_page(self):
        yield text(f"{len(self.lines)} LINES", 960, 90, 800, 100, "title", 80)
        for i, line in enumerate(self.lines):
            x, y = (400 + 560 * i, 350) if i < 3 else (680 + 560 * (i - 3), 750)
            yield self.card(x, y, 500, 390)
            yield text(str(i + 1), x - 165, y, 80, 100, "amount", 80)
            for reel, height in enumerate(self.reels):
                for row in range(height):
                    place = x - 55 + reel * 98, y + (row - 1) * 98 - 4
                    yield self.cell(*place, 94)
                    if line[reel]["offset"] - 1 == row:
                        yield self.symbol("7", *place, 96)
        yield text("Line wins are added together.", 960, 1000, 1700, 60, size=40)

    def all(self):
        for objects in (self.prize_page(), self.feature_page(), self.jackpot_page(), self.line_page()):
            yield list(objects)


def pages():
    paytable.publish(Pages(paytable.definition_of("CinderOrchard")))


if __name__ == "__main__":
    for part in sys.argv[1:] or ["symbols", "eruption", "frame", "fittings", "names", "backgrounds", "loading", "pages"]:
        globals()[part]()
