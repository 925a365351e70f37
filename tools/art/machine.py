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

BODY = {"line_color": "#5a0a2e", "is_whole": True}  # as titles of great wins have it
for number, ramp in ((5, "sapphire"), (6, "ruby")):
    picture = metal.word(str(number), 430, metal.GEMS[ramp], rim=16, **BODY)
    metal.save(picture, f"machine/pictures/machine/kind-{number}")
metal.save(metal.word("OF A KIND", 1000, rim=22, **BODY), "machine/pictures/machine/of-a-kind")
