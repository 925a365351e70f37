#!/usr/bin/python3
"""The duck shooter: a booth at a fairground by night, its rubber ducks and its water gun.

Usage: duckshooter.py [EMOJI_FOLDER], the folder with the 3D pictures by code point, for the prizes on the counter.
"""
import sys
from pathlib import Path

import numpy as np
from PIL import Image, ImageDraw, ImageOps

from scene import Scene, metal, put, rgb

FINE = 2  # all is drawn at twice its size
PROPS = {"teddy": "1f9f8", "popcorn": "1f37f", "lollipop": "1f36d", "tent": "1f3aa"}


def ramp(*colors):
    return list(zip((0, 0.35, 0.65, 0.85, 1), colors))


YELLOW = ramp("#b04a00", "#f59a00", "#ffd21a", "#ffec66", "#fffbd0")
ORANGE = ramp("#7a1400", "#e04400", "#ff7a14", "#ffa84a", "#ffe0b0")
RED = ramp("#4a0010", "#b00828", "#f02440", "#ff6a6a", "#ffd0c8")
GREEN = ramp("#06401a", "#129a32", "#4ede3a", "#a6f870", "#f0ffd0")
BLUE = ramp("#061a66", "#0c54d0", "#22a0ff", "#7adcff", "#eaffff")
VIOLET = ramp("#1e0450", "#4a12a8", "#7e34e8", "#b078ff", "#f0e0ff")
WHITE = ramp("#7a6a9a", "#d0c4dc", "#fff6ee", "#ffffff", "#ffffff")
BLACK = ramp("#000000", "#0a0414", "#1e1030", "#34244a", "#6a5a8a")


def keep(image, name):
    metal.save(image, f"duckshooter/pictures/duckshooter/{name}")


class Toy:
    """Rounded glossy parts laid over each other. Lengths are pixels from the upper left."""

    def __init__(self, width, height):
        self.y, self.x = np.mgrid[: height * FINE, : width * FINE] / FINE
        self.canvas = np.zeros((*self.x.shape, 4))

    def oval(self, x, y, a, b, turn=0):
        c, s = np.cos(np.radians(turn)), np.sin(np.radians(turn))
        u, v = self.x - x, self.y - y
        return np.hypot((u * c - v * s) / a, (u * s + v * c) / b) < 1

    def box(self, x, y, width, height, radius):
        u, v = np.abs(self.x - x) - width / 2 + radius, np.abs(self.y - y) - height / 2 + radius
        return np.hypot(np.maximum(u, 0), np.maximum(v, 0)) < radius

    def polygon(self, *points):
        image = Image.new("1", self.x.shape[::-1])
        ImageDraw.Draw(image).polygon([(x * FINE, y * FINE) for x, y in points], fill=1)
        return np.array(image)

    def melted(self, mask, by):
        return metal.blur(mask.astype(float), by * FINE) > 0.5

    def part(self, mask, colors, bulge, line=3, shadow=0.35):
        bulge *= FINE
        inside = np.clip(metal.depth(mask, bulge) / bulge, 0, 1)
        nx, ny, nz = metal.normals(metal.blur(np.sqrt(1 - (1 - inside) ** 2) * bulge, bulge * 0.14))
        light = np.clip(0.36 + 0.42 * (-0.35 * nx + 0.7 * ny + 0.75 * nz) + 0.2 * np.clip(-ny - 0.55, 0, 1), 0, 1)
        shine = np.clip((np.clip(-0.36 * nx + 0.6 * ny + 0.71 * nz, 0, 1) ** 40) * 1.3, 0, 0.9)[..., None]
        below = metal.blur(np.roll(mask, 6 * FINE, 0).astype(float), 4 * FINE)
        self.canvas[..., :3] *= 1 - shadow * below[..., None] * rgb("#90e0ff")
        if line:
            metal.over(self.canvas, rgb(colors[0][1]) * 0.55, line * FINE + 0.5 - metal.depth(~mask, line * FINE + 2))
        metal.over(self.canvas, metal.colors(colors, light) * (1 - shine) + shine, mask.astype(float))

    def flat(self, amount, color):
        metal.over(self.canvas, rgb(color), amount.astype(float))

    def dim(self, light):
        """Shade is warm."""
        self.canvas[..., :3] *= np.clip(light, 0, 1)[..., None] ** np.array([0.7, 1.5, 1])

    def bulb(self, x, y, radius):
        self.flat(np.exp(-((self.x - x) ** 2 + (self.y - y) ** 2) / (radius * 2) ** 2) * 0.9, "#ffc23a")
        self.flat(self.oval(x, y, radius, radius), "#ffe98a")
        self.flat(self.oval(x, y - 1, radius * 0.7, radius * 0.7), "#ffffff")

    def picture(self):
        return metal.to_image(self.canvas, FINE)


def duck(is_hit):
    t = Toy(300, 290)
    tail = t.polygon((30, 190), (4, 104), (110, 160))
    t.part(t.melted(t.oval(140, 208, 122, 72) | tail | t.oval(200, 200, 70, 66), 7), YELLOW, 60, 4)
    tuft = t.oval(172, 26, 9, 20, 25) | t.oval(190, 24, 8, 19, -8)
    t.part(t.melted(t.oval(184, 96, 68, 66) | tuft, 2), YELLOW, 58, 4)
    t.part(t.oval(246, 130 if is_hit else 122, 32, 13, -24 if is_hit else -6), ORANGE, 12)
    t.part(t.melted(t.oval(254, 106, 38, 14, 12) | t.oval(232, 104, 18, 19), 3), ORANGE, 14)
    t.flat(np.exp(-((t.x - 184) ** 2 + (t.y - 122) ** 2) / 17**2) * 0.6, "#ff5a3a")
    if is_hit:
        t.flat(t.oval(200, 80, 22, 4.5, 45) | t.oval(200, 80, 22, 4.5, -45), "#2a0c14")
    else:
        t.part(t.oval(200, 78, 19, 24), WHITE, 12, 2, 0.1)
        t.part(t.oval(205, 80, 12, 16), BLACK, 10, 0, 0)
        t.flat(t.oval(201, 72, 5, 6) | t.oval(210, 87, 2.2, 2.2), "#ffffff")
    for radius, colors in ((46, RED), (32, WHITE), (17, RED)):
        t.part(t.oval(124, 204, radius, radius), colors, 8, 3 if radius == 46 else 0, 0.15)
    return t.picture()


def faded(picture):
    """In the colour of the night."""
    gray, alpha = picture.convert("LA").split()
    night = ImageOps.colorize(gray, "#0c0630", "#8c84dc")
    night.putalpha(alpha)
    return night


def title():
    t = Toy(860, 190)
    t.part(t.box(430, 95, 848, 178, 80), YELLOW, 12, 4)
    t.part(t.box(430, 95, 816, 146, 66), ramp("#04082e", "#081a66", "#0c2c9a", "#1444c0", "#5a9aff"), 12)
    board = t.picture()
    put(board, metal.lettering("DUCK SPLASH", metal.GOLD, 800, "#2cc0ff"), 0, 0)
    return board


def gun():
    """Seen from behind, its nozzle at the top."""
    t = Toy(300, 440)
    t.part(t.box(150, 176, 112, 200, 14), GREEN, 50)
    t.part(t.melted(t.polygon((72, 40), (228, 40), (196, 112), (104, 112)), 3), ORANGE, 34)
    t.part(t.oval(150, 40, 84, 28), YELLOW, 12)
    t.part(t.oval(150, 38, 64, 16), BLUE, 6, 2)
    t.part(t.box(150, 118, 132, 26, 12), YELLOW, 12)
    t.part(t.melted(t.polygon((60, 166), (240, 166), (294, 250), (294, 436), (6, 436), (6, 250)), 6), VIOLET, 40, 4)
    t.part(t.oval(150, 236, 54, 54), YELLOW, 12)
    t.part(t.oval(150, 236, 41, 41), BLUE, 36, 2)
    for x in (56, 244):
        t.bulb(x, 246, 10)
    return t.picture()


def drop():
    t = Toy(60, 80)
    t.part(t.melted(t.oval(30, 52, 23, 23) | t.polygon((30, 2), (50, 42), (10, 42)), 1.5), BLUE, 20, 2)
    return t.picture()


def jet():
    t = Toy(120, 460)
    up = 1 - t.y / 460
    across = np.abs(t.x - 60 - 4 * up * np.sin(t.y / 19)) / (13 + 26 * up**2 + 4 * up * np.sin(t.y / 11))
    ends = np.clip(t.y / 30, 0, 1)
    t.flat(np.clip((1.25 - across) * 4, 0, 0.9) * ends, "#1a9cff")
    t.flat(np.clip((0.9 - across) * 5, 0, 1) * ends, "#9ceaff")
    t.flat(np.clip((0.4 - across) * 5, 0, 1) * ends, "#ffffff")
    return t.picture()


def splash():
    t, random = Toy(380, 380), np.random.default_rng(3)
    mask = t.oval(190, 190, 70, 70)
    for i in range(13):
        turn, reach = i * 360 / 13 + random.uniform(-7, 7), random.uniform(105, 162)
        c, s = np.cos(np.radians(turn)), -np.sin(np.radians(turn))
        mask |= t.oval(190 + c * reach / 2, 190 + s * reach / 2, reach / 2, 13, turn)
        mask |= t.oval(190 + c * reach, 190 + s * reach, 21, 16, turn)
    t.part(t.melted(mask, 4), ramp("#0a6ae0", "#3ab8ff", "#a8f0ff", "#e4fcff", "#ffffff"), 16, 2)
    return t.picture()


def tile(toy, width):
    """The middle of three that were drawn side by side: it joins itself."""
    return toy.picture().crop((width, 0, 2 * width, toy.x.shape[0] // FINE))


def wave(top, middle, bottom):
    t = Toy(3 * 200, 420)
    down = t.y - 14 - 40 * np.abs(np.sin(t.x / 200 * np.pi)) ** 0.9
    metal.over(t.canvas, metal.colors([(0, top), (0.25, middle), (1, bottom)], np.clip(down / 300, 0, 1)), down * FINE)
    for depth, strength in ((52, 0.2), (104, 0.1)):
        t.flat(np.clip(5 - np.abs(down - depth), 0, 1) * strength, "#ffffff")
    t.flat(np.clip(7 - np.abs(down - 5), 0, 1), "#e8fdff")
    t.flat(np.clip(2.2 - np.abs(down + 2), 0, 1), "#0a2a7a")
    return tile(t, 200)


def awning():
    t = Toy(3 * 240, 190)
    t.flat(np.clip((185 - t.y) / 60, 0, 1) * 0.5, "#0a0220")
    for i in range(1, 5):
        t.part(t.box(60 + i * 120, 20, 118, 280, 58), (RED, WHITE)[i % 2], 40, 2, 0)
    t.dim(0.55 + t.y / 130)
    t.part(t.box(360, 58, 900, 34, 4), YELLOW, 12)
    for x in range(30, 720, 60):
        t.bulb(x, 58, 9)
    return tile(t, 240)


def counter():
    t = Toy(3 * 240, 440)
    for i in range(1, 5):
        t.part(t.box(60 + i * 120, 240, 118, 480, 4), (RED, WHITE)[i % 2], 10, 2, 0)
    t.dim(0.92 - t.y / 800)
    t.part(t.box(360, 40, 900, 72, 4), ramp("#2a0c02", "#6a2c0a", "#b8641e", "#e09a44", "#ffdca0"), 20, 3, 0.7)
    t.part(t.box(360, 88, 900, 32, 4), YELLOW, 12, 3, 0.7)
    for x in range(30, 720, 60):
        t.bulb(x, 88, 8)
    return tile(t, 240)


def curtain():
    y, x = np.mgrid[0:1:270j, 0:1:960j]
    folds = np.abs(np.sin((x * 6 + 0.08 * np.sin(y * 5 + x * 17)) * np.pi)) ** 0.7
    image = metal.colors(RED, folds * 0.6 * (1 - 0.35 * np.abs(y - 0.4)))
    image = np.where((x > 0.955)[..., None], metal.colors(YELLOW, np.sin((x - 0.955) / 0.045 * np.pi) * 0.8), image)
    return Image.fromarray((np.clip(image, 0, 1) * 255).astype(np.uint8))


def flags():
    t = Toy(720, 170)

    def rope(x):
        return 12 + 66 * (1 - (x / 360 - 1) ** 2)

    for i, x in enumerate(range(50, 700, 78)):
        corners = (x - 31, rope(x - 31)), (x + 31, rope(x + 31)), (x, rope(x) + 76)
        t.part(t.polygon(*corners), (YELLOW, BLUE, RED, GREEN)[i % 4], 7, 2)
    t.flat(np.clip(3 - np.abs(t.y - rope(t.x)), 0, 1), "#ffe9b0")
    return t.picture()


def sign(colors):
    t = Toy(260, 260)
    t.part(t.oval(130, 130, 122, 122), YELLOW, 16, 4)
    t.part(t.oval(130, 130, 94, 94), colors, 14)
    for turn in np.arange(16) * np.pi / 8:
        t.bulb(130 + 108 * np.cos(turn), 130 + 108 * np.sin(turn), 6.5)
    return t.picture()


def wheel():
    t = Toy(640, 640)
    r, turn = np.hypot(t.x - 320, t.y - 320), np.arctan2(t.y - 320, t.x - 320)
    spokes = np.abs(np.sin(turn * 8)) * r / 8 < 2.2
    lines = (spokes & (r < 300)) | (np.abs(r - 300) < 4) | (np.abs(r - 250) < 2.5) | (np.abs(r - 120) < 2.5) | (r < 22)
    t.flat(metal.blur(lines.astype(float), 12), "#ff4ad0")
    t.flat(lines, "#d890ff")
    for i in range(32):
        t.bulb(320 + 300 * np.cos(i * np.pi / 16), 320 + 300 * np.sin(i * np.pi / 16), 4 + 3 * (i % 2 == 0))
    return t.picture()


def sky():
    scene = Scene((1920, 1080), ["#0a0636", "#3a1288", "#d0449a", "#3a1288", "#0a0636"], 5)
    scene.specks(200, "#ffffff", (0.6, 1.6), 0.4)
    scene.glow(0, 0.46, 0.4, "#ff9a3a", 0.35)
    scene.specks(40, "#ffc86a", (10, 30), 0.5, rings=True)
    return scene.picture().convert("RGB")


if __name__ == "__main__":
    pictures = {"duck": duck(False), "duck-hit": duck(True), "gun": gun(), "drop": drop(), "jet": jet(),
                "splash": splash(), "awning": awning(), "counter": counter(), "curtain": curtain(), "flags": flags(),
                "wave-back": wave("#3ab4ff", "#1462dc", "#0a1e7a"), "wave-front": wave("#4ce6ff", "#129cf0", "#0a3ab0"),
                "sign-blue": sign(BLUE), "sign-violet": sign(VIOLET), "wheel": wheel(),
                "title": title()}
    pictures["duck-missed"] = faded(pictures["duck"])
    if len(sys.argv) > 1:
        pictures |= {name: metal.glazed(Image.open(Path(sys.argv[1]) / f"{code}.webp")) for name, code in PROPS.items()}
    for name, picture in pictures.items():
        keep(picture, name)
    sky().save(metal.CONTENT / "duckshooter/pictures/duckshooter/sky.jpg", quality=86)
    icon = pictures["duck"].resize((256, 247), Image.LANCZOS)
    icon.save(metal.CONTENT.parent / "server/data/web/minigames/minigame-duck.webp", quality=90)
    metal.save(ImageOps.pad(icon, (metal.SYMBOL, metal.SYMBOL)), "symbols/pictures/symbol/duck")
