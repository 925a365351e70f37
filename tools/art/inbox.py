#!/usr/bin/python3
"""The inbox in airmail blue, and the pictures of the local server's letters.

    tools/art/inbox.py EMOJI     EMOJI: the folder of the 3D pictures, named by code point
"""
import io
import shutil
import subprocess
import sys
from pathlib import Path

from PIL import Image

sys.path.insert(0, str(Path(__file__).resolve().parents[1] / "kit"))
import metal
from draw import plate

FOLDER = metal.CONTENT / "inbox/pictures"
WEB = metal.CONTENT.parent / "server/data/web/inbox"
ICONS = {"gift": "gift", "letter": "letter", "dragon": "dragon-head", "clover": "clover", "coins": "moneybag"}

if __name__ == "__main__":
    for name, code in {"full": "1f4ec", "empty": "1f4ed"}.items():
        metal.save(metal.glazed(Image.open(Path(sys.argv[1]) / f"{code}.webp")), f"inbox/pictures/inbox/{name}")
    metal.save(metal.lettering("INBOX", metal.GOLD, 400, "#2ca0ff", "#06124e"), "inbox/pictures/inbox/title")
    plate((1150, 800), 48, ("#123c96", "#0a2268", "#061444"), "#3c9cff", 10).save("inbox/panel", FOLDER)
    plate((1040, 220), 36, ("#2f7ce8", "#1c52bc", "#163c94"), "#7cd0ff", 4).save("inbox/card", FOLDER)
    plate((1040, 220), 36, ("#e044c8", "#8f1fb0", "#5a1290"), "#ffc94a", 7).save("inbox/card-offer", FOLDER)

    WEB.mkdir(exist_ok=True)
    for name, symbol in ICONS.items():
        shutil.copy(metal.CONTENT / f"symbols/pictures/symbol/{symbol}.webp", WEB / f"inbox-{name}.webp")
    shutil.copy(WEB.parent / "minigames/minigame-duck.webp", WEB / "inbox-duck.webp")
    tag = metal.lettering("NEW", metal.GEMS["ruby"], 360, "#ffd84a", "#3a0418")
    tag.resize((130, 130 * tag.height // tag.width), Image.LANCZOS).save(WEB / "inbox-new.webp")
    Image.open(io.BytesIO(subprocess.check_output(["rsvg-convert", FOLDER / "inbox/card-offer.svg"]))).save(WEB / "inbox-offer.webp", quality=92)
