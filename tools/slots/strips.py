#!/usr/bin/env python3
"""Tunes the reel strips of a slot machine's definition until it pays back what it should.

    tools/slots/strips.py server/data/machines/MoonVault.json [PAYBACK]

What a line pays on average follows exactly from how often each symbol stands on each reel, because a cell shows every
place of its strip equally often; so do scatters that keep their distance. Starting from the strips that are there, it
changes one symbol after the other towards the payback, shuffles the reels again, and counts how often a spin wins.
"""
import itertools
import json
import random
import sys

HEIGHT = 3
WINS = (0.27, 0.31)  # the share of spins that should pay something


class Machine:
    def __init__(self, definition):
        main = definition["game_modes"]["main"]["game_definition"]
        symbols, prizes = main["paytable"]["symbol_list"], main["paytable"]["prize_list"]
        self.wild = next(s for s in symbols if symbols[s].get("substitutes_for"))
        self.scatter = next(p["symbol"] for p in prizes if p["win_type"] == "scatter")
        self.pays = {(p["symbol"], p["number"]): p["pays"] for p in prizes}
        self.rounds = {p["number"]: p["bonus_prize"]["rounds"] for p in prizes if "bonus_prize" in p}
        self.paying = [s for s in symbols if s not in (self.wild, self.scatter)]
        self.lines = [[node["offset"] - 1 for node in line] for line in main["paylines"]]

    def lines_pay(self, reels):
        """Of all lines together, for each coin bet."""
        total = 0
        for symbol in self.paying:
            shown = [(reel.count(symbol) + reel.count(self.wild)) / len(reel) for reel in reels]
            run = 1
            for count in range(1, len(reels) + 1):
                run *= shown[count - 1]
                ends = 1 - shown[count] if count < len(reels) else 1
                total += run * ends * self.pays.get((symbol, count), 0)
        return total

    def scatters(self, reels):
        """How likely each number of scatters is."""
        chances = [1.0]
        for reel in reels:
            hit = reel.count(self.scatter) * HEIGHT / len(reel)
            chances = [a * (1 - hit) + b * hit for a, b in zip(chances + [0], [0] + chances)]
        return chances

    def payback(self, modes):
        main, free = (
            (
                self.lines_pay(reels) + sum(p * self.pays.get((self.scatter, n), 0) for n, p in enumerate(chances)),
                sum(p * self.rounds.get(n, 0) for n, p in enumerate(chances)),
            )
            for reels, chances in ((reels, self.scatters(reels)) for reels in modes)
        )
        return main[0] + main[1] * free[0] / (1 - free[1])

    def wins(self, reels, spins=20000):
        """The share of spins that pay."""
        dice, won = random.Random(1), 0
        for _ in range(spins):
            window = []
            for reel in reels:
                stop = dice.randrange(len(reel))
                window.append((reel + reel[:HEIGHT])[stop : stop + HEIGHT])
            won += sum(self.scatter in part for part in window) >= min(self.rounds) or any(
                len({window[reel][line[reel]] for reel in range(3)} - {self.wild}) == 1
                and window[0][line[0]] != self.scatter
                for line in self.lines
            )
        return won / spins

    def shuffled(self, reel, dice):
        """Wilds and the best symbols in stacks, scatters apart, nothing else twice in a row."""
        stacks = {self.wild: 3, self.paying[0]: 2, self.paying[1]: 2}
        parts = []
        for symbol in sorted(set(reel)):
            left = reel.count(symbol)
            while left > 0:
                parts.append(symbol * min(left, stacks.get(symbol, 1)))
                left -= stacks.get(symbol, 1)
        while True:
            dice.shuffle(parts)
            strip = "".join(parts)
            around = strip + strip[: HEIGHT + 1]
            apart = all(
                around[i + 1 : i + HEIGHT + 1].count(self.scatter) == 0
                for i in range(len(strip))
                if around[i] == self.scatter
            )
            mixed = all(a[0] != b[0] for a, b in zip(parts, parts[1:] + parts[:1]))
            if apart and mixed:
                return strip


def tune(machine, modes, target, dice):
    """Swaps single symbols on the reels for others as long as that brings the payback nearer."""

    def miss():
        return abs(machine.payback(modes) - target)

    for _ in range(400):
        if miss() < 0.001:
            break
        reels = dice.choice(modes)
        reel = dice.randrange(len(reels))
        old, before = reels[reel], miss()
        place = dice.choice([i for i, symbol in enumerate(old) if symbol in machine.paying])
        reels[reel] = old[:place] + dice.choice(machine.paying) + old[place + 1 :]
        lost = set(old) - set(reels[reel])
        if lost or miss() >= before:
            reels[reel] = old


def main():
    path, target = sys.argv[1], float(sys.argv[2]) if len(sys.argv) > 2 else 0.95
    text = open(path).read()
    definition = json.loads(text)
    machine = Machine(definition)
    games = [mode["game_definition"] for mode in definition["game_modes"].values()]
    given = [game["math_reelstrips"] for game in games]
    for seed in itertools.count(1):
        dice = random.Random(seed)
        modes = [list(reels) for reels in given]
        tune(machine, modes, target, dice)
        modes = [[machine.shuffled(reel, dice) for reel in reels] for reels in modes]
        wins = machine.wins(modes[0])
        print(f"{seed}: pays back {machine.payback(modes):.4f}, wins {wins:.3f} of all spins")
        if abs(machine.payback(modes) - target) < 0.002 and WINS[0] <= wins <= WINS[1]:
            break
        if seed == 30:
            sys.exit("These strips are too far from that: change their symbols or the prizes first.")
    for old, new in zip(given, modes):
        for before, after in zip(old, new):
            text = text.replace(f'"{before}"', f'"{after}"', 1)
    open(path, "w").write(text)


if __name__ == "__main__":
    main()
