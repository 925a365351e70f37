#!/usr/bin/python3
"""Renders what needs real light into content/: coins, the logo, letters, the backgrounds.

Needs python3-numpy and python3-pil. Shapes become height fields, these become normals, and each normal looks into
a small studio: a bright ceiling, a dark horizon, a warm floor.

Usage: metal.py [PART...], a part being one of coins, piles, logo, icon, titles, symbols, avatars, ranks, backgrounds, or
pictures=FOLDER with the assets of the unpacked npm package @lobehub/fluent-emoji-3d.
"""
import math
import sys
from pathlib import Path

import numpy as np
from PIL import Image, ImageDraw, ImageFilter, ImageFont

CONTENT = Path(__file__).resolve().parents[2] / "content"
DISPLAY = str(CONTENT / "kit/fonts/display.ttf")

GOLD = [
    (0, "#2e0c00"),
    (0.2, "#7a3000"),
    (0.4, "#d87a06"),
    (0.58, "#ffb81c"),
    (0.74, "#ffdf5a"),
    (0.88, "#fff6b4"),
    (1, "#ffffff"),
]
SILVER = [(0, "#14102e"), (0.25, "#4e4a7a"), (0.5, "#a6a8d0"), (0.7, "#dfe4fa"), (1, "#ffffff")]
ICE = [(0, "#063a7a"), (0.25, "#1aa0dc"), (0.5, "#8af0f0"), (0.72, "#e0fffa"), (1, "#ffffff")]
LIME = [(0, "#06301a"), (0.25, "#1a9a4a"), (0.5, "#8af04a"), (0.72, "#e6ff9a"), (1, "#ffffff")]
CREAM = [(0, "#5a1400"), (0.25, "#d8701a"), (0.5, "#ffd89a"), (0.72, "#fff4dc"), (1, "#ffffff")]
GEMS = {
    "ruby": [(0, "#30000c"), (0.25, "#8a0420"), (0.5, "#e8153a"), (0.7, "#ff5a52"), (0.88, "#ffc0a0"), (1, "#ffffff")],
    "emerald": [
        (0, "#00220e"),
        (0.25, "#045c24"),
        (0.5, "#12b03a"),
        (0.7, "#5ee84a"),
        (0.88, "#d8ff9a"),
        (1, "#ffffff"),
    ],
    "sapphire": [
        (0, "#020a36"),
        (0.25, "#0a2c9c"),
        (0.5, "#1a74f2"),
        (0.7, "#4cc0ff"),
        (0.88, "#bcf4ff"),
        (1, "#ffffff"),
    ],
    "amethyst": [
        (0, "#1a0038"),
        (0.25, "#4c0c9a"),
        (0.5, "#9a2cf0"),
        (0.7, "#d470ff"),
        (0.88, "#fcc8ff"),
        (1, "#ffffff"),
    ],
    "amber": [(0, "#300c00"), (0.25, "#943000"), (0.5, "#f47a08"), (0.7, "#ffb224"), (0.88, "#fff09a"), (1, "#ffffff")],
    "rose": [(0, "#360020"), (0.25, "#98065e"), (0.5, "#f22a98"), (0.7, "#ff72b8"), (0.88, "#ffd0e6"), (1, "#ffffff")],
}
# brightness seen by a reflection, from straight down to straight up
STUDIO = [
    (-1, 0.3),
    (-0.75, 0.62),
    (-0.45, 0.5),
    (-0.16, 0.26),
    (-0.02, 0.3),
    (0.12, 0.56),
    (0.35, 0.74),
    (0.55, 1),
    (0.7, 0.92),
    (0.85, 0.66),
    (1, 0.56),
]


def colors(ramp, value):
    """Maps brightness 0..1 to the ramp's colours, as floats 0..1."""
    stops = [stop for stop, _ in ramp]
    rgb = np.array([[int(color[i : i + 2], 16) / 255 for i in (1, 3, 5)] for _, color in ramp])
    return np.stack([np.interp(value, stops, rgb[:, i]) for i in range(3)], -1)


def rgb(color):
    return np.array([int(color[i : i + 2], 16) / 255 for i in (1, 3, 5)])


def studio(up):
    return np.interp(up, [stop for stop, _ in STUDIO], [light for _, light in STUDIO])


def blur(field, radius):
    """Gaussian blur of a float field, by three box passes."""
    width = max(1, int(round(radius * 1.2)))
    for axis in (0, 1):
        for _ in range(3):
            padded = np.pad(field, [(width, width) if a == axis else (0, 0) for a in (0, 1)], mode="edge")
            total = np.cumsum(padded, axis, dtype=np.float64)
            total = np.insert(total, 0, 0, axis)
            size = 2 * width + 1
            low = [slice(None)] * 2
            high = [slice(None)] * 2
            high[axis], low[axis] = slice(size, None), slice(None, -size)
            field = (total[tuple(high)] - total[tuple(low)]) / size
    return field


def depth(mask, reach):
    """Distance of each inside pixel to the edge, up to reach."""
    reach = int(math.ceil(reach))
    rows = np.full(mask.shape, reach, np.float32).T
    for field, found in ((mask.T, rows), (mask.T[::-1], rows[::-1])):  # along the row, both ways
        run = np.full(mask.shape[0], reach, np.float32)
        for inside, best in zip(np.ascontiguousarray(field), found):
            run = np.where(inside, np.minimum(run + 1, reach), 0)
            np.minimum(best, run, out=best)
    squares = np.ascontiguousarray(rows.T) ** 2
    best = squares.copy()
    for shift in range(1, reach):
        np.minimum(best[shift:], squares[:-shift] + shift**2, out=best[shift:])
        np.minimum(best[:-shift], squares[shift:] + shift**2, out=best[:-shift])
    return np.sqrt(best, dtype=float)


def normals(height):
    """Of a height field in pixels; y points up."""
    down, right = np.gradient(height)
    size = np.sqrt(right**2 + down**2 + 1)
    return -right / size, down / size, 1 / size


def over(canvas, rgb, alpha):
    """Lays a colour (field or triple) over a premultiplied RGBA canvas."""
    alpha = np.clip(alpha, 0, 1)[..., None]
    canvas[..., :3] = np.asarray(rgb) * alpha + canvas[..., :3] * (1 - alpha)
    canvas[..., 3:] = alpha + canvas[..., 3:] * (1 - alpha)


def to_image(canvas, shrink):
    """A premultiplied canvas becomes a picture, averaged down by a whole factor."""
    h, w = canvas.shape[0] // shrink, canvas.shape[1] // shrink
    small = canvas[: h * shrink, : w * shrink].reshape(h, shrink, w, shrink, 4).mean((1, 3))
    alpha = small[..., 3:]
    rgb = np.where(alpha > 0, small[..., :3] / np.maximum(alpha, 1e-6), 0)
    return Image.fromarray((np.clip(np.concatenate([rgb, alpha], -1), 0, 1) * 255 + 0.5).astype(np.uint8), "RGBA")


def save(image, name):
    file = CONTENT / f"{name}.webp"
    file.parent.mkdir(parents=True, exist_ok=True)
    image.save(file, quality=90, method=6, alpha_quality=95)


# --- coins --------------------------------------------------------------------------------------------------------


def coin_relief(size=768):
    """Slopes and shade of a coin's face on the square -1..1: a raised edge, a ring of beads, a star."""
    y, x = np.mgrid[-1 : 1 : size * 1j, -1 : 1 : size * 1j]
    r, a = np.hypot(x, y), np.arctan2(y, x)
    edge = np.clip((r - 0.80) / 0.05, 0, 1) * np.clip((1.0 - r) / 0.05, 0, 1)
    beads = 40
    turn = (a * beads / (2 * math.pi)) % 1 - 0.5
    bead = np.sqrt(np.clip(1 - (np.hypot(turn * 2 * math.pi / beads * 0.725, r - 0.725) / 0.036) ** 2, 0, 1)) * 0.035
    points = [
        (size / 2 + size / 2 * q * math.cos(t), size / 2 + size / 2 * q * math.sin(t))
        for i in range(10)
        for q, t in [(0.6 if i % 2 == 0 else 0.29, math.radians(i * 36 - 90))]
    ]
    star = Image.new("L", (size, size))
    ImageDraw.Draw(star).polygon(points, fill=255)
    star = np.array(star.filter(ImageFilter.GaussianBlur(size * 0.012))) > 127  # rounded corners
    d = depth(star, size * 0.17) / (size / 2)
    star_height = np.clip(d / 0.05, 0, 1) * 0.05 + np.clip(d, 0, 0.3) * 0.28
    height = edge**0.7 * 0.075 + bead + star_height + 0.05 * r**2
    height = blur(height, size * 0.004) * size / 2
    dy, dx = np.gradient(height)
    field = blur(((r < 0.79) & ~star).astype(float), size * 0.004)
    return dx, dy, 1 - 0.2 * field


def coin(turn, tilt, size, relief, shrink=4, thick=0.13, margin=0.06):
    """A gold coin turned about its upright axis, which leans towards the viewer."""
    n = size * shrink
    reach = 1 + margin
    y, x = np.mgrid[reach : -reach : n * 1j, -reach : reach : n * 1j]  # y up
    turn, tilt = math.radians(turn), math.radians(tilt)
    lean = np.array([[1, 0, 0], [0, math.cos(tilt), -math.sin(tilt)], [0, math.sin(tilt), math.cos(tilt)]])
    axis = lean @ [math.sin(turn), 0, math.cos(turn)]
    up = lean @ [0, 1, 0]
    if axis[2] < 0:
        axis = -axis
    side = np.cross(up, axis)
    z = (thick - axis[0] * x - axis[1] * y) / max(axis[2], 1e-4)
    u = x * side[0] + y * side[1] + z * side[2]
    v = x * up[0] + y * up[1] + z * up[2]
    face = u**2 + v**2 <= 1

    def look(field):
        m = field.shape[0] - 1
        return field[np.clip(((1 - v) / 2 * m).astype(int), 0, m), np.clip(((u + 1) / 2 * m).astype(int), 0, m)]

    slope_u, slope_v = look(relief[0]), -look(relief[1])
    normal = axis - slope_u[..., None] * side - slope_v[..., None] * up
    # the milled edge
    along2 = axis[2]
    a = 1 - along2**2
    b = -2 * along2 * (x * axis[0] + y * axis[1])
    c = x**2 + y**2 - (x * axis[0] + y * axis[1]) ** 2 - 1
    root = b**2 - 4 * a * c
    z2 = (-b + np.sqrt(np.maximum(root, 0))) / max(2 * a, 1e-6)
    point = np.stack([x, y, z2], -1)
    height = point @ axis
    wall = ~face & (root >= 0) & (np.abs(height) <= thick)
    radial = point - height[..., None] * axis
    angle = np.arctan2(radial @ up, radial @ side)
    mill = np.sin(angle * 72) * 0.38
    tangent = np.cross(axis, radial)
    normal = np.where(
        wall[..., None], radial + tangent * mill[..., None] + axis * (height / thick)[..., None] ** 5 * 0.8, normal
    )
    normal /= np.linalg.norm(normal, axis=-1, keepdims=True)

    nx, ny, nz = normal[..., 0], normal[..., 1], normal[..., 2]
    ry, rx = 2 * nz * ny, 2 * nz * nx
    light = studio(np.clip(ry * 0.8 + 0.06 + y * 0.14 - rx * 0.16, -1, 1))
    lamp = np.array([-0.42, 0.66, 0.62])
    light = light * 0.86 + 0.34 * np.clip(normal @ lamp / np.linalg.norm(lamp), 0, 1) ** 22
    light = np.where(wall, light * 0.72, light * look(relief[2]))
    canvas = np.zeros((n, n, 4))
    over(canvas, colors(GOLD, np.clip(light, 0, 1)), (face | wall).astype(float))
    return canvas, face | wall


def outlined(canvas, shape, width, color="#4a1a00"):
    """Puts a dark line around a shape: it keeps small things readable on any ground."""
    dark = np.zeros(canvas.shape)
    far = depth(~shape, width + 2)
    over(dark, rgb(color), np.where(shape, 1, np.clip(width + 1 - far, 0, 1)))
    alpha = canvas[..., 3:]
    return canvas + dark * (1 - alpha)


def coins():
    relief = coin_relief()
    frames = 12
    for i in range(frames):
        canvas, shape = coin(i * 180 / frames + 0.01, -14, 128, relief)
        save(to_image(outlined(canvas, shape, 7), 4), f"kit/pictures/coin/{i:02}")
    canvas, shape = coin(-24, -14, 256, relief)
    save(to_image(outlined(canvas, shape, 10), 4), "kit/pictures/coin")


def pile(width, height, seed, size=(512, 400), coin_size=112):
    """A heap of coins, from the far ones to the near: what a purse or a prize of that size looks like."""
    random = np.random.default_rng(seed)
    relief = coin_relief()
    looks = []
    for _ in range(20):
        canvas, shape = coin(float(random.uniform(-50, 50)), float(random.uniform(-66, -14)), coin_size, relief)
        look = to_image(outlined(canvas, shape, 7), 4).rotate(
            float(random.uniform(-40, 40)), Image.BICUBIC, expand=True
        )
        shadow = Image.new("RGBA", (look.width + 20, look.height + 20), (60, 14, 0, 0))
        shade = Image.new("L", shadow.size)
        shade.paste(look.getchannel("A").point(lambda a: a * 0.6), (10, 6))
        shadow.putalpha(shade.filter(ImageFilter.GaussianBlur(5)))
        shadow.alpha_composite(look, (10, 10))
        looks.append(shadow)
    heap = Image.new("RGBA", size)
    middle, floor = size[0] / 2, size[1] - coin_size * 0.6
    rows = max(1, round(height / 24))
    for row in range(rows, -1, -1):
        reach = width * (1 - (row / (rows + 0.4)) ** 1.3)
        across = max(1, round(2 * reach / 46))
        order = random.permutation(across + 1)
        for i in order:
            x = (i / across * 2 - 1) * reach + random.normal(0, 7)
            lift = row * 24 + random.normal(0, 5) - 16 * (1 - (x / max(width, 1)) ** 2)
            look = looks[int(random.integers(len(looks)))]
            heap.alpha_composite(
                look,
                (
                    int(np.clip(middle + x - look.width / 2, 0, size[0] - look.width)),
                    int(np.clip(floor - lift - look.height / 2, 0, size[1] - look.height)),
                ),
            )
    return heap


def piles():
    for i, (width, height) in enumerate([(52, 20), (105, 52), (150, 110), (180, 180), (196, 262)]):
        heap = pile(width, height, i + 3)
        save(heap.crop(heap.getbbox()), f"kit/pictures/coins/{i + 1}")


# --- letters ------------------------------------------------------------------------------------------------------


def letters(text, size, pad, arc=0, grow=0, spacing=0):
    """The mask of a word in the display font; arc bends its ends down, grow makes them taller."""

    def placed(scales):
        fonts = [ImageFont.truetype(DISPLAY, int(size * scale)) for scale in scales]
        widths = [font.getlength(c) + spacing for font, c in zip(fonts, text)]
        starts = np.cumsum([0] + widths)
        return fonts, (starts[:-1] + starts[1:]) / 2, starts[-1]

    _, middles, total = placed([1] * len(text))
    ends = [(middle / total * 2 - 1) ** 2 for middle in middles]
    fonts, middles, total = placed([1 + grow * end for end in ends])
    canvas = Image.new("L", (int(total + 2 * pad), int(size * (1 + grow) * 0.8 + abs(arc) + 2 * pad)))
    for c, font, middle in zip(text, fonts, middles):
        t = middle / total * 2 - 1
        at = (pad + middle, pad + size * (1 + grow) * 0.78 + arc * t * t)
        layer = Image.new("L", canvas.size)
        ImageDraw.Draw(layer).text(at, c, font=font, fill=255, anchor="ms")
        if arc:
            layer = layer.rotate(-math.degrees(math.atan(4 * arc * t / total)), Image.BICUBIC, center=at)
        canvas.paste(255, (0, 0), layer)
    return np.array(canvas) > 127


def heights(mask):
    """From 1 at the mask's top to -1 at its bottom."""
    rows = np.nonzero(mask.any(1))[0]
    return np.interp(np.arange(mask.shape[0]), [rows[0], rows[-1]], [1, -1])[:, None] * np.ones((1, mask.shape[1]))


def enamel(
    mask, ramp, bevel, line=8, rim=0, drop=0, line_color="#2a0648", rim_ramp=GOLD, glow=None, tall=None, is_whole=False
):
    """A glossy thick shape: bevelled edge, reflections from the studio, dark line, metal rim, thickness below.

    `tall` goes from 1 at its top to -1 at its bottom, otherwise over the whole shape. Between the parts of one that
    `is_whole`, nothing behind it shows.
    """
    h, w = mask.shape
    canvas = np.zeros((h, w, 4))
    if tall is None:
        tall = heights(mask)
    around = line + rim + (line * 0.7 if rim else 0)
    if rim:  # parts that are near to each other share one, which runs around them all
        gap = int(2 * rim)
        piece = depth(~np.pad(mask, gap), around + gap + 3) < around + gap + 0.5
        if is_whole:
            sides = (piece, piece[:, ::-1], piece.T, piece.T[:, ::-1])
            left, right, above, below = (np.maximum.accumulate(side, 1) for side in sides)
            piece = left & right[:, ::-1] & above.T & below[:, ::-1].T
        inside = depth(piece, around + gap + 3)[gap:-gap, gap:-gap] - gap
        full = np.clip(inside, 0, 1)
    else:
        full = np.clip(line + 0.5 - depth(~mask, line + 3), 0, 1)
    below = full.copy()
    for step in range(1, int(drop) + 1):
        below[step:] = np.maximum(below[step:], full[:-step])
    fallen = np.pad(below, ((int(drop * 0.6 + 4), 0), (0, 0)))[:h]
    shadow = blur(fallen, line * 0.9 + 4)
    if glow:
        over(canvas, rgb(glow), np.clip(blur(full, line * 4) * 1.5, 0, 0.85))
    over(canvas, rgb("#0a0220"), shadow * 0.7)
    over(canvas, rgb(line_color), below)
    if rim:
        inside = inside - line * 0.7
        inner = np.clip(inside / rim, 0, 1)
        nx, ny, nz = normals(blur(np.sin(inner * math.pi) * rim * 0.5, 3))
        over(canvas, colors(rim_ramp, np.clip(studio(2 * nz * ny * 0.9 + 0.34 * tall + 0.12) * 0.95, 0, 1)), inside)
        over(canvas, rgb(line_color), inside - rim)
    else:
        over(canvas, rgb(line_color), full)

    d = np.clip(depth(mask, bevel) / bevel, 0, 1)
    height = blur(np.sqrt(1 - (1 - d) ** 2) * bevel * 0.62, bevel * 0.15)
    nx, ny, nz = normals(height)
    up = 2 * nz * ny
    light = studio(np.clip(up * 0.95 + 0.30 * tall + 0.16 - nx * 0.18, -1, 1))
    lamp = np.array([-0.4, 0.72, 0.57])
    shine = np.clip(nx * lamp[0] + ny * lamp[1] + nz * lamp[2], 0, 1) ** 26
    wave = 0.06 + 0.1 * np.sin(np.arange(w) / w * 9)[None, :]
    gloss = np.clip((tall - wave) * 14, 0, 1) * np.clip(d * 1.6 - 0.5, 0, 1) * 0.1
    light = 0.08 + light * 0.82 + shine * 0.6 + gloss
    soft = blur(mask.astype(float), 0.8)
    over(canvas, colors(ramp, np.clip(light, 0, 1)), soft)
    return canvas


def star_mask(size, pad, points=5, inner=0.52, turn=0):
    """A star with rounded corners."""
    whole = int(size + 2 * pad)
    corners = [
        (whole / 2 + size / 2 * q * math.sin(t), whole / 2 - size / 2 * q * math.cos(t))
        for i in range(points * 2)
        for q, t in [(inner if i % 2 else 1, math.radians(turn + i * 180 / points))]
    ]
    image = Image.new("L", (whole, whole))
    ImageDraw.Draw(image).polygon(corners, fill=255)
    return np.array(image.filter(ImageFilter.GaussianBlur(size * 0.035))) > 127


def glints(image, places):
    """Four-pointed white sparkles: x, y, reach."""
    for x, y, reach in places:
        n = int(reach * 2)
        v, u = np.mgrid[-1 : 1 : n * 1j, -1 : 1 : n * 1j]
        r = np.hypot(u, v)
        light = np.clip(0.010 / (np.abs(u * v) + 0.004) * (1 - r) ** 2, 0, 1) + np.clip(1 - r * 1.5, 0, 1) ** 2 * 0.45
        glint = Image.new("RGBA", (n, n), (255, 255, 255, 0))
        glint.putalpha(Image.fromarray((np.clip(light, 0, 1) * 255).astype(np.uint8)))
        image.alpha_composite(glint, (int(x - reach), int(y - reach)))


def logo():
    mask = letters("LUMAVEIL", 560, 270, arc=96, grow=0.4, spacing=14)
    word = to_image(enamel(mask, GOLD, 38, line=18, rim=26, drop=46, line_color="#2a0660", glow="#a02cff"), 3)
    image = Image.new("RGBA", (word.width, word.height + 70))
    for size, turn, x, y in ((330, -16, -118, 30), (330, 16, 118, 30), (480, 0, 0, 0)):
        star = to_image(
            enamel(
                star_mask(size, 70, turn=turn), GEMS["rose"], size * 0.2, line=14, rim=18, drop=16, line_color="#2a0660"
            ),
            3,
        )
        image.alpha_composite(star, (int(word.width / 2 + x - star.width / 2), 40 + y))
    image.alpha_composite(word, (0, 70))
    glints(
        image,
        [(170, 185, 58), (word.width - 225, 170, 46), (word.width / 2 - 24, 96, 40), (word.width * 0.37, 208, 30)],
    )
    save(image.crop(image.getbbox()), "kit/pictures/logo")


def icon():
    """The game among others: the logo's first letter and a star on a tile."""
    image, tile = Image.new("RGBA", (768, 768)), Image.new("L", (768, 768))
    ImageDraw.Draw(tile).rounded_rectangle((54, 46, 714, 706), 150, 255)
    letter = enamel(letters("L", 620, 90), GOLD, 42, line=20, rim=0, drop=26, line_color="#2a0660")
    star = enamel(star_mask(330, 60, turn=8), GEMS["rose"], 66, line=14, rim=16, drop=14, line_color="#2a0660")
    for part, x, y in (
        (enamel(np.array(tile) > 127, GEMS["amethyst"], 60, line=10, rim=26, drop=0, line_color="#2a0660"), 384, 384),
        (letter, 350, 392),
        (star, 520, 270),
    ):
        part = to_image(part, 1)
        image.alpha_composite(part, (max(0, int(x - part.width / 2)), max(0, int(y - part.height / 2))))
    image.resize((128, 128), Image.LANCZOS).save(CONTENT / "kit/window-icon.png", optimize=True)


def lettering(text, ramp=GOLD, width=900, glow="#a02cff", line_color="#2a0660"):
    """A title cast in one piece, its first line bent; "|" parts lines. For logos and for what was won."""
    size, pad, gap = 400, 200, 34
    placed, top = [], 0
    for i, line in enumerate(text.split("|")):
        if i == 0:
            mask = letters(line, size, pad, arc=len(line) * 9, grow=0.2, spacing=8)
            first = mask.any(0).sum()
        else:
            plain = letters(line, size, pad, spacing=8).any(0).sum()
            mask = letters(line, int(size * np.clip(first / plain * 0.8, 0.9, 1.6)), pad, spacing=8)
        if placed:  # as near to the line above as the gap allows
            above, below = placed[-1][1], mask
            left = (above.shape[1] - below.shape[1]) // 2
            overlap = range(max(0, left), min(above.shape[1], left + below.shape[1]))
            ends = [(np.nonzero(above[:, x])[0], np.nonzero(below[:, x - left])[0]) for x in overlap]
            top = placed[-1][0] + max(a[-1] - b[0] for a, b in ends if len(a) and len(b)) + gap
        placed.append((top, mask))
    whole = np.zeros((placed[-1][0] + placed[-1][1].shape[0], max(mask.shape[1] for _, mask in placed)), bool)
    tall = np.zeros(whole.shape)
    for top, mask in placed:
        left = (whole.shape[1] - mask.shape[1]) // 2
        cut = mask[max(0, -top) :]
        place = (slice(max(0, top), max(0, top) + len(cut)), slice(left, left + mask.shape[1]))
        whole[place] |= cut
        tall[place] = np.where(cut, heights(mask)[max(0, -top) :], tall[place])
    cast = enamel(
        whole, ramp, 32, line=15, rim=22, drop=40, line_color=line_color, glow=glow, tall=tall, is_whole=True
    )
    image = to_image(cast, 2)
    image = image.crop(image.getbbox())
    image = image.resize((width, int(image.height * width / image.width)), Image.LANCZOS)
    glints(
        image,
        [
            (width * 0.16, image.height * 0.3, width * 0.05),
            (width * 0.83, image.height * 0.25, width * 0.04),
            (width * 0.62, image.height * 0.62, width * 0.03),
        ],
    )
    return image


def titles():
    """What a win is called, from the third tier up."""
    save(lettering("BIG|WIN", GOLD, 760, "#ff8a1a", "#5a0a2e"), "kit/pictures/title/big-win")
    save(lettering("MEGA|WIN", GEMS["rose"], 860, "#ff2ca0", "#3a0440"), "kit/pictures/title/mega-win")
    save(lettering("LEGENDARY|WIN", GEMS["ruby"], 1000, "#ffb01a", "#3a0418"), "kit/pictures/title/legendary-win")
    save(lettering("FREE|SPINS", GEMS["sapphire"], 820, "#2ca0ff", "#06124e"), "kit/pictures/title/free-spins")


# --- reel symbols -------------------------------------------------------------------------------------------------

SYMBOL = 256

# What the 3D pictures of the npm package @lobehub/fluent-emoji-3d are called here.
PICTURES = """
    cherry 1f352, lemon 1f34b, grapes 1f347, watermelon 1f349, orange 1f34a, strawberry 1f353, peach 1f351, apple 1f34e,
    banana 1f34c, pineapple 1f34d, bell 1f514, clover 1f340, moneybag 1f4b0, cash 1f4b5, trophy 1f3c6,
    gift 1f381, fire 1f525, orb 1f52e, dragon 1f409, dragon-head 1f432, slot 1f3b0, dice 1f3b2, joker 1f0cf,
    elephant 1f418, lion 1f981, tiger 1f42f, unicorn 1f984, panda 1f43c, frog 1f438, owl 1f989, wolf 1f43a, fox 1f98a,
    bear 1f43b, eagle 1f985, dolphin 1f42c, fish 1f420, shark 1f988, octopus 1f419, crab 1f980, turtle 1f422,
    rocket 1f680, moon 1f319, sun 1f31e, bolt 26a1, heart 1f49c, lock 1f512, key 1f511, balloon 1f388, party 1f389,
    medal-1 1f947, medal-2 1f948, medal-3 1f949, target 1f3af, alarm 23f0, hourglass 23f3, mailbox 1f4ec, letter 1f48c,
    ticket 1f39f-fe0f, bomb 1f4a3, champagne 1f37e, wand 1fa84, hat 1f3a9, magnet 1f9f2, compass 1f9ed, map 1f5fa-fe0f,
    pig 1f437, horse 1f434, egg 1f95a, chick 1f425, hatching 1f423, rainbow 1f308, idol 1f5ff, vase 1f3fa, shield 1f6e1-fe0f,
    swords 2694-fe0f, peacock 1f99a, parrot 1f99c, flower 1f33a, palm 1f334, mushroom 1f344, potion 1f9ea, pumpkin 1f383,
    ghost 1f47b, skull 1f480, santa 1f385, snowman 26c4, snowflake 2744-fe0f, dynamite 1f9e8, queen 1f478, king 1f934,
    wizard 1f9d9, fairy 1f9da, cowboy 1f920, island 1f3dd-fe0f, volcano 1f30b, anchor 2693, thumb 1f44d, camera 1f4f8
"""


def glazed(picture):
    """Gives a matte 3D picture the kit's finish: deeper colours, a wet light, a dark line, a shadow."""
    scale = 2
    inner = 226 * scale
    picture = picture.convert("RGBA").resize((inner, inner), Image.LANCZOS)
    pad = (SYMBOL * scale - inner) // 2
    whole = Image.new("RGBA", (SYMBOL * scale, SYMBOL * scale))
    whole.paste(picture, (pad, pad - 4 * scale))
    pixels = np.array(whole).astype(float) / 255
    color, alpha = pixels[..., :3], pixels[..., 3]
    gray = color @ [0.3, 0.59, 0.11]
    color = np.clip(gray[..., None] + (color - gray[..., None]) * 1.22, 0, 1)
    color = color + (color - color**2) * (color - 0.42) * 0.9  # more contrast, ends stay
    mask = alpha > 0.5
    near = blur(gray * alpha, 15 * scale) / np.maximum(blur(alpha, 15 * scale), 0.05)
    color = color + np.clip(gray - near, -0.25, 0.25)[..., None] * 0.9  # rounder bodies
    bevel = 26 * scale
    d = np.clip(depth(mask, bevel) / bevel, 0, 1)
    nx, ny, nz = normals(blur(np.sqrt(1 - (1 - d) ** 2) * bevel * 1.15, 3.4 * scale))
    lamp = np.array([-0.45, 0.68, 0.58])
    shine = np.clip(nx * lamp[0] + ny * lamp[1] + nz * lamp[2], 0, 1) ** 16
    rim = np.clip(-ny * 0.8 + nx * 0.3, 0, 1) ** 2 * np.clip(1 - d * 1.5, 0, 1)
    shade = np.clip(-ny, 0, 1) * 0.25
    color = np.clip(
        color * (1 - shade[..., None]) + shine[..., None] * 0.8 + rim[..., None] * rgb("#c98aff") * 0.5, 0, 1
    )
    canvas = np.zeros((*mask.shape, 4))
    far = depth(~mask, 5 * scale)
    line = np.clip(3.2 * scale + 0.5 - far, 0, 1)
    over(canvas, rgb("#0a0220"), blur(np.roll(line, 5 * scale, 0), 4 * scale) * 0.7)
    over(canvas, rgb("#25064a"), line)
    over(canvas, color, alpha)
    return to_image(canvas, scale)


def pictures(folder):
    for entry in PICTURES.split(","):
        name, code = entry.split()
        save(glazed(Image.open(Path(folder) / f"{code}.webp")), f"symbols/pictures/symbol/{name}")


AVATARS = [
    ("lion", "#ffb52e"),
    ("panda", "#3ec46a"),
    ("fox", "#2a9cf0"),
    ("unicorn", "#8a4af0"),
    ("tiger", "#12b0a8"),
    ("owl", "#5a5af0"),
    ("frog", "#ff6a9a"),
    ("wolf", "#e0473a"),
    ("bear", "#f08a2e"),
    ("cowboy", "#2e6ee0"),
    ("queen", "#e04ab0"),
    ("wizard", "#f0c02e"),
]


def avatars():
    """Pictures for players without one: the glazed animals on discs of many colours."""
    size = 192
    y, x = np.mgrid[-1 : 1 : size * 3j, -1 : 1 : size * 3j]
    for number, (name, color) in enumerate(AVATARS, 1):
        light = np.clip(1.25 - 0.6 * np.hypot(x + 0.1, y + 0.4), 0, 1.3)[..., None] * rgb(color) + 0.05
        canvas = np.zeros((size * 3, size * 3, 4))
        over(canvas, np.clip(light, 0, 1), np.clip((1 - np.hypot(x, y)) * size * 1.5, 0, 1))
        disc = to_image(canvas, 3)
        whole = disc.copy()
        animal = (
            Image.open(CONTENT / f"symbols/pictures/symbol/{name}.webp")
            .convert("RGBA")
            .resize((176, 176), Image.LANCZOS)
        )
        whole.alpha_composite(animal, ((size - 176) // 2, 22))
        whole.putalpha(disc.getchannel("A"))
        save(whole, f"avatars/pictures/Sprites/GuestImages/avatar_{number}")


BRONZE = [(0, "#1e0a04"), (0.25, "#6a3016"), (0.5, "#c4743a"), (0.7, "#eeb07a"), (0.88, "#ffe2c4"), (1, "#ffffff")]


PLATINUM = [(0, "#0a2430"), (0.25, "#3c7484"), (0.5, "#8ed4dc"), (0.7, "#d4fafa"), (1, "#ffffff")]
ONYX = [(0, "#020008"), (0.3, "#0e0a1e"), (0.55, "#262040"), (0.78, "#5a4e8a"), (1, "#ffffff")]
SHIELDS = [BRONZE, SILVER, GOLD, PLATINUM, GEMS["emerald"], GEMS["sapphire"], ONYX]


def rank(tier):
    """The shield of one of the seven tiers of loyal players."""
    size = 576
    y, x = np.mgrid[-1.3 : 1.46 : size * 1j, -1.38 : 1.38 : size * 1j]
    top = -0.86 + 0.10 * np.cos(x * 5.2)
    side = np.where(y < 0.05, 0.84, 0.84 * np.sqrt(np.clip(1 - (np.maximum(y - 0.05, 0) / 0.98) ** 1.7, 0, 1)))
    shape = blur(((y > top) & (np.abs(x) < side)).astype(float), 8) > 0.5
    image = to_image(enamel(shape, SHIELDS[tier - 1], 46, line=9, rim=20, drop=16), 1)
    mark = GOLD if tier not in (1, 3) else SILVER
    centered(image, to_image(enamel(star_mask(250, 60, inner=0.5), mark, 46, line=12, drop=10), 1), -24)
    small = to_image(enamel(star_mask(110, 40, inner=0.5), GOLD, 24, line=9, drop=7), 1)
    for x, y in {4: [(0, 138)], 5: [(-78, 126), (78, 126)]}.get(
        tier, [(-114, 96), (114, 96), (0, 144)] if tier > 5 else []
    ):
        image.alpha_composite(small, ((size - small.width) // 2 + x, (size - small.height) // 2 + y))
    if tier == len(SHIELDS):
        crown = Image.open(CONTENT / "symbols/pictures/symbol/crown.webp").convert("RGBA")
        crown = crown.crop(crown.getbbox()).resize((276, 216), Image.LANCZOS)
        image.alpha_composite(crown, ((size - 276) // 2, 0))
    glints(image, [(174, 132, 60)])
    return image


def ranks():
    for tier in range(1, len(SHIELDS) + 1):
        save(rank(tier).resize((192, 192), Image.LANCZOS), f"kit/pictures/vip/{tier}")


def fitted(mask, size):
    """Scales a mask into the middle of a square."""
    rows, columns = np.nonzero(mask.any(1))[0], np.nonzero(mask.any(0))[0]
    cut = Image.fromarray((mask[rows[0] : rows[-1] + 1, columns[0] : columns[-1] + 1] * 255).astype(np.uint8))
    room = size * 0.74
    scale = min(room / cut.width, room / cut.height)
    cut = cut.resize((int(cut.width * scale), int(cut.height * scale)), Image.LANCZOS)
    whole = Image.new("L", (size, size))
    whole.paste(cut, ((size - cut.width) // 2, int((size - cut.height) * 0.46)))
    return np.array(whole) > 127


def royal(text, ramp, key, rim=GOLD):
    mask = fitted(letters(text, 500, 40, spacing=-16 if len(text) > 1 else 0), SYMBOL * 3)
    save(to_image(enamel(mask, GEMS[ramp], 34, line=10, rim=17, drop=18, rim_ramp=rim), 3), key)


def plate(w, h, r, ramp, size=SYMBOL, **more):
    image = Image.new("L", (size * 3, size * 3))
    cx, cy = size * 1.5, size * 1.5 * 0.96
    ImageDraw.Draw(image).rounded_rectangle((cx - w * 1.5, cy - h * 1.5, cx + w * 1.5, cy + h * 1.5), r * 3, fill=255)
    return to_image(enamel(np.array(image) > 127, ramp, more.pop("bevel", 30), line=9, rim=15, drop=14, **more), 3)


def word(text, width, ramp=GOLD, line=9, drop=12, bevel=16, arc=0, rim=0, line_color="#2a0648", is_whole=False):
    """A word of that width, cut out tightly."""
    mask = letters(text, 300, 90, arc=arc, spacing=4)
    cast = enamel(
        mask,
        ramp,
        bevel * 1.5,
        line=line * 1.5,
        drop=drop * 1.5,
        rim=rim,
        line_color=line_color,
        is_whole=is_whole,
    )
    image = to_image(cast, 2)
    image = image.crop(image.getbbox())
    return image.resize((width, int(image.height * width / image.width)), Image.LANCZOS)


def centered(base, image, down=0):
    base.alpha_composite(image, ((base.width - image.width) // 2, (base.height - image.height) // 2 + down))


def specials():
    for text, ramp, ground, points in (
        ("WILD", GOLD, "amethyst", 8),
        ("BONUS", GOLD, "emerald", 10),
        ("SCATTER", GOLD, "rose", 12),
        ("FREE SPINS", GOLD, "sapphire", 10),
        ("JACKPOT", GOLD, "ruby", 12),
    ):
        star = star_mask(600, 84, points=points, inner=0.82)
        whole = to_image(enamel(star, GEMS[ground], 70, line=10, rim=18, drop=16), 3)
        for part, down in [(text, 0)] if " " not in text else [(text.split()[0], -28), (text.split()[1], 30)]:
            centered(whole, word(part, 224 if " " not in text else 176, ramp, line=11, bevel=15), down - 4)
        glints(whole, [(66, 70, 26), (198, 58, 18)])
        save(whole, f"symbols/pictures/symbol/{text.lower().replace(' ', '-')}")


def gem(corners, table, ramp, key, stretch=(1, 1), turn=0, seed=1):
    """A cut stone: flat table, two rings of facets; each facet reflects as one."""
    size = SYMBOL * 3
    y, x = np.mgrid[1.32 : -1.32 : size * 1j, -1.32 : 1.32 : size * 1j]
    x, y = x / stretch[0], y / stretch[1]
    random = np.random.default_rng(seed)
    rings = ((1.7, 1, 0), (0.95, 0.84, 0.5), (0.5, 0.66, 0))  # steepness, where it begins, turn
    planes, height, begin = [], 0, 1
    for i, (slope, start, shift) in enumerate(rings):
        height += rings[i - 1][0] * (begin - start) if i else 0
        begin = start
        for k in range(corners):
            a = 2 * math.pi * (k + shift + turn) / corners + math.pi / 2
            planes.append((-slope * math.cos(a), -slope * math.sin(a), height + slope * start))
    planes.append((0, 0, height + rings[-1][0] * (begin - table)))
    heights = np.stack([a * x + b * y + c for a, b, c in planes])
    facet = heights.argmin(0)
    mask = heights.min(0) > 0
    normal = np.array([(-a, -b, 1) for a, b, _ in planes])
    normal /= np.linalg.norm(normal, axis=1, keepdims=True)
    nx, ny, nz = (normal[facet, i] for i in range(3))
    spark = random.uniform(-0.13, 0.13, len(planes))[facet]
    inside = 0.5 + 0.5 * np.sin(facet * 2.4 + x * 3.2 - y * 4.1)  # what shines through from below
    light = studio(np.clip(2 * nz * ny * 0.8 + 0.18 + 0.25 * y - nx * 0.25, -1, 1)) * 0.72 + spark + inside * 0.2
    lamp = np.array([-0.42, 0.66, 0.62])
    light += np.clip(nx * lamp[0] + ny * lamp[1] + nz * lamp[2], 0, 1) ** 14 * 0.42
    ordered = np.sort(heights, 0)
    edge = np.exp(-(((ordered[1] - ordered[0]) / 0.012) ** 2))  # the polished edges between facets
    light = light + edge * 0.16
    far = depth(~mask, 16)
    canvas = np.zeros((size, size, 4))
    line = np.clip(10.5 - far, 0, 1)
    over(canvas, rgb("#0a0220"), blur(np.roll(line, 14, 0), 12) * 0.7)
    over(canvas, rgb("#25064a"), line)
    over(canvas, colors(ramp, np.clip(light, 0, 1)), mask.astype(float))
    image = to_image(canvas, 3)
    glints(image, [(SYMBOL * 0.33, SYMBOL * 0.27, 30), (SYMBOL * 0.7, SYMBOL * 0.66, 15)])
    save(image, key)


def gems():
    ice = [(0, "#0a3a6a"), (0.25, "#3a9ad8"), (0.5, "#9ae4ff"), (0.7, "#d8f8ff"), (0.88, "#ffffff"), (1, "#ffffff")]
    gem(6, 0.48, GEMS["rose"], "kit/pictures/gem", (1.05, 1.05), seed=9)  # what players collect beside coins
    folder = "symbols/pictures/symbol"
    gem(8, 0.5, ice, f"{folder}/diamond", (1.08, 1.08), seed=4)
    gem(8, 0.48, GEMS["ruby"], f"{folder}/ruby", (1, 1.1), seed=2)
    gem(4, 0.42, GEMS["emerald"], f"{folder}/emerald", (0.92, 1.02), turn=0.5, seed=3)
    gem(6, 0.46, GEMS["sapphire"], f"{folder}/sapphire", (1.05, 1.05), seed=5)
    gem(5, 0.46, GEMS["amethyst"], f"{folder}/amethyst", (1.1, 1.1), turn=0.5, seed=6)
    gem(12, 0.5, GEMS["amber"], f"{folder}/topaz", (1.14, 0.94), seed=7)


def symbols():
    royal("7", "ruby", "symbols/pictures/symbol/seven")
    for text, ramp in zip(
        ("A", "K", "Q", "J", "10", "9"), ("ruby", "amethyst", "rose", "sapphire", "emerald", "amber")
    ):
        royal(text, ramp, f"symbols/pictures/symbol/{text.lower()}")
    specials()
    gems()


# --- backgrounds --------------------------------------------------------------------------------------------------


def marquee(image, x, y):
    """A gate of warm bulbs around the middle of the stage."""
    high, wide, foot = 0.66, 0.70, 0.80
    r = np.hypot(x / wide, (y - foot) / high)
    band = (1 - r) * high
    inside = np.clip((band + 0.002) * 900, 0, 1) * np.clip((0.052 - band) * 900, 0, 1)
    image = image * (1 - inside[..., None]) + inside[..., None] * colors(
        [(0, "#1c0650"), (0.5, "#4a1496"), (1, "#14043c")], band / 0.05
    )
    for edge in (0.001, 0.049):
        image += (np.exp(-(((band - edge) / 0.0035) ** 2)) * 1.8)[..., None] * rgb("#ffb42e") ** 2
    image += (
        (np.clip(band, 0, None) < 0.5)[..., None]
        * (np.exp(-np.clip(band - 0.05, 0, 9) / 0.09) * (band > 0.05) * 0.30)[..., None]
        * rgb("#ff5ac0")
    )
    bulbs = 57
    for i in range(bulbs):
        t = math.pi * i / (bulbs - 1)
        cx, cy = (wide - 0.026 * wide / high) * math.cos(t), foot - (high - 0.026) * math.sin(t)
        d = np.hypot(x - cx, y - cy)
        lit = 1 if i % 3 else 0.55
        image += (np.exp(-((d / 0.0075) ** 4)) * 3 * lit)[..., None] * rgb("#ffd868") ** 2 + (
            np.exp(-d / 0.02) * 0.8 * lit
        )[..., None] * rgb("#ff8a1a") ** 2
    return image


def stage(sky, beams, bokeh, floor, seed, arch=False, size=(1920, 1080)):
    """A night stage: light cones from above, far lamps out of focus, a polished floor."""
    random = np.random.default_rng(seed)
    w, h = size
    y, x = np.mgrid[0 : 1 : h * 1j, 0 : 1 : w * 1j]
    x = (x - 0.5) * w / h
    image = colors(sky, y)
    haze = np.exp(-((x / 1.0) ** 2 + ((y - 0.36) / 0.42) ** 2) * 1.6)
    image += haze[..., None] * rgb(beams[0]) * 0.30

    for i, (foot, top, width, power) in enumerate(
        [
            (-0.15, -0.75, 0.17, 0.34),
            (0.15, 0.75, 0.17, 0.34),
            (-0.62, -0.28, 0.13, 0.22),
            (0.62, 0.28, 0.13, 0.22),
            (-1.05, -0.98, 0.15, 0.26),
            (1.05, 0.98, 0.15, 0.26),
            (0.42, -0.45, 0.10, 0.16),
            (-0.42, 0.45, 0.10, 0.16),
        ]
    ):
        middle = top + (foot - top) * (y + 0.12)
        spread = 0.012 + width * (y + 0.06)
        cone = np.exp(-((np.abs(x - middle) / spread) ** 2.6)) * np.exp(-y * 1.7) * power * 1.5
        image += cone[..., None] * rgb(beams[i // 2 % len(beams)])

    for _ in range(90):
        r = float(random.uniform(0.012, 0.062)) * (1.6 if random.random() < 0.15 else 1)
        cx = float(random.uniform(-0.95, 0.95))
        cx = math.copysign(abs(cx) ** 0.72, cx)  # fewer in the middle, where the games stand
        cy = float(random.beta(1.3, 2.6)) * 0.86
        d = np.hypot(x - cx, y - cy) / r
        disc = np.clip((1 - d) * r * h / 3.5, 0, 1) * (0.45 + 0.55 * np.clip(d, 0, 1) ** 5)
        image += disc[..., None] * rgb(bokeh[int(random.integers(len(bokeh)))]) * float(random.uniform(0.08, 0.3))

    if arch:
        image = marquee(image, x, y)

    line = 0.80
    near = np.clip((y - line) / (1 - line), 0, 1)
    ground = y > line
    mirror = image[np.clip((2 * line * h - np.arange(h)).astype(int), 0, h - 1)]
    mirror = np.stack([blur(mirror[..., c], 9) for c in range(3)], -1)
    polished = mirror * (0.62 - 0.4 * near[..., None]) + rgb(floor) * (0.34 - 0.2 * near[..., None])
    for cx in (-0.62, 0, 0.62):
        pool = np.exp(-(((x - cx) / (0.30 + 0.2 * near)) ** 2 + ((near - 0.34) / 0.26) ** 2) * 2)
        polished = polished + pool[..., None] * rgb(beams[0]) * 0.26
    image = np.where(ground[..., None], polished, image)
    image += (np.exp(-(((y - line) / 0.006) ** 2)) * np.exp(-((x / 0.9) ** 4)) * 0.42)[..., None] * rgb(bokeh[0])
    image += (np.exp(-np.abs(y - line) / 0.035) * np.exp(-((x / 0.8) ** 4)) * 0.20)[..., None] * rgb(beams[1])

    for _ in range(260):
        cx, cy, r = float(random.uniform(-0.9, 0.9)), float(random.uniform(0, 0.78)), float(random.uniform(0.6, 1.7))
        px, py = int((cx * h / w + 0.5) * w), int(cy * h)
        v, u = np.mgrid[-6:7, -6:7]
        area = image[max(0, py - 6) : py + 7, max(0, px - 6) : px + 7]
        if area.shape[:2] == (13, 13):
            area += np.exp(-(u**2 + v**2) / (2 * r * r))[..., None] * float(random.uniform(0.1, 0.6))
    image *= (1 - 0.55 * np.clip((np.hypot(x / 0.98, (y - 0.46) / 0.62) - 0.55), 0, 1) ** 1.4)[..., None]
    image = 1 - np.exp(-image * 1.25)  # light adds up without burning out
    image += (random.random(image.shape) - 0.5) / 255  # no steps in the dark tones
    return Image.fromarray((np.clip(image, 0, 1) * 255 + 0.5).astype(np.uint8))


def backgrounds():
    night = [(0, "#0c0736"), (0.35, "#1f0e62"), (0.62, "#3d1488"), (0.80, "#641fa4"), (1, "#12053a")]
    lamps = ["#8a3cff", "#ff48b8", "#3c6cff"]
    far = ["#ffb83a", "#ff5ac0", "#8a5aff", "#4aa4ff", "#ffb83a"]
    for name, arch in (("background", False), ("background-gate", True)):
        stage(night, lamps, far, "#1c0a52", 5, arch).save(
            CONTENT / f"kit/pictures/{name}.jpg", quality=93, subsampling=0
        )


if __name__ == "__main__":
    for name in sys.argv[1:] or ["coins", "piles", "logo", "icon", "titles", "symbols", "avatars", "ranks", "backgrounds"]:
        globals()[name.split("=")[0]](*name.split("=")[1:])
