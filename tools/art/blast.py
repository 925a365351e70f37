#!/usr/bin/python3
"""The blast event: rocks with crystals in them, the caves that they lie in, its name and its offer.

Usage: blast.py [PART...], a part being one of rocks, caves, details. Caves and details use what rocks has made.
"""
import sys

import numpy as np
from PIL import Image, ImageDraw, ImageFilter

from scene import Scene, load, metal, put, symbol, wide

import chaser
import crm
import models

STONE = [(0, "#160c24"), (0.25, "#46304e"), (0.5, "#8a6a70"), (0.75, "#d0a890"), (1, "#fff0d8")]
AQUA = [(0, "#00202c"), (0.25, "#026070"), (0.5, "#08bcc0"), (0.7, "#58f4dc"), (0.88, "#ccfff0"), (1, "#ffffff")]
VEINS = [AQUA, metal.GEMS["amethyst"], metal.GEMS["amber"]]
CAVES = [  # the dark, the far light, and the crystals
    ("#03141f", "#0a7f8c", AQUA),
    ("#12052c", "#6a24b4", metal.GEMS["amethyst"]),
    ("#041034", "#1c62d0", metal.GEMS["sapphire"]),
    ("#24040c", "#c0341c", metal.GEMS["ruby"]),
    ("#201002", "#c4800e", metal.GEMS["amber"]),
]


def keep(image, name):
    metal.save(image, f"blast/pictures/blast/{name}")


def own(name):
    return load(f"blast/pictures/blast/{name}")


def unit(vectors):
    return vectors / np.linalg.norm(vectors, axis=-1, keepdims=True)


def boulder(seed, half=(0.92, 0.72, 0.8), at=(0, -0.14, 0), faces=34):
    """An egg with planes cut off it."""
    random = np.random.default_rng(seed)
    i = np.arange(faces) + 0.5
    up = 1 - 2 * i / faces
    around = np.sqrt(1 - up**2)
    sides = unit(np.stack([np.cos(i * 2.4) * around, up, np.sin(i * 2.4) * around], -1) + random.normal(0, 0.2, (faces, 3)))
    reach = np.linalg.norm(sides * half, axis=-1) * random.uniform(0.86, 1, faces)

    def body(p):
        beyond = (p - at) @ sides.T - reach
        most = beyond.max(-1)
        return most + np.log(np.exp((beyond - most[..., None]) * 70).sum(-1)) / 70

    return body


def crystal(foot, towards, length, width):
    """Six sides and a point."""
    axis = unit(np.array(towards, float))
    across = unit(np.cross(axis, [0.3, 0.1, 1]))
    angles = np.arange(6) * np.pi / 3
    sides = np.outer(np.cos(angles), across) + np.outer(np.sin(angles), np.cross(axis, across))
    planes = np.concatenate([sides, sides * 0.8 + axis * 0.6, [-axis]])
    reach = np.array([width] * 6 + [length * 0.6] * 6 + [0])
    return lambda p: ((p - foot) @ planes.T - reach).max(-1)


def weathered(at, normal, mirror, lit, air):
    grain = np.sin(at @ [31, 47, 13] + 3 * np.sin(at @ [17, -9, 23])) * np.sin(at @ [-41, 19, 37])
    strata = np.abs(np.sin(at @ [1.4, 5.2, 0.6] + 0.8 * np.sin(at @ [5, 1, 4])))
    light = 0.3 + 0.46 * lit + 0.14 * normal[:, 1] + 0.018 * grain - 0.13 * np.exp(-((strata / 0.06) ** 2))
    rim = np.clip(normal @ [0.85, -0.2, -0.2], 0, 1)[:, None] * metal.rgb("#1a5a70") * 0.7
    return metal.colors(STONE, np.clip(light * (0.45 + 0.55 * air), 0, 1)) + rim


def glassy(ramp):
    def finish(at, normal, mirror, lit, air):
        inner = 0.07 * np.sin(at @ [9, 6, 4] + normal[:, 0] * 9)
        return metal.colors(ramp, np.clip(0.47 + 0.3 * lit + 0.16 * normal[:, 1] - 0.14 * normal[:, 0] + inner, 0, 1))

    return finish


def modelled(bodies, size, line=5):
    models.SIZE = size
    canvas, _ = models.render(bodies, turn=0, tilt=14, zoom=0.2)
    return models.finished(canvas, line)


def rocks():
    growths = [
        [((0.3, 0.1, 0.3), (0.4, 1, 0.3), 0.95, 0.17), ((0.4, 0, 0.3), (1, 0.7, 0.4), 0.72, 0.13), ((0.1, 0.1, 0.4), (-0.3, 1, 0.6), 0.68, 0.11)],
        [((-0.3, 0.1, 0.3), (-0.45, 1, 0.3), 0.95, 0.18), ((-0.1, 0.1, 0.35), (0.25, 1, 0.5), 0.72, 0.12), ((0.3, -0.4, 0.4), (0.8, 0.6, 0.7), 0.66, 0.12)],
        [((0, 0.1, 0.2), (0.05, 1, 0.2), 0.92, 0.16), ((-0.15, 0, 0.3), (-0.7, 1, 0.4), 0.8, 0.13), ((0.15, 0, 0.3), (0.7, 1, 0.4), 0.84, 0.13)],
    ]
    for i, (ramp, growth) in enumerate(zip(VEINS, growths)):
        bodies = [(boulder(i + 4), weathered)] + [(crystal(*grown), glassy(ramp)) for grown in growth]
        keep(modelled(bodies, 300), f"rock-{i + 1}")
        keep(modelled([(boulder(i + 20, (0.9, 0.6, 0.7), (0, 0, 0), 12), weathered)], 64, 3), f"chip-{i + 1}")


def cluster(ramp):
    spikes = [(0, 0.05, 2.0, 0.24), (-0.25, -0.45, 1.55, 0.2), (0.25, 0.5, 1.45, 0.19), (-0.4, -1.0, 0.95, 0.15), (0.4, 1.1, 0.85, 0.14), (0.05, 0.15, 0.9, 0.17)]
    bodies = [(crystal((x, -1.05, 0.1 * i), (lean, 1, 0.08 * i), length, width), glassy(ramp)) for i, (x, lean, length, width) in enumerate(spikes)]
    return modelled(bodies, 380, 2)


def hazed(image, color, amount):
    far = Image.blend(image.convert("RGB"), Image.new("RGB", image.size, color), amount)
    far.putalpha(image.getchannel("A"))
    return far.filter(ImageFilter.GaussianBlur(amount * 2))


def cave(number, dark, light, ramp):
    """Arches of rock, one behind the other, that lead to a light."""
    s = Scene((1600, 900), [dark, light, dark], number)
    s.glow(0, 0.46, 0.42, light, 0.2)
    for depth, reach in enumerate((0.44, 0.6, 0.77, 0.95)):
        teeth = np.abs((s.x * (11 - 2 * depth) + 2.5 * s.line(7)) % 1 - 0.5) * 2
        drip = teeth**3 * s.line(13) * np.clip(0.52 - s.y, 0, 0.3) * 1.3
        wall = np.hypot(s.x, (np.abs(s.y - 0.52) + drip) * 1.62) + (s.noise(14, 9) - 0.5) * 0.13 - reach
        relief = np.round(s.noise(12, 9, 3) * 11) / 11
        near = 0.42 + depth * 0.18
        stone = (metal.rgb(light) * (1 - near) + metal.rgb(dark) * near) * (0.62 + 0.8 * relief)[..., None]
        s.cover(wall * 700, stone + np.exp(-np.abs(wall) / 0.018)[..., None] * metal.rgb(light) * 0.42)
    shine = ramp[3][1]
    for x in (-0.8, 0.8):
        s.glow(x, 0.86, 0.26, shine, 0.3)
    s.specks(110, shine, (0.8, 2.4))
    picture, crystals = s.picture(0.35), cluster(ramp)
    for x, y, width, turn, haze in ((-470, -330, 190, 8, 0.6), (450, -340, 170, -10, 0.6), (-720, 330, 250, -140, 0.35), (735, 300, 230, 135, 0.35),
                                    (-745, -290, 380, -14, 0), (750, -300, 380, 16, 0), (-570, -410, 190, -20, 0.1), (580, -415, 180, 24, 0.1)):
        put(picture, hazed(wide(crystals, width), dark, haze), x, y, turn)
    return picture.convert("RGB")


def caves():
    for i, look in enumerate(CAVES):
        keep(cave(i + 1, *look), f"cave-{i + 1}")


def composed(size, *things):
    whole = Image.new("RGBA", size)
    for image, width, x, y, *turn in things:
        put(whole, wide(image, width), x, y, *turn)
    return whole


def crater():
    """What a rock lies in, and what is left of it."""
    y, x = np.mgrid[-1:1:110j, -1:1:240j]
    canvas = np.zeros((110, 240, 4))
    metal.over(canvas, metal.rgb("#05020f"), np.clip((1 - np.hypot(x, y)) * 2.6, 0, 0.7))
    chips = [(own(f"chip-{i % 3 + 1}"), *at) for i, at in enumerate(((34, -78, 4), (26, 80, 8), (44, 52, -16), (24, -40, -22), (20, 4, -28)))]
    return composed((240, 110), (metal.to_image(canvas, 1), 240, 0, 0), *chips)


def window():
    """The first cave, dim enough to write on."""
    picture = hazed(own("cave-1").resize((1212, 668), Image.LANCZOS), "#032230", 0.62)
    shape = Image.new("L", (2424, 1336))
    ImageDraw.Draw(shape).rounded_rectangle((0, 0, 2423, 1335), 72, fill=255)
    picture.putalpha(shape.resize(picture.size, Image.LANCZOS))
    return picture


def spark():
    y, x = np.mgrid[-1:1:160j, -1:1:160j]
    far, canvas = np.hypot(x, y), np.zeros((160, 160, 4))
    metal.over(canvas, metal.colors(AQUA, np.clip(0.95 - far * 0.7, 0, 1)), np.clip((1 - far) * 2.2, 0, 1) ** 2)
    return composed((160, 160), (metal.to_image(canvas, 1), 160, 0, 0), (symbol("bolt"), 124, 0, 0))


def details():
    bomb, gem = symbol("bomb"), symbol("ruby")
    keep(crater(), "crater")
    keep(metal.lettering("GEM BLAST", AQUA, 760, "#0ad0e0", "#04203a"), "title")
    keep(metal.lettering("GEM FOUND!", metal.GOLD, 900, "#0ad0e0", "#04203a"), "found")
    keep(metal.lettering("GRAND PRIZE!", metal.GOLD, 1000, "#ff2c6a"), "grand")
    keep(chaser.dial(AQUA, 0.84), "dial")
    keep(window(), "window")
    keep(spark(), "spark")
    keep(composed((200, 200), (gem, 120, 38, -34, -14), (bomb, 176, -12, 12)), "icon")
    keep(composed((460, 400), (own("rock-2"), 230, -120, 10), (own("rock-3"), 220, 125, 0), (gem, 190, 0, 95, 8),
                  (own("rock-1"), 260, 45, -80), (bomb, 200, -115, -100, 14)), "heap")
    things = [("coins/5", 380, -520, -295), ("ruby", 170, -400, -340, 14), ("bomb", 260, 540, -270, -10), ("ruby", 130, 420, -345, -12)]
    crm.keep(crm.board("teal", 0, things, ("BLAST PACK", 820, 0, 325)), "blast")


if __name__ == "__main__":
    for part in sys.argv[1:] or ["rocks", "caves", "details"]:
        {"rocks": rocks, "caves": caves, "details": details}[part]()
