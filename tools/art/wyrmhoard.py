#!/usr/bin/python3
"""Paints the machine Wyrmhoard: a dragon's cave, lit by lava; its crystal nest in free spins; its vault in the super ones.

Usage: wyrmhoard.py [PART...], a part being one of symbols, frame, logo, caves, popups, loading, pages. Each uses what those
before it have made.
"""
import math
import sys
from pathlib import Path

import numpy as np
from PIL import Image, ImageDraw

sys.path[:0] = [str(Path(__file__).resolve().parents[1] / folder) for folder in ("kit", "slots")]
import draw
import metal
import paytable
from metal import GEMS, GOLD, rgb
from paint import FINE, SHAPES, clouds, crystals, curve, facets, load, polygon, put, square
from paytable import text

OUT = "wyrmhoard/pictures/Wyrmhoard"
SYMBOLS = f"{OUT}/main/Symbols_Sprite"
LINE = "#24040a"

BLOOD = [(0, "#140104"), (0.3, "#4c0410"), (0.55, "#8e0c1c"), (0.75, "#d02a22"), (0.9, "#ff8a4a"), (1, "#ffe8c0")]
JADE = [(0, "#00160f"), (0.3, "#04483a"), (0.55, "#0c9a78"), (0.75, "#3ee0ac"), (0.9, "#b8ffe0"), (1, "#ffffff")]
BASALT = [(0, "#070304"), (0.35, "#1e1214"), (0.6, "#42292a"), (0.85, "#7a5448"), (1, "#c8a080")]
BONE = [(0, "#2a1206"), (0.3, "#8a5a30"), (0.55, "#dcb880"), (0.8, "#fff0cc"), (1, "#ffffff")]
FIRE = [(0, "#5a0400"), (0.3, "#d82400"), (0.55, "#ff7a08"), (0.78, "#ffd23a"), (1, "#fffbd8")]


def save_scene(image, name):
    file = metal.CONTENT / OUT / f"{name}.webp"
    file.parent.mkdir(parents=True, exist_ok=True)
    image.convert("RGB").save(file, quality=72)


def scales(x, y):
    """The light on overlapping scales, one unit wide: from 0 in their gaps to 1 on their tips."""
    light, row = np.zeros(x.shape), np.floor(y * 2)
    for line in (row + 2, row + 1, row, row - 1):  # upper ones lie over lower ones
        u, v = (x + line / 2) % 1 - 0.5, y - line / 2
        d = np.hypot(u, v * 0.86) / 0.56
        face = np.clip(0.25 + v * 1.05 - u * 0.35, 0, 1) * np.clip((1 - d) * 9, 0, 1)
        light = np.where((d < 1) & (v > -0.1), face + 0.25 * np.exp(-(((d - 0.86) / 0.05) ** 2)), light)
    return light


def cast(mask, ramp, bevel, scale=0, depth=0.6, **finish):
    """Enamel, with scales of that size."""
    canvas = metal.enamel(mask, ramp, bevel, **{"line": 9, "drop": 14, "line_color": LINE, **finish})
    if scale:
        y, x = np.indices(mask.shape) / scale
        canvas[..., :3] *= np.where(mask, 1 + depth * (scales(x, y) - 0.62), 1)[..., None]
    return canvas


def flames(reach, tongues, seed):
    """A ring of fire around the middle of a symbol."""
    x, y = square()
    r, angle = np.hypot(x, y), np.arctan2(x, -y)
    licks = np.abs(((angle + (r - reach) * 0.9 * np.sin(angle)) * tongues / (2 * math.pi)) % 1 - 0.5) * 2
    flicker = clouds(np.random.default_rng(seed), (FINE, FINE), (7, 7), 3)
    heat = (reach + (0.99 - reach) * (0.35 + 0.65 * licks**1.5) * (0.6 + 0.6 * flicker) - r) / (0.99 - reach)
    canvas = np.zeros((FINE, FINE, 4))
    metal.over(canvas, metal.colors(FIRE, np.clip(0.28 + heat * 0.95, 0, 1)), heat * 12)
    return metal.to_image(canvas, 3)


def label(image, word, width, y=208, ramp=GOLD):
    return put(image, metal.word(word, width, ramp, line=13, bevel=15, line_color=LINE), 128, y)


# --- symbols ------------------------------------------------------------------------------------------------------


def eye():
    x, y = square()
    canvas = cast(np.abs(x) ** 3.2 + np.abs(y + 0.03) ** 3.2 < 0.86**3.2, JADE, 50, 84, 0.9, rim=20)
    y = y + 0.2 + x * 0.1
    lid = 0.44 * (1 - (x / 0.78) ** 2) - np.abs(y)
    metal.over(canvas, rgb("#02140c"), (lid + 0.11) * 14)
    metal.over(canvas, metal.colors(GOLD, np.clip(0.6 - y * 0.7, 0, 1)), (lid + 0.045) * 200)
    r, angle = np.hypot(x, y), np.arctan2(y, x)
    fibres = 0.06 * np.sin(angle * 37 + 3 * np.sin(angle * 11)) * np.clip(r * 4, 0, 1)
    iris = metal.colors(FIRE, np.clip(1.04 - r * 1.2 + fibres, 0, 1)) * np.clip(0.3 + lid * 9, 0, 1)[..., None]
    metal.over(canvas, iris, lid * 200)
    metal.over(canvas, rgb("#120002"), (0.095 * (1 - (y / 0.4) ** 2) - np.abs(x)) * 200)
    metal.over(canvas, rgb("#ffffff"), (1 - np.hypot((x + 0.2) / 0.11, (y + 0.17) / 0.065)) * 4)
    return label(metal.to_image(canvas, 3), "WILD", 214, 194)


def egg():
    x, y = square()
    y = y + 0.04
    mask = (x / (0.64 + 0.13 * y)) ** 2 + (y / 0.86) ** 2 < 1
    canvas = cast(mask, GEMS["amethyst"], 150, rim=12)
    bulge = np.arcsin(np.clip(x / (0.68 + 0.13 * y), -1, 1))
    canvas[..., :3] *= np.where(mask, 0.5 + 0.95 * scales(bulge * 2.5, y * 4.6 + x * x * 1.6), 1)[..., None]
    image = metal.to_image(canvas, 3)
    metal.glints(image, [(96, 60, 28), (176, 130, 16)])
    return image


def coin():
    """Its face is plain: it bears an amount."""
    x, y = square()
    r = np.hypot(x, y + 0.01)
    canvas = cast(r < 0.78, GOLD, 34, drop=8)
    beads = np.hypot(((np.arctan2(y, x) * 30 / (2 * math.pi)) % 1 - 0.5) * 0.14, r - 0.665) / 0.036
    metal.over(canvas, metal.colors(GOLD, np.clip(1 - beads * 0.7, 0, 1)), (1.15 - beads) * 6)
    metal.over(canvas, metal.colors(GOLD, np.clip(0.45 + y * 0.9, 0, 1)), (0.61 - r) * 200)
    rays = 0.05 * np.sign(np.sin(np.arctan2(y, x) * 12))
    metal.over(canvas, metal.colors(GOLD, np.clip(0.8 - r * 0.5 + rays, 0, 1)), (0.58 - r) * 200)
    image = put(flames(0.76, 17, 3), metal.to_image(canvas, 3), 128, 128)
    metal.glints(image, [(70, 62, 24)])
    return image


def dragon():
    x, y = square()
    image = metal.to_image(cast(np.hypot(x, y + 0.02) < 0.82, BLOOD, 60, 76, 0.8, rim=26), 3)
    return put(image, load("symbols/pictures/symbol/dragon-head"), 124, 114, 252)


def jewel(name, corners, turn, points, inner, seed):
    """A stone in a golden mount, held by claws."""
    metal.gem(corners, 0.46, GEMS[name], f"{SYMBOLS}/{name}", turn=turn, seed=seed)
    around = [(math.pi * i / points, 0.97 if i % 2 == 0 else inner) for i in range(2 * points)]
    outline = [(FINE / 2 * (1 + r * math.sin(a)), FINE / 2 * (0.98 - r * math.cos(a))) for a, r in around]
    mount = metal.to_image(cast(polygon(outline, (FINE, FINE), 12), GOLD, 30, 46, 0.55), 3)
    return put(mount, load(f"{SYMBOLS}/{name}"), 128, 127, 192)


def symbols():
    x, y = square()
    blank = cast(np.abs(x) + np.abs(y) * 0.8 < 0.46, BASALT, 50, 60)
    crown = put(flames(0.5, 11, 8), load("symbols/pictures/symbol/crown"), 128, 112, 236)
    made = {
        "wild": eye(),
        "egg": label(egg(), "FREE SPINS", 250),
        "crown": label(crown, "SUPER", 200, 206),
        "coin": coin(),
        "blank": metal.to_image(blank, 3),
        "dragon": dragon(),
        "ruby": jewel("ruby", 5, 0, 5, 0.7, 4),
        "sapphire": jewel("sapphire", 6, 0, 6, 0.68, 7),
        "emerald": jewel("emerald", 4, 0, 4, 0.64, 9),
    }
    for name, letter, ramp in (
        ("ace", "A", GEMS["amber"]),
        ("king", "K", GEMS["rose"]),
        ("queen", "Q", JADE),
        ("jack", "J", GEMS["sapphire"]),
        ("ten", "10", BONE),
    ):
        mask = metal.fitted(metal.letters(letter, 500, 40, spacing=-12), FINE)
        royal = metal.to_image(cast(mask, ramp, 30, 62, 0.55, rim=14), 3)
        made[name] = put(Image.new("RGBA", royal.size), royal, 128, 128, 250 if len(letter) > 1 else 222)
    for name, image in made.items():
        metal.save(image, f"{SYMBOLS}/{name}")

    plate = draw.Picture(252, 208)
    plate.rect(0, 0, 252, 208, 0, "#1a0404")
    plate.rect(4, 4, 244, 200, 14, plate.radial(["#ff8a1a 0", "#c8260a .55", "#5a060a 1"], r=0.7))
    plate.rect(5, 5, 242, 198, 14, stroke=plate.linear(draw.GOLD), stroke_width=5)
    plate.save("HeldPlate", metal.CONTENT / OUT / "main")


# --- frame and name -----------------------------------------------------------------------------------------------

FRAME, WINDOW = (1400, 810), (70, 142, 1330, 762)  # the reels' window: left, top, right, bottom


def rounded(box, radius, fine):
    image = Image.new("L", (FRAME[0] * fine, FRAME[1] * fine))
    ImageDraw.Draw(image).rounded_rectangle([side * fine for side in box], radius * fine, fill=255)
    return np.array(image) > 127


def talon():
    outline = curve((40, 40), (250, 10), (290, 230)) + curve((290, 230), (200, 120), (40, 150))
    return metal.to_image(cast(polygon(outline, (330, 280), 4), BONE, 36, line=8, drop=10), 3)


def frame():
    """A dragon's hide between golden edges, with a beam for the jackpots; talons hold it from both sides."""
    band = rounded((24, 18, 1376, 796), 46, 2) & ~rounded(np.add(WINDOW, (-9, -9, 9, 9)), 20, 2)
    image = metal.to_image(cast(band, BLOOD, 18, 56, 0.95, line=3, rim=13, drop=4, tall=np.zeros(band.shape)), 2)
    claw = talon()
    for y in (392, 450, 508):
        put(image, claw, 47, y, 92)
        put(image, claw, FRAME[0] - 47, y, 92, flip=True)
    for x in (46, FRAME[0] - 46):
        put(image, load(f"{SYMBOLS}/emerald"), x, 766, 88)
    metal.save(image, f"{OUT}/main/ReelFrame")

    y, x = np.mgrid[0:620, 0:252]
    light = 0.5 * np.sin(y / 620 * math.pi) ** 0.6 * (0.72 + 0.4 * scales(x / 63, y / 63))
    light *= np.clip(np.minimum(x, 251 - x) / 14, 0.25, 1)
    color = metal.colors([(0, "#080203"), (0.3, "#22100f"), (0.6, "#48221a"), (1, "#8a4a28")], light)
    color += np.exp(-(620 - y) / 70)[..., None] * rgb("#5a1402") * 0.7
    metal.save(Image.fromarray((np.clip(color, 0, 1) * 255).astype(np.uint8)), f"{OUT}/main/ReelBack")

    folder = metal.CONTENT / OUT / "main"
    draw.frame_of_any_size(("#a82418", "#4e0c16", "#22040c"), "#ff7a1a").save("Panel", folder)
    glow = draw.Picture(256, 630)
    for width, color, blur in ((38, "#ff3a0a", 11), (16, "#ffa01a", 4), (5, "#fff6c8", 0.5)):
        glow.rect(18, 18, 220, 594, 20, stroke=color, stroke_width=width, filter=glow.blur(blur))
    glow.save("ReelGlow", folder)


def wing(ramp=BLOOD):
    """The right one."""
    size, root, wrist = (1000, 760), (70, 560), (400, 90)
    tips = [(950, 190), (860, 450), (620, 620), (330, 680)]
    outline = curve(root, (250, 420), wrist) + curve(wrist, (700, 50), tips[0])
    for here, there in zip(tips, tips[1:] + [root]):
        outline += curve(here, (np.add(here, there) / 2 * 0.72 + np.multiply(wrist, 0.28)), there)
    image = metal.to_image(cast(polygon(outline, size, 3), ramp, 70, 54, 0.35), 2)
    bones = Image.new("L", size)
    fingers = [curve(wrist, np.add(wrist, tip) / 2 + (50, -60), tip, 90) for tip in tips]
    for bone in [curve(wrist, (250, 420), root, 90), curve(wrist, (400, 50), (350, 26), 90), *fingers]:
        for i, (x, y) in enumerate(bone):
            r = 21 - i * 0.17
            ImageDraw.Draw(bones).ellipse((x - r, y - r, x + r, y + r), fill=255)
    image.alpha_composite(metal.to_image(cast(np.array(bones) > 127, GOLD, 14, line=5, drop=6), 2))
    return image


def winged(middle, width, span, ramp=BLOOD):
    image, right = Image.new("RGBA", (int(span), int(span * 0.42))), wing(ramp)
    for side in (-1, 1):
        put(image, right, span * (0.5 + side * 0.27), span * 0.19, span * 0.46, flip=side < 0)
    return put(image, middle, span / 2, span * 0.225, width)


def logo():
    name = metal.lettering("WYRM|HOARD", GEMS["ruby"], 760, "#ffb31a", LINE)
    metal.save(winged(name, 700, 1300, JADE), f"{OUT}/Logo")


# --- caves --------------------------------------------------------------------------------------------------------

WORLD = (2400, 1440)  # each shape of screen shows its middle
MOODS = {  # rock, light, crystals
    "main": (["#0c0204", "#3a0c0a", "#8a2a0e", "#ff9a3a"], FIRE, GEMS["ruby"]),
    "freespin_mode1": (
        ["#01080e", "#04283a", "#0a6a6e", "#6affd8"],
        [(0, "#022a3a"), (0.35, "#048a9a"), (0.65, "#2af0d0"), (1, "#f0fff8")],
        GEMS["emerald"],
    ),
    "freespin_mode2": (
        ["#08021a", "#2c0a52", "#7a1c9a", "#ffb0f0"],
        [(0, "#3a0450"), (0.35, "#c01ca8"), (0.65, "#ff8a6a"), (1, "#fff8c8")],
        GEMS["amethyst"],
    ),
}


def cave(rock, light):
    random, (w, h) = np.random.default_rng(5), WORLD
    rock = list(zip((0, 0.35, 0.7, 1), rock))
    y, x = np.mgrid[0 : 1 : h * 1j, -1 : 1 : w * 1j]
    image = metal.colors(light, np.clip(0.86 - np.hypot(x * 0.62, (y - 0.62) * 1.25), 0, 1))
    image *= (0.22 + 0.78 * np.exp(-((x / 0.5) ** 2 + ((y - 0.62) / 0.42) ** 2)))[..., None]
    faces, cracks = facets(random, WORLD, 420)
    grain = clouds(random, WORLD, (40, 26), 3)

    def wall(inside, brightness, haze, glow):
        nonlocal image
        tone = brightness * (0.45 + 0.75 * faces + 0.3 * grain) * np.clip(0.35 + cracks / 7, 0, 1)
        color = metal.colors(rock, np.clip(tone + 0.5 * np.exp(-np.abs(inside) / 0.012), 0, 1))
        veins = np.exp(-cracks / 2.2) * np.clip((y - 0.35) * 2.4, 0, 1) * np.clip(grain * 4 - 1.4, 0, 1) * glow
        cover = np.clip(inside * h / 2, 0, 1)[..., None]
        image += (color * (1 - haze) + image * haze + veins[..., None] * metal.colors(light, 0.62) - image) * cover

    def teeth(count):
        wander = clouds(random, (w, 8), (count, 2), 2)[:1]
        return np.abs((x[:1] * count / 2 + wander * 0.8) % 1 - 0.5) ** 1.4 * 2.6 * wander

    wall(np.maximum(0.2 + 0.3 * teeth(19) - y, y - 0.76 + 0.3 * teeth(15)), 0.56, 0.42, 0)
    streaks = clouds(random, WORLD, (150, 5), 3)
    for at in (-0.64, 0.64):  # falls, left and right of the reels
        across = np.abs(x - at - 0.012 * np.sin(y * 11 + at)) / (0.03 + 0.035 * y)
        image += (np.exp(-across / 2.2) * 0.3)[..., None] * metal.colors(light, 0.5)
        cover = np.clip((1 - across + (streaks - 0.5)) * 9, 0, 1)[..., None]
        image += (metal.colors(light, np.clip(0.45 + streaks * 0.75 - across**2 * 0.35, 0, 1)) - image) * cover
    jagged = clouds(random, (8, h), (2, 12), 4)[:, :1] * 0.12
    wall(np.maximum(0.09 + 0.26 * teeth(27) + x**4 * 0.16 - y, (np.abs(x) - 0.7 - jagged) * 0.8), 0.42, 0.04, 1)
    wall(y - 0.78 + 0.05 * teeth(7), 0.4, 0, 1.3)
    image *= (1 - 0.55 * np.clip(np.hypot(x, (y - 0.55) * 1.7) - 0.6, 0, 1))[..., None]
    return Image.fromarray((np.clip(image, 0, 1) * 255 + 0.5).astype(np.uint8)).convert("RGBA")


def caves():
    heap, floor = metal.pile(330, 230, 7, (860, 400), 74), metal.pile(760, 50, 9, (1700, 190), 70)
    guests = dict(zip(MOODS, (load("symbols/pictures/symbol/dragon"), egg(), load("symbols/pictures/symbol/crown"))))
    for mode, (rock, light, crystal) in MOODS.items():
        world, cluster = cave(rock, light), crystals(crystal, 2)
        for name, (w, h) in SHAPES.items():
            left, top = (WORLD[0] - w) // 2, (WORLD[1] - h) // 2
            image = put(world.crop((left, top, left + w, top + h)), floor, w / 2, h - 175)
            for flip, x in ((True, 130), (False, w - 130)):
                put(image, cluster, x, h - 500, 430 if not flip else 330, flip=flip)
                put(image, heap, x, h - 270, flip=flip)
            put(image, guests[mode], 140, h - 470, 290, flip=True)
            for stone, x, y, turn in (("ruby", 70, 250, 15), ("sapphire", 215, 215, -12), ("emerald", w - 190, 330, 20)):
                put(image, load(f"symbols/pictures/symbol/{stone}"), x, h - y, 84, turn)
            metal.glints(image, [(90, h - 275, 30), (w - 128, h - 640, 40), (w - 60, h - 360, 26), (190, h - 340, 22)])
            save_scene(image, f"{mode}/{name}")


# --- popups, loading, paytable ------------------------------------------------------------------------------------


def popups():
    """The crests that stand on them, each with its title."""
    head, crown = dragon(), load("symbols/pictures/symbol/crown")
    minted = put(coin(), load("symbols/pictures/symbol/dragon-head"), 128, 124, 140)
    for name, title, middle, ramp in (
        ("FreeSpins", "FREE SPINS", egg(), JADE),
        ("SuperSpins", "SUPER SPINS", crown, GEMS["amethyst"]),
        ("Respins", "HOLD & SPIN", minted, BLOOD),
        ("Mini", "MINI JACKPOT", load(f"{SYMBOLS}/emerald"), GEMS["emerald"]),
        ("Minor", "MINOR JACKPOT", load(f"{SYMBOLS}/sapphire"), GEMS["sapphire"]),
        ("Major", "MAJOR JACKPOT", crown, GEMS["amethyst"]),
        ("Grand", "GRAND JACKPOT", head, BLOOD),
    ):
        crest = put(Image.new("RGBA", (860, 410)), winged(middle, 300, 860, ramp), 430, 180)
        put(crest, metal.word(title, 66 * len(title) - 6 * (len(title) - 10) ** 2, rim=9, line_color=LINE), 430, 345)
        metal.save(crest, f"{OUT}/Crests/{name}")


def loading():
    image = load(f"{OUT}/main/Background")
    put(image, load(f"{OUT}/Logo"), 960, 430, 1300)
    for name, x, turn in (("egg", 680, 10), ("dragon", 1240, -10), ("wild", 960, 0)):
        put(image, load(f"{SYMBOLS}/{name}"), x, 760, 220, turn)
    save_scene(image, "Sprites/Loading/Wyrmhoard_loading_bg")


class Pages(paytable.Pages):
    ways = "Lines pay from left to right and from right to left. Line wins are added together."

    def __init__(self, definition):
        super().__init__(definition)
        self.hold = definition["game_modes"]["main"]["game_definition"]["math"]["hold_and_spin"]
        self.jackpots = definition["global_definitions"]["jackpot_list"]

    def hold_page(self):
        yield text("HOLD AND SPIN", 960, 90, 1400, 100, "title", 80)
        yield self.card(500, 590, 860, 840)
        for x, size in ((290, 220), (710, 220), (500, 300)):
            yield self.symbol(self.hold["symbol"], x, 370, size)
        number, respins = self.hold["number"], self.hold["respins"]
        yield text(f"{number} COINS WIN {respins} RESPINS", 500, 590, 780, 80, "amount", 52)
        bets = [value["coin_pay"] for value in self.symbols[self.hold["symbol"]]["value"] if "coin_pay" in value]
        rules = f"Coins stay put. Each new one resets\nthe respins to {respins}. At the end, all pay:\n"
        yield text(f"{rules}{min(bets)} to {max(bets)} times your bet, or a jackpot.", 500, 780, 780, 240, size=36)
        yield self.card(1420, 590, 860, 840)
        for i, (name, color) in enumerate((("grand", "red"), ("major", "purple"), ("minor", "blue"), ("mini", "green"))):
            y = 290 + i * 125
            yield paytable.box("Tag", 1220, y, 290, 84, Image={"sprite": f"tag-{color}"})
            yield text(name.upper(), 1220, y - 2, 260, 70, "tag", 44)
            yield text(f"{self.jackpots[name]['win_bonus_percentage'] // 100} x BET", 1590, y, 400, 80, "amount", 56)
        rules = f"and a pot that grows with every bet.\nFill all {sum(self.reels)} positions for the GRAND."
        yield text(rules, 1420, 840, 780, 160, size=36)

    def feature_page(self):
        yield text("WILD AND FREE SPINS", 960, 90, 1400, 100, "title", 80)
        for x, id in ((340, "W"), (960, "F"), (1580, "G")):
            yield self.card(x, 590, 600, 840)
            yield self.symbol(id, x, 370, 300)
        yield text("Substitutes for every\nsymbol except coin,\negg and crown.", 340, 720, 540, 200, size=36)
        eggs = sorted((prize for prize in self.scatters if prize["symbol"] == "F"), key=lambda p: -p["number"])
        for i, prize in enumerate(eggs):
            y = 590 + i * 115
            yield text(str(prize["number"]), 760, y + 15, 80, 80, "heading", 60)
            yield text(f"{prize['bonus_prize']['rounds']} FREE SPINS", 1010, y, 400, 60, "amount", 46)
            yield text(f"+ {prize['pays']} x bet", 1010, y + 46, 400, 44, size=32)
        crowns = next(prize for prize in self.scatters if prize["symbol"] == "G")
        won = crowns["bonus_prize"]
        yield text(f"{crowns['number']} in free spins win", 1580, 590, 540, 60, size=36)
        yield text(f"{won['rounds']} SUPER SPINS", 1580, 665, 540, 70, "amount", 52)
        yield text(f"+ {crowns['pays']} x bet", 1580, 725, 400, 44, size=32)
        yield text(f"Every position\nspins by itself,\nand all wins are x{won['multiplier']}.", 1580, 850, 540, 170, size=36)

    def all(self):
        for objects in (self.hold_page(), self.feature_page(), self.prize_page(), self.line_page()):
            yield list(objects)


def pages():
    paytable.publish(Pages(paytable.definition_of("Wyrmhoard")))


if __name__ == "__main__":
    for part in sys.argv[1:] or ["symbols", "frame", "logo", "caves", "popups", "loading", "pages"]:
        globals()[part]()
