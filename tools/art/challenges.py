#!/usr/bin/python3
"""Challenges in jade and gold, with a target and a trophy; and the pictures that the local server hands out for them."""
import numpy as np
from PIL import Image, ImageChops, ImageDraw

from crm import board, sky
from scene import metal, symbol, wide
from draw import plate

FOLDER = metal.CONTENT / "challenges/pictures"
WEB = metal.CONTENT.parent / "server/data/web/challenges"
ICONS = "target slot moneybag clover trophy diamond dice crown cherry".split()
JADE, LIGHT = ("#0c8a54", "#065c3a", "#033422"), "#8cff6a"


def save(image, name):
    metal.save(image, f"challenges/pictures/challenges/{name}")


def serve(image, name):
    WEB.mkdir(exist_ok=True)
    image.save(WEB / f"challenge-{name}.webp", quality=86, method=4)


def rounded(picture, radius):
    mask = Image.new("L", (picture.width * 2, picture.height * 2))
    ImageDraw.Draw(mask).rounded_rectangle((0, 0, mask.width - 1, mask.height - 1), radius * 2, fill=255)
    picture.putalpha(ImageChops.darker(mask.resize(picture.size, Image.LANCZOS), picture.getchannel("A")))
    return picture


def check():
    mask = Image.new("L", (512, 512))
    pen, points = ImageDraw.Draw(mask), [(120, 260), (215, 350), (392, 140)]
    pen.line(points, fill=255, width=92, joint="curve")
    for x, y in points:
        pen.ellipse((x - 45, y - 45, x + 45, y + 45), fill=255)
    return metal.to_image(metal.enamel(np.asarray(mask) > 127, metal.GEMS["emerald"], 40, line=8, rim=18, drop=14, line_color="#00220e"), 4)


def medal():
    """What a challenge's icon stands on."""
    mask = Image.new("L", (600, 600))
    ImageDraw.Draw(mask).ellipse((52, 44, 548, 540), fill=255)
    deep = [(0, "#010e08"), (0.35, "#032c1c"), (0.6, "#065c3a"), (0.85, "#14a060"), (1, "#b8ffd0")]
    return metal.to_image(metal.enamel(np.asarray(mask) > 127, deep, 70, line=8, rim=30, drop=14, line_color="#00220e"), 2)


def fill(name, width, height, light, middle, dark):
    """A progress bar's filling, as long as the bar."""
    (FOLDER / f"challenges/{name}.svg").write_text(
        f'<svg xmlns="http://www.w3.org/2000/svg" width="{width}" height="{height}"><linearGradient id="g" x2="0" y2="1">'
        f'<stop stop-color="{light}"/><stop offset=".45" stop-color="{middle}"/><stop offset="1" stop-color="{dark}"/></linearGradient>'
        f'<rect width="{width}" height="{height}" rx="{height / 2}" fill="url(#g)"/>'
        f'<rect x="{height / 3:.0f}" y="{height / 10}" width="{width - height * 2 // 3}" height="{height / 4}" rx="{height / 8}" fill="#fff" opacity=".45"/></svg>\n')


if __name__ == "__main__":
    for name, text, width in (("title", "CHALLENGE", 700), ("complete", "CHALLENGE|COMPLETE!", 760), ("milestone", "MILESTONE!", 760), ("how", "HOW TO PLAY", 760)):
        save(metal.lettering(text, metal.GOLD, width, "#12b03a", "#00220e"), name)
    save(check(), "check")
    save(medal(), "medal")
    save(wide(Image.open(metal.CONTENT / "kit/pictures/coin.webp").convert("RGBA"), 104), "coin")
    plate((400, 400), 48, JADE, LIGHT, 10).save("challenges/panel", FOLDER)
    plate((200, 140), 30, ("#065c3a", "#043f29", "#022418"), "#3cd878", 4).save("challenges/card", FOLDER)
    fill("fill", 704, 60, "#ffe97a", "#ffb21a", "#d86a00")
    fill("fill-small", 146, 32, "#a8f860", "#38b81c", "#0c7a14")

    for name in ICONS:
        serve(wide(symbol(name), 256), name)
    serve(rounded(sky((1060, 660), "jade", 0, 0.3), 34), "reward")
    serve(rounded(sky((1340, 760), "jade", -400, 0.42), 34), "info")
    things = [("target", 420, 0, 60), ("coins/4", 540, 0, -230), ("trophy", 190, -220, -240, 14), ("medal-1", 160, 215, -265, -12)]
    board("jade", -380, things).save(WEB.parent / "promos/promo-challenge.webp", quality=84, method=4, alpha_quality=90)
