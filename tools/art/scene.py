"""What the app's pictures are painted with: skies full of light, and things that are put on them."""
import sys
from pathlib import Path

import numpy as np
from PIL import Image, ImageDraw

sys.path.insert(0, str(Path(__file__).resolve().parents[1] / "kit"))
import draw
import metal
from metal import rgb
from paint import clouds, rendered

MARGIN = 10  # around a framed picture, for its frame's shadow


def load(path):
    return Image.open(metal.CONTENT / f"{path}.webp").convert("RGBA")


def symbol(name):
    """A machine's own picture ("FuseGulch/Props/Nugget"), the kit's ("coins/3"), or one that all machines share."""
    if name[0].isupper():
        return load(f"{name.split('/')[0].lower()}/pictures/{name}")
    return load(f"kit/pictures/{name}" if "/" in name else f"symbols/pictures/symbol/{name}")


def wide(image, width):
    return image.resize((round(width), round(image.height * width / image.width)), Image.LANCZOS)


def put(base, image, x, y, turn=0):
    """With its middle at x, y from the base's middle, y up. It may stick out."""
    image = image.rotate(turn, Image.BICUBIC, expand=True)
    layer = Image.new("RGBA", base.size)
    layer.paste(image, (round(base.width / 2 + x - image.width / 2), round(base.height / 2 - y - image.height / 2)))
    base.alpha_composite(layer)


def framed(picture, radius=40, rim=10, **metals):
    w, h = picture.size
    mask = Image.new("L", (w * 2, h * 2))
    ImageDraw.Draw(mask).rounded_rectangle((4, 4, w * 2 - 5, h * 2 - 5), radius * 2, fill=255)
    picture.putalpha(mask.resize((w, h), Image.LANCZOS))
    whole = Image.new("RGBA", (w + 2 * MARGIN, h + 2 * MARGIN))
    whole.alpha_composite(picture, (MARGIN, MARGIN))
    whole.alpha_composite(rendered(draw.frame(whole.size, radius, rim, **metals)))
    return whole


def rays():
    y, x = np.mgrid[-1:1:390j, -1:1:390j]
    r = np.hypot(x, y)
    light = np.clip(np.sin(np.arctan2(y, x) * 12) * 2.5 + 0.3, 0, 1) * np.clip(1 - r, 0, 1) ** 0.8 * 0.75
    image = Image.new("RGBA", (390, 390), "#fff8dc")
    image.putalpha(Image.fromarray((light * 255).astype(np.uint8)))
    return image


class Scene:
    """Light on a sky: x goes from the middle and y from the top, both in heights of the picture."""

    def __init__(self, size, sky, seed=1):
        self.size, self.random = size, np.random.default_rng(seed)
        self.y, x = np.mgrid[0 : 1 : size[1] * 1j, 0 : 1 : size[0] * 1j]
        self.x = (x - 0.5) * size[0] / size[1]
        self.reach = size[0] / size[1] / 2
        self.image = metal.colors([(i / (len(sky) - 1), color) for i, color in enumerate(sky)], self.y)

    def add(self, amount, color):
        self.image += amount[..., None] * (rgb(color) if isinstance(color, str) else color)

    def cover(self, amount, color):
        amount = np.clip(amount, 0, 1)[..., None]
        self.image = self.image * (1 - amount) + amount * (rgb(color) if isinstance(color, str) else color)

    def noise(self, across, down, octaves=4):
        return clouds(self.random, self.size, (across, down), octaves)

    def glow(self, x, y, radius, color, power=1):
        self.add(np.exp(-((self.x - x) ** 2 + (self.y - y) ** 2) / radius**2) * power, color)

    def disc(self, x, y, radius, color):
        self.cover((radius - np.hypot(self.x - x, self.y - y)) * self.size[1], color)

    def ridge(self, line, color, light, hangs=False):
        """Land below a line of heights (or rock above it), lit along its edge."""
        depth = (line - self.y) if hangs else (self.y - line)
        self.cover(depth * self.size[1], rgb(color) + np.exp(-np.abs(depth) / 0.014)[..., None] * rgb(light) * 0.6)

    def line(self, across, octaves=3):
        return clouds(self.random, (self.size[0], 8), (across, 2), octaves)[:1]

    def specks(self, count, color, sizes, lowest=1, rings=False):
        w, h = self.size
        for _ in range(count):
            px, py, r = self.random.integers(w), int(self.random.random() * h * lowest), self.random.uniform(*sizes)
            n = int(r * 3) + 2
            v, u = np.mgrid[max(0, py - n) : min(h, py + n), max(0, px - n) : min(w, px + n)]
            d = np.hypot(u - px, v - py) / r
            shape = np.clip((1 - d) * r, 0, 1) * (0.2 + 0.6 * d**4) if rings else np.exp(-d * d / 2)
            self.image[v, u] += shape[..., None] * rgb(color) * self.random.uniform(0.3, 1)

    def picture(self, shade=0.5):
        edge = np.clip(np.hypot(self.x / self.reach, (self.y - 0.45) / 0.55) - 0.65, 0, 1) ** 1.4
        image = self.image * (1 - shade * edge)[..., None] + (self.random.random(self.image.shape) - 0.5) / 255
        return Image.fromarray((np.clip(image, 0, 1) * 255 + 0.5).astype(np.uint8)).convert("RGBA")
