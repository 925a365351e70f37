#!/usr/bin/python3
"""Makes content/kit/fonts from the npm packages @fontsource/titan-one and @fontsource/nunito (both OFL).

Usage: fonts.py FOLDER, where FOLDER holds the two unpacked packages, named titan-one and nunito.
Needs python3-fonttools. The packages come cut into scripts: this joins them again. The results carry names of
their own, as the licence asks of changed versions, and the display font gets digits of one width, so that rolling
numbers stand still.
"""
import sys
import tempfile
from pathlib import Path

from fontTools.merge import Merger
from fontTools.pens.transformPen import TransformPen
from fontTools.pens.ttGlyphPen import TTGlyphPen
from fontTools.ttLib import TTFont

OUT = Path(__file__).resolve().parents[2] / "content/kit/fonts"
DIGIT_WIDTH = 620


def join(folder, name, weight, scripts):
    with tempfile.TemporaryDirectory() as parts:
        files = []
        for script in scripts:
            font = TTFont(folder / name / "files" / f"{name}-{script}-{weight}-normal.woff")
            font.flavor = None
            files.append(f"{parts}/{script}.ttf")
            font.save(files[-1])
        return Merger().merge(files)


def even_digits(font):
    glyphs, widths = font.getGlyphSet(), font["hmtx"]
    digits = {font.getBestCmap()[ord(c)] for c in "0123456789"}
    drawn = {}
    for digit in digits:
        width, _ = widths[digit]
        squeeze = min(1, DIGIT_WIDTH / width)
        pen = TTGlyphPen(glyphs)
        glyphs[digit].draw(TransformPen(pen, (squeeze, 0, 0, 1, (DIGIT_WIDTH - width * squeeze) / 2, 0)))
        drawn[digit] = pen.glyph()
    for digit, glyph in drawn.items():
        font["glyf"][digit] = glyph
        glyph.recalcBounds(font["glyf"])
        widths[digit] = (DIGIT_WIDTH, glyph.xMin)
    drop_kerning(font, digits)


def drop_kerning(font, digits):
    for lookup in font["GPOS"].table.LookupList.Lookup:
        for table in lookup.SubTable:
            table = getattr(table, "ExtSubTable", table)
            if table.LookupType != 2:
                continue
            if table.Format == 1:
                for first, pairs in zip(table.Coverage.glyphs, table.PairSet):
                    pairs.PairValueRecord = [
                        pair for pair in pairs.PairValueRecord if not {first, pair.SecondGlyph} & digits
                    ]
                    pairs.PairValueCount = len(pairs.PairValueRecord)
            else:
                for digit in digits:
                    table.ClassDef1.classDefs.pop(digit, None)
                    table.ClassDef2.classDefs.pop(digit, None)
                table.Coverage.glyphs = [glyph for glyph in table.Coverage.glyphs if glyph not in digits]


def save(font, family, file):
    for record in font["name"].names:
        if record.nameID in (1, 4, 16):
            record.string = family
        elif record.nameID in (2, 17):
            record.string = "Regular"
        elif record.nameID in (3, 6):
            record.string = family.replace(" ", "")
    font["OS/2"].usWeightClass = 400
    font["OS/2"].fsSelection = 0x40
    font["head"].macStyle = 0
    font.save(OUT / file)


packages = Path(sys.argv[1])
display = join(packages, "titan-one", 400, ["latin", "latin-ext"])
even_digits(display)
save(display, "Lumaveil Display", "display.ttf")
save(
    join(packages, "nunito", 800, ["latin", "latin-ext", "cyrillic", "cyrillic-ext", "vietnamese"]),
    "Lumaveil Text",
    "text.ttf",
)
