#!/usr/bin/python3
"""Diro's pots: a temple in the dunes at dusk, pots from the wheel, the sun and the storm, and the fennec in his parts.

    tools/art/diro.py EMOJI     EMOJI: the folder of the 3D pictures, named by code point
"""
import io
import json
import subprocess
import sys
from pathlib import Path

import numpy as np
from PIL import Image, ImageDraw, ImageFilter, ImageOps

import crm
from scene import Scene, framed, metal, put, symbol, wide
from metal import rgb
from draw import plate

BUNDLE = metal.CONTENT / "diro"
LAPIS = ("#1c56b8", "#10307e", "#0a1a52")
SHELVES = (172, 0, -172, -344)  # where pots stand, from the wall's middle
WALL = (1340, 780)


def keep(image, key):
    metal.save(image, f"diro/pictures/diro/{key}")


# --- the place ----------------------------------------------------------------------------------------------------


def dusk():
    s = Scene((1920, 1080), ["#140a4a", "#4a1a86", "#d0487a", "#ffa040", "#ffcf70", "#ffcf70"], 3)
    s.specks(260, "#ffffff", (0.5, 1.3), 0.36)
    s.glow(-0.7, 0.52, 0.3, "#ffc860", 0.55)
    s.disc(-0.7, 0.52, 0.15, "#fff0b8")
    for x, top in ((-0.86, 0.47), (-0.55, 0.53), (0.8, 0.44), (0.2, 0.5)):
        inside = (s.y - top - np.abs(s.x - x) * 1.05) * 1080
        courses = (np.sin(s.y * 420) > 0.8)[..., None] * 0.04
        s.cover(inside, np.where((s.x - x < (s.y - top) * 0.25)[..., None], rgb("#c8603c"), rgb("#6a2850")) - courses)
    for foot, color, light in ((0.68, "#c8643a", "#ffc070"), (0.78, "#a8482e", "#ffa858"), (0.88, "#6e2a2c", "#f08040")):
        s.ridge(foot + 0.03 * np.sin(s.x[:1] * 4 + foot * 40) + 0.02 * s.line(4, 1), color, light)
    return s.picture(0.45)


def wall():
    s = Scene(WALL, ["#0a2a48", "#0c3c58", "#08243e"], 8)
    row = np.floor(s.y * 780 / 57)
    joints = np.maximum(s.y * 780 % 57 < 2, (s.x * 780 + row * 71) % 142 < 2)
    s.image *= (0.8 + 0.4 * s.noise(14, 9) - 0.35 * joints)[..., None]
    for shelf in SHELVES:
        down = s.y * 780 - (390 - shelf)
        s.add(np.exp(np.minimum(down, 0) / 60) * (down < 0) * 0.22, "#2cc8c0")
        s.cover(np.exp(-np.maximum(down - 22, 0) / 16) * (down > 0) * 0.8, "#020614")
        stone = metal.colors([(0, "#fff0b0"), (0.22, "#f0b850"), (0.3, "#b8701c"), (0.9, "#d08c30"), (1, "#5a2a08")], (down + 6) / 30)
        s.cover(np.minimum(down + 6, 24 - down), stone)
        inlay = np.where((s.x * 780 // 26 % 2 == 0)[..., None], rgb("#18c0b8"), rgb("#16409c"))
        s.cover(np.minimum(down - 7, 17 - down) * (s.x * 780 % 26 > 4), inlay)
    return framed(s.picture(0.3), 36, 14)


# --- pots ---------------------------------------------------------------------------------------------------------

POTS = {  # its glaze, that of its band, and its radius from lip to foot
    "brown": (metal.GEMS["amber"], metal.GEMS["sapphire"], [0.6, 0.46, 0.46, 0.74, 0.93, 0.98, 0.94, 0.84, 0.68, 0.5, 0.52]),
    "green": (metal.GEMS["emerald"], metal.GEMS["ruby"], [0.5, 0.34, 0.32, 0.42, 0.72, 0.92, 0.98, 0.96, 0.84, 0.6, 0.56]),
    "purple": (metal.GEMS["amethyst"], metal.PLATINUM, [0.66, 0.52, 0.72, 0.93, 0.96, 0.9, 0.8, 0.66, 0.5, 0.38, 0.58]),
}


def pot(glaze, band, profile, waves):
    y, x = np.mgrid[-0.12:1.1:660j, -1.16:1.16:540j]
    fine = np.interp(np.linspace(0, 1, 400), np.linspace(0, 1, len(profile)), profile)
    fine = np.convolve(np.pad(fine, 20, "edge"), np.hanning(41) / np.hanning(41).sum(), "valid")
    radius = lambda t: np.interp(t, np.linspace(0, 1, 400), fine)
    t = y - 0.045 * np.sqrt(np.clip(radius(y) ** 2 - x**2, 0, 1))  # seen a little from above
    across = np.clip(x / radius(t), -1, 1)
    slope = (radius(t + 0.01) - radius(t - 0.01)) / 0.02 * 0.42
    nx, ny, nz = np.array([across, slope, np.sqrt(1 - across**2)]) / np.sqrt(1 + slope**2)
    lit = np.clip(-0.45 * nx + 0.5 * ny + 0.74 * nz, 0, 1)
    light = np.clip(0.14 + 0.52 * lit + 0.42 * lit**40 + 0.22 * np.clip(nx, 0, 1) ** 8, 0, 1)
    color = metal.colors(glaze, light)
    turn, middle = np.arcsin(across), t - float(np.argmax(fine[60:]) + 60) / 400 - 0.04
    zigzag = np.abs(np.abs((turn * waves / np.pi) % 1 - 0.5) * 0.2 - 0.05 - middle) < 0.016
    beads = np.hypot((turn * 4 % 1 - 0.5) * 0.09, middle - 0.17) < 0.02
    gilt = (np.abs(np.abs(middle) - 0.095) < 0.016) | zigzag | beads | (t < 0.06) | (t > 0.95)
    color = np.where((np.abs(middle) < 0.09)[..., None], metal.colors(band, light * 0.85), color)
    color = np.where(gilt[..., None], metal.colors(metal.GOLD, np.clip(light + 0.12, 0, 1)), color)
    mouth = np.hypot(x / fine[0], y / 0.055)
    color = np.where((mouth < 1)[..., None], metal.colors(metal.GOLD, 0.8 - x * 0.2), color)
    color = np.where((mouth < 0.74)[..., None], metal.colors(glaze, 0.05 + np.clip(x, 0, 1) * 0.3), color)
    shape = ((np.abs(x) < radius(t)) & (t > 0) & (t < 1)) | (mouth < 1)
    canvas = np.zeros((*shape.shape, 4))
    metal.over(canvas, rgb("#1c0828"), np.clip(8.5 - metal.depth(~shape, 10), 0, 1))
    metal.over(canvas, color, shape.astype(float))
    return metal.to_image(canvas, 3)


def pots():
    made = {}
    for waves, (name, design) in enumerate(POTS.items(), 4):
        whole = made[name] = pot(*design, waves)
        keep(whole, f"pot-{name}")
        gray = ImageOps.colorize(whole.convert("L"), "#0c1424", "#7c8ca4").convert("RGBA")
        gray.putalpha(whole.getchannel("A"))
        keep(gray, f"pot-{name}-gray")
        alpha = ImageOps.expand(whole.getchannel("A"), 40).filter(ImageFilter.MaxFilter(17)).filter(ImageFilter.GaussianBlur(13))
        glow = Image.new("RGBA", alpha.size, "#ffe27a")
        glow.putalpha(alpha)
        keep(wide(glow, 130), f"pot-{name}-glow")
        for i, corners in enumerate((((2, 8), (60, 0), (40, 62)), ((8, 0), (62, 22), (50, 58), (0, 40)), ((30, 0), (62, 50), (24, 62), (2, 34)))):
            shard, mask = whole.crop((40 + i * 16, 70 + i * 22, 104 + i * 16, 134 + i * 22)), Image.new("L", (256, 256))
            ImageDraw.Draw(mask).polygon([(x * 4, y * 4) for x, y in corners], 255)
            shard.putalpha(mask.resize((64, 64), Image.LANCZOS))
            keep(shard, f"shard-{name}-{i}")
    return made


def medallion(ramp, sign, width):
    y, x = np.mgrid[-1.24:1.3:576j, -1.27:1.27:576j]
    disc = metal.to_image(metal.enamel(np.hypot(x, y) < 0.9, ramp, 40, line=7, rim=26, drop=12), 3)
    put(disc, wide(sign, width), 0, 2)
    return disc


def lightning():
    random, image = np.random.default_rng(4), Image.new("RGBA", (300, 560))
    path = [(150 + random.uniform(-46, 46) * (i < 8), 20 + i * 64) for i in range(9)]
    forks = [[path[i], (path[i][0] + side * 60, path[i][1] + 50), (path[i][0] + side * 50, path[i][1] + 90), (path[i][0] + side * 84, path[i][1] + 130)] for i, side in ((2, -1), (4, 1))]
    for color, width, soft in (("#7a4cff", 34, 14), ("#8fe0ff", 18, 4), ("#ffffff", 9, 1)):
        mask = Image.new("L", image.size)
        for line in (path, *forks):
            ImageDraw.Draw(mask).line(line, 255, width if line is path else width // 2, "curve")
        layer = Image.new("RGBA", image.size, color)
        layer.putalpha(mask.filter(ImageFilter.GaussianBlur(soft)))
        image.alpha_composite(layer)
    return image


# --- Diro ---------------------------------------------------------------------------------------------------------

INK = 'stroke="#4a1808" stroke-width="6" stroke-linejoin="round" stroke-linecap="round"'
LINE = f'fill="none" {INK}'
PAINTS = "".join(
    f'<radialGradient id="{name}" cx=".38" cy=".28" r=".85"><stop stop-color="{a}"/><stop offset=".55" stop-color="{b}"/><stop offset="1" stop-color="{c}"/></radialGradient>'
    for name, a, b, c in (("fur", "#ffe2a0", "#ffb040", "#d86414"), ("cream", "#ffffff", "#fff2d8", "#f0c48c"), ("pink", "#ffd8c8", "#f89088", "#b84060"),
                          ("gold", "#fffbd0", "#ffcc30", "#c06c08"), ("teal", "#a0fff0", "#18c0c0", "#086088"), ("lapis", "#70b0ff", "#2058d0", "#101c70"),
                          ("iris", "#60f0e0", "#1090a8", "#083860")))


def shape(path, paint, ink=INK):
    return f'<path d="{path}" fill="url(#{paint})" {ink}/>'


def oval(x, y, rx, ry, fill, more=""):
    return f'<ellipse cx="{x}" cy="{y}" rx="{rx}" ry="{ry}" fill="{fill if fill[0] == "#" else f"url(#{fill})"}" {more}/>'


def mirrored(half):
    return f'{half}<g transform="scale(-1 1)">{half}</g>'


def eyes(size, iris, brow, look=0, more=""):
    glints = "".join(oval(x - iris * 0.35, look - iris * 0.45, iris * 0.34, iris * 0.34, "#ffffff") + oval(x + iris * 0.4, look + iris * 0.5, 3, 3, "#ffffff") for x in (-48, 48))
    return mirrored(oval(50, 0, size * 0.88, size, "#ffffff", INK) + oval(48, look, iris, iris * 1.14, "iris") + oval(48, look, iris * 0.6, iris * 0.7, "#140828")
                    + f'<path d="M{48 + size * 0.88} -4l16 -8" {LINE}/><path d="{brow}" {LINE}/>' + more) + glints


PARTS = {  # size, and the drawing around its joint, y down
    "head": ((300, 260), shape("M0 -92C64 -92 104 -58 110 -8L138 14L116 26L130 48L102 52C80 84 40 96 0 96C-40 96 -80 84 -102 52L-130 48L-116 26L-138 14L-110 -8C-104 -58 -64 -92 0 -92Z", "fur")
             + shape("M0 8C24 8 30 34 62 34C84 34 100 30 116 30L124 45L99 49C78 80 40 92 0 92C-40 92 -78 80 -99 49L-124 45L-116 30C-100 30 -84 34 -62 34C-30 34 -24 8 0 8Z", "cream", "")
             + mirrored(oval(80, 44, 17, 10, "#ff7a70", 'opacity=".5"')) + '<path d="M-15 24Q0 17 15 24Q12 38 0 41Q-12 38 -15 24Z" fill="#3a1420"/>' + oval(-4, 25, 5, 2.5, "#ffffff", 'opacity=".7"')
             + shape("M-92 -58Q0 -92 92 -58L78 -78Q0 -116 -78 -78Z", "gold") + shape("M0 -124L22 -92L0 -66L-22 -92Z", "teal")),
    "ear": ((150, 400), shape("M-42 14C-74 -50 -52 -130 4 -190C56 -130 70 -50 42 14Z", "fur") + shape("M-24 0C-46 -50 -32 -108 3 -152C36 -108 44 -50 24 0Z", "pink", "")
            + shape("M-22 6L-26 -44L-8 -26L0 -62L10 -26L26 -44L22 6Z", "cream", "")),
    "body": ((220, 420), mirrored(shape("M14 -50L14 -14C8 6 84 8 76 -12C72 -24 58 -26 54 -28L54 -50Z", "fur")) + shape("M-44 -200C-70 -160 -76 -110 -68 -70L68 -70C76 -110 70 -160 44 -200Z", "fur")
             + oval(0, -112, 40, 40, "cream") + shape("M-70 -88L-82 -36Q0 -16 82 -36L70 -88Z", "cream") + shape("M-72 -98Q0 -82 72 -98L73 -80Q0 -64 -73 -80Z", "gold")
             + shape("M-14 -76L14 -76L24 -24L0 -14L-24 -24Z", "lapis") + oval(0, -80, 13, 13, "teal", INK)
             + "".join(shape(f"M-{r} -194A{r} {r * 0.95} 0 0 0 {r} -194Z", paint, INK.replace('"6"', '"4"')) for r, paint in ((72, "gold"), (62, "lapis"), (50, "gold"), (42, "teal")))),
    "arm": ((70, 200), shape("M-17 0C-17 -22 17 -22 17 0L17 56C34 92 -34 92 -17 56Z", "fur") + shape("M-20 36L20 36L20 52L-20 52Z", "gold")),
    "mallet": ((130, 300), shape("M-7 26L-7 -90L7 -90L7 26Z", "gold") + shape("M-48 -138Q0 -144 48 -138L48 -82Q0 -76 -48 -82Z", "lapis")
               + mirrored(shape("M36 -143L54 -143Q62 -110 54 -77L36 -77Z", "gold")) + oval(0, -110, 12, 12, "teal", INK)),
    "tail": ((300, 360), shape("M6 10C-70 24 -134 -20 -130 -90C-128 -126 -112 -150 -96 -168C-84 -130 -40 -120 -34 -70C-32 -44 -20 -28 6 -24Z", "fur")
             + shape("M-127 -92C-125 -126 -110 -147 -97 -162C-88 -138 -70 -128 -56 -112L-76 -112L-80 -92L-98 -106L-110 -84Z", "cream", "")),
    "eyes": ((220, 130), eyes(30, 20, "M30 -42Q50 -52 70 -42", 2)),
    "eyes-wide": ((220, 130), eyes(37, 11, "M28 -50Q50 -62 72 -48")),
    "eyes-sad": ((220, 130), eyes(29, 22, "M24 -46Q44 -34 76 -26", 4, '<path d="M70 24Q84 46 72 52Q58 48 70 24Z" fill="#8fe4ff" stroke="#2a80c8" stroke-width="2"/>')),
    "eyes-shut": ((220, 130), mirrored(f'<path d="M26 4Q50 22 76 2L90 -6M30 -38Q50 -48 70 -38" {LINE}/>')),
    "eyes-happy": ((220, 130), mirrored(f'<path d="M26 10Q50 -28 76 10" {LINE.replace(chr(34) + "6", chr(34) + "9")}/><path d="M30 -42Q50 -54 70 -42" {LINE}/>')),
    "mouth": ((100, 100), mirrored(f'<path d="M0 -10L0 -2Q14 16 32 -2" {LINE}/>')),
    "mouth-laugh": ((100, 100), f'<path d="M-34 -4Q0 4 34 -4Q28 36 0 36Q-28 36 -34 -4Z" fill="#7a1428" {INK}/>' + oval(0, 24, 16, 9, "#ff7888")),
    "mouth-oh": ((100, 100), oval(0, 16, 15, 20, "#7a1428", INK) + oval(0, 27, 8, 6, "#ff7888")),
    "mouth-sad": ((100, 100), f'<path d="M0 -10L0 4M-22 20Q0 -6 22 20" {LINE}/>'),
}


def svg(size, drawing):
    w, h = size
    return f'<svg xmlns="http://www.w3.org/2000/svg" width="{w}" height="{h}" viewBox="{-w / 2} {-h / 2} {w} {h}"><defs>{PAINTS}</defs>{drawing}</svg>\n'


def portrait():
    """Diro cheering, in one piece, for letters and promotions."""
    at = lambda name, place: f'<g transform="translate(0 270) {place}">{PARTS[name][1]}</g>'
    drawing = (at("tail", "translate(-50 -50)") + at("body", "") + at("mallet", "translate(124 -196) rotate(24)") + at("arm", "translate(58 -168) rotate(-112)")
               + at("arm", "translate(-58 -168) rotate(112)") + mirrored(at("ear", "translate(62 -334) rotate(28)")) + at("head", "translate(0 -274)")
               + at("eyes", "translate(0 -288)") + at("mouth-laugh", "translate(0 -222)"))
    png = subprocess.run(["rsvg-convert"], input=svg((580, 580), drawing).encode(), check=True, capture_output=True).stdout
    return Image.open(io.BytesIO(png)).convert("RGBA")


# --- the boards ---------------------------------------------------------------------------------------------------


def board(name, rows, step):
    places = [((column - (count - 1) / 2) * step, SHELVES[row] + 70, row + column) for row, count in enumerate(rows) for column in range(count)]
    lines = [json.dumps({"name": f"Pot{i}", "use": "diro/Pot", "rect": {"position": [x, y]}, "DiroPotController": {"PotPosition": i, "DesignType": list(POTS)[kind % 3]}})
             for i, (x, y, kind) in enumerate(places)]
    (BUNDLE / "templates/diro").mkdir(parents=True, exist_ok=True)
    (BUNDLE / f"templates/diro/{name}.json").write_text('// Made by tools/art/diro.py.\n{ "rect": { "anchor": "stretch" }, "DiroPotGlowController": {}, "children": [\n  ' + ",\n  ".join(lines) + " ] }\n")


if __name__ == "__main__":
    made = pots()
    folder = BUNDLE / "pictures"
    dusk().convert("RGB").save(folder / "diro/dusk.jpg", quality=90)
    keep(wall(), "wall")
    keep(medallion(metal.GEMS["sapphire"], symbol("sun"), 150), "sun")
    keep(medallion(metal.GEMS["ruby"], metal.glazed(Image.open(Path(sys.argv[1]) / "1f329-fe0f.webp")), 132), "storm")
    keep(medallion([(0, "#04081c"), (0.6, "#142450"), (1, "#3a5490")], Image.new("RGBA", (2, 2)), 2), "socket")
    keep(lightning(), "lightning")
    title = metal.lettering("DIRO'S|POTS", metal.GOLD, 520, "#18d0c8", "#0a1a52")
    keep(title, "title")
    plate((240, 240), 44, LAPIS, "#2cd8d0", 9).save("diro/panel", folder)
    plate((180, 116), 34, ("#123070", "#0a1c50", "#06103a"), "#1c68b8", 5).save("diro/plate", folder)
    plate((180, 116), 34, ("#ffb02a", "#f06a10", "#b03408"), "#fff0a0", 5).save("diro/plate-lit", folder)
    (folder / "diro/fennec").mkdir(exist_ok=True)
    for name, (size, drawing) in PARTS.items():
        (folder / f"diro/fennec/{name}.svg").write_text(svg(size, drawing))
    board("Vases40", (10, 10, 10, 10), 126)
    board("Vases30", (7, 8, 7, 8), 156)

    diro, promotion = portrait(), crm.board("teal", -380, [])
    for picture, width, x, y, turn in ((diro, 600, -380, 50, 0), (made["brown"], 190, -600, -250, 10), (made["purple"], 180, -170, -260, -10), (made["green"], 150, -400, -300, 0)):
        put(promotion, wide(picture, width), x, y, turn)
    crm.keep(promotion, "diro")
    wide(diro.crop((80, 10, 500, 430)), 256).save(crm.WEB.parent / "inbox/inbox-diro.webp", quality=90)
