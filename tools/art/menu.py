#!/usr/bin/python3
"""The pictures of settings, help, about and rate us.

    tools/art/menu.py EMOJI     EMOJI: the folder of the 3D pictures, named by code point
"""
import sys
from pathlib import Path

from PIL import Image

from scene import metal

PICTURES = {"sound": "1f50a", "music": "1f3b7", "vibrations": "1f4f3", "speed": "26a1", "screen": "1f5a5-fe0f",
            "bonuses": "1f381", "promotions": "1f514", "questions": "1f4a1", "book": "1f4d6", "support": "1f48c",
            "love": "1f929", "pencil": "1f4dd"}

if __name__ == "__main__":
    for name, code in PICTURES.items():
        metal.save(metal.glazed(Image.open(Path(sys.argv[1]) / f"{code}.webp")), f"menu/pictures/menu/{name}")
