#!/usr/bin/python3
"""The scratch card: green felt with clover, covers of foil, and its small picture for the hourly bonus."""
import numpy as np
from PIL import Image, ImageDraw

from scene import Scene, framed, metal, put, symbol, wide


def felt(size):
    scene = Scene(size, ["#0a7a3a", "#12b05a", "#065a34", "#03301e"], 5)
    scene.add(np.clip(np.sin(np.arctan2(scene.x + 0.55, 0.4 - scene.y) * 16) * 3, 0, 1) * 0.06, "#e0ff9a")
    scene.glow(-0.55, 0.35, 0.4, "#c8ff5a", 0.45)
    scene.specks(size[0] // 24, "#eaffc0", (1, 2.6))
    return scene.picture()


def cover(size, ramp, word):
    """Foil with a sheen, and a word pressed into it."""
    y, x = np.mgrid[0 : size[1], 0 : size[0]]
    sheen = 0.62 + 0.16 * np.sin((x + y * 1.3) / 34) + 0.03 * np.random.default_rng(1).random(x.shape)
    picture = Image.fromarray((metal.colors(ramp, sheen) * 255).astype(np.uint8)).convert("RGBA")
    sign = metal.word(word, 400, ramp, line=7, drop=6, line_color="#3a3050")
    put(picture, wide(sign, min(size[0] * 0.74, size[1] * 0.6 * sign.width / sign.height)), 0, 0)
    mask = Image.new("L", (size[0] * 2, size[1] * 2))
    ImageDraw.Draw(mask).rounded_rectangle((0, 0, size[0] * 2 - 1, size[1] * 2 - 1), 44, fill=255)
    picture.putalpha(mask.resize(size, Image.LANCZOS))
    return picture


def keep(image, key):
    metal.save(image, f"scratchcard/pictures/scratchcard/{key}")


if __name__ == "__main__":
    keep(framed(felt((1540, 860)), 56, 16), "card")
    keep(cover((176, 176), metal.SILVER, "?"), "cover")
    keep(cover((270, 176), metal.GOLD, "PRIZE"), "cover-prize")
    keep(cover((300, 150), metal.GEMS["rose"], "BONUS"), "cover-bonus")
    keep(metal.lettering("LUCKY|SCRATCH", metal.GOLD, 560, "#7aff4a", "#043018"), "title")

    small = felt((220, 150))
    put(small, wide(symbol("clover"), 130), -48, 0)
    for y in (30, -30):
        put(small, cover((76, 50), metal.SILVER, "?"), 54, y)
    small = framed(small, 22, 7)
    metal.save(small, "hourlybonus/pictures/hourlybonus/card")
    icon = Image.new("RGBA", (256, 256))
    put(icon, wide(small, 244), 0, 0, 14)
    metal.save(icon.resize((128, 128), Image.LANCZOS), "levelup/pictures/levelup/scratch")
    metal.save(icon, "../server/data/web/inbox/inbox-scratch")
