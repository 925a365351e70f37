#!/usr/bin/python3
"""Draws the spin button as the app shows it during automatic spins and in the first-time experience."""
import sys
from pathlib import Path

ROOT = Path(__file__).resolve().parents[2]
sys.path.insert(0, str(ROOT / "tools/kit"))
import draw

for name, color, icon in (("auto", "purple", "stop"), ("first", "gold", "rotate")):
    for state, suffix, scale in (("normal", "", 1.4), ("pressed", "-pressed", 1.33)):
        picture = draw.with_icon(draw.button(color, state, (272, 272), 126, 16, 14), icon, scale)
        picture.save(f"machine/{name}{suffix}", ROOT / "content/machine/pictures")
