#!/usr/bin/python3
"""Paints the machine Moon Vault: a treasure by moonlight. Needs what metal.py needs, and its symbols."""
import json
import math

import numpy as np
from PIL import Image

import draw
import metal
import models
from metal import rgb

OUT = "moonvault/pictures/MoonVault"
SHAPES = {"Background": (1920, 1080), "Wide": (2400, 1080), "Tall": (1920, 1440)}  # for every screen a fitting one

NIGHT = [(0, "#040a30"), (0.3, "#0b1f66"), (0.55, "#1747a0"), (0.72, "#2f7cc8"), (0.85, "#1a3f8a"), (1, "#0a1440")]
DREAM = [(0, "#14042e"), (0.3, "#3c0c6e"), (0.55, "#8a1c9a"), (0.72, "#e0509a"), (0.85, "#7a1c7a"), (1, "#1e0638")]
DUSK = [(0, "#12041e"), (0.3, "#3a1250"), (0.55, "#72308c"), (0.75, "#b466b8"), (0.9, "#f0b0dc"), (1, "#fff0fa")]
STONE = [(0, "#050a26"), (0.3, "#152458"), (0.55, "#2f4c94"), (0.75, "#5f8ad0"), (0.9, "#a8d0f8"), (1, "#eaf8ff")]


def clouds(random, size, scale, octaves=5):
    """Soft noise from 0 to 1."""
    total, weight = np.zeros((size[1], size[0])), 0
    for octave in range(octaves):
        cells = (max(2, int(scale[0] * 2**octave)), max(2, int(scale[1] * 2**octave)))
        grid = Image.fromarray((random.random((cells[1], cells[0])) * 255).astype(np.uint8))
        total += np.array(grid.resize(size, Image.BICUBIC)) / 255 * 0.5**octave
        weight += 0.5**octave
    return total / weight


def pillar(random, width, height, stone):
    """A turned column of blue stone with golden rings; the moon stands to its right."""
    y = np.arange(height, dtype=float)
    radius = np.full(height, 0.70) + 0.03 * np.sin(y / height * math.pi)
    gold = np.zeros(height, bool)
    rings = [(20, 20, 0.98, 0), (52, 14, 0.86, 1), (84, 22, 0.90, 0), (118, 9, 0.80, 1)]
    rings += [
        (height - 128, 9, 0.80, 1),
        (height - 94, 24, 0.92, 0),
        (height - 60, 12, 0.88, 1),
        (height - 24, 26, 1.0, 0),
    ]
    for middle, half, reach, is_gold in rings:
        near = np.abs(y - middle) < half
        bulge = reach - 0.10 + 0.10 * np.sqrt(np.clip(1 - ((y - middle) / half) ** 2, 0, 1))
        radius = np.where(near, bulge, radius)
        gold |= near & bool(is_gold)
    slope = np.clip(np.gradient(radius) * width / 2, -2.5, 2.5)  # wider below: the surface looks up
    u = np.linspace(-1, 1, width)[None, :] / radius[:, None]
    nx = np.clip(u, -1, 1)
    nz = np.sqrt(1 - nx**2)
    flat = 1 / np.sqrt(1 + slope**2)[:, None]
    ny = slope[:, None] * flat
    nx, nz = nx * flat, nz * flat
    shaft = (radius < 0.75)[:, None]
    flutes = np.where(shaft, np.sin(np.arcsin(np.clip(u, -1, 1)) * 18) * 0.16, 0)
    moon = np.clip(nx * 0.72 + ny * 0.42 + nz * 0.40 + flutes, 0, 1)
    light = (
        0.10
        + 0.66 * moon**1.3
        + 0.30 * np.clip(-nx - 0.72, 0, 1)
        + (clouds(random, (width, height), (5, 30), 5) - 0.5) * 0.2
    )
    color = metal.colors(stone, np.clip(light, 0, 1))
    up = np.clip(2 * nz * ny * 0.8 + 0.22 + nx * 0.35, -1, 1)
    color = np.where(gold[:, None, None], metal.colors(metal.GOLD, np.clip(metal.studio(up), 0, 1)), color)
    edge = np.clip((1 - np.abs(u)) * width * 0.35, 0, 1)
    return Image.fromarray((np.concatenate([np.clip(color, 0, 1), edge[..., None]], -1) * 255).astype(np.uint8), "RGBA")


def background(sky, stone, moonlight, seed, size):
    W, H = size
    random = np.random.default_rng(seed)
    y, x = np.mgrid[0 : 1 : H * 1j, 0 : 1 : W * 1j]
    x = (x - 0.5) * W / H
    image = metal.colors(sky, y)
    for _ in range(420):
        px, py, r = (
            int(random.integers(4, W - 4)),
            int(random.beta(1, 1.6) * H * 0.62) + 4,
            float(random.uniform(0.5, 1.5)),
        )
        v, u = np.mgrid[-4:5, -4:5]
        area = image[py - 4 : py + 5, px - 4 : px + 5]
        if area.shape[:2] == (9, 9):
            area += np.exp(-(u**2 + v**2) / (2 * r * r))[..., None] * float(random.uniform(0.15, 0.9))

    moon_y, size = 0.20, 0.27
    d = np.hypot(x, y - moon_y) / size
    light = rgb(moonlight)
    image += (np.exp(-np.clip(d - 1, 0, 9) * 2.2) * 0.62)[..., None] * light
    craters = clouds(random, (W, H), (22, 13), 5)
    disc = np.clip((1 - d) * size * H / 1.5, 0, 1)[..., None]
    ball = np.sqrt(np.clip(1 - d**2, 0, 1))
    face = (1.25 + 1.1 * ball - 0.95 * np.clip((craters - 0.44) * 3.4, 0, 1))[..., None] * (0.25 + 0.75 * light)
    image = image * (1 - disc) + face * disc

    veil = np.clip((clouds(random, (W, H), (5, 14), 5) - 0.46) * 3.2, 0, 1) * np.exp(-(((y - 0.40) / 0.2) ** 2))
    image = image * (1 - 0.55 * veil[..., None]) + veil[..., None] * (0.42 * light + 0.16)

    floor = 0.74
    near = np.clip((y - floor) / (1 - floor), 0, 1)
    hills = floor - 0.05 - 0.05 * clouds(random, (W, 8), (9, 2), 4)[0][None, :]
    far = np.clip((y - hills) * H / 2, 0, 1)[..., None]
    image = image * (1 - far) + far * (
        metal.colors(stone, 0.3) * 0.9 + 0.25 * light * np.exp(-(((y - hills) / 0.012) ** 2))[..., None]
    )
    ground = np.clip((y - floor) * H, 0, 1)[..., None]
    tiles = np.abs(((x / (0.10 + near * 0.9)) * 2.2) % 1 - 0.5) < 0.018
    rows = np.abs((np.log(0.05 + near) * 3.4) % 1 - 0.5) < 0.03
    floor_color = metal.colors(
        stone, np.clip(0.16 + 0.34 * np.exp(-((x / 0.5) ** 2)) * (1 - near * 0.6) - 0.10 * (tiles | rows), 0, 1)
    )
    image = image * (1 - ground) + ground * floor_color
    image *= (1 - 0.6 * np.clip(np.hypot(x / 1.0, (y - 0.42) / 0.66) - 0.55, 0, 1) ** 1.3)[..., None]
    image = 1 - np.exp(-image * 1.35)
    image += (random.random(image.shape) - 0.5) / 255
    picture = Image.fromarray((np.clip(image, 0, 1) * 255 + 0.5).astype(np.uint8)).convert("RGBA")

    column = pillar(random, 210, H - 120, stone)
    for at, flip in ((24, False), (W - 234, True)):
        picture.alpha_composite(column.transpose(Image.FLIP_LEFT_RIGHT) if flip else column, (at, 20))
    return picture


def treasure(picture, seed):
    """Heaps of coins and stones along the foot of both pillars."""
    heap = metal.pile(300, 130, seed, (820, 330), 96)
    W, H = picture.size

    def place(x, y):  # as far from the nearer side and the bottom as on a screen of 1920 x 1080
        return (x if x < 960 else x + W - 1920), y + H - 1080

    for flip, at in ((False, -230), (True, W - 590)):
        part = heap.transpose(Image.FLIP_LEFT_RIGHT) if flip else heap
        whole = Image.new("RGBA", picture.size)
        whole.paste(part, (at, H - 420))
        picture.alpha_composite(whole)
    for name, x, y, size, turn in (
        ("ruby", 316, 826, 92, 20),
        ("emerald", 92, 830, 92, -15),
        ("sapphire", 1590, 830, 96, -24),
        ("amethyst", 1838, 834, 96, 14),
        ("topaz", 420, 885, 76, -10),
        ("diamond", 1450, 890, 80, 12),
    ):
        stone = Image.open(metal.CONTENT / f"symbols/pictures/symbol/{name}.webp").resize((size, size), Image.LANCZOS)
        picture.alpha_composite(stone.rotate(turn, Image.BICUBIC, expand=True), place(x - size // 2, y - size // 2))
    lights = [(120, 800, 40), (345, 800, 30), (1612, 804, 36), (1866, 808, 30), (470, 860, 24)]
    metal.glints(picture, [(*place(x, y), size) for x, y, size in lights])
    return picture


def backgrounds():
    for mode, sky, stone, light, seed in (
        ("main", NIGHT, STONE, "#dff2ff", 4),
        ("freespins", DREAM, DUSK, "#ffe2c8", 6),
    ):
        for name, size in SHAPES.items():
            picture = treasure(background(sky, stone, light, seed, size), 21)
            file = metal.CONTENT / OUT / mode / f"{name}.jpg"
            file.parent.mkdir(parents=True, exist_ok=True)
            picture.convert("RGB").save(file, quality=92, subsampling=0)


# --- symbols, frame, names ----------------------------------------------------------------------------------------


MOON = [(0, "#16286e"), (0.25, "#5484dc"), (0.5, "#a4d0ff"), (0.75, "#e6f7ff"), (1, "#ffffff")]


def moon_disc(size):
    """A small full moon in a golden ring."""
    n = size * 3
    y, x = np.mgrid[-1.12 : 1.12 : n * 1j, -1.12 : 1.12 : n * 1j]
    shape = np.hypot(x, y) < 0.93
    canvas = metal.enamel(shape, MOON, 60, line=9, rim=20, drop=16, line_color="#061244")
    craters = np.clip((clouds(np.random.default_rng(8), (n, n), (5, 5), 4) - 0.46) * 3.6, 0, 1) * (np.hypot(x, y) < 0.9)
    canvas[..., :3] *= 1 - 0.34 * craters[..., None] * (1 - rgb("#5a86d8"))
    return metal.to_image(canvas, 3)


def symbols():
    folder = f"{OUT}/main/Symbols_Sprite"
    for text, ramp, name in (
        ("A", "ruby", "ace"),
        ("K", "amethyst", "king"),
        ("Q", "rose", "queen"),
        ("J", "emerald", "jack"),
        ("10", "amber", "ten"),
    ):
        metal.royal(text, ramp, f"{folder}/{name}", metal.SILVER)
    metal.gem(8, 0.46, metal.GEMS["ruby"], f"{folder}/ruby", (1.02, 1.1), seed=12)
    metal.gem(4, 0.42, metal.GEMS["emerald"], f"{folder}/emerald", (0.94, 1.04), turn=0.5, seed=13)
    metal.gem(6, 0.46, metal.GEMS["sapphire"], f"{folder}/sapphire", (1.07, 1.07), seed=15)
    metal.save(models.crown_symbol(), f"{folder}/crown")

    size = metal.SYMBOL
    wild = moon_disc(size)
    metal.centered(wild, metal.word("WILD", 236, line=11, bevel=15, line_color="#061244"), 2)
    metal.glints(wild, [(60, 62, 30), (206, 190, 20)])
    metal.save(wild, f"{folder}/wild")

    scatter = Image.new("RGBA", (size, size))
    chest = Image.open(metal.CONTENT / "kit/pictures/chest/gold-open.webp").convert("RGBA")
    chest = chest.resize((206, int(chest.height * 206 / chest.width)), Image.LANCZOS)
    scatter.alpha_composite(chest, ((size - chest.width) // 2, 2))
    metal.centered(scatter, metal.word("SCATTER", 244, line=11, bevel=15, line_color="#5a0a2e"), 92)
    metal.glints(scatter, [(70, 60, 24), (170, 118, 18)])
    metal.save(scatter, f"{folder}/scatter")


def frame():
    """Around the reels: gold, night-blue enamel, gold again, and a stone in each corner. Sliced."""
    size, border = 520, 110
    p = draw.frame((size, size), 62, 44, draw.GOLD, draw.GOLD_BACK)
    inner = 24
    for grow, fill in ((0, "#05103c"), (2, p.linear(["#4a9cff 0", "#1a4cc0 .2", "#0c2a86 .8", "#2a6ce0 1"]))):
        x = inner + grow
        thick = 15 - 2 * grow
        outer, hole = size - 2 * x, size - 2 * (x + thick)
        p.path(
            draw.rect_path(x, x, outer, outer, 48 - grow) + draw.rect_path(x + thick, x + thick, hole, hole, 34),
            fill,
            fill_rule="evenodd",
        )
    for x in (44, size - 44):
        for y in (44, size - 44):
            p.circle(x, y + 3, 29, draw.SHADOW, opacity=0.5)
            p.circle(x, y, 28, "#1a0534")
            p.circle(x, y, 26, p.linear(draw.GOLD))
            p.circle(x, y, 19, "#05103c")
            p.circle(x, y, 17, p.radial(["#c8f4ff 0", "#3aa4ff .45", "#0c3cc0 1"], cy=0.35, r=0.7))
            p.ellipse(x, y - 7, 10, 6, p.linear(["#ffffff 0 .95", "#ffffff 1 .1"]))
    folder = metal.CONTENT / OUT / "main"
    p.save("ReelFrame", folder)
    draw.reel_dark("#030a2c", "#123a8c").save("ReelBack", folder)
    draw.panel((480, 480), 56, 16, ["#2f6ae0 0", "#16409c .14", "#0c2266 .6", "#081444 1"], "#5cc0ff").save(
        "Panel", folder
    )
    settings = {
        "labels": ["MoonVault"],
        "pictures": {
            "MoonVault/main/ReelFrame": {"border": [border] * 4},
            "MoonVault/main/ReelBack": {"border": [20, 20, 0, 0]},
            "MoonVault/main/Panel": {"border": [112] * 4},
        },
    }
    (metal.CONTENT / "moonvault/bundle.json").write_text(json.dumps(settings, indent=2) + "\n")


def reel_glow():
    """Around a reel that may bring free spins."""
    p = draw.Picture(256, 768)
    for width, color, opacity, blur in ((34, "#ffb31a", 0.75, 11), (16, "#ffe27a", 0.95, 4), (6, "#ffffff", 1, 0)):
        p.rect(
            20,
            20,
            216,
            728,
            26,
            stroke=color,
            stroke_width=width,
            opacity=opacity,
            **({"filter": p.blur(blur)} if blur else {}),
        )
    p.save("ReelGlow", metal.CONTENT / OUT / "main")


def logo():
    title = metal.lettering("MOON|VAULT", metal.GOLD, 760, "#2c8cff", "#061244")
    metal.save(title, f"{OUT}/Logo")


def loading():
    """What the player sees while the machine loads. Screens of other shapes cut its edges off."""
    pictures = metal.CONTENT / OUT
    sky = Image.open(pictures / "main/Background.jpg").convert("RGBA")
    for name, x, y, width, turn in (
        ("main/Symbols_Sprite/ruby", 480, 370, 230, 14),
        ("main/Symbols_Sprite/crown", 1440, 360, 256, -12),
        ("main/Symbols_Sprite/emerald", 530, 640, 200, -10),
        ("main/Symbols_Sprite/sapphire", 1390, 640, 200, 12),
        ("Logo", 960, 500, 760, 0),
    ):
        part = Image.open(pictures / f"{name}.webp").convert("RGBA")
        part = part.resize((width, part.height * width // part.width), Image.LANCZOS).rotate(turn, Image.BICUBIC, True)
        sky.alpha_composite(part, (x - part.width // 2, y - part.height // 2))
    file = pictures / "Sprites/Loading/MoonVault_loading_bg.jpg"
    file.parent.mkdir(parents=True, exist_ok=True)
    sky.convert("RGB").save(file, quality=86)


def main():
    backgrounds()
    symbols()
    frame()
    reel_glow()
    logo()
    loading()


if __name__ == "__main__":
    main()
