"""Reads motifs.txt and catalogue.txt, which explain their words, and puts a catalogue picture together."""
import math
import pathlib
import sys

import cairo

from interface import ICONS
from pen import BLUE, BROWN, CREAM, GOLD, GREEN, GREY, INK, LINE, ORANGE, PURPLE, RED, SIZE, WHITE, Pen, rgb, star

HERE = pathlib.Path(__file__).parent
COLORS = dict(gold=GOLD, red=RED, green=GREEN, blue=BLUE, cream=CREAM, purple=PURPLE, orange=ORANGE, white=WHITE, grey=GREY,
              brown=BROWN, ink=INK, lime="#7ee04f", pink="#ff8fb8", ice="#bfeeff", yellow="#ffe94a", teal="#3fc9b8",
              navy="#4a63c4", slate="#6d7685", night="#54466b", tan="#e8b878", cocoa="#7d4f36", steel="#dbe4f0",
              skin="#f6c79b", moss="#4c9a58", wine="#b83a5e")
INNER, OUTER = 2.2, 4.6  # pixels: the dark line between a motif's shapes, and what is added around the whole
WHOLE, MAIN, SECOND = (64, 64, 116), (57, 57, 102), (95, 95, 54)  # pixels: middle and width of a motif's place


def lines(name):
    return [line for line in (HERE / name).read_text().splitlines() if line.strip() and not line.startswith("#")]


def read_motifs():
    """name: (its own colour, its shapes as lists of words)"""
    motifs = {}
    for line in "\n".join(lines("motifs.txt")).replace("\n\t", " ").splitlines():
        head, shapes = line.split(":", 1)
        name, *color = head.split()
        if name in motifs or name in ICONS:
            sys.exit(f"motifs.txt: there are two motifs {name}")
        motifs[name] = (color[0] if color else None, [shape.split() for shape in shapes.split(";")])
    return motifs


MOTIFS = read_motifs()


def pairs(numbers):
    return list(zip(numbers[::2], numbers[1::2]))


def smooth(points, closed):
    """Many points on a curve through the given ones."""
    ring = points[-1:] + points + points[:2] if closed else points[:1] + points + points[-1:]
    curve = []
    for four in zip(ring, ring[1:], ring[2:], ring[3:]):
        for t in (step / 10 for step in range(11)):
            curve.append(tuple(b + t * (c - a + t * (2 * a - 5 * b + 4 * c - d + t * (3 * (b - c) + d - a))) / 2
                               for a, b, c, d in zip(*four)))
    return curve


def draw_shape(pen, kind, numbers, color, flat):
    line = {"line": 0 if flat else LINE}
    fill = line | {"shine": not flat}
    match kind:
        case "disc" | "oval" | "box": getattr(pen, kind)(*numbers, color, **fill)
        case "poly": pen.shape(pairs(numbers), color, **fill)
        case "blob": pen.shape(smooth(pairs(numbers), True), color, **fill)
        case "star": pen.shape(star(*numbers[:4], int(numbers[4])), color, **fill)
        case "line": pen.stroke(pairs(numbers[1:]), numbers[0], color, **line)
        case "wave": pen.stroke(smooth(pairs(numbers[1:]), False), numbers[0], color, **line)
        case "arc": pen.arc(*numbers, color, **line)
        case _: sys.exit(f"motifs.txt: there is no shape '{kind}'")


def draw_eyes(pen, x, y, gap, r):
    for eye in (x - gap, x + gap):
        pen.oval(eye, y, r, r * 1.2, INK, line=0, shine=False)
        pen.disc(eye - r * 0.3, y - r * 0.45, r * 0.38, WHITE, line=0, shine=False)


def draw_part(pen, word, x, y, size, turn=0):
    """Another motif as a part of this one."""
    ink = pen.ink
    pen.c.save()
    pen.c.translate(x, y)
    pen.c.rotate(math.radians(turn))
    pen.c.scale(size / 100, size / 100)
    pen.c.translate(-50, -50)
    pen.ink *= 100 / size
    draw_motif(pen, word)
    pen.ink = ink
    pen.c.restore()


def draw_motif(pen, word):
    """`word` is "Name" or "Name/colour"."""
    name, _, chosen = word.partition("/")
    if name in ICONS:
        return ICONS[name](pen)
    if name not in MOTIFS:
        sys.exit(f"there is no motif {name}")
    own, shapes = MOTIFS[name]
    main = chosen or own
    for kind, *words in shapes:
        if kind == "use":
            draw_part(pen, words[0].replace("*", main or ""), *map(float, words[1:]))
        elif kind == "turn":
            pen.turned(float(words[0]))
        elif kind == "glint":
            pen.glint(*map(float, words), 7, 3.4)
        elif kind == "eyes":
            draw_eyes(pen, *map(float, words))
        else:
            color = main if words[-1] == "*" else words[-1]
            for side in (1, -1) if kind.endswith("2") else (1,):
                pen.c.save()
                pen.c.transform(cairo.Matrix(xx=side, x0=50 - 50 * side))
                draw_shape(pen, kind.strip(".2"), [float(w) for w in words[:-1]], COLORS.get(color, color), kind[0] == ".")
                pen.c.restore()


def extent(word):
    """x, y, width and height of a motif in its field."""
    pen = Pen(SIZE)
    record = cairo.RecordingSurface(cairo.CONTENT_COLOR_ALPHA, None)
    pen.c, pen.ink = cairo.Context(record), INNER / LINE
    pen.c.set_line_join(cairo.LINE_JOIN_ROUND)
    pen.c.set_line_cap(cairo.LINE_CAP_ROUND)
    draw_motif(pen, word)
    return record.ink_extents()


def stick_on(canvas, word, x, y, width):
    """A motif that fills its place, with the thick line around it."""
    left, top, w, h = extent(word)
    scale = (width - OUTER) / max(w, h)
    pen = Pen(SIZE)
    pen.c.set_matrix(cairo.Matrix(scale, 0, 0, scale, x - (left + w / 2) * scale, y - (top + h / 2) * scale))
    pen.ink = INNER / LINE / math.sqrt(scale)
    draw_motif(pen, word)
    canvas.set_source_rgb(*rgb(INK))
    for turn in (step * math.pi / 12 for step in range(24)):
        for reach in (OUTER, OUTER / 2):
            canvas.mask_surface(pen.surface, reach * math.cos(turn), reach * math.sin(turn))
    canvas.set_source_surface(pen.surface)
    canvas.paint()


def compose(recipe):
    picture = cairo.ImageSurface(cairo.FORMAT_ARGB32, SIZE, SIZE)
    for word, place in zip(recipe, (MAIN, SECOND) if len(recipe) > 1 else (WHOLE,)):
        stick_on(cairo.Context(picture), word, *place)
    return picture


def entries():
    """(beginning of the path, key, its one or two motifs). No two keys may look alike."""
    made = {}
    for line in lines("catalogue.txt"):
        if line.startswith("["):
            place = line.strip("[]")
            continue
        line, _, branches = line.partition(":")
        found = [(key, recipe) for key, *recipe in map(str.split, line.split(","))]
        family, (motif, *_) = found[0]
        found += [(f"{family}_Branch{n:02}", [motif, second]) for n, second in enumerate(branches.split(), 1)]
        for key, recipe in found:
            if made.setdefault(tuple(recipe), key) != key:
                sys.exit(f"catalogue.txt: {key} would look like {made[tuple(recipe)]}")
            yield place, key, recipe
