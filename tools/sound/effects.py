#!/usr/bin/python3
"""Makes the game's short sounds into content/kit/sounds. Usage: effects.py [NAME...], see SOUNDS below."""
import sys

import numpy as np

import studio
from studio import DRUMS, RATE, Score, both, frequency, noise, put, room, seconds, silence, tone

WOOD = ((1, 1), (3.93, 0.35, 3), (9.2, 0.12, 6))
BELL = ((1, 1), (2.0, 0.5, 1.4), (3.01, 0.28, 2.2), (4.2, 0.16, 3), (5.4, 0.1, 4))
GLASS = ((1, 1), (2.76, 0.45, 1.8), (5.4, 0.25, 2.8), (8.9, 0.12, 4))
COIN = ((1, 1), (1.51, 0.8, 1.2), (2.13, 0.6, 1.5), (2.92, 0.45, 2), (3.84, 0.3, 2.6))


def hit(low, high, length, fall, seed=0):
    """The short noise of a touch."""
    return noise(length, low, high, seed) * np.exp(-seconds(length) / fall)


# --- touch --------------------------------------------------------------------------------------------------------


def click():
    sound = put(silence(0.16), tone((620, 940), 0.11, 0.026, WOOD), 0)
    sound = put(sound, tone(210, 0.1, 0.018), 0, 0.6)
    return put(sound, hit(2500, 9000, 0.03, 0.004), 0, 0.5)


def tap():
    sound = put(silence(0.1), tone((480, 640), 0.08, 0.018, WOOD), 0)
    return put(sound, hit(1800, 6000, 0.02, 0.003, 1), 0, 0.35)


def back():
    sound = put(silence(0.16), tone((760, 500), 0.12, 0.028, WOOD), 0)
    return put(sound, hit(1800, 7000, 0.03, 0.004, 2), 0, 0.4)


def switch(up):
    low, high = frequency("E5"), frequency("B5")
    sound = put(silence(0.25), tone(low if up else high, 0.1, 0.03, WOOD), 0)
    sound = put(sound, tone(high if up else low, 0.16, 0.045, WOOD), 0.07)
    return put(sound, hit(2500, 9000, 0.02, 0.003), 0, 0.4)


def error():
    sound = silence(0.5)
    for at, note in ((0, "E3"), (0.13, "Eb3")):
        body = tone(frequency(note), 0.28, 0.09, ((1, 1), (2, 0.6), (3, 0.45), (5, 0.2, 2)))
        sound = put(sound, body, at)
    return room(sound, 0.08, 0.4)


def whoosh(length=0.5, up=True, seed=3):
    t = seconds(length) / length
    total = np.zeros(len(t))
    for i, middle in enumerate(np.geomspace(300, 6500, 14)):
        place = i / 13 if up else 1 - i / 13
        total += (
            noise(length, middle * 0.75, middle * 1.4, seed + i)
            / (1 + i * 0.06)
            * np.exp(-(((t - 0.15 - place * 0.6) / 0.17) ** 2))
        )
    left = total * np.cos(t * np.pi / 2 * 0.7 + 0.25)
    right = total * np.sin(t * np.pi / 2 * 0.7 + 0.25)
    return np.stack([left, right], -1) * np.minimum(1, (1 - t) * 12)[:, None]


def popup(opening):
    notes = ["G4", "C5", "E5", "G5", "C6"]
    if not opening:
        notes = ["G5", "E5", "C5"]
    sound = silence(0.6)
    for i, note in enumerate(notes):
        sound = put(
            sound, both(tone(frequency(note), 0.5, 0.10 + 0.03 * i, BELL), (i - 2) * 0.2), i * 0.036, 0.5 + 0.1 * i
        )
    sound = put(sound, whoosh(0.32, opening), 0, 0.6 if opening else 0.45)
    return room(sound, 0.16, 0.8)


def swipe():
    return whoosh(0.26, True, 21)


# --- coins --------------------------------------------------------------------------------------------------------


def ring(seed, bright=1.0):
    """One coin on others: two touches a moment apart, each with its own metal."""
    random = np.random.default_rng(seed)
    sound = silence(0.42)
    for at, gain in ((0, 1), (float(random.uniform(0.028, 0.055)), 0.7)):
        base = float(random.uniform(2350, 3300)) * bright
        sound = put(
            sound,
            both(tone(base, 0.36, float(random.uniform(0.05, 0.10)), COIN, 0.0006), float(random.uniform(-0.3, 0.3))),
            at,
            gain,
        )
        sound = put(sound, hit(5000, 14000, 0.02, 0.003, seed), at, gain * 0.5)
    return sound


def coins(length=2.6, rate=26, seed=5):
    """A shower: one at once, then few, many, the last ones late."""
    random = np.random.default_rng(seed)
    sound = silence(length + 0.5)
    rings = [ring(100 + i, float(random.uniform(0.8, 1.25))) for i in range(12)]
    falling = []
    for _ in range(int(length * rate)):
        at = float(random.beta(1.6, 2.2)) * length
        falling.append((at, int(random.integers(12)), float(random.uniform(0.25, 1))))
    first = min(falling)[0]
    for at, one, gain in falling:
        sound = put(sound, rings[one], at - first, gain)
    return room(sound, 0.12, 0.8)


def coins_land():
    """As many as are counted into the balance, and no longer than that."""
    sound = coins(0.75, 34)[: int(1.1 * RATE)]
    return sound * np.minimum((1.1 - seconds(1.1)) / 0.35, 1)[:, None]


def coin_rain(length=2.0, rate=30):
    """The same without beginning or end, as a loop."""
    random = np.random.default_rng(8)
    size = int(length * RATE)
    sound = np.zeros((size, 2))
    for i in range(int(length * rate)):
        one = ring(200 + i % 14, float(random.uniform(0.8, 1.25))) * float(random.uniform(0.3, 1))
        at = (int((i + random.uniform(0, 1)) / rate * RATE) + np.arange(len(one))) % size
        np.add.at(sound, at, one)
    return sound


def collect():
    """Coins arrive at the balance."""
    sound = silence(0.7)
    for i, note in enumerate(("B5", "E6")):
        sound = put(
            sound,
            tone(frequency(note), 0.6, 0.06 + 0.14 * i, ((1, 1), (2, 0.35), (3, 0.25, 2), (4.2, 0.1, 3))),
            i * 0.075,
        )
    return room(put(sound, ring(4), 0.07, 0.35), 0.15, 0.7)


def count():
    """Ticks of a running number, as a loop: sixteen a second, rising and falling."""
    sound = np.zeros((RATE, 2))
    notes = ["C6", "E6", "G6", "E6", "C6", "E6", "A6", "E6", "D6", "F6", "A6", "F6", "D6", "G6", "B6", "G6"]
    for i, note in enumerate(notes):
        one = (
            both(tone(frequency(note), 0.12, 0.022, GLASS, 0.001), 0.25 * (-1) ** i)
            + both(hit(4000, 12000, 0.12, 0.003, i)) * 0.25
        )
        at = (int(i * RATE / 16) + np.arange(len(one))) % RATE
        np.add.at(sound, at, one)
    return sound


def count_end():
    sound = silence(1.2)
    for i, note in enumerate(("C6", "E6", "G6", "C7")):
        sound = put(sound, both(tone(frequency(note), 1, 0.22, BELL), (i - 1.5) * 0.3), 0.012 * i, 0.8)
    return room(put(sound, ring(9), 0, 0.5), 0.25, 1.2)


# --- reels --------------------------------------------------------------------------------------------------------


def spin():
    """The lever: a ratchet, then everything starts to turn."""
    sound = silence(0.7)
    for i in range(4):
        sound = put(sound, tone(260 + 50 * i, 0.05, 0.012, WOOD), i * 0.035, 0.7)
        sound = put(sound, hit(1500, 7000, 0.03, 0.004, i), i * 0.035, 0.5)
    return room(put(sound, whoosh(0.55, True, 9), 0.08, 0.9), 0.08, 0.5)


def reel_stop(number):
    """A heavy latch; from reel to reel a note higher."""
    note = frequency(("C4", "D4", "E4", "G4", "A4")[number - 1])
    sound = put(silence(0.4), tone((150, 62), 0.22, 0.07), 0, 1.2)
    sound = put(sound, hit(300, 3000, 0.06, 0.012, number), 0, 0.9)
    sound = put(sound, tone(note * 2, 0.3, 0.05, WOOD), 0.004, 0.45)
    return room(put(sound, tone(note, 0.3, 0.07, ((1, 1), (2, 0.3))), 0.004, 0.4), 0.07, 0.4)


def scatter(number):
    """A special symbol lands, each one higher than the last."""
    chords = (("C5", "E5", "G5"), ("D5", "F#5", "A5"), ("E5", "G#5", "B5"), ("F#5", "A#5", "C#6"), ("G5", "B5", "D6"))
    sound = put(silence(1.3), tone((170, 70), 0.25, 0.08), 0, 1)
    for i, note in enumerate(chords[number - 1]):
        sound = put(sound, both(tone(frequency(note) * 2, 1.2, 0.3, BELL), (i - 1) * 0.4), 0.03 * i, 0.55)
    return room(put(sound, hit(6000, 15000, 0.4, 0.09, 3), 0, 0.25), 0.3, 1.3)


def anticipation(length=3):
    """The last reel may bring it: a drum roll and strings that climb for so many seconds."""
    hits = round(16 * length)
    score = Score(360 / length, 4)
    score.instrument(DRUMS, 0, -25, 0, 0.15)
    score.instrument(0, 44, -20, -0.2, 0.3, 150)
    score.instrument(1, 47, -22, 0.1, 0.25)
    score.instrument(2, 9, -26, 0.3, 0.3, 300)
    for i in range(hits):
        beat, grown = i * 6 / hits, i * (48 / hits)
        score.note(DRUMS, beat, 38, 0.1, 30 + grown * 1.7)
        if i % 2 == 0:
            score.note(1, beat, "C3", 0.2, 45 + grown * 1.4)
    for i, chord in enumerate(
        ("C4 Eb4 Gb4 A4", "D4 F4 Ab4 B4", "Eb4 Gb4 A4 C5", "F4 Ab4 B4 D5", "Gb4 A4 C5 Eb5", "Ab4 B4 D5 F5")
    ):
        score.chord(0, i, chord, 1.02, 70 + i * 9)
        for k, key in enumerate(chord.split()):
            score.note(2, i + k / 4, studio.pitch(key) + 12, 0.3, 60 + i * 7)
    sound = score.sound(0.8)
    t = seconds(length)
    rise = np.sin(2 * np.pi * np.cumsum(220 * 2 ** (t / length * 2)) / RATE) * (t / length) ** 2 * 0.02
    return put(sound, both(rise), 0)[: int((length + 0.3) * RATE)]


def short_anticipation():
    """For one reel."""
    return anticipation(1.2)


# --- won ----------------------------------------------------------------------------------------------------------


def orchestra(tempo, seed=1):
    score = Score(tempo, seed)
    score.instrument(DRUMS, 0, -23, 0, 0.2)
    score.instrument(0, 61, -19, -0.2, 0.25, 120)  # brass
    score.instrument(1, 48, -22, 0.25, 0.3, 120)  # strings
    score.instrument(2, 9, -21, 0.4, 0.35, 300)  # glockenspiel
    score.instrument(3, 46, -22, -0.45, 0.35, 150)  # harp
    score.instrument(4, 47, -22, 0, 0.2)  # timpani
    score.instrument(5, 56, -19, 0.1, 0.25, 150)  # trumpet
    return score


def arpeggio(score, channel, beat, keys, step, loud=80, length=0.8):
    for i, key in enumerate(keys.split()):
        score.note(channel, beat + i * step, key, length, loud + i)


def win_small():
    score = orchestra(120)
    arpeggio(score, 3, 0, "C5 E5 G5 C6", 0.14)
    arpeggio(score, 2, 0.28, "G5 C6 E6", 0.14, 84)
    return score.sound(1.1)


def win_medium(held=0):
    """Its last chord is held for so many beats more."""
    score = orchestra(132)
    score.line(5, 0, f"G4 .33 C5 .33 E5 .34 G5 {1.4 + held}", 92)
    score.line(2, 0, f"G5 .33 C6 .33 E6 .34 G6 {1.2 + held}", 80)
    for at, chord, length in (
        (0, "C4 E4", 0.3),
        (0.33, "E4 G4", 0.3),
        (0.67, "G4 C5", 0.3),
        (1, "C4 E4 G4 C5", 1.4 + held),
    ):
        score.chord(0, at, chord, length, 86)
    score.chord(1, 1, "C4 G4 E5 C6", 1.6 + held, 84)
    score.note(4, 1, "C3", 1, 100)
    score.note(DRUMS, 1, 49, 2, 88)
    return score.sound(1.4)


def of_a_kind():
    """Five strokes climb while the number lands, and brass and bells greet the words."""
    score = orchestra(150)
    arpeggio(score, 5, 0.15, "C5 D5 E5 G5", 0.25, 90, 0.22)
    arpeggio(score, 2, 0.15, "C6 D6 E6 G6", 0.25, 80, 0.4)
    score.note(5, 1.15, "C6", 2.4, 102)
    score.chord(0, 1.15, "E4 G4 C5 E5", 2.4, 98)
    score.chord(1, 1.15, "C4 G4 C5 E5", 2.8, 88)
    arpeggio(score, 3, 1.15, "C4 E4 G4 C5 E5 G5 C6 E6", 0.07, 84)
    arpeggio(score, 2, 2.6, "G6 C7 E7", 0.18, 80)
    for at in (0.55, 1.15):
        score.note(4, at, "C3", 1, 106)
    score.note(DRUMS, 1.15, 49, 2, 98)
    return score.sound(1.3)


def win_big():
    score = orchestra(138)
    score.line(5, 0, "G4 .33 G4 .33 G4 .34 C5 1 G4 .5 C5 .5 E5 1 G5 .5 F5 .25 E5 .25 G5 .5 C6 5.4", 100)
    score.line(2, 1, "C6 1 G5 .5 C6 .5 E6 1 G6 .5 F6 .25 E6 .25 G6 .5 C7 4.9", 82)
    for at, chord, length in (
        (0, "E4 G4", 0.9),
        (1, "C4 E4 G4", 0.9),
        (2, "C4 E4 G4", 0.9),
        (3, "E4 G4 C5", 0.9),
        (4, "F4 A4 C5", 0.9),
        (4.5, "D4 G4 B4", 0.5),
        (5.5, "C4 E4 G4 C5", 5.5),
    ):
        score.chord(0, at, chord, length, 94)
        score.chord(1, at, chord, length + 0.1, 90)
    score.chord(1, 5.5, "C5 E5 G5 C6", 5.5, 94)
    arpeggio(score, 3, 4.9, "C4 E4 G4 C5 E5 G5 C6 E6 G6 C7", 0.06, 86)
    for i in range(10):
        score.note(4, 4.5 + i / 10, "G2", 0.1, 60 + i * 6)
        score.note(DRUMS, 4.5 + i / 10, 38, 0.1, 50 + i * 6)
    for at in (1, 5.5):
        score.note(4, at, "C3", 1, 110)
        score.note(DRUMS, at, 49, 2, 104)
        score.note(DRUMS, at, 36, 0.5, 110)
    return score.sound(1.8)


def fanfare():
    """A feature begins."""
    score = orchestra(126)
    score.line(5, 0, "D5 .25 D5 .25 D5 .5 G5 .75 A5 .25 B5 .5 A5 .25 B5 .25 D6 2", 98)
    for at, chord, length in (
        (0, "D4 G4 B4", 0.9),
        (1, "G4 B4 D5", 0.7),
        (1.75, "F#4 A4 D5", 0.2),
        (2, "G4 B4 D5", 0.4),
        (2.5, "E4 A4 C5", 0.4),
        (3, "D4 G4 B4 D5", 2.2),
    ):
        score.chord(0, at, chord, length, 92)
        score.chord(1, at, chord, length, 88)
    arpeggio(score, 2, 3, "D6 G6 B6 D7", 0.12, 80)
    arpeggio(score, 3, 2.6, "G3 B3 D4 G4 B4 D5 G5 B5 D6 G6", 0.05, 84)
    for at in (1, 3):
        score.note(4, at, "G2", 1, 106)
        score.note(DRUMS, at, 49, 2, 98)
    return score.sound(1.7)


def jackpot():
    """Bells that will not stop, over the greatest chord there is."""
    score = orchestra(144)
    for bar, (chord, low) in enumerate(
        (("C4 E4 G4 C5", "C3"), ("Ab3 C4 Eb4 Ab4", "Ab2"), ("Bb3 D4 F4 Bb4", "Bb2"), ("C4 E4 G4 C5 E5", "C3"))
    ):
        length = 2 if bar < 3 else 4
        score.chord(0, bar * 2, chord, length, 104)
        score.chord(1, bar * 2, [studio.pitch(key) + 12 for key in chord.split()], length, 100)
        score.note(4, bar * 2, low, 1.5, 112)
        score.note(DRUMS, bar * 2, 49, 2, 104)
        top = [studio.pitch(key) + 24 for key in chord.split()[1:4]]
        for i in range(length * 8):
            score.note(2, bar * 2 + i / 8, top[i % 3], 0.2, 78)
    score.line(5, 0, "G5 1.5 G5 .5 Ab5 1.5 C6 .5 D6 1.5 Bb5 .5 C6 3.5", 104)
    return put(score.sound(2.2), coins(3.6, 22, 31), 1.5, 0.05)


def level_up():
    score = orchestra(150)
    for i, (chord, run) in enumerate(
        (("C4 E4 G4", "C5 E5 G5 C6"), ("D4 F#4 A4", "D5 F#5 A5 D6"), ("E4 G#4 B4 E5", "E5 G#5 B5 E6 G#6 B6"))
    ):
        score.chord(0, i, chord, 0.9 if i < 2 else 2.4, 86)
        score.chord(1, i, chord, 1 if i < 2 else 2.6, 84)
        arpeggio(score, 2, i, run, 0.16, 78)
        arpeggio(score, 3, i, run, 0.16, 74)
        score.note(4, i, chord.split()[0][:-1] + "3", 0.8, 92)
    score.note(DRUMS, 2, 49, 2, 92)
    return score.sound(1.6)


def unlock():
    sound = silence(1.4)
    sound = put(sound, tone(330, 0.06, 0.014, WOOD), 0, 0.9)
    sound = put(sound, hit(1500, 8000, 0.04, 0.006), 0, 0.7)
    sound = put(sound, tone(520, 0.08, 0.02, WOOD), 0.11, 1)
    sound = put(sound, hit(2500, 11000, 0.05, 0.008, 2), 0.11, 0.8)
    for i, note in enumerate(("E5", "A5", "C#6", "E6", "A6")):
        sound = put(sound, both(tone(frequency(note), 1, 0.2, BELL), (i - 2) * 0.3), 0.2 + i * 0.055, 0.5)
    return room(sound, 0.25, 1.2)


def notify():
    sound = silence(0.9)
    for i, note in enumerate(("A5", "D6", "F#6")):
        sound = put(sound, tone(frequency(note), 0.7, 0.12 + 0.04 * i, GLASS), i * 0.07, 0.8)
    return room(sound, 0.2, 0.9)


def sparkle():
    random = np.random.default_rng(12)
    sound = silence(1.1)
    for i in range(14):
        note = frequency(("C7", "D7", "E7", "G7", "A7")[int(random.integers(5))])
        sound = put(
            sound,
            both(tone(note, 0.3, 0.05, GLASS), float(random.uniform(-0.8, 0.8))),
            i * 0.055,
            float(random.uniform(0.3, 0.8)),
        )
    return room(sound, 0.35, 1.2)


def wheel():
    """A wheel's pin passes its pointer."""
    return put(put(silence(0.1), tone((900, 700), 0.06, 0.012, WOOD), 0), hit(2000, 9000, 0.03, 0.004), 0, 0.7)


def boom():
    """Something heavy lands."""
    sound = put(silence(1), tone((120, 38), 0.7, 0.2), 0, 1.4)
    sound = put(sound, hit(60, 900, 0.5, 0.09, 6), 0, 0.9)
    return room(put(sound, hit(1000, 7000, 0.2, 0.02, 7), 0, 0.35), 0.2, 1.1)


# name: sound, loudness in LUFS, whether it is a loop, whether one channel is enough
SOUNDS = {
    "click": (click, -27, 0, 0),
    "tap": (tap, -31, 0, 0),
    "back": (back, -28, 0, 0),
    "error": (error, -23, 0, 0),
    "switch-on": (lambda: switch(True), -27, 0, 0),
    "switch-off": (lambda: switch(False), -27, 0, 0),
    "popup-open": (lambda: popup(True), -21, 0, 0),
    "popup-close": (lambda: popup(False), -24, 0, 0),
    "whoosh": (whoosh, -23, 0, 0),
    "swipe": (swipe, -27, 0, 0),
    "coins": (coins, -19, 0, 0),
    "coins-land": (coins_land, -19, 0, 0),
    "coin-rain": (coin_rain, -20, 1, 0),
    "collect": (collect, -21, 0, 0),
    "count": (count, -23, 1, 0),
    "count-end": (count_end, -18, 0, 0),
    "spin": (spin, -21, 0, 0),
    "reel-stop-5": (lambda: reel_stop(5), -21, 0, 1),
    "scatter-5": (lambda: scatter(5), -17, 0, 0),
    "anticipation": (anticipation, -16, 0, 0),
    "of-a-kind": (of_a_kind, -15, 0, 0),
    "win-small": (win_small, -18, 0, 0),
    # Celebrations last as long as these, and a machine's own music waits for them: they sound until their end.
    "win-medium": (lambda: studio.trimmed(win_medium(3.1), 0.05), -15.5, 0, 0),
    "win-big": (lambda: studio.trimmed(win_big(), 0.05), -13.5, 0, 0),
    "fanfare": (fanfare, -14, 0, 0),
    "jackpot": (jackpot, -13, 0, 0),
    "level-up": (level_up, -15, 0, 0),
    "unlock": (unlock, -19, 0, 0),
    "notify": (notify, -21, 0, 0),
    "sparkle": (sparkle, -23, 0, 0),
    "wheel": (wheel, -26, 0, 0),
    "boom": (boom, -17, 0, 0),
}

if __name__ == "__main__":
    for name in sys.argv[1:] or SOUNDS:
        make, level, loop, mono = SOUNDS[name]
        studio.save(name, make(), level, loop=bool(loop), mono=bool(mono))
