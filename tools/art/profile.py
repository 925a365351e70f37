#!/usr/bin/python3
"""The signs on the player's page, and the countries' flags.

    tools/art/profile.py EMOJI FLAGS     EMOJI: the folder of the 3D pictures, named by code point
                                         FLAGS: the folder of the npm package flag-icons
"""
import io
import json
import shutil
import subprocess
import sys
from pathlib import Path

from PIL import Image

sys.path.insert(0, str(Path(__file__).resolve().parents[1] / "kit"))
import metal

SIGNS = {"cake": "1f382", "globe": "1f30d", "calendar": "1f4c6", "male": "2642-fe0f", "female": "2640-fe0f"}


def flags(package):
    for country in json.loads((package / "country.json").read_text()):
        if not country["iso"] or "." in country["name"]:
            continue
        drawn = subprocess.check_output(["rsvg-convert", "-w", "72", "-h", "54", package / country["flag_4x3"]])
        metal.save(Image.open(io.BytesIO(drawn)).convert("RGBA"), f"flags/pictures/Sprites/flags/{country['name']}")
    shutil.copy(package / "LICENSE", metal.CONTENT / "flags/LICENSE.txt")


if __name__ == "__main__":
    emoji = Path(sys.argv[1])
    for name, code in SIGNS.items():
        sign = metal.glazed(Image.open(emoji / f"{code}.webp")).resize((128, 128), Image.LANCZOS)
        metal.save(sign, f"profile/pictures/profile/{name}")
    metal.save(metal.glazed(Image.open(emoji / "1f5d1-fe0f.webp")), "profile/pictures/profile/bin")
    flags(Path(sys.argv[2]))
