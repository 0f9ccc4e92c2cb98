#!/usr/bin/env python3
"""Makes all sounds and music of the game anew: tools/sounds/make.py [NAME...]

Without names it makes everything. sox packs the files as .ogg.
"""
import array
import concurrent.futures
import math
import pathlib
import subprocess
import sys
import tempfile
import wave

import synth
from effects import EFFECTS, RATE as EFFECT_RATE
from music import MUSIC as ARRANGED, RATE as MUSIC_RATE
from songs import SONGS

FOLDER = pathlib.Path(__file__).resolve().parents[2] / "assets" / "Audio"
MUSIC = ARRANGED | SONGS
MUSIC_LOUDNESS = 0.13


def save(name, sides, rate, quality):
    """Writes one or two channels as an .ogg."""
    path = FOLDER / f"{name}.ogg"
    path.parent.mkdir(parents=True, exist_ok=True)
    numbers = array.array("h", (int(max(-1, min(1, x)) * 32767) for both in zip(*sides) for x in both))
    with tempfile.NamedTemporaryFile(suffix=".wav") as plain:
        with wave.open(plain.name, "wb") as out:
            out.setnchannels(len(sides))
            out.setsampwidth(2)
            out.setframerate(rate)
            out.writeframes(numbers.tobytes())
        subprocess.run(["sox", "-D", plain.name, "-C", str(quality), str(path)], check=True)


def make(name):
    synth.chance.seed(name)
    if name in EFFECTS:
        loudness, build = EFFECTS[name]
        save(name, [synth.levelled(synth.Synth(EFFECT_RATE).for_small_speakers(build()), EFFECT_RATE, loudness)], EFFECT_RATE, 3)
    else:
        left, right = MUSIC[name.removeprefix("Music/")]()
        both = [(a + b) / 2 for a, b in zip(left, right)]
        k = MUSIC_LOUDNESS / math.sqrt(sum(x * x for x in both) / len(both))
        save(name, [[0.9 * math.tanh(k * x / 0.9) for x in side] for side in (left, right)], MUSIC_RATE, 2)
    return name


if __name__ == "__main__":
    everything = [f"Music/{m}" for m in MUSIC] + list(EFFECTS)
    wanted = [n for n in everything if not sys.argv[1:] or n in sys.argv[1:] or n.split("/")[0] in sys.argv[1:]]
    with concurrent.futures.ProcessPoolExecutor(max_workers=3) as workers:
        for done in workers.map(make, wanted):
            print(done)
