#!/usr/bin/env python3
"""Draws the kit's panels, buttons, bars, badges and icons as plain SVG files into content/kit/pictures.

Everything is built from the same few ramps below, so that it reads as one family. Change a ramp or a shape here and
run the script again; bundle.json, with the nine-slice borders, is written along with the pictures.
"""
import json
import math
from pathlib import Path

KIT = Path(__file__).resolve().parents[2] / "content/kit"

GOLD = ["#fff9d2 0", "#ffe27a .16", "#f7ae22 .42", "#a85a08 .6", "#d98a16 .76", "#ffd65a .92", "#fff1a6 1"]
GOLD_BACK = ["#8a4a06 0", "#c47a12 .35", "#ffdf7c .6", "#ffeeb0 .75", "#b96e10 1"]
# For what is often made low: between a quarter and three quarters nothing changes, so a nine-slice can drop its middle.
GOLD_LOW = ["#fff9d2 0", "#ffe27a .1", "#f7ae22 .25", "#f7ae22 .75", "#c87a12 .85", "#ffd65a .95", "#fff1a6 1"]
GOLD_LOW_BACK = ["#8a4a06 0", "#d08a1c .25", "#d08a1c .75", "#ffeeb0 .92", "#b96e10 1"]
SILVER = ["#ffffff 0", "#dcd6f2 .2", "#a79cc9 .45", "#61577f .62", "#8d82b0 .8", "#d8d0ee 1"]
DULL = ["#cfc6e6 0", "#9a90ba .3", "#5d5380 .6", "#8a80aa .85", "#b9afd4 1"]
DULL_BACK = ["#4a4168 0", "#7a7099 .5", "#a399c2 .75", "#5d5380 1"]
SHADOW = "#0a0220"

# light top, body, deep body, lip under the face, line around the face
COLORS = {
    "green": ("#d2ff5e", "#55d61c", "#109a1c", "#07541a", "#043313"),
    "gold": ("#fff58a", "#ffc21a", "#f47c06", "#9c3c00", "#5c2000"),
    "purple": ("#f3a6ff", "#b23df2", "#6a1bd0", "#36087e", "#220454"),
    "blue": ("#8ff2ff", "#23a6ff", "#1556e4", "#0a2a92", "#061a5e"),
    "red": ("#ffb38a", "#ff4538", "#cf0f38", "#720528", "#4a031c"),
    "grey": ("#b9b2d2", "#8379a6", "#5c527e", "#352c54", "#231c3c"),
}


class Picture:
    """One SVG file: shapes from back to front, gradients and filters beside them."""

    def __init__(self, width, height):
        self.size = (width, height)
        self.defs, self.shapes = [], []

    def _paint(self, tag, content, **attributes):
        name = f"d{len(self.defs)}"
        self.defs.append(f'<{tag} id="{name}"{_attributes(attributes)}>{content}</{tag}>')
        return f"url(#{name})"

    def linear(self, stops, x2=0, y2=1, **more):
        """A gradient of stops "colour offset [opacity]" over a shape's box, downwards unless told otherwise."""
        return self._paint("linearGradient", _stops(stops), **{"x1": 0, "y1": 0, "x2": x2, "y2": y2, **more})

    def fall(self, stops, top, bottom):
        """A gradient from one height of the picture to another."""
        return self.linear(stops, 0, n(bottom), y1=n(top), gradientUnits="userSpaceOnUse")

    def radial(self, stops, cx=0.5, cy=0.5, r=0.5, **more):
        return self._paint("radialGradient", _stops(stops), cx=cx, cy=cy, r=r, **more)

    def light(self, stops, x, y, r):
        """A gradient around a place of the picture."""
        return self.radial(stops, n(x), n(y), n(r), gradientUnits="userSpaceOnUse")

    def blur(self, amount):
        blurred = f'<feGaussianBlur stdDeviation="{amount}"/>'
        return self._paint("filter", blurred, x="-50%", y="-50%", width="200%", height="200%")

    def clip(self, shape):
        return self._paint("clipPath", shape)

    def add(self, shape):
        self.shapes.append(shape)
        return self

    def rect(self, x, y, w, h, r, fill="none", **attributes):
        return self.add(rect(x, y, w, h, r, fill=fill, **attributes))

    def path(self, d, fill="none", **attributes):
        return self.add(f'<path d="{d}" fill="{fill}"{_attributes(attributes)}/>')

    def circle(self, x, y, r, fill="none", **attributes):
        return self.add(f'<circle cx="{n(x)}" cy="{n(y)}" r="{n(r)}" fill="{fill}"{_attributes(attributes)}/>')

    def ellipse(self, x, y, rx, ry, fill="none", **attributes):
        return self.add(
            f'<ellipse cx="{n(x)}" cy="{n(y)}" rx="{n(rx)}" ry="{n(ry)}" fill="{fill}"{_attributes(attributes)}/>'
        )

    def save(self, name, folder=KIT / "pictures"):
        w, h = self.size
        defs = "\n".join("    " + line for line in self.defs)
        shapes = "\n".join("  " + line for line in self.shapes)
        file = folder / f"{name}.svg"
        file.parent.mkdir(parents=True, exist_ok=True)
        file.write_text(
            f'<svg xmlns="http://www.w3.org/2000/svg" width="{w}" height="{h}" viewBox="0 0 {w} {h}">\n'
            f"  <defs>\n{defs}\n  </defs>\n{shapes}\n</svg>\n"
        )


def n(value):
    return f"{value:.2f}".rstrip("0").rstrip(".")


def _stops(stops):
    parts = [stop.split() for stop in stops]
    return "".join(
        f'<stop offset="{p[1]}" stop-color="{p[0]}"' + (f' stop-opacity="{p[2]}"' if len(p) > 2 else "") + "/>"
        for p in parts
    )


def _attributes(attributes):
    return "".join(f' {key.replace("_", "-")}="{value}"' for key, value in attributes.items())


def rect(x, y, w, h, r, **attributes):
    return f'<rect x="{n(x)}" y="{n(y)}" width="{n(w)}" height="{n(h)}" rx="{n(r)}"{_attributes(attributes)}/>'


def polar(cx, cy, r, degrees):
    a = math.radians(degrees)
    return cx + r * math.cos(a), cy + r * math.sin(a)


def star_path(cx, cy, outer, inner, points=5, turn=-90):
    corners = [polar(cx, cy, inner if i % 2 else outer, turn + i * 180 / points) for i in range(points * 2)]
    return "M" + " L".join(f"{n(x)} {n(y)}" for x, y in corners) + "Z"


# --- surfaces -----------------------------------------------------------------------------------------------------


def gold_rim(p, x, y, w, h, r, thick, metal=GOLD, back=GOLD_BACK):
    """A raised metal frame: a dark seat, the outer bevel, the inner bevel turned against the light."""
    p.rect(x - 2, y - 2, w + 4, h + 4, r + 2, "#1a0534")
    p.rect(x, y, w, h, r, p.linear(metal))
    inner = thick * 0.55
    p.rect(x + inner, y + inner, w - 2 * inner, h - 2 * inner, r - inner, p.linear(back))
    p.rect(
        x + 1.2,
        y + 1.2,
        w - 2.4,
        h - 2.4,
        r - 1.2,
        stroke=p.linear(["#ffffff 0 .95", "#ffffff .3 .1", "#ffffff .8 0", "#fff6c8 1 .7"]),
        stroke_width=1.6,
    )


def drop_shadow(p, x, y, w, h, r, down=6, blur=5, opacity=0.55):
    p.rect(x, y + down, w, h, r, SHADOW, opacity=opacity, filter=p.blur(blur))


def button(color, state="normal", size=(320, 132), r=46, rim=8, depth=10):
    """A thick glossy key in a gold seat. Pressed, the face sits down and loses its shine."""
    pressed, disabled = state == "pressed", state == "disabled"
    light, body, deep, lip, line = COLORS["grey" if disabled else color]
    p = Picture(*size)
    x, y, w, h = 10, 6, size[0] - 20, size[1] - 20
    drop_shadow(p, x + 2, y, w - 4, h, r, down=3 if pressed else 6, blur=4)
    gold_rim(p, x, y, w, h, r, rim, *((DULL, DULL_BACK) if disabled else ()))
    x, y, w, h, r = x + rim, y + rim, w - 2 * rim, h - 2 * rim, r - rim
    p.rect(x, y, w, h, r, line)
    x, y, w, h, r = x + 2, y + 2, w - 4, h - 4, r - 2
    p.rect(x, y, w, h, r, p.linear([f"{lip} 0", f"{lip} .85", f"{deep} 1"]))
    if pressed:
        p.rect(x, y, w, h, r, line, opacity=0.55)
        y, h = y + depth / 2, h - depth / 2
        p.rect(x, y, w, h, r, p.linear([f"{body} 0", f"{body} .3", f"{deep} .85", f"{deep} 1"]))
    else:
        h -= depth
        p.rect(x, y, w, h, r, p.linear([f"{light} 0", f"{body} .34", f"{deep} .9", f"{deep} 1"]))
    p.rect(
        x + 2,
        y + 2,
        w - 4,
        h - 4,
        r - 2,
        opacity=0.5 if pressed or disabled else 1,
        stroke_width=3,
        stroke=p.linear([f"{light} 0 .9", f"{light} .25 .1", f"{light} .6 0", f"{light} 1 .75"]),
    )
    gloss = 0.26 if pressed else 0.3 if disabled else 0.82
    light_down = p.linear([f"#ffffff 0 {gloss}", f"#ffffff .5 {gloss * .38:.3f}", f"#ffffff 1 {gloss * .16:.3f}"])
    if w <= 2 * r + 8:
        p.ellipse(x + w / 2, y + h * 0.28, w * 0.37, h * 0.24, light_down)
    else:
        p.rect(x + 7, y + 4, w - 14, h * 0.44, min(r - 5, h * 0.22 + 6), light_down)
    if state == "normal":
        glint(p, x, y, r)
    return p


def glint(p, x, y, r):
    """The small bright reflex in the upper left corner that makes a face look wet."""
    thick = max(2.4, r / 8)
    x0, y0 = polar(x + r, y + r, r * 0.74, 190)
    x1, y1 = polar(x + r, y + r, r * 0.74, 250)
    x2, y2 = polar(x + r, y + r, r * 0.74, 272)
    p.path(
        f"M{n(x0)} {n(y0)} A{n(r * .74)} {n(r * .74)} 0 0 1 {n(x1)} {n(y1)}",
        stroke="#ffffff",
        stroke_width=n(thick),
        stroke_linecap="round",
        opacity=0.95,
    )
    p.circle(x2, y2, thick / 2, "#ffffff", opacity=0.9)


def panel(size, r, rim, body, glow, glow_width=22, metal=GOLD, back=GOLD_BACK):
    """A deep pane behind a metal frame, lit from its edges."""
    p = Picture(*size)
    x, y, w, h = 14, 10, size[0] - 28, size[1] - 28
    drop_shadow(p, x, y, w, h, r, down=7, blur=6, opacity=0.6)
    gold_rim(p, x, y, w, h, r, rim, metal, back)
    x, y, w, h, r = x + rim, y + rim, w - 2 * rim, h - 2 * rim, r - rim
    p.rect(x, y, w, h, r, "#12032e")
    x, y, w, h, r = x + 3, y + 3, w - 6, h - 6, r - 3
    p.rect(x, y, w, h, r, p.linear(body))
    p.add(f'<g clip-path="{p.clip(rect(x, y, w, h, r))}">')
    p.rect(
        x - 2,
        y - 2,
        w + 4,
        h + 4,
        r + 2,
        stroke=glow,
        stroke_width=glow_width,
        filter=p.blur(glow_width * 0.7),
        opacity=0.7,
    )
    p.add("</g>")
    p.rect(
        x + 1,
        y + 1,
        w - 2,
        h - 2,
        r - 1,
        stroke_width=2,
        stroke=p.linear(["#ffffff 0 .8", f"{glow} .2 .5", f"{glow} .8 .3", "#ffc6ff 1 .7"]),
    )
    return p


def plate(size, r, body, glow, rim=5):
    """A panel in three shades of one colour, with a thin rim."""
    return panel(size, r, rim, [f"{body[0]} 0", f"{body[1]} .3", f"{body[1]} .7", f"{body[2]} 1"], glow, 10, GOLD_LOW, GOLD_LOW_BACK)


def frame_of_any_size(body, glow, rim=16, metal=GOLD_LOW, back=GOLD_LOW_BACK):
    """A machine's panel, for its popups as well as for its smallest counters. Its border is 130."""
    top, middle, bottom = body
    shades = [f"{top} 0", f"{middle} .24", f"{middle} .76", f"{bottom} 1"]
    return panel((480, 480), 56, rim, shades, glow, 22, metal, back)


def inset(size, r, top="#0d0326", bottom="#2a1160", edge="#8b62e0", margin=4):
    """A hollow pressed into a panel: dark under its upper edge, a thin light along the lower one."""
    p = Picture(*size)
    x, y, w, h = margin, margin, size[0] - 2 * margin, size[1] - 2 * margin
    p.rect(x - 1.5, y - 1.5, w + 3, h + 3, r + 1.5, p.linear(["#08011a 0 .9", f"{edge} .7 .25", f"{edge} 1 .95"]))
    p.rect(
        x,
        y,
        w,
        h,
        r,
        p.linear([f"{top} 0", f"{top} .25", f"{bottom} 1"] if size[1] > 150 else [f"{top} 0", f"{bottom} 1"]),
    )
    p.add(f'<g clip-path="{p.clip(rect(x, y, w, h, r))}">')
    p.rect(x - 5, y - 4, w + 10, h + 30, r + 4, stroke="#05000f", stroke_width=12, filter=p.blur(5), opacity=0.9)
    p.add("</g>")
    return p


def ribbon(color, size=(680, 170)):
    """A satin band with folded tails and gold piping. Its middle stretches."""
    light, body, deep, lip, line = COLORS[color]
    p = Picture(*size)
    w, h = size
    fold, tail, top, bottom = 112, 24, 10, h - 52
    for mirror in ("", f' transform="translate({w} 0) scale(-1 1)"'):
        p.add(f"<g{mirror}>")
        d = f"M14 {top + tail + 6} H{fold + 44} V{bottom + tail + 6} H14 L46 {n((top + bottom) / 2 + tail + 6)} Z"
        p.path(d, SHADOW, opacity=0.5, filter=p.blur(4), transform="translate(0 6)")
        p.path(
            d, p.linear([f"{lip} 0", f"{deep} .55", f"{lip} 1"]), stroke=line, stroke_width=4, stroke_linejoin="round"
        )
        for y in (top + tail + 16, bottom + tail - 4):
            p.path(f"M24 {y} H{fold + 20}", stroke="#ffc94a", stroke_width=4, opacity=0.9)
        p.path(f"M{fold} {bottom} L{fold + 44} {bottom + tail + 6} V{bottom} Z", line)
        p.add("</g>")
    x0, x1 = fold, w - fold
    p.rect(x0, top + 6, x1 - x0, bottom - top, 10, SHADOW, opacity=0.55, filter=p.blur(4))
    p.rect(x0 - 2, top - 2, x1 - x0 + 4, bottom - top + 4, 9, line)
    p.rect(x0, top, x1 - x0, bottom - top, 7, p.linear([f"{light} 0", f"{body} .22", f"{deep} .8", f"{lip} 1"]))
    p.rect(x0 + 3, top + 3, x1 - x0 - 6, (bottom - top) * 0.42, 5, p.linear(["#ffffff 0 .55", "#ffffff 1 .08"]))
    for y in (top + 9, bottom - 9):
        p.rect(x0, y - 3.5, x1 - x0, 7, 0, line, opacity=0.6)
        p.rect(x0, y - 2.5, x1 - x0, 5, 0, p.linear(["#fff3b8 0", "#ffc02e .5", "#b8650a 1"]))
    for x, turn in ((x0, 0), (x1 - 46, 1)):
        shade = ["#000000 0 .3", "#000000 1 0"]
        p.rect(
            x, top, 46, bottom - top, 6, p.linear(shade if not turn else ["#000000 0 0", "#000000 1 .3"], x2=1, y2=0)
        )
    return p


def corner_ribbon(color):
    """A band across the upper left corner of a tile; its text is turned by -45 degrees."""
    light, body, deep, lip, line = COLORS[color]
    p = Picture(190, 190)
    for d in ("M5 156 L20 142 V156 Z", "M156 5 L142 20 H156 Z"):
        p.path(d, lip, stroke=line, stroke_width=2, stroke_linejoin="round")
    band = "M4 158 V92 L92 4 H158 Z"
    p.path(band, SHADOW, opacity=0.5, filter=p.blur(4), transform="translate(3 5)")
    p.path(
        band,
        p.linear([f"{light} 0", f"{body} .3", f"{deep} .85", f"{lip} 1"], x1=0.26, y1=0.26, x2=0.5, y2=0.5),
        stroke=line,
        stroke_width=3,
        stroke_linejoin="round",
    )
    gold = p.linear(["#ffd75a 0", "#fff6c4 .5", "#ffc02e 1"], x1=0, y1=1, x2=1, y2=0)
    p.path("M7 101 L101 7", stroke=gold, stroke_width=4)
    p.path("M7 148 L148 7", stroke=gold, stroke_width=4)
    p.path("M12 110 L110 12", stroke="#ffffff", stroke_width=10, opacity=0.28)
    return p


def bar(colors, size=(160, 44)):
    """The filling of a progress bar: a glass tube of light."""
    light, body, deep, lip, line = COLORS[colors]
    p = Picture(*size)
    w, h = size
    r = h / 2
    p.rect(0, 0, w, h, r, line)
    p.rect(1.5, 1.5, w - 3, h - 3, r - 1.5, p.linear([f"{light} 0", f"{body} .35", f"{deep} 1"]))
    p.rect(
        3, 3, w - 6, h - 6, r - 3, stroke=p.linear([f"{light} 0 .9", f"{light} .4 0", f"{light} 1 .8"]), stroke_width=2
    )
    p.rect(10, 5, w - 20, h * 0.3, h * 0.15, p.linear(["#ffffff 0 .85", "#ffffff 1 .25"]))
    return p


def knob(size=84, color="gold"):
    light, body, deep, lip, line = COLORS[color]
    p = Picture(size, size)
    c, r = size / 2, size / 2 - 8
    p.circle(c, c + 4, r, SHADOW, opacity=0.6, filter=p.blur(3))
    p.circle(c, c, r + 2, line)
    p.circle(c, c, r, p.linear(GOLD))
    p.circle(c, c, r * 0.8, p.linear([f"{deep} 0", f"{body} .5", f"{light} 1"]))
    p.circle(c, c, r * 0.72, p.radial([f"{light} 0", f"{body} .6", f"{deep} 1"], cy=0.35, r=0.65))
    p.ellipse(c, c - r * 0.34, r * 0.46, r * 0.26, p.linear(["#ffffff 0 .95", "#ffffff 1 .1"]))
    return p


def tab(selected):
    p = Picture(260, 108)
    d = "M12 108 V46 Q12 10 48 10 H212 Q248 10 248 46 V108 Z"
    inner = "M20 108 V48 Q20 18 50 18 H210 Q240 18 240 48 V108 Z"
    if selected:
        p.path(d, "#1a0534", stroke="#1a0534", stroke_width=4)
        p.path(d, p.linear(["#fff9d2 0", "#ffd65a .2", "#f7ae22 .6", "#c47a12 1"]))
        p.path(inner, p.linear(["#c47bff 0", "#8a3fe6 .25", "#5a23b4 1"]))
        p.path(inner, stroke=p.linear(["#ffffff 0 .9", "#e9b8ff .4 .3", "#e9b8ff 1 0"]), stroke_width=2)
        p.rect(30, 22, 200, 34, 17, p.linear(["#ffffff 0 .45", "#ffffff 1 .04"]))
    else:
        d = "M14 108 V54 Q14 22 46 22 H214 Q246 22 246 54 V108 Z"
        p.path(d, "#12032e", stroke="#12032e", stroke_width=4)
        p.path(d, p.linear(["#4a2b94 0", "#2c1468 .4", "#1d0a4a 1"]))
        p.path(
            "M15 108 V54 Q15 23 46 23 H214 Q245 23 245 54 V108",
            stroke=p.linear(["#b79aff 0 .8", "#7a55d0 .5 .5", "#7a55d0 1 0"]),
            stroke_width=2,
        )
    return p


def switch(on):
    light, body, deep, lip, line = COLORS["green" if on else "grey"]
    p = Picture(168, 88)
    gold_rim(p, 6, 6, 156, 74, 37, 6, *(() if on else (DULL, DULL_BACK)))
    p.rect(12, 12, 144, 62, 31, line)
    p.rect(13, 13, 142, 60, 30, p.linear([f"{lip} 0", f"{deep} .4", f"{body} 1"]))
    p.add(f'<g clip-path="{p.clip(rect(13, 13, 142, 60, 30))}">')
    p.rect(7, 8, 154, 84, 38, stroke=line, stroke_width=14, filter=p.blur(4), opacity=0.85)
    p.add("</g>")
    p.rect(15, 15, 138, 56, 28, stroke=p.linear([f"{light} 0 0", f"{light} .6 0", f"{light} 1 .8"]), stroke_width=2)
    return p


def ball(color, size=72, rim=5):
    """A round badge, for a count or a mark."""
    light, body, deep, lip, line = COLORS[color]
    p = Picture(size, size)
    w = size - 12
    drop_shadow(p, 6, 4, w, w, w / 2, down=3, blur=2.5, opacity=0.6)
    gold_rim(p, 6, 4, w, w, w / 2, rim)
    w -= 2 * rim
    x, y = 6 + rim, 4 + rim
    p.rect(x, y, w, w, w / 2, line)
    p.rect(x + 1.5, y + 1.5, w - 3, w - 3, w / 2 - 1.5, p.linear([f"{light} 0", f"{body} .4", f"{deep} 1"]))
    p.rect(x + 6, y + 3.5, w - 12, w * 0.4, w * 0.2, p.linear(["#ffffff 0 .85", "#ffffff 1 .12"]))
    return p


def tag(color):
    """A small pill for words such as NEW or a discount."""
    light, body, deep, lip, line = COLORS[color]
    p = Picture(150, 64)
    drop_shadow(p, 6, 4, 138, 50, 16, down=3, blur=2.5)
    gold_rim(p, 6, 4, 138, 50, 16, 4)
    p.rect(10, 8, 130, 42, 12, line)
    p.rect(11.5, 9.5, 127, 39, 11, p.linear([f"{light} 0", f"{body} .35", f"{deep} 1"]))
    p.rect(15, 11.5, 120, 16, 8, p.linear(["#ffffff 0 .7", "#ffffff 1 .1"]))
    return p


def frame(size, r, rim, metal=GOLD, back=GOLD_BACK, light="#ffffff"):
    """A metal frame with an open middle, to lie over a picture."""
    p = Picture(*size)
    w, h = size
    m = 10

    def ring(x, fill, thick, **more):
        inner = rect_path(x + thick, x + thick, w - 2 * (x + thick), h - 2 * (x + thick), r - (x - m) - thick)
        p.path(rect_path(x, x, w - 2 * x, h - 2 * x, r - (x - m)) + inner, fill, fill_rule="evenodd", **more)

    ring(m + 1, SHADOW, rim + 6, opacity=0.55, filter=p.blur(4), transform="translate(0 4)")
    ring(m - 2, "#1a0534", rim + 5)
    ring(m, p.linear(metal), rim)
    ring(m + rim * 0.55, p.linear(back), rim * 0.45)
    p.rect(
        m + 1.2,
        m + 1.2,
        w - 2 * m - 2.4,
        h - 2 * m - 2.4,
        r - 1.2,
        stroke_width=1.6,
        stroke=p.linear([f"{light} 0 .95", f"{light} .3 .1", f"{light} .8 0", f"{light} 1 .7"]),
    )
    i = m + rim + 4
    p.rect(
        i,
        i,
        w - 2 * i,
        h - 2 * i,
        r - rim - 4,
        stroke=p.linear([f"{light} 0 .6", f"{light} .3 0", f"{light} .8 0", f"{light} 1 .35"]),
        stroke_width=2,
    )
    return p


def rect_path(x, y, w, h, r):
    r = max(0, min(r, w / 2, h / 2))
    a = f"a{n(r)} {n(r)} 0 0 1"
    return (
        f"M{n(x + r)} {n(y)}h{n(w - 2 * r)}{a} {n(r)} {n(r)}v{n(h - 2 * r)}{a} {n(-r)} {n(r)}h{n(2 * r - w)}{a} {n(-r)} {n(-r)}"
        f"v{n(2 * r - h)}{a} {n(r)} {n(-r)}z"
    )


def avatar():
    """Of players without a picture; round, for frame-round."""
    p = Picture(160, 160)
    disc = p.clip('<circle cx="80" cy="80" r="78"/>')
    p.circle(80, 80, 78, p.radial(["#c98aff 0", "#7a35e0 .6", "#3a1090 1"], cy=0.35, r=0.7))
    p.add(f'<g clip-path="{disc}">')
    light = p.linear(["#ffffff 0", "#d9c4ff 1"])
    for down, fill in ((5, "#2a0a6a"), (0, light)):
        p.ellipse(80, 62 + down, 27, 30, fill)
        p.path(
            f"M22 {170 + down} C22 {118 + down} 52 {104 + down} 80 {104 + down} C108 {104 + down} 138 {118 + down} 138 {170 + down}Z",
            fill,
        )
    p.ellipse(80, 26, 54, 24, p.linear(["#ffffff 0 .5", "#ffffff 1 0"]))
    return p.add("</g>")


def hud_bar(top):
    """The strip along the top or bottom of the screen, stretched to its width."""
    p = Picture(64, 136)
    flip = "" if top else ' transform="translate(0 136) scale(1 -1)"'
    p.add(f"<g{flip}>")
    p.rect(0, 0, 64, 126, 0, p.linear(["#000000 0 0", "#000000 .9 0", "#05000f 1 .6"]))
    p.rect(
        0,
        0,
        64,
        118,
        0,
        p.linear(["#5a2fb8 0", "#34177c .35", "#1c0850 1"] if top else ["#1c0850 0", "#2a1169 .6", "#4a249c 1"]),
    )
    p.rect(0, 96, 64, 22, 0, p.linear(["#a95cff 0 0", "#a95cff 1 .45"]))
    p.rect(0, 117, 64, 2, 0, "#1a0534")
    p.rect(
        0,
        119,
        64,
        6,
        0,
        p.linear(["#fff3b8 0", "#ffc02e .45", "#9c5406 1"] if top else ["#9c5406 0", "#ffc02e .55", "#fff3b8 1"]),
    )
    p.rect(0, 125, 64, 1.5, 0, "#1a0534")
    p.add("</g>")
    return p


def pill(gold=False):
    """The dark trough in which an amount stands; a coin overlaps its left end."""
    p = Picture(320, 84)
    gold_rim(p, 6, 6, 308, 68, 34, 5)
    p.rect(
        11,
        11,
        298,
        58,
        29,
        p.linear(["#0b0222 0", "#1d0b4a .6", "#33177a 1"] if not gold else ["#3a1400 0", "#6a2c00 .6", "#a85a08 1"]),
    )
    p.add(f'<g clip-path="{p.clip(rect(11, 11, 298, 58, 29))}">')
    p.rect(6, 7, 308, 84, 34, stroke="#05000f", stroke_width=12, filter=p.blur(4), opacity=0.9)
    p.add("</g>")
    p.rect(13, 13, 294, 54, 27, stroke=p.linear(["#b48cff 0 0", "#b48cff .6 0", "#d9b8ff 1 .7"]), stroke_width=1.6)
    return p


def bubble():
    p = Picture(240, 160)
    drop_shadow(p, 12, 8, 216, 136, 36, down=5, blur=5)
    p.rect(10, 6, 220, 140, 38, "#3a1580")
    p.rect(13, 9, 214, 134, 35, p.linear(["#ffffff 0", "#f6eeff .6", "#dcc6ff 1"]))
    p.rect(15, 11, 210, 130, 33, stroke="#ffffff", stroke_width=3)
    return p


def bubble_tail():
    """Joins the lower edge of a bubble, three pixels inside it."""
    p = Picture(64, 48)
    p.path("M2 0 C14 4 18 22 14 44 C34 38 50 20 60 0 Z", "#3a1580")
    p.path("M8 0 C18 8 22 22 19 38 C34 32 46 16 54 0 Z", "#dcc6ff")
    return p


# --- games --------------------------------------------------------------------------------------------------------


def wheel(colors, size=820):
    """A wheel of fortune's disc: as many fields as colours, the first one at the top."""
    p = Picture(size, size)
    c, r = size / 2, size / 2 - 4
    step = 360 / len(colors)
    shades = {}
    for color in sorted(set(colors)):
        light, body, deep, lip, line = COLORS[color]
        shades[color] = p.light([f"{lip} 0", f"{deep} .35", f"{body} .8", f"{body} 1"], c, c, r)
    for i, color in enumerate(colors):
        (x0, y0), (x1, y1) = polar(c, c, r, i * step - 90 - step / 2), polar(c, c, r, i * step - 90 + step / 2)
        p.path(f"M{n(c)} {n(c)}L{n(x0)} {n(y0)}A{n(r)} {n(r)} 0 0 1 {n(x1)} {n(y1)}Z", shades[color])
    for i in range(len(colors)):
        x, y = polar(c, c, r, i * step - 90 - step / 2)
        p.path(f"M{n(c)} {n(c)}L{n(x)} {n(y)}", stroke="#5c2000", stroke_width=9)
        p.path(f"M{n(c)} {n(c)}L{n(x)} {n(y)}", stroke="#ffd65a", stroke_width=5)
    p.circle(c, c, r - 3, stroke="#ffffff", stroke_width=5, opacity=0.35)
    p.circle(c, c, r, p.light(["#12002a 0 .6", "#12002a .34 0", "#12002a .9 0", "#12002a 1 .5"], c, c, r))
    p.ellipse(c, c * 0.52, r * 0.72, r * 0.42, p.linear(["#ffffff 0 .26", "#ffffff 1 0"]))
    return p


def wheel_frame(size=960, bulbs=24):
    """The ring around a wheel, with its lamps; a wheel of 820 fits inside."""
    p = Picture(size, size)
    c = size / 2
    outer, inner = size / 2 - 16, 406

    def ring(r0, r1, fill, **more):
        p.circle(c, c, (r0 + r1) / 2, stroke=fill, stroke_width=n(r0 - r1), **more)

    ring(outer + 2, inner, SHADOW, opacity=0.6, filter=p.blur(7), transform="translate(0 8)")
    ring(outer + 3, inner - 3, "#1a0534")
    ring(outer, outer - 12, p.fall(GOLD, 0, size))
    ring(outer - 12, outer - 18, p.fall(GOLD_BACK, 0, size))
    ring(outer - 18, inner + 12, p.fall(["#8a35e0 0", "#4a148c .5", "#2a0a5c 1"], 0, size))
    ring(inner + 12, inner + 6, p.fall(GOLD, 0, size))
    ring(inner + 6, inner, p.fall(GOLD_BACK, 0, size))
    lamp = p.radial(["#ffffff 0", "#fff3b0 .45", "#ffb42e .8", "#c46a08 1"], cy=0.4)
    halo = p.radial(["#ffc84a 0 .7", "#ff9a1a .5 .25", "#ff9a1a 1 0"])
    for i in range(bulbs):
        x, y = polar(c, c, (outer - 18 + inner + 12) / 2, i * 360 / bulbs)
        p.circle(x, y, 22, halo)
        p.circle(x, y, 9.5, "#3a0f00")
        p.circle(x, y, 8, lamp)
    return p


def wheel_hub(size=200):
    p = Picture(size, size)
    c, r = size / 2, size / 2 - 12
    p.circle(c, c + 6, r, SHADOW, opacity=0.6, filter=p.blur(5))
    p.circle(c, c, r + 2, "#1a0534")
    p.circle(c, c, r, p.linear(GOLD))
    p.circle(c, c, r * 0.84, p.linear(GOLD_BACK))
    p.circle(c, c, r * 0.76, "#5c0a2a")
    p.circle(c, c, r * 0.74, p.linear(["#ff9a7a 0", "#f0304a .4", "#a00a34 1"]))
    d = star_path(c, c + 2, r * 0.44, r * 0.22)
    p.path(d, "#5c2000", stroke="#5c2000", stroke_width=15, stroke_linejoin="round", transform="translate(0 3)")
    face = p.fall(["#fff8b0 0", "#ffd22e .4", "#ff9a0a 1"], c - r * 0.5, c + r * 0.5)
    p.path(d, face, stroke=face, stroke_width=9, stroke_linejoin="round")
    p.ellipse(c, c - r * 0.36, r * 0.52, r * 0.28, p.linear(["#ffffff 0 .7", "#ffffff 1 .05"]))
    return p


def wheel_pointer():
    """Points down; its tip touches the wheel."""
    p = Picture(128, 168)
    p.add('<g transform="translate(0 12)">')
    d = "M64 142 L22 62 A46 46 0 1 1 106 62 Z"
    p.path(d, SHADOW, opacity=0.55, filter=p.blur(5), transform="translate(0 6)")
    p.path(d, "#1a0534", stroke="#1a0534", stroke_width=6, stroke_linejoin="round")
    p.path(d, p.linear(GOLD), stroke_linejoin="round")
    p.path("M64 122 L32 60 A35 35 0 1 1 96 60 Z", "#4a021c")
    p.path("M64 118 L34 59 A33 33 0 1 1 94 59 Z", p.linear(["#ffb38a 0", "#ff4538 .35", "#b00a34 1"]))
    p.ellipse(64, 32, 22, 13, p.linear(["#ffffff 0 .9", "#ffffff 1 .1"]))
    return p.add("</g>")


def reel():
    """What symbols turn on: a pale drum, darker where it turns away."""
    p = Picture(96, 480)
    p.rect(
        0,
        0,
        96,
        480,
        0,
        p.linear(["#6a4ab4 0", "#c9b6f2 .12", "#f6f0ff .32", "#ffffff .5", "#f6f0ff .68", "#c9b6f2 .88", "#5a3aa4 1"]),
    )
    p.rect(
        0,
        0,
        96,
        480,
        0,
        p.linear(["#3a1580 0 .55", "#3a1580 .1 .08", "#3a1580 .5 0", "#3a1580 .9 .08", "#3a1580 1 .55"], x2=1, y2=0),
    )
    return p


def reel_dark(edge="#0a0226", middle="#34187e"):
    p = Picture(96, 480)
    p.rect(0, 0, 96, 480, 0, p.linear([f"{edge} 0", f"{middle} .3", f"{middle} .7", f"{edge} 1"]))
    p.rect(
        0,
        0,
        96,
        480,
        0,
        p.linear(["#05000f 0 .7", "#05000f .1 .1", "#05000f .5 0", "#05000f .9 .1", "#05000f 1 .7"], 1, 0),
    )
    return p


def divider():
    """A golden bar between two reels."""
    p = Picture(20, 160)
    p.rect(0, 0, 20, 160, 0, "#1a0534")
    p.rect(
        2, 0, 16, 160, 0, p.linear(["#8a4a06 0", "#ffd65a .25", "#fff6c4 .42", "#f7ae22 .6", "#8a4a06 1"], x2=1, y2=0)
    )
    return p


# --- light --------------------------------------------------------------------------------------------------------


def glow(size, stops):
    p = Picture(size, size)
    return p.circle(size / 2, size / 2, size / 2, p.radial(stops))


def rays(count, size=640, spread=0.5, soft=1.2):
    """A white burst to be tinted and turned slowly behind something that is won."""
    p = Picture(size, size)
    c = size / 2
    fade = p.light(["#ffffff 0 .95", "#ffffff .25 .62", "#ffffff .6 .24", "#ffffff 1 0"], c, c, c - 8)
    d = ""
    for i in range(count):
        half = 180 / count * spread * (1 if i % 2 else 0.62)
        turn = i * 360 / count
        (x0, y0), (x1, y1) = polar(c, c, c, turn - half), polar(c, c, c, turn + half)
        d += f"M{n(c)} {n(c)}L{n(x0)} {n(y0)}L{n(x1)} {n(y1)}Z"
    return p.path(d, fade, filter=p.blur(soft))


def sparkle(size=128):
    """A four-pointed glint."""
    p = Picture(size, size)
    c, r = size / 2, size / 2 - 2
    p.circle(c, c, r * 0.6, p.radial(["#ffffff 0 .7", "#ffffff .35 .25", "#ffffff 1 0"]))
    for reach, turn, opacity in ((0.46, 45, 0.75), (1, 0, 1)):
        tips = [polar(c, c, r * reach, i * 90 + turn) for i in range(5)]
        d = (
            f"M{n(tips[0][0])} {n(tips[0][1])}"
            + "".join(f"C{n(c)} {n(c)} {n(c)} {n(c)} {n(x)} {n(y)}" for x, y in tips[1:])
            + "Z"
        )
        p.path(d, "#ffffff", opacity=opacity)
    return p.circle(c, c, r * 0.1, "#ffffff")


def streak():
    """A comet's trail; its head is on the right."""
    p = Picture(256, 48)
    p.path(
        "M0 24 Q160 12 232 8 A16 16 0 0 1 232 40 Q160 36 0 24Z",
        p.linear(["#ffffff 0 0", "#ffffff .7 .4", "#ffffff 1 .9"], x2=1, y2=0),
        filter=p.blur(2),
    )
    p.path(
        "M60 24 Q180 20 236 17 A7 7 0 0 1 236 31 Q180 28 60 24Z", p.linear(["#ffffff 0 0", "#ffffff 1 1"], x2=1, y2=0)
    )
    return p


def shine():
    """A slanted band of light that sweeps over buttons and tiles."""
    p = Picture(160, 256)
    band = ["#ffffff 0 0", "#ffffff .35 .55", "#ffffff .5 .9", "#ffffff .65 .55", "#ffffff 1 0"]
    p.path("M60 0 H130 L100 256 H30Z", p.linear(band, x1=0, y1=0.1, x2=1, y2=0.25), filter=p.blur(3))
    p.path("M140 0 H156 L126 256 H110Z", "#ffffff", opacity=0.35, filter=p.blur(2))
    return p


def beam():
    """A spotlight's cone, from the top."""
    p = Picture(320, 640)
    p.path("M146 0 H174 L304 640 H16Z", p.linear(["#ffffff 0 .85", "#ffffff .4 .32", "#ffffff 1 0"]), filter=p.blur(10))
    return p


def halo():
    """A soft light around a rounded box: what is chosen, or waits to be tapped."""
    p = Picture(240, 240)
    p.rect(30, 30, 180, 180, 40, stroke="#ffffff", stroke_width=16, filter=p.blur(9), opacity=0.9)
    p.rect(30, 30, 180, 180, 40, stroke="#ffffff", stroke_width=5, filter=p.blur(1))
    return p


def scroll_thumb():
    p = Picture(24, 96)
    p.rect(2, 2, 20, 92, 10, "#5c2000")
    p.rect(3, 3, 18, 90, 9, p.linear(["#ffe68a 0", "#ffb21a .5", "#c9680a 1"], x2=1, y2=0))
    p.rect(6, 7, 5, 82, 2.5, "#ffffff", opacity=0.55)
    return p


def spinner():
    """Twelve beads that fade along the circle; turned by 30 degree steps or smoothly."""
    p = Picture(128, 128)
    for i in range(12):
        x, y = polar(64, 64, 48, i * 30 - 90)
        r = 4 + i * 0.45
        p.circle(x, y + 2, r, "#12032e", opacity=n(0.5 * (i + 1) / 12))
        p.circle(x, y, r, p.linear(["#fff6c4 0", "#ffc02e .6", "#f08a10 1"]), opacity=n((i + 1) / 12))
    return p


def dimmer():
    p = Picture(480, 270)
    return p.rect(0, 0, 480, 270, 0, p.radial(["#1c0648 0 .72", "#0e0230 .5 .84", "#040010 1 .95"], cy=0.46, r=0.75))


def curtain(folds=8):
    """The left half of a stage curtain; the right one is its mirror image."""
    p = Picture(720, 810)
    w, h = p.size
    hem, edge = h - 58, w - 22
    cloth = p.linear(["#18043c 0", "#3a1080 .2", "#7a32c8 .42", "#9a55e6 .5", "#6a26b4 .6", "#2e0c6c .84", "#18043c 1"], 1, 0)
    # Narrow and wide folds take turns, and swing a little on their way down.
    p.rect(0, 0, w, hem, 0, "#18043c")
    widths = [1 + 0.28 * math.sin(i * 2.4) for i in range(folds)]
    left = 0
    for i, part in enumerate(widths):
        right = left + part * w / sum(widths)
        swing = 16 * math.sin(i * 2.1 + 1)
        p.path(
            f"M{n(left - 3)} 0 C{n(left - 3 + swing)} {n(h * 0.35)} {n(left - 3 - swing)} {n(h * 0.7)} {n(left - 3)} {hem}"
            f" H{n(right + 3)} C{n(right + 3 - swing)} {n(h * 0.7)} {n(right + 3 + swing)} {n(h * 0.35)} {n(right + 3)} 0Z",
            cloth,
        )
        left = right
    p.rect(0, 0, w, hem, 0, p.linear(["#0c0226 0 .85", "#0c0226 .18 .35", "#0c0226 .5 0", "#0c0226 .8 .15", "#0c0226 1 .65"]))
    tassel = p.linear(["#8a4a06 0", "#ffd65a .3", "#f7ae22 .6", "#8a4a06 1"])
    for i in range(w // 9):
        p.rect(i * 9, hem + 8, 8, 38 + 6 * math.sin(i * 0.7), 4, tassel)
    p.rect(0, hem, w, 20, 0, p.linear(GOLD))
    p.rect(edge - 14, 0, 14, hem, 0, p.linear(["#12032e 0 0", "#12032e 1 .6"], 1, 0))
    return p.rect(edge, 0, 22, hem + 20, 0, p.linear(GOLD, 1, 0))


def star(lit=True):
    """A puffed star, for ratings and levels."""
    p = Picture(160, 160)
    d = star_path(80, 84, 60, 33)
    line, metal = (
        ("#5c2000", ["#fff8b0 0", "#ffd22e .35", "#ff9a0a .8", "#e86c00 1"])
        if lit
        else ("#1d0a4a", ["#5a4494 0", "#3b2474 .5", "#2a1660 1"])
    )
    p.path(
        d,
        SHADOW,
        stroke=SHADOW,
        stroke_width=24,
        stroke_linejoin="round",
        opacity=0.5,
        filter=p.blur(4),
        transform="translate(0 6)",
    )
    p.path(d, line, stroke=line, stroke_width=30, stroke_linejoin="round", transform="translate(0 3)")
    p.path(
        d,
        line if not lit else "#b04e00",
        stroke="#b04e00" if lit else "#1d0a4a",
        stroke_width=22,
        stroke_linejoin="round",
        transform="translate(0 3)",
    )
    face = p.fall(metal, 20, 146)
    p.path(d, face, stroke=face, stroke_width=20, stroke_linejoin="round")
    if lit:
        p.path(
            star_path(80, 84, 56, 31),
            p.linear(["#fffbe0 0 .9", "#ffe36a .5 .35", "#ffb020 1 0"]),
            stroke_linejoin="round",
        )
        p.path(
            "M50 66 Q62 62 68 58 Q74 38 80 28",
            stroke="#ffffff",
            stroke_width=7,
            stroke_linecap="round",
            stroke_linejoin="round",
            opacity=0.9,
        )
    return p


# --- icons --------------------------------------------------------------------------------------------------------

# name: (strokes, solid shapes, stroke width)
# fmt: off
ICONS = {
    "left": ("M58 22 L32 48 L58 74", "", 15),
    "right": ("M38 22 L64 48 L38 74", "", 15),
    "up": ("M22 58 L48 32 L74 58", "", 15),
    "down": ("M22 38 L48 64 L74 38", "", 15),
    "back": ("M78 48 H24 M46 24 L22 48 L46 72", "", 13),
    "plus": ("M48 20 V76 M20 48 H76", "", 16),
    "minus": ("M20 48 H76", "", 16),
    "close": ("M25 25 L71 71 M71 25 L25 71", "", 16),
    "check": ("M20 50 L40 70 L77 28", "", 16),
    "menu": ("M20 26 H76 M20 48 H76 M20 70 H76", "", 12),
    "info": ("M48 44 V74 M48 24 h.1", "", 15),
    "question": ("M33 34 A15 15 0 1 1 54 48 Q48 52 48 58 M48 75 h.1", "", 13),
    "home": ("M14 48 L48 18 L82 48", "M25 48 L48 28 L71 48 V80 H56 V60 H40 V80 H25Z", 11),
    "mail": ("", "M14 24 H82 L48 52Z M12 32 L48 62 L84 32 V74 H12Z", 6),
    "gift": ("M48 32 C26 32 24 10 38 12 C46 13 48 32 48 32 C48 32 50 13 58 12 C72 10 70 32 48 32", "M12 36 H43 V50 H12Z M53 36 H84 V50 H53Z M18 57 H43 V82 H18Z M53 57 H78 V82 H53Z", 7),
    "lock": ("M30 46 V32 a18 18 0 0 1 36 0 V46", "M20 44 H76 V82 H20Z M48 54 a6 6 0 0 0 -3 11 v8 h6 v-8 a6 6 0 0 0 -3 -11z", 10),
    "star": ("", star_path(48, 51, 36, 17), 8),
    "heart": ("", "M48 80 C8 54 12 20 32 20 C42 20 48 30 48 32 C48 30 54 20 64 20 C84 20 88 54 48 80Z", 6),
    "play": ("", "M32 20 L74 48 L32 76Z", 10),
    "pause": ("M34 26 V70 M62 26 V70", "", 17),
    "stop": ("", "M28 28 H68 V68 H28Z", 12),
    "fast": ("", "M18 26 L46 48 L18 70Z M50 26 L78 48 L50 70Z", 8),
    "refresh": ("M74 42 A28 28 0 1 0 74 58", "M80 20 V46 H54Z", 11),
    "sound": ("M62 36 Q70 48 62 60 M72 24 Q88 48 72 72", "M14 38 H28 L46 22 V74 L28 58 H14Z", 8),
    "music": ("M38 70 V26 L76 18 V60 M38 32 L76 24", "M28 60 a11 11 0 1 0 .1 0z M66 50 a11 11 0 1 0 .1 0z", 8),
    "user": ("", "M48 14 a17 17 0 1 0 .1 0z M16 82 C16 60 30 54 48 54 C66 54 80 60 80 82Z", 5),
    "friends": ("", "M34 20 a14 14 0 1 0 .1 0z M8 78 C8 60 18 54 34 54 C50 54 60 60 60 78Z M66 24 a12 12 0 1 0 .1 0z M69 78 C69 66 66 58 61 53 C78 52 88 60 88 78Z", 4),
    "chat": ("", "M12 18 H84 V66 H50 L30 84 V66 H12Z M30 37 a5.5 5.5 0 1 0 .1 0z M48 37 a5.5 5.5 0 1 0 .1 0z M66 37 a5.5 5.5 0 1 0 .1 0z", 8),
    "trophy": ("M28 26 H14 C14 44 22 50 32 50 M68 26 H82 C82 44 74 50 64 50", "M28 16 H68 V38 C68 54 58 60 53 61 V70 H66 V82 H30 V70 H43 V61 C38 60 28 54 28 38Z", 7),
    "crown": ("", "M16 74 L12 32 L32 48 L48 20 L64 48 L84 32 L80 74Z", 8),
    "clock": ("M48 28 V50 L62 58", "M48 10 a38 38 0 1 0 .1 0z M48 20 a28 28 0 1 1 -.1 0z", 8),
    "bell": ("", "M48 12 C52 12 54 15 54 19 C68 22 72 34 72 48 C72 60 76 64 80 70 H16 C20 64 24 60 24 48 C24 34 28 22 42 19 C42 15 44 12 48 12Z M38 76 H58 A10 10 0 0 1 38 76Z", 4),
    "share": ("M30 48 L66 28 M30 48 L66 68", "M26 37 a11 11 0 1 0 .1 0z M70 15 a11 11 0 1 0 .1 0z M70 59 a11 11 0 1 0 .1 0z", 8),
    "trash": ("M18 28 H78 M38 24 V16 H58 V24", "M24 36 H72 L68 84 H28Z", 8),
    "full": ("M18 38 V18 H38 M58 18 H78 V38 M78 58 V78 H58 M38 78 H18 V58", "", 11),
    "album": ("M30 22 H76 V70", "M16 32 H64 V82 H16Z M40 44 l4 9 10 1 -7 7 2 10 -9 -5 -9 5 2 -10 -7 -7 10 -1z", 7),
    "calendar": ("M32 14 V28 M64 14 V28", "M14 22 H82 V36 H14Z M14 44 H82 V82 H14Z M24 52 V62 H35 V52Z M43 52 V62 H54 V52Z M62 52 V62 H73 V52Z M24 68 V78 H35 V68Z M43 68 V78 H54 V68Z", 5),
    "eye": ("", "M6 48 C24 16 72 16 90 48 C72 80 24 80 6 48Z M48 32 a16 16 0 1 1 -.1 0z M48 40 a8 8 0 1 0 .1 0z", 4),
    "rotate": ("M22 62 A30 30 0 1 1 74 62", "M84 50 L74 74 L56 56Z", 11),
}
# fmt: on


def gear_path():
    d = ""
    for i in range(8):
        for r, a in ((27, -15), (38, -10), (38, 10), (27, 15)):
            x, y = polar(48, 48, r, i * 45 + a - 90)
            d += f"{'L' if d else 'M'}{n(x)} {n(y)}"
    return d + "Z M48 36 a12 12 0 1 1 -.1 0z"


ICONS["gear"] = ("", gear_path(), 5)


def draw_icon(p, name):
    """White enamel on a dark violet edge; readable on every button."""
    strokes, solid, width = ICONS[name]

    def layer(color, grow, down=0):
        line = {"stroke": color, "stroke_linecap": "round", "stroke_linejoin": "round"}
        if down:
            line["transform"] = f"translate(0 {down})"
        if strokes:
            p.path(strokes, stroke_width=width + grow, **line)
        if solid:
            p.path(solid, color, fill_rule="evenodd", stroke_width=(5 if strokes else width) + grow, **line)

    layer("#22084f", 7, 2.5)
    layer("#8f78c8", 0, 3)
    layer(p.fall(["#ffffff 0", "#ffffff .45", "#e2d2ff 1"], 12, 84), 0)
    return p


# --- everything ---------------------------------------------------------------------------------------------------

# Large and seldom seen: these stay out of the pages that are always in memory.
settings = {"chest/": {"own": True}, "title/": {"own": True}}


def keep(name, picture, border=None, own=False):
    """Saves a picture; border is its nine-slice border: left, right, top, bottom (one number for all).

    A pair is for what is also drawn lower than it is here: the sides, and the height at which top and bottom meet. With
    nothing between them, no part of a gradient is lost.
    """
    picture.save(name)
    if isinstance(border, tuple):
        side, top = border
        border = [side, side, top, picture.size[1] - top]
    if border:
        settings[name] = {"border": [border] * 4 if isinstance(border, int) else border}
    if own:
        settings[name] = {"own": True}


def with_icon(button, name, scale):
    """Sets an icon into the middle of a round button."""
    w, h = button.size
    button.add(f'<g transform="translate({n(w / 2 - 48 * scale)} {n(h / 2 - 8 - 48 * scale)}) scale({scale})">')
    return draw_icon(button, name).add("</g>")


# fmt: off
def main():
    violet = ["#7440d0 0", "#4a22a0 .14", "#2f1274 .6", "#220b58 1"]
    keep("panel", panel((480, 480), 56, 16, violet, "#a95cff"), 112)
    keep("panel-gold", panel((480, 480), 56, 16, ["#b4531a 0", "#7c2a12 .16", "#4c1210 .6", "#330a14 1"], "#ffb03a"), 112)
    flat = [64, 64, 70, 78]  # between top and bottom nothing changes, so low cards show no joint
    keep("card", panel((240, 240), 36, 5, ["#6f49d6 0", "#4524a0 .25", "#4524a0 .75", "#301678 1"], "#9b6cff", 10,
                       ["#d9c4ff 0", "#8f6ae0 .25", "#8f6ae0 .75", "#6a45c4 1"], ["#5a35b4 0", "#8f6ae0 .25", "#8f6ae0 .75", "#b79aff 1"]), flat)
    keep("card-gold", panel((240, 240), 36, 7, ["#a45cf2 0", "#6228bc .25", "#6228bc .75", "#43179a 1"], "#ffc94a", 12, GOLD_LOW, GOLD_LOW_BACK), flat)
    keep("card-dark", panel((240, 240), 36, 4, ["#2c1666 0", "#1b0a48 .25", "#1b0a48 .75", "#130536 1"], "#5a35b4", 8,
                            ["#6a4bb8 0", "#4a2c94 .25", "#4a2c94 .75", "#3a2080 1"], ["#2a1468 0", "#4a2c94 .25", "#4a2c94 .75", "#6a4bb8 1"]), flat)
    keep("header", panel((480, 128), 44, 9, ["#d37bff 0", "#8a35e0 .3", "#5a1cb4 1"], "#ff9cf5", 10), (72, 56))
    keep("inset", inset((200, 200), 32), 56)
    keep("inset-small", inset((96, 72), 22, margin=3), 30)
    keep("field", inset((160, 88), 24, "#f4ecff", "#ffffff", "#b79aff"), 36)
    keep("tooltip", panel((160, 120), 26, 3, ["#3c2284 0", "#1b0a48 1"], "#7a55d0", 6, ["#ffe27a 0", "#c47a12 1"], ["#c47a12 0", "#ffe27a 1"]), 50)
    keep("bubble", bubble(), 60)
    keep("bubble-tail", bubble_tail())
    keep("top-bar", hud_bar(True), [8, 8, 20, 30])
    keep("bottom-bar", hud_bar(False), [8, 8, 30, 20])
    keep("pill", pill(), (42, 40))
    keep("pill-gold", pill(gold=True), (42, 40))

    for color in ("red", "purple", "blue", "green", "gold"):
        keep(f"ribbon-{color}", ribbon(color), [190, 190, 60, 70])
        keep(f"tag-{color}", tag(color), (28, 28))
        keep(f"ball-{color}", ball(color))
    keep("corner-red", corner_ribbon("red"))

    for color in ("green", "gold", "purple", "blue", "red", "off"):
        for state in ("normal", "pressed") if color != "off" else ("disabled",):
            name = color + ("-pressed" if state == "pressed" else "")
            keep(f"button-{name}", button(color, state), (62, 60))
            keep(f"small-{name}", button(color, state, (200, 94), 32, 6, 7), (44, 42))
            keep(f"round-{name}", button(color, state, (128, 132), 54))
    for state in ("normal", "pressed"):
        name = "-pressed" if state == "pressed" else ""
        keep(f"close{name}", with_icon(button("red", state, (104, 108), 42, 6, 7), "close", .56 if not name else .53))
    for color in ("green", "red", "off"):
        for state in ("normal", "pressed") if color != "off" else ("disabled",):
            keep(f"spin-{color}" + ("-pressed" if state == "pressed" else ""), button(color, state, (272, 272), 126, 16, 14))

    # What a machine's buttons look like: their picture changes as a whole, icon and all.
    for name, color, icon, shape in (
        ("spin", "green", "rotate", ((272, 272), 126, 16, 14)), ("stop", "red", "stop", ((272, 272), 126, 16, 14)),
        ("more", "gold", "plus", ((128, 132), 54)), ("less", "gold", "minus", ((128, 132), 54)),
        ("left", "purple", "left", ((128, 132), 54)), ("right", "purple", "right", ((128, 132), 54)),
        ("info", "blue", "info", ((128, 132), 54)), ("close", "red", "close", ((128, 132), 54)),
    ):
        for state, look in (("normal", color), ("pressed", color), ("off", "off")):
            if state == "off" and name in ("left", "right", "close"):  # they always work
                continue
            scale = (1.4 if name in ("spin", "stop") else .66) * (.95 if state == "pressed" else 1)
            keep(f"machine/{name}" + (f"-{state}" if state != "normal" else ""),
                 with_icon(button(look, "disabled" if state == "off" else state, *shape), icon, scale))

    keep("tab", tab(False), [54, 54, 56, 20])
    keep("tab-selected", tab(True), [54, 54, 56, 20])
    keep("switch-on", switch(True))
    keep("switch-off", switch(False))
    keep("knob", knob())
    keep("knob-off", knob(color="grey"))
    keep("box", inset((80, 80), 20), 26)
    keep("bar", inset((160, 56), 24), (28, 28))
    for color in ("gold", "green", "purple", "blue", "red"):
        keep(f"fill-{color}", bar(color), (22, 22))
    keep("scroll", inset((24, 96), 9, margin=2), [11, 11, 12, 12])
    keep("scroll-thumb", scroll_thumb(), [11, 11, 14, 14])

    keep("frame", frame((300, 300), 44, 14), 60)
    keep("frame-violet", frame((300, 300), 44, 10, ["#e9d8ff 0", "#9b6cff .4", "#5a2fc0 1"], ["#4a24a0 0", "#c4a4ff 1"]), 60)
    keep("avatar", avatar())
    keep("frame-round", frame((200, 200), 90, 12))
    keep("star", star())
    keep("wheel", wheel(["gold", "purple", "blue", "red", "green", "purple", "gold", "blue", "purple", "red", "green", "blue"]), own=True)
    keep("wheel-8", wheel(["gold", "purple", "blue", "red"] * 2), own=True)
    keep("wheel-frame", wheel_frame(), own=True)
    keep("wheel-hub", wheel_hub())
    keep("wheel-pointer", wheel_pointer())
    keep("reel", reel(), [20, 20, 0, 0])
    keep("reel-dark", reel_dark(), [20, 20, 0, 0])
    keep("divider", divider(), [9, 9, 4, 4])
    keep("reels-frame", frame((480, 480), 48, 26), 90)
    keep("star-off", star(False))

    keep("glow", glow(256, ["#ffffff 0 .95", "#ffffff .2 .6", "#ffffff .5 .2", "#ffffff .8 .04", "#ffffff 1 0"]))
    keep("soft", glow(64, ["#ffffff 0 1", "#ffffff .55 .95", "#ffffff 1 0"]))
    keep("ring", glow(256, ["#ffffff .7 0", "#ffffff .84 .25", "#ffffff .9 1", "#ffffff .93 .6", "#ffffff 1 0"]))
    keep("halo", halo(), 70)
    keep("rays", rays(16))
    keep("rays-wide", rays(9, spread=.62, soft=4))
    keep("sparkle", sparkle())
    keep("streak", streak())
    keep("shine", shine())
    keep("beam", beam())
    keep("confetti", Picture(24, 16).rect(0, 0, 24, 16, 3, "#ffffff"))
    keep("spinner", spinner())
    keep("dimmer", dimmer())
    keep("curtain", curtain(), own=True)
    keep("white", Picture(8, 8).rect(0, 0, 8, 8, 0, "#ffffff"), 2)

    for name in ICONS:
        keep(f"icon/{name}", draw_icon(Picture(96, 96), name))

    lines = ",\n".join(f"    {json.dumps(name)}: {json.dumps(value)}" for name, value in sorted(settings.items()))
    (KIT / "bundle.json").write_text('{\n  "labels": ["kit"],\n  "pictures": {\n' + lines + "\n  }\n}\n")
# fmt: on


if __name__ == "__main__":
    main()
