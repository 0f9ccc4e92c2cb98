#!/usr/bin/env python3
"""Makes all sounds and music of the game anew: tools/sounds/make.py [NAME...]

Without names it makes everything: in some minutes, or in two with pypy3. sox packs the files as .ogg.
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

ROOT = pathlib.Path(__file__).resolve().parents[2]
FOLDER = ROOT / "assets" / "Audio"
MUSIC = ARRANGED | SONGS
MUSIC_LOUDNESS = 0.088  # of what a phone plays of it, so that no tune is the quiet one there
MUSIC_BASS = 0.45  # most of a tune's energy that a phone may lose
EFFECT_LOUDNESS = 0.46  # of what effects.py says: many are heard at once, above the music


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


def energy(sound):
    return sum(x * x for x in sound) / len(sound)


def lighter(sides, rate):
    """A tune whose bass leaves enough of it for a phone, at the loudness of all tunes."""
    maker = synth.Synth(rate)
    for bass in (1, 0.8, 0.63, 0.5, 0.4, 0.32, 0.25):
        shelved = [maker.shelve(side, 300, bass) for side in sides]
        both = [(a + b) / 2 for a, b in zip(*shelved)]
        heard = energy(maker.above(both, 175))  # four gentle slopes halve it near 400 Hz
        if heard > (1 - MUSIC_BASS) * energy(both):
            break
    k = MUSIC_LOUDNESS / math.sqrt(heard)
    return [[0.9 * math.tanh(k * x / 0.9) for x in side] for side in shelved]


def make(name):
    synth.chance.seed(name)
    if name in EFFECTS:
        loudness, build = EFFECTS[name]
        sound = synth.Synth(EFFECT_RATE).for_small_speakers(build())
        save(name, [synth.levelled(sound, EFFECT_RATE, loudness * EFFECT_LOUDNESS)], EFFECT_RATE, 3)
    else:
        save(name, lighter(MUSIC[name.removeprefix("Music/")](), MUSIC_RATE), MUSIC_RATE, 2)
    return name


if __name__ == "__main__":
    everything = [f"Music/{m}" for m in MUSIC] + list(EFFECTS)
    wanted = [n for n in everything if not sys.argv[1:] or n in sys.argv[1:] or n.split("/")[0] in sys.argv[1:]]
    if not wanted:
        sys.exit("there is no such sound: they stand in effects.py, music.py and songs.py")
    subprocess.run([ROOT / "tools/install", "sox", "libsox-fmt-all"], check=True)
    with concurrent.futures.ProcessPoolExecutor(max_workers=2) as workers:
        for done in workers.map(make, wanted):
            print(done)
