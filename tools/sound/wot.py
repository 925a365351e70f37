#!/usr/bin/python3
"""The Wheel of Tavrens: a morning call on harp and horns, what goes with its rolls, and a sigh for the missed day."""
import studio
from effects import BELL, WOOD, hit, whoosh
from studio import Score, frequency, put, room, silence, tone

HARP, HORN, BELLS, STRINGS, PIZZICATO, TIMPANI, TROMBONE, CLARINET = 46, 60, 9, 48, 45, 47, 57, 71


def band(tempo, *programs):
    score = Score(tempo, 3)
    for channel, program in enumerate(programs):
        score.instrument(channel, program, -20 - 2 * channel, (channel % 2 - 0.5) * 0.4, 0.35)
    return score


def morning(call):
    score = band(132, HORN, HARP, STRINGS, BELLS)
    score.chord(1, 0, "D3 A3 D4 F#4 A4 D5 F#5 A5", 3, 84, 0.1)
    score.line(0, 0.5, call, 96)
    score.chord(2, 0.5, "D3 A3 F#4", 3, 70)
    score.line(3, 2, "D6 .25 F#6 .25 A6 1", 80)
    return score.sound()


def gift():
    score = band(150, BELLS, HARP, STRINGS)
    score.line(0, 0, "A5 .25 D6 .25 F#6 .25 A6 .5 G6 .25 A6 .25 D7 1.5", 88)
    score.chord(1, 0, "G3 D4 G4 B4 D5 G5", 3, 80, 0.12)
    score.chord(2, 0, "G3 D4 B4", 3, 64)
    return score.sound()


def climb(steps, tempo):
    """Plucked chords that rise, over a drum that grows."""
    score = band(tempo, PIZZICATO, TIMPANI, STRINGS)
    for beat in range(steps):
        root = studio.pitch("D4") + beat // 2
        for i, step in enumerate((0, 7, 12, 7)):
            score.note(0, beat + i / 4, root + step, 0.25, 72 + beat * 2)
            score.note(1, beat + i / 4, "A2", 0.25, 40 + 50 * beat // steps)
        if beat % 2 == 0:
            score.chord(2, beat, [root - 12, root - 5, root + 4], 2, 56 + beat * 3)
    return score.sound(0.8)


def phrase(program, tempo, notes):
    score = band(tempo, program)
    score.line(0, 0, notes, 88)
    return score.sound()


def lock():
    sound = put(silence(0.9), tone((170, 70), 0.3, 0.07), 0)
    sound = put(put(sound, hit(1500, 8000, 0.05, 0.008), 0, 0.7), tone(900, 0.1, 0.02, WOOD), 0.05, 0.6)
    for i, note in enumerate(("A5", "D6", "A6")):
        sound = put(sound, tone(frequency(note), 0.7, 0.2, BELL), 0.08 + i * 0.06, 0.3)
    return room(sound, 0.15, 0.8)


def pop():
    return room(put(whoosh(0.9) * 0.5, tone((330, 990), 0.16, 0.06, WOOD), 0), 0.12, 0.6)


SOUNDS = {
    "intro": (lambda: morning("A3 .5 D4 .5 F#4 .5 A4 1.5"), -17),
    "reset": (lambda: morning("F#4 .5 E4 .5 A3 .5 D4 1.5"), -17),
    "gift": (gift, -17),
    "roll": (lambda: climb(7, 140), -21),
    "spin": (lambda: climb(14, 140), -19),
    "missed": (lambda: phrase(TROMBONE, 120, "F3 .75 E3 .75 Eb3 .75 D3 2"), -19),
    "sure": (lambda: phrase(CLARINET, 150, "A4 .5 F4 .5 B4 1.25"), -20),
    "lock": (lock, -16),
    "pop": (pop, -19),
    "tick": (lambda: studio.both(tone(1050, 0.06, 0.01, WOOD)), -27),
}

if __name__ == "__main__":
    for name, (make, level) in SOUNDS.items():
        studio.save(f"wot/{name}", make(), level, quality=2, folder=studio.SOUNDS.parents[1] / "wot/sounds")
