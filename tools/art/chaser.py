#!/usr/bin/python3
"""The chaser bonus: a red dial with a rocket, its ring of blue flame, and a banner with the streaks of its speed."""
import numpy as np
from PIL import Image, ImageDraw

from scene import Scene, metal, symbol, wide

EXHAUST = [(0, "#0a84e0"), (0.6, "#4ce0ff"), (1, "#e8ffff")]
SIZE, FINE = 222, 3


def keep(image, name):
    metal.save(image, f"chaser/pictures/chaser/{name}")


def dial(glass, reach=0.68):
    """A gold rim around coloured glass."""
    y, x = np.mgrid[1 : -1 : SIZE * FINE * 1j, -1 : 1 : SIZE * FINE * 1j]
    far, back = np.hypot(x, y), np.zeros((*x.shape, 4))
    metal.over(back, metal.rgb("#30040c"), far < 0.98)
    metal.over(back, metal.colors(metal.GOLD, metal.studio(y / np.maximum(far, 0.1) * 0.6)), far < 0.95)
    metal.over(back, metal.rgb("#24020a"), far < 0.87)
    metal.over(back, metal.colors(glass, np.clip(0.68 - np.hypot(x, y - 0.2) * 0.5, 0, 1)), far < reach)
    return metal.to_image(back, FINE)


def progress_ring():
    far = np.hypot(*np.mgrid[1 : -1 : SIZE * FINE * 1j, -1 : 1 : SIZE * FINE * 1j])
    ring = np.zeros((*far.shape, 4))
    metal.over(ring, metal.colors(EXHAUST, np.clip(1 - np.abs(far - 0.79) * 12, 0, 1)), np.abs(far - 0.775) < 0.075)
    return metal.to_image(ring, FINE)


def banner(size=(240, 360)):
    s = Scene(size, ["#a80c34", "#7a0628", "#3c0220"], 3)
    s.add(np.clip(s.noise(2, 40, 2) - 0.52, 0, 1) * np.clip(0.7 - s.x / s.reach, 0, 2) * 0.7, "#ff8a2a")
    s.glow(-0.2, 0.8, 0.4, "#ff8a2a", 0.5)
    s.cover((s.y < 0.26) * 0.5, "#24020a")
    whole = Image.new("RGBA", size)
    gold = Scene(size, ["#fff6b4", "#ffb81c", "#ffdf5a", "#d87a06"]).picture(0)
    for layer, inset in ((Image.new("RGBA", size, "#30040c"), 0), (gold, 3), (s.picture(0.2), 10)):
        shape = Image.new("L", (size[0] * FINE, size[1] * FINE))
        box = np.array([inset, inset, size[0] - inset, size[1] - inset]) * FINE
        ImageDraw.Draw(shape).rounded_rectangle(list(box), (36 - inset) * FINE, fill=255)
        layer.putalpha(shape.resize(size, Image.LANCZOS))
        whole.alpha_composite(layer)
    keep(whole, "banner")


if __name__ == "__main__":
    keep(dial(metal.GEMS["ruby"]), "dial")
    keep(progress_ring(), "ring")
    banner()
    keep(wide(symbol("rocket"), 140), "rocket")
