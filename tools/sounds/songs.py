"""Tunes that are written in a minute: two times eight bars with their chords, two instruments and a groove. `song` arranges
them into forty bars. music.py tells how notes are written."""
from music import Piece, bass, chord, flute, glock, kalimba, lead, marimba, pad, root, string

# The bass's eighths in semitones above the chord's root, the eighths on which the guitar strikes, and the drums.
GROOVES = {
    "skip": ((0, None, 7, None, 12, None, 7, 12), (1, 3, 5, 7), dict(kick="x...x...", brush="..x...x.", shaker="xoxoxoxo", block="...x...o")),
    "oompah": ((0, None, None, None, 7, None, None, None), (2, 6, 7), dict(thud="x...x...", snare="..o...oo", block2=".o...o..")),
    "machine": ((0, 0, 12, 0, 0, 12, 0, 10), (2, 5), dict(kick="x.x.x.x.", snare="..x...x.", hat="oxoxoxoxoxoxoxox", block="......x...x....x")),
    "creep": ((0, None, 3, None, 7, None, 6, 7), (2, 6), dict(thud="x..ox...", brush="..x...x.", block="...x..xo", block2="x.......")),
    "gallop": ((0, None, 0, 0, 12, None, 0, 7), (2, 6), dict(kick="x.xxx.xx", snare="..x...x.", hat="x.xxx.xxx.xxx.xx", block="....x..o")),
    "stomp": ((0, None, None, 0, 7, None, 12, None), (2, 3, 6), dict(kick="x...x.x.", snare="....x..o", tom="......xx", block2="..x..x..")),
    "charge": ((0, 0, 0, 12, 0, 0, 7, 12), (0, 3, 6), dict(kick="x..xx.x.", snare="..x...x.", hat="xoxoxoxoxoxoxoxo", tom="......ox")),
}
DRUM_STRENGTHS = dict(kick=0.42, thud=0.45, snare=0.3, brush=0.3, shaker=0.12, hat=0.1, block=0.14, block2=0.14, tom=0.3)
VOICE_STRENGTHS = {lead: 0.26, flute: 0.32, marimba: 0.5, kalimba: 0.42, glock: 0.3, string: 0.5}


def song(tempo, groove, first, second, verse, bridge=None, swing=0.0):
    """`verse` and `bridge` are (eight chords, eight bars). The form: verse, verse by both, bridge, a quiet verse, bridge by both.
    Without a bridge it ends after the second verse."""
    def arrange():
        steps, strikes, drums = GROOVES[groove]
        form = ((verse, [first]), (verse, [second, first]), (bridge, [first]), (verse, [second]), (bridge, [second, first]))
        form = form if bridge else form[:2]
        p = Piece(tempo, 8 * len(form), swing)
        for number, ((chords, bars), voices) in enumerate(form):
            start, quiet = 8 * number, number == 3
            for place, voice in zip((-0.15, 0.3), voices):
                p.tune(voice, start, bars, VOICE_STRENGTHS[voice] * (0.75 if len(voices) > 1 else 1), place, 0.35)
            for bar, name in enumerate(chords.split(), start):
                for i, step in enumerate(steps):
                    if step is not None and not (quiet and i % 4):
                        p.note(bass, root(name, 38) + step, bar * 8 + i, 0.9, 0.32, 0, 0.03)
                for n in chord(name, 59):
                    for i in strikes[:1] if quiet else strikes:
                        p.note(string, n, bar * 8 + i, 0.6, 0.12, 0.35, 0.2)
                    if number:
                        p.note(pad, n, bar * 8, 8, 0.035, -0.3, 0.5)
            for drum, pattern in list(drums.items())[2 if quiet else 0:]:
                p.beat(drum, range(start, start + 8), pattern, DRUM_STRENGTHS[drum])
            p.beat("tom", (start + 7,), "....x.xx", 0.35, 0.2, 0.2)
        p.beat("crash", range(0, 8 * len(form), 16), "x.......", 0.13, 0.2, 0.3)
        return p.finish()
    return arrange


SONGS = {
    "Farm": song(92, "skip", kalimba, flute, swing=0.22, verse=("F F A# F Dm Gm C C",
        "a5 - c6 . a5 g5 f5 . | g5 a5 - . c5 - . . | d5 . f5 . a#5 - a5 g5 | a5 - - . f5 - . . |"
        "d5 f5 a5 . d6 - c6 a5 | a#5 - g5 . d5 - g5 . | e5 . g5 . c6 - a#5 a5 | g5 - - - . . c5 ."), bridge=("A# A# F F Gm C F F",
        "d6 - - . c6 a#5 - . | f5 - a#5 - d6 - . . | c6 - - . a#5 a5 - . | f5 - a5 - c6 - . . |"
        "a#5 . a5 g5 d5 - g5 . | e5 g5 c6 . a#5 - g5 . | a5 - f5 - g5 a5 g5 . | f5 - - - . . . .")),
    # The karaoke machine's
    "SongMarch": song(126, "charge", lead, glock, verse=("C C F C G G C C",
        "c5 . c5 e5 g5 - e5 . | c6 - g5 - e5 - g5 . | a5 . a5 g5 f5 - a5 . | g5 - e5 - c5 - . . |"
        "d5 . d5 e5 f5 - d5 . | b5 - a5 - g5 - f5 . | e5 g5 c6 . e6 . d6 . | c6 - - - . . g4 .")),
    "SongPolka": song(168, "oompah", marimba, flute, verse=("G G D7 D7 D7 D7 G G",
        "b5 . d6 . b5 a5 g5 . | d5 g5 b5 . g6 . . . | a5 . c6 . a5 g5 f#5 . | d5 f#5 a5 . f#6 . . . |"
        "c6 c6 b5 b5 a5 a5 f#5 . | d5 e5 f#5 g5 a5 . c6 . | b5 d6 b5 g5 d5 . f#5 . | g5 . g6 . g5 . . .")),
    "SongLullaby": song(96, "skip", kalimba, flute, swing=0.1, verse=("F Dm A# C F Dm C7 F",
        "a5 - - c6 a5 - f5 - | d5 - f5 - a5 - - . | a#5 - - a5 f5 - d5 - | e5 - g5 - c5 - - . |"
        "a5 - - c6 f6 - c6 - | d6 - a5 - f5 - - . | g5 - a#5 - e5 - g5 - | f5 - - - - - . .")),
    "SongBlues": song(104, "creep", string, lead, swing=0.3, verse=("Am Am Dm Am E7 Dm Am E7",
        "a4 c5 d5 d#5 e5 - . g5 | e5 - d5 c5 a4 - . . | d5 f5 g5 g#5 a5 - . f5 | e5 - c5 - a4 - . . |"
        "e5 . g#5 b5 d6 - b5 . | a5 - f5 d5 f5 - d5 . | c5 e5 d#5 d5 c5 - a4 . | b4 - e5 - . . e4 g4")),
    "Drill": song(138, "charge", flute, marimba, verse=("G G C D Em C D D",
        "g5 . d5 g5 b5 - a5 g5 | d6 - b5 - g5 - . d5 | e5 . g5 c6 e6 - d6 c6 | a5 - f#5 - d5 - . . |"
        "e5 . g5 b5 e6 - b5 g5 | c6 - e6 - g5 - a5 b5 | a5 . a5 b5 c6 b5 a5 f#5 | d6 - - - . . d5 f#5"), bridge=("C D Bm Em C D G G",
        "e6 - - c6 g5 - c6 e6 | d6 - - a5 f#5 - a5 d6 | b5 - d6 - f#6 - d6 - | e6 - b5 - g5 - . . |"
        "g5 a5 c6 . e6 . c6 . | f#5 a5 d6 . f#6 . e6 d6 | g6 - d6 - b5 - d6 - | g5 - - - . . . .")),
    "Chapters": song(124, "skip", kalimba, lead, swing=0.15, verse=("Am Am F G Am C F E7",
        "a5 . e5 . a5 b5 c6 . | e6 - c6 - a5 - . . | f5 . a5 . c6 - a5 f5 | g5 - b5 - d6 - . b5 |"
        "c6 . a5 . e5 a5 c6 . | e6 - g6 - e6 - c6 . | a5 c6 f6 . e6 d6 c6 a5 | b5 - g#5 - e5 - . ."), bridge=("F G C Am F G E7 E7",
        "c6 - - a5 f5 - a5 - | d6 - - b5 g5 - b5 - | e6 - c6 - g5 - c6 - | a5 - - - e5 - . . |"
        "f5 g5 a5 . c6 . f6 . | g6 - d6 - b5 - g5 - | g#5 . b5 . d6 . e6 . | e6 - b5 - g#5 - . .")),
    "Garden": song(132, "skip", marimba, flute, swing=0.12, verse=("D D G A D Bm G A",
        "d5 . f#5 a5 - . f#5 a5 | b5 a5 f#5 - d5 - . . | g5 . b5 d6 - . b5 g5 | a5 - e5 - c#5 - e5 . |"
        "d5 . f#5 a5 - . d6 - | c#6 b5 f#5 - b5 - . . | g5 a5 b5 . d6 . b5 g5 | a5 - c#6 - e6 - - ."), bridge=("G A F#m Bm G A D D",
        "b5 - - g5 d5 - g5 b5 | c#6 - - a5 e5 - a5 c#6 | c#6 - a5 - f#5 - a5 - | b5 - - - d6 - c#6 b5 |"
        "g5 . g5 a5 b5 - d6 - | e6 . c#6 . a5 - g5 - | f#5 - a5 - d6 - f#6 - | d6 - - - . . a4 c#5")),
    "Race": song(172, "charge", lead, glock, verse=("A A D E A F#m D E",
        "a5 . a5 e5 a5 . c#6 . | e6 - c#6 . a5 b5 c#6 . | d6 . d6 a5 f#5 . a5 . | b5 - g#5 . e5 f#5 g#5 . |"
        "a5 . a5 e5 a5 . c#6 e6 | f#6 - e6 . c#6 . a5 . | d6 c#6 b5 a5 f#5 . d6 . | e6 - - - b5 . g#5 ."), bridge=("D E C#m F#m D E A A",
        "f#6 - - d6 - - a5 - | e6 - - b5 - - g#5 - | e6 . e6 . c#6 . g#5 . | a5 b5 c#6 - f#5 - . . |"
        "d5 f#5 a5 d6 . d6 . a5 | e5 g#5 b5 e6 . e6 . d6 | c#6 - e6 - a5 - c#6 - | a5 . a5 a5 . . e5 g#5")),
    "Hole": song(144, "oompah", marimba, glock, swing=0.1, verse=("C C F G C Am F G",
        "c5 . e5 . g5 . e5 g5 | c6 - g5 . e5 . . . | f5 . a5 . c6 . a5 c6 | d6 - b5 . g5 . . . |"
        "e5 . g5 . c6 . g5 c6 | e6 - c6 . a5 . c6 . | f6 e6 d6 c6 a5 . f5 . | g5 - b5 - d6 - . ."), bridge=("F G Em Am F G C C",
        "a5 . a5 g5 f5 . c5 . | b5 . b5 a5 g5 . d5 . | g5 . b5 . e6 - b5 . | c6 b5 a5 - e5 - . . |"
        "f5 a5 c6 f6 . c6 a5 . | g5 b5 d6 g6 . d6 b5 . | e6 - c6 - g5 - e5 - | c5 . c5 . c5 . . .")),
    "Sweep": song(134, "machine", kalimba, lead, verse=("G G C D G Em C D",
        "g5 g5 . d5 g5 . b5 . | a5 g5 . d5 - . . . | e5 e5 . g5 c6 . g5 . | f#5 a5 . d6 - . . . |"
        "b5 b5 . g5 b5 . d6 . | e6 d6 . b5 g5 . e5 . | c6 . b5 . a5 . g5 . | f#5 - a5 - d5 - . ."), bridge=("C D Bm Em C D G G",
        "e6 - - c6 g5 - c6 - | d6 - - a5 f#5 - a5 - | b5 . d6 . f#6 - d6 . | e6 - b5 - g5 - . . |"
        "c6 . c6 b5 a5 . e5 . | d6 . d6 c6 a5 . f#5 . | g5 - b5 - d6 - b5 - | g5 . g5 g5 . . . .")),
    "Survive": song(146, "machine", string, lead, verse=("Dm Dm A# C Dm Dm Gm A7",
        "d5 d5 . f5 . d5 a5 . | g5 f5 . d5 - . c5 d5 | d5 d5 . f5 . d5 a#5 . | a5 g5 . e5 - . c5 e5 |"
        "d5 d5 . a5 . f5 d6 . | c6 a5 . f5 - . e5 f5 | g5 . a#5 . d6 . a#5 g5 | a5 . c#6 . e6 - . ."), bridge=("A# C Dm Dm Gm A# A7 A7",
        "f6 - d6 - a#5 - d6 - | e6 - c6 - g5 - c6 - | d6 . d6 . a5 . f5 a5 | d6 - - - . d5 f5 a5 |"
        "a#5 . a#5 a5 g5 . d6 . | d6 . d6 c6 a#5 . f6 . | e6 . c#6 . a5 . g5 . | a5 a5 . a5 a5 . . .")),
    "Carnival": song(150, "oompah", lead, glock, verse=("F F C7 C7 C7 C7 F F",
        "c5 . f5 e5 f5 . a5 . | c6 - b5 c6 a5 - f5 . | g5 . f#5 g5 a#5 . g5 . | e5 - d#5 e5 c5 - . . |"
        "c5 . e5 d#5 e5 . g5 . | a#5 - a5 a#5 g5 - e5 . | f5 . a5 . c6 b5 c6 a5 | f5 - c5 - f5 . . ."), bridge=("A# A# F F G7 G7 C7 C7",
        "d6 - - c#6 d6 - a#5 - | f5 - a#5 - d6 - - . | c6 - - b5 c6 - a5 - | f5 - a5 - c6 - - . |"
        "b5 . b5 a5 g5 . d5 . | f5 . g5 . b5 - d6 - | c6 b5 a#5 a5 g#5 g5 f#5 f5 | e5 - g5 - c5 - . .")),
    "Factory": song(128, "machine", lead, marimba, verse=("Em Em C D Em Em C B7",
        "e5 . e5 . g5 e5 . b4 | e5 . g5 . b5 - a5 g5 | e5 . e5 . g5 e5 . c5 | d5 . f#5 . a5 - g5 f#5 |"
        "e5 . e5 . b5 e5 . g5 | e5 . b5 . d6 - b5 a5 | g5 . e5 . c6 - b5 a5 | b5 - f#5 - d#5 - b4 ."), bridge=("Am Am Em Em C D B7 B7",
        "a5 - - - c6 - a5 - | e6 - d6 - c6 - a5 - | b5 - - - g5 - e5 - | b5 . b5 . g5 a5 b5 . |"
        "c6 - - - g5 - e5 - | d6 - - - a5 - f#5 - | d#6 . b5 . a5 . f#5 . | b5 b5 . b5 b5 . . .")),
    "Graveyard": song(122, "creep", kalimba, flute, swing=0.2, verse=("Dm Dm Gm A7 Dm Dm Gm A7",
        "d5 . f5 . a5 g#5 a5 . | d6 - a5 . f5 - d5 . | g5 . a#5 . d6 c#6 d6 . | c#6 - a5 . g5 - e5 . |"
        "d5 . f5 . a5 g#5 a5 . | f6 - e6 . d6 - a5 . | a#5 . a5 . g5 . d5 . | e5 f5 e5 . c#5 - a4 ."), bridge=("Gm Gm Dm Dm Gm Dm A7 A7",
        "a#5 - - - d6 - - - | c#6 - d6 - g5 - - . | a5 - - - f5 - - - | e5 - f5 - d5 - - . |"
        "g5 - a#5 - d6 - e6 - | f6 - d6 - a5 - f5 - | e5 . g5 . a#5 . c#6 . | e6 - - - a5 . . .")),
    "Harbour": song(126, "oompah", flute, string, swing=0.28, verse=("Am Am G G Am Am F E7",
        "e5 . a5 a5 a5 . c6 . | e6 - c6 - a5 - . e5 | d5 . g5 g5 g5 . b5 . | d6 - b5 - g5 - . d5 |"
        "e5 . a5 a5 a5 . c6 d6 | e6 - e6 d6 c6 - a5 . | f5 a5 c6 . a5 . f5 . | e5 - g#5 - b5 - . ."), bridge=("F F C C Dm Am E7 Am",
        "c6 - - - a5 - c6 - | f6 - e6 d6 c6 - . . | e6 - - - c6 - g5 - | c6 d6 e6 - g5 - . . |"
        "f5 . a5 . d6 - c6 b5 | c6 - a5 - e5 - a5 - | b5 . d6 . b5 . g#5 . | a5 - - - a4 . . .")),
    "Laboratory": song(140, "machine", glock, lead, verse=("Bm Bm G G Em Em F#7 F#7",
        "b4 f#5 b5 f#5 d6 . b5 . | c#6 . d6 . f#5 - . . | g4 d5 g5 d5 b5 . g5 . | a5 . b5 . d5 - . . |"
        "e5 b5 e6 b5 g5 . e5 . | f#5 . g5 . b5 - . . | a#5 . f#5 . c#6 . a#5 . | e6 . c#6 . a#5 . f#5 ."), bridge=("G A Bm Bm G A F#7 F#7",
        "d6 - - . b5 . d6 . | e6 - - . c#6 . e6 . | f#6 . d6 . b5 . f#5 . | b5 c#6 d6 - - - . . |"
        "g5 b5 d6 . g5 b5 d6 . | a5 c#6 e6 . a5 c#6 e6 . | f#6 - e6 - c#6 - a#5 - | f#5 . f#5 . f#5 . . .")),
    "Sewer": song(116, "creep", marimba, kalimba, swing=0.3, verse=("Gm Gm Cm Gm Gm Cm D7 Gm",
        "g4 . a#4 . d5 . c#5 d5 | . . g5 . f5 d5 . . | c5 . d#5 . g5 . f#5 g5 | . . d5 . a#4 g4 . . |"
        "g5 . . g5 a#5 . g5 . | c6 . a#5 . g5 . d#5 . | d5 . f#5 . a5 . c6 a5 | g5 - . d5 g4 . . ."), bridge=("Cm Cm Gm Gm Cm Cm D7 D7",
        "d#6 . . . c6 . . g5 | a#5 - c6 - . . . . | d6 . . . a#5 . . g5 | f5 - g5 - . . . . |"
        "c6 . d#6 . c6 . g5 . | d#5 f5 g5 . c6 - . . | a5 . f#5 . d5 . f#5 a5 | d6 - c6 - a5 - f#5 .")),
    "Waves": song(148, "charge", marimba, lead, verse=("Em Em C D Em Em Am B7",
        "e5 e5 g5 . b5 . g5 e5 | b5 - a5 g5 a5 - . . | c5 c5 e5 . g5 . e5 c5 | a5 - g5 f#5 d5 - . . |"
        "e5 e5 g5 . b5 . e6 . | d6 - b5 g5 b5 - . . | c6 . a5 . e5 . a5 c6 | b5 - f#5 - d#5 - b4 ."), bridge=("C D G Em Am C B7 B7",
        "g5 - c6 - e6 - d6 c6 | a5 - d6 - f#6 - e6 d6 | b5 . d6 . g6 - d6 . | e6 - b5 - g5 - . . |"
        "a5 c6 e6 . a5 c6 e6 . | g5 c6 e6 . g5 c6 e6 . | d#6 - b5 - a5 - f#5 - | b5 . b5 . b4 . . .")),
    "City": song(136, "oompah", lead, flute, verse=("Dm Dm F C Dm A# A7 Dm",
        "d5 - . d5 a5 - . a5 | d6 - a5 . f5 - d5 . | f5 - . f5 c6 - . a5 | g5 - e5 . c5 - . . |"
        "d5 - . f5 a5 - d6 . | f6 - d6 . a#5 - d6 . | c#6 . a5 . e5 . g5 . | d5 - - - . . a4 ."), bridge=("A# F C Dm A# F A7 A7",
        "d6 - - d6 f6 - d6 - | c6 - - c6 a5 - f5 - | g5 . c6 . e6 - c6 . | d6 - a5 - f5 - . . |"
        "a#5 a#5 d6 . f6 - d6 . | a5 a5 c6 . f6 - c6 . | e6 - c#6 - a5 - g5 - | e5 . a5 . c#6 . e6 .")),
    # Each boss brings his own; champions share the last one
    "BossPumpkin": song(152, "oompah", marimba, lead, verse=("Am Am E7 E7 Am Dm E7 Am",
        "a5 . e5 a5 c6 . b5 a5 | g#5 a5 . e5 c5 - . . | b5 . g#5 b5 d6 . c6 b5 | a5 g#5 . e5 b4 - . . |"
        "a5 . e5 a5 c6 . e6 c6 | d6 - a5 f5 d5 - f5 a5 | g#5 b5 d6 b5 g#5 . e5 g#5 | a5 - . a5 a5 . . ."), bridge=("F C G Am F Dm E7 E7",
        "c6 - - a5 f5 - a5 c6 | e6 - - c6 g5 - c6 e6 | d6 - b5 - g5 - b5 d6 | c6 b5 a5 - e5 - . . |"
        "f5 a5 c6 f6 . c6 a5 . | d5 f5 a5 d6 . a5 f5 . | e6 d#6 e6 d6 b5 . g#5 . | e5 g#5 b5 d6 e6 . . .")),
    "BossGorvash": song(148, "charge", lead, string, verse=("Dm Dm A# C Dm Gm A7 Dm",
        "d5 - - d5 f5 - d5 . | a5 - g5 f5 d5 . c5 d5 | a#5 - - a#5 f5 - d5 . | g5 - e5 c5 e5 - g5 . |"
        "d5 - - d5 a5 - f5 . | g5 a#5 d6 - a#5 - g5 . | a5 - e5 - c#6 - a5 e5 | d6 - - - a4 c5 d5 ."), bridge=("A# F C Dm Gm Dm A7 A7",
        "f6 - d6 - a#5 - f5 - | c6 - a5 - f5 - c5 - | e5 g5 c6 - e6 - c6 - | d6 - - a5 f5 - . . |"
        "g5 - a#5 - d6 - g6 - | f6 - d6 - a5 - f5 - | e5 . e5 g5 a5 . c#6 . | e6 - c#6 - a5 . a4 c#5")),
    "BossFrankenstein": song(126, "stomp", string, flute, verse=("Gm Gm D7 D7 Gm Cm D7 Gm",
        "g4 - . g4 a#4 - . d5 | c#5 - d5 - a#4 - g4 . | f#4 - . f#4 a4 - . d5 | c5 - a4 - f#4 - d5 . |"
        "g5 - . g5 a#5 - . d6 | c6 - d#6 - c6 - g5 . | f#5 . a5 . c6 . a5 f#5 | g5 - - . g4 . g4 ."), bridge=("D# A# Cm Gm D# Cm D7 D7",
        "a#5 - - g5 d#5 - g5 - | d6 - - a#5 f5 - a#5 - | d#6 - c6 - g5 - d#5 - | d6 - a#5 - g5 - . . |"
        "g5 a#5 d#6 - a#5 - g5 . | c6 - d#6 - c6 - g5 . | a5 . f#5 . d5 . f#5 a5 | c6 - a5 - f#5 - d5 -")),
    "BossSnowman": song(160, "gallop", glock, lead, verse=("F#m F#m D E F#m Bm C#7 F#m",
        "f#5 . f#5 g#5 a5 . f#5 . | c#6 - a5 f#5 c#5 . e5 . | d5 . f#5 a5 d6 . a5 . | b5 - g#5 e5 b4 . e5 . |"
        "f#5 . f#5 g#5 a5 . c#6 . | d6 - b5 f#5 d5 . f#5 . | f5 . g#5 c#6 b5 . g#5 . | a5 - f#5 . f#5 . . ."), bridge=("D E A F#m Bm D C#7 C#7",
        "f#6 - d6 - a5 - d6 - | e6 - b5 - g#5 - b5 - | c#6 - e6 - a5 - c#6 - | a5 g#5 f#5 - c#5 - . . |"
        "b5 d6 f#6 . d6 . b5 . | a5 d6 f#6 . d6 . a5 . | g#5 - c#6 - f6 - c#6 - | b5 . g#5 . f5 . g#5 b5")),
    "BossUFO": song(150, "machine", flute, lead, verse=("Bm Bm G F# Bm Em F#7 Bm",
        "f#5 - - g5 f#5 - d5 - | b5 - - a#5 b5 - - . | d6 - - b5 g5 - b5 - | c#6 - a#5 - f#5 - . . |"
        "f#6 - - g6 f#6 - d6 - | e6 - b5 - g5 - b5 - | a#5 - c#6 - e6 - c#6 - | b5 - - - f#5 . b4 ."), bridge=("G A Bm F#m G Em F#7 F#7",
        "b5 b5 . d6 . g6 . d6 | c#6 c#6 . e6 . a6 . e6 | d6 - f#6 - b6 - f#6 - | c#6 - a5 - f#5 - . . |"
        "g5 b5 d6 b5 g6 - d6 . | g5 b5 e6 b5 g6 - e6 . | f#6 e6 c#6 a#5 f#5 . c#6 . | a#5 - - c#6 e6 - - .")),
    "BossVirus": song(166, "gallop", marimba, glock, verse=("Cm C# Cm G7 Cm Fm G7 Cm",
        "c5 d#5 g5 d#5 c6 . g5 . | c#5 f5 g#5 f5 c#6 . g#5 . | c6 g5 d#5 g5 c5 . d#5 . | b4 d5 f5 g5 b5 . d6 . |"
        "d#6 d6 c6 g5 d#5 . g5 . | f5 g#5 c6 g#5 f6 . c6 . | b5 . d6 . f6 d6 b5 g5 | c6 - . g5 c5 . . ."), bridge=("G# A# Cm Cm C# G# G7 G7",
        "d#6 . c6 . g#5 . c6 d#6 | f6 . d6 . a#5 . d6 f6 | g6 - d#6 - c6 - g5 - | d#5 f5 g5 - c6 - . . |"
        "f5 g#5 c#6 f6 . c#6 g#5 . | d#5 g#5 c6 d#6 . c6 g#5 . | d6 . b5 . g5 . b5 d6 | f6 d6 b5 g5 f5 d5 b4 g4")),
    "Boss": song(156, "charge", lead, marimba, verse=("Cm Cm G# G Cm Cm Fm G",
        "c5 c5 . c5 d#5 . g5 . | f#5 g5 . d#5 c5 - . . | g#5 g#5 . g#5 c6 . g#5 . | g5 - d5 - b4 - d5 . |"
        "c5 c5 . c5 g5 . c6 . | b5 c6 . g5 d#5 - . . | f5 . g#5 . c6 . d6 c6 | b5 - - - g5 . b5 d6"), bridge=("G# A# Cm Cm Fm G# G G",
        "d#6 - - c6 g#5 - c6 - | d6 - - a#5 f5 - a#5 - | c6 - g5 - d#6 - d6 - | c6 - - - . g5 a#5 c6 |"
        "f6 - c6 - g#5 - f5 - | d#6 - c6 - g#5 - d#5 - | d6 . d6 . b5 . g5 . | f5 g5 g#5 b5 d6 - - .")),
}
