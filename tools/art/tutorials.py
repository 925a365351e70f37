#!/usr/bin/python3
"""The guide of new players: a fairy, her pointing hand and her greeting.

    tools/art/tutorials.py EMOJI     EMOJI: the folder of the 3D pictures, named by code point
"""
import sys
from pathlib import Path

from PIL import Image

sys.path.insert(0, str(Path(__file__).resolve().parents[1] / "kit"))
import metal

if __name__ == "__main__":
    for name, code in {"fairy": "1f9da-1f3fc-200d-2640-fe0f", "hand": "1f446"}.items():
        metal.save(metal.glazed(Image.open(Path(sys.argv[1]) / f"{code}.webp")), f"tutorials/pictures/guide/{name}")
    metal.save(metal.lettering("WELCOME!", metal.GOLD, 820, "#ff4ac8"), "tutorials/pictures/guide/welcome")
