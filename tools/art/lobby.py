#!/usr/bin/python3
"""Paints the lobby: its background, the sections, and for every machine a poster, big and small, still and animated.

Usage: lobby.py [PART...], a part being one of names, posters, sections, background, details. Posters and sections use
what names has made. A new machine is one more entry in MACHINES.
"""
import json
import math
import sys
from dataclasses import dataclass
from pathlib import Path
from typing import Callable

import numpy as np
from PIL import Image, ImageDraw, ImageFilter, ImageFont

from scene import Scene, draw, framed, load, metal, put, rays, rendered, rgb, symbol, wide

BUNDLE = metal.CONTENT / "lobby"
PICTURES = BUNDLE / "pictures"


def keep(image, key):
    metal.save(image, f"lobby/pictures/{key}")


def heap(picture, height, seed, coin=62):
    w, h = picture.size
    put(picture, metal.pile(w * 0.7, height, seed, (int(w * 1.6), int(height + 130)), coin), 0, (height + 60 - h) / 2)
    return picture


# --- the machines' worlds -----------------------------------------------------------------------------------------


def moonlight(size):
    s = Scene(size, ["#08084a", "#1a24a8", "#5a5cf8", "#d8c4ff"], 4)
    s.specks(90, "#ffffff", (0.5, 1.3), 0.6)
    s.glow(0, 0.34, 0.3, "#ffd87a", 0.55)
    for foot, pace, color in ((0.56, 11, "#a8a4ff"), (0.67, 8, "#7c84f4"), (0.8, 6, "#4a58d8")):
        s.ridge(foot - 0.06 * np.abs(np.sin(s.x[:1] * pace + 3 * s.line(3))) ** 0.6, color, "#ffffff")
    return heap(s.picture(), size[1] * 0.2, 31)


def embers(size):
    s = Scene(size, ["#3a0210", "#9c0a1c", "#d8280c", "#5a0408"], 2)
    s.glow(0, 0.34, 0.3, "#ff9a1a", 0.8)
    tongues = s.noise(7, 3) * 1.5 + s.y * 1.5 - 1.42
    fire = [(0, "#c81408"), (0.25, "#ff6a08"), (0.55, "#ffc41e"), (1, "#fff6b4")]
    s.cover(tongues * 14, metal.colors(fire, np.clip(tongues * 1.5, 0, 1)))
    s.cover((s.noise(9, 3) * 0.9 + s.y * 2.2 - 2.2) * 16, "#7a0608")
    s.specks(60, "#ffc44a", (0.7, 2.2), 0.7)
    return s.picture()


def cave(size):
    s = Scene(size, ["#1a0406", "#6a1408", "#b8480a", "#2a0804"], 3)
    s.glow(0, 0.38, 0.3, "#ffc23a", 1)
    for depth, color, teeth in ((0.2, "#4a1208", 23), (0.1, "#1e0606", 15)):
        spikes = np.abs((s.x[:1] * teeth / 2 + s.line(3)) % 1 - 0.5) * 2
        s.ridge(depth * (0.2 + spikes * s.line(8) * 1.4) + (s.x[:1] / s.reach) ** 4 * 0.3, color, "#ff8a1a", hangs=True)
    s.specks(40, "#ffe27a", (0.6, 1.6))
    return heap(s.picture(), size[1] * 0.36, 12)


def reef(size):
    s = Scene(size, ["#3ae6f0", "#0aa2dc", "#0654b4", "#04206a"], 5)
    shafts = np.sin(np.arctan2(s.x + 0.1, s.y + 0.3) * 26) * 0.5 + 0.5
    s.add(shafts**3 * np.exp(-s.y * 2.6) * 0.55, "#e0ffff")
    s.add(np.exp(-np.abs(s.noise(6, 22, 2) - 0.5) * 26) * np.exp(-s.y * 9) * 0.7, "#ffffff")
    s.ridge(0.62 + 0.16 * s.line(4), "#064a9c", "#2ac8e8")
    for _ in range(14):
        foot, top = s.random.uniform(-1, 1) * s.reach, s.random.uniform(0.5, 0.8)
        sway = foot + 0.014 * np.sin(s.y * 34 + foot * 50)
        width = 0.022 * np.sqrt(np.clip((s.y - top) * 4, 0, 1))
        s.cover((width - np.abs(s.x - sway)) * size[1], s.random.choice(["#0cb88a", "#087a7a", "#e04aa0"]))
    s.ridge(0.88 + 0.08 * s.line(3), "#c89a5a", "#fff0b4")
    s.specks(26, "#d8ffff", (3, 11), 0.8, rings=True)
    return s.picture(0.4)


def canyon(size):
    s = Scene(size, ["#5a1a8a", "#f0487a", "#ffb02a", "#ffd86a", "#c85a14"], 6)
    s.glow(0, 0.42, 0.3, "#ffe27a", 0.6)
    s.disc(0, 0.4, min(0.3, s.reach * 0.7), "#fff2b0")
    for foot, height, color in ((0.6, 0.2, "#c8482a"), (0.72, 0.17, "#7a2018")):
        table = np.clip((s.line(6, 2) - 0.5 + 0.2 * (s.x[:1] / s.reach) ** 2) * 12, 0, 1)
        s.ridge(foot - height * table + 0.02 * s.line(18), color, "#ffb04a")
    s.ridge(0.8 + 0.05 * s.line(3), "#4a1410", "#ff8a3a")
    return s.picture()


def forest(size):
    s = Scene(size, ["#12043a", "#4a14a0", "#9a2cd8", "#140836"], 7)
    s.glow(0, 0.34, 0.3, "#3affd0", 0.6)
    s.specks(50, "#ffffff", (0.5, 1.1), 0.5)
    for color, width, places in (("#3a1088", 0.014, (-0.62, -0.36, 0.42, 0.66)), ("#14052e", 0.04, (-0.94, 0.92))):
        for place in places:
            trunk = place * s.reach + 0.018 * np.sin(s.y * 9 + place * 20)
            s.cover((width * (0.8 + s.y**3) - np.abs(s.x - trunk)) * size[1], color)
    s.ridge(0.02 + 0.12 * s.line(12) + (s.x[:1] / s.reach) ** 2 * 0.1, "#14052e", "#7a3cf0", hangs=True)
    s.add(np.clip(s.noise(3, 10) - 0.35, 0, 1) * np.exp(-(((s.y - 0.7) / 0.14) ** 2)), "#6affe0")
    s.ridge(0.8 + 0.08 * s.line(4), "#0c1a34", "#3affa0")
    s.specks(34, "#e6ff7a", (1, 2.6))
    return s.picture()


@dataclass
class Machine:
    title: str
    letters: list  # a ramp
    line: str  # around them
    light: str
    world: Callable
    hero: str
    props: tuple  # upper left, upper right, lower left, lower right
    promise: str


# fmt: off
MACHINES = {
    "MoonVault": Machine("MOON|VAULT", metal.GOLD, "#14043a", "#5a8cff", moonlight, "MoonVault/Hare/whole",
                         ("crown", "MoonVault/Treasures/sapphire", "MoonVault/Vault/treasury", "MoonVault/Treasures/emerald"), "FREE SPINS"),
    "CinderOrchard": Machine("CINDER|ORCHARD", metal.GOLD, "#4a0210", "#ff5a1a", embers, "seven",
                             ("bell", "grapes", "cherry", "watermelon"), "JACKPOT WHEEL"),
    "Wyrmhoard": Machine("WYRM|HOARD", metal.GEMS["ruby"], "#24040a", "#ffb31a", cave, "dragon",
                         ("fire", "amethyst", "ruby", "crown"), "HOLD & SPIN"),
    "Tidewhisper": Machine("TIDE|WHISPER", metal.ICE, "#04205a", "#2ae0ff", reef, "dolphin",
                           ("fish", "turtle", "octopus", "crab"), "720 WAYS"),
    "FuseGulch": Machine("FUSE|GULCH", metal.CREAM, "#3a0c04", "#ff7a1a", canyon, "FuseGulch/Props/Outlaw",
                         ("FuseGulch/Props/Pickaxe", "FuseGulch/Props/Nugget", "moneybag",
                          "FuseGulch/main/Symbols_Sprite/dynamite"), "EXPLODING WILDS"),
    "OwlwickHollow": Machine("OWLWICK|HOLLOW", metal.LIME, "#14043a", "#b04aff", forest, "owl",
                             ("moon", "potion", "mushroom", "orb"), "MYSTERY SPELLS"),
}
# Where the parts stand: x, y, width, turn. From back to front.
BIG = {"Rays": (0, 110, 390, 0), "UpperLeft": (-128, 246, 112, 14), "UpperRight": (130, 240, 112, -14),
       "Hero": (0, 88, 320, 0), "LowerLeft": (-134, -22, 140, 10), "LowerRight": (136, -18, 140, -10),
       "Name": (0, -156, 410, 0)}
SMALL = {"Rays": (0, 20, 260, 0), "UpperLeft": (-106, 108, 70, 14), "UpperRight": (106, 106, 70, -14),
         "Hero": (0, 48, 188, 0), "LowerLeft": (-104, 22, 92, 10), "LowerRight": (106, 24, 92, -10),
         "Name": (0, -64, 280, 0)}  # above the lottery's plate
# fmt: on
SIZES = {  # what it is, where its parts stand, how tall some may be, its still's folder, its animation's
    "big": ((400, 640), BIG, {"Name": 250, "Hero": 390}, "BigMachineIcons", "UnityBigMachineIcons"),
    "small": ((310, 310), SMALL, {"Name": 146, "Hero": 216}, "velmoraicons", "UnityMachineIcons"),
}
SECTIONS = {"jackpots": ("JACKPOTS", metal.GOLD, "#ff5a1a", "#5a0a2e"), "enchanted": ("ENCHANTED", metal.ICE, "#3affd0", "#04204a")}


def names():
    for name, machine in MACHINES.items():
        keep(metal.lettering(machine.title, machine.letters, 430, machine.light, machine.line), f"tiles/{name}/name")
    for theme, (title, ramp, _, line) in SECTIONS.items():
        keep(metal.word(title, 46 * len(title), ramp, line=12, rim=14, line_color=line), f"sections/{theme}-name")
    keep(metal.lettering("COMING|SOON", metal.SILVER, 380), "tiles/coming-soon-name")


def with_promise(picture, machine):
    """What the machine is known for, on a band along the poster's foot."""
    w, h = picture.size
    band = draw.Picture(w, 70)
    band.rect(0, 0, w, 70, 0, band.linear([f"{machine.line} 0 .85", "#06020f 1 .95"]))
    band.rect(0, 0, w, 3, 0, band.linear(["#ffd65a 0 .2", "#fff6c8 .5", "#ffd65a 1 .2"], 1, 0))
    picture.alpha_composite(rendered(band), (0, h - 70))
    font = ImageFont.truetype(metal.DISPLAY, 29)
    ImageDraw.Draw(picture).text((w / 2, h - 28), machine.promise, "#fff3c4", font, "ms")
    return picture


def animated(name, number, size, parts):
    """The template of an icon. Its orders let all tiles share their draw calls."""
    children = [{"name": "Back", "rect": {"size": parts.pop("Back")}}]
    children[0]["Image"] = {"sprite": f"tiles/{name}/{size}", "order": 20, "raycast": False}
    for order, (part, (key, x, y, w, h, turn)) in enumerate(parts.items(), 21):
        picture = {"name": "Picture", "rect": {"anchor": "stretch"}}
        picture["Image"] = {"sprite": key, "order": order, "raycast": False}
        children.append({"name": part, "rect": {"position": [x, y], "size": [w, h]}, "rotation": turn, "children": [picture]})
    children.append({"name": "Sparkles", "use": "tiles/Sparkles", "ParticleSystem": {"shapeSize": list(SIZES[size][0])}})
    file = BUNDLE / "templates" / SIZES[size][4] / name / "unityanimation.json"
    file.parent.mkdir(parents=True, exist_ok=True)
    speed = round(0.9 + 0.04 * number + (0.07 if size == "small" else 0), 2)  # neighbours do not move in step
    lines = ",\n".join("    " + json.dumps(child) for child in children)
    file.write_text(
        f'{{\n  // Written by tools/art/lobby.py.\n  "rect": {{"anchor": "stretch"}},\n'
        f'  "Animator": {{"controller": "tiles/Icon", "speed": {speed}}},\n'
        f'  "MachineIconUnityAnimation": {{"clickAnimationClip": "tiles/IconClick"}},\n'
        f'  "children": [\n{lines}\n  ]\n}}\n'
    )


def posters():
    keep(rays(), "tiles/rays")
    for number, (name, machine) in enumerate(MACHINES.items()):
        keys = {"Rays": "tiles/rays", "Name": f"tiles/{name}/name", "Hero": f"tiles/{name}/hero"}
        keep(wide(symbol(machine.hero), 320), keys["Hero"])
        for part, prop in zip(("UpperLeft", "UpperRight", "LowerLeft", "LowerRight"), machine.props):
            keys[part] = f"tiles/props/{Path(prop).name.lower()}"
            keep(wide(symbol(prop), 144), keys[part])

        for size, (shape, places, tallest, stills, _) in SIZES.items():
            world = machine.world(shape)
            still = framed(with_promise(world, machine) if size == "big" else world)
            keep(still, f"tiles/{name}/{size}")
            parts = {"Back": list(still.size)}
            for part, (x, y, width, turn) in places.items():
                image = load(f"lobby/pictures/{keys[part]}")
                image = wide(image, min(width, tallest.get(part, 1000) * image.width / image.height))
                put(still, image, x, y, turn)
                parts[part] = (keys[part], x, y, *image.size, turn)
            keep(still, f"{stills}/{name}")
            animated(name, number, size, parts)

    s = Scene(SIZES["big"][0], ["#1c0650", "#4a1496", "#2a0a6a", "#12043a"], 9)
    s.image *= (0.55 + 0.6 * np.abs(np.sin(s.x * 30 + np.sin(s.x * 11))) ** 0.7)[..., None]
    s.glow(0, 0.36, 0.26, "#d06cff", 0.8)
    s.specks(40, "#ffffff", (0.5, 1.5))
    keep(framed(s.picture(), metal=draw.SILVER, back=draw.DULL_BACK), "tiles/coming-soon")


# --- sections and background --------------------------------------------------------------------------------------

SECTION = (900, 720)


def sections():
    s = Scene(SECTION, ["#8a0420", "#c8102e", "#6a0218", "#2a0010"], 11)
    s.image *= (0.6 + 0.55 * np.abs(np.sin(s.x * 38 + np.sin(s.x * 13))) ** 0.7)[..., None]
    s.glow(0, 0.05, 0.4, "#ff9a1a", 0.7)
    picture = framed(heap(s.picture(0.3), 40, 5), 48, 12)
    for x in [x for x in range(-400, 401, 40) if abs(x) > 190]:
        bulb = Image.new("RGBA", (40, 40), (255, 200, 70, 0))
        ImageDraw.Draw(bulb).ellipse((8, 8, 32, 32), "#ffc846")
        bulb = bulb.filter(ImageFilter.GaussianBlur(4))
        ImageDraw.Draw(bulb).ellipse((13, 13, 27, 27), "#fffbe0")
        put(picture, bulb, x, SECTION[1] / 2 - 6)
    keep(picture, "sections/jackpots")

    s = Scene(SECTION, ["#04304a", "#066a7a", "#0a3a6a", "#08123a"], 12)
    s.add(np.clip(s.noise(4, 4) - 0.42, 0, 1) * 1.6, "#1ae0b0")
    s.specks(260, "#e0fff4", (0.5, 1.8))
    keep(framed(s.picture(0.3), 48, 12, metal=draw.SILVER, back=draw.DULL_BACK), "sections/enchanted")


def palace(s, horizon, count, heights, color, windows):
    """A skyline of towers with onion domes and spires, and the light in their windows."""
    w, h = s.size
    walls, lights = Image.new("L", (w * 2, h * 2)), Image.new("L", (w * 2, h * 2))
    wall, light = ImageDraw.Draw(walls), ImageDraw.Draw(lights)
    foot = horizon * h * 2
    for i in range(count):
        x, half = (i + s.random.uniform(0.2, 0.8)) / count * w * 2, s.random.uniform(34, 84)
        top = foot - s.random.uniform(*heights) * h * 2
        wall.rectangle((x - half, top, x + half, foot), 255)
        wall.rectangle((x - half * 1.2, top - 4, x + half * 1.2, top + 16), 255)
        wall.rectangle((x - half * 3, foot - heights[0] * h * 1.3, x + half * 3, foot), 255)
        t = np.linspace(0, 1, 30)
        onion = s.random.random() < 0.6
        outline = half * (1.15 * np.sin(math.pi * (0.26 + 0.74 * t) ** 0.8) ** 1.5 * 1.2 if onion else 1.15 * (1 - t) ** 1.5)
        rise = top - t * half * (2.4 if onion else 4)
        wall.polygon([*zip(x - outline - 2, rise), *zip((x + outline + 2)[::-1], rise[::-1])], 255)
        light.ellipse((x - 5, rise[-1] - 12, x + 5, rise[-1] - 2), 255)
        for y in np.arange(top + 44, foot - 30, 66):
            for across in (-0.5, 0, 0.5) if half > 56 else (-0.35, 0.35):
                if s.random.random() < 0.6:
                    at = x + across * half
                    light.rounded_rectangle((at - 7, y, at + 7, y + 30), 7, int(s.random.uniform(130, 255)))
    walls, lights = (np.array(image.resize((w, h), Image.LANCZOS)) / 255 for image in (walls, lights))
    moonlit = np.clip(walls - np.roll(walls, (2, 4), (0, 1)), 0, 1)
    s.cover(walls, color)
    s.add(moonlit * 0.4, "#c08aff")
    s.add((lights + metal.blur(lights, 9) * 1.6) * windows, "#ffb84a")


def background():
    """A city of palaces under veils of light, and the polished terrace from which it is seen."""
    horizon = 0.78
    s = Scene((2520, 1080), ["#0a0634", "#1c0e66", "#481a9a", "#b03ab0", "#ff8aa0", "#ff8aa0"], 21)
    s.specks(900, "#ffffff", (0.4, 1.4), 0.6)
    for color, height, phase in (("#22e6c8", 0.34, 0.4), ("#ff4ad0", 0.26, 2.6), ("#4a8aff", 0.44, 4.4)):
        above = height + 0.07 * np.sin(s.x * 3.1 + phase) + 0.03 * np.sin(s.x * 7.3 + phase * 2) - s.y
        veil = np.where(above > 0, np.exp(-np.abs(above) / 0.11), np.exp(-np.abs(above) / 0.012))
        s.add(veil * (0.25 + s.line(90)) * (0.55 + 0.45 * np.sin(s.x * 2 + phase * 3)) * 0.62, color)
    palace(s, horizon, 34, (0.14, 0.36), "#4a1c92", 0.35)
    s.add(np.exp(-np.abs(s.y - horizon) / 0.09) * 0.35, "#ff6ac0")
    palace(s, horizon, 19, (0.07, 0.3), "#1e0c54", 0.9)

    h = s.size[1]
    near = np.clip((s.y - horizon) / (1 - horizon), 0, 1)
    mirror = s.image[np.clip(2 * horizon * h - np.arange(h), 0, h - 1).astype(int)]
    mirror = np.stack([metal.blur(mirror[..., c], 5) for c in range(3)], -1)
    across, along = s.x / (0.5 + near * 0.9) * 5, np.log(0.3 + near) * 2.6
    checks = metal.blur((np.floor(across + along) + np.floor(across - along)) % 2, 1)
    floor = mirror * (0.6 - 0.3 * near[..., None]) + rgb("#2a0c6a") * (0.35 + 0.3 * checks[..., None])
    s.cover((s.y - horizon) * h, floor)
    s.add(np.exp(-(((s.y - horizon) / 0.003) ** 2)) * 0.9 + np.exp(-np.abs(s.y - horizon) / 0.02) * 0.2, "#ffc45a")
    for color in ("#ffb83a", "#ff5ac0", "#6aa4ff"):
        s.specks(12, color, (8, 26), 0.9, rings=True)
    s.picture(0.45).convert("RGB").save(PICTURES / "lobby/background.jpg", quality=88)


def details():
    """The tabs, and small things of the tiles on the tiles' own page."""
    for name in ("slot", "heart", "compass", "lock", "gift"):
        keep(wide(symbol(name), 256 if name == "gift" else 128), f"lobby/{name}")
    jackpots = Image.new("RGBA", (128, 128))
    put(jackpots, wide(symbol("coins/3"), 125), 0, -31)
    put(jackpots, wide(symbol("seven"), 105), 0, 11)
    keep(jackpots, "lobby/jackpots")
    sparkle = Image.new("RGBA", (64, 64), (255, 255, 255, 0))
    metal.glints(sparkle, [(32, 32, 32)])
    keep(sparkle, "tiles/sparkle")

    rail = draw.panel((200, 200), 44, 6, ["#3a1690 0", "#1c0a56 .3", "#1c0a56 .7", "#12053a 1"], "#8a4af0", 12)
    keep(rendered(rail), "lobby/rail")
    chosen = draw.panel((170, 170), 34, 5, ["#e05aff 0", "#9a2cf0 .4", "#5a14c0 1"], "#ffb4ff", 10)
    keep(rendered(chosen), "lobby/tab")

    badge = draw.ball("green", 96, 6)
    arrow = "M41 24h14v20h13L48 64 28 44h13zM31 67h34v7H31z"
    badge.path(arrow, "#ffffff", stroke="#0a3c14", stroke_width=5, stroke_linejoin="round", paint_order="stroke")
    keep(rendered(badge), "tiles/download")
    for name, color, width in (("track", "#12032e", 26), ("progress", None, 16)):
        ring = draw.Picture(160, 160)
        if color:
            ring.circle(80, 80, 64, color, opacity=0.8)
        ring.circle(80, 80, 64, stroke=color or ring.linear(["#d8ff7a 0", "#2ad04a 1"]), stroke_width=width)
        keep(rendered(ring), f"tiles/{name}")


if __name__ == "__main__":
    for part in sys.argv[1:] or ["names", "posters", "sections", "details", "background"]:
        globals()[part]()
