#!/usr/bin/python3
"""The Wheel of Tavrens: a sunrise over the sea, the week's wedges and boxes, and the month's gifts.

Usage: wot.py [PART...], a part being one of scene, wheel, boxes, gifts. The gifts' pictures are the server's.
"""
import math
import sys

import numpy as np
from PIL import Image, ImageDraw, ImageEnhance, ImageFilter

from scene import Scene, load, metal, put, rgb, symbol, wide

import models

WEB = metal.CONTENT.parent / "server/data/web/wot"
GEMS = metal.GEMS
TEAL = [(0, "#00161e"), (0.25, "#034654"), (0.5, "#08929c"), (0.7, "#2cd8cc"), (0.88, "#b4fff0"), (1, "#ffffff")]
DEEP = [(0, "#020c1c"), (0.3, "#06284a"), (0.55, "#0a4a72"), (0.8, "#1a7a9c"), (1, "#9ae4f0")]
SLATE = [(0, "#060a16"), (0.3, "#141e34"), (0.55, "#24344e"), (0.8, "#3e546e"), (1, "#90a4bc")]
WEEK = [GEMS["sapphire"], GEMS["rose"], GEMS["emerald"], GEMS["amber"], GEMS["amethyst"], TEAL, GEMS["ruby"]]
GIFTS = {7: (TEAL, metal.GOLD), 15: (GEMS["rose"], metal.GOLD), 22: (GEMS["amethyst"], metal.GOLD),
         30: (metal.GOLD, GEMS["ruby"])}
RADIUS, HALF = 440, math.pi / 7  # of a wedge


def keep(image, name):
    metal.save(image, f"wot/pictures/wot/{name}")


def coins(size):
    return load(f"kit/pictures/coins/{size}")


def faded(image):
    gray = ImageEnhance.Brightness(ImageEnhance.Color(image.convert("RGB")).enhance(0.15)).enhance(0.6)
    gray.putalpha(image.getchannel("A"))
    return gray


def scene():
    s = Scene((1920, 1080), ["#03142e", "#063c5c", "#0a7482", "#b8587a", "#ff9a3c", "#062c48"], 12)
    x, y, shore = -0.5, 0.62, 0.8
    beams = np.clip(np.sin(np.arctan2(s.x - x, y - s.y) * 18) * 2.5, 0, 1)
    s.add(beams * np.exp(-np.hypot(s.x - x, s.y - y) * 1.5) * 0.3, "#ffd98a")
    s.glow(x, y, 0.46, "#ff9a2a", 0.6)
    s.specks(170, "#ffffff", (0.6, 1.5), 0.36)
    clouds = np.clip(s.noise(5, 14) * 3.4 - 1.75, 0, 1) * np.exp(-(((s.y - 0.58) / 0.17) ** 2))
    s.cover(clouds * 0.6, "#ffc2a0")
    s.ridge(shore - 0.02 - 0.2 * s.line(5) * np.clip(s.x + 0.3, 0, 1), "#123a5c", "#ff9a5a")
    sea = metal.colors([(0, "#1a8a96"), (0.3, "#07506c"), (1, "#021630")], np.clip((s.y - shore) / 0.2, 0, 1))
    waves = np.clip(s.noise(22, 170, 2) * 4 - 1.9, 0, 1)
    sea += (waves * (0.12 + np.exp(-(((s.x - x) / 0.36) ** 2))))[..., None] * rgb("#ffb85a")
    s.cover((s.y - shore) * 1080, sea)
    s.picture().convert("RGB").save(metal.CONTENT / "wot/pictures/wot/background.jpg", quality=86)
    keep(metal.lettering("WHEEL OF|TAVRENS", metal.GOLD, 520, "#2cf0d8", "#04283c"), "title")
    keep(metal.lettering("JACKPOT", metal.GOLD, 900, "#ff2c4a", "#4a0214"), "jackpot")


def wedge(ramp):
    """Its tip is in the middle of the lower edge."""
    width = 392
    y, x = np.mgrid[RADIUS : 0 : RADIUS * 2j, -width / 2 : width / 2 : width * 2j]
    r, turn = np.hypot(x, y), np.arctan2(x, y)
    side = r * np.sin(HALF - np.abs(turn))
    inside = np.minimum(side, RADIUS - r)
    light = 0.26 + 0.42 * (r / RADIUS) ** 1.2 + 0.035 * np.sign(np.cos(turn * 35)) - 0.2 * np.exp(-inside / 20)
    canvas = np.zeros((*r.shape, 4))
    metal.over(canvas, rgb("#4a1a00"), inside * 2 + 1)
    metal.over(canvas, metal.colors(metal.GOLD, 0.9 - 0.045 * inside + 0.1 * np.sin(r / 40)), (inside - 0.8) * 2)
    metal.over(canvas, metal.colors(ramp, light), (inside - 7) * 2)
    return metal.to_image(canvas, 2)


def sun(size=1200):
    """The wheel's rim, with a crown of rays and a ring of lamps."""
    y, x = np.mgrid[-1 : 1 : size * 1j, -1 : 1 : size * 1j]
    r, turn = np.hypot(x, y), np.arctan2(x, -y) / (2 * np.pi)
    ray = np.abs(turn * 28 % 1 - 0.5) * 2
    long = np.abs(turn * 14 % 1 - 0.5) > 0.25
    canvas = metal.enamel((r > 0.8) & (r < 0.82 + np.where(long, 0.145, 0.095) * ray), GEMS["amber"], 16, 4, line_color="#4a1400")
    rim = metal.enamel((r > 0.725) & (r < 0.835), metal.GOLD, 26, 4, line_color="#4a1400", tall=-y * 0.5)
    canvas = rim + canvas * (1 - rim[..., 3:])
    lamp = np.hypot((turn * 28 + 0.5) % 1 - 0.5, (r - 0.78) * 28 / (2 * np.pi * 0.78)) * 2 * np.pi * 0.78 / 28 * size / 2
    metal.over(canvas, rgb("#6a2800"), 16 - lamp)
    metal.over(canvas, metal.colors(TEAL, 1.06 - lamp / 24), 13 - lamp)
    return metal.to_image(canvas, 1)


def wheel():
    for day, ramp in enumerate(WEEK, 1):
        keep(wedge(ramp), f"wedge-{day}")
    golden = wedge([(0, "#3a0010"), (0.3, "#c81424"), (0.5, "#ff8a10"), (0.7, "#ffe05a"), (1, "#ffffff")])
    put(golden, metal.word("JACKPOT", 290, line_color="#5a0214", arc=50), 0, 142)
    put(golden, wide(symbol("crown"), 170), 0, 30)
    keep(golden, "wedge-jackpot")
    light = Image.new("RGBA", (472, RADIUS + 80), (255, 255, 255, 0))
    shape = Image.new("L", light.size)
    shape.paste(wedge(TEAL).getchannel("A"), (40, 40))
    soft = np.array(shape.filter(ImageFilter.GaussianBlur(13))) / 255
    light.putalpha(Image.fromarray((np.clip(4.4 * soft * (1 - soft) + 0.12 * soft, 0, 1) * 255).astype(np.uint8)))
    keep(light, "wedge-light")

    empty = Image.new("RGBA", (RADIUS * 2, RADIUS * 2))
    mark = metal.word("?", 96, metal.PLATINUM, line_color="#03142a")
    for day in range(7):
        slot = wedge([(0, "#041c3c"), (0.3, "#06386a"), (0.7, "#12a8c0" if day % 2 else "#1070b4"), (1, "#9ae4f0")])
        put(slot, mark, 0, 90)
        layer = Image.new("RGBA", empty.size)
        put(layer, slot, 0, RADIUS / 2)
        empty.alpha_composite(layer.rotate(day * 360 / 7, Image.BICUBIC))
    keep(wide(empty, 680), "empty")
    rim = sun()
    keep(wide(rim, 1100), "sun")
    full = Image.new("RGBA", rim.size)
    for day, ramp in enumerate(WEEK):
        put(full, wedge(ramp), *(RADIUS / 2 * f(day * 2 * HALF) for f in (math.sin, math.cos)), -day * 360 / 7)
    full.alpha_composite(rim)
    put(full, wide(coins(1), 380), 0, 0)
    keep(wide(full, 280), "full")

    y, x = np.mgrid[-1 : 1 : 480j, -1 : 1 : 480j]
    hub = metal.to_image(metal.enamel(np.hypot(x, y) < 0.76, DEEP, 50, 6, 26, line_color="#3a1400"), 2)
    put(hub, wide(symbol("lock"), 112), 0, 26)
    put(hub, metal.word("DAY 7", 128), 0, -46)
    keep(hub, "hub-locked")


def plate(width, height, ramp, trim, band=None, glow=0.5):
    """A card in a metal frame: rays in its middle, and a band for its heading."""
    mask = Image.new("L", (width * 2, height * 2))
    ImageDraw.Draw(mask).rounded_rectangle((34, 30, width * 2 - 34, height * 2 - 44), 40, fill=255)
    mask = np.array(mask) > 127
    canvas = metal.enamel(mask, ramp, 8, line=3, rim=13, drop=6, line_color="#0a1428", rim_ramp=trim)
    y, x = np.mgrid[0 : height * 2, -width : width]
    r = np.hypot(x, y - height) / min(width, height)
    light = 0.27 + glow * np.exp(-r * r * 1.1) * (0.86 + 0.14 * np.clip(np.sin(np.arctan2(x, y - height) * 14) * 4, -1, 1))
    face = metal.colors(ramp, light - 0.12 * np.exp(-metal.depth(mask, 30) / 9))
    if band:
        face = np.where((y < 126)[..., None], metal.colors(band, 0.66 - y / 126 * 0.34), face)
        face = np.where(((y >= 126) & (y < 132))[..., None], metal.colors(trim, np.full(y.shape, 0.7)), face)
    metal.over(canvas, face, mask.astype(float))
    return metal.to_image(canvas, 2)


def boxes():
    heaps = [(coins(1), 116), (coins(2), 168), (coins(3), 172), (coins(3), 190), (coins(4), 156), (coins(5), 150)]
    looks = {"default": (DEEP, metal.PLATINUM), "active": (GEMS["amber"], metal.GOLD), "collected": (SLATE, SLATE)}
    for day in range(1, 8):
        for look, (ramp, trim) in looks.items():
            size = (290, 566) if day == 7 else (264, 284)
            box = plate(*size, ramp, trim, SLATE if look == "collected" else WEEK[day - 1], 0.55)
            picture = wide(load("kit/pictures/chest/gold-open"), 226) if day == 7 else wide(*heaps[day - 1])
            put(box, faded(picture) if look == "collected" else picture, 0, 96 if day == 7 else 10)
            keep(box, f"day-{day}-{look}")
    for name, ramp in {"coins": GEMS["sapphire"], "multiplier": GEMS["amethyst"], "jackpot": GEMS["ruby"]}.items():
        keep(plate(350, 420, ramp, metal.GOLD), f"card-{name}")
    keep(plate(264, 284, DEEP, metal.GOLD, glow=0), "panel")
    keep(plate(440, 150, GEMS["ruby"], metal.GOLD, glow=0.2), "jackpot-plate")
    y, x = np.mgrid[-19:19:76j, -390:390:1560j]
    fill = np.zeros((*y.shape, 4))
    light = 0.62 - y / 19 * 0.2 + 0.05 * np.sign(np.sin((x + y) / 26 * np.pi))
    metal.over(fill, metal.colors(metal.GOLD, light), (19 - np.hypot(np.maximum(np.abs(x) - 371, 0), y)) * 2)
    keep(metal.to_image(fill, 2), "fill")


def present(paper, ribbon, is_open):
    """The bodies of a box with its lid and bow. Open, the lid leans back behind it."""
    def lid_space(p):
        return models.turned(p - [0, 0.1, -0.1], (0.3, -0.85), 72) if is_open else p

    def base(p):
        return np.maximum(models.box(p, (0, -0.35, 0), (0.78, 0.65, 0.78), 0.06), -models.box(p, (0, 0.3, 0), (0.7, 0.5, 0.7)))

    def lid(p):
        return models.box(lid_space(p), (0, 0.4, 0), (0.87, 0.17, 0.87), 0.07)

    def across(p):
        return np.minimum(np.abs(p[..., 0]), np.abs(p[..., 2])) - 0.17

    def bands(p):
        q = lid_space(p)
        loop = np.stack([np.abs(q[..., 0]) - 0.4, q[..., 1] - 0.8, q[..., 2]], -1)
        u, v = loop[..., 0] * 0.92 + loop[..., 1] * 0.4, loop[..., 1] * 0.92 - loop[..., 0] * 0.4
        bow = np.hypot(np.hypot(u * 0.68, v) - 0.21, np.maximum(np.abs(loop[..., 2]) - 0.14, 0)) - 0.06
        knot = np.linalg.norm(q - [0, 0.68, 0], axis=-1) - 0.2
        return np.min([np.maximum(base(p) - 0.02, across(p)), np.maximum(lid(p) - 0.02, across(q)), bow, knot], 0)

    return [(lambda p: np.minimum(base(p), lid(p)), models.lacquer(paper, False)), (bands, models.polished(ribbon))]


def gifts():
    models.SIZE = 480
    WEB.mkdir(parents=True, exist_ok=True)
    for day, (paper, ribbon) in GIFTS.items():
        closed, _ = models.render(present(paper, ribbon, False), zoom=1.1)
        closed = models.grounded(models.finished(closed))
        canvas, places = models.render(present(paper, ribbon, True), zoom=0.84, down=-0.3)
        opened = models.finished(canvas)
        mouth = np.linalg.norm(np.nan_to_num(places, nan=9) - [0, 0.3, 0.74], axis=-1)
        row, _ = np.array(np.unravel_index(mouth.argmin(), mouth.shape)) / models.FINE
        heap = wide(coins(4), 236)
        put(opened, heap, 0, 240 - row + heap.height / 2 - 4)
        looks = {"default": wide(closed, 92), "active": wide(closed, 118), "collected": faded(wide(closed, 84)),
                 "received": wide(closed, 400), "opened": wide(models.grounded(opened), 440)}
        for look, picture in looks.items():
            picture.save(WEB / f"gift-{day}-{look}.webp", quality=88)
        if day == 7:  # stands in for a picture that has not come
            keep(wide(closed, 300), "gift")


if __name__ == "__main__":
    for part in sys.argv[1:] or ["scene", "wheel", "boxes", "gifts"]:
        globals()[part]()
