"""What the game's sounds are made with: notes played by fluidsynth, tones and noise, a room, mastering.

Needs python3-numpy, fluidsynth, fluid-soundfont-gm and oggenc (vorbis-tools). A sound is an array of frames x 2.
"""
import struct
import subprocess
import tempfile
from pathlib import Path

import numpy as np

RATE = 44100
SOUNDS = Path(__file__).resolve().parents[2] / "content/kit/sounds"
FONT = "/usr/share/sounds/sf2/FluidR3_GM.sf2"
DRUMS = 9
STEPS = {"C": 0, "D": 2, "E": 4, "F": 5, "G": 7, "A": 9, "B": 11}


def pitch(name):
    """MIDI number of a note such as "F#4" or "Bb3"."""
    step = STEPS[name[0]] + name.count("#") - name[1:].count("b")
    return 12 * (int(name[-1]) + 1) + step


def frequency(name):
    return 440 * 2 ** ((pitch(name) - 69) / 12)


# --- notes --------------------------------------------------------------------------------------------------------


class Score:
    """Notes for General MIDI instruments, each set to its own loudness in the mix; times in beats."""

    def __init__(self, tempo, seed=1):
        self.tempo = tempo
        self.instruments = {}  # channel: program, LUFS, pan, share of the room, lowest hertz
        self.events = {}  # channel: beat, order, bytes
        self.random = np.random.default_rng(seed)

    def instrument(self, channel, program, level, pan=0, wet=0.2, low=30):
        self.instruments[channel] = (program, level, pan, wet, low)
        self.events[channel] = []

    def note(self, channel, beat, key, length, loud=90):
        """Loudness and time waver a little, as hands do."""
        key = pitch(key) if isinstance(key, str) else key
        loud = int(np.clip(loud + self.random.normal(0, 3), 1, 127))
        beat = max(0, beat + (self.random.normal(0, 0.004) if beat % 4 else 0))
        self.events[channel] += [
            (beat, 2, bytes((0x90 | channel, key, loud))),
            (beat + length * 0.97, 1, bytes((0x80 | channel, key, 0))),
        ]

    def chord(self, channel, beat, keys, length, loud=80, strum=0):
        for i, key in enumerate(keys.split() if isinstance(keys, str) else keys):
            self.note(channel, beat + i * strum, key, length - i * strum, loud)

    def line(self, channel, beat, text, loud=90, up=0):
        """A melody such as "C5 1 E5 .5 - .5": notes and their lengths, "-" for a rest."""
        parts = text.replace("|", " ").split()
        for name, length in zip(parts[::2], parts[1::2]):
            if name != "-":
                self.note(channel, beat, pitch(name) + up, float(length), loud)
            beat += float(length)
        return beat

    def drums(self, beat, pattern, length=4):
        """Rows of a grid: {key: "x..x"}, a capital letter is loud, 'o' soft."""
        for key, row in pattern.items():
            row = row.replace(" ", "")
            for i, hit in enumerate(row):
                if hit != ".":
                    self.note(DRUMS, beat + i * length / len(row), key, 0.1, {"X": 112, "x": 88, "o": 55}[hit])

    def _play(self, channel, passes=1, beats=0, tail=3.0):
        """One instrument's frames; several passes follow each other every `beats` beats."""
        ticks = 480
        events = sorted(
            (round((beat + number * beats) * ticks), order, message)
            for beat, order, message in self.events[channel]
            for number in range(passes)
        )
        track = b"\x00\xff\x51\x03" + int(60e6 / self.tempo).to_bytes(3, "big")
        track += bytes((0, 0xC0 | channel, self.instruments[channel][0], 0, 0xB0 | channel, 7, 100))
        now = 0
        for tick, _, message in events:
            track += _length(tick - now) + message
            now = tick
        end = max(now, round(passes * beats * ticks)) - now + round(tail * self.tempo / 60 * ticks)
        track += _length(end) + bytes((0xB0 | channel, 1, 0)) + b"\x00\xff\x2f\x00"
        with tempfile.TemporaryDirectory() as folder:
            midi, wave = f"{folder}/a.mid", f"{folder}/a.raw"
            Path(midi).write_bytes(
                b"MThd" + struct.pack(">IHHH", 6, 0, 1, ticks) + b"MTrk" + struct.pack(">I", len(track)) + track
            )
            subprocess.run(
                [
                    "fluidsynth",
                    "-niq",
                    "-R",
                    "0",
                    "-C",
                    "0",
                    "-g",
                    ".5",
                    "-r",
                    str(RATE),
                    "-O",
                    "float",
                    "-T",
                    "raw",
                    "-o",
                    "synth.polyphony=512",
                    "-F",
                    wave,
                    FONT,
                    midi,
                ],
                check=True,
                stdout=subprocess.DEVNULL,
            )
            return np.fromfile(wave, "<f4").reshape(-1, 2).astype(float)

    def _mix(self, sounds, hall, loop):
        longest = max(map(len, sounds.values()))
        size = longest if loop else quick(longest + int(hall * RATE))
        hertz = np.fft.rfftfreq(size, 1 / RATE)
        echo = np.fft.rfft(echoes(hall, size), size, axis=0)
        total = 0
        for channel, sound in sounds.items():
            _, level, pan, wet, low = self.instruments[channel]
            angle = (pan + 1) * np.pi / 4
            gain = 10 ** ((level - loudness(sound)) / 20) * np.array([np.cos(angle), np.sin(angle)]) * 2**0.5
            clear = 1 / np.sqrt(1 + (low / np.maximum(hertz, 1)) ** 6)
            total = total + np.fft.rfft(sound * gain, size, axis=0) * clear[:, None] * (1 + wet * echo)
        return np.fft.irfft(total, size, axis=0)

    def sound(self, hall=1.4):
        """Once, with its echo."""
        return self._mix(
            {channel: self._play(channel) for channel in self.instruments if self.events[channel]}, hall, False
        )

    def loop(self, beats, hall=1.4):
        """One pass that joins its own beginning: what still sounds at its end is heard at its start."""
        length = quick(beats * 60 / self.tempo * RATE)
        self.tempo = beats * 60 * RATE / length
        start = length - round(0.012 * RATE)  # just before the first beat
        fade = round(0.03 * RATE)
        up = np.linspace(0, 1, fade)[:, None]
        sounds = {}
        for channel in filter(self.events.get, self.instruments):
            played = self._play(channel, 3, beats, 1)
            body = played[start + length : start + 2 * length].copy()
            body[-fade:] = body[-fade:] * (1 - up) + played[start + length - fade : start + length] * up
            sounds[channel] = body
        return self._mix(sounds, hall, True)


def _length(value):
    out = [value & 127]
    while value > 127:
        value >>= 7
        out.append(value & 127 | 128)
    return bytes(reversed(out))


# --- tones and noise ----------------------------------------------------------------------------------------------


def silence(seconds):
    return np.zeros((int(seconds * RATE), 2))


def seconds(length):
    return np.arange(int(length * RATE)) / RATE


def both(mono, pan=0):
    """A mono sound at its place between left (-1) and right (1)."""
    angle = (pan + 1) * np.pi / 4
    return np.stack([mono * np.cos(angle), mono * np.sin(angle)], -1) * 1.2


def tone(hertz, length, fall, partials=((1, 1),), attack=0.002):
    """Decaying partials: (multiple, strength) or (multiple, strength, faster fall). A pair of hertz glides."""
    t = seconds(length)
    if isinstance(hertz, tuple):
        phase = np.cumsum(hertz[0] * (hertz[1] / hertz[0]) ** np.minimum(t / length * 1.6, 1)) / RATE
    else:
        phase = hertz * t
    sound = sum(
        part[1] * np.sin(2 * np.pi * phase * part[0]) * np.exp(-t / fall * (part[2] if len(part) > 2 else 1))
        for part in partials
    )
    return sound * np.minimum(t / attack, 1) * np.minimum((length - t) / 0.005, 1)


def noise(length, low, high, seed=0):
    """Noise between two frequencies."""
    random = np.random.default_rng(seed)
    return band(random.normal(0, 1, int(length * RATE)), low, high)


def band(sound, low, high):
    spectrum = np.fft.rfft(sound, axis=0)
    hertz = np.fft.rfftfreq(len(sound), 1 / RATE)
    shape = 1 / np.sqrt(1 + (low / np.maximum(hertz, 1)) ** 6) / np.sqrt(1 + (hertz / high) ** 6)
    return np.fft.irfft(spectrum * (shape if sound.ndim == 1 else shape[:, None]), len(sound), axis=0)


def put(ground, sound, at, gain=1.0):
    """Mixes a sound into another, which grows if needed; returns it."""
    start = int(at * RATE)
    if sound.ndim == 1:
        sound = both(sound)
    if start + len(sound) > len(ground):
        ground = np.concatenate([ground, np.zeros((start + len(sound) - len(ground), 2))])
    ground[start : start + len(sound)] += sound * gain
    return ground


def quick(length):
    """The next length that is fast to transform."""
    length = int(length)
    while True:
        rest = length
        for prime in (2, 3, 5):
            while rest % prime == 0:
                rest //= prime
        if rest == 1:
            return length
        length += 1


def echoes(length, most):
    """What a hall answers to a click."""
    t = seconds(length)[:most]
    echo = np.random.default_rng(7).normal(0, 1, (len(t), 2)) * np.exp(-t * 6.9 / length)[:, None]
    echo = band(echo, 180, 5500)
    echo[: int(0.012 * RATE)] = 0
    return echo / np.sqrt((echo**2).sum(0))


def room(sound, wet=0.2, length=1.2):
    """Sets a sound into a hall."""
    size = quick(len(sound) + int(length * RATE))
    spectrum = np.fft.rfft(sound, size, axis=0)
    return np.fft.irfft(spectrum * (1 + wet * np.fft.rfft(echoes(length, size), size, axis=0)), size, axis=0)


# --- mastering ----------------------------------------------------------------------------------------------------


def mean_around(sound, size):
    """Moving average over time."""
    total = np.concatenate(
        [
            np.zeros((1, sound.shape[1])),
            np.cumsum(np.pad(sound, ((size // 2, size - 1 - size // 2), (0, 0)), mode="edge"), 0),
        ]
    )
    return (total[size:] - total[:-size]) / size


def loudness(sound, window=0.4):
    """About the LUFS that broadcasters measure (weighted, gated); of a short sound its loudest window."""
    heard = sound - mean_around(sound, RATE // 60)
    heard = heard + 0.585 * (heard - mean_around(heard, 13))
    total = np.concatenate([[0], np.cumsum((heard**2).sum(1))])
    size = int(window * RATE)
    if len(sound) <= size:
        return -0.691 + 10 * np.log10(total[-1] / size + 1e-12)
    ends = np.arange(size, len(total), size // 4)
    blocks = (total[ends] - total[ends - size]) / size
    if len(sound) < 6 * RATE:
        return -0.691 + 10 * np.log10(blocks.max() + 1e-12)
    blocks = blocks[blocks > 1e-7]
    return -0.691 + 10 * np.log10(blocks[blocks > blocks.mean() / 10].mean())


def limited(sound, ceiling=0.84, loop=False):
    """Turns peaks down smoothly, a few milliseconds ahead."""
    ahead = int(0.004 * RATE)
    peak = np.abs(sound).max(1)
    padded = np.pad(peak, ahead, mode="wrap" if loop else "edge")
    highest = padded[: len(peak)].copy()
    for shift in range(0, 2 * ahead + 1, 4):
        highest = np.maximum(highest, padded[shift : shift + len(peak)])
    gain = np.minimum(1, ceiling / np.maximum(highest * 1.01, 1e-9))
    smooth = np.pad(gain, ahead, mode="wrap" if loop else "edge")
    total = np.concatenate([[0], np.cumsum(smooth)])
    gain = np.minimum(gain, (total[2 * ahead : 2 * ahead + len(peak)] - total[: len(peak)]) / (2 * ahead))
    return np.clip(sound * gain[:, None], -ceiling * 1.05, ceiling * 1.05)


def trimmed(sound, floor=0.009):
    """Without what nobody hears at its end."""
    loud = np.nonzero(np.abs(sound).max(1) > floor * np.abs(sound).max())[0]
    sound = sound[: min(len(sound), loud[-1] + int(0.02 * RATE))]
    fade = len(sound) // 5
    sound[-fade:] *= np.linspace(1, 0, fade)[:, None]
    return sound


def save(name, sound, level, loop=False, mono=False, quality=4, folder=SOUNDS):
    """Writes NAME.ogg at that loudness (LUFS); without one, as loud as it is."""
    if not loop:
        sound = trimmed(sound)
    sound = sound - sound.mean(0)
    for _ in range(3):  # the limiter takes a little away each time
        gain = 1 if level is None else 10 ** ((level - loudness(sound)) / 20)
        sound = limited(sound * gain, loop=loop)
    if mono:
        sound = sound.mean(1, keepdims=True)
    file = folder / f"{name}.ogg"
    file.parent.mkdir(parents=True, exist_ok=True)
    raw = (np.clip(sound, -1, 1) * 32767).astype("<i2").tobytes()
    subprocess.run(
        [
            "oggenc",
            "-Q",
            "-r",
            "-R",
            str(RATE),
            "-B",
            "16",
            "-C",
            str(sound.shape[1]),
            "-q",
            str(quality),
            "--serial",
            "1",
            "-o",
            str(file),
            "-",
        ],
        input=raw,
        check=True,
    )
    print(
        f"{name:24} {len(sound) / RATE:6.2f} s  {loudness(np.repeat(sound, 2, 1) if mono else sound):6.1f} LUFS"
        f"  peak {20 * np.log10(np.abs(sound).max()):5.1f} dB  {file.stat().st_size // 1024} kB"
    )
