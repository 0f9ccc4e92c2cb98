"""The one hand that draws all icons, in a field of 100 x 100, y down.

Every shape gets the look of the whole game by itself: a thick dark line around it, a lighter top and a darker bottom.
"""
import math

import cairo

SIZE = 128  # pixels
LINE = 7
INK = "#3d2a35"
GOLD, RED, GREEN, BLUE, CREAM, PURPLE, ORANGE, WHITE = (
    "#ffc933", "#f2545b", "#6fd06a", "#4fb7f0", "#fff0d2", "#a877e6", "#ff9b42", "#ffffff")
GREY, BROWN = "#b9c0cc", "#b5764a"


def rgb(text):
    return [int(text[i:i + 2], 16) / 255 for i in (1, 3, 5)]


def mixed(text, other, part):
    return [a + (b - a) * part for a, b in zip(rgb(text), rgb(other))]


class Pen:
    def __init__(self, size):
        self.ink = 1  # factor on the width of all dark lines
        self.surface = cairo.ImageSurface(cairo.FORMAT_ARGB32, size, size)
        self.c = cairo.Context(self.surface)
        self.c.scale(size / 108, size / 108)
        self.c.translate(4, 4)  # room for the lines
        self.c.set_line_join(cairo.LINE_JOIN_ROUND)
        self.c.set_line_cap(cairo.LINE_CAP_ROUND)

    def _finish(self, color, line=LINE, shine=True):
        """Fills the current path, lighter above and darker below, and draws the line around it."""
        c = self.c
        x0, y0, x1, y1 = c.path_extents()
        c.set_source_rgb(*rgb(INK))
        if line:
            c.set_line_width(line * 2 * self.ink)
            c.stroke_preserve()
        ramp = cairo.LinearGradient(0, y0, 0, y1)
        ramp.add_color_stop_rgb(0, *mixed(color, WHITE, 0.28 if shine else 0))
        ramp.add_color_stop_rgb(0.45, *rgb(color))
        ramp.add_color_stop_rgb(1, *mixed(color, INK, 0.22 if shine else 0))
        c.set_source(ramp)
        c.fill()

    def disc(self, x, y, r, color, **how):
        self.c.new_path()
        self.c.arc(x, y, r, 0, 2 * math.pi)
        self._finish(color, **how)

    def oval(self, x, y, w, h, color, **how):
        c = self.c
        c.save()
        c.translate(x, y)
        c.scale(w, h)
        c.new_path()
        c.arc(0, 0, 1, 0, 2 * math.pi)
        c.restore()
        self._finish(color, **how)

    def box(self, x, y, w, h, r, color, **how):
        c = self.c
        c.new_path()
        for cx, cy, a in ((x + w - r, y + r, -90), (x + w - r, y + h - r, 0), (x + r, y + h - r, 90), (x + r, y + r, 180)):
            c.arc(cx, cy, r, math.radians(a), math.radians(a + 90))
        c.close_path()
        self._finish(color, **how)

    def shape(self, points, color, **how):
        """A polygon; the round line joints make it soft."""
        self.c.new_path()
        for p in points:
            self.c.line_to(*p)
        self.c.close_path()
        self._finish(color, **how)

    def curve(self, start, parts, color, **how):
        self.c.new_path()
        self.c.move_to(*start)
        for p in parts:
            self.c.curve_to(*p)
        self.c.close_path()
        self._finish(color, **how)

    def stroke(self, points, width, color, line=LINE):
        """A thick line with the dark one around it."""
        c = self.c
        for w, ink in ((width + 2 * line * self.ink, INK), (width, color))[0 if line else 1:]:
            c.new_path()
            for p in points:
                c.line_to(*p)
            c.set_source_rgb(*rgb(ink))
            c.set_line_width(w)
            c.stroke()

    def arc(self, x, y, r, a, b, width, color, line=LINE):
        c = self.c
        for w, ink in ((width + 2 * line * self.ink, INK), (width, color))[0 if line else 1:]:
            c.new_path()
            c.arc(x, y, r, math.radians(a), math.radians(b))
            c.set_source_rgb(*rgb(ink))
            c.set_line_width(w)
            c.stroke()

    def glint(self, x, y, w, h, turn=-30):
        """A highlight."""
        c = self.c
        c.save()
        c.translate(x, y)
        c.rotate(math.radians(turn))
        c.scale(w, h)
        c.new_path()
        c.arc(0, 0, 1, 0, 2 * math.pi)
        c.restore()
        c.set_source_rgba(1, 1, 1, 0.75)
        c.fill()

    def turned(self, degrees):
        self.c.translate(50, 50)
        self.c.rotate(math.radians(degrees))
        self.c.translate(-50, -50)
        return self


def star(x, y, outer, inner, count=5, turn=-90):
    return [(x + (outer, inner)[i % 2] * math.cos(math.radians(turn + i * 180 / count)),
             y + (outer, inner)[i % 2] * math.sin(math.radians(turn + i * 180 / count))) for i in range(2 * count)]


def heart(p, x, y, s, color, **how):
    p.curve((x, y + 0.85 * s), [
        (x - 1.5 * s, y - 0.05 * s, x - 0.95 * s, y - 1.1 * s, x, y - 0.4 * s),
        (x + 0.95 * s, y - 1.1 * s, x + 1.5 * s, y - 0.05 * s, x, y + 0.85 * s)], color, **how)
