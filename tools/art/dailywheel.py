#!/usr/bin/python3
"""The daily wheel: a fairground at night, the two discs, and its name."""
import numpy as np
from PIL import Image

from scene import Scene, metal, rgb

BIG = ["#ffb400", "#7a22e0", "#e01a5a", "#1668e8", "#ff7a10", "#7a22e0", "#10a83c", "#1668e8"] * 2
SMALL = ["#0aa8b8", "#08506e"] * 4


def disc(colors, size, hole):
    """Slice 0 is at the top. Each is lit towards the rim, with a gold spoke on both sides."""
    y, x = np.mgrid[-1 : 1 : size * 2j, -1 : 1 : size * 2j]
    r, turn = np.hypot(x, y), (np.arctan2(x, -y) / (2 * np.pi) * len(colors) + 0.5) % len(colors)
    across = np.abs(turn % 1 - 0.5) * 2
    out = np.clip((r - hole) / (1 - hole), 0, 1)
    light = (0.45 + 0.75 * out**0.8) * (1 - 0.3 * across**3) * (1 - 0.45 * np.clip((r - 0.93) / 0.07, 0, 1) ** 2)
    image = np.array([rgb(color) for color in colors])[turn.astype(int) % len(colors)] * light[..., None]
    spoke = (1 - across) * r * np.pi / len(colors) * size / 2
    image = np.where((spoke < 3.2)[..., None], rgb("#7a3a00"), image)
    image = np.where((spoke < 2)[..., None], rgb("#ffe68a"), image)
    picture = np.dstack([np.clip(image, 0, 1), r < 1])
    return Image.fromarray((picture * 255).astype(np.uint8)).resize((size, size), Image.LANCZOS)


def background():
    scene = Scene((1920, 1080), ["#04122e", "#0a3a6a", "#3a1a8a", "#8a1a7a", "#1a0630"], 9)
    beams = np.clip(np.sin(np.arctan2(scene.x, 0.55 - scene.y) * 14) * 3, 0, 1)
    scene.add(beams * np.exp(-np.hypot(scene.x, scene.y - 0.55) * 1.6) * 0.28, "#4cd0ff")
    scene.glow(0, 0.55, 0.55, "#b04cff", 0.45)
    scene.specks(260, "#ffffff", (0.7, 1.8), 0.7)
    scene.specks(46, "#ffc86a", (14, 40), rings=True)
    scene.ridge(0.9 + 0.02 * scene.x**2, "#12042c", "#ff6ad0")
    return scene.picture().convert("RGB")


def fill(name, light, middle, dark):
    """What rises in a bar, 200 x 500: light enough for dark figures."""
    (metal.CONTENT / f"dailywheel/pictures/dailywheel/fill-{name}.svg").write_text(
        f'<svg xmlns="http://www.w3.org/2000/svg" width="200" height="500"><linearGradient id="g" x2="0" y2="1">'
        f'<stop stop-color="{light}"/><stop offset=".14" stop-color="{middle}"/><stop offset="1" stop-color="{dark}"/></linearGradient>'
        f'<linearGradient id="s" x2="0" y2="1"><stop stop-color="#fff" stop-opacity=".9"/><stop offset="1" stop-color="#fff" stop-opacity=".2"/></linearGradient>'
        f'<rect width="200" height="500" rx="17" fill="#12032e"/><rect x="3" y="3" width="194" height="494" rx="14" fill="url(#g)"/>'
        f'<rect x="5.5" y="5.5" width="189" height="489" rx="12" fill="none" stroke="#fff" stroke-width="2" opacity=".6"/>'
        f'<rect x="11" y="9" width="178" height="22" rx="10" fill="url(#s)"/></svg>\n')


def rim():
    """Lies over the edge that a bar's fill is cut at, in the colour of its well."""
    (metal.CONTENT / "dailywheel/pictures/dailywheel/rim.svg").write_text(
        '<svg xmlns="http://www.w3.org/2000/svg" width="200" height="486"><linearGradient id="g" x2="0" y2="1">'
        '<stop stop-color="#130530"/><stop offset="1" stop-color="#220d50"/></linearGradient>'
        '<rect x="2.5" y="2.5" width="195" height="481" rx="21" fill="none" stroke="url(#g)" stroke-width="5"/></svg>\n')


if __name__ == "__main__":
    rim()
    fill("gold", "#fff3a0", "#ffc93a", "#f58a10")
    fill("gems", "#d8fffa", "#4ce8e0", "#12a0c0")
    metal.save(disc(BIG, 820, 0.45), "dailywheel/pictures/dailywheel/coins")
    metal.save(disc(SMALL, 400, 0.4), "dailywheel/pictures/dailywheel/gems")
    metal.save(metal.lettering("DAILY|WHEEL", metal.GOLD, 460, "#2cc0ff"), "dailywheel/pictures/dailywheel/title")
    background().save(metal.CONTENT / "dailywheel/pictures/dailywheel/background.jpg", quality=86)
