#!/usr/bin/python3
"""Paints the machine Owlwick Hollow: a wizard's glade among old trees, under northern lights in its free spins.

Usage: owlwickhollow.py [PART...], a part being one of wizard, props, symbols, frame, titles, glades, loading, pages. Each
uses what those before it have made.
"""
import math
import sys
from pathlib import Path

import numpy as np
from PIL import Image

sys.path[:0] = [str(Path(__file__).resolve().parents[1] / folder) for folder in ("kit", "slots")]
import draw
import metal
import paytable
from draw import Picture, rect_path, star_path
from metal import GEMS, LIME
from paint import INK, SHAPES, clipped, glow, named, oval, put, rendered, solid, stroke
from paytable import text

OUT = "owlwickhollow/pictures/OwlwickHollow"
FOLDER = metal.CONTENT / OUT
# Materials: light, body, shade.
ROBE = ("#b07aff", "#6a2ce0", "#240a70")
SKIN = ("#ffe8cc", "#ffbe90", "#c8684a")
HAIR = ("#ffffff", "#ece8ff", "#8c80c8")
BRASS = ("#fff8b8", "#ffc22e", "#a85206")
BARK = ("#c88a52", "#7a4226", "#2a1018")
IRON = ("#8c84c0", "#38305e", "#0c0820")
LEAF = ("#d2ff6a", "#3cb83a", "#0a4a2e")
BREW = ("#f4ffb0", "#7af03a", "#0c9a4a")
ROSE = ("#ffc0f0", "#ff3cb4", "#7a0868")


def leaf(p, x, y, size, turn, material=LEAF):
    p.add(f'<g transform="translate({x:.1f} {y:.1f}) rotate({turn:.0f}) scale({size / 40:.2f})">')
    fill = p.linear([f"{material[0]} 0", f"{material[1]} .5", f"{material[2]} 1"])
    p.path("M0 0C4 -18 26 -16 40 0C26 16 4 18 0 0Z", fill, stroke="#08201c", stroke_width=2.2)
    stroke(p, "M2 0H32M12 0l7 -7M12 0l7 7", material[2], 1.3)
    p.add("</g>")


def toadstool(p, x, y, size, color, turn=0):
    glow(p, x, y - size, size * 2.2, color, 0.55)
    p.add(f'<g transform="translate({x:.0f} {y:.0f}) rotate({turn:.0f}) scale({size / 40:.2f})">')
    p.path("M-8 0Q-3 -20 -5 -40H5Q5 -20 9 0Q0 5 -8 0Z", p.linear([f"{color} 0", "#e8e0ff .5", "#6a5aa8 1"]))
    cap = p.radial(["#ffffff 0", f"{color} .45", "#3a1890 1"], cx=0.4, cy=0.2, r=1.1)
    p.path("M-30 -34C-28 -70 28 -70 30 -34Q0 -24 -30 -34Z", cap, stroke=INK, stroke_width=1.5)
    for dx, dy, r in ((-15, -43, 4), (3, -52, 5), (17, -40, 3.5)):
        p.ellipse(dx, dy, r, r * 0.75, "#ffffff", opacity=0.85)
    p.add("</g>")


def keep(picture, name):
    metal.save(rendered(picture) if isinstance(picture, Picture) else picture, f"{OUT}/{name}")


def own(name):
    return Image.open(FOLDER / f"{name}.webp").convert("RGBA")


def shared(name):
    return Image.open(metal.CONTENT / f"symbols/pictures/symbol/{name}.webp").convert("RGBA")


# --- the wizard: every part on one sheet of 360 x 560, which his skeleton relies on ---------------------------------


def stars(p, places):
    for x, y, r in places:
        p.path(star_path(x, y, r, r * 0.45, turn=x), p.linear([f"{BRASS[0]} 0", f"{BRASS[1]} 1"]))


def robe(p):
    for boot in ("M150 520Q150 552 110 552Q74 552 70 526Q90 538 104 520Z", "M196 520Q196 552 236 552Q272 552 276 526Q256 538 242 520Z"):
        solid(p, boot, BARK, 5)
    cloth = "M124 262C96 340 84 440 58 520Q172 552 286 520C262 440 250 340 220 262Z"
    solid(p, cloth, ROBE, 20)
    p.add(clipped(p, cloth))
    stroke(p, "M130 380Q122 460 108 530M220 380Q228 460 240 530M176 420V540", ROBE[2], 9, opacity=0.6, filter=p.blur(4))
    p.add("</g>")
    solid(p, "M63 502Q172 532 281 502L287 521Q172 554 57 521Z", BRASS, 4, 2)
    stars(p, ((108, 470, 13), (150, 448, 8), (206, 478, 14), (240, 440, 9), (152, 496, 7)))


def free_arm(p):
    solid(p, oval(76, 408, 19, 21), SKIN, 6)
    solid(p, "M128 268C84 284 56 340 44 388Q76 410 112 402C116 366 136 336 148 306Z", ROBE, 12)
    solid(p, "M47 376Q78 398 114 390L112 404Q76 412 43 390Z", BRASS, 3, 2)


def staff_arm(p):
    solid(p, "M216 268C250 276 268 304 294 316L286 396C250 384 218 350 200 312Z", ROBE, 12)
    solid(p, "M282 310L296 316L288 398L274 392Z", BRASS, 3, 2)
    solid(p, "M304 546C298 450 308 330 302 210C284 196 278 170 284 150C294 180 326 182 338 148C344 172 336 196 320 210C324 330 314 450 316 546Z", BARK, 5)
    solid(p, oval(311, 148, 26), BREW, 7, 2, "#ffffff")
    p.ellipse(302, 137, 9, 6, "#ffffff", opacity=0.9)
    leaf(p, 318, 226, 30, 20)
    solid(p, rect_path(291, 322, 38, 42, 16), SKIN, 6)
    stroke(p, "M310 336H327M310 349H327", SKIN[2], 2)


def head(p):
    solid(p, "M124 186C98 220 96 262 104 286L240 286C248 262 246 220 220 186Z", HAIR, 9)
    solid(p, oval(172, 222, 54, 52), SKIN, 10)
    for x in (138, 208):
        glow(p, x, 240, 20, "#ff5a6a", 0.7)
    solid(p, "M116 236C102 300 126 340 146 366C160 384 176 398 168 428C204 410 208 380 216 356C236 320 240 280 228 236C208 262 138 262 116 236Z", HAIR, 13)
    stroke(p, "M136 290Q138 326 158 354M172 304Q172 350 186 386M208 290Q210 318 200 346", HAIR[2], 2.5, opacity=0.6)
    p.path("M156 266Q174 300 192 266Z", "#5a0a2e").ellipse(174, 279, 8, 4, "#ff6a7a")
    for whisker in ("M174 246C152 240 142 266 114 258C122 282 162 280 174 260Z", "M174 246C196 240 206 266 234 258C226 282 186 280 174 260Z"):
        solid(p, whisker, HAIR, 4, 1.5)
    for x in (152, 196):
        p.ellipse(x, 218, 12, 13, "#ffffff", stroke=INK, stroke_width=2)
        p.circle(x + 3, 219, 8, "#12a080").circle(x + 3, 219, 4.8, INK).circle(x, 215, 2.8, "#ffffff")
    solid(p, oval(175, 239, 15, 13), ("#ffe0c8", "#ff9c80", "#c8504a"), 4, 1.5)
    for brow in ("M168 202C158 188 138 190 124 206C140 202 152 204 168 202Z", "M180 202C190 188 210 190 224 206C208 202 196 204 180 202Z"):
        solid(p, brow, HAIR, 2, 1.5)


def eyelids(p):
    for x in (152, 196):
        p.ellipse(x, 218, 13.5, 14.5, SKIN[1])
        stroke(p, f"M{x - 11} 221Q{x} 210 {x + 11} 221", INK, 3)


def hat(p):
    solid(p, "M66 188C84 146 258 140 278 182C250 200 226 184 172 184C120 184 94 206 66 188Z", ROBE, 8)
    solid(p, "M120 162C130 126 142 90 138 62C120 56 100 66 82 86C84 44 130 8 172 24C204 58 210 120 226 160Q172 178 120 162Z", ROBE, 14)
    solid(p, "M126 140Q172 154 219 138L227 161Q172 180 119 163Z", LEAF, 4, 2)
    stroke(p, rect_path(159, 144, 28, 28, 6), INK, 10)
    stroke(p, rect_path(159, 144, 28, 28, 6), BRASS[1], 6)
    stars(p, ((176, 98, 15), (158, 52, 8), (152, 122, 6)))
    solid(p, star_path(80, 96, 15, 8), BRASS, 3, 2)


def wizard():
    whole = Image.new("RGBA", (720, 1120))
    for part in (robe, free_arm, staff_arm, head, eyelids, hat):
        p = Picture(360, 560)
        part(p)
        large = rendered(p, 2)
        keep(large.resize(p.size, Image.LANCZOS), f"Wizard/{part.__name__}")
        if part is not eyelids:
            whole.alpha_composite(large)
    keep(whole, "Wizard/whole")


def props():
    p = Picture(260, 260)
    for x in (66, 194):
        solid(p, oval(x, 226, 17, 26), IRON, 5)
    solid(p, "M50 66C-6 140 30 232 130 232C230 232 266 140 210 66Z", IRON, 22, shine="#ff9a3a")
    solid(p, oval(130, 58, 102, 30), IRON, 7)
    solid(p, oval(130, 55, 84, 19), BREW, 6, 2)
    solid(p, "M66 66Q84 72 104 72C104 96 92 92 90 84C86 116 70 112 72 88Q66 84 66 66Z", BREW, 4, 1.5)
    for x, y, r in ((110, 48, 11), (156, 52, 15), (184, 50, 7)):
        solid(p, oval(x, y, r), BREW, 3, 1, "#ffffff")
    keep(p, "Cauldron")

    p = Picture(240, 150)
    solid(p, rect_path(6, 6, 228, 138, 18), BARK, 6)
    p.rect(17, 17, 206, 116, 10, p.linear(["#12062e 0", "#2c1268 1"]), stroke=BRASS[1], stroke_width=2.5)
    leaf(p, 44, 16, 40, 170)
    leaf(p, 196, 134, 40, -14)
    keep(p, "Sign")


# --- symbols ----------------------------------------------------------------------------------------------------------


def tile(material, rim=BRASS):
    """An opaque pane in a rim."""
    p = Picture(256, 256)
    solid(p, rect_path(7, 7, 242, 242, 34), rim, 5)
    pane = rect_path(19, 19, 218, 218, 24)
    light, body, shade = material
    p.path(pane, p.radial([f"{light} 0", f"{body} .5", f"{shade} 1"], r=0.72), stroke=INK, stroke_width=3)
    p.add(clipped(p, pane)).path(star_path(128, 128, 260, 40, 12), "#ffffff", opacity=0.13).add("</g>")
    return rendered(p)


def aura(color):
    p = Picture(256, 256)
    p.circle(128, 122, 124, p.radial([f"{color} 0", f"{color} .55 .6", f"{color} 1 0"]))
    return p


def potion():
    p = aura("#ff3cb4")
    solid(p, rect_path(108, 6, 40, 40, 9), BARK, 5)
    glass = "M106 40H150V74C232 106 216 214 128 214C40 214 24 106 106 74Z"
    solid(p, glass, ("#ffffff", "#b8dcff", "#5a5ac8"), 9)
    solid(p, "M66 122Q96 106 128 120T190 120C204 170 172 204 128 204C84 204 52 170 66 122Z", ROSE, 12, 0, "#ffe0ff")
    solid(p, rect_path(96, 34, 64, 17, 8), BRASS, 3)
    for x, y, r in ((112, 150, 9), (150, 140, 6), (136, 98, 6), (120, 76, 4)):
        p.circle(x, y, r, "#ffd0f4", stroke="#ffffff", stroke_width=2, opacity=0.85)
    stroke(p, "M98 94Q72 110 70 142", "#ffffff", 7, opacity=0.85)
    return named(rendered(p), "SPELL", LIME, 200)


def orb():
    p = Picture(256, 256)
    glow(p, 128, 112, 124, "#6affe8")
    solid(p, "M84 180H172L192 226H64Z", BRASS, 7)
    solid(p, oval(128, 112, 80), ("#d8ffff", "#2ab4f0", "#3a14b0"), 16, 3, "#ff9aff")
    stroke(p, "M66 130C90 170 170 160 184 110M76 96C100 50 160 60 172 84", "#ffffff", 9, opacity=0.45, filter=p.blur(4))
    p.ellipse(98, 62, 24, 11, "#ffffff", opacity=0.85, transform="rotate(-32 98 62)")
    picture = put(tile(("#5a3ad8", "#2c1490", "#0e0640"), HAIR), rendered(p), 128, 128, 256)
    return put(picture, metal.word("?", 84, line=12, line_color=INK), 128, 116, 84)


def royal(letter, ramp):
    mask = metal.fitted(metal.letters(letter, 500, 40), 512)
    picture = metal.to_image(metal.enamel(mask, GEMS[ramp], 22, line=7, rim=10, drop=12, rim_ramp=metal.BRONZE, line_color=INK), 2)
    p = Picture(256, 256)
    vine = "M36 170C30 226 110 236 150 214S232 214 222 176C216 160 198 170 206 182"
    stroke(p, vine, "#08201c", 10)
    stroke(p, vine, LEAF[1], 5)
    for x, y, size, turn in ((38, 180, 42, -108), (58, 212, 40, 160), (84, 222, 36, -50), (180, 208, 38, 40)):
        leaf(p, x, y, size, turn)
    return put(Image.new("RGBA", (256, 256)), put(picture, rendered(p), 128, 128, 256), 128, 128, 244)


def portrait():
    """Taller than a cell: his hat reaches into the one above."""
    picture = put(Image.new("RGBA", (256, 336)), tile(("#fff0a0", "#ff9a1a", "#a02a10")), 128, 168, 256)
    bust = Image.new("RGBA", (360, 560))
    for part in ("robe", "head", "hat"):
        bust.alpha_composite(own(f"Wizard/{part}"))
    return put(picture, bust.crop((32, 0, 312, 326)), 128, 140, 236)


def symbols():
    star = metal.to_image(metal.enamel(metal.star_mask(440, 40), GEMS["amethyst"], 50, line=7, rim=10, line_color=INK), 2)
    green = ("#f4ffb0", "#3cd040", "#06502e")
    made = {
        "wild": named(put(tile(green), star, 128, 124, 256), "WILD", width=244, y=138),
        "wand": named(put(tile(("#b0fff0", "#12b89a", "#06403e")), shared("wand"), 128, 108, 226), "WILD", width=190, y=200),
        "moon": named(put(rendered(aura("#3a8cff")), shared("moon"), 124, 104, 246), "BONUS", width=240),
        "hourglass": named(put(rendered(aura("#ff3a2a")), shared("hourglass"), 128, 114, 240), "END", GEMS["ruby"], 160),
        "potion": potion(),
        "orb": orb(),
        "wizard": portrait(),
        "owl": put(tile(("#9ae0ff", "#2a6af0", "#101a78"), BARK), shared("owl"), 128, 128, 250),
        "mushroom": put(tile(("#d89aff", "#7a24c0", "#2a0860"), BARK), shared("mushroom"), 128, 132, 256),
        "frog": put(tile(("#ffa8c0", "#c82a6a", "#50082e"), BARK), shared("frog"), 128, 128, 226),
    }
    made |= {key.lower(): royal(key, ramp) for key, ramp in zip("AKQJ", ("ruby", "amber", "amethyst", "sapphire"))}
    for name, picture in made.items():
        keep(picture, f"main/Symbols_Sprite/{name}")

    p = Picture(256, 256)
    p.rect(0, 0, 256, 256, 0, p.radial(["#f4ffb0 0", "#8af04a .7", "#12a04a 1"], r=0.72))
    p.rect(4, 4, 248, 248, 8, stroke="#f4ffd0", stroke_width=6)
    p.save("StuckPlate", FOLDER / "main")


# --- frame and titles -------------------------------------------------------------------------------------------------


def bough(p, random, start, end, thick):
    """A crooked beam with its grain, and ivy around it."""
    start, end = np.array(start, float), np.array(end, float)
    along = np.linspace(0, 1, 60)[:, None]
    side = (end - start)[::-1] * (1, -1) / np.hypot(*(end - start))
    waves = np.hypot(*(end - start)) / 60

    def line(off, sway=2.5, pace=1.0):
        phase = random.uniform(0, 6)
        bend = np.sin(along * waves * pace + phase) + 0.5 * np.sin(along * waves * pace * 2.3 + phase)
        return start + (end - start) * along + side * (off + sway * bend)

    def through(points):
        return "M" + "L".join(f"{x:.1f} {y:.1f}" for x, y in points)

    solid(p, through([*line(-thick / 2), *line(thick / 2)[::-1]]) + "Z", ("#c88a52", "#8a4e2a", "#3a1818"), 10)
    for _ in range(16):
        first = int(random.integers(0, 46))
        grain = line(random.uniform(-0.34, 0.34) * thick, 2, 1.5)[first : first + 14]
        stroke(p, through(grain), random.choice(["#2a1018", "#2a1018", "#e0a868"]), 1.8, opacity=0.55)
    vine = line(0, thick * 0.26, 1.3)
    stroke(p, through(vine), "#08201c", 8)
    stroke(p, through(vine), LEAF[1], 4)
    for x, y in vine[2 : -2 : max(3, int(60 / waves))]:
        leaf(p, x, y, random.uniform(20, 30), random.uniform(0, 360))


def frame():
    """The window of 900 x 670 between boughs. Beside it there is room for the wizard, and a perch for his owl."""
    p, random = Picture(1360, 766), np.random.default_rng(5)
    left, right, top, bottom = 210, 1150, 36, 742
    solid(p, "M1150 268C1210 250 1270 246 1350 218C1330 262 1240 282 1150 306Z", BARK, 7)
    for x, y, turn in ((1330, 234, -70), (1318, 246, 40), (1200, 290, 70)):
        leaf(p, x, y, 34, turn)
    p.rect(229, 57, 902, 668, 4, stroke=BREW[1], stroke_width=8, filter=p.blur(6), opacity=0.7)
    for x in (left, right):
        bough(p, random, (x, top), (x, bottom), 42)
    for y in (top, bottom):
        bough(p, random, (left, y), (right, y), 40)
    for x in (left, right):
        for y in (top + 2, bottom - 12):
            for turn in range(0, 360, 60):
                leaf(p, x, y, 37, turn)
            solid(p, oval(x, y, 23), BRASS, 4, 2)
            solid(p, oval(x, y, 15), ROSE, 4, 1.5, "#ffffff")
            p.ellipse(x - 4, y - 7, 6, 4, "#ffffff", opacity=0.9)
    keep(rendered(p, 1.25), "main/ReelFrame")

    draw.reel_dark("#0a0424", "#2a1466").save("ReelBack", FOLDER / "main")
    draw.reel_dark("#02141e", "#0a4450").save("ReelBack", FOLDER / "freespin_mode1")
    wood = ["#e8b070 0", "#9a5a2e .25", "#9a5a2e .75", "#5a2c1c 1"], ["#3a1818 0", "#7a4226 .25", "#7a4226 .75", "#d89a5a 1"]
    draw.frame_of_any_size(("#5a24b8", "#2c0e6e", "#14063a"), "#5af09a", 20, *wood).save("Panel", FOLDER / "main")

    p = Picture(200, 690)
    for width, color, blur in ((26, "#3affb0", 7), (12, "#d2ff8a", 3), (4, "#ffffff", 0.4)):
        p.rect(14, 14, 172, 662, 18, stroke=color, stroke_width=width, filter=p.blur(blur))
    p.save("ReelGlow", FOLDER / "main")


def titles():
    def title(words, ramp, width):
        return metal.lettering(words, ramp, width, "#b04aff", INK)

    keep(title("OWLWICK|HOLLOW", LIME, 860), "Logo")
    keep(metal.word("OWLWICK HOLLOW", 640, LIME, line=11, rim=14, line_color=INK), "Name")
    keep(title("WILD|SPELL", LIME, 620), "Titles/Spell")
    keep(title("MYSTERY|MAGIC", GEMS["sapphire"], 660), "Titles/Mystery")
    crest = put(Image.new("RGBA", (900, 420)), shared("moon"), 130, 230, 250, -20)
    put(crest, shared("owl"), 780, 220, 240, -10)
    keep(put(crest, title("WITCHING|HOUR", LIME, 680), 450, 230, 680), "Titles/Crest")


# --- the glade: one sheet of 2400 x 1440, of which each screen shows the middle ------------------------------------------


def limb(random, x, y, turn, length, thick, forks):
    """The outlines of a branch and of all that grow from it."""
    sides, curl = ([], []), random.uniform(-0.12, 0.12)
    for step in range(9):
        half = thick * (1 - step * (0.045 if forks else 0.115)) / 2
        for side, sign in zip(sides, (1, -1)):
            side.append(f"{x + sign * half * math.cos(turn):.0f} {y + sign * half * math.sin(turn):.0f}")
        if step < 8:
            x, y = x + math.sin(turn) * length / 8, y - math.cos(turn) * length / 8
            turn += curl * math.cos(step * 0.6)
    outline = "M" + "L".join(sides[0] + sides[1][::-1]) + "Z"
    x, y = x - math.sin(turn) * thick * 0.2, y + math.cos(turn) * thick * 0.2
    for sign in (-1, 1) if forks else ():
        outline += limb(random, x, y, turn + sign * random.uniform(0.25, 0.7), length * 0.62, thick * 0.5, forks - 1)
    return outline


def old_tree(p, random, light):
    """At the left edge, with lit windows and a lantern: somebody lives in it."""
    trunk = "M60 1260C190 1130 250 980 230 760S250 380 130 200L40 0H230L340 220C400 150 430 70 440 0H560C540 120 500 200 470 280C600 250 720 180 860 190C720 220 600 320 470 380C440 560 470 760 460 900S520 1140 680 1230Z"
    solid(p, trunk, ("#5a3a7a", "#2e1a48", "#0c0620"), 34, 0, light)
    p.add(clipped(p, trunk))
    for x in range(200, 520, 17):
        sway = random.uniform(-50, 50)
        grain = f"M{x + (x - 350) * 1.3} 1260C{x + sway} 1000 {x - sway} 640 {x} 420S{x + sway} 200 {x + (x - 350)} 0"
        dashes = f"{random.integers(90, 300)} {random.integers(30, 90)}"
        stroke(p, grain, random.choice(["#0c0620", "#0c0620", "#7a5aa8"]), random.uniform(2, 7), opacity=0.45, stroke_dasharray=dashes)
    p.add("</g>")
    for x, y, r in ((350, 520, 40), (330, 800, 30)):
        glow(p, x, y, r * 4, "#ffb43a", 0.55)
        solid(p, oval(x, y, r + 10, r * 1.25 + 10), BARK, 5)
        p.path(oval(x, y, r, r * 1.25), p.radial(["#fffbd0 0", "#ffc23a .6", "#e0600a 1"]))
        stroke(p, f"M{x - r} {y}h{2 * r}M{x} {y - r * 1.25}v{r * 2.5}", BARK[2], 6)
    stroke(p, "M590 300V400", "#0c0620", 4)
    glow(p, 590, 432, 130, "#ffc23a", 0.7)
    p.path("M572 408H608L614 458H566Z", p.radial(["#ffffff 0", "#ffc23a 1"]), stroke=INK, stroke_width=4)
    p.path("M562 410L590 386L618 410ZM562 456H618V464H562Z", INK)


def meadow(p, random, y, color):
    hill = "".join(f"Q{x + 150} {y + random.uniform(-50, 30):.0f} {x + 300} {y}" for x in range(0, 2400, 300))
    p.path(f"M0 {y}{hill}V1440H0Z", p.fall([f"{color} 0", "#06101e 1"], y, y + 420))
    for x in random.uniform(0, 2400, 260):
        p.path(f"M{x:.0f} {y + 16}q2 -30 {random.uniform(-14, 18):.0f} {-random.uniform(34, 62):.0f}q0 30 8 62Z", color)


def glade(sky, light, caps, has_aurora):
    p, random = Picture(2400, 1440), np.random.default_rng(9)
    p.rect(0, 0, 2400, 1440, 0, p.linear([f"{color} {at}" for color, at in zip(sky, (0.05, 0.35, 0.58, 0.7))]))
    for _ in range(260):
        p.circle(random.uniform(0, 2400), random.uniform(0, 800), random.uniform(0.8, 2.2), "#ffffff", opacity=0.7)
    if has_aurora:
        for x in range(0, 2400, 14):
            foot, tall = 600 + 130 * math.sin(x / 190) + 40 * math.sin(x / 61), random.uniform(260, 420)
            p.rect(x, foot - tall, 22, tall, 10, p.linear(["#ff5ad0 0 0", "#6a8aff .5 .25", "#8aff9a .92 .6", "#8aff9a 1 0"]))
    for far, color, count, thick in ((0.35, sky[1], 22, 26), (0.7, sky[0], 13, 48)):
        for i in range(count):
            tree = limb(random, (i + random.uniform(0.2, 0.8)) * 2400 / count, 1010, random.uniform(-0.1, 0.1), random.uniform(380, 520), thick, 4)
            p.path(tree, color, opacity=far + 0.2)
        p.rect(0, 640, 2400, 380, 0, p.linear([f"{light} 0 0", f"{light} 1 .42"]))
    for y, color in ((960, "#14585a"), (1030, "#0c3a3e"), (1130, "#0a3038")):
        meadow(p, random, y, color)
    for flip in ("", "translate(2400 0) scale(-1 1)"):
        p.add(f'<g transform="{flip}">' if flip else "<g>")
        old_tree(p, random, light)
        if flip:
            meadow(p, random, 1206, "#082430")
        for x, y, size in ((90, 1050, 70), (160, 1080, 40), (290, 1080, 62), (370, 1100, 40), (470, 1096, 50)):
            toadstool(p, x, y, size, random.choice(caps), random.uniform(-14, 14))
        p.add("</g>")
    for _ in range(900):
        x = random.uniform(0, 2400)
        y = random.uniform(-20, 150 + 250 * (abs(x - 1200) / 1200) ** 2)
        leaf(p, x, y, random.uniform(40, 74), random.uniform(20, 160), ("#1c7a6a", "#0e3c48", "#081428"))
    for _ in range(70):
        glow(p, random.uniform(0, 2400), random.uniform(400, 1250), random.uniform(6, 16), "#f0ff9a", 1)
    p.rect(0, 0, 2400, 1440, 0, p.radial(["#06021a .55 0", "#06021a 1 .6"], r=0.68))
    return rendered(p)


def save_jpeg(picture, name):
    file = FOLDER / f"{name}.jpg"
    file.parent.mkdir(parents=True, exist_ok=True)
    picture.convert("RGB").save(file, quality=84)


def glades():
    for mode, sheet in (
        ("main", glade(("#12043a", "#4a14a0", "#9a2cd8", "#e07ae0"), "#6affe0", ("#3affd0", "#ff6ad8"), False)),
        ("freespin_mode1", glade(("#020c24", "#063a5a", "#0a8a7a", "#c8f08a"), "#e6ff7a", ("#ffc23a", "#ff7a3a"), True)),
    ):
        for name, (w, h) in SHAPES.items():
            save_jpeg(sheet.crop((1200 - w // 2, 720 - h // 2, 1200 + w // 2, 720 + h // 2)), f"{mode}/{name}")


def loading():
    picture = Image.open(FOLDER / "main/Background.jpg").convert("RGBA")
    for part, *place in ((own("Wizard/whole"), 480, 530, 460), (own("Cauldron"), 1470, 770, 260), (shared("owl"), 1530, 590, 220, -6), (own("Logo"), 1040, 470, 760)):
        put(picture, part, *place)
    save_jpeg(picture, "Sprites/Loading/OwlwickHollow_loading_bg")


# --- the paytable -----------------------------------------------------------------------------------------------------


class Pages(paytable.Pages):
    def __init__(self, definition):
        super().__init__(definition)
        self.math = definition["game_modes"]["main"]["game_definition"]["math"]
        self.endless = definition["game_modes"]["freespin_mode1"]["game_definition"]["math"]["endless"]

    def cards(self, title, cards):
        yield text(title, paytable.W / 2, 90, 1500, 100, "title", 80)
        width = 1800 / len(cards)
        for i, (ids, heading, words) in enumerate(cards):
            x = 60 + width * (i + 0.5)
            yield self.card(x, 590, width - 20, 840)
            size = 280 if len(ids) == 1 else 230
            for j, id in enumerate(ids):
                yield self.symbol(id, x + (j - (len(ids) - 1) / 2) * size, 380, size)
            yield text(heading, x, 580, width - 90, 80, "amount", 54)
            yield text(words, x, 790, width - 120, 320, size=38)

    def all(self):
        wilds, spell, scatter = self.math["random_wilds"], self.math["spell"], self.scatters[0]
        magic = [
            ("W", "WILD", "Substitutes for every\nsymbol that pays\non a line."),
            ("N", "WAND", f"Is wild too, and casts\n{wilds['least']} to {wilds['most']} more wilds\nover the reels."),
            ("M", "MYSTERY", "All orbs turn into one\nsymbol, even wilds.\nAt times the wizard\nconjures more of them."),
        ]
        bonuses = [
            (
                spell["symbol"] * spell["number"],
                "WILD SPELL",
                f"{spell['number']} potions turn into wilds that stay\nfor your next {spell['rounds']} paid spins, as does\n"
                "every wild that lands meanwhile.\nYour bet is locked until then.",
            ),
            (
                scatter["symbol"] * scatter["number"],
                "WITCHING HOUR",
                f"{scatter['number']} moons pay {scatter['pays']} x your bet and start\nfree spins with more orbs and wands.\n"
                f"They go on until the hourglass lands:\n{self.endless['least']} to {self.endless['most']} spins.",
            ),
        ]
        for page in (self.prize_page(), self.cards("WILDS AND ORBS", magic), self.cards("SPELL AND FREE SPINS", bonuses), self.line_page()):
            yield list(page)


def pages():
    paytable.publish(Pages(paytable.definition_of("OwlwickHollow")))


if __name__ == "__main__":
    for part in sys.argv[1:] or ["wizard", "props", "symbols", "frame", "titles", "glades", "loading", "pages"]:
        globals()[part]()
