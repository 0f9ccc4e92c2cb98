"""The pictures of the store, put together of motifs and of the portraits of skins and wings."""
import math
import pathlib

import cairo

from catalogue import compose
from pen import WHITE, mixed, rgb

PORTRAITS = pathlib.Path(__file__).resolve().parents[2] / "assets/UI/Texture/UITexture/hecheng"


def picture_of(word):
    """A number is a skin, "Wing5" a wing; else one or two motifs, as in catalogue.txt."""
    if word.isdigit():
        return cairo.ImageSurface.create_from_png(PORTRAITS / f"icon/icon_pifu{word}.png")
    if word.startswith("Wing"):
        return cairo.ImageSurface.create_from_png(PORTRAITS / f"wing/icon_{word}.png")
    return compose(word.split())


def group(width, height, parts):
    """Each part is (word, x and y of its middle, its width), back to front."""
    surface = cairo.ImageSurface(cairo.FORMAT_ARGB32, width, height)
    for word, x, y, size in parts:
        c, part = cairo.Context(surface), picture_of(word)
        c.translate(x - size / 2, y - size / 2)
        c.scale(size / part.get_width(), size / part.get_width())
        c.set_source_surface(part)
        c.get_source().set_filter(cairo.FILTER_BEST)
        c.paint()
    return surface


def icon(word):
    return group(128, 128, [(word, 64, 64, 128)])


def heap(word, *rows):
    """So many in each row, from the top."""
    size = {1: 120, 2: 104, 3: 84, 4: 72, 5: 62}[max(rows)]
    return group(192, 160, [(word, 96 + (i - (count - 1) / 2) * size * 0.5, 80 + (row - (len(rows) - 1) / 2) * size * 0.38, size)
                            for row, count in enumerate(rows) for i in range(count)])


def rays(color, width=900, height=360, corner=30):
    surface = cairo.ImageSurface(cairo.FORMAT_ARGB32, width, height)
    c = cairo.Context(surface)
    for x, y, turn in ((width - corner, corner, -1), (width - corner, height - corner, 0), (corner, height - corner, 1), (corner, corner, 2)):
        c.arc(x, y, corner, turn * math.pi / 2, (turn + 1) * math.pi / 2)
    c.clip()
    c.set_source_rgb(*rgb(color))
    c.paint()
    c.set_source_rgb(*mixed(color, WHITE, 0.25))
    for ray in range(0, 28, 2):
        c.move_to(width / 2, height / 2)
        c.arc(width / 2, height / 2, width, ray * math.pi / 14, (ray + 1) * math.pi / 14)
        c.fill()
    return surface


def sparkling(word):
    return [("Sparkle/white", 60, 70, 54), ("Sparkle/white", 345, 210, 42), (word, 200, 140, 270 if word.startswith("Wing") else 210)]


# By package: its number, its colour, and what its picture shows.
PACKAGES = {
    "skin01": (1, "#7cc4ee", [("104", 135, 90, 180), ("102", 270, 90, 180), ("103", 95, 190, 185), ("101", 305, 190, 185)]),
    "skin02": (2, "#b995ee", [("105", 95, 120, 195), ("106", 305, 120, 195), ("107", 200, 170, 220)]),
    "auto": (3, "#6fd6c6", [("Broom", 80, 150, 140), ("Cogs", 325, 160, 130), ("Robot", 200, 140, 190)]),
    "master": (4, "#ffc95e", [("Nest", 75, 190, 130), ("Robot", 325, 185, 135), ("Slime", 200, 180, 180), ("Crown", 200, 72, 115)]),
    "wing01": (6, "#9fd4f5", sparkling("Wing5")),
    "wing02": (7, "#c3a6e8", sparkling("Wing6")),
    "wing03": (8, "#ffd9a0", sparkling("Wing7")),
    "vipToken": (9, "#f7b2c8", [("Token", 90, 175, 130), ("Token", 310, 175, 130), ("Token", 200, 135, 190)]),
}
ICONS = {
    "automerge": "Trio/pink Love", "autocollect": "Broom", "autoreload": "Robot", "eggslot": "Nest", "hatchtime": "Egg Fast",
    "vipToken": "Token Rise/green", "wing01": "Wing5", "wing02": "Wing6", "wing03": "Wing7",
    **{f"specialskin0{n}": f"10{n}" for n in range(1, 8)},
    **{"rewards_" + package: "Reward" for package in PACKAGES},
    **{"get_" + name.lower(): name for name in ("Coin", "Diamond", "Card", "Screw", "Sugar", "Token")},
    "shop": "Stall", "missions": "Scroll Star", "daily": "Calendar Reward", "rank": "Trophy", "cloud": "Cloud", "device": "Slime",
    "medal1": "Medal", "medal2": "Medal/steel", "medal3": "Medal/tan", "nap": "Slime Snooze",
}
HEAPS = {
    "card0": (1,), "card1": (2,), "card2": (3,), "card3": (2, 3), "card4": (2, 3, 4), "card5": (2, 3, 4, 5),
    **{name + str(n): rows for name in ("diamond", "coin", "screw") for n, rows in enumerate(((1,), (1, 2), (1, 2, 3)), 1)},
}


def pictures():
    """(name, what draws it)"""
    for name, word in ICONS.items():
        yield "icon_" + name, lambda word=word: icon(word)
    for name, rows in HEAPS.items():
        yield "icon_" + name, lambda name=name, rows=rows: heap(name[:-1].title(), *rows)
    for name, (number, color, parts) in PACKAGES.items():
        yield "bg_skin_" + name, lambda parts=parts: group(400, 280, parts)
        yield f"bg_cashpackage{number}", lambda color=color: rays(color)
