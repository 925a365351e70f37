#!/usr/bin/python3
"""The royal chests: the two kinds that the kit lacks, the shadow of an empty slot, and the name."""
from PIL import Image

from lobby import metal

import models

FOLDER = "royalchests/pictures/royalchests"
KINDS = {"platinum": (metal.GEMS["emerald"], metal.PLATINUM), "diamond": (metal.GEMS["amethyst"], metal.GOLD)}


def silhouette():
    shape = Image.open(metal.CONTENT / "kit/pictures/chest/silver.webp").convert("RGBA")
    shape = shape.resize((190, 151), Image.LANCZOS)
    shadow = Image.blend(Image.new("RGB", shape.size, "#3a1c78"), shape.convert("L").convert("RGB"), 0.16)
    shadow.putalpha(shape.getchannel("A"))
    return shadow


if __name__ == "__main__":
    metal.save(silhouette(), f"{FOLDER}/silhouette")
    metal.save(metal.lettering("ROYAL CHEST", metal.GOLD, 900, "#ff2c6a"), f"{FOLDER}/title")
    for name, (wood, trim) in KINDS.items():
        models.save_chest(wood, trim, f"{FOLDER}/{name}")
