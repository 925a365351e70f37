#!/usr/bin/python3
"""Paints the machine Tidewhisper: a sunlit reef; the mermaid's grotto, the open current and the pearl beds of its bonuses.

Usage: tidewhisper.py [PART...], a part being one of symbols, frame, seas, popups, loading, pages. Each uses what those
before it have made.
"""
import functools
import math
import sys
from pathlib import Path

import numpy as np
from PIL import Image, ImageDraw, ImageFilter

sys.path[:0] = [str(Path(__file__).resolve().parents[1] / folder) for folder in ("kit", "slots")]
import draw
import metal
import paytable
from metal import GEMS, GOLD, ICE, rgb
from paint import SHAPES, clouds, curve, load, polygon, put, square
from paytable import picture, text

OUT = "tidewhisper/pictures/Tidewhisper"
SYMBOLS = f"{OUT}/main/Symbols_Sprite"
TILE = (364, 256)  # a symbol, as wide as its cell
LINE = "#04205a"

LAGOON = [(0, "#01202e"), (0.3, "#04607a"), (0.55, "#10b4c0"), (0.75, "#5af0e0"), (1, "#ffffff")]
CORAL = [(0, "#4a0820"), (0.3, "#c02a48"), (0.55, "#ff6a6a"), (0.75, "#ffb094"), (1, "#fff4e4")]
NACRE = [(0, "#3a2a6a"), (0.3, "#9a82c8"), (0.55, "#ecd0ec"), (0.78, "#fff4f4"), (1, "#ffffff")]
PEARLS = ("ruby", "sapphire", "emerald")


def life(name):
    own = (metal.CONTENT / OUT / f"Life/{name}.webp").exists()
    return load(f"{OUT}/Life/{name}" if own else f"symbols/pictures/symbol/{name}")


def cast(mask, ramp, bevel, **finish):
    return metal.enamel(mask, ramp, bevel, **{"line": 5, "drop": 7, "line_color": LINE, **finish})


@functools.cache
def word(content, width, gold=True):
    return metal.word(content, width, GOLD if gold else ICE, line=15, bevel=15, line_color=LINE)


def shaded(image, reach=5):
    """With a dark halo that sets it off from any ground."""
    halo = Image.new("RGBA", image.size, LINE)
    halo.putalpha(image.getchannel("A").filter(ImageFilter.GaussianBlur(reach)).point(lambda a: min(230, a * 2)))
    halo.alpha_composite(image)
    return halo


# --- what the sea is made of ----------------------------------------------------------------------------------------


def pearl(ramp=NACRE):
    x, y = square(512)
    r = np.hypot(x, y) / 0.9
    light = 0.86 - np.hypot(x + 0.25, y + 0.32) * 0.5 + 0.34 * np.exp(-(((r - 0.9) / 0.13) ** 2)) * np.clip(x + y, 0, 1)
    canvas = np.zeros((512, 512, 4))
    metal.over(canvas, rgb(LINE), (1.08 - r) * 12)
    metal.over(canvas, metal.colors(ramp, np.clip(light, 0, 1)), (1 - r) * 200)
    metal.over(canvas, rgb("#ffffff"), (1 - np.hypot((x + 0.3) / 0.25, (y + 0.42) / 0.18)) * 2.5)
    return metal.to_image(canvas, 2)


def bubble():
    x, y = square(256)
    r = np.hypot(x, y) / 0.94
    canvas = np.zeros((256, 256, 4))
    metal.over(canvas, rgb("#c8faff"), (0.1 + 0.8 * r**7) * np.clip((1 - r) * 60, 0, 1))
    metal.over(canvas, rgb("#ffffff"), (1 - np.hypot((x + 0.36) / 0.22, (y + 0.46) / 0.15)) * 3)
    return metal.to_image(canvas, 2)


def scallop(ramp, size=640, rim=0):
    x, y = square(size)
    r, angle = np.hypot(x, y - 0.62), np.arctan2(x, 0.62 - y)
    ribs = np.abs(np.cos(angle * 11))
    fan = (r < (1.3 + 0.09 * ribs**0.6) * np.cos(angle * 0.8).clip(0) ** 0.8) & (np.abs(angle) < 1.0)
    mask = fan | ((np.abs(x) < 0.36 - (y - 0.4) * 0.16) & (y > 0.36) & (y < 0.72))
    canvas = cast(metal.blur(mask.astype(float), 3) > 0.5, ramp, size / 16, rim=rim)
    relief = 0.66 + 0.42 * ribs**0.5 + 0.03 * np.sin(r * 34) + 0.07 * np.sin(angle * 22)
    canvas[..., :3] = np.minimum(canvas[..., :3] * np.where(fan, relief, 1)[..., None], canvas[..., 3:])
    return metal.to_image(canvas, 2)


def starfish(ramp):
    x, y = square(400)
    r, arm = np.hypot(x, y), np.abs((np.arctan2(x, -y) * 5 / (2 * math.pi) + 0.5) % 1 - 0.5) * 2
    canvas = cast(metal.blur((r < 0.32 + 0.66 * (1 - arm) ** 2).astype(float), 7) > 0.5, ramp, 36)
    dots = np.hypot(arm * r * 0.63, (r + 0.07) % 0.14 - 0.07)
    metal.over(canvas, rgb("#fff4e4"), (0.035 - dots) * 120 * (r < 0.63))
    return metal.to_image(canvas, 2)


def coral(ramp, seed):
    random, image = np.random.default_rng(seed), Image.new("L", (800, 800))
    pen = ImageDraw.Draw(image)

    def branch(at, lean, length, thick, forks):
        bend = random.uniform(-0.03, 0.03) - lean * 0.02
        for step in range(20):
            at = at + np.array([math.sin(lean + bend * step), -math.cos(lean + bend * step)]) * length / 20
            pen.ellipse((*(at - thick), *(at + thick)), fill=255)
        for side in (-1, 1) if forks else ():
            turned = lean * 0.75 + side * random.uniform(0.35, 0.7)
            branch(at, turned, length * random.uniform(0.62, 0.9), thick * 0.82, forks - 1)

    for lean, length, forks in ((-0.75, 170, 2), (0.75, 170, 2), (0, 215, 3)):
        branch(np.array([400.0, 750]), lean, length, 27, forks)
    return metal.to_image(cast(np.array(image) > 127, ramp, 20, line=3, drop=0), 2)


def sponges(ramp):
    image = Image.new("RGBA", (300, 360))
    y, x = np.mgrid[0:560, 0:200]
    across, wide = x - 100, 78 - y * 0.065
    canvas = np.zeros((560, 200, 4))
    light = 0.72 - y / 1500 - (across / wide + 0.3) ** 2 * 0.22 + 0.03 * np.sin(y / 7)
    metal.over(canvas, metal.colors(ramp, np.clip(light, 0, 1)), (wide - np.abs(across)) * (y > 46))
    mouth = np.hypot(across / 79, (y - 46) / 34)
    metal.over(canvas, metal.colors(ramp, 0.8), (1 - mouth) * 50)
    metal.over(canvas, metal.colors(ramp, np.clip(y / 200, 0, 1)), (0.7 - mouth) * 30)
    tube = metal.to_image(canvas, 2)
    for at, top, width, turn in ((140, 190, 110, 2), (90, 240, 86, 17), (205, 225, 92, -15), (150, 285, 66, -4)):
        put(image, tube, at, top, width, turn)
    return image


def kelp():
    """One frond, rooted at the middle of the lower edge."""
    y, x = np.mgrid[1:0:1400j, -1:1:400j]
    off = x - 0.34 * np.sin(y * 13) * y**0.5
    wide = 0.36 * np.sin(np.pi * y**0.8).clip(0) ** 0.5 * (1 + 0.14 * np.sin(y * 70))
    light = 0.24 + y * 0.3 + 0.1 * np.sign(off) + 0.08 * np.cos(y * 13) + 0.2 * np.exp(-((off / 0.03) ** 2))
    canvas = np.zeros((1400, 400, 4))
    metal.over(canvas, metal.colors(GEMS["emerald"], light) * (0.8, 1, 1) + (0, 0, 0.16), (wide - np.abs(off)) * 150)
    return metal.to_image(canvas, 2)


# --- symbols ------------------------------------------------------------------------------------------------------


def porthole(ramp, rim_ramp, rays=False):
    """A pane of water that fills the cell."""
    y, x = np.mgrid[-1 : 1 : TILE[1] * 2j, -1 : 1 : TILE[0] * 2j]
    edge = (np.abs(x / 0.88) ** 4.5 + np.abs((y + 0.02) / 0.82) ** 4) ** 0.25
    canvas = cast(edge < 1, ramp, 8, line=3, rim=14, rim_ramp=rim_ramp)
    beams = np.sign(np.sin(np.arctan2(y, x * 1.4) * 10)) if rays else np.sin(y * 15 + 1.6 * np.sin(x * 7))
    light = 0.8 - np.hypot(x, y * 0.8) * 0.5 + 0.045 * beams - np.clip(edge - 0.85, 0, 1)
    metal.over(canvas, metal.colors(ramp, np.clip(light, 0, 1)), (0.99 - edge) * 200)
    image = metal.to_image(canvas, 2)
    for at in ((58, 84, 30), (46, 122, 17), (308, 160, 26), (318, 122, 15)):
        put(image, bubble(), *at)
    return image


def arrow():
    outline = [(20, 100), (110, 20), (110, 66), (180, 66), (180, 134), (110, 134), (110, 180)]
    return metal.to_image(cast(polygon(outline, (210, 210), 3), GOLD, 14, line=8), 2)


def symbols():
    made = {}
    for name, ramp, size, y in (
        ("shark", GEMS["ruby"], 262, 122),
        ("turtle", GEMS["amber"], 280, 86),
        ("crab", LAGOON, 236, 122),
        ("fish", GEMS["amethyst"], 240, 122),
    ):
        made[name] = put(porthole(ramp, NACRE), shaded(life(name)), 182, y, size)
    bust = life("mermaid").resize((400, 400), Image.LANCZOS).crop((0, 0, 400, 228))
    made["wild"] = put(put(porthole(GEMS["rose"], GOLD, True), shaded(bust), 168, 108), word("WILD", 250), 182, 204)
    for name, ramp, turns in (
        ("dolphin", GEMS["sapphire"], (0, 180)),
        ("anchor", GEMS["emerald"], (-90, 90)),
        ("octopus", GEMS["amethyst"], (-45, 135)),
    ):
        image = put(porthole(ramp, GOLD, True), shaded(life(name)), 182, 102, 206)
        for x, turn in zip((62, 302), turns):
            put(image, arrow(), x, 116, 76, turn)
        made[name] = put(image, word("WILD", 214), 182, 208)
    image = put(Image.new("RGBA", TILE), scallop(GOLD), 182, 124, 300)
    made["compass"] = put(put(image, shaded(life("compass")), 182, 112, 200), word("BONUS", 290, False), 182, 208)

    trinkets = [starfish(GEMS["amber"]), scallop(NACRE), pearl()]
    ramps = (CORAL, GEMS["amethyst"], GEMS["amber"], GEMS["emerald"], ICE, GEMS["rose"])
    for i, (name, ramp) in enumerate(zip(("a", "k", "q", "j", "10", "9"), ramps)):
        mask = metal.fitted(metal.letters(name.upper(), 400, 40, spacing=-8), 512)
        canvas = cast(mask, ramp, 26, line=2, rim=9, rim_ramp=NACRE)
        y, x = np.indices(mask.shape)
        below = y - 270 - 16 * np.sin(x / 30 + i)  # each is half full of water
        canvas[..., :3] *= np.where(mask & (below > 0), 0.8 + below / 900, 1)[..., None]
        metal.over(canvas, rgb("#ffffff"), (5 - np.abs(below)).clip(0, 0.7) * mask)
        image = put(Image.new("RGBA", TILE), metal.to_image(canvas, 2), 182, 130, 310 if name == "10" else 252)
        reach = {"10": 108, "j": 52}.get(name, 78)
        put(image, trinkets[i % 3], 182 - reach, 196, (84, 76, 46)[i % 3], 15)
        made[name] = put(put(image, bubble(), 196 + reach, 70, 32), bubble(), 212 + reach, 38, 19)
    for name, image in made.items():
        metal.save(image, f"{SYMBOLS}/{name}")

    for name in PEARLS:
        image = put(Image.new("RGBA", (256, 256)), scallop(NACRE), 128, 128, 276)
        metal.save(put(image, pearl(GEMS[name]), 128, 140, 160), f"{OUT}/Pearls/{name}")
    metal.save(scallop(CORAL, rim=10), f"{OUT}/Pearls/Shell")
    metal.save(bubble(), f"{OUT}/main/Bubble")

    plate = draw.Picture(216, 152)
    plate.rect(0, 0, 216, 152, 16, plate.radial(["#ffffff 0", "#ffe27a .75", "#f7ae22 1"], r=0.7))
    plate.save("StuckPlate", metal.CONTENT / OUT / "main")


# --- frame and name -----------------------------------------------------------------------------------------------

FRAME, CELL, HEIGHTS = (1400, 812), (216, 152), (3, 4, 5, 4, 3)


def reel_boxes():
    for i, rows in enumerate(HEIGHTS):
        left, half = FRAME[0] / 2 + (i - 2.5) * CELL[0], rows * CELL[1] / 2
        yield left, FRAME[1] / 2 - half, left + CELL[0], FRAME[1] / 2 + half


def window(grown, radius):
    image = Image.new("L", (FRAME[0] * 2, FRAME[1] * 2))
    for box in reel_boxes():
        ImageDraw.Draw(image).rounded_rectangle(list(np.add(box, (-grown, -grown, grown, grown)) * 2), radius * 2, 255)
    return np.array(image) > 127


def frame():
    """Mother of pearl in gold, in steps around the reels; corals grow in the corners that they leave."""
    name = metal.lettering("TIDE|WHISPER", ICE, 1000, "#2ae0ff", LINE)
    metal.save(name, f"{OUT}/Logo")
    band = window(17, 24) & ~window(5, 8)
    image = Image.new("RGBA", FRAME)
    plants = coral(CORAL, 3), coral(GEMS["amber"], 5)
    for flip, x in ((False, lambda at: at), (True, lambda at: FRAME[0] - at)):
        put(image, plants[0], x(130), 610, 270, flip=flip)
    image.paste((0, 0, 0, 0), mask=Image.fromarray(window(8, 10)[::2, ::2]))
    rail = cast(band, LAGOON, 9, line=1, rim=8, drop=3, tall=np.zeros(band.shape))
    image.alpha_composite(metal.to_image(rail, 2))
    bead, shell, star = pearl(), scallop(NACRE, rim=8), starfish(GEMS["amber"])
    for i, (left, top, right, bottom) in enumerate(reel_boxes()):
        for x in [left - 9] * (i <= 2) + [right + 9] * (i >= 2):
            for y in (top - 8, bottom + 8):
                put(image, bead, x, y, 36)
    for flip, x in ((False, lambda at: at), (True, lambda at: FRAME[0] - at)):
        put(image, plants[1], x(270), 730, 170, flip=flip)
        put(image, shell, x(176), 730, 150, -14 if flip else 14)
        put(image, star, x(345), 772, 80, 20)
    put(image, name, 180, 80, 330, 5)
    put(put(image, word("720", 170), 1150, 62, turn=-5), word("WAYS", 170, False), 1144, 126, turn=-5)
    metal.save(image, f"{OUT}/main/ReelFrame")

    y, x = np.mgrid[0 : FRAME[1], 0 : FRAME[0]]
    across = (x - FRAME[0] / 2 + CELL[0] / 2) % CELL[0]
    edge = np.minimum(across, CELL[0] - across)
    light = 0.62 - y / 2100 + 0.1 * caustics(FRAME, (12, 9)) - 0.2 * np.exp(-edge / 14) + 0.7 * (edge < 1.5)
    color = metal.colors([(0, "#010a26"), (0.4, "#04285e"), (0.7, "#08528e"), (1, "#3ab8d8")], np.clip(light, 0, 1))
    back = np.dstack([color, window(8, 10)[::2, ::2]])
    metal.save(Image.fromarray((back * 255).astype(np.uint8)), f"{OUT}/main/ReelBack")

    folder = metal.CONTENT / OUT / "main"
    draw.frame_of_any_size(("#0c8cb4", "#063c7a", "#03184a"), "#2ae0ff").save("Panel", folder)
    glow = draw.Picture(216, 608)
    for width, color, blur in ((30, "#10b4ff", 8), (13, "#5af0e0", 3), (4, "#ffffff", 0.5)):
        glow.rect(10, 12, 196, 584, 16, stroke=color, stroke_width=width, filter=glow.blur(blur))
    glow.save("ReelGlow", folder)


# --- seas ---------------------------------------------------------------------------------------------------------

WORLD = (2400, 1440)  # each shape of screen shows its middle
MOODS = {  # water from the deep to the light, sand, who swims there
    "main": (["#021a52", "#0660b0", "#14b8dc", "#d8fff4"], "#f4dca0", "turtle"),
    "freespin_mode1": (["#160438", "#54188e", "#d04ab4", "#ffe0f0"], "#f0b0d8", "jellyfish"),
    "freespin_mode2": (["#01141e", "#03505a", "#10b08a", "#e4ffc0"], "#a8d8a0", "whale"),
    "pickem_mode3": (["#141450", "#1a6a9a", "#f0a468", "#fff8c8"], "#ffd890", "herring"),
}


def caustics(size, scale):
    """The net of light that waves throw."""
    random = np.random.default_rng(4)
    return sum(np.exp(-np.abs(metal.blur(clouds(random, size, scale, 2), 2) - 0.5) * 42) for _ in range(2)).clip(0, 1.3)


def water(ramp, sand, net):
    random, (w, h) = np.random.default_rng(6), WORLD
    y, x = np.mgrid[0 : 1 : h * 1j, -1 : 1 : w * 1j]
    fan = np.arctan2(x, y + 0.55)
    rays = (np.sin(fan * 23) + np.sin(fan * 37 + 1) * 0.7 + np.sin(fan * 9 + 2)).clip(0) * np.exp(-y * 2.2)
    light = 0.86 - y * 0.72 - x * x * 0.16 + rays * 0.1 + net * np.exp(-((y / 0.19) ** 2)) * 0.26
    image = metal.colors(ramp, np.clip(light, 0, 1))
    grain = clouds(random, WORLD, (30, 26), 3)

    def lay(inside, color, cover=1):
        nonlocal image
        image += (color - image) * np.clip(inside * h / 2, 0, 1)[..., None] * cover

    for far, (level, rise, tone) in enumerate(((0.66, 0.42, 0.33), (0.76, 0.42, 0.2))):
        ridge = clouds(random, (w, 8), (11 + far * 5, 2), 4)[:1]
        inside = y - level + rise * x * x + (ridge - 0.5) * 0.22
        lit = tone + 0.2 * np.exp(-np.abs(inside) / 0.02) + (np.round(grain * 7) / 7 - 0.5) * 0.16
        lay(inside, metal.colors(ramp, lit.clip(0, 1)), 0.6 + far * 0.3)
    near = ((y - 0.68) * 4).clip(0, 0.8)[..., None]
    floor = rgb(sand) * near * (0.8 + 0.3 * net + 0.1 * grain)[..., None] + metal.colors(ramp, 0.42) * (1 - near)
    lay(y - 0.73 + 0.014 * np.sin(x * 8), floor)
    return Image.fromarray((np.clip(image, 0, 1) * 255 + 0.5).astype(np.uint8)).convert("RGBA")


def silhouette(image, color, alpha):
    flat = Image.new("RGBA", image.size, color)
    flat.putalpha(image.getchannel("A").point(lambda a: int(a * alpha)))
    return flat


def save_scene(image, name):
    file = metal.CONTENT / OUT / f"{name}.webp"
    file.parent.mkdir(parents=True, exist_ok=True)
    image.convert("RGB").save(file, quality=74)


def rooted(sea, part, x, floor, width, flip=False):
    """It stands in the sand, which covers its foot from there on."""
    part = part.resize((int(width), int(part.height * width / part.width)), Image.LANCZOS)
    part = part.transpose(Image.FLIP_LEFT_RIGHT) if flip else part
    depth, alpha = min(part.height * 0.13, 60), np.asarray(part)[..., 3]
    foot = np.nonzero(alpha[-int(depth * 1.5) :].any(0))[0]
    reach = np.ptp(foot) / 2 + 12
    v, u = np.mgrid[0 : part.height, 0 : part.width]
    buried = part.height - depth + 10 * ((u - foot.mean()) / reach) ** 2 + 3 * np.sin(u / 9)
    part.putalpha(Image.fromarray((alpha * np.clip((buried - v) / 5, 0, 1)).astype(np.uint8)))
    shade = Image.new("RGBA", (int(reach * 4), 60), "#06182c")
    v, u = np.mgrid[-1:1:60j, -1 : 1 : shade.width * 1j]
    shade.putalpha(Image.fromarray((np.clip(1 - np.hypot(u, v), 0, 1) ** 0.8 * alpha.max() * 0.75).astype(np.uint8)))
    put(sea, shade, x - part.width / 2 + foot.mean() + 8, floor + 6)
    put(sea, part, x, floor + depth - part.height / 2)


def seas():
    net, frond, shell, star = caustics(WORLD, (18, 44)), kelp(), scallop(NACRE), starfish(CORAL)
    corals = [coral(ramp, seed) for seed, ramp in enumerate((GEMS["rose"], GEMS["amber"], LAGOON, GEMS["amethyst"]))]
    tubes = sponges(GEMS["amethyst"]), sponges(GEMS["amber"])
    for turn, (mode, (colors, sand, guest)) in enumerate(MOODS.items()):
        world, random = water(list(zip((0, 0.35, 0.68, 1), colors)), sand, net), np.random.default_rng(turn)
        for x in (90, 330, 560, 1840, 2080, 2310):
            rooted(world, silhouette(frond, colors[0], 0.4), x + 70, 1062, random.uniform(130, 190), flip=x % 20 == 0)
            rooted(world, silhouette(corals[x % 4], colors[0], 0.5), x, 1066, 340)
        for middle in ((420, 470), (2000, 520)):
            for x, y in random.normal(middle, (130, 55), (14, 2)):
                put(world, silhouette(life("herring"), colors[0], 0.35), x, y, random.uniform(26, 48))
        for name, (w, h) in SHAPES.items():
            left, top = (WORLD[0] - w) // 2, (WORLD[1] - h) // 2
            image = world.crop((left, top, left + w, top + h))
            for side, x in enumerate((lambda at: at, lambda at: w - at)):
                rooted(image, corals[(turn + side * 2) % 4], x(70), h - 226, 470, flip=side)
                rooted(image, tubes[side], x(215), h - 183, 240, flip=side)
                rooted(image, corals[(turn + side * 2 + 1) % 4], x(50), h - 139, 300)
                put(image, shell, x(170), h - 185, 110, 15)
                put(image, star, x(270), h - 172, 80, 30 * side)
            put(image, life(guest), w - 140, h - 720, 190, 8)
            save_scene(image, f"{mode}/{name}")


# --- popups, loading, paytable ------------------------------------------------------------------------------------


def wave():
    """A breaker that rolls to the right."""
    outline = curve((20, 470), (200, 440), (330, 190)) + curve((330, 190), (450, 10), (610, 90))
    outline += curve((610, 90), (700, 160), (620, 250)) + curve((620, 250), (600, 160), (520, 200))
    outline += curve((520, 200), (430, 340), (700, 470))
    image = metal.to_image(cast(polygon(outline, (740, 520), 5), LAGOON, 50, rim=8, rim_ramp=NACRE), 2)
    foam = pearl(ICE)
    for i, (x, y) in enumerate(outline[25:70:3]):
        put(image, foam, x / 2, y / 2 + 4, 30 + 12 * math.sin(i * 2.1) ** 2)
    return image


def popups():
    """The crests that stand on them, each with its title, and the pictures of the three choices."""
    roamers, pearls = Image.new("RGBA", (420, 300)), Image.new("RGBA", (420, 300))
    for image, parts in (
        (roamers, [shaded(life(name)) for name in ("anchor", "octopus", "dolphin")]),
        (pearls, [pearl(GEMS[name]).resize((200, 200)) for name in PEARLS[::-1]]),
    ):
        for part, place in zip(parts, ((95, 190, 0.7), (325, 190, 0.7), (210, 150, 1))):
            put(image, part, place[0], place[1], part.width * place[2])
    breaker = wave()
    for name, title, middle, ramp in (
        ("Choice", "CHOOSE YOUR BONUS", shaded(life("compass")), GOLD),
        ("Sticky", "STICKY WILDS", shaded(life("mermaid")), GEMS["rose"]),
        ("Roaming", "ROAMING WILDS", roamers, GEMS["emerald"]),
        ("Pearls", "PEARL DIVE", pearls, GEMS["amber"]),
    ):
        emblem = put(put(Image.new("RGBA", (420, 380)), scallop(ramp, rim=9), 210, 190, 420), middle, 210, 190, middle.width * 0.94)
        if name != "Choice":
            metal.save(emblem, f"{OUT}/Choices/{name}")
        crest = Image.new("RGBA", (860, 410))
        put(put(put(crest, breaker, 665, 235), breaker, 195, 235, flip=True), emblem, 430, 180)
        metal.save(put(crest, word(title, min(850, 60 * len(title))), 430, 350), f"{OUT}/Crests/{name}")


def loading():
    image = load(f"{OUT}/main/Background")
    put(image, load(f"{OUT}/Choices/Sticky"), 960, 302, 380)
    put(put(image, life("dolphin"), 470, 380, 300, flip=True), life("octopus"), 1460, 400, 270, -10)
    put(image, load(f"{OUT}/Logo"), 960, 610, 940)
    save_scene(image, "Sprites/Loading/Tidewhisper_loading_bg")


class Pages(paytable.Pages):
    def __init__(self, definition):
        super().__init__(definition)
        self.modes = {name: mode["game_definition"] for name, mode in definition["game_modes"].items()}

    def bonus_page(self):
        yield text("CHOOSE YOUR BONUS", 960, 90, 1400, 100, "title", 80)
        sticky, roaming, _ = (choice["bonus_prize"] for choice in self.scatters[0]["bonus_prize"]["choices"])
        for x, name, title, rules in (
            (340, "Sticky", "STICKY WILDS", f"{sticky['rounds']} free spins.\nEvery mermaid that lands\nstays until the last one."),
            (960, "Roaming", "ROAMING WILDS", f"{roaming['rounds']} free spins, all wins x{roaming['multiplier']}.\n"
             "Dolphin, anchor and octopus\nare wild, and move each spin."),
            (1580, "Pearls", "PEARL DIVE", "Open shells until three pearls\nmatch. The highest trident\nmultiplies their prize."),
        ):  # fmt: skip
            yield self.card(x, 590, 600, 840)
            yield picture(f"{self.name}/Choices/{name}", x, 390, 380)
            yield text(title, x, 610, 520, 70, "amount", 52)
            yield text(rules, x, 750, 540, 180, size=32)
        for i, name in enumerate(PEARLS):
            yield picture(f"{self.name}/Pearls/{name}", 1430 + i * 150, 875, 80)
            pays = self.modes["pickem_mode3"]["set_prize_table"][name]["coin_pay"]
            yield text(f"{pays} x bet", 1430 + i * 150, 930, 150, 40, size=28)
        yield self.symbol("W", 340, 895, 150)
        for i, id in enumerate(self.modes["freespin_mode2"]["math"]["roaming_wilds"]["symbols"]):
            yield self.symbol(id, 800 + i * 160, 895, 150)

    def feature_page(self):
        yield text("WILD AND BONUS", 960, 90, 1400, 100, "title", 80)
        for x, id in ((500, "W"), (1420, "F")):
            yield self.card(x, 590, 860, 840)
            yield self.symbol(id, x, 400, 460)
        yield text("Lands on reels 2, 3 and 4,\nand substitutes for every symbol\nexcept the compass.", 500, 750, 760, 220, size=42)
        for i, prize in enumerate(sorted(self.scatters, key=lambda p: -p["number"])):
            yield text(str(prize["number"]), 1220, 630 + i * 80, 80, 80, "heading", 56)
            yield text(f"{prize['pays']} x BET", 1480, 630 + i * 80, 400, 80, "amount", 52)
        yield text("anywhere, plus a bonus of your choice.", 1420, 890, 780, 70, size=38)

    def unit(self):
        return f"divided by {self.modes['main']['math']['bet_units']}, and paid for each way"

    def ways_page(self):
        yield text(f"{math.prod(self.reels)} WAYS", 960, 90, 800, 100, "title", 80)
        hits = [(0,), (1, 3), (0, 2), (2,), ()]
        for reel, height in enumerate(self.reels):
            for row in range(height):
                place = 960 + (reel - 2) * 196, 510 + (row - (height - 1) / 2) * 138
                yield self.cell(*place, 190, 132)
                if row in hits[reel]:
                    yield self.symbol("K", *place, 186)
        yield text("1 x 2 x 2 x 1 = 4 WAYS", 960, 905, 1200, 70, "amount", 52)
        yield text("Matching symbols pay anywhere on adjacent reels, from the left. All ways are added together.", 960, 990, 1800, 60)

    def all(self):
        for objects in (self.bonus_page(), self.feature_page(), self.prize_page(), self.ways_page()):
            yield list(objects)


def pages():
    paytable.publish(Pages(paytable.definition_of("Tidewhisper")))


if __name__ == "__main__":
    for part in sys.argv[1:] or ["symbols", "frame", "seas", "popups", "loading", "pages"]:
        globals()[part]()
