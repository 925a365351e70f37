#!/usr/bin/python3
"""The title and the star of a new level, and the signs of what it improves.

    tools/art/levelup.py EMOJI     EMOJI: the folder of the 3D pictures, named by code point
"""
import sys
from pathlib import Path

from PIL import Image

sys.path.insert(0, str(Path(__file__).resolve().parents[1] / "kit"))
import metal

BENEFITS = {"hourly": "23f0", "store": "1f6cd-fe0f"}  # the others come with their features


def save(image, name):
    metal.save(image, f"levelup/pictures/levelup/{name}")


if __name__ == "__main__":
    save(metal.lettering("LEVEL UP!", metal.GOLD, 860, "#2ca0ff", "#06124e"), "title")
    star = metal.enamel(metal.star_mask(860, 70, inner=0.58), metal.GEMS["sapphire"], 110, line=14, rim=40, drop=26)
    star = metal.to_image(star, 2)
    metal.glints(star, [(226, 110, 46), (370, 210, 30)])
    save(star, "star")
    for name, code in BENEFITS.items():
        save(metal.glazed(Image.open(Path(sys.argv[1]) / f"{code}.webp")).resize((128, 128), Image.LANCZOS), name)
