"""What the machines' pictures are put together with: placing, masks, curves and rock."""
import math

import numpy as np
from PIL import Image, ImageDraw, ImageFilter

import metal
from moonvault import clouds

FINE = metal.SYMBOL * 3  # a symbol, before it is shrunk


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
