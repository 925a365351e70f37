#!/usr/bin/python3
"""The pictures of the app's general popups and rewards.

Usage: app.py FOLDER, the assets of the unpacked npm package @lobehub/fluent-emoji-3d.
"""
import sys
from pathlib import Path

from PIL import Image

sys.path.insert(0, str(Path(__file__).resolve().parents[1] / "kit"))
from metal import CONTENT, glazed

PICTURES = {"megaphone": "1f4e3", "monkey": "1f648", "barrier": "1f6a7", "tools": "1f6e0-fe0f", "tent": "1f3aa"}

folder = CONTENT / "app/pictures/dialogs"
folder.mkdir(parents=True, exist_ok=True)
for name, code in PICTURES.items():
    glazed(Image.open(Path(sys.argv[1]) / f"{code}.webp")).save(folder / f"{name}.webp", quality=90)
