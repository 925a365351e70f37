#!/usr/bin/python3
"""Draws the spin button of automatic spins and of the first-time experience, and the banners for five and six of a kind."""
import sys
from pathlib import Path

ROOT = Path(__file__).resolve().parents[2]
sys.path.insert(0, str(ROOT / "tools/kit"))
import draw
import metal

for name, color, icon in (("auto", "purple", "stop"), ("first", "gold", "rotate")):
    for state, suffix, scale in (("normal", "", 1.4), ("pressed", "-pressed", 1.33)):
        picture = draw.with_icon(draw.button(color, state, (272, 272), 126, 16, 14), icon, scale)
        picture.save(f"machine/{name}{suffix}", ROOT / "content/machine/pictures")

for number, ramp in ((5, "sapphire"), (6, "ruby")):
    metal.save(metal.word(str(number), 270, metal.GEMS[ramp], rim=16), f"machine/pictures/machine/kind-{number}")
metal.save(metal.word("OF A KIND", 820, rim=9), "machine/pictures/machine/of-a-kind")
