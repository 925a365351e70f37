#!/usr/bin/python3
"""The coin store: a stall under a striped awning, in teal and gold.

    tools/art/store.py EMOJI     EMOJI: the folder of the 3D pictures, named by code point
"""
import sys
from pathlib import Path

from PIL import Image

sys.path.insert(0, str(Path(__file__).resolve().parents[1] / "kit"))
import draw
import metal
from draw import plate

FOLDER = metal.CONTENT / "store/pictures"
PICTURES = {"store/pictures/store/receipt": "1f9fe", "ads/pictures/ads/tv": "1f4fa"}


def awning(stripes=22, width=120, height=150):
    p = draw.Picture(stripes * width, height + 30)
    cloths = [p.linear(["#5c0418 0", "#d4143c .45", "#ff4a56 .62", "#b80c34 1"]),
              p.linear(["#8a7468 0", "#f3e2c8 .45", "#fffaf0 .62", "#e2c8a4 1"])]
    shadow = p.blur(6)
    flaps = [f"M{i * width} 0h{width}v{height - 44}a{width / 2} 44 0 0 1 {-width} 0Z" for i in range(stripes)]
    p.path("".join(flaps), "#001018", opacity=0.6, filter=shadow, transform="translate(0 12)")
    for i, flap in enumerate(flaps):
        p.path(flap, cloths[i % 2])
        p.path(f"M{i * width} {height - 44}a{width / 2} 44 0 0 0 {width} 0", stroke="#ffc94a", stroke_width=5)
    return p


if __name__ == "__main__":
    for name, code in PICTURES.items():
        metal.save(metal.glazed(Image.open(Path(sys.argv[1]) / f"{code}.webp")), name)
    awning().save("store/awning", FOLDER)
    plate((240, 148), 36, ("#19a7b4", "#0a6480", "#06405e"), "#4ff0e0", 4).save("store/bar", FOLDER)
    plate((240, 148), 36, ("#e044c8", "#8f1fb0", "#5a1290"), "#ffc94a", 7).save("store/bar-badge", FOLDER)
    plate((240, 240), 40, ("#0b5a78", "#06344f", "#04203a"), "#2cd8c8", 7).save("store/card", FOLDER)
    metal.save(metal.lettering("COIN STORE", metal.GOLD, 640, "#00303c", "#04283c"), "store/pictures/store/title")
    metal.save(metal.lettering("MOST|POPULAR", metal.GOLD, 300, "#ff7a1a", "#2a0636"), "store/pictures/store/most-popular")
    metal.save(metal.lettering("BEST|VALUE", metal.GEMS["emerald"], 260, "#5ee84a", "#00220e"), "store/pictures/store/best-value")
    sky = [(0, "#021626"), (0.35, "#04384e"), (0.62, "#075a6a"), (0.8, "#0c7c80"), (1, "#03202e")]
    lamps, far = ["#18c8c0", "#ffc23a", "#2c8cff"], ["#ffb83a", "#4ff0e0", "#ffe27a", "#4aa4ff", "#ffb83a"]
    metal.stage(sky, lamps, far, "#042c3c", 9).save(FOLDER / "store/background.jpg", quality=90)
