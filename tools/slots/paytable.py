"""Draws the pages of a machine's paytable from its definition.

They are templates, drawn by the game itself and kept as pictures, which is what a machine shows. Each machine's own script
derives from Pages, says in "all" what there is to read, and calls publish.
"""
import json
import os
import subprocess
import tempfile
from pathlib import Path

from PIL import Image, ImageDraw

ROOT = Path(__file__).resolve().parents[2]
W, H = 1920, 1080


def box(name, x, y, w, h, **more):
    """An object whose middle is at x, y, counted from the page's top left corner."""
    return {"name": name, "rect": {"position": [x - W / 2, H / 2 - y], "size": [w, h]}, **more}


def text(content, x, y, w, h, style="body", size=None, **more):
    look = {"text": content, "style": style, **({"size": size} if size else {}), **more}
    return box("Text", x, y, w, h, Text=look)


def picture(sprite, x, y, w, h=None):
    return box("Picture", x, y, w, h or w, Image={"sprite": sprite, "keepAspect": True})


class Pages:
    corner = 42  # radius
    ways = "Lines pay from left to right. Only the highest win on each line pays. Line wins are added together."

    def __init__(self, definition):
        self.name = definition["global_definitions"]["game_name"]
        game = definition["game_modes"]["main"]["game_definition"]
        self.symbols, self.prizes = game["paytable"]["symbol_list"], game["paytable"]["prize_list"]
        self.lines, self.reels = game.get("paylines", []), game["reel_symbol_heights"]
        self.scatters = [p for p in self.prizes if p["win_type"] == "scatter"]

    def background(self):
        """The machine's own, dark enough to read on."""
        return {"name": "Back", "rect": {"anchor": "stretch"}, "Image": {"sprite": f"{self.name}/main/Background", "color": "#7c7494"}}

    def card(self, x, y, w, h):
        return box("Card", x, y, w, h, Image={"sprite": f"{self.name}/main/Panel"})

    def cell(self, x, y, w, h=None):
        return box("Cell", x, y, w, h or w, Image={"sprite": "inset-small", "color": "#000000a0"})

    def symbol(self, id, x, y, width):
        """Those that are higher than others, as a hat makes them, reach up: all have one scale."""
        return picture(f"{self.name}/main/Symbols_Sprite/{self.symbols[id]['path']}", x, y, width, 2 * width)

    def pays(self, prizes, left, right, y, step, size):
        for i, prize in enumerate(sorted(prizes, key=lambda p: -p["number"])):
            at = y + (i - (len(prizes) - 1) / 2) * step
            yield text(str(prize["number"]), left + size * 0.4, at, size * 2, step, "heading", size)
            yield text(f"{prize['pays']:,}", (left + size * 0.8 + right) / 2, at, size * 4, step, "amount", size)

    def prize_page(self):
        """The symbols with what they pay, beside them or, on high cards, below."""
        yield text("PRIZES", W / 2, 90, 800, 100, "title", 80)
        lines = [p for p in self.prizes if p["win_type"] in ("line", "ways")]
        ids = list(dict.fromkeys(p["symbol"] for p in lines))
        columns = {8: 4, 9: 3, 10: 5}[len(ids)]
        w, h = 1800 / columns, 800 / -(-len(ids) // columns)
        inside, high = w - 88, h - 84  # the cards' frames
        for i, id in enumerate(ids):
            x, y = 60 + w * (i % columns + 0.5), 152 + h * (i // columns + 0.5)
            prizes = [p for p in lines if p["symbol"] == id]
            yield self.card(x, y, w - 14, h - 14)
            if w > h:
                width, step = min(high, inside * 0.53), min(86, high / len(prizes))
                size = min(step * 0.84, (inside - width) * 0.27)
                half = min(inside, width + 10 + size * 4.6) / 2
                yield self.symbol(id, x - half + width / 2, y, width)
                yield from self.pays(prizes, x - half + width + 10, x + half, y, step, size)
            else:
                yield self.symbol(id, x, y - high / 2 + inside * 0.3, inside * 0.88)
                yield from self.pays(prizes, x - inside * 0.36, x + inside * 0.42, y + high / 2 - 78, 47, 42)
        yield text(f"Prizes are multiplied by your bet {self.unit()}.", W / 2, 988, 1700, 60)

    def unit(self):
        return f"per line, which is your bet divided by {len(self.lines)}"

    def line_page(self):
        yield text(f"{len(self.lines)} LINES", W / 2, 90, 800, 100, "title", 80)
        yield self.card(W / 2, 548, 1840, 820)
        columns = 5 if len(self.lines) <= 25 else 6 if len(self.lines) <= 30 else 8
        across, down = 1740 / columns, 734 / -(-len(self.lines) // columns)
        cell = min(50, (down - 22) / max(self.reels) - 4, (across - 76) / len(self.reels) - 4)
        for i, line in enumerate(self.lines):
            x = 90 + across * (i % columns) + (across - 66 - len(self.reels) * (cell + 4)) / 2
            y = 181 + down * (i // columns + 0.5)
            yield text(str(i + 1), x + 30, y, 60, 60, "heading", 36)
            for reel, height in enumerate(self.reels):
                for row in range(height):
                    place = x + 62 + cell / 2 + reel * (cell + 4), y + (row - (height - 1) / 2) * (cell + 4)
                    hit = line[reel]["offset"] - 1 == row
                    yield box("Hit", *place, cell, cell, Image={"sprite": "fill-gold"}) if hit else self.cell(*place, cell)
        yield text(self.ways, W / 2, 988, 1700, 60)


def publish(pages):
    """Their corners are as round as those of the panel on which they are shown."""
    bundle, drafts = ROOT / "content" / pages.name.lower(), []
    corners = Image.new("L", (W, H))
    ImageDraw.Draw(corners).rounded_rectangle((0, 0, W - 1, H - 1), pages.corner, 255)
    # The game of the test build draws them: that one is there already.
    offscreen = {**os.environ, "SDL_VIDEODRIVER": "offscreen", "SDL_AUDIODRIVER": "dummy"}
    try:
        for number, page in enumerate(pages.all(), 1):
            drafts.append(bundle / f"templates/PaytableDraft{number}.json")
            drafts[-1].write_text(json.dumps({"rect": {"anchor": "stretch"}, "children": [pages.background(), *page]}))
        subprocess.run([ROOT / "tools/build", "Test", "lumaveil", "content"], check=True, cwd=ROOT)
        for number, draft in enumerate(drafts, 1):
            with tempfile.NamedTemporaryFile(suffix=".png") as drawn:
                command = [ROOT / "build/test/lumaveil", "--show", draft.stem, "--alone", "--picture", drawn.name]
                subprocess.run(command, check=True, env=offscreen, cwd=ROOT)
                page = Image.open(drawn.name).convert("RGB")
            page.putalpha(corners)
            page.save(bundle / f"pictures/{pages.name}/Paytable/{number}.webp", quality=84, method=6)
    finally:
        for draft in drafts:
            draft.unlink()


def definition_of(name):
    return json.loads((ROOT / f"server/data/machines/{name}.json").read_text())
