#!/usr/bin/python3
"""Paints the machine Moon Vault: a treasury under the night sky, and the hare who keeps its key."""
import json
import math
import sys
from pathlib import Path

import numpy as np
from PIL import Image, ImageChops, ImageDraw, ImageEnhance

sys.path.append(str(Path(__file__).resolve().parents[1] / "slots"))
import draw
import metal
import models
import paytable
from draw import Picture, rect_path, star_path
from metal import GEMS, GOLD, SILVER, rgb
from paint import INK, SHAPES, clipped, glow, named, oval, put, rendered, solid, stroke
from paytable import text

OUT = "moonvault/pictures/MoonVault"
FOLDER = metal.CONTENT / OUT
# Materials: light, body, shade.
FUR = ("#ffffff", "#eceeff", "#9aa0e0")
PINK = ("#ffe0ea", "#ff9cc0", "#c04c8c")
COAT = ("#ff8aa8", "#d81c5c", "#5a0638")
BRASS = ("#fff8b8", "#ffc22e", "#a85206")
MOONLIGHT = "#9ad0ff"
NIGHT = [(0, "#0a0440"), (0.3, "#2c14a0"), (0.55, "#5a3cf0"), (0.8, "#8ab4ff"), (1, "#f0fcff")]


def keep(picture, name):
    metal.save(rendered(picture) if isinstance(picture, Picture) else picture, f"{OUT}/{name}")


def own(name):
    return Image.open(FOLDER / f"{name}.webp").convert("RGBA")


# --- the hare: every part on one sheet of 400 x 540, which its skeleton relies on ------------------------------------


def body(p, d, material, round=8, line=3):
    solid(p, d, material, round, line, MOONLIGHT)


def far_ear(p):
    body(p, "M250 204C276 160 296 96 288 40C284 16 262 14 252 34C232 76 222 140 222 196Z", FUR, 8)
    body(p, "M250 186C268 146 280 98 274 58C270 48 262 50 258 60C244 98 236 146 236 186Z", PINK, 5, 0)


def near_ear(p):
    body(p, "M212 200C214 150 196 88 164 46C148 28 128 38 130 60C134 112 156 168 184 212Z", FUR, 8)
    body(p, "M202 192C198 146 184 100 160 66C152 58 144 62 146 74C152 114 170 156 190 194Z", PINK, 5, 0)


def legs(p):
    for x, y in ((0, 0), (-44, 8)):
        body(p, f"M{238 + x} {396 + y}C{276 + x} {388 + y} {298 + x} {404 + y} {300 + x} {436 + y}L{262 + x} {446 + y}C{262 + x} {430 + y} {250 + x} {424 + y} {232 + x} {424 + y}Z", ("#8ab0ff", "#2c48c8", "#0c1264"), 8)
        body(p, f"M{258 + x} {434 + y}C{276 + x} {424 + y} {304 + x} {430 + y} {326 + x} {444 + y}C{342 + x} {456 + y} {336 + x} {474 + y} {314 + x} {474 + y}H{270 + x}C{250 + x} {470 + y} {248 + x} {444 + y} {258 + x} {434 + y}Z", FUR, 9)


def coat(p):
    cloth = "M186 296C160 330 152 376 158 418C190 434 246 432 274 412C276 368 262 322 240 296Z"
    body(p, cloth, COAT, 14)
    p.add(clipped(p, cloth))
    stroke(p, "M216 300C222 340 222 390 216 436", BRASS[1], 9)
    stroke(p, "M216 300C222 340 222 390 216 436", BRASS[0], 3)
    p.add("</g>")
    for y in (338, 366, 394):
        body(p, oval(204, y, 6), BRASS, 2, 1.5)
    body(p, "M172 300C190 322 236 324 256 298C250 284 180 284 172 300Z", FUR, 6)


def head(p):
    p.add('<g transform="translate(214 258) scale(1.14) translate(-214 -256)">')
    body(p, oval(214, 246, 70, 62), FUR, 14)
    for x in (168, 268):
        glow(p, x, 264, 22, "#ff5a9a", 0.75)
    for x in (192, 248):
        p.ellipse(x, 240, 15, 19, INK)
        p.ellipse(x, 245, 11, 12, "#5a3ae0").ellipse(x, 250, 7, 6, "#9a8aff")
        p.ellipse(x - 4, 231, 6, 7, "#ffffff").circle(x + 6, 249, 3, "#ffffff")
    for brow in ("M178 212Q190 204 202 210", "M240 210Q252 204 262 212"):
        stroke(p, brow, FUR[2], 4)
    body(p, "M210 262Q221 257 232 262Q228 273 221 274Q214 273 210 262Z", PINK, 3, 1.5)
    p.path("M206 279Q221 306 238 279Q221 285 206 279Z", "#6a0a3c", stroke=INK, stroke_width=2.5, stroke_linejoin="round")
    p.rect(215, 281, 12, 8, 2, "#ffffff")
    body(p, "M196 190C184 168 206 158 212 172C214 152 238 156 232 174C248 166 250 188 234 196Z", FUR, 5, 2)
    p.add("</g>")


def eyelids(p):
    for x in (189, 253):
        p.ellipse(x, 240, 20, 24, FUR[1])
        stroke(p, f"M{x - 16} 236Q{x} 254 {x + 16} 236", INK, 4.5)


def free_arm(p):
    body(p, "M182 312C154 316 138 340 134 364C148 380 166 380 176 368C180 350 190 340 200 332Z", COAT, 8)
    body(p, oval(150, 376, 17), FUR, 6)
    body(p, "M132 356Q150 376 178 362L176 372Q152 386 130 366Z", BRASS, 2, 1.5)


def key_arm(p):
    """With the key of the vault."""
    ring = oval(338, 232, 34) + oval(338, 232, 17)
    p.path(ring, INK, fill_rule="evenodd", stroke=INK, stroke_width=7)
    p.path(ring, p.linear([f"{BRASS[0]} 0", f"{BRASS[1]} .5", f"{BRASS[2]} 1"]), fill_rule="evenodd")
    stroke(p, "M316 214Q326 204 340 204", "#ffffff", 5, opacity=0.9)
    body(p, "M330 264H346V346H378V362H366V374H378V392H346V404H330Z", BRASS, 4)
    body(p, rect_path(324, 262, 28, 14, 6), BRASS, 3, 2)
    body(p, "M246 312C272 306 300 312 318 324L310 352C290 350 262 350 242 344Z", COAT, 8)
    body(p, "M302 312L318 320L310 356L296 352Z", BRASS, 2, 1.5)
    body(p, oval(332, 336, 19), FUR, 6)
    stroke(p, "M336 328H348M337 338H349", FUR[2], 2.5)


HARE = (far_ear, near_ear, legs, coat, free_arm, head, key_arm)


def crescent():
    """The moon that he sits on."""
    y, x = np.mgrid[0:2160, 0:1600] / 4
    shape = (np.hypot(x - 188, y - 322) < 168) & (np.hypot(x - 254, y - 268) > 150)
    shape = metal.blur(shape.astype(float), 10) > 0.5
    canvas = metal.enamel(shape, GOLD, 110, line=13, line_color="#5c2000")
    return metal.to_image(canvas, 2)


def hare():
    whole = crescent()
    keep(whole.resize((400, 540), Image.LANCZOS), "Hare/moon")
    for part in (*HARE, eyelids):
        p = Picture(400, 540)
        part(p)
        picture = rendered(p, 2)
        keep(picture.resize(p.size, Image.LANCZOS), f"Hare/{part.__name__}")
        if part is not eyelids:
            whole.alpha_composite(picture)
    keep(whole, "Hare/whole")


# --- the vault: ring, door and wheel, each on a sheet of its own, so that it opens ------------------------------------

STEEL = [(0, "#02041e"), (0.4, "#0a1a6a"), (0.66, "#1c46c0"), (0.85, "#4a9cff"), (1, "#e8faff")]


def band(p, radius, half, depth, at=0.0, round=0.03):
    """A ring around the door's axis."""
    q = np.stack([np.hypot(p[..., 0], p[..., 1]) - radius, p[..., 2] - at], -1)
    q = np.abs(q) - (np.array([half, depth]) - round)
    return np.linalg.norm(np.maximum(q, 0), axis=-1) + np.minimum(q.max(-1), 0) - round


def studs(p, count, radius, size, at, shift=0.0):
    step = 2 * math.pi / count
    a = np.arctan2(p[..., 1], p[..., 0])
    a = a - step * (np.round(a / step - shift) + shift)
    r = np.hypot(p[..., 0], p[..., 1])
    return np.sqrt((r * np.cos(a) - radius) ** 2 + (r * np.sin(a)) ** 2 + (p[..., 2] - at) ** 2) - size


def spokes(p, count, inner, outer, thick, at):
    step = 2 * math.pi / count
    a = np.arctan2(p[..., 1], p[..., 0])
    a = a - step * np.round(a / step)
    r = np.hypot(p[..., 0], p[..., 1])
    along = np.abs(r * np.cos(a) - (inner + outer) / 2) - (outer - inner) / 2
    return np.maximum(np.hypot(r * np.sin(a), p[..., 2] - at) - thick, along)


def vault():
    gold, steel = models.polished(GOLD), models.lacquer(STEEL, planks=False)

    def keyhole(at, *light):
        x, y = at[:, 0], at[:, 1] - 0.04
        color = gold(at, *light)
        color[(np.hypot(x, y) < 0.085) | ((np.abs(x) < 0.03 - y * 0.16) & (y < 0) & (y > -0.19))] = rgb(INK)
        return color

    parts = {
        "ring": [
            (lambda p: band(p, 1.0, 0.13, 0.16), steel),
            (lambda p: np.minimum(band(p, 1.12, 0.035, 0.2), band(p, 0.88, 0.035, 0.2)), gold),
            (lambda p: studs(p, 12, 1.0, 0.06, 0.17), gold),
        ],
        "door": [
            (lambda p: np.maximum(np.linalg.norm(p - [0, 0, -1.3], axis=-1) - 1.55, band(p, 0, 0.86, 0.4)), steel),
            (lambda p: np.minimum(band(p, 0.8, 0.05, 0.15), band(p, 0.56, 0.025, 0.13)), gold),
            (lambda p: studs(p, 12, 0.68, 0.05, 0.12, 0.5), gold),
        ],
        "wheel": [
            (lambda p: np.hypot(np.hypot(p[..., 0], p[..., 1]) - 0.36, p[..., 2] - 0.25) - 0.045, gold),
            (lambda p: spokes(p, 3, 0, 0.5, 0.06, 0.25), gold),
            (lambda p: studs(p, 3, 0.55, 0.11, 0.25), gold),
            (lambda p: band(p, 0, 0.235, 0.1, 0.28), keyhole),
        ],
    }
    for name, bodies in parts.items():
        canvas, _ = models.render(bodies, turn=0, tilt=0, zoom=0.49)
        keep(models.finished(canvas, 9).resize((320, 320), Image.LANCZOS), f"Vault/{name}")

    p = Picture(320, 320)
    p.circle(160, 160, 116, p.radial(["#fffbe0 0", "#ffd23a .3", "#e8720a .7", "#6a1c04 1"], cy=0.62, r=0.6))
    inside = rendered(p)
    gold = put(Image.new("RGBA", inside.size), metal.pile(110, 74, 8, (300, 220), 60), 160, 168)
    gold.putalpha(ImageChops.multiply(gold.getchannel("A"), inside.getchannel("A")))
    keep(Image.alpha_composite(inside, gold), "Vault/inside")
    for name, seen in (("vault", ("ring", "door", "wheel")), ("treasury", ("inside", "ring"))):
        whole = Image.new("RGBA", inside.size)
        for part in seen:
            whole.alpha_composite(own(f"Vault/{part}"))
        keep(whole, f"Vault/{name}")


# --- symbols ------------------------------------------------------------------------------------------------------------


def cut(outline, ramp, table, seed):
    """A stone of any outline (points in the square -1..1), in three rings of facets around a flat table."""
    size = metal.SYMBOL * 3
    y, x = np.mgrid[-1.06 : 1.06 : size * 1j, -1.06 : 1.06 : size * 1j]
    corners, random = np.array(outline), np.random.default_rng(seed)
    image = Image.new("L", (size, size))
    ImageDraw.Draw(image).polygon([tuple((c + 1.06) / 2.12 * size) for c in corners], fill=255)
    mask = np.array(image) > 127
    middles = (corners + np.roll(corners, -1, 0)) / 2

    def ring(points):
        """How far each place is from the nearest edge, which edge that is, and how much nearer it is than the next."""
        ends = np.roll(points, -1, 0)
        away = []
        for a, b in zip(points, ends):
            t = np.clip(((x - a[0]) * (b[0] - a[0]) + (y - a[1]) * (b[1] - a[1])) / ((b - a) @ (b - a)), 0, 1)
            away.append(np.hypot(x - a[0] - t * (b[0] - a[0]), y - a[1] - t * (b[1] - a[1])))
        first, second = np.sort(away, 0)[:2]
        normal = np.stack([ends[:, 1] - points[:, 1], points[:, 0] - ends[:, 0]], -1)
        return first, np.argmin(away, 0), second - first, normal / np.linalg.norm(normal, axis=-1, keepdims=True)

    light, edge = np.zeros(x.shape), np.zeros(x.shape)
    lamp = np.array([-0.42, -0.66, 0.62])
    for steep, points, begin, end in ((1.5, corners, 0, table * 0.45), (0.9, middles, table * 0.45, table), (0, corners, table, 9)):
        far, which, gap, normal = ring(points)
        far = ring(corners)[0]
        here = (far >= begin) & (far < end)
        tilt = np.concatenate([normal * steep, np.ones((len(normal), 1))], -1)
        tilt /= np.linalg.norm(tilt, axis=-1, keepdims=True)
        spark = random.uniform(-0.15, 0.15, len(points))
        shine = metal.studio(np.clip(-2 * tilt[:, 2] * tilt[:, 1] * 0.8 + 0.2 - tilt[:, 0] * 0.25, -1, 1)) * 0.62
        shine += spark * (steep > 0) + np.clip(tilt @ lamp, 0, 1) ** 10 * 0.4
        below = 0.1 + 0.1 * np.sin(which * 2.4 + x * 4 + y * 5)
        light[here] = (shine[which] + below - 0.14 * y)[here]
        edge = np.maximum(edge, np.exp(-((far - begin) / 0.012) ** 2) * (begin > 0))
        if steep:
            edge[here] = np.maximum(edge, np.exp(-((gap / 0.014) ** 2)))[here]
    canvas = np.zeros((size, size, 4))
    line = np.clip(11 - metal.depth(~mask, 16), 0, 1)
    metal.over(canvas, rgb("#0a0220"), metal.blur(np.roll(line, 14, 0), 12) * 0.7)
    metal.over(canvas, rgb(INK), line)
    metal.over(canvas, metal.colors(ramp, np.clip(light + edge * 0.2, 0, 1)), mask.astype(float))
    return metal.to_image(canvas, 3)


def jewels():
    half = [(0.2, -0.8), (0.52, -0.88), (0.82, -0.72), (0.97, -0.4), (0.9, -0.02), (0.66, 0.34), (0.34, 0.66)]
    heart = [(0, -0.5), *half, (0, 0.94), *[(-px, py) for px, py in half[::-1]]]
    drop = [(0, -1)] + [(0.78 * math.sin(a), 0.28 - 0.7 * math.cos(a)) for a in np.radians((62, 92, 122, 151, 180, 209, 238, 268, 298))]
    step = [(-0.5, -0.94), (0.5, -0.94), (0.8, -0.62), (0.8, 0.62), (0.5, 0.94), (-0.5, 0.94), (-0.8, 0.62), (-0.8, -0.62)]
    return {"ruby": cut(heart, GEMS["ruby"], 0.3, 3), "sapphire": cut(drop, GEMS["sapphire"], 0.3, 4), "emerald": cut(step, GEMS["emerald"], 0.34, 6)}


def tile(velvet):
    """An open drawer of the vault."""
    p = Picture(256, 256)
    body(p, rect_path(11, 11, 234, 234, 38), BRASS, 5)
    pane = rect_path(24, 24, 208, 208, 27)
    light, color, shade = velvet
    p.path(pane, p.radial([f"{light} 0", f"{color} .5", f"{shade} 1"], r=0.72), stroke=INK, stroke_width=4)
    p.add(clipped(p, pane)).path(star_path(128, 128, 260, 40, 12), "#ffffff", opacity=0.13)
    p.rect(15, 12, 226, 230, 34, stroke=INK, stroke_width=22, opacity=0.5, filter=p.blur(7)).add("</g>")
    return rendered(p)


def small_crescent(width, turn=0):
    y, x = np.mgrid[-1.15:1.15:400j, -1.15:1.15:400j]
    shape = (np.hypot(x, y) < 1) & (np.hypot(x - 0.5, y + 0.14) > 0.78)
    picture = metal.to_image(metal.enamel(metal.blur(shape.astype(float), 4) > 0.5, GOLD, 42, line=12, drop=8, line_color=INK), 2)
    return picture.rotate(turn, Image.BICUBIC).resize((width, width), Image.LANCZOS)


def royal(text, ramp):
    """A letter of night-sky glass in silver, with a crescent leaning on it."""
    mask = metal.fitted(metal.letters(text, 500, 40, spacing=-16 if len(text) > 1 else 0), 768)
    canvas = metal.enamel(mask, ramp, 34, line=10, rim=15, drop=18, rim_ramp=SILVER, line_color=INK)
    picture, random = metal.to_image(canvas, 3), np.random.default_rng(len(text) + ord(text[0]))
    inside = np.argwhere(metal.depth(mask, 40) > 22)
    metal.glints(picture, [(x / 3, y / 3, r) for (y, x), r in zip(random.permutation(inside)[:7], (17, 12, 10, 8, 8, 6, 6))])
    right, top = np.nonzero(mask.any(0))[0][-1] / 3, np.nonzero(mask.any(1))[0][0] / 3
    return put(picture, small_crescent(66, -20), right - 2, top + 6)


def night_disc():
    """A window of the vault, with the moon in it."""
    y, x = np.mgrid[-1.1:1.1:768j, -1.1:1.1:768j]
    picture = metal.to_image(metal.enamel(np.hypot(x, y) < 0.92, NIGHT, 60, line=9, rim=27, drop=14, line_color=INK), 3)
    random = np.random.default_rng(8)
    metal.glints(picture, [(128 + 84 * math.cos(a), 122 + 84 * math.sin(a), r) for a, r in zip(random.uniform(2.6, 6.8, 9), random.uniform(5, 14, 9))])
    return put(picture, small_crescent(190, 12), 110, 122)


def hare_head():
    whole = Image.new("RGBA", (400, 540))
    for part in ("far_ear", "near_ear", "head"):
        whole.alpha_composite(own(f"Hare/{part}"))
    return whole.crop((110, 0, 320, 330))


def symbols():
    made = {}
    for text, name, ramp in (("A", "ace", GEMS["amber"]), ("K", "king", GEMS["amethyst"]), ("Q", "queen", GEMS["rose"]), ("J", "jack", metal.ICE), ("10", "ten", metal.LIME)):
        made[name] = royal(text, ramp)
    velvets = {
        "ruby": ("#ff7a5a", "#8a0a3a", "#2a0220"),
        "sapphire": ("#7ad0ff", "#143cb0", "#060c4a"),
        "emerald": ("#c8ff7a", "#0a7a4a", "#022a2a"),
        "crown": ("#ffd8ff", "#9a2cf0", "#2a0660"),
    }
    treasures = jewels() | {"crown": models.crown_symbol()}
    for name, velvet in velvets.items():
        treasure = put(Image.new("RGBA", (256, 256)), treasures[name], 128, 124, 242 if name == "crown" else 204)
        drawer = tile(velvet)
        keep(drawer, f"Drawers/{name}")
        keep(treasure, f"Treasures/{name}")
        made[name] = Image.alpha_composite(drawer, treasure)

    window = put(Image.new("RGBA", (256, 320)), night_disc(), 128, 192, 256)
    face = put(Image.new("RGBA", (256, 320)), hare_head(), 132, 151, 161)
    word = named(Image.new("RGBA", (256, 320)), "WILD", width=246, y=270)
    for name, picture in (("window", window), ("hare", face), ("word", word)):
        keep(picture, f"Wild/{name}")
    made["wild"] = Image.alpha_composite(Image.alpha_composite(window, face), word)

    gap = Picture(256, 256).rect(106, 197, 20, 30, 4, INK)  # the vault's rim would show in it, like a hyphen
    word = named(rendered(gap), "FREE SPINS", width=256)
    keep(word, "Vault/word")
    made["scatter"] = Image.alpha_composite(put(Image.new("RGBA", (256, 256)), own("Vault/vault"), 128, 116, 256), word)
    for name, picture in made.items():
        keep(picture, f"main/Symbols_Sprite/{name}")


# --- the reels' frame ---------------------------------------------------------------------------------------------------

REELS = (1000, 660)  # 100 pixels a unit


def pedestal(p, x, y):
    """What the vault beside the reels stands on."""
    blue = ("#6a9cff", "#1c3cb8", "#060c4a")
    body(p, f"M{x - 46} {y}H{x + 46}L{x + 34} {y + 190}H{x - 34}Z", blue, 10)
    for across in (-18, 0, 18):
        stroke(p, f"M{x + across * 1.2} {y + 30}L{x + across} {y + 180}", "#060c4a", 4, opacity=0.6)
    for half, down, high in ((52, 6, 22), (44, 30, 12), (44, 180, 12), (52, 194, 24)):
        body(p, rect_path(x - half, y + down, 2 * half, high, 9), BRASS, 4)


def frame():
    """Steel between two golden pipes, and a plaque for the name."""
    size, fine = (1360, 766), 1.25
    w, h = (int(side * fine) for side in size)
    y, x = np.mgrid[0:h, 0:w] / fine - np.array([size[1] / 2 + 8, size[0] / 2])[:, None, None]

    def box(cx, cy, w, h, r):
        """How far inside it each place is."""
        dx, dy = np.abs(x - cx) - w / 2 + r, np.abs(y - cy) - h / 2 + r
        return r - np.hypot(np.clip(dx, 0, None), np.clip(dy, 0, None)) - np.minimum(np.maximum(dx, dy), 0)

    canvas = np.zeros((h, w, 4))

    def pipe(far, width):
        """Gold along an edge."""
        nx, ny, nz = metal.normals(np.sqrt(np.clip(1 - (far * 2 / width - 1) ** 2, 0, 1)) * width * 0.5 * fine)
        light = metal.studio(np.clip(2 * nz * ny * 0.85 + 0.2 - nx * 0.35, -1, 1)) + 0.1 * np.clip(ny, 0, 1)
        metal.over(canvas, rgb(INK), np.clip(np.minimum(far + 3, width + 3 - far) * fine, 0, 1))
        metal.over(canvas, metal.colors(GOLD, np.clip(light, 0, 1)), np.clip(np.minimum(far, width - far) * fine, 0, 1))

    hole = -box(0, 0, REELS[0] - 8, REELS[1] - 8, 14)
    outline = np.maximum(box(0, 0, REELS[0] + 96, REELS[1] + 88, 44), box(0, -349, 610, 84, 40))
    solid = np.minimum(outline, hole)
    metal.over(canvas, rgb("#04021e"), metal.blur((np.roll(solid, 8, 0) > -4).astype(float), 8) * 0.7 * (hole > 0))
    steel = 0.34 + 0.26 * np.sin(np.clip(outline / 44, 0, 1) * math.pi) - y / 2400 + 0.1 * np.cos((x + y * 0.5) / 90)
    metal.over(canvas, metal.colors(STEEL, np.clip(steel, 0, 1)), np.clip(solid * fine, 0, 1))
    metal.over(canvas, metal.colors(STEEL, 0.3 - (y + 349) / 160), np.clip(box(0, -349, 584, 58, 28) * fine, 0, 1))
    pipe(outline, 13)
    pipe(hole, 10)
    picture = metal.to_image(canvas, 1)

    p = Picture(*size)
    middle = size[0] / 2, size[1] / 2 + 8
    for side in (-1, 1):
        for at in range(-4, 5):
            body(p, oval(middle[0] + side * 524, middle[1] + at * 66, 6), BRASS, 2, 1.5)
        for at in range(-7, 8):
            if side > 0 or abs(at) > 4:
                body(p, oval(middle[0] + at * 62, middle[1] + side * 352, 6), BRASS, 2, 1.5)
        for end in (-1, 1):
            cx, cy = middle[0] + side * 520, middle[1] + end * 348
            body(p, oval(cx, cy, 30), BRASS, 5)
            body(p, oval(cx, cy, 20), ("#e8faff", "#6ab0ff", "#2430b8"), 6, 2)
            p.ellipse(cx - 5, cy - 9, 8, 5, "#ffffff", opacity=0.9)
    pedestal(p, middle[0] + 622, middle[1] + 96)
    picture.alpha_composite(rendered(p, fine).resize(picture.size))
    keep(picture, "main/ReelFrame")

    for mode, (top, low, edge, star) in (("main", ("#060a3c", "#1a3cae", "#5a9cff", "#bfe4ff")), ("freespins", ("#2a0650", "#8a1c8a", "#ff8ac0", "#ffe0b0"))):
        p, random = Picture(*REELS), np.random.default_rng(3)
        p.rect(0, 0, *REELS, 0, p.linear([f"{top} 0", f"{low} 1"]))
        for _ in range(70):
            p.circle(random.uniform(0, 1000), random.uniform(0, 620), random.uniform(0.6, 1.8), star, opacity=random.uniform(0.2, 0.7))
        for reel in range(5):
            p.rect(reel * 200, 0, 200, 660, 0, p.linear(["#04021e 0 .75", "#04021e .16 0", "#04021e .84 0", "#04021e 1 .75"], 1, 0))
        p.rect(0, 0, 1000, 60, 0, p.linear(["#04021e 0 .8", "#04021e 1 0"]))
        for reel in range(1, 5):
            p.rect(reel * 200 - 1.5, 0, 3, 660, 0, p.linear([f"{edge} 0 .1", f"{edge} .5 .8", f"{edge} 1 .1"]))
        p.save("Reels", FOLDER / mode)


def fittings():
    """What popups and anticipating reels wear, and the machine's names."""
    folder = FOLDER / "main"
    draw.frame_of_any_size(("#3a5cf0", "#1a2ca0", "#0a0c48"), "#8ab4ff").save("Panel", folder)
    p = Picture(220, 680)
    for width, color, soft in ((34, "#ffb31a", 9), (16, "#ffe27a", 4), (5, "#ffffff", 0.4)):
        p.rect(22, 22, 176, 636, 20, stroke=color, stroke_width=width, filter=p.blur(soft))
    p.save("ReelGlow", folder)

    keep(metal.lettering("MOON|VAULT", GOLD, 760, "#5a8cff", INK), "Logo")
    keep(metal.word("MOON VAULT", 560, GOLD, line=11, rim=0, line_color=INK), "Name")
    keep(metal.lettering("THE VAULT|IS OPEN", GOLD, 860, "#ff6ac8", INK), "Titles/Open")
    settings = {"labels": ["MoonVault"], "download": "DownloadWhenNeeded", "pictures": {"MoonVault/main/Panel": {"border": [130] * 4}}}
    (metal.CONTENT / "moonvault/bundle.json").write_text(json.dumps(settings, indent=2) + "\n")


# --- the treasury above the clouds: one sheet of 2400 x 1440, of which each screen shows the middle --------------------


def bank(p, random, y, size, colors):
    """Clouds as far as one sees, lit from above."""
    light, body, shade = colors
    puff = p.radial([f"{light} 0", f"{body} .5", f"{shade} 1"], cx=0.4, cy=0.02, r=1)
    for row, lower in ((0, 0), (1, 0.55)):
        for x in np.arange(-size + row * size * 0.4, 2400 + size, size * 0.7):
            across, down, r = size * random.uniform((-0.2, -0.25, 0.42), (0.2, 0.25, 0.85))
            p.circle(x + across, y + down + lower * size, r * (1 + row * 0.15), puff)
    p.rect(0, y + size * 0.7, 2400, 1440 - y, 0, p.fall([f"{shade} 0 0", f"{shade} .2", f"{shade} 1"], y + size * 0.7, y + size * 3))


def wall(p, random, stone, light):
    """At the left edge: big blocks below an arch, and a column with golden rings."""
    arch = "M0 0H1200V40C900 60 560 110 420 420V1060H0Z"
    p.path(arch, stone[2], stroke=INK, stroke_width=6)
    p.add(clipped(p, arch))
    for row, y in enumerate(range(-20, 1060, 110)):
        for x in range(-225 - 112 * (row % 2), 1200, 225):
            shade = random.uniform(0.25, 0.8)
            p.rect(x + 4, y + 4, 217, 102, 12, p.linear([f"{stone[0]} 0 {shade:.2f}", f"{stone[1]} .3 {shade:.2f}", f"{stone[1]} 1 .2"]))
    p.rect(240, 380, 180, 700, 0, p.linear(["#02031a 0 0", "#02031a 1 .8"], 1, 0)).add("</g>")
    gold = p.linear([f"{BRASS[2]} 0", f"{BRASS[1]} .35", f"{BRASS[0]} .75", f"{BRASS[2]} 1"], 1, 0)
    stroke(p, "M1200 40C900 60 560 110 420 420", INK, 26)
    stroke(p, "M1200 40C900 60 560 110 420 420", BRASS[1], 18)
    stroke(p, "M1200 37C900 57 557 107 417 417", BRASS[0], 5)
    round = p.linear([f"{stone[2]} 0", f"{stone[1]} .3", f"{stone[0]} .68", f"{light} .86", f"{stone[1]} 1"], 1, 0)
    p.rect(352, 400, 76, 660, 0, round, stroke=INK, stroke_width=5)
    for x in range(364, 424, 12):
        p.rect(x, 400, 3, 660, 0, INK, opacity=0.35)
    for y, reach in ((384, 14), (408, 6), (700, 5), (724, 5), (1020, 6), (1046, 14)):
        p.rect(352 - reach, y, 76 + 2 * reach, 20, 9, gold, stroke=INK, stroke_width=5)


def terrace(p, stone, light):
    """The polished floor, with golden lines that run to the horizon."""
    top = 1000
    p.rect(0, top, 2400, 440, 0, p.fall([f"{light} 0", f"{stone[0]} .05", f"{stone[1]} .35", f"{stone[2]} 1"], top, 1440))
    for i in range(-14, 15):
        stroke(p, f"M{1200 + i * 120} {top}L{1200 + i * 330} 1440", stone[2], 4, opacity=0.5)
    for y in (1016, 1042, 1084, 1150, 1256, 1420):
        stroke(p, f"M0 {y}H2400", stone[2], 4, opacity=0.5)
    p.rect(0, top - 6, 2400, 11, 0, p.linear([f"{BRASS[0]} 0", f"{BRASS[2]} 1"]))


def treasury(sky, clouds, stone, light):
    p, random = Picture(2400, 1440), np.random.default_rng(5)
    p.rect(0, 0, 2400, 1440, 0, p.linear([f"{color} {at}" for color, at in zip(sky, (0.1, 0.36, 0.56, 0.68))]))
    for _ in range(420):
        p.circle(random.uniform(0, 2400), random.uniform(0, 860), random.uniform(0.7, 2.4), "#ffffff", opacity=random.uniform(0.4, 1))
    p.rect(0, 300, 2400, 700, 0, p.radial([f"{sky[3]} 0 .8", f"{sky[3]} 1 0"], cy=0.7, r=0.6))
    for y, size, colors in zip((690, 800, 930), (90, 120, 150), clouds):
        bank(p, random, y, size, colors)
    terrace(p, stone, light)
    for flip in ("", "translate(2400 0) scale(-1 1)"):
        p.add(f'<g transform="{flip}">' if flip else "<g>")
        wall(p, random, stone, light)
        p.add("</g>")
    picture = rendered(p)
    doors = Image.new("RGBA", picture.size)
    for x in (70, 262):
        for y in (500, 700, 900):
            for side in (x, 2400 - x):
                put(doors, own("Vault/vault"), side, y, 184)
    picture.alpha_composite(ImageEnhance.Brightness(doors).enhance(0.6))
    heap = metal.pile(330, 150, 21, (900, 380), 96)
    for side, flip in ((300, False), (2100, True)):
        put(picture, heap, side, 1004, flip=flip)
    shade = Picture(2400, 1440)
    shade.rect(0, 0, 2400, 1440, 0, shade.radial(["#04021e .6 0", "#04021e 1 .6"], r=0.7))
    picture.alpha_composite(rendered(shade))
    return picture


def save_jpeg(picture, name):
    file = FOLDER / f"{name}.jpg"
    file.parent.mkdir(parents=True, exist_ok=True)
    picture.convert("RGB").save(file, quality=84)


def backgrounds():
    night = (
        ("#08084a", "#1a24a8", "#5a5cf8", "#d8c4ff"),
        (("#f4ecff", "#b4a8ff", "#7c7cf4"), ("#dcd4ff", "#8e8cfa", "#5a60e4"), ("#b8b8ff", "#666cec", "#3a44c4")),
        ("#3a4ad0", "#1a2488", "#080a3c"),
        "#b8c8ff",
    )
    dream = (
        ("#2a0456", "#8a1c9a", "#ff6a8a", "#ffe09a"),
        (("#fff4d0", "#ffc08a", "#ff8a8a"), ("#ffe0b8", "#ff988a", "#d8589a"), ("#ffc0a8", "#e0609a", "#8c2c94")),
        ("#a83cb8", "#561a74", "#1e0638"),
        "#ffd8c8",
    )
    for mode, look in (("main", night), ("freespins", dream)):
        sheet = treasury(*look)
        for name, (w, h) in SHAPES.items():
            save_jpeg(sheet.crop((1200 - w // 2, 720 - h // 2, 1200 + w // 2, 720 + h // 2)), f"{mode}/{name}")


def loading():
    """What the player sees while the machine loads. Screens of other shapes cut its edges off."""
    picture = Image.open(FOLDER / "main/Background.jpg").convert("RGBA")
    put(picture, own("Vault/treasury"), 1430, 590, 520)
    put(picture, metal.pile(230, 130, 4, (740, 380), 84), 1440, 800)
    put(picture, own("Hare/whole"), 500, 520, 560)
    put(picture, own("Logo"), 1010, 400, 760)
    for name, x, y, width, turn in (("ruby", 1290, 860, 150, -14), ("emerald", 1600, 870, 130, 16), ("crown", 1440, 800, 220, -6)):
        put(picture, own(f"Treasures/{name}"), x, y, width, turn)
    save_jpeg(picture, "Sprites/Loading/MoonVault_loading_bg")


# --- the paytable -------------------------------------------------------------------------------------------------------


class Pages(paytable.Pages):
    def feature_page(self):
        yield text("THE HARE AND THE VAULT", 960, 90, 1500, 100, "title", 80)
        yield self.card(480, 570, 840, 800)
        yield self.symbol("W", 480, 390, 330)
        yield text("THE KEEPER IS WILD", 480, 660, 740, 80, "amount", 56)
        yield text("He substitutes for every symbol\nexcept the vault, and comes in stacks.", 480, 800, 740, 160, size=38)
        yield self.card(1410, 570, 920, 800)
        yield self.symbol("F", 1410, 360, 290)
        for i, prize in enumerate(sorted(self.scatters, key=lambda p: -p["number"])):
            y = 570 + i * 80
            yield text(str(prize["number"]), 1070, y, 80, 80, "heading", 56)
            yield text(f"{prize['bonus_prize']['rounds']} FREE SPINS", 1330, y, 420, 80, "amount", 50)
            yield text(f"+ {prize['pays']} x BET", 1680, y, 280, 80, "heading", 40)
        yield text("Free spins bring more wilds,\nand vaults win more free spins.", 1410, 856, 860, 110, size=36)

    def all(self):
        for objects in (self.prize_page(), self.feature_page(), self.line_page()):
            yield list(objects)


def pages():
    paytable.publish(Pages(paytable.definition_of("MoonVault")))


if __name__ == "__main__":
    for part in sys.argv[1:] or ["hare", "vault", "symbols", "frame", "fittings", "backgrounds", "loading", "pages"]:
        globals()[part]()
