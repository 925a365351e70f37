#!/usr/bin/python3
"""The pictures of a purchase that is under way, or was given up.

    tools/art/purchases.py EMOJI     EMOJI: the folder of the 3D pictures, named by code point
"""
import sys
from pathlib import Path

from PIL import Image

sys.path.insert(0, str(Path(__file__).resolve().parents[1] / "kit"))
import metal

if __name__ == "__main__":
    for name, code in {"bags": "1f6cd-fe0f", "cart": "1f6d2"}.items():
        metal.save(metal.glazed(Image.open(Path(sys.argv[1]) / f"{code}.webp")), f"purchases/pictures/purchases/{name}")
