"""The game's music, written as notes. Each bar has eight eighths: a name starts a note, "-" holds it, "." is silence."""
import math

from synth import Synth, TAU, chance

RATE = 32000
WIDTH = 3  # how far the band sits apart: what differs between left and right, times this
s = Synth(RATE)
NAMES = {"c": 0, "d": 2, "e": 4, "f": 5, "g": 7, "a": 9, "b": 11}


def key(name):
    """The number of a note: "c4" is 60."""
    return NAMES[name[0]] + name.count("#") - name[1:].count("b") + 12 * (int(name[-1]) + 1)


def pitch(number):
    return 440 * 2 ** ((number - 69) / 12)


# ---- Instruments: (key number, seconds) -> sound


def partials(n, f, parts):
    """Sines that die away: (times the pitch, strength, how fast)."""
    out = [0.0] * n
    for times, strength, decay in parts:
        if f * times > RATE * 0.45:
            continue
        w, k = TAU * f * times / RATE, -decay / RATE
        out = [x + strength * math.exp(k * i) * math.sin(w * i) for i, x in enumerate(out)]
    return out


def marimba(number, seconds):
    f = pitch(number)
    return s.fade(partials(s.count(0.8), f, ((1, 1, 6), (3.93, 0.28, 24), (9.6, 0.07, 60))), 0.002, 0.1)


def kalimba(number, seconds):
    f = pitch(number)
    return s.fade(partials(s.count(1.4), f, ((1, 1, 3.6), (2, 0.12, 6), (5.9, 0.14, 30), (1.003, 0.35, 3))), 0.002, 0.2)


def glock(number, seconds):
    f = pitch(number)
    return s.fade(partials(s.count(1.2), f, ((1, 1, 4.5), (2.76, 0.25, 11), (5.4, 0.08, 25))), 0.001, 0.2)


def string(number, seconds):
    """A small guitar."""
    f, n = pitch(number), s.count(min(seconds + 0.15, 1.0))
    return s.fade(partials(n, f, [(k, 0.9 / k**1.15, 2.6 + 1.9 * k) for k in range(1, 8)]), 0.003, 0.12)


def bass(number, seconds):
    f, n = pitch(number), s.count(seconds + 0.05)
    return s.fade(partials(n, f, ((1, 1, 1.6), (2, 0.5, 4), (3, 0.22, 7), (4, 0.1, 10))), 0.006, 0.06)


def flute(number, seconds):
    f, n = pitch(number), s.count(seconds + 0.06)
    out, phase = [], 0.0
    breath = s.noise(seconds + 0.07, f * 0.9, f * 2.2)
    for i in range(n):
        t = i / RATE
        depth = 0.006 * min(1, max(0, t - 0.18) * 4)
        phase += TAU * f / RATE * (1 + depth * math.sin(TAU * 5.2 * t))
        out.append(math.sin(phase) + 0.16 * math.sin(2 * phase) + 0.05 * math.sin(3 * phase) + 0.05 * breath[i])
    return s.fade(out, 0.035, 0.07)


def lead(number, seconds):
    """Two bright voices, a hair apart."""
    f, n = pitch(number), s.count(seconds + 0.03)
    out = [0.0] * n
    for detune in (0.9975, 1.0025):
        for k in range(1, 8):
            if f * k < RATE * 0.45:
                w = TAU * f * k * detune / RATE
                strength = 0.55 / k**1.25 * (1 if k % 2 else 0.55)
                out = [x + strength * math.sin(w * i) for i, x in enumerate(out)]
    return s.shape(out, 0.008, 4, seconds * 0.5)


def pad(number, seconds):
    f, n = pitch(number), s.count(seconds + 0.35)
    out = [0.0] * n
    for detune in (0.997, 1.003):
        for k, strength in ((1, 1), (2, 0.25), (3, 0.12)):
            w = TAU * f * k * detune / RATE
            out = [x + 0.5 * strength * math.sin(w * i) for i, x in enumerate(out)]
    return s.fade(out, min(0.25, seconds * 0.4), 0.35)


DRUMS = {
    "kick": lambda: s.shape(s.tone(0.26, 135, 46, (1, 0.15), bend=0.35), 0.002, 13, 0.02),
    "thud": lambda: s.shape(s.tone(0.2, 105, 55, (1, 0.1), bend=0.4), 0.004, 16),
    "snare": lambda: s.mix((0, 1, s.shape(s.noise(0.2, 900, 7000), 0.001, 20)), (0, 0.5, s.shape(s.tone(0.12, 230, 170), 0.001, 28))),
    "brush": lambda: s.shape(s.noise(0.16, 1400, 6500), 0.012, 26),
    "shaker": lambda: s.shape(s.noise(0.07, 4500, 11000), 0.012, 55),
    "hat": lambda: s.shape(s.noise(0.05, 6500, 13000), 0.001, 75),
    "open": lambda: s.shape(s.noise(0.25, 6000, 13000), 0.001, 14),
    "block": lambda: s.bell(0.1, 880, ((1, 1, 1), (1.5, 0.4, 1.6)), 42),
    "block2": lambda: s.bell(0.1, 660, ((1, 1, 1), (1.5, 0.4, 1.6)), 42),
    "tom": lambda: s.shape(s.tone(0.3, 170, 95, (1, 0.2), bend=0.5), 0.002, 11),
    "crash": lambda: s.shape(s.noise(1.4, 3500, 12000), 0.001, 3.2),
}

CHORDS = {"": (0, 4, 7), "m": (0, 3, 7), "7": (0, 4, 7, 10), "m7": (0, 3, 7, 10), "maj7": (0, 4, 7, 11), "sus": (0, 5, 7), "add9": (0, 4, 7, 14)}


def chord(name, lowest):
    """The keys of a chord, all within an octave above `lowest`."""
    name = name.split("/")[0]
    size = 2 if name[1:2] == "#" else 1
    root = NAMES[name[0].lower()] + size - 1
    return sorted(lowest + (root + step - lowest) % 12 for step in CHORDS[name[size:]])


def root(name, lowest=36):
    """The deep key of a chord: what follows a "/" when there is one."""
    name = name.split("/")[-1]
    note = NAMES[name[0].lower()] + (name[1:2] == "#")
    return lowest + (note - lowest) % 12


class Piece:
    """A loop: what rings beyond its end rings on at its beginning."""

    def __init__(self, beats_per_minute, bars, swing=0.0):
        self.eighth = 30 / beats_per_minute
        self.swing = swing
        self.length = int(bars * 8 * self.eighth * RATE)
        self.sides = [[0.0] * self.length, [0.0] * self.length]
        self.wet = [0.0] * self.length
        self.notes = {}

    def at(self, eighths):
        late = self.swing if int(eighths) % 2 and eighths == int(eighths) else 0
        return (eighths + late) * self.eighth

    def put(self, seconds, sound, strength, place, room):
        """`place`: -1 left to 1 right."""
        start = int(seconds * RATE) % self.length
        gains = (strength * math.sqrt(0.5 - place / 2), strength * math.sqrt(0.5 + place / 2), strength * room)
        for buffer, gain in zip((*self.sides, self.wet), gains):
            if not gain:
                continue
            first = sound[: self.length - start]
            buffer[start : start + len(first)] = [x + gain * y for x, y in zip(buffer[start : start + len(first)], first)]
            rest = sound[len(first) :]
            buffer[: len(rest)] = [x + gain * y for x, y in zip(buffer[: len(rest)], rest)]

    def note(self, instrument, number, eighths, length, strength, place=0.0, room=0.3):
        seconds = round(length * self.eighth, 3)
        which = (instrument, number, seconds)
        if which not in self.notes:
            self.notes[which] = instrument(number, seconds)
        lively = strength * chance.uniform(0.88, 1.06)
        self.put(self.at(eighths) + chance.uniform(0, 0.006), self.notes[which], lively, place, room)

    def tune(self, instrument, first_bar, text, strength, place=0.0, room=0.3, up=0):
        """Bars with "|" between them."""
        tokens = [t for bar in text.split("|") for t in bar.split()]
        assert len(tokens) % 8 == 0, f"a bar is not full: {len(tokens)} eighths in {text[:40]}"
        for i, token in enumerate(tokens):
            if token in "-.":
                continue
            length = 1
            while i + length < len(tokens) and tokens[i + length] == "-":
                length += 1
            accent = 1 if i % 4 == 0 else 0.9
            for name in token.split("+"):
                self.note(instrument, key(name) + up, first_bar * 8 + i, length, strength * accent, place, room)

    def beat(self, drum, bars, pattern, strength, place=0.0, room=0.08):
        """Eight or sixteen steps a bar; "x" is strong, "o" soft."""
        if drum not in self.notes:
            sound = DRUMS[drum]()
            highest = max(abs(x) for x in sound)
            self.notes[drum] = [x / highest for x in sound]
        steps = pattern.replace(" ", "")
        for bar in bars:
            for i, step in enumerate(steps):
                if step != ".":
                    eighths = bar * 8 + i * 8 / len(steps)
                    hit = strength * (1 if step == "x" else 0.5) * chance.uniform(0.85, 1.08)
                    self.put(self.at(eighths), self.notes[drum], hit, place, room)

    def finish(self):
        """Adds the room and returns left and right."""
        wet = self.wet
        for delay, gain in ((0.0297, 0.7), (0.0437, 0.65), (0.0671, 0.6), (0.1013, 0.55), (0.151, 0.45)):
            d = int(delay * RATE)
            wet = [x + gain * y for x, y in zip(wet, wet[-d:] + wet[:-d])]
        soft, last = [], 0.0
        for x in wet:
            last += 0.3 * (x - last)
            soft.append(last)
        d = int(0.013 * RATE)
        left, right = ([x + 0.13 * y for x, y in zip(side, room)] for side, room in zip(self.sides, (soft, soft[-d:] + soft[:-d])))
        apart = [WIDTH * (x - y) / 2 for x, y in zip(left, right)]  # a phone's one speaker doesn't hear it
        middle = [(x + y) / 2 for x, y in zip(left, right)]
        return [x + y for x, y in zip(middle, apart)], [x - y for x, y in zip(middle, apart)]


# ---- The pieces


def broken(chords):
    """Each chord as a bar of rising and falling notes."""
    bars = []
    for names in chords.split(","):
        low, middle, high = names.split()
        bars.append(" ".join([low, middle, high, middle] * 2))
    return " | ".join(bars)


def title():
    """Cheerful, with a small band: what the player hears first."""
    p = Piece(104, 24, 0.14)
    verse = "C G/B Am F C G F,G C".split()
    bridge = "F G Em Am F G C G".split()
    a = (
        "e5 - g5 e5 c6 - b5 g5 | d5 - g5 d5 b5 - a5 g5 | c5 - e5 c5 a5 - g5 e5 | f5 - a5 g5 f5 - - . |"
        "e5 - g5 e5 c6 - d6 c6 | b5 - g5 a5 b5 - d6 - | c6 - a5 f5 b5 - g5 d5 | c5 - e5 g5 c6 - - ."
    )
    b = (
        "a5 - - c6 a5 - f5 - | b5 - - d6 b5 - g5 - | g5 - b5 - e6 - d6 b5 | c6 - - - - - a5 b5 |"
        "c6 - a5 - f5 - a5 - | b5 - g5 - d5 - g5 - | e5 - g5 - c6 - e6 - | d6 - - - b5 - g5 -"
    )
    answer = ". . . . . . . . | . . . . . . g6 - | . . . . . . . . | . . . . c6 e6 a6 - |" * 2
    p.tune(marimba, 0, a, 0.5, -0.1)
    p.tune(flute, 8, a, 0.3, -0.1, 0.5)
    p.tune(marimba, 8, a, 0.22, 0.15)
    p.tune(glock, 8, answer, 0.14, 0.4, 0.6)
    p.tune(flute, 16, b, 0.32, -0.1, 0.5)
    p.tune(kalimba, 16, broken("f5 a5 c6, g5 b5 d6, e5 g5 b5, a5 c6 e6, f5 a5 c6, g5 b5 d6, c5 e5 g5, d5 g5 b5"), 0.13, 0.35, 0.5)
    for bar, names in enumerate(verse * 2 + bridge):
        for half, name in enumerate((names.split(",") * 2)[:2]):
            start = bar * 8 + half * 4
            low = root(name)
            p.note(bass, low, start, 1.7, 0.52, 0, 0.05)
            if half and "," not in names:
                p.note(bass, low + 7 if low < 41 else low - 5, start, 1.7, 0.45, 0, 0.05)
            for beat in (2, 3.0) if bar % 4 == 3 and half else (2,):
                for i, n in enumerate(chord(name, 60)):
                    p.note(string, n, start + beat + i * 0.03, 0.8, 0.17, 0.3, 0.25)
            if bar >= 8:
                for n in chord(name, 55):
                    p.note(pad, n, start, 4, 0.035, -0.3, 0.5)
    every = range(24)
    p.beat("thud", every, "x...x...", 0.55)
    p.beat("brush", every, "..x...x.", 0.3, 0.1)
    p.beat("shaker", range(4, 24), "oxoxoxox", 0.14, -0.35)
    p.beat("block", (7, 15), "......xx", 0.2, 0.4, 0.3)
    p.beat("block2", (7, 15), ".....x..", 0.2, 0.4, 0.3)
    p.beat("tom", (23,), "....x.xx", 0.4, 0, 0.2)
    return p.finish()


def home():
    """Unhurried: a garden at noon, to walk about in for a long time."""
    p = Piece(88, 24, 0.1)
    verse = "Gmaj7 Em7 Cmaj7 D7 Gmaj7 Em7 Cmaj7 D7".split()
    bridge = "Am7 D7 Bm7 Em7 Am7 D7 Gmaj7 Gmaj7".split()
    a = (
        "b4 - d5 - - - g5 - | f#5 - e5 - b4 - - - | e5 - g5 - - - b5 - | a5 - - - f#5 - d5 - |"
        "b5 - a5 - g5 - d5 - | e5 - - - g5 - b4 - | c5 - e5 - g5 - f#5 e5 | d5 - - - - - . ."
    )
    b = (
        "c5 - e5 - a5 - g5 - | f#5 - - - a5 - c6 - | b5 - a5 - f#5 - d5 - | e5 - - - - - g5 - |"
        "a5 - g5 - e5 - c5 - | d5 - e5 - f#5 - a5 - | g5 - - - b5 - - - | d6 - b5 - g5 - - ."
    )
    p.tune(kalimba, 0, a, 0.42, -0.15, 0.5)
    p.tune(flute, 8, b, 0.25, 0.1, 0.6)
    p.tune(kalimba, 8, "c5 - . . e5 - . . | . . a4 - . . c5 - | d5 - . . f#5 - . . | . . b4 - . . e5 - |" * 2, 0.2, -0.35, 0.5)
    p.tune(kalimba, 16, a, 0.36, -0.15, 0.5)
    p.tune(glock, 16, ". . . . . . . . | . . . . . . b6 - | . . . . . . . . | . . . . a6 - f#6 - |" * 2, 0.09, 0.4, 0.7)
    for bar, name in enumerate(verse + bridge + verse):
        low, keys = root(name, 38), chord(name, 57)
        p.note(bass, low, bar * 8, 2.6, 0.46, 0, 0.05)
        p.note(bass, low, bar * 8 + 3, 0.8, 0.3, 0, 0.05)
        p.note(bass, low + 7 if low < 43 else low - 5, bar * 8 + 4, 2.6, 0.42, 0, 0.05)
        for start, length in ((0, 1.5), (3, 1), (5, 1), (6, 1.5)):
            for i, n in enumerate(keys):
                p.note(string, n, bar * 8 + start + i * 0.035, length, 0.12 if start else 0.14, 0.3, 0.3)
        for n in keys[:3]:
            p.note(pad, n, bar * 8, 8, 0.04, -0.25, 0.6)
    every = range(24)
    p.beat("shaker", every, "oxooxoox", 0.13, -0.35)
    p.beat("thud", every, "x..ox..o", 0.34)
    p.beat("block2", range(8, 24), "..x..x..", 0.09, 0.45, 0.3)
    p.beat("brush", range(8, 24), "....x...", 0.16, 0.1)
    return p.finish()


def battle():
    """Quick and light on its feet, with a grin."""
    p = Piece(140, 32)
    verse = "Am Am F G Am Am F E".split()
    bridge = "F G Am C F G E E".split()
    a = (
        "a4 . c5 . e5 - d5 c5 | e5 - - . a5 . g5 e5 | f5 . e5 . c5 - a4 c5 | d5 - - . b4 . d5 g5 |"
        "a5 . g5 . e5 - d5 c5 | e5 - c5 . a4 . c5 e5 | f5 . f5 g5 a5 - g5 f5 | g#5 - - . e5 . g#5 b5"
    )
    b = (
        "c6 - a5 . f5 . a5 c6 | d6 - b5 . g5 . b5 d6 | e6 - - d6 c6 - a5 - | g5 - c6 . e6 - d6 c6 |"
        "a5 . c6 . f5 . a5 . | b5 . d6 . g5 . b5 . | e6 - d6 - c6 - b5 - | g#5 - b5 - e5 - - ."
    )
    low_answer = "a4 . . a4 . . a4 . | a4 . . a4 . g4 e4 . | f4 . . f4 . . f4 ."
    p.tune(lead, 0, a, 0.24, -0.08, 0.3)
    p.tune(marimba, 0, a, 0.38, 0.2)
    p.tune(lead, 8, a, 0.2, -0.2, 0.3)
    p.tune(lead, 8, a, 0.1, 0.35, 0.3, 12)
    p.tune(lead, 16, b, 0.25, -0.08, 0.35)
    p.tune(flute, 16, b, 0.16, 0.25, 0.4)
    p.tune(marimba, 24, a, 0.44, -0.1, 0.35)  # a breath, before it begins again
    p.tune(string, 24, low_answer + "| g4 . . g4 . a4 b4 . |" + low_answer + "| e4 . . e4 . g#4 b4 .", 0.3, 0.3, 0.3)
    for bar, name in enumerate(verse * 2 + bridge + verse):
        low, keys = root(name, 33), chord(name, 57)
        quiet = bar >= 24
        for i, up in enumerate((0, 0, 12, 0, 0, 7, 12, 7)):
            if quiet and i % 2 and bar < 28:
                continue
            p.note(bass, low + up, bar * 8 + i, 0.85, 0.36 if i % 4 == 0 else 0.29, 0, 0.03)
        for start in (1.0, 3.0, 6.0) if not quiet else (3.0, 6.0):
            for n in keys:
                p.note(string, n, bar * 8 + start, 0.6, 0.13, 0.35, 0.2)
        if 8 <= bar < 24:
            for n in keys:
                p.note(pad, n, bar * 8, 8, 0.04, -0.3, 0.5)
    loud, calm = list(range(24)), list(range(24, 28))
    p.beat("kick", loud, "x..xx...", 0.5)
    p.beat("snare", [b for b in loud if b % 8 != 7], "..x...x.", 0.34, 0.05, 0.15)
    p.beat("snare", [7, 15], "..x...x.", 0.34, 0.05, 0.15)
    p.beat("hat", loud, "xoxoxoxoxoxoxoxo", 0.11, -0.3)
    p.beat("open", loud, ".......x", 0.09, -0.3)
    p.beat("kick", calm, "x...x...", 0.5)
    p.beat("shaker", range(24, 32), "xoxoxoxo", 0.13, -0.3)
    p.beat("kick", range(28, 32), "x.x.x.x.", 0.55)
    p.beat("snare", (30,), "x.x.x.x.", 0.2, 0.05, 0.15)
    p.beat("snare", (23, 31), "x.x.x.x.x.xxxxxx", 0.27, 0.05, 0.15)
    p.beat("tom", (15, 31), "....x.xx", 0.42, 0.2, 0.2)
    p.beat("crash", (0, 8, 16), "x.......", 0.16, 0.2, 0.3)
    return p.finish()


MUSIC = {"Title": title, "Home": home, "Battle": battle}
