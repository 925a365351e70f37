#!/usr/bin/python3
"""The pictures of linking an account and of signing out.

    tools/art/accounts.py EMOJI     EMOJI: the folder of the 3D pictures, named by code point
"""
import sys
from pathlib import Path

from PIL import Image

sys.path.insert(0, str(Path(__file__).resolve().parents[1] / "kit"))
import draw
import metal

PICTURES = {"link": "1f517", "door": "1f6aa", "wave": "1f44b", "warning": "26a0-fe0f"}

if __name__ == "__main__":
    for name, code in PICTURES.items():
        picture = metal.glazed(Image.open(Path(sys.argv[1]) / f"{code}.webp"))
        metal.save(picture, f"accounts/pictures/accounts/{name}")
    for color in ("blue", "purple"):
        draw.ball(color, 208, 12).save(f"accounts/badge-{color}", metal.CONTENT / "accounts/pictures")
