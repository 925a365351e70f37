#!/usr/bin/python3
"""Paints the dice table's name, and its tiles in the lobby."""
import shutil

from scene import Scene, metal, put, symbol, wide

PAGE = metal.CONTENT.parent / "server/data/web/tables"


def tile(key, title, letters, sky, hero):
    scene = Scene((260, 260), sky)
    scene.glow(0, 0.36, 0.3, "#ffffff", 0.45)
    scene.specks(40, "#ffffff", (0.5, 1.4))
    picture = scene.picture()
    put(picture, wide(symbol(hero), 104), -66, 50, 16)
    put(picture, wide(symbol("dice"), 140), 26, 46, -8)
    put(picture, wide(metal.lettering(title, letters, 430, "#2affc8", "#04302a"), 220), 0, -58)
    metal.save(picture, f"providers/pictures/{key}")


if __name__ == "__main__":
    tile("oddsworksicons/oddsworks_starfalldice", "STARFALL|DICE", metal.GOLD, ["#04483e", "#14a884", "#04302a"], "clover")
    tile("netenticons/netent_starfallnights", "STARFALL|NIGHTS", metal.ICE, ["#12043a", "#4a14a0", "#140836"], "moon")
    metal.lettering("STARFALL|DICE", metal.GOLD, 430, "#2affc8", "#04302a").save(PAGE / "name.webp", quality=90)
    shutil.copy(metal.CONTENT / "kit/pictures/coins/3.webp", PAGE / "coins.webp")
    for font in ("display.ttf", "display-LICENSE.txt"):
        shutil.copy(metal.CONTENT / "kit/fonts" / font, PAGE)
