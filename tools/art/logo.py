"""The title's logo, in strokes of slime: one for each language, in a field of 300 x 100."""
import cairo

from catalogue import draw_part, pairs, smooth
from pen import WHITE, Pen, rgb

WIDTH, HEIGHT = 1024, 400  # pixels
DEEP, SHADE = "#2c4a1c", "#4fae35"

# (width, "round" or "straight", points); a drip is a short stroke with a drop at its end.
LATIN = dict(
    width=17, hero=(129, 17, 40), drips=[(34, 88, 101), (97, 86, 97), (196, 86, 103), (268, 87, 98)],
    round=[(68, 20, 48, 11, 25, 20, 26, 40, 50, 51, 68, 66, 58, 85, 36, 88, 18, 77), (161, 58, 176, 44, 192, 48, 196, 64, 196, 86),
           (196, 58, 209, 44, 224, 48, 228, 64, 228, 86), (258, 66, 288, 63, 286, 47, 268, 43, 255, 57, 257, 79, 272, 88, 289, 82)],
    straight=[(97, 12, 97, 86), (129, 52, 129, 86), (161, 45, 161, 86)])
CHINESE = dict(
    width=8.5, hero=(296, 6, 30), drips=[(86, 90, 100), (150, 92, 102), (214, 90, 99)],
    round=[(50, 8, 50, 48, 42, 76, 14, 91), (26, 58, 52, 80, 88, 90), (146, 66, 132, 80, 112, 88), (154, 66, 168, 80, 189, 88),
           (222, 9, 217, 38, 211, 60), (211, 60, 226, 71, 236, 84), (235, 31, 231, 62, 210, 90),
           (255, 14, 270, 14, 287, 14), (287, 14, 286, 58, 282, 86, 271, 90)],
    straight=[(20, 23, 81, 23, 81, 47, 20, 47, 20, 23), (112, 17, 188, 17), (134, 8, 134, 26), (166, 8, 166, 26), (118, 38, 182, 38),
              (112, 64, 188, 64), (150, 29, 150, 92), (130, 47, 134, 55), (170, 47, 166, 55), (205, 31, 235, 31),
              (255, 14, 250, 75, 295, 75), (242, 45, 296, 45), (268, 26, 272, 33), (267, 56, 271, 63)])


def draw(letters):
    pen = Pen(1)
    pen.surface = cairo.ImageSurface(cairo.FORMAT_ARGB32, WIDTH, HEIGHT)
    c = pen.c = cairo.Context(pen.surface)
    c.scale(WIDTH / 332, WIDTH / 332)
    c.translate(10, 12)
    c.set_line_join(cairo.LINE_JOIN_ROUND)
    c.set_line_cap(cairo.LINE_CAP_ROUND)
    width = letters["width"]
    strokes = [smooth(pairs(s), False) for s in letters["round"]] + [pairs(s) for s in letters["straight"]]
    strokes = [(s, width) for s in strokes]
    for x, top, end in letters["drips"]:
        strokes += [([(x, top), (x, end)], width * 0.4), ([(x, end), (x, end + 1)], width * 0.58)]
    ramp = cairo.LinearGradient(0, 5, 0, 100)
    ramp.add_color_stop_rgb(0, *rgb("#dcff8a"))
    ramp.add_color_stop_rgb(1, *rgb("#86e63f"))
    solid = lambda color: cairo.SolidPattern(*rgb(color))
    # (paint, share of the width, plus so much, shift): shadow, line, underside, body, shine
    for paint, share, plus, shift in ((solid(DEEP), 1, 10, (0, 4)), (solid(DEEP), 1, 10, (0, 0)), (solid(SHADE), 1, 0, (0, 0)),
                                      (ramp, 0.78, 0, (-0.04 * width, -0.08 * width)),
                                      (cairo.SolidPattern(*rgb(WHITE), 0.55), 0.16, 0, (-0.17 * width, -0.2 * width))):
        c.set_source(paint)
        for points, own in strokes:
            for x, y in points:
                c.line_to(x + shift[0], y + shift[1])
            c.set_line_width(own * share + plus)
            c.stroke()
    pen.ink = 0.45
    draw_part(pen, "Slime", *letters["hero"], 8)
    return pen.surface


LOGOS = {"Logo": LATIN, "LogoChinese": CHINESE}
