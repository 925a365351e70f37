"""Draws the pages of a machine's paytable from its definition.

They are templates, drawn by the game itself and kept as pictures, which is what a machine shows. Each machine's own script
derives from Pages, says in "all" what there is to read, and calls publish.
"""
import json
import os
import subprocess
import tempfile
from pathlib import Path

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
    ways = "Lines pay from left to right. Only the highest win on each line pays. Line wins are added together."

    def __init__(self, definition):
        self.name = definition["global_definitions"]["game_name"]
        game = definition["game_modes"]["main"]["game_definition"]
        self.symbols, self.prizes = game["paytable"]["symbol_list"], game["paytable"]["prize_list"]
        self.lines, self.reels = game.get("paylines", []), game["reel_symbol_heights"]
        self.scatters = [p for p in self.prizes if p["win_type"] == "scatter"]

    def card(self, x, y, w, h):
        return box("Card", x, y, w, h, Image={"sprite": f"{self.name}/main/Panel"})

    def symbol(self, id, x, y, size):
        return picture(f"{self.name}/main/Symbols_Sprite/{self.symbols[id]['path']}", x, y, size)

    def pays(self, prizes, x, width, y, step, size):
        for i, prize in enumerate(sorted(prizes, key=lambda p: -p["number"])):
            yield text(str(prize["number"]), x, y + i * step, 60, step, "heading", size)
            yield text(f"{prize['pays']:,}", x + width, y + i * step, size * 4, step, "amount", size)

    def prize_page(self):
        yield text("PRIZES", W / 2, 90, 800, 100, "title", 80)
        ids = list(dict.fromkeys(p["symbol"] for p in self.prizes if p["win_type"] == "line"))
        great, small = ids[:4], ids[4:]
        for row, (some, y, h, size) in enumerate(((great, 345, 330, 180), (small, 725, 310, 126))):
            w = 1800 / len(some)
            left, right = 62 - w / 2, w * 0.03 - 26  # of the room between the card's frame and the numbers
            for i, id in enumerate(some):
                x = 60 + w * (i + 0.5)
                yield self.card(x, y, w - 24, h)
                yield self.symbol(id, x + (left + right) / 2, y, min(size, right - left))
                prizes = [p for p in self.prizes if p["symbol"] == id]
                yield from self.pays(prizes, x + w * 0.03, w * 0.205, y - 74, 74, 42 if row == 0 else 34)
        yield text(f"Prizes are multiplied by your bet per line, which is your bet divided by {len(self.lines)}.", W / 2, 960, 1700, 60)

    def line_page(self):
        yield text(f"{len(self.lines)} LINES", W / 2, 90, 800, 100, "title", 80)
        columns = 5 if len(self.lines) <= 25 else 6 if len(self.lines) <= 30 else 8
        across, down = 1800 / columns, min(178, 770 / -(-len(self.lines) // columns))
        cell = min(44, (down - 24) / max(self.reels) - 4, (across - 80) / len(self.reels) - 4)
        for i, line in enumerate(self.lines):
            x, y = 60 + across * (i % columns), 250 + down * (i // columns)
            yield text(str(i + 1), x + 36, y, 60, 60, "heading", 36)
            for reel, height in enumerate(self.reels):
                for row in range(height):
                    hit = line[reel]["offset"] - 1 == row
                    place = x + 72 + cell / 2 + reel * (cell + 4), y + (row - (height - 1) / 2) * (cell + 4)
                    yield box("Cell", *place, cell, cell, Image={"sprite": "fill-gold" if hit else "inset-small"})
        yield text(self.ways, W / 2, 1000, 1700, 60)


def draw(draft, file):
    """The game of the test build draws it: that one is there already."""
    offscreen = {**os.environ, "SDL_VIDEODRIVER": "offscreen", "SDL_AUDIODRIVER": "dummy"}
    command = [ROOT / "build/test/lumaveil", "--show", draft, "--alone", "--picture", file]
    subprocess.run(command, check=True, env=offscreen, cwd=ROOT)


def without_back(black, white, file):
    """What shows before black and before white alike is the page; where they differ, it is transparent."""
    alpha = "( -clone 0-1 -compose difference -composite -negate -colorspace Gray )"
    color = "( -clone 0 -clone 2 -compose DivideSrc -composite )"
    join = "-delete 0,1 +swap -alpha off -compose CopyOpacity -composite -quality 90"
    subprocess.run(["convert", black, white, "-alpha", "off", *f"{alpha} {color} {join}".split(), file], check=True)


def publish(pages):
    bundle, drafts = ROOT / "content" / pages.name.lower(), []
    try:
        for number, page in enumerate(pages.all(), 1):
            for back in ("black", "white"):
                color = {"sprite": "white", "color": "#000000" if back == "black" else "#ffffff"}
                objects = [{"name": "Back", "rect": {"anchor": "stretch"}, "Image": color}, *page]
                drafts.append(bundle / f"templates/PaytableDraft{number}{back}.json")
                drafts[-1].write_text(json.dumps({"rect": {"anchor": "stretch"}, "children": objects}))
        subprocess.run([ROOT / "tools/build", "Test", "lumaveil", "content"], check=True, cwd=ROOT)
        for number, pair in enumerate(zip(drafts[::2], drafts[1::2]), 1):
            file = bundle / f"pictures/{pages.name}/Paytable/{number}.webp"
            file.parent.mkdir(parents=True, exist_ok=True)
            with tempfile.TemporaryDirectory() as folder:
                black, white = (f"{folder}/{draft.stem}.png" for draft in pair)
                draw(pair[0].stem, black)
                draw(pair[1].stem, white)
                without_back(black, white, file)
    finally:
        for draft in drafts:
            draft.unlink()


def definition_of(name):
    return json.loads((ROOT / f"server/data/machines/{name}.json").read_text())
