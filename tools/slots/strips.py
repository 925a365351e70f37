#!/usr/bin/env python3
"""Tunes the reel strips of a slot machine's definition until it pays back what it should.

    tools/slots/strips.py server/data/machines/MoonVault.json [PAYBACK]

PAYBACK is of 100 coins: 95 unless told. The server's own rules measure it, as ./bench Payback does: single symbols that do
nothing but pay give way to others on their reel, and what brings the machine nearer stays. Stacks, and all symbols with
another meaning, keep their places: so features come as often as before.
"""
import json
import os
import pathlib
import random
import subprocess
import sys
import tempfile

CLOSE = 0.25  # of 100 coins; a million rounds tell no more
ROUNDS, TRIALS = 15, 6
PROJECT = pathlib.Path(__file__).resolve().parents[2]


def measure(definitions):
    """What each pays back, and how many spins one of them wins after."""
    with tempfile.TemporaryDirectory() as folder:
        for number, definition in enumerate(definitions):
            pathlib.Path(folder, f"{number}.json").write_text(definition)
        environment = os.environ | {"MACHINES": folder}
        bench = subprocess.run([PROJECT / "bench", "Payback"], env=environment, stdout=subprocess.PIPE, check=True)
    figures = {run["name"].split("/")[1]: run for run in json.loads(bench.stdout)["benchmarks"]}
    return [(figures[str(i)]["of_100_coins"], figures[str(i)]["spins_a_win"]) for i in range(len(definitions))]


def only_paying(game):
    """The symbols that do nothing but pay."""
    lines, others = set(), set()
    for prize in game["paytable"]["prize_list"]:
        (lines if prize["win_type"] in ("line", "ways") else others).add(prize["symbol"])
    return sorted(lines - others)


def changed(strips, symbols, count, dice):
    """The same with up to so many single symbols replaced. No reel loses one, or gets a new one."""
    strips = list(strips)
    for _ in range(20 * count):
        strip = dice.randrange(len(strips))
        text = strips[strip]
        place = dice.randrange(len(text))
        old, new, around = text[place], dice.choice(symbols), text[place - 1] + text[(place + 1) % len(text)]
        if old in symbols and old not in around and text.count(old) > 1 and new in text and new not in old + around:
            strips[strip] = text[:place] + new + text[place + 1 :]
            count -= 1
        if count == 0:
            break
    return strips


def with_strips(definition, given, strips):
    """The definition's text with other strips, and all else as it was."""
    at = 0
    for old, new in zip(given, strips):
        at = definition.index(f'"{old}"', at) + 1
        definition = definition[:at] + new + definition[at + len(old) :]
    return definition


def tell(payback, spins):
    print(f"It pays back {payback:.2f} of 100 coins, and wins one spin in {spins:.1f}.", flush=True)


def main():
    if len(sys.argv) < 2 or not pathlib.Path(sys.argv[1]).is_file():
        sys.exit(__doc__)
    path, target = pathlib.Path(sys.argv[1]), float(sys.argv[2]) if len(sys.argv) > 2 else 95
    definition = path.read_text()
    modes = [mode["game_definition"] for mode in json.loads(definition)["game_modes"].values()]
    strips = given = [strip for game in modes for strip in game.get("math_reelstrips", [])]
    symbols, dice = only_paying(modes[0]), random.Random(1)

    payback, spins = measure([definition])[0]
    tell(payback, spins)
    for _ in range(ROUNDS):
        gap = abs(payback - target)
        if gap <= CLOSE:
            path.write_text(with_strips(definition, given, strips))
            return
        trials = [changed(strips, symbols, 1 + int(4 * gap), dice) for _ in range(TRIALS)]
        results = measure([with_strips(definition, given, trial) for trial in trials])
        nearest = min(range(TRIALS), key=lambda i: abs(results[i][0] - target))
        if abs(results[nearest][0] - target) < gap:
            strips, (payback, spins) = trials[nearest], results[nearest]
            tell(payback, spins)
    sys.exit("These strips are too far from that: change their symbols or the prizes first.")


if __name__ == "__main__":
    main()
