#!/usr/bin/python3
"""The royal chests: the kit's three and two of their own, each with its crown, the shadow of an empty slot, and the name."""
from PIL import Image, ImageFilter

from scene import load, metal, symbol, wide

import models

FOLDER = "royalchests/pictures/royalchests"
KINDS = {"platinum": (metal.GEMS["emerald"], metal.PLATINUM), "diamond": (metal.GEMS["amethyst"], metal.GOLD)}


def silhouette():
    shape = Image.open(metal.CONTENT / "kit/pictures/chest/silver.webp").convert("RGBA")
    shape = shape.resize((190, 151), Image.LANCZOS)
    shadow = Image.blend(Image.new("RGB", shape.size, "#3a1c78"), shape.convert("L").convert("RGB"), 0.16)
    shadow.putalpha(shape.getchannel("A"))
    return shadow


def crowned(chest, x, y, turn):
    """The crown tells them from all other treasure. It lies with its middle at x, y from the top left."""
    crown = symbol("crown")
    crown = wide(crown.crop(crown.getbbox()), 150).rotate(turn, Image.BICUBIC, expand=True)
    place = (x - crown.width // 2, y - crown.height // 2)
    shade = Image.new("L", chest.size)
    shade.paste(crown.getchannel("A").point(lambda a: a * 0.75), (place[0], place[1] + 6))
    shadow = Image.new("RGBA", chest.size, (20, 4, 30, 0))
    shadow.putalpha(shade.filter(ImageFilter.GaussianBlur(5)))
    chest.alpha_composite(shadow)
    chest.alpha_composite(crown, place)
    return chest


if __name__ == "__main__":
    metal.save(silhouette(), f"{FOLDER}/silhouette")
    metal.save(metal.lettering("ROYAL CHEST", metal.GOLD, 900, "#ff2c6a"), f"{FOLDER}/title")
    for name, (wood, trim) in KINDS.items():
        models.save_chest(wood, trim, f"{FOLDER}/{name}")
    for name in ("bronze", "silver", "gold", *KINDS):
        plain = f"{FOLDER}/{name}" if name in KINDS else f"kit/pictures/chest/{name}"
        metal.save(crowned(load(plain), 252, 88, 8), f"{FOLDER}/{name}")
        metal.save(crowned(load(f"{plain}-open"), 226, 232, -8), f"{FOLDER}/{name}-open")
