#!/usr/bin/python3
"""Renders the kit's solid things, described as distances: treasure chests, closed and open, in three metals, a
crown, a bomb.

Needs python3-numpy and python3-pil. A body is a function from points (x, y up, z to the viewer) to distances.
"""
import math

import numpy as np
from PIL import Image, ImageFilter

import metal

SIZE, FINE = 720, 2
STEPS = 90
SUN = np.array([-0.42, 0.72, 0.55]) / np.linalg.norm([-0.42, 0.72, 0.55])


def box(p, at, half, round=0.04):
    q = np.abs(p - np.array(at)) - (np.array(half) - round)
    return np.linalg.norm(np.maximum(q, 0), axis=-1) + np.minimum(q.max(-1), 0) - round


def turned(p, around, degrees):
    """Points as seen by a body that was turned about an x axis through (y, z)."""
    a = math.radians(degrees)
    y, z = p[..., 1] - around[0], p[..., 2] - around[1]
    return np.stack(
        [p[..., 0], around[0] + y * math.cos(a) + z * math.sin(a), around[1] - y * math.sin(a) + z * math.cos(a)], -1
    )


def rays(turn, tilt, zoom, down):
    """Where each pixel looks from, and into which direction; a long lens."""
    n = SIZE * FINE
    v, u = np.mgrid[1 : -1 : n * 1j, -1 : 1 : n * 1j]
    eye = np.stack([u * zoom, v * zoom + down, np.full_like(u, 6)], -1)
    look = np.stack([u * 0.16, v * 0.16, np.full_like(u, -1)], -1)
    look /= np.linalg.norm(look, axis=-1, keepdims=True)
    a, b = math.radians(tilt), math.radians(turn)
    lean = np.array([[1, 0, 0], [0, math.cos(a), math.sin(a)], [0, -math.sin(a), math.cos(a)]])
    swing = np.array([[math.cos(b), 0, math.sin(b)], [0, 1, 0], [-math.sin(b), 0, math.cos(b)]])
    matrix = swing @ lean
    return eye @ matrix.T, look @ matrix.T, matrix


def march(bodies, eye, look, far=11, steps=STEPS):
    """Distance along each ray to the first body, or infinity."""
    way = np.zeros(eye.shape[:-1])
    going = np.ones(way.shape, bool)
    for _ in range(steps):
        at = eye[going] + look[going] * way[going][..., None]
        near = np.min([body(at) for body, _ in bodies], 0)
        way[going] += near * 0.92
        still = going.copy()
        still[going] = (near > 0.0012) & (way[going] < far)
        going = still
        if not going.any():
            break
    return np.where(way < far - 0.01, way, np.inf)


def render(bodies, turn=-24, tilt=20, zoom=1.2, down=0):
    """A premultiplied canvas and the place that each pixel shows. Bodies are pairs of distance function and finish."""
    eye, look, matrix = rays(turn, tilt, zoom, down)
    way = march(bodies, eye, look)
    hit = np.isfinite(way)
    at = eye[hit] + look[hit] * way[hit][..., None]
    distances = np.stack([body(at) for body, _ in bodies])
    which = distances.argmin(0)

    def field(points):
        return np.min([body(points) for body, _ in bodies], 0)

    step = 0.004
    normal = np.stack([field(at + np.eye(3)[i] * step) - field(at - np.eye(3)[i] * step) for i in range(3)], -1)
    normal /= np.linalg.norm(normal, axis=-1, keepdims=True) + 1e-9
    hidden = sum(
        np.clip(reach - field(at + normal * reach), 0, 1) / reach * 0.5**i
        for i, reach in enumerate((0.05, 0.11, 0.22, 0.4))
    )
    open_air = np.clip(1 - hidden * 0.55, 0, 1)
    sun = SUN @ matrix.T
    shade = march(bodies, at + normal * 0.02, np.broadcast_to(sun, at.shape), 2.5, 40)
    lit = np.where(np.isfinite(shade), 0.35, 1) * np.clip(normal @ sun, 0, 1)
    seen = normal @ matrix  # as the viewer has it
    mirror = 2 * seen[:, 2:] * seen - np.array([0, 0, 1])
    color = np.zeros(at.shape)
    for i, (_, finish) in enumerate(bodies):
        mine = which == i
        color[mine] = finish(at[mine], seen[mine], mirror[mine], lit[mine], open_air[mine])
    canvas = np.zeros((*way.shape, 4))
    canvas[hit, :3], canvas[hit, 3] = np.clip(color, 0, 1), 1
    places = np.full((*way.shape, 3), np.nan)
    places[hit] = at
    return canvas, places


def polished(ramp):
    def finish(at, normal, mirror, lit, air):
        light = metal.studio(np.clip(mirror[:, 1] * 0.55 + 0.6 - mirror[:, 0] * 0.2, -1, 1))
        return metal.colors(ramp, np.clip((light * 0.7 + lit * 0.32) * (0.35 + 0.65 * air), 0, 1))

    return finish


def lacquer(ramp, planks=True):
    def finish(at, normal, mirror, lit, air):
        light = 0.34 + 0.42 * lit + 0.2 * np.clip(normal[:, 1] * 0.5 + 0.5, 0, 1)
        if planks:
            seam = np.abs((at[:, 1] * 4.2 + 0.5) % 1 - 0.5)
            light -= 0.10 * np.exp(-((seam / 0.045) ** 2)) + 0.014 * np.sin(at[:, 0] * 37 + np.sin(at[:, 1] * 61) * 2)
        wet = (
            np.clip(metal.studio(np.clip(mirror[:, 1] + 0.1, -1, 1)) - 0.55, 0, 1) * 0.35
            + np.clip(mirror @ np.array([-0.4, 0.7, 0.6]), 0, 1) ** 24 * 0.5
        )
        return metal.colors(ramp, np.clip(light * (0.3 + 0.7 * air) + wet, 0, 1))

    return finish


def chest(ramp, trim, lid_angle):
    """Base and lid in lacquer, bands, edges and lock in metal."""
    half, depth, hinge, edge = 1.0, 0.66, (0, -0.66), 0.11

    def base(p, more=0.0):
        return box(p, (0, -0.39, 0), (half + more, 0.36 + more, depth + more), 0.05)

    def tube(p):
        return np.hypot(p[..., 1] * 1.05, p[..., 2]) - depth

    def lid(p, more=0.0):
        p = turned(p, hinge, -lid_angle)
        return np.maximum(np.maximum(tube(p) - more, np.abs(p[..., 0]) - half - more), 0.015 - p[..., 1])

    def straps(x):
        return np.abs(np.abs(x) - 0.54) - 0.09

    def base_trim(p):
        x, y, z = np.abs(p[..., 0]), p[..., 1], np.abs(p[..., 2])
        corner = np.maximum(half - edge - x, depth - edge - z)
        frame = np.minimum(np.minimum(corner, np.abs(y + 0.08) - 0.055), y + 0.65)
        return np.maximum(base(p, 0.035), np.minimum(frame, np.maximum(straps(x), depth - edge - z)))

    def lid_trim(p):
        q = turned(p, hinge, -lid_angle)
        x = np.abs(q[..., 0])
        rim = np.maximum(half - edge - x, -edge - tube(q))
        return np.maximum(lid(p, 0.035), np.minimum(np.minimum(rim, straps(x)), np.abs(q[..., 1] - 0.07) - 0.055))

    def lock(p):
        q = turned(p, hinge, -lid_angle)
        return box(q, (0, -0.03, depth + 0.05), (0.17, 0.20, 0.07), 0.06)

    def lock_finish(at, *light):
        q = turned(at, hinge, -lid_angle)
        x, y = q[:, 0], q[:, 1] + 0.02
        hole = (np.hypot(x, y) < 0.055) | ((np.abs(x) < 0.022) & (y < 0) & (y > -0.13))
        color = polished(trim)(at, *light)
        color[hole & (q[:, 2] > depth + 0.1)] = metal.rgb("#1a0420")
        return color

    def hollow(p):
        return box(p, (0, -0.2, 0), (half - 0.09, 0.46, depth - 0.09), 0.02)

    def lid_hollow(p):
        q = turned(p, hinge, -lid_angle)
        return np.maximum(tube(q) + 0.09, np.abs(q[..., 0]) - half + 0.09)

    def opened(body, inside):
        return (lambda p: np.maximum(body(p), -inside(p))) if lid_angle else body

    return [
        (opened(base, hollow), lacquer(ramp)),
        (opened(lid, lid_hollow), lacquer(ramp)),
        (opened(base_trim, hollow), polished(trim)),
        (opened(lid_trim, lid_hollow), polished(trim)),
        (lock, lock_finish),
    ]


def crown():
    """Eight points with pearls over a jewelled band, lined with velvet."""
    count, height = 8, 0.62

    def around(p):
        return np.arctan2(p[..., 0], p[..., 2])

    def shell(p):
        y = p[..., 1]
        radius = 0.82 + 0.20 * np.clip(y + 0.3, 0, 1.4)
        wave = 1 - np.abs((around(p) * count / (2 * math.pi)) % 1 - 0.5) * 2  # 0 at the points, 1 between them
        top = 0.02 + height * (1 - wave) ** 1.25
        ring = np.abs(np.hypot(p[..., 0], p[..., 2]) - radius) - 0.045
        return np.maximum(ring, np.maximum(y - top, -0.42 - y)) * 0.55

    def band(p):
        ring = np.abs(np.hypot(p[..., 0], p[..., 2]) - 0.82) - 0.085
        low = np.abs(p[..., 1] + 0.42) - 0.05
        high = np.abs(p[..., 1] + 0.08) - 0.035
        return np.maximum(ring, np.minimum(low, high)) - 0.015

    def beads(p, y, radius, size, shift, stretch=1.0):
        a = around(p)
        step = 2 * math.pi / count
        a = a - step * (np.round(a / step - shift) + shift)
        r = np.hypot(p[..., 0], p[..., 2])
        x, z = r * np.sin(a), r * np.cos(a) - radius
        return np.sqrt(x**2 + ((p[..., 1] - y) / stretch) ** 2 + z**2) - size

    def velvet(p):
        q = p - np.array([0, -0.25, 0])
        cushion = (np.sqrt((q[..., 0] / 0.80) ** 2 + (q[..., 1] / 0.62) ** 2 + (q[..., 2] / 0.80) ** 2) - 1) * 0.5
        return np.maximum(cushion, -0.4 - p[..., 1])

    pearl = polished([(0, "#5a4a7a"), (0.4, "#cfc4e8"), (0.7, "#fbf6ff"), (1, "#ffffff")])
    return [
        (shell, polished(metal.GOLD)),
        (band, polished(metal.GOLD)),
        (lambda p: beads(p, 0.68, 1.02, 0.085, 0.0), pearl),
        (lambda p: beads(p, -0.25, 0.86, 0.105, 0.0, 1.15), lacquer(metal.GEMS["ruby"], planks=False)),
        (lambda p: beads(p, -0.25, 0.85, 0.075, 0.5), lacquer(metal.GEMS["sapphire"], planks=False)),
        (velvet, lacquer([(0, "#1c0420"), (0.4, "#6a0a4a"), (0.8, "#d8307a"), (1, "#ffa0c0")], planks=False)),
    ]


def finished(canvas, grow=7):
    return metal.to_image(metal.outlined(canvas, canvas[..., 3] > 0.5, grow, "#25064a"), FINE)


def grounded(image):
    """With its soft shadow, cut to its size."""
    whole = Image.new("RGBA", image.size)
    alpha = image.getchannel("A").point(lambda a: a * 0.6).filter(ImageFilter.GaussianBlur(7))
    shadow = Image.new("RGBA", image.size, (10, 2, 32, 0))
    shadow.putalpha(alpha)
    whole.paste(shadow, (0, 8))
    whole.alpha_composite(image)
    return whole.crop(whole.getbbox())


HEAP = (144, 221)  # where the coins lie in an open chest
WOODS = {
    "gold": ([(0, "#22020c"), (0.25, "#7a0a26"), (0.5, "#d41c3c"), (0.75, "#ff6a5a"), (1, "#ffe0c8")], metal.GOLD),
    "silver": ([(0, "#060a34"), (0.25, "#16309a"), (0.5, "#2a6cf0"), (0.75, "#72b8ff"), (1, "#e8f8ff")], metal.SILVER),
    "bronze": (
        [(0, "#1c0a02"), (0.25, "#5c2a0c"), (0.5, "#a85a20"), (0.75, "#e09a50"), (1, "#ffe8c4")],
        [(0, "#1e0a04"), (0.25, "#6a3016"), (0.5, "#c4743a"), (0.7, "#eeb07a"), (0.88, "#ffe2c4"), (1, "#ffffff")],
    ),
}


def fitted(image, size):
    """In the middle of a square, as reel symbols are."""
    scale = size * 0.92 / max(image.size)
    image = image.resize((int(image.width * scale), int(image.height * scale)), Image.LANCZOS)
    whole = Image.new("RGBA", (size, size))
    whole.alpha_composite(image, ((size - image.width) // 2, (size - image.height) // 2))
    return whole


def crown_symbol():
    canvas, _ = render(crown(), turn=0, tilt=17, zoom=1.12, down=0.1)
    return fitted(grounded(finished(canvas)), metal.SYMBOL)


BOMB, FUSE = np.array([-0.1, -0.2, 0]), np.array([0.48, 0.81, 0.33])  # its middle, and where the fuse leaves it


def fuse():
    """From its foot to the end that burns."""
    return [BOMB + FUSE * 0.95 + [0.4 * t**1.6, 0.5 * t - 0.24 * t * t, 0.1 * t] for t in np.linspace(0, 1, 9)]


def bomb():
    """A dark ball with a gold collar, and the fuse in it."""

    def collar(p):
        along = (p - BOMB) @ FUSE
        across = np.linalg.norm(p - BOMB - along[..., None] * FUSE, axis=-1)
        return np.maximum(np.abs(across - 0.2) - 0.08, np.abs(along - 0.9) - 0.11) - 0.015

    def rope(p):
        nearest = np.full(p.shape[:-1], 9.0)
        for a, b in zip(fuse(), fuse()[1:]):
            t = np.clip((p - a) @ (b - a) / ((b - a) @ (b - a)), 0, 1)
            nearest = np.minimum(nearest, np.linalg.norm(p - a - t[..., None] * (b - a), axis=-1))
        return nearest - 0.085

    def steel(at, normal, mirror, lit, air):
        lamp = np.clip((mirror @ SUN - 0.87) * 12, 0, 1) * 0.6
        edge = np.clip(1 - normal[:, 2], 0, 1) ** 1.7 * np.clip(0.5 + normal @ [0.5, -0.7, 0], 0, 1)
        ramp = [(0, "#0a0626"), (0.3, "#2a1c70"), (0.6, "#5444cc"), (0.85, "#c0b4ff"), (1, "#ffffff")]
        light = (0.18 + 0.4 * lit + 0.1 * normal[:, 1]) * (0.5 + 0.5 * air) + lamp
        return metal.colors(ramp, np.clip(light, 0, 1)) + edge[:, None] * metal.rgb("#c050ff") * 0.9

    def twisted(at, normal, mirror, lit, air):
        light = 0.45 + 0.35 * lit + 0.12 * np.sin(at @ [34, 22, 0])
        ramp = [(0, "#4a2408"), (0.4, "#b87a34"), (0.75, "#ffd890"), (1, "#fff4d8")]
        return metal.colors(ramp, np.clip(light * air, 0, 1))

    return [
        (lambda p: np.linalg.norm(p - BOMB, axis=-1) - 0.86, steel),
        (collar, polished(metal.GOLD)),
        (rope, twisted),
    ]


def flame(size):
    """The burning end of a fuse."""
    y, x = np.mgrid[1 : -1 : size * 1j, -1 : 1 : size * 1j]
    far, around = np.hypot(x, y), np.arctan2(y, x)
    reach = 0.42 + 0.36 * np.abs(np.cos(around * 4 + 0.4)) ** 1.6
    canvas = np.zeros((size, size, 4))
    metal.over(canvas, metal.rgb("#ff7a00"), np.clip(1 - far, 0, 1) ** 1.5)
    heat = [(0, "#ff4a00"), (0.3, "#ffa400"), (0.6, "#fff27a"), (0.85, "#ffffff")]
    metal.over(canvas, metal.colors(heat, np.clip(1 - far / reach, 0, 1)), np.clip((reach - far) * size / 5, 0, 1))
    return metal.to_image(canvas, 1)


def bomb_symbol():
    canvas, places = render(bomb(), turn=0, tilt=8, zoom=0.5)
    image = finished(canvas, 5)
    row, column = np.unravel_index(np.nanargmin(np.linalg.norm(places - fuse()[-1], axis=-1)), canvas.shape[:2])
    fire = flame(SIZE // 3)
    image.alpha_composite(fire, (column // FINE - fire.width // 2, row // FINE - fire.height // 2))
    return fitted(grounded(image), metal.SYMBOL)


def save_chest(wood, trim, name):
    """Closed, and open with its coins."""
    canvas, _ = render(chest(wood, trim, 0), zoom=1.08, down=-0.06)
    metal.save(grounded(finished(canvas)), name)

    heap = metal.pile(193, 116, 11, (552, 346), 108)
    canvas, places = render(chest(wood, trim, 78), zoom=1.32, down=0.28)
    front = canvas * (((places[..., 2] > 0.52) | (places[..., 0] < -0.88)) & (places[..., 1] < 0.05))[..., None]
    image = finished(canvas)
    image.alpha_composite(heap.resize((427, int(heap.height * 427 / heap.width))).rotate(7, Image.BICUBIC), HEAP)
    image.alpha_composite(metal.to_image(front, FINE))
    metal.save(grounded(image), f"{name}-open")


def main():
    metal.save(crown_symbol(), "symbols/pictures/symbol/crown")
    metal.save(bomb_symbol(), "symbols/pictures/symbol/bomb")
    for name, (wood, trim) in WOODS.items():
        save_chest(wood, trim, f"kit/pictures/chest/{name}")


if __name__ == "__main__":
    main()
