#!/usr/bin/python3
"""The leaderboards in crimson and laurel: an arena under floodlights, rows, medals, the podium and the ten places."""
import math

import numpy as np
from PIL import Image, ImageDraw

from scene import draw, metal, put, wide
from draw import plate

FOLDER = metal.CONTENT / "leaderboards/pictures"
METALS = [metal.GOLD, metal.SILVER, metal.BRONZE]
WINE = "#3a0418"


def keep(image, key):
    metal.save(image, f"leaderboards/pictures/leaderboards/{key}")


def disc(size, ramp, rim_ramp=metal.GOLD):
    y, x = np.mgrid[-1.24 : 1.3 : size * 2j, -1.27 : 1.27 : size * 2j]
    unit = size / 100
    return metal.to_image(metal.enamel(np.hypot(x, y) < 0.9, ramp, 14 * unit, line=2.4 * unit, rim=9 * unit, drop=4 * unit, rim_ramp=rim_ramp, line_color=WINE), 2)


def medal(place, size):
    own = METALS[place - 1] if place <= 3 else None
    picture = disc(size, own or metal.GEMS["ruby"], own or metal.GOLD)
    number = metal.word(str(place), 300, metal.SILVER if place <= 3 else metal.GOLD, line=14, line_color=WINE)
    put(picture, wide(number, size * (0.52 if place < 10 else 0.42) * number.width / number.height), 0, 0)
    return picture


def laurel(size):
    mask = Image.new("L", (size * 2, size * 2))
    for side in (-1, 1):
        for step in range(8):
            angle = math.radians(-78 + step * 18)
            for lean in (-0.62, 0.5):
                x, y, towards = math.cos(angle) * 0.72, math.sin(angle) * 0.72, angle + math.pi / 2 + lean
                outline = [(t, math.sin(t * math.pi) * 0.21 * edge) for edge in (1, -1) for t in np.linspace(0, 1, 14)[::edge]]
                leaf = [(size * (1 + side * (x + 0.27 * (t * math.cos(towards) - w * math.sin(towards)))),
                         size * (1 - y - 0.27 * (t * math.sin(towards) + w * math.cos(towards)))) for t, w in outline]
                ImageDraw.Draw(mask).polygon(leaf, 255, 0, 3)
    return metal.to_image(metal.enamel(np.array(mask) > 127, metal.GOLD, 18, line=6, drop=8, line_color=WINE), 2)


def bar(top, bottom, edge):
    picture = draw.Picture(160, 90)
    picture.rect(2, 6, 156, 82, 24, picture.linear(["#14020a 0", "#14020a 1"]))
    picture.rect(2, 3, 156, 82, 24, picture.linear([f"{edge} 0", f"{top} 1"]))
    picture.rect(5, 6, 150, 76, 21, picture.linear([f"{top} 0", f"{bottom} 1"]))
    picture.rect(10, 9, 140, 32, 16, picture.linear(["#ffffff 0 .22", "#ffffff 1 .02"]))
    return picture


if __name__ == "__main__":
    keep(metal.lettering("LEADER|BOARDS", metal.GOLD, 620, "#ff3a4a", WINE), "title")
    for name in ("daily", "weekly"):
        keep(metal.lettering(f"{name.upper()} RESULTS", metal.GOLD, 860, "#ff3a4a", WINE), f"{name}-results")
    for place in (1, 2, 3):
        keep(medal(place, 100), f"medal-{place}")
    keep(disc(92, metal.ONYX, metal.GEMS["ruby"]), "badge")
    keep(disc(92, metal.GEMS["emerald"]), "badge-own")
    wreath = laurel(520)
    keep(wreath, "laurel")
    for place in range(1, 11):
        picture = wreath.copy()
        put(picture, medal(place, 380), 0, 0)
        keep(picture, f"place-{place}")
    for name, colors in {"row": ("#7a1434", "#4c0a24", "#b83a58"), "row-top": ("#d02848", "#8a0c30", "#ffd65a"), "row-own": ("#24b448", "#0a6a2c", "#e8ffa0")}.items():
        bar(*colors).save(f"leaderboards/{name}", FOLDER)
    plate((240, 240), 40, ("#4a0820", "#2e0418", "#1e0210"), "#c8203c", 8).save("leaderboards/panel", FOLDER)
    plate((240, 240), 26, ("#e03450", "#a81434", "#5a061e"), "#ff8a5a", 7).save("leaderboards/step", FOLDER)

    sky = [(0, "#16020e"), (0.35, "#40061e"), (0.62, "#7a0c2c"), (0.8, "#b81c34"), (1, "#2a0412")]
    far = ["#ffb83a", "#ff5a6a", "#ffe27a", "#ff8a3a", "#ffffff"]
    metal.stage(sky, ["#ffb83a", "#ff4a5a", "#ffe0a0"], far, "#300414", 5).save(FOLDER / "leaderboards/arena.jpg", quality=86)
