#!/usr/bin/python3
"""The pages of the lobby's promo boxes, which the local server hands out.

    tools/art/promoboxes.py EMOJI     EMOJI: the folder of the 3D pictures, named by code point
"""
import sys
from pathlib import Path

from PIL import Image, ImageDraw, ImageFont

from lobby import MACHINES
from scene import Scene, draw, load, metal, put, rays, rendered, symbol, wide

SIZE = (440, 300)
FOLDER = metal.CONTENT.parent / "server/data/web/boxes"


def sky(colors, light):
    scene = Scene(SIZE, colors, 3)
    scene.glow(0.4, 0.45, 0.45, light, 0.7)
    scene.specks(26, "#ffffff", (0.8, 2.2))
    picture = scene.picture()
    put(picture, wide(rays(), 620), 120, 10)
    return picture


def page(name, ground, hero, title, call, color="#12b03a"):
    """A hero on the right, a title on the left, and below it what a tap does."""
    put(ground, wide(hero, min(230, 250 * hero.width / hero.height)), 108, 6, -5)
    put(ground, wide(title, 290), -80, 48)
    font = ImageFont.truetype(metal.DISPLAY, 26)
    width = round(font.getlength(call)) + 44
    button = draw.Picture(width, 52)
    button.rect(0, 0, width, 52, 26, "#fff3c4")
    button.rect(3, 3, width - 6, 46, 23, button.linear(["#9cf05a 0", f"{color} .55", "#066a22 1"]))
    put(ground, rendered(button), -80, -74)
    ImageDraw.Draw(ground).text((140, 233), call, "#ffffff", font, "ms", stroke_width=3, stroke_fill="#0a2c12")
    FOLDER.mkdir(exist_ok=True)
    ground.convert("RGB").save(FOLDER / f"box-{name}.jpg", quality=90)


def feature(name, colors, light, hero, title, call):
    page(name, sky(colors, light), hero, metal.lettering(title, metal.GOLD, 420, light, colors[0]), call)


if __name__ == "__main__":
    def emoji(code):
        return metal.glazed(Image.open(Path(sys.argv[1]) / f"{code}.webp"))

    for name in ("CinderOrchard", "Wyrmhoard", "Tidewhisper", "FuseGulch", "OwlwickHollow"):
        parts = f"lobby/pictures/tiles/{name}"
        ground = sky([MACHINES[name].line, MACHINES[name].light, MACHINES[name].line], MACHINES[name].light)
        page(name.lower(), ground, load(f"{parts}/hero"), load(f"{parts}/name"), "PLAY NOW")
    feature("store", ["#04281a", "#0a8a4a", "#04281a"], "#7aff6a", symbol("coins/5"), "COIN|STORE", "TAKE A LOOK")
    feature("profile", ["#06104a", "#1a5ad8", "#06104a"], "#4cc0ff", symbol("lion"), "YOUR|PAGE", "PICK A FACE")
    feature("rush", ["#3a1200", "#b8500a", "#3a1200"], "#ffb43a", emoji("26cf-fe0f"), "DAILY|RUSH", "GO MINING")
    feature("lottery", ["#360020", "#c0147a", "#360020"], "#ff6ac8", load("lottery/pictures/lottery/ticket"), "LUCKY|DRAW", "SEE THE POT")
    feature("deals", ["#3c0220", "#b80c34", "#3c0220"], "#ff8a2a", symbol("moneybag"), "TODAY'S|DEALS", "SHOW ME")
    feature("connect", ["#02243a", "#067488", "#02243a"], "#6affe0", symbol("shield"), "KEEP IT|SAFE", "CONNECT")
    feature("rate", ["#40063c", "#b0187c", "#40063c"], "#ffa0c8", symbol("heart"), "HAVING|FUN?", "TELL US")
    feature("playwell", ["#1c0650", "#5a18b0", "#1c0650"], "#e05aff", symbol("hourglass"), "PLAY|WELL", "READ MORE")
