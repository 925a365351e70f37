#!/usr/bin/python3
"""The lights of the bonus wheel, laid over the kit's frame."""
import sys
from pathlib import Path

sys.path.insert(0, str(Path(__file__).resolve().parents[1] / "kit"))
from draw import KIT, Picture, polar

FOLDER = KIT.parent / "engine/pictures"


def lamps(size=480, count=12):
    """Every other lamp of the frame, lit; at half the frame's size."""
    p = Picture(size, size)
    light = p.radial(["#ffffff 0", "#ffffff .22", "#ffe27a .34 .9", "#ff9a1a .6 .4", "#ff9a1a 1 0"])
    for i in range(count):
        p.circle(*polar(size / 2, size / 2, 216, i * 360 / count), 22, light)
    return p


if __name__ == "__main__":
    lamps().save("Bonus/lamps", FOLDER)
