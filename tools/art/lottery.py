#!/usr/bin/python3
"""The lottery: a glass drum of numbered balls on a rose stage, its tickets and badges, and the pictures of the
machines that take part, which the local server hands out."""
import json
import math
import re

import numpy as np
from PIL import Image, ImageDraw, ImageFont

from scene import Scene, framed, load, metal, put, wide

ROSE, GEMS, GOLD = metal.GEMS["rose"], metal.GEMS, metal.GOLD
DARK = "#360020"
SERVER = metal.CONTENT.parent / "server/data"
BALLS = [("7", GEMS["ruby"]), ("21", GEMS["sapphire"]), ("3", GOLD), ("12", GEMS["emerald"]), ("9", GEMS["amethyst"]), ("5", ROSE)]
RESTING = [(-100, -112), (0, -150), (100, -112), (-146, -30), (-48, -58), (48, -58), (146, -30), (-84, 34), (8, 28), (96, 46)]


def keep(image, key):
    metal.save(image, f"lottery/pictures/lottery/{key}")


def shape(size, paint):
    mask = Image.new("L", size)
    paint(ImageDraw.Draw(mask))
    return np.array(mask) > 127


def cast(size, paint, ramp, bevel, **more):
    """A glossy piece of half that size."""
    return metal.to_image(metal.enamel(shape(size, paint), ramp, bevel, line_color=DARK, **more), 2)


def sphere(size):
    y, x = np.mgrid[1 : -1 : size * 1j, -1 : 1 : size * 1j]
    r = np.hypot(x, y)
    return x, y, r, np.sqrt(np.clip(1 - r * r, 0, 1)), np.clip((0.985 - r) * size / 2, 0, 1)


def picture(color, alpha):
    return Image.fromarray((np.clip(np.dstack([color, alpha]), 0, 1) * 255).astype(np.uint8))


def ball(number, ramp):
    x, y, r, z, inside = sphere(256)
    light = np.clip(-0.35 * x + 0.5 * y + 0.75 * z, 0, 1)
    color = metal.colors(ramp, 0.14 + 0.52 * light + 0.2 * np.clip(r - 0.6, 0, 1) * np.clip(x - y, 0, 2))
    spot = np.clip((0.54 - r) * 90, 0, 1)[..., None]
    color = color * (1 - spot) + spot * (0.72 + 0.3 * light)[..., None]
    color += np.exp(-((x + 0.4) ** 2 + (y - 0.62) ** 2) / 0.03)[..., None] * 0.8
    whole = picture(color * np.clip((1 - r) * 14, 0.35, 1)[..., None], inside)
    ImageDraw.Draw(whole).text((128, 130), number, DARK, ImageFont.truetype(metal.DISPLAY, 104 - 18 * len(number[1:])), "mm")
    return wide(whole, 104)


def ring(size, thick, lamps):
    """A gold hoop set with lamps."""
    s = size * 2

    def paint(pen):
        pen.ellipse((24, 24, s - 24, s - 24), outline=255, width=thick * 2)

    hoop = cast((s, s), paint, GOLD, thick * 0.8, line=7)
    reach = size / 2 - 12 - thick / 2
    for i in range(lamps):
        turn = math.tau * i / lamps
        put(hoop, lamp(int(thick * 1.3)), reach * math.sin(turn), reach * math.cos(turn))
    return hoop


def lamp(size):
    x, y, r, z, inside = sphere(size)
    return picture(metal.colors([(0, "#ff2a98"), (0.5, "#ffb0dc"), (0.7, "#ffffff"), (1, "#ffffff")], 1 - r), np.clip((1 - r) * 2.1, 0, 1) ** 2)


def drum_parts():
    x, y, r, z, inside = sphere(430)
    back = picture(metal.colors([(0, "#14042e"), (0.5, "#4a1080"), (1, "#d860e0")], r**4 * 0.7 + np.clip(-y, 0, 1) * 0.3), inside * 0.94)
    gleam = np.exp(-(((r - 0.8) / 0.07) ** 2)) * np.clip((y - x) * 1.6 - 1.0, 0, 1)
    gleam += np.exp(-(((r - 0.86) / 0.03) ** 2)) * np.clip((x - y) * 1.2 - 0.9, 0, 1) + r**8 * 0.3 + np.clip(y - x, 0, 1) * 0.1
    glass = Image.new("RGBA", (490, 490))
    put(glass, picture(np.ones((430, 430, 3)), np.clip(gleam, 0, 0.85) * inside), 0, 0)
    put(glass, ring(490, 26, 16), 0, 0)

    def foot(pen):
        pen.polygon([(320, 30), (560, 30), (660, 230), (220, 230)], 255)
        pen.rounded_rectangle((70, 200, 810, 330), 56, 255)

    stand = cast((880, 430), foot, ROSE, 30, line=7, rim=14, drop=12)
    for across in (-120, -60, 0, 60, 120):
        put(stand, lamp(40), across, -26)
    return {"stand": stand, "back": back, "glass": glass} | {f"ball-{i}": ball(*kind) for i, kind in enumerate(BALLS)}


def tumble(number, rest, seconds, chance):
    """From its place, round and round inside the glass, and back."""
    steps = round(seconds / 0.11)
    turn, places = math.atan2(rest[1], rest[0]), [[0, [0, 0]]]
    for step in range(1, steps - 1):
        turn += chance.uniform(0.7, 1.3)
        reach = 150 if number % 3 else chance.uniform(30, 110)
        places.append([round(seconds * step / steps, 2), [round(reach * math.cos(turn) - rest[0]), round(reach * math.sin(turn) - rest[1])]])
    return {"position": places + [[seconds, [0, 0], "OutBounce"]], "rotation": [[0, 0], [seconds, 720 if number % 2 else -720, "OutQuad"]]}


def drum():
    """Large for the popups; the indicator's is the same with pictures of its own size."""
    chance = np.random.default_rng(3)
    for key, part in drum_parts().items():
        keep(part, f"drum/{key}")
        keep(wide(part, part.width / 3), f"icon/{key}")
    balls = {f"ball{i}": rest for i, rest in enumerate(RESTING)}
    bones = {"stand": {"position": [0, -240]}, "globe": {"position": [0, 50]}}
    bones |= {name: {"in": "globe", "position": rest, "rotation": int(chance.integers(-35, 35))} for name, rest in balls.items()}

    def slots(folder, scale):
        parts = [("stand", "stand", "stand"), ("back", "globe", "back")]
        parts += [(name, name, f"ball-{i % len(BALLS)}") for i, name in enumerate(balls)] + [("glass", "globe", "glass")]
        return {name: {"bone": bone, "sprite": f"lottery/{folder}/{key}", "scale": scale} for name, bone, key in parts}

    def hop(i):
        start = round(0.08 * i, 2)
        return {"position": [[start, [0, 0]], [round(start + 0.25, 2), [0, 16 + 5 * i], "OutQuad"], [round(start + 0.8, 2), [0, 0], "OutBounce"]]}

    animations = {
        "hop": {"length": 2.6, "move": {name: hop(i) for i, name in enumerate(balls)}},
        "mix": {"move": {name: tumble(i, rest, 1.9, chance) for i, (name, rest) in enumerate(balls.items())}},
    }
    folder = metal.CONTENT / "lottery/skeletons/lottery"
    folder.mkdir(parents=True, exist_ok=True)
    for name, skeleton in (
        ("Drum", {"size": [490, 640], "bones": bones, "slots": slots("drum", 1), "animations": animations}),
        ("Icon", {"use": "lottery/Drum", "slots": slots("icon", 3)}),
    ):
        (folder / f"{name}.json").write_text(re.sub(r' ("(?:ball\d|slots|animations)")', r"\n  \1", json.dumps(skeleton)) + "\n")


def ticket():
    def paint(pen):
        pen.rounded_rectangle((60, 60, 860, 520), 50, 255)
        for across in (60, 860):
            pen.ellipse((across - 64, 226, across + 64, 354), 0)

    whole = cast((920, 600), paint, ROSE, 20, line=7, rim=14, drop=12)
    pen = ImageDraw.Draw(whole)
    for down in range(52, 240, 24):
        pen.rounded_rectangle((330, down, 336, down + 13), 3, "#ffe9b0")
    put(whole, metal.word("LUCKY", 230), -40, 44)
    put(whole, metal.word("DRAW", 210), -40, -32)
    put(whole, wide(metal.to_image(metal.enamel(metal.star_mask(200, 20), GOLD, 20), 2), 62), 139, 70)
    put(whole, wide(metal.to_image(metal.enamel(metal.star_mask(200, 20), GOLD, 20), 2), 62), 139, -60)
    return whole


def stage(size, light):
    """Spotlights between two curtains, and a row of lamps all around."""
    s = Scene(size, ["#2a0230", "#6a0652", "#98085e", "#2a0228"], 8)
    s.add(np.clip(np.sin(np.arctan2(s.x - light, 0.5 - s.y) * 14) * 3, 0, 1) * 0.07, "#ff9ad8")
    s.glow(light, 0.5, 0.42, "#ff5ab8", 0.5)
    s.specks(60, "#ffd0e6", (1, 2.6))
    s.specks(22, "#a03070", (8, 22), rings=True)
    s.ridge(np.full_like(s.x[:1], 0.86), "#240220", "#ff72b8")
    s.add(np.exp(-(((s.x - light) / 0.36) ** 2) - ((s.y - 0.92) / 0.05) ** 2) * 0.55, "#ff72b8")
    edge, width = s.reach - np.abs(s.x), 0.05 + 0.13 * np.clip(1 - s.y / 0.7, 0, 1) ** 0.6
    velvet = metal.colors(GEMS["ruby"], 0.3 + 0.14 * np.sin(edge / width * 19) - 0.12 * s.y)
    s.cover(np.clip((width + 0.03 - edge) * 16, 0, 0.5), "#12000e")
    s.cover((width - edge) * size[1], velvet)
    swag = 0.035 + 0.05 * np.abs(np.cos(s.x / s.reach * math.pi * 3.5))
    s.cover(np.clip((swag + 0.03 - s.y) * 16, 0, 0.5), "#12000e")
    s.cover((swag + 0.006 - s.y) * size[1], "#ffc436")
    s.cover((swag - s.y) * size[1], metal.colors(GEMS["ruby"], 0.32 + 0.12 * np.sin(s.y / swag * 14)))
    whole = framed(s.picture(0.35), 56, 20)
    for across in np.linspace(-1, 1, 25) * (size[0] / 2 - 70):
        for up in (-1, 1):
            put(whole, lamp(40), across, up * (size[1] / 2 - 10))
    return whole


def badge(place, ramp):
    star = metal.to_image(metal.enamel(metal.star_mask(560, 30, 14, 0.8), ramp, 22, line=8, drop=10, line_color=DARK), 2)
    put(star, cast((400, 400), lambda pen: pen.ellipse((26, 26, 374, 374), 255), ROSE, 14, line=6), 0, 0)
    put(star, metal.word(place, 160, ramp), 0, 0)
    return star


def plate():
    return cast((380, 160), lambda pen: pen.rounded_rectangle((41, 41, 339, 119), 39, 255), metal.ONYX, 5, line=4, rim=6)


def machines():
    folder = SERVER / "web/lottery"
    folder.mkdir(exist_ok=True)
    for machine in json.loads(re.sub(r"//.*", "", (SERVER / "lottery.json").read_text()))["machines"]:
        name, sign = machine["name"], machine["symbolName"]
        tile = load(f"lobby/pictures/tiles/{name}/small")
        hero = load(f"lobby/pictures/tiles/{name}/hero")
        put(tile, wide(hero, 200 * hero.width / max(hero.size)), 0, 46)
        title = load(f"lobby/pictures/tiles/{name}/name")
        put(tile, wide(title, min(290, 160 * title.width / title.height)), 0, -64)
        wide(tile, 260).save(folder / f"lottery-{name}.webp", quality=90)
        picture_of_sign = load(f"{name.lower()}/pictures/{name}/main/Symbols_Sprite/{sign}")
        wide(picture_of_sign, 110).save(folder / f"lottery-{name}-{sign}.webp", quality=90)


if __name__ == "__main__":
    drum()
    keep(ticket(), "ticket")
    keep(wide(ticket(), 100), "icon/ticket")
    keep(plate(), "icon/plate")
    keep(ring(440, 34, 18), "ring")
    keep(stage((1700, 900), -0.55), "stage")
    keep(metal.lettering("LUCKY|DRAW", GOLD, 520, "#ff6ac8", DARK), "title")
    for number, (place, ramp) in enumerate((("1st", GOLD), ("2nd", metal.SILVER), ("3rd", metal.BRONZE)), 1):
        keep(badge(place, ramp), f"place-{number}")
    machines()
