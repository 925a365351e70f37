#!/usr/bin/python3
"""The title of a new tier, and the shields in the size that it is celebrated with."""
import sys
from pathlib import Path

from PIL import Image

sys.path.insert(0, str(Path(__file__).resolve().parents[1] / "kit"))
import metal

if __name__ == "__main__":
    metal.save(metal.lettering("NEW STATUS!", metal.GOLD, 960, "#ff8a1a", "#5a0a2e"), "vip/pictures/tiers/title")
    for tier in range(1, len(metal.SHIELDS) + 1):
        metal.save(metal.rank(tier), f"vip/pictures/tiers/{tier}")
    metal.save(Image.open(metal.CONTENT / "wot/pictures/wot/full.webp").resize((128, 128), Image.LANCZOS), "vip/pictures/tiers/wheel")
