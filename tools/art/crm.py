#!/usr/bin/python3
"""Paints the promotional popups' pictures and cuts their film, which the local server hands out.

Usage: crm.py [NAME...], a name being one of BOARDS, or details, or film. The film needs ffmpeg.
"""
import subprocess
import sys
import tempfile

import numpy as np
from PIL import Image, ImageChops, ImageDraw, ImageFont

from scene import Scene, draw, load, metal, put, rendered, symbol, wide

WEB = metal.CONTENT.parent / "server/data/web/promos"
BOARD = (1440, 880)
INNER = (1360, 780)  # what the frame holds; things may stick out of it
SKIES = {
    "violet": (["#1c0650", "#5a18b0", "#2a0868"], "#e05aff"),
    "ruby": (["#3c0220", "#a80c34", "#4a0420"], "#ff8a2a"),
    "ocean": (["#041650", "#0c4cb4", "#061c60"], "#3ad8ff"),
    "jade": (["#02281e", "#087a4a", "#03301e"], "#b4ff4a"),
    "rose": (["#40063c", "#b0187c", "#4a0648"], "#ffa0c8"),
    "amber": (["#3a1002", "#a04406", "#401404"], "#ffd23a"),
    "teal": (["#02243a", "#067488", "#03283e"], "#6affe0"),
}


def keep(image, name):
    WEB.mkdir(parents=True, exist_ok=True)
    image.save(WEB / f"promo-{name}.webp", quality=84, method=4, alpha_quality=90)


def sky(size, color, x, y=0.48):
    """A burst of light around x, y, in pixels from the middle and in heights from the top."""
    colors, light = SKIES[color]
    s = Scene(size, colors, len(color))
    dx, dy = s.x - x / size[1], s.y - y
    beams = np.clip(np.sin(np.arctan2(dy, dx) * 16) * 5, 0, 1)
    s.add(beams * np.exp(-np.hypot(dx, dy) * 2.6) * 0.42, light)
    s.glow(x / size[1], y, 0.34, light, 0.6)
    s.glow(x / size[1], y, 0.16, "#ffffff", 0.4)
    s.specks(size[0] // 60, light, (4, 13), rings=True)
    s.specks(size[0] // 24, "#ffffff", (0.5, 1.2))
    return s.picture(0.45)


def framed(picture, size, radius, rim):
    mask = Image.new("L", picture.size)
    ImageDraw.Draw(mask).rounded_rectangle((14, 14, picture.width - 15, picture.height - 19), radius, fill=255)
    picture.putalpha(ImageChops.darker(mask, picture.getchannel("A")))
    whole = Image.new("RGBA", size)
    put(whole, picture, 0, 0)
    put(whole, rendered(draw.frame(picture.size, radius, rim)), 0, 0)
    return whole


def thing(name):
    if name.startswith("goldrush/"):
        return load(f"goldrush/pictures/{name}")
    return load(f"lobby/pictures/{name}") if name.startswith("tiles/") else symbol(name)


def arrange(base, things, x=0):
    for name, width, dx, y, *turn in things:
        put(base, wide(thing(name), width), x + dx, y, *turn)
    return base


def board(color, x, things, title=None, note=""):
    """The note stands below the title."""
    whole = arrange(framed(sky(INNER, color, x), BOARD, 56, 18), things, x)
    if title:
        text, width, tx, ty = title
        put(whole, wide(metal.lettering(text, glow=SKIES[color][1]), width), tx, ty)
    if note:
        font = ImageFont.truetype(str(metal.CONTENT / "kit/fonts/text.ttf"), 36)
        at = (whole.width / 2 + tx, whole.height / 2 - ty + 122)
        ImageDraw.Draw(whole).multiline_text(at, note, "#ffffff", font, "mm", 4, "center", stroke_width=3, stroke_fill="#04104a")
    return whole


HEAP = ("coins/4", 540, 0, -230)
LOOSE = [("coin/02", 90, -250, 200, 20), ("coin/10", 70, 230, 250, -25), ("coin/01", 60, 250, 40, 30)]


def hero(name, left, right, y=60):
    return [(name, 420, 0, y), HEAP, (left, 170, -220, -250, 14), (right, 160, 215, -265, -12), *LOOSE]


def chest(kind, left, right):
    return [HEAP, (f"chest/{kind}-open", 500, 0, 10), (left, 150, -230, -270, 14), (right, 140, 220, -280, -12), *LOOSE]


BOARDS = {
    "dragon": ("amber", -380, [*hero("tiles/Wyrmhoard/hero", "ruby", "emerald"), ("tiles/Wyrmhoard/name", 440, 0, -150)]),
    "news": ("ocean", -380, hero("bell", "sapphire", "diamond")),
    "friends": ("ocean", -380, hero("party", "heart", "thumb")),
    "missions": ("amber", -380, hero("goldrush/miner-large", "goldrush/dynamite", "goldrush/pickaxe", 20)),
    "store": ("violet", -380, hero("moneybag", "amethyst", "diamond")),
    "late": ("violet", -380, hero("hourglass", "moon", "key")),
    "gift": ("rose", -380, hero("gift", "balloon", "heart")),
    "lucky": ("jade", 380, hero("clover", "emerald", "dice")),
    "triple": ("violet", 0, [("coins/3", 330, -540, -340), ("coins/3", 330, 540, -340)]),
    "refill": ("ocean", -380, hero("pig", "cash", "sapphire"), ("QUICK|REFILL", 600, 270, 255)),
    "bet": ("ocean", -380, [("pig", 460, 0, 40), ("coins/1", 290, 10, -205), *LOOSE[:1]], ("BET TOO HIGH", 700, 245, 300),
            "Close this to play on with a lower one,\nor get more coins:"),
    "flash": ("ruby", -380, chest("gold", "ruby", "bolt"), ("FLASH|SALE", 540, 270, 275)),
    "sprint": ("teal", -400, [HEAP, *LOOSE], ("SPIN SPRINT", 800, 230, 325)),
    "hunt": ("amber", 400, [HEAP, *LOOSE], ("WIN HUNT", 700, -230, 325)),
    "bundle": ("rose", 0, [("coins/5", 400, -510, -290), ("chest/silver-open", 330, 530, -260)], ("PARTY PACK", 820, 0, 325)),
    "cinema": ("ocean", 0, [("coins/3", 330, -540, -340), ("moon", 220, 590, 320, -10)]),
}


def details():
    for i, (color, pile, width) in enumerate((("ocean", "coins/2", 270), ("ruby", "chest/gold-open", 250), ("jade", "coins/4", 290))):
        card = framed(sky((400, 560), color, 0, 0.36), (400, 560), 36, 10)
        keep(arrange(card, [(pile, width, 0, 70)]), f"card-{i + 1}")
    keep(rendered(draw.button("green", size=(480, 140))), "button-green")
    for name, width in (("rocket", 420), ("trophy", 420)):
        keep(wide(symbol(name), width), name)
    duck = Image.open(WEB.parent / "minigames/minigame-duck.webp")
    keep(duck, "duck")
    metal.save(duck, "crm/pictures/crm/duck")
    for name in ("bomb", "ticket"):
        metal.save(symbol(name), f"crm/pictures/crm/{name}")
    metal.save(board("ocean", -380, hero("mailbox", "letter", "heart")), "crm/pictures/crm/mail")


def scene(machine, color):
    star = f"tiles/{machine}/hero"
    width = min(330, 390 * thing(star).width / thing(star).height)
    things = [("coins/4", 330, -340, -200), ("coins/4", 330, 340, -200), (star, width, 0, 70), (f"tiles/{machine}/name", 380, 0, -130)]
    return arrange(sky((960, 540), color, 0, 0.4), things)


def film():
    shots = [scene(*shot) for shot in (("MoonVault", "ocean"), ("CinderOrchard", "ruby"), ("Tidewhisper", "teal"), ("Wyrmhoard", "amber"))]
    keep(shots[0], "cover")
    with tempfile.TemporaryDirectory() as folder:
        inputs, graph, last = [], [], "s0"
        for i, shot in enumerate(shots):
            shot.convert("RGB").save(f"{folder}/{i}.png")
            inputs += ["-i", f"{folder}/{i}.png"]
            graph.append(f"[{i}]scale=1920:-1,zoompan=z=1+on/700:x=(iw-iw/zoom)/2:y=(ih-ih/zoom)/2:d=72:s=768x432:fps=30[s{i}]")
            if i:
                graph.append(f"[{last}][s{i}]xfade=circleopen:duration=0.4:offset={2 * i}[f{i}]")
                last = f"f{i}"
        music = metal.CONTENT / "kit/sounds/music/celebration.ogg"
        subprocess.run(
            ["ffmpeg", "-v", "error", "-y", *inputs, "-stream_loop", "-1", "-i", music, "-filter_complex", ";".join(graph),
             "-map", f"[{last}]", "-map", f"{len(shots)}:a", "-af", "afade=out:st=7:d=1", "-t", "8", "-c:v", "libx264",
             "-preset", "fast", "-crf", "29", "-pix_fmt", "yuv420p", "-c:a", "aac", "-b:a", "64k", WEB / "promo-worlds.mp4"],
            check=True,
        )


if __name__ == "__main__":
    for name in sys.argv[1:] or [*BOARDS, "details", "film"]:
        if name in BOARDS:
            keep(board(*BOARDS[name]), name)
        else:
            {"details": details, "film": film}[name]()
