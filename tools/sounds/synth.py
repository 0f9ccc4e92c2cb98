"""Sounds as lists of numbers: tones, noise and what shapes them. Python's standard library is all it needs."""
import math
import random

TAU = 2 * math.pi
chance = random.Random(7)  # the same sounds every time


class Synth:
    """Everything at one sample rate."""

    def __init__(self, rate):
        self.rate = rate

    def count(self, seconds):
        return max(1, int(seconds * self.rate))

    def tone(self, seconds, start, end=None, partials=(1,), wobble=(0, 0), bend=1):
        """A tone that glides from one pitch (Hz) to another. `partials` are the strengths of 1, 2, 3... times the
        pitch, `wobble` is (times a second, share of the pitch), `bend` above 1 glides late, below 1 early."""
        n, end = self.count(seconds), end or start
        phase, out, step, ratio = 0.0, [], TAU / self.rate, end / start
        speed, depth = wobble
        for i in range(n):
            t = i / n
            pitch = start * ratio ** (t**bend)
            if depth:
                pitch *= 1 + depth * math.sin(TAU * speed * i / self.rate)
            phase += pitch * step
            out.append(sum(a * math.sin(phase * (k + 1)) for k, a in enumerate(partials) if a))
        return out

    def noise(self, seconds, low, high, low_end=None, high_end=None):
        """Noise between two pitches, which may glide."""
        n = self.count(seconds)
        low_end, high_end = low_end or low, high_end or high
        a = b = c = d = 0.0
        out = []
        for i in range(n):
            t = i / n
            if i % 32 == 0:
                up = 1 - math.exp(-TAU * min(high * (high_end / high) ** t, self.rate * 0.45) / self.rate)
                down = 1 - math.exp(-TAU * low * (low_end / low) ** t / self.rate)
            a += up * (chance.uniform(-1, 1) - a)
            b += up * (a - b)
            c += down * (b - c)
            d += down * (b - c - d)
            out.append(b - c - d)
        return out

    def bell(self, seconds, pitch, partials=((1, 1, 1), (2.76, 0.4, 2.2), (5.4, 0.2, 4)), decay=5):
        """Rings and dies away; each partial is (times the pitch, strength, how much faster it dies)."""
        n, out = self.count(seconds), None
        for times, strength, faster in partials:
            if pitch * times > self.rate * 0.45:
                continue
            w, k = TAU * pitch * times / self.rate, -decay * faster / self.rate
            part = [strength * math.exp(k * i) * math.sin(w * i) for i in range(n)]
            out = part if out is None else [x + y for x, y in zip(out, part)]
        return self.fade(out, 0.001, 0.01)

    def fade(self, sound, up, down):
        """No click at the beginning and the end."""
        n, out = len(sound), list(sound)
        a, b = min(n, self.count(up)), min(n, self.count(down))
        for i in range(a):
            out[i] *= i / a
        for i in range(b):
            out[n - 1 - i] *= i / b
        return out

    def shape(self, sound, attack=0.002, decay=5.0, hold=0.0):
        """Louder within `attack` seconds, kept for `hold`, then dying away, the quicker the higher `decay` is (per second)."""
        up, keep, k = self.count(attack), self.count(attack + hold), -decay / self.rate
        out = [x * (i / up if i < up else 1 if i < keep else math.exp(k * (i - keep))) for i, x in enumerate(sound)]
        return self.fade(out, 0, 0.01)

    def swell(self, sound, power=1.0):
        """From nothing to nothing, loudest in the middle (power above 1: a narrower top)."""
        n = len(sound)
        return [x * math.sin(math.pi * i / n) ** power for i, x in enumerate(sound)]

    def mix(self, *layers):
        """Sounds side by side, each as (start in seconds, strength, sound)."""
        out = [0.0] * max(int(at * self.rate) + len(s) for at, _, s in layers)
        for at, strength, s in layers:
            i = int(at * self.rate)
            out[i : i + len(s)] = [x + strength * y for x, y in zip(out[i : i + len(s)], s)]
        return out

    def room(self, sound, strength=0.25, size=1.0, tail=0.35):
        """A little echo, as in a small room."""
        wet = list(sound) + [0.0] * self.count(tail)
        dry = wet
        for delay in (0.0297, 0.0371, 0.0411, 0.0637, 0.0893):
            d = self.count(delay * size)
            wet = [x + 0.6 * y for x, y in zip(wet, [0.0] * d + wet)]
        soft, last = [], 0.0
        for x in wet:
            last += 0.35 * (x - last)
            soft.append(last)
        return self.fade([x + strength * 0.3 * y for x, y in zip(dry, soft)], 0, tail * 0.6)

    def warm(self, sound, drive=1.5):
        """Rounds the peaks off: fuller, never harsh."""
        k = 1 / math.tanh(drive)
        return [math.tanh(drive * x) * k for x in sound]

    def above(self, sound, pitch):
        """Without what lies below a pitch."""
        k = 1 - math.exp(-TAU * pitch / self.rate)
        for _ in range(4):
            low, rest = 0.0, []
            for x in sound:
                low += k * (x - low)
                rest.append(x - low)
            sound = rest
        return sound

    def shelve(self, sound, pitch, strength):
        """What lies below a pitch, at another strength."""
        k, low, out = 1 - math.exp(-TAU * pitch / self.rate), 0.0, []
        for x in sound:
            low += k * (x - low)
            out.append(x + (strength - 1) * low)
        return out

    def for_small_speakers(self, sound, share=0.2):
        """A phone plays nothing below 400 Hz. A sound that has less than `share` of its energy above that gets overtones of
        its own bass, from which the ear makes the bass out again."""
        energy = lambda s: sum(x * x for x in s)
        heard = lambda s: energy(self.above(s, 260)) / energy(s)  # four gentle slopes halve it near 500 Hz
        peak = max(abs(x) for x in sound)
        overtones = self.above([math.sin(9 * x / peak + 0.6) * abs(x) for x in sound], 330)
        mixed, strength = sound, 0.2
        while heard(mixed) < share and strength < 40:
            mixed = [x + strength * y for x, y in zip(sound, overtones)]
            strength *= 1.3
        return mixed

    def endless(self, sound, seconds=0.15):
        """Blends the end into the beginning, for loops."""
        n = self.count(seconds)
        head, tail = sound[:n], sound[-n:]
        joint = [a * math.sqrt(i / n) + b * math.sqrt(1 - i / n) for i, (a, b) in enumerate(zip(head, tail))]
        return joint + sound[n:-n]


def loudness(sound, rate):
    """How loud its loudest twentieth of a second is; deep tones count less, as for the ear."""
    out, last, k = [], 0.0, 1 - math.exp(-TAU * 180 / rate)
    for x in sound:
        last += k * (x - last)
        out.append(x - 0.8 * last)
    n = rate // 20
    blocks = [sum(x * x for x in out[i : i + n]) / n for i in range(0, len(out), n // 2)]
    return math.sqrt(max(blocks))


HIGHEST = 0.34  # peak of an effect: two loud ones and the music have room beside each other


def levelled(sound, rate, wanted):
    """As loud as wanted (0 to 1), and never beyond its share of full scale."""
    k = wanted / max(loudness(sound, rate), 1e-6)
    peak = max(abs(x) for x in sound) * k
    if peak > HIGHEST:  # press the highest peaks down rather than making all of it quieter
        return [HIGHEST * math.tanh(x * k / HIGHEST) for x in sound]
    return [x * k for x in sound]
