#!/usr/bin/python3
"""Paints Starfall Dice: its table, its fields and chips, the dice as they tumble and come to rest, and its tiles.

Usage: providers.py [PART...], a part being one of tiles, table, fields, chips, dice.
"""
import math
import shutil
import sys

import numpy as np
from PIL import Image, ImageDraw

from scene import Scene, clouds, load, metal, put, rgb, wide

PAGE = metal.CONTENT.parent / "server/data/web/tables"
UNIT = 12  # pixels of a table that is 152 x 93 units
LACQUER = [(0, "#120226"), (0.3, "#34086a"), (0.55, "#6a1cc0"), (0.78, "#b06aff"), (1, "#ffffff")]


def save(image, name, quality=88):
    image.save(PAGE / f"{name}.webp", quality=quality, method=6, alpha_quality=92)


# --- the table ----------------------------------------------------------------------------------------------------


def rounded(x, y, width, height, radius):
    """Distance into a rounded rectangle around 0, 0; negative outside."""
    u, v = np.abs(x) - width / 2 + radius, np.abs(y) - height / 2 + radius
    return radius - np.hypot(np.maximum(u, 0), np.maximum(v, 0)) - np.minimum(np.maximum(u, v), 0)


def moulding(canvas, inside, start, end, ramp, tall, lean=1.0):
    """A rounded bar along a shape, from one distance inside it to another."""
    middle, half = (start + end) / 2, (end - start) / 2
    slope = np.clip((inside - middle) / half, -1, 1)
    down, right = np.gradient(inside)
    steep = slope * lean
    nz = 1 / np.sqrt(1 + steep**2)
    nx, ny = steep * right * nz, -steep * down * nz  # outwards on the outer side, inwards on the inner one
    light = metal.studio(np.clip(2 * nz * ny * 0.95 + 0.22 * tall + 0.14 + nx * 0.12, -1, 1))
    shine = np.clip(nx * -0.4 + ny * 0.72 + nz * 0.57, 0, 1) ** 30
    metal.over(canvas, metal.colors(ramp, np.clip(light * 0.9 + shine * 0.5, 0, 1)), np.minimum(inside - start, end - inside) + 0.5)


def table():
    width, height, random = 152 * UNIT, 93 * UNIT, np.random.default_rng(7)
    y, x = np.mgrid[0.5:height, 0.5:width]
    x, y = x - width / 2, y - height / 2
    tall = -y / height * 2
    top = rounded(x, y + 1.2 * UNIT, width - 3 * UNIT, height - 5 * UNIT, 15 * UNIT)
    canvas = np.zeros((height, width, 4))

    # its thickness, and the shadow below it, which ends before the picture does
    foot = rounded(x, y - 0.9 * UNIT, width - 3 * UNIT, height - 5 * UNIT, 15 * UNIT)
    metal.over(canvas, rgb("#05010f"), metal.blur(np.clip(foot, 0, 1), 6) * 0.8)
    metal.over(canvas, metal.colors(metal.GOLD, np.clip(0.5 - foot / UNIT * 0.2, 0.1, 1)), foot)

    # felt in the light of a lamp, with the house's stars woven into it
    fibre = clouds(random, (width, height), (420, 260), 3) + 0.5 * clouds(random, (width, height), (900, 90), 2)
    lamp = np.exp(-((x / (62 * UNIT)) ** 2 + ((y + 27 * UNIT) / (40 * UNIT)) ** 2))
    felt = metal.colors(
        [(0, "#011c1c"), (0.3, "#04403a"), (0.6, "#0a7a62"), (0.85, "#1cb48c"), (1, "#7af0c4")],
        0.2 + 0.52 * lamp + (fibre - fibre.mean()) * 0.09,
    )
    cloth = top - 6.2 * UNIT
    thread = np.clip(1.6 - np.abs(cloth - 2.6 * UNIT), 0, 1) + 0.6 * np.clip(1.1 - np.abs(cloth - 3.3 * UNIT), 0, 1)
    thread += woven(width, height) * np.clip((cloth - 4 * UNIT) / UNIT, 0, 1)
    spread = np.arctan2(y + 27 * UNIT, x)
    felt *= (1 + 0.07 * np.clip(np.sin(spread * 18) * 4, -1, 1) * np.exp(-np.hypot(x, y + 27 * UNIT) / (38 * UNIT)))[..., None]
    felt += (np.clip(thread, 0, 1) * (0.3 + 0.6 * lamp) * 0.62)[..., None] * (rgb("#ffd25a") - felt)
    shade = np.clip(1 - np.clip(cloth + 2.2 * UNIT * np.clip(-tall, -0.2, 1), 0, None) / (3.4 * UNIT), 0, 1) ** 2 * 0.75
    metal.over(canvas, felt * (1 - shade)[..., None], top - 3 * UNIT)

    # the rail
    moulding(canvas, top, 0, 1.3 * UNIT, metal.GOLD, tall)
    moulding(canvas, top, 1.3 * UNIT, 5.1 * UNIT, LACQUER, tall, 0.9)
    moulding(canvas, top, 5.1 * UNIT, 6.2 * UNIT, metal.GOLD, tall)
    for edge in (0, 1.3 * UNIT, 5.1 * UNIT, 6.2 * UNIT):
        metal.over(canvas, rgb("#1c0420"), np.clip(1.8 - np.abs(top - edge), 0, 1) * 0.8)

    # what is let into the felt: the news, the coins, the bet
    for left, up, wide_, high in ((0, -10.2, 74, 8.4), (-49.5, 29, 27, 10), (49.5, 29, 27, 10)):
        hole = rounded(x - left * UNIT, y - up * UNIT, wide_ * UNIT, high * UNIT, 4.2 * UNIT)
        metal.over(canvas, rgb("#011410"), np.clip(hole / (1.4 * UNIT) + 1, 0, 1) ** 2 * 0.6)
        inner = metal.colors([(0, "#04010e"), (0.5, "#140a34"), (1, "#2c1a66")], np.clip((y - up * UNIT) / (high * UNIT) + 0.5, 0, 1))
        metal.over(canvas, inner, hole)
        moulding(canvas, hole, 0, 0.75 * UNIT, metal.GOLD, np.clip(-(y - up * UNIT) / (high * UNIT) * 2, -1, 1))
        metal.over(canvas, rgb("#000000"), np.clip(1 - (hole - 0.75 * UNIT) / (1.6 * UNIT), 0, 1) ** 2 * 0.6 * (hole > 0.75 * UNIT))

    whole = metal.to_image(canvas, 1)
    studs(whole)
    put(whole, wide(metal.lettering("STARFALL|DICE", metal.GOLD, 900, "#2affc8", "#04302a"), 42 * UNIT), -46.5 * UNIT, 26.5 * UNIT)
    save(whole.resize((1432, 876), Image.LANCZOS), "table")  # the page decodes larger ones each time it draws them
    save(Image.open(metal.CONTENT / "kit/pictures/background.jpg").resize((960, 540), Image.LANCZOS), "room", 80)
    for font in ("display.ttf", "display-LICENSE.txt"):
        shutil.copy(metal.CONTENT / "kit/fonts" / font, PAGE)


def woven(width, height):
    """Stars that fall over the felt."""
    image = Image.new("L", (width * 2, height * 2))
    pen = ImageDraw.Draw(image)
    for x, y, size, turn in ((0.83, 0.26, 6, 16), (0.91, 0.45, 2.4, 0), (0.1, 0.46, 2.2, 30), (0.71, 0.2, 2.2, 10)):
        x, y, size = width * 2 * x, height * 2 * y, size * UNIT * 2
        for off, reach in ((-0.5, 3), (0, 4.4), (0.5, 3)):  # what it draws behind it
            for t in np.linspace(0, 1, 160):
                px, py = x + size * (0.7 + t * reach * 0.9 + off * 0.5), y - size * (0.5 + t * reach * 0.52 - off * 0.9)
                r = size * 0.07 * (1 - t)
                pen.ellipse((px - r, py - r, px + r, py + r), fill=int(200 * (1 - t)))
        for grow, fill in ((1, 230), (0.8, 60), (0.62, 230)):
            corners = [(x + q * grow * size * math.sin(a), y - q * grow * size * math.cos(a)) for i in range(10) for q, a in [(0.5 if i % 2 else 1, math.radians(turn + i * 36))]]
            pen.polygon(corners, fill=fill)
    return np.asarray(image.resize((width, height), Image.LANCZOS)) / 255


def studs(whole):
    """Lamps along the middle of the rail, and what they shine like when somebody wins."""
    ball = 3.4 * UNIT
    y, x = np.mgrid[-1.5:1.5:64j, -1.5:1.5:64j]
    r = np.hypot(x, y)
    canvas = np.zeros((64, 64, 4))
    metal.over(canvas, rgb("#ffb01a"), np.exp(-((r / 0.85) ** 2)) * 0.75)
    metal.over(canvas, rgb("#6a2c00"), (0.62 - r) * 22)
    metal.over(canvas, metal.colors(metal.GOLD, np.clip(1.12 - np.hypot(x + 0.12, y + 0.16) * 0.9, 0, 1)), (0.52 - r) * 22)
    lamp = metal.to_image(canvas, 1).resize((int(ball), int(ball)), Image.LANCZOS)
    lit = Image.new("RGBA", whole.size)
    y, x = np.mgrid[-1:1:120j, -1:1:120j]
    glow = Image.new("RGBA", (120, 120), "#fff0a8")
    glow.putalpha(Image.fromarray((np.clip(1.25 - np.hypot(x, y) * 1.25, 0, 1) ** 2.6 * 255).astype(np.uint8)))
    for px, py in along(142.6 * UNIT, 81.6 * UNIT, 11.8 * UNIT, 56):
        put(whole, lamp, px, py + 1.2 * UNIT)
        put(lit, glow, px, py + 1.2 * UNIT)
    save(lit.resize((lit.width // 2, lit.height // 2), Image.LANCZOS), "lamps", 70)


def along(width, height, radius, count):
    """Places at equal steps around a rounded rectangle."""
    ends = ((1, 1, 0), (-1, 1, 90), (-1, -1, 180), (1, -1, 270))
    turns = [(sx, sy, math.radians(a)) for sx, sy, start in ends for a in range(start, start + 91, 3)]
    line = np.array([(sx * (width / 2 - radius) + radius * math.cos(a), sy * (height / 2 - radius) + radius * math.sin(a)) for sx, sy, a in turns])
    line = np.vstack([line, line[:1]])
    way = np.append(0, np.cumsum(np.hypot(*np.diff(line, axis=0).T)))
    at = np.arange(count) / count * way[-1]
    return [(np.interp(step, way, line[:, 0]), np.interp(step, way, line[:, 1])) for step in at]


# --- fields and chips ---------------------------------------------------------------------------------------------


def fields():
    width, height = 42 * UNIT, 25 * UNIT
    y, x = np.mgrid[0.5 : height * 2, 0.5 : width * 2]
    x, y = x - width, y - height
    plaque = rounded(x, y + UNIT, 38.2 * 2 * UNIT, 20 * 2 * UNIT, 5 * 2 * UNIT)
    for name, text, ramp in (("under", "UNDER 7", "sapphire"), ("seven", "LUCKY 7", "ruby"), ("over", "OVER 7", "amethyst")):
        canvas = metal.enamel(plaque > 0, metal.GEMS[ramp], 52, line=6, rim=19, drop=22, line_color="#12021e")
        rays = np.clip(np.sin(np.arctan2(y + 8.8 * UNIT, x) * 14) * 3, -1, 1) * np.clip((plaque - 30) / 60, 0, 1)
        metal.over(canvas, rgb("#ffffff"), np.clip(rays, 0, 1) * np.exp(-np.hypot(x, y + 8.8 * UNIT) / (26 * UNIT)) * 0.26)
        pays = rounded(x, y - 11.4 * UNIT, 50 * UNIT, 13.4 * UNIT, 6.7 * UNIT)
        metal.over(canvas, rgb("#0a0118"), np.clip(pays, 0, 1) * 0.62)
        metal.over(canvas, rgb("#000000"), np.clip(1 - pays / 14, 0, 1) ** 2 * (pays > 0) * 0.5)
        picture = metal.to_image(canvas, 2)
        put(picture, metal.word(text, 35 * UNIT, metal.GOLD, line=14, drop=16, line_color="#1c0420"), 0, 4.2 * UNIT)
        save(picture, name)


def chips():
    """One for each bet, from the lowest to the highest: a disc with an inlaid edge that lies on the felt."""
    size = 13 * UNIT * 3
    y, x = np.mgrid[-1 : 1 : size * 1j, -1 : 1 : size * 1j]
    y = (y + 0.08) / 0.94
    r, a = np.hypot(x, y), np.arctan2(y, x)
    row = Image.new("RGBA", (4 * size // 3, size // 3))
    for number, ramp in enumerate(("emerald", "ruby", "sapphire", "amber")):
        canvas = np.zeros((size, size, 4))
        thick = np.hypot(x, np.maximum(np.abs(y - 0.07) - 0.07, 0)) / 0.86
        metal.over(canvas, rgb("#020a08"), metal.blur(np.clip((1.02 - np.hypot(x, y - 0.2) / 0.86) * 40, 0, 1), 16) * 0.7)
        stripe = (np.abs((a / (2 * math.pi) * 8 + 0.5) % 1 - 0.5) < 0.17).astype(float)
        edge = metal.colors(metal.GEMS[ramp], 0.3 + 0.1 * np.cos(a)) * (1 - stripe[..., None]) + rgb("#c8b8a8") * stripe[..., None] * 0.8
        metal.over(canvas, rgb("#14020c"), (1.035 - thick) * 150)
        metal.over(canvas, edge, (1 - thick) * 150)
        face = r / 0.86
        height = np.where(face > 0.7, np.sin(np.clip((face - 0.7) / 0.3, 0, 1) * math.pi) * 9, 0) - 5 * np.exp(-(((face - 0.7) / 0.02) ** 2))
        nx, ny, nz = metal.normals(metal.blur(height, 2) * 1.6)
        light = metal.studio(np.clip(2 * nz * ny * 0.9 - 0.2 * y + 0.12 - nx * 0.2, -1, 1))
        metal.over(canvas, metal.colors(metal.GEMS[ramp], np.clip(light * 0.86, 0, 1)), (1 - face) * 150)
        metal.over(canvas, metal.colors(metal.SILVER, np.clip(light * 0.6 + 0.42, 0, 1)), stripe * (face > 0.72) * np.clip((1 - face) * 150, 0, 1))
        ring = np.clip((0.035 - np.abs(face - 0.685)) * 90, 0, 1)
        metal.over(canvas, metal.colors(metal.GOLD, np.clip(0.62 - 0.35 * y + 0.2 * np.sin(a * 3), 0, 1)), ring)
        metal.over(canvas, metal.colors(metal.GEMS[ramp], np.clip(0.34 - 0.16 * y, 0, 1)), (0.65 - face) * 150)
        row.paste(metal.to_image(canvas, 3), (number * size // 3, 0))
    save(row, "chips")
    coins = Image.new("RGBA", (12 * 96, 96))  # the kit's, as it turns
    for step in range(12):
        coins.paste(wide(load(f"kit/pictures/coin/{step:02}"), 96), (step * 96, 0))
    save(coins, "coin")


# --- the dice -----------------------------------------------------------------------------------------------------

CELL, REST, TUMBLE = 224, 8, 12  # a picture's side; the steps of coming to rest, and of a whole turn in the air
FACES = {1: (0, 0, 1), 2: (0, -1, 0), 3: (1, 0, 0), 4: (-1, 0, 0), 5: (0, 1, 0), 6: (0, 0, -1)}
PIPS = {1: [(0, 0)], 2: [(-1, -1), (1, 1)], 3: [(-1, -1), (0, 0), (1, 1)], 4: [(-1, -1), (1, 1), (-1, 1), (1, -1)]}
PIPS |= {5: PIPS[4] + [(0, 0)], 6: PIPS[4] + [(-1, 0), (1, 0)]}
PEARL = [(0, "#5a3a10"), (0.35, "#d8b068"), (0.6, "#fff0cc"), (1, "#ffffff")]


def turned(axis, degrees):
    """The matrix of a turn."""
    x, y, z = np.array(axis) / np.linalg.norm(axis)
    c, s = math.cos(math.radians(degrees)), math.sin(math.radians(degrees))
    cross = np.array([[0, -z, y], [z, 0, -x], [-y, x, 0]])
    return np.eye(3) * c + s * cross + (1 - c) * np.outer((x, y, z), (x, y, z))


def die(pose, lift=0.0, shrink=2, radius=0.27):
    """A die seen from above and in front: z points up from the table, y away from the player."""
    n = CELL * shrink
    v, u = np.mgrid[1.86 : -1.86 : n * 1j, -1.86 : 1.86 : n * 1j]
    lean = math.radians(56)
    look, up = np.array([0, math.cos(lean), -math.sin(lean)]), np.array([0, math.sin(lean), math.cos(lean)])
    v = v + 0.1 - lift * up[2]
    seen = np.hypot(u, v) < 1.76
    start = u[seen, None] * np.array([1, 0, 0]) + v[seen, None] * up - 3 * look
    start, ray = start @ pose, look @ pose  # into the die's own space
    far = np.zeros(len(start))
    for _ in range(24):
        q = np.abs(start + far[:, None] * ray) - (1 - radius)
        gap = np.linalg.norm(np.maximum(q, 0), axis=1) + np.minimum(q.max(1), 0) - radius
        far += gap
    seen[seen] = hit = gap < 0.01
    point = start[hit] + far[hit, None] * ray
    normal = np.sign(point) * np.maximum(np.abs(point) - (1 - radius), 1e-6)

    pip, rim = np.zeros((2, len(point)))
    for eyes, axis in FACES.items():
        axis = np.array(axis, float)
        side = np.roll(axis, 1)
        face = np.nonzero(point @ axis > 0.93)[0]
        for a, b in PIPS[eyes]:
            away = point[face] - axis - 0.47 * (a * side + b * np.cross(axis, side))
            away -= (away @ axis)[:, None] * axis
            r, size = np.linalg.norm(away, axis=1), 0.28 if eyes == 1 else 0.205
            pip[face] += np.clip((size - r) * 50, 0, 1)
            rim[face] += np.clip((size * 1.2 - r) * 50, 0, 1)
            normal[face[r < size]] = (axis - away / size * 0.75)[r < size]  # a hollow
    normal /= np.linalg.norm(normal, axis=1, keepdims=True)

    point, normal = point @ pose.T, normal @ pose.T
    facing = -normal @ look
    mirror = look + 2 * facing[:, None] * normal
    lamp = np.array([-0.42, -0.30, 0.86])
    light = 0.27 + 0.30 * np.clip(normal @ lamp, -0.5, 1) + 0.07 * (point @ np.array([-0.5, 0.7, 0.5]))
    gloss = np.clip((mirror @ lamp - 0.86) * 9, 0, 1) * 0.4 + np.clip(1 - facing, 0, 1) ** 3 * 0.2
    canvas, shape = np.zeros((n, n, 4)), np.zeros((n, n), bool)
    shape[seen] = True
    paint = np.zeros((len(point), 4))
    metal.over(paint, metal.colors(metal.GEMS["ruby"], np.clip(light + gloss, 0, 1)), np.ones(len(point)))
    metal.over(paint, metal.colors(metal.GOLD, np.clip(light + 0.16 + gloss, 0, 1)), rim)
    metal.over(paint, metal.colors(PEARL, np.clip(light * 1.5 + 0.02 + gloss, 0, 1)), pip)
    canvas[seen] = paint
    return metal.to_image(metal.outlined(canvas, shape, 2 * shrink, "#2a0010"), shrink)


def pose_of(eyes, yaw):
    """The die lies still and shows so many eyes."""
    axis = np.array(FACES[eyes], float)
    if axis[2]:
        to_top = np.eye(3) if axis[2] > 0 else turned((1, 0, 0), 180)
    else:
        to_top = turned(np.cross(axis, (0, 0, 1)), 90)
    return turned((0, 0, 1), yaw) @ to_top


def dice():
    """A turn in the air; then for each of both dice, six ways to come to rest."""
    made = [die(turned((0.5, 0.8, 0.35), step * 360 / TUMBLE) @ pose_of(3, 20)) for step in range(TUMBLE)]
    for yaw, eyes in ((yaw, eyes) for yaw in (-16, 24) for eyes in FACES):
        for step in range(REST):
            angle = 150 * (1 - (step + 1) / REST) ** 1.6
            lift = abs(math.cos(math.radians(angle))) + abs(math.sin(math.radians(angle))) - 1
            made.append(die(turned((0.2, 1, 0), -angle) @ pose_of(eyes, yaw), lift))
    sheet = Image.new("RGBA", (12 * CELL, math.ceil(len(made) / 12) * CELL))
    for number, picture in enumerate(made):
        sheet.paste(picture, (number % 12 * CELL, number // 12 * CELL))
    save(sheet, "dice", 84)


# --- the lobby ----------------------------------------------------------------------------------------------------


def tile(key, title, letters, sky):
    scene = Scene((260, 260), sky)
    scene.glow(0, 0.36, 0.3, "#ffffff", 0.45)
    scene.specks(40, "#ffffff", (0.5, 1.4))
    picture = scene.picture()
    for eyes, yaw, x, y in ((3, 24, -50, 66), (4, -16, 46, 44)):
        put(picture, wide(die(pose_of(eyes, yaw)), 158), x, y)
    put(picture, wide(metal.lettering(title, letters, 430, "#2affc8", "#04302a"), 220), 0, -58)
    metal.save(picture, f"providers/pictures/{key}")


def tiles():
    tile("oddsworksicons/oddsworks_starfalldice", "STARFALL|DICE", metal.GOLD, ["#04483e", "#14a884", "#04302a"])
    tile("netenticons/netent_starfallnights", "STARFALL|NIGHTS", metal.ICE, ["#12043a", "#4a14a0", "#140836"])


if __name__ == "__main__":
    for part in sys.argv[1:] or ["tiles", "table", "fields", "chips", "dice"]:
        globals()[part]()
