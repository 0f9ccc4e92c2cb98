"""The interface's icons: each function with a capital name becomes assets/UI/Icons/NAME.png, and is a motif too."""
import math

import cairo

from pen import BLUE, BROWN, CREAM, GOLD, GREEN, GREY, INK, LINE, ORANGE, PURPLE, RED, WHITE, heart, rgb, star

# ---- What is won and spent

def Coin(p):
    p.disc(50, 50, 38, GOLD)
    p.arc(50, 50, 27, 0, 360, 4, "#e09a1c", 0)
    p.shape(star(50, 51, 17, 8), "#e8a41f", line=0, shine=False)
    p.glint(34, 30, 9, 4)

def Gold(p):
    for x, y in ((8, 56), (46, 56), (27, 28)):
        p.shape([(x + 9, y), (x + 37, y), (x + 46, y + 26), (x, y + 26)], GOLD)
        p.glint(x + 16, y + 7, 6, 2.2, 0)

def Diamond(p):
    p.shape([(28, 18), (72, 18), (92, 42), (50, 88), (8, 42)], BLUE)
    p.shape([(36, 42), (64, 42), (50, 82)], "#9be0ff", line=0, shine=False)
    p.shape([(31, 24), (47, 24), (36, 38), (18, 39)], "#d6f4ff", line=0, shine=False)

def Map(p):
    p.shape([(10, 24), (36, 14), (64, 24), (90, 14), (90, 76), (64, 86), (36, 76), (10, 86)], CREAM)
    p.shape([(36, 18), (64, 27), (64, 82), (36, 73)], "#ecd3a2", line=0, shine=False)
    for x, y in ((22, 66), (34, 56), (46, 60)):
        p.disc(x, y, 3.4, INK, line=0, shine=False)
    for a, b in (((60, 38), (76, 54)), ((76, 38), (60, 54))):
        p.c.set_source_rgb(*rgb(RED)); p.c.set_line_width(8); p.c.move_to(*a); p.c.line_to(*b); p.c.stroke()

def Card(p):
    p.turned(-10).box(24, 12, 52, 76, 9, CREAM)
    p.box(32, 20, 36, 60, 5, PURPLE, line=0)
    p.shape(star(50, 50, 15, 7), GOLD, line=0)

def Reward(p):
    p.box(14, 44, 72, 44, 7, RED)
    p.box(8, 28, 84, 22, 7, RED)
    p.box(42, 28, 16, 60, 2, GOLD, line=0)
    p.curve((50, 28), [(20, 26, 22, 4, 38, 8), (46, 11, 50, 20, 50, 28)], GOLD, line=5)
    p.curve((50, 28), [(80, 26, 78, 4, 62, 8), (54, 11, 50, 20, 50, 28)], GOLD, line=5)

def Hammer(p):
    p.turned(40).box(43, 34, 14, 58, 6, BROWN)
    p.box(20, 10, 60, 30, 9, GREY)
    p.glint(36, 18, 11, 3, 0)

def Screw(p):
    p.turned(35).shape([(41, 40), (59, 40), (56, 78), (50, 92), (44, 78)], GREY)
    for y in (50, 60, 70):
        p.c.set_source_rgb(*rgb("#6d7685")); p.c.set_line_width(4); p.c.move_to(43, y + 3); p.c.line_to(57, y - 3); p.c.stroke()
    p.box(24, 14, 52, 26, 11, "#d3d9e2")
    p.box(34, 24, 32, 6, 3, "#6d7685", line=0, shine=False)

def FreeTicket(p):
    p.turned(-14).box(8, 28, 84, 44, 8, GREEN)
    for x in (8, 92):
        p.disc(x, 50, 7, INK, line=0, shine=False)
    p.shape(star(44, 50, 15, 7), CREAM, line=0)
    for y in (36, 46, 56, 66):
        p.disc(70, y - 1, 2.4, INK, line=0, shine=False)

def Skin(p):
    p.shape([(34, 16), (66, 16), (94, 34), (82, 54), (72, 48), (72, 86), (28, 86), (28, 48), (18, 54), (6, 34)], PURPLE)
    p.curve((38, 16), [(40, 32, 60, 32, 62, 16)], INK, line=0, shine=False)
    heart(p, 50, 58, 12, CREAM, line=0)

def Sugar(p):
    p.shape([(30, 50), (8, 30), (14, 70)], ORANGE)
    p.shape([(70, 50), (92, 30), (86, 70)], ORANGE)
    p.disc(50, 50, 25, "#ff7fa8")
    p.arc(50, 50, 14, -60, 150, 5, WHITE, 0)
    p.glint(40, 38, 6, 3)

def Key(p):
    p.turned(45).box(44, 40, 12, 52, 4, GOLD)
    p.box(52, 66, 20, 9, 3, GOLD)
    p.box(52, 81, 16, 9, 3, GOLD)
    p.box(45, 42, 10, 48, 3, GOLD, line=0, shine=False)
    p.disc(50, 26, 21, GOLD)
    p.disc(50, 26, 6, INK, line=0, shine=False)

def Drug(p):  # a test tube, with a gene in it: a round flask would heal
    tube = p.turned(24)
    tube.box(27, 14, 46, 82, 22, "#d9f3ff")
    tube.box(31, 34, 38, 58, 18, GREEN, line=0)
    for y, half in ((44, 11), (56, 4), (68, 11), (80, 6)):
        tube.box(50 - half, y - 2, 2 * half, 4, 2, "#d8ffd0", line=0, shine=False)
    for side in (-1, 1):
        x = [50 + side * n for n in (13, -13)]
        tube.c.set_source_rgb(*rgb(WHITE))
        tube.c.set_line_width(6)
        tube.c.move_to(x[0], 40)
        tube.c.curve_to(x[0], 54, x[1], 52, x[1], 66)
        tube.c.curve_to(x[1], 76, x[0], 76, x[0], 84)
        tube.c.stroke()
    tube.box(20, 6, 60, 15, 6, BROWN)

def Token(p):
    p.shape(star(50, 50, 44, 37, 10), ORANGE)
    p.disc(50, 50, 24, CREAM, line=4)
    Slime_(p, 50, 52, 0.36, 3)

def Wing(p):
    p.curve((88, 20), [(60, 8, 16, 14, 8, 44), (14, 48, 18, 47, 22, 46), (18, 56, 22, 62, 28, 63),
                       (34, 63, 38, 61, 40, 60), (40, 74, 52, 80, 62, 74), (82, 64, 90, 40, 88, 20)], WHITE)
    for a in (((78, 30), (58, 26), (36, 34), (26, 44)), ((78, 42), (64, 40), (50, 48), (43, 58))):
        p.c.set_source_rgb(*rgb("#9db4d6")); p.c.set_line_width(5); p.c.move_to(*a[0]); p.c.curve_to(*a[1], *a[2], *a[3]); p.c.stroke()


# ---- The hero, and what happens to it

def Slime_(p, x, y, s, line=LINE):
    def at(*v):
        return tuple(x + (n - 50) * s if i % 2 == 0 else y + (n - 52) * s for i, n in enumerate(v))
    p.curve(at(50, 14), [at(72, 14, 92, 48, 90, 70), at(88, 88, 12, 88, 10, 70), at(8, 48, 28, 14, 50, 14)], "#7ee04f", line=line)
    for e in (38, 62):
        p.disc(*at(e, 54), 6.5 * s, INK, line=0, shine=False)
        p.disc(*at(e - 2, 51), 2.4 * s, WHITE, line=0, shine=False)

def Slime(p):
    Slime_(p, 50, 52, 1)
    p.glint(34, 32, 8, 4, -40)

def Dash(p):
    for y, x in ((34, 16), (54, 6), (74, 12)):
        p.stroke([(x, y), (x + 26, y)], 6, WHITE)
    Slime_(p, 62, 54, 0.8)

def Heart(p):
    heart(p, 50, 52, 42, RED)
    p.glint(30, 34, 8, 5, -40)

def Star(p):
    p.shape(star(50, 53, 41, 20), GOLD)

def Attack(p):
    p.turned(45).shape([(50, 4), (61, 18), (60, 62), (40, 62), (39, 18)], "#dbe4f0")
    p.shape([(50, 12), (50, 62), (41, 62), (41, 20)], WHITE, line=0, shine=False)
    p.box(45, 66, 10, 26, 4, BROWN)
    p.box(28, 60, 44, 12, 5, GOLD)

def Time(p):
    p.disc(50, 54, 36, WHITE)
    p.box(42, 6, 16, 10, 3, RED)
    p.c.set_source_rgb(*rgb(INK)); p.c.set_line_width(8)
    p.c.move_to(50, 34); p.c.line_to(50, 55); p.c.line_to(64, 63); p.c.stroke()

def Lock(p):
    bow = [(50 - 19 * math.cos(math.radians(a)), 32 - 19 * math.sin(math.radians(a))) for a in range(0, 181, 10)]
    p.stroke([(31, 50)] + bow + [(69, 50)], 8, GREY)
    p.box(18, 46, 64, 44, 11, GOLD)
    p.disc(50, 62, 7, INK, line=0, shine=False)
    p.box(46.5, 62, 7, 15, 3, INK, line=0, shine=False)


# ---- Signs

def Close(p):
    p.stroke([(24, 24), (76, 76)], 15, WHITE); p.stroke([(76, 24), (24, 76)], 15, WHITE)
    p.c.set_source_rgb(1, 1, 1); p.c.set_line_width(15); p.c.move_to(24, 24); p.c.line_to(76, 76); p.c.stroke()

def Check(p):
    p.stroke([(18, 54), (42, 76), (82, 26)], 16, WHITE)

def Plus(p):
    p.stroke([(50, 20), (50, 80)], 16, WHITE); p.stroke([(20, 50), (80, 50)], 16, WHITE)
    p.c.set_source_rgb(1, 1, 1); p.c.set_line_width(16); p.c.move_to(50, 20); p.c.line_to(50, 80); p.c.stroke()

def Minus(p):
    p.stroke([(20, 50), (80, 50)], 16, WHITE)

def Left(p):
    p.stroke([(62, 20), (32, 50), (62, 80)], 16, WHITE)

def Right(p):
    p.turned(180); Left(p)

def Up(p):
    p.turned(90); Left(p)

def Down(p):
    p.turned(-90); Left(p)

def Back(p):
    p.shape([(10, 48), (46, 14), (46, 34), (88, 34), (88, 62), (46, 62), (46, 82)], WHITE)

def Play(p):
    p.shape([(28, 16), (84, 50), (28, 84)], WHITE)

def Pause(p):
    p.box(20, 16, 22, 68, 6, WHITE); p.box(58, 16, 22, 68, 6, WHITE)

def Home(p):
    p.box(22, 44, 56, 42, 5, WHITE)
    p.shape([(50, 10), (92, 50), (8, 50)], RED)
    p.box(42, 60, 16, 26, 3, BROWN, line=0)

def Things(p):
    p.arc(50, 18, 12, 180, 360, 6, BROWN)
    p.box(16, 16, 68, 76, 20, ORANGE)
    p.box(29, 56, 42, 28, 7, CREAM)
    p.box(16, 16, 68, 30, 14, ORANGE)
    p.box(43, 38, 14, 15, 3, GOLD)

def Settings(p):
    teeth = []
    for i in range(8):
        for a, r in ((-14, 31), (-9, 43), (9, 43), (14, 31)):
            t = math.radians(i * 45 + a)
            teeth.append((50 + r * math.cos(t), 50 + r * math.sin(t)))
    p.shape(teeth, WHITE)
    p.disc(50, 50, 12, INK, line=0, shine=False)

def Info(p):
    p.disc(50, 50, 38, BLUE)
    p.disc(50, 31, 6.5, WHITE, line=0, shine=False)
    p.box(44, 43, 12, 30, 5, WHITE, line=0, shine=False)

def Sound(p):
    p.shape([(10, 36), (28, 36), (52, 14), (52, 86), (28, 64), (10, 64)], WHITE)
    p.arc(52, 50, 20, -48, 48, 8, WHITE, 5); p.arc(52, 50, 36, -48, 48, 8, WHITE, 5)

def Music(p):
    p.stroke([(34, 74), (34, 24), (78, 16), (78, 64)], 9, WHITE)
    p.disc(25, 75, 12, WHITE); p.disc(69, 66, 12, WHITE)
    p.c.set_source_rgb(1, 1, 1); p.c.set_line_width(9); p.c.move_to(34, 72); p.c.line_to(34, 24); p.c.line_to(78, 16); p.c.line_to(78, 62); p.c.stroke()


# ---- Status effects

def drop(p, color):
    p.curve((50, 8), [(62, 30, 82, 44, 82, 62), (82, 100, 18, 100, 18, 62), (18, 44, 38, 30, 50, 8)], color)

def DebuffThunder(p):
    p.shape([(60, 6), (20, 56), (45, 56), (38, 94), (80, 40), (54, 40)], "#ffe94a")

def DebuffFire(p):
    p.curve((52, 6), [(56, 28, 84, 38, 84, 63), (84, 100, 16, 100, 16, 63), (16, 50, 22, 40, 28, 32), (31, 38, 33, 41, 37, 43),
                      (36, 28, 42, 16, 52, 6)], "#f2602b")
    p.curve((51, 48), [(58, 60, 68, 64, 67, 74), (65, 91, 35, 91, 34, 74), (34, 64, 46, 60, 51, 48)], GOLD, line=0)

def DebuffIce(p):
    p.shape(star(50, 50, 44, 22, 6), "#bfeeff")
    p.shape(star(50, 50, 20, 10, 6), WHITE, line=0)

def DebuffWater(p):
    drop(p, BLUE)
    p.glint(36, 58, 10, 4.5, -65)

def DebuffToxin(p):
    p.disc(42, 62, 29, "#a6e04c"); p.disc(75, 36, 14, "#a6e04c"); p.disc(43, 16, 8, "#a6e04c")
    p.glint(32, 50, 9, 4)

def DebuffHypnotized(p):
    p.disc(50, 50, 40, "#c070f0")
    for turn, r in enumerate((6, 13, 20, 27)):
        p.arc(53.5 - 7 * (turn % 2), 50, r, 180 * turn, 180 * turn + 180, 7, WHITE, 0)

def DebuffChainPlague(p):
    p.box(32, 60, 36, 30, 8, "#c0e070"); p.disc(50, 42, 34, "#c0e070")
    p.disc(36, 45, 10, INK, line=0, shine=False); p.disc(64, 45, 10, INK, line=0, shine=False)
    p.shape([(50, 56), (56, 67), (44, 67)], INK, line=0, shine=False)


# ---- Buttons of pads and keys

def pad(color, sign):
    def draw(p):
        p.disc(50, 50, 40, color)
        c = p.c
        c.select_font_face("sans-serif", cairo.FONT_SLANT_NORMAL, cairo.FONT_WEIGHT_BOLD)
        c.set_font_size(62)
        e = c.text_extents(sign)
        c.move_to(50 - e.x_bearing - e.width / 2, 50 - e.y_bearing - e.height / 2)
        c.set_source_rgb(*rgb(INK))
        c.show_text(sign)
    return draw

PadSouth, PadEast, PadWest, PadNorth = pad(GREEN, "A"), pad(RED, "B"), pad(BLUE, "X"), pad(GOLD, "Y")

def KeyCap(p):
    p.box(10, 12, 80, 78, 14, "#cfc6d8"); p.box(19, 16, 62, 58, 10, WHITE, line=0)


def Finger(p):
    p.box(27, 6, 19, 58, 9.5, WHITE)
    p.curve((27, 60), [(18, 46, 4, 52, 12, 66), (20, 80, 30, 92, 42, 92), (54, 92, 62, 92, 68, 92), (84, 86, 86, 66, 85, 52),
                       (84, 42, 74, 42, 72, 46), (70, 36, 60, 36, 59, 43), (57, 33, 47, 33, 46, 40)], WHITE)
    p.box(30.5, 30, 12, 36, 2, WHITE, line=0, shine=False)


def Cursor(p):
    p.shape([(5, 5), (78, 46), (46, 54), (28, 86)], "#b6ff5c")


def StickBase(p):
    c = p.c
    c.arc(50, 50, 50, 0, 2 * math.pi)
    c.set_source_rgba(*rgb(INK), 0.3)
    c.fill_preserve()
    c.set_source_rgba(1, 1, 1, 0.85)
    c.set_line_width(2.2)
    c.stroke()
    for _ in range(4):
        c.move_to(45, 13); c.line_to(50, 8); c.line_to(55, 13)
        c.stroke()
        c.translate(100, 0); c.rotate(math.pi / 2)


def StickKnob(p):
    p.disc(50, 50, 46, CREAM, line=5); p.disc(50, 50, 28, "#f0d9b4", line=0, shine=False)


def Chosen(p):
    c = p.c
    for i, (x, y) in enumerate(((72, 28), (72, 72), (28, 72), (28, 28))):
        c.arc(x, y, 22, (i - 1) * math.pi / 2, i * math.pi / 2)
    c.close_path()
    c.set_source_rgb(1, 1, 1)
    c.set_line_width(12)
    c.stroke()


SIZES = {"Cursor": 36, "StickBase": 320}
# Reward lines and badges ask for resources by these names.
RESOURCES = {"Coin": "money", "Reward": "adsmoney"} | {
    n: n.lower() for n in ("Diamond", "Card", "Gold", "Hammer", "Screw", "Sugar", "Key", "Drug", "Token")}

ICONS = {n: f for n, f in dict(globals()).items() if callable(f) and n[0].isupper() and not n.endswith("_")}
