"""What the machines' pictures are put together with: placing, masks, curves and rock."""
import io
import math
import subprocess
import tempfile
from pathlib import Path

import numpy as np
from PIL import Image, ImageDraw, ImageFilter

import metal

FINE = metal.SYMBOL * 3  # a symbol, before it is shrunk
SHAPES = {"Background": (1920, 1080), "Wide": (2400, 1080), "Tall": (1920, 1440)}  # for every screen a fitting one
INK = "#14043a"


def load(key):
    return Image.open(metal.CONTENT / f"{key}.webp").convert("RGBA")


def put(ground, part, x, y, width=None, turn=0, flip=False):
    """With its middle at x, y."""
    if width:
        part = part.resize((int(width), int(part.height * width / part.width)), Image.LANCZOS)
    part = (part.transpose(Image.FLIP_LEFT_RIGHT) if flip else part).rotate(turn, Image.BICUBIC, True)
    layer = Image.new("RGBA", ground.size)
    layer.paste(part, (int(x - part.width / 2), int(y - part.height / 2)))
    ground.alpha_composite(layer)
    return ground


def named(symbol, words, ramp=metal.GOLD, width=220, y=212):
    """With golden letters across its foot."""
    return put(symbol, metal.word(words, width, ramp, line=13, bevel=15, line_color=INK), 128, y, width)


def clouds(random, size, scale, octaves=5):
    """Soft noise from 0 to 1."""
    total, weight = np.zeros((size[1], size[0])), 0
    for octave in range(octaves):
        cells = (max(2, int(scale[0] * 2**octave)), max(2, int(scale[1] * 2**octave)))
        grid = Image.fromarray((random.random((cells[1], cells[0])) * 255).astype(np.uint8))
        total += np.array(grid.resize(size, Image.BICUBIC)) / 255 * 0.5**octave
        weight += 0.5**octave
    return total / weight


def square(size=FINE):
    """x and y from -1 to 1, y downwards."""
    return np.mgrid[-1 : 1 : size * 1j, -1 : 1 : size * 1j][::-1]


def polygon(points, size, soft=5):
    image = Image.new("L", size)
    ImageDraw.Draw(image).polygon([tuple(point) for point in points], fill=255)
    return np.array(image.filter(ImageFilter.GaussianBlur(soft))) > 127


def curve(start, towards, end, steps=24):
    t = np.linspace(0, 1, steps)[:, None]
    return list((1 - t) ** 2 * np.array(start) + 2 * t * (1 - t) * np.array(towards) + t**2 * np.array(end))


def facets(random, size, count):
    """Broken rock: how bright each face is, and how near each place is to a crack."""
    y, x = np.mgrid[0 : size[1], 0 : size[0]].astype(np.float32)
    x = x + 50 * clouds(random, size, (14, 9), 3).astype(np.float32)
    first, second, light = np.full(x.shape, 1e9, np.float32), np.full(x.shape, 1e9, np.float32), np.zeros(x.shape)
    for px, py, shade in random.random((count, 3)) * (*size, 1):
        near = np.s_[max(0, int(py) - 330) : int(py) + 330, max(0, int(px) - 220) : int(px) + 220]
        d = np.hypot(x[near] - px, (y[near] - py) * 0.6)
        light[near] = np.where(d < first[near], shade * 0.6 + (y[near] - py) / 380 + 0.2, light[near])
        second[near] = np.minimum(second[near], np.maximum(first[near], d))
        first[near] = np.minimum(first[near], d)
    return light, second - first


def crystals(ramp, seed):
    random, image = np.random.default_rng(seed), Image.new("RGBA", (900, 900))
    pen = ImageDraw.Draw(image)
    for lean, length in ((-42, 420), (38, 470), (-20, 620), (16, 560), (-3, 780), (-58, 260), (56, 280)):
        up = np.array([math.sin(math.radians(lean)), -math.cos(math.radians(lean))])
        side, foot = np.array([-up[1], up[0]]) * length * 0.115, np.array([450 + lean, 860])
        for left, right, light in ((-1, -0.35, 0.74), (-0.35, 0.45, 0.52), (0.45, 1, 0.28)):
            low, high = [foot + side * at * 0.7 for at in (left, right)], foot + up * length * 0.8
            shoulders = [high + side * right, high + side * left]
            for face, more in ((low + shoulders, 0), (shoulders + [foot + up * length], 0.2)):
                fill, edge = (
                    tuple(int(c * 255) for c in metal.colors(ramp, min(1, light + more + extra)))
                    for extra in (random.uniform(-0.05, 0.05), 0.2)
                )
                pen.polygon([tuple(corner) for corner in face], fill=fill, outline=edge, width=3)
    return image


# --- bodies in SVG: each is lit from the upper left ----------------------------------------------------------------


def solid(p, d, material, round=8, line=3, shine="#8affe0"):
    """A body with the outline d: lit from the upper left, with the glade's light on its far edge."""
    light, body, shade = material
    if line:
        p.path(d, INK, stroke=INK, stroke_width=line * 2, stroke_linejoin="round")
    p.path(d, p.radial([f"{light} 0", f"{body} .55", f"{shade} 1.0"], cx=0.36, cy=0.26, r=1.05))
    p.add(clipped(p, d))
    for color, away, soft, opacity in ((shade, -1, 0.6, 0.75), (light, 0.4, 0.25, 0.7), (shine, -0.25, 0.15, 0.55)):
        shift = f"translate({away * round * 0.7} {away * round})"
        p.add(f'<g filter="{p.blur(round * soft)}" opacity="{opacity}">')
        p.path(around(p, d, round), color, fill_rule="evenodd", transform=shift).add("</g>")
    p.add("</g>")


def clipped(p, d):
    """Opens a group that shows only inside d."""
    shape = f'<path d="{d}"/>'
    return f'<g clip-path="{p.clip(shape)}">'


def around(p, d, margin):
    w, h = p.size
    return f"M{-margin * 3} {-margin * 3}H{w + margin * 3}V{h + margin * 3}H{-margin * 3}Z{d}"


def oval(x, y, rx, ry=None):
    return f"M{x - rx} {y}a{rx} {ry or rx} 0 1 0 {2 * rx} 0a{rx} {ry or rx} 0 1 0 {-2 * rx} 0Z"


def stroke(p, d, color, width, **more):
    p.path(d, stroke=color, stroke_width=width, stroke_linecap="round", stroke_linejoin="round", **more)


def glow(p, x, y, r, color, opacity=0.8):
    p.circle(x, y, r, p.radial([f"{color} 0 {opacity}", f"{color} .4 {opacity * 0.4}", f"{color} 1 0"]))


def rendered(p, zoom=1):
    with tempfile.TemporaryDirectory() as folder:
        p.save("picture", Path(folder))
        png = subprocess.run(["rsvg-convert", "-z", str(zoom), f"{folder}/picture.svg"], check=True, capture_output=True)
    return Image.open(io.BytesIO(png.stdout)).convert("RGBA")
