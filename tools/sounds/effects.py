"""Every sound effect of the game, by its path under assets/Audio. Soft, round and short: things of wood, rubber and
jelly, with bells for what is won."""
import math

from synth import Synth

RATE = 22050
s = Synth(RATE)
tone, noise, bell, shape, mix, room, swell, warm = s.tone, s.noise, s.bell, s.shape, s.mix, s.room, s.swell, s.warm

SOFT = (1, 0.3, 0.12)
REED = (1, 0.5, 0.35, 0.2, 0.12)
WOOD = ((1, 1, 1), (2.6, 0.5, 2.5), (4.1, 0.2, 4))
GLASS = ((1, 1, 1), (2.01, 0.3, 1.5), (3.9, 0.25, 3), (6.1, 0.1, 5))
METAL = ((1, 1, 1), (1.47, 0.7, 1.2), (2.09, 0.6, 1.4), (2.56, 0.5, 1.8), (3.7, 0.4, 2.5))


def note(name):
    """The pitch of "a4", "c#5"."""
    place = {"c": 0, "d": 2, "e": 4, "f": 5, "g": 7, "a": 9, "b": 11}[name[0]] + name.count("#")
    return 440 * 2 ** ((place - 9) / 12 + int(name[-1]) - 4)


def knock(pitch, seconds=0.09, decay=45):
    return bell(seconds, pitch, WOOD, decay)


def blop(low, high, seconds=0.12):
    """A bubble: the pitch runs up and it is gone."""
    return shape(tone(seconds, low, high, SOFT, bend=0.7), 0.004, 18, seconds * 0.3)


def chimes(names, step, partials=GLASS, decay=6, seconds=0.7):
    return mix(*[(i * step, 1, bell(seconds, note(n), partials, decay)) for i, n in enumerate(names.split())])


def thump(high=150, low=45, seconds=0.25, decay=14):
    return shape(tone(seconds, high, low, (1, 0.2), bend=0.5), 0.002, decay)


def puff(seconds, low, high, end_low=None, end_high=None, decay=12):
    return shape(noise(seconds, low, high, end_low, end_high), 0.004, decay)


def whoosh(seconds, low, high, power=1.6):
    half = seconds / 2
    return swell(noise(half, low, low * 2.5, high, high * 2) + noise(half, high, high * 2, low, low * 2.5), power)


def boom(size):
    """An explosion: a thump, then rubble."""
    return room(
        warm(
            mix(
                (0, 1.2, thump(190 / size, 38, 0.4 * size, 9 / size)),
                (0, 1.6, puff(0.5 * size, 60, 3800, 50, 500, 9 / size)),
                (0.05, 0.5, puff(0.4 * size, 300, 2400, 200, 800, 10 / size)),
            ),
            2,
        ),
        0.4,
    )


def crack(pitch, seconds):
    """One dry shot."""
    return mix((0, 1, thump(pitch, 90, seconds, 42)), (0, 0.9, puff(seconds, 600, 5500, 300, 1600, 45)))


def volley(count, step, sound):
    return mix(*[(i * step, 1, sound()) for i in range(count)])


def squeak(low, high, seconds=0.14):
    """A small voice."""
    return shape(tone(seconds, low, high, REED, (38, 0.015), 0.6), 0.012, 9, seconds * 0.5)


def engine(pitch, seconds, wobble):
    rumble = tone(seconds, pitch, None, (1, 0.8, 0.5, 0.45, 0.3, 0.2), (wobble, 0.03))
    return mix((0, 1, rumble), (0, 0.8, noise(seconds, 80, 500)))


# ---- Interface and rewards

EFFECTS = {
    # path: (loudness, sound)
    "Button2": (0.16, lambda: mix((0, 1, knock(620, 0.07, 60)), (0.012, 0.5, blop(500, 900, 0.06)))),
    "UI/hover": (0.07, lambda: knock(900, 0.04, 90)),
    "UI/open": (0.14, lambda: mix((0, 0.6, whoosh(0.22, 300, 1400)), (0.06, 1, blop(330, 760, 0.12)))),
    "UI/close": (0.12, lambda: mix((0, 0.6, whoosh(0.18, 250, 900)), (0.02, 1, blop(700, 330, 0.1)))),
    "UI/count": (0.08, lambda: bell(0.06, 1700, GLASS, 60)),
    "UI/powerup": (0.2, lambda: room(chimes("g5 c6 e6 g6 c7", 0.055, decay=7), 0.5)),
    "weapon/ready": (0.15, lambda: room(chimes("e6 b6 e7", 0.045, decay=10, seconds=0.4), 0.3)),
    "weapon/release": (0.22, lambda: mix((0, 1, whoosh(0.3, 500, 2200)), (0.02, 1, blop(420, 1300, 0.18)), (0, 0.6, crack(520, 0.12)))),
    "warning": (0.2, lambda: mix(
        (0, 1, shape(tone(0.13, note("e4"), None, REED), 0.006, 10, 0.07)),
        (0.15, 1, shape(tone(0.2, note("c4"), None, REED), 0.006, 10, 0.08)))),
    "getmoney": (0.17, lambda: room(mix((0, 0.7, bell(0.12, note("b5"), GLASS, 12)), (0.07, 1, bell(0.45, note("e6"), GLASS, 9))), 0.3)),
    "getprop": (0.19, lambda: room(mix((0, 0.6, blop(400, 900, 0.09)), (0.05, 1, chimes("e5 a5 c#6", 0.06, decay=8, seconds=0.5))), 0.4)),
    "order": (0.18, lambda: room(chimes("e6 g6 e6 a6 g6 b6 a6 c7 b6 d7", 0.06, decay=14, seconds=0.25), 0.3)),
    "barget": (0.2, lambda: room(mix((0, 1, bell(0.9, note("a5"), GLASS, 5)), (0, 0.5, bell(0.9, note("e6"), GLASS, 6))), 0.5)),
    "buyOk": (0.2, lambda: room(mix((0, 0.8, puff(0.05, 2500, 7000, decay=50)), (0.03, 0.7, bell(0.2, 2350, METAL, 18)), (0.1, 1, chimes("c6 e6 g6", 0.07, decay=8))), 0.4)),
    "buy/buy_goobin": (0.2, lambda: room(mix((0, 1, blop(260, 620)), (0.1, 1, blop(330, 820)), (0.2, 0.9, squeak(620, 1150)), (0.26, 0.4, chimes("e6 a6", 0.06))), 0.3)),
    "buildsuccess": (0.21, lambda: room(mix(
        (0, 1, knock(330)), (0.13, 1, knock(390)), (0.26, 1.1, knock(330)),
        (0.42, 0.9, chimes("c5 e5 g5 c6", 0.07, WOOD, 7)), (0.63, 0.7, chimes("e6 g6", 0.0, decay=5, seconds=0.9))), 0.5)),
    "expand": (0.17, lambda: mix((0, 1, whoosh(0.45, 250, 1500)), (0.1, 0.8, tone_up()))),
    "openbox": (0.2, lambda: room(mix(
        (0, 0.7, shape(tone(0.16, 190, 320, REED, (60, 0.04)), 0.03, 14, 0.08)), (0.15, 1, knock(300, 0.1, 35)),
        (0.2, 0.8, chimes("g5 b5 d6 g6 b6", 0.05, decay=7)), (0.2, 0.3, puff(0.5, 3000, 8000, decay=7))), 0.5)),
    "equip": (0.18, lambda: mix((0, 1, bell(0.06, 900, METAL, 50)), (0.07, 1, knock(520, 0.08, 50)), (0.075, 0.7, bell(0.16, 1350, METAL, 28)))),
    "levelgetkey": (0.2, lambda: room(mix((0, 0.6, bell(0.08, 2900, METAL, 35)), (0.06, 0.6, bell(0.1, 3300, METAL, 30)), (0.14, 1, chimes("d6 g6 b6 d7", 0.08, decay=5, seconds=0.9))), 0.6)),
    "victory_pop": (0.24, lambda: room(mix(
        (0, 1, chord("c4 g4 c5 e5", 0.16)), (0.17, 1, chord("c4 g4 c5 e5", 0.12)), (0.3, 1, chord("d4 a4 d5 f#5", 0.2)),
        (0.52, 1.15, chord("g4 b4 d5 g5", 0.9)), (0.52, 0.5, chimes("g5 b5 d6 g6 b6 d7", 0.06, decay=5)),
        (0.5, 0.7, thump(120, 60, 0.3)), (0.5, 0.35, puff(0.8, 3000, 9000, decay=5))), 0.6)),
    "levelfail": (0.2, lambda: room(mix(
        (0, 1, reed("g4", 0.22)), (0.25, 1, reed("f#4", 0.22)), (0.5, 1, reed("f4", 0.22)),
        (0.75, 1.1, shape(tone(0.8, note("e4"), note("d#4"), REED, (5.5, 0.02)), 0.02, 4, 0.35)), (0.75, 0.4, thump(100, 50, 0.3))), 0.5)),
    "passpart": (0.21, lambda: room(mix(
        (0, 1, chimes("c5 e5 g5 c6", 0.09, WOOD, 7)), (0.36, 0.9, chimes("e6 c6 e6", 0.09, decay=6)), (0.3, 0.4, puff(0.5, 3000, 8000, decay=7))), 0.5)),
    "rebirth": (0.2, lambda: room(mix(
        (0, 0.6, swell(tone(0.9, 220, 660, SOFT, (7, 0.01)), 1)), (0, 0.5, whoosh(0.9, 500, 3000)),
        (0.35, 0.7, chimes("a4 c#5 e5 a5 c#6 e6 a6", 0.075, decay=5))), 0.6)),
    "Revive heal 1": (0.19, lambda: room(mix((0, 0.8, chimes("f5 a5 c6 f6", 0.09, decay=4, seconds=1)), (0, 0.35, swell(tone(0.8, 350, 700, SOFT), 1))), 0.6)),
    "hostage": (0.19, lambda: mix((0, 1, squeak(520, 900, 0.12)), (0.13, 1, squeak(760, 1300, 0.18)))),
    "push": (0.2, lambda: mix((0, 1, thump(240, 70, 0.18, 20)), (0, 0.8, puff(0.14, 200, 2500, 150, 900, 25)), (0.02, 0.5, blop(300, 800, 0.1)))),
    "unloadarmor": (0.13, lambda: mix((0, 1, bell(0.06, 1200, METAL, 55)), (0.035, 0.8, knock(480, 0.05, 70)))),
    # Buildings of the home base greet with their own voice
    "tankbase": (0.15, lambda: s.fade(mix((0, 1, engine(48, 0.7, 9)), (0.1, 1.2, bell(0.3, 420, METAL, 16))), 0.05, 0.3)),
    "cleanbase": (0.16, lambda: mix((0, 1, whoosh(0.22, 900, 3500)), (0.24, 1, whoosh(0.22, 900, 3500)), (0.46, 0.5, chimes("a6 e7", 0.06)))),
    "holebase": (0.19, lambda: room(mix((0, 1, shape(tone(0.6, 420, 70, SOFT, (9, 0.05)), 0.02, 4, 0.3)), (0, 0.6, whoosh(0.6, 200, 900))), 0.5)),
    "carbase": (0.15, lambda: s.fade(shape(tone(0.75, 70, 210, (1, 0.8, 0.6, 0.5, 0.35, 0.2), (24, 0.02), 0.8), 0.04, 4, 0.4), 0, 0.2)),
    "emergebase": (0.18, lambda: mix(*[(i * 0.075, 1, blop(180 + 55 * (i * 3 % 7), 460 + 90 * (i * 3 % 7), 0.1)) for i in range(8)])),
    "storebase": (0.18, lambda: room(mix((0, 1, bell(0.5, note("e6"), METAL, 8)), (0.13, 1, bell(0.8, note("c6"), METAL, 6))), 0.5)),
    # ---- The slime
    "eat": (0.18, lambda: mix((0, 0.8, puff(0.05, 500, 3000, decay=40)), (0.03, 1, blop(420, 190, 0.11)))),
    "slime/merge_tap": (0.17, lambda: blop(280, 640, 0.11)),
    "slime/merge_leave": (0.19, lambda: room(mix((0, 1, blop(240, 900, 0.16)), (0.1, 0.6, chimes("c6 g6", 0.06))), 0.4)),
    "slime/swallow": (0.22, lambda: room(mix((0, 0.8, whoosh(0.2, 300, 1800)), (0.1, 1, shape(tone(0.26, 620, 130, SOFT, (28, 0.06)), 0.01, 9, 0.12)), (0.34, 1, blop(160, 380, 0.14))), 0.25)),
    "slime/leap": (0.21, lambda: mix((0, 1, shape(tone(0.28, 190, 980, SOFT, (18, 0.03), 0.8), 0.008, 9, 0.12)), (0, 0.5, puff(0.12, 500, 3500, decay=25)))),
    "slime/hop": (0.09, lambda: mix((0, 1, blop(210, 340, 0.07)), (0, 0.3, puff(0.04, 300, 1500, decay=50)))),
    "slime/move": (0.06, lambda: mix((0, 1, blop(210, 340, 0.07)), (0.29, 0.8, blop(180, 300, 0.07)), (0.5, 0, puff(0.085, 300, 1500)))),
    "slime/hurt": (0.2, lambda: mix((0, 1, squeak(900, 420, 0.16)), (0, 0.7, puff(0.08, 300, 2500, decay=30)))),
    "slime/die": (0.21, lambda: room(mix((0, 1, shape(tone(0.5, 700, 90, SOFT, (16, 0.06)), 0.01, 6, 0.2)), (0.3, 0.8, blop(130, 80, 0.2)), (0.42, 0.5, blop(300, 500, 0.08))), 0.4)),
    # ---- Bodies
    "body/step_metal": (0.08, lambda: mix((0, 1, thump(120, 60, 0.08, 45)), (0, 0.35, bell(0.07, 520, METAL, 55)))),
    "body/dash": (0.16, lambda: whoosh(0.3, 400, 2600, 1.2)),
    "body/land": (0.17, lambda: mix((0, 1, thump(110, 42, 0.2, 20)), (0, 0.7, puff(0.14, 150, 1200, decay=25)))),
    "body/die": (0.21, lambda: mix((0, 0.8, puff(0.13, 500, 3200, 300, 1200, 24)), (0, 1, blop(640, 170, 0.12)), (0.08, 1, blop(340, 1150, 0.1)))),
    "body/engine": (0.12, lambda: s.endless(engine(52, 1.2, 10))),
    # ---- Weapons and what they hit
    "tankAttack": (0.26, lambda: boom(1.3)),
    "weapon/explosion": (0.24, lambda: boom(1.0)),
    "weapon/explosion_small": (0.2, lambda: boom(0.6)),
    "carAttack": (0.2, lambda: mix((0, 1, thump(260, 70, 0.14, 24)), (0, 0.7, bell(0.12, 390, METAL, 35)), (0, 0.6, puff(0.07, 400, 3000, decay=40)))),
    "weapon/shot": (0.17, lambda: mix((0, 1, thump(420, 90, 0.09, 38)), (0, 0.9, puff(0.1, 500, 5000, 300, 1500, 38)))),
    "weapon/shot_small": (0.13, lambda: mix((0, 1, shape(tone(0.07, 1100, 380, SOFT), 0.001, 45)), (0, 0.5, puff(0.05, 1000, 6000, decay=60)))),
    "weapon/shotgun": (0.21, lambda: room(warm(mix((0, 1.1, thump(300, 60, 0.18, 20)), (0, 1.3, puff(0.22, 300, 4500, 150, 900, 20)))), 0.2)),
    "weapon/cannon": (0.23, lambda: room(warm(mix((0, 1.3, thump(200, 42, 0.32, 12)), (0, 0.9, puff(0.2, 120, 2200, 80, 500, 18)))), 0.3)),
    "weapon/throw": (0.13, lambda: whoosh(0.2, 350, 1500)),
    "weapon/burst": (0.16, lambda: volley(3, 0.07, lambda: crack(460, 0.08))),
    "weapon/gatling": (0.13, lambda: mix((0, 1, crack(300, 0.06)), (0, 0.3, bell(0.04, 1250, METAL, 70)))),
    "weapon/gatling_burst": (0.15, lambda: volley(4, 0.16, lambda: mix((0, 1, crack(300, 0.1)), (0, 0.3, bell(0.05, 1250, METAL, 60))))),
    "weapon/rocket": (0.19, lambda: mix((0, 1, thump(170, 55, 0.16, 20)), (0.02, 1.3, puff(0.5, 300, 1500, 900, 5000, 6)))),
    "weapon/flame": (0.11, lambda: swell(mix((0, 1, noise(0.24, 120, 900)), (0, 0.25, crackle(0.24))), 0.8)),
    "weapon/flame_long": (0.13, lambda: s.fade(mix((0, 1, noise(1.1, 120, 1100)), (0, 0.35, crackle(1.1))), 0.06, 0.3)),
    "weapon/can": (0.16, lambda: volley(3, 0.06, lambda: mix((0, 1, blop(170, 420, 0.07)), (0, 0.45, bell(0.09, 640, METAL, 40))))),
    "weapon/fizz": (0.14, lambda: mix((0, 1, blop(520, 160, 0.07)), (0.02, 0.7, puff(0.35, 3000, 9000, decay=10)))),
    "weapon/pop": (0.15, lambda: mix((0, 1, blop(420, 1100, 0.05)), (0, 0.4, puff(0.04, 900, 4000, decay=70)))),
    "weapon/water": (0.13, lambda: s.fade(mix((0, 1, noise(1.6, 900, 6000)), *[(0.11 * i, 0.5, blop(500 + 130 * (i * 3 % 5), 1100, 0.06)) for i in range(13)]), 0.04, 0.7)),
    "weapon/rap": (0.12, lambda: mix((0, 1, shape(tone(0.11, 420, 300, (1, 0.9, 0.8, 0.5, 0.4)), 0.01, 14, 0.03)), (0, 0.5, puff(0.04, 4000, 9000, decay=60)))),
    "weapon/honk": (0.18, lambda: mix((0, 1, shape(tone(0.24, 470, 410, (1, 0.8, 0.9, 0.6, 0.4), (28, 0.02)), 0.015, 6, 0.05)), (0, 0.9, knock(420, 0.14, 26)))),
    "weapon/spit": (0.14, lambda: mix((0, 0.5, bell(0.1, 330, METAL, 35)), (0.01, 1, blop(260, 780, 0.08)))),
    "weapon/bonk": (0.21, lambda: room(mix((0, 1, knock(420, 0.18, 22)), (0, 0.9, thump(220, 70, 0.14, 24))), 0.2)),
    "weapon/blade": (0.14, lambda: mix((0, 1, whoosh(0.2, 1200, 4500, 2)), (0.05, 0.12, bell(0.3, 2600, METAL, 12)))),
    "weapon/slice": (0.16, lambda: mix((0, 1, puff(0.12, 2500, 9000, 900, 3000, 28)), (0, 0.3, bell(0.16, 1900, METAL, 26)))),
    "weapon/punch": (0.2, lambda: warm(mix((0, 1.2, thump(190, 60, 0.11, 30)), (0, 0.8, puff(0.04, 300, 1800, decay=70))), 2)),
    "weapon/keys": (0.15, lambda: mix((0, 0.6, whoosh(0.16, 500, 2000)), *[(0.03 + 0.022 * i, 1, knock(1100 + 190 * (i * 3 % 7), 0.03, 110)) for i in range(10)])),
    "weapon/scratch": (0.14, lambda: volley(3, 0.028, lambda: puff(0.05, 1500, 6000, 700, 2500, 50))),
    "weapon/slam": (0.25, lambda: room(warm(mix((0, 1.5, thump(130, 34, 0.45, 8)), (0, 0.9, puff(0.35, 90, 1200, 60, 400, 11)), (0, 0.5, knock(180, 0.15, 24))), 2), 0.35)),
    "weapon/chomp": (0.2, lambda: mix((0, 1, knock(760, 0.04, 80)), (0.015, 1, puff(0.1, 400, 3000, decay=30)), (0.05, 1, blop(340, 130, 0.13)))),
    "weapon/laser": (0.14, lambda: s.fade(mix((0, 1, tone(0.8, 330, None, (0.6, 1, 0.4, 0.3), (31, 0.012))), (0, 0.3, noise(0.8, 2000, 5000))), 0.01, 0.2)),
    "weapon/beam": (0.17, lambda: shape(tone(0.25, 1500, 420, (1, 0.4, 0.2), (45, 0.03)), 0.003, 11, 0.05)),
    "skill/drone": (0.12, lambda: mix((0, 1, s.fade(tone(0.45, 260, 620, REED, (38, 0.04)), 0.08, 0.2)), (0.3, 0.6, blop(1200, 1600, 0.06)))),
    "skill/ghost": (0.12, lambda: room(mix((0, 1, swell(tone(0.4, 620, 1150, SOFT, (9, 0.04)))), (0, 0.4, whoosh(0.3, 900, 2200))), 0.4)),
    "skill/flashbulb": (0.12, lambda: mix((0, 1, puff(0.05, 2000, 8000, decay=60)), (0.02, 0.5, shape(tone(0.18, 2200, 3400), 0.01, 16)))),
    "skill/hatch": (0.13, lambda: mix((0, 1, knock(1100, 0.04, 90)), (0.05, 0.8, knock(1400, 0.04, 90)), (0.1, 0.9, blop(900, 1900, 0.1)))),
    "skill/splat": (0.18, lambda: mix((0, 1, blop(760, 190, 0.16)), (0, 0.9, puff(0.22, 500, 3200, 300, 900, 15)), (0.1, 0.4, blop(500, 950, 0.07)))),
    "skill/fort": (0.15, lambda: mix(*[(i * 0.07, 1, knock(pitch)) for i, pitch in enumerate((440, 550, 660))], (0.22, 0.8, blop(500, 1100, 0.09)))),
    "skill/fall_apart": (0.12, lambda: mix(*[(i * 0.06, 1 - i * 0.15, knock(pitch)) for i, pitch in enumerate((700, 520, 610, 420))], (0, 0.5, puff(0.2, 500, 2500)))),
    "skill/pylon": (0.14, lambda: room(mix((0, 0.6, tone_up()), (0.25, 1, chimes("e5 b5", 0.1))), 0.3)),
    "skill/subwoofer": (0.17, lambda: warm(mix((0, 1, thump(260, 70, 0.3, 10)), (0, 0.6, shape(tone(0.25, 520, 300, REED, (24, 0.08)), 0.004, 12))), 2.5)),
    "skill/smile": (0.14, lambda: room(mix((0, 0.6, blop(700, 1300, 0.1)), (0.06, 1, chimes("e6 g#6 b6", 0.05, decay=10, seconds=0.4))), 0.3)),
    "skill/walker": (0.2, lambda: mix((0, 1, thump(200, 60)), (0, 0.9, bell(0.35, 420, METAL, 12)), (0.15, 0.6, puff(0.3, 2500, 7000, decay=9)), (0.25, 0.5, chord("c5 g5", 0.25)))),
    "weapon/swing": (0.13, lambda: whoosh(0.16, 700, 3200, 2)),
    "weapon/swing_heavy": (0.17, lambda: whoosh(0.28, 250, 1500, 2)),
    "weapon/hit": (0.15, lambda: mix((0, 1, blop(560, 210, 0.07)), (0, 0.7, puff(0.05, 250, 1500, 200, 600, 55)))),  # a slap on jelly: shots crack
    "weapon/hit_metal": (0.15, lambda: mix((0, 0.7, knock(540, 0.07, 50)), (0, 0.8, bell(0.16, 980, METAL, 30)))),
    "weapon/critical": (0.17, lambda: mix((0, 1, blop(820, 260, 0.1)), (0, 0.5, puff(0.06, 900, 5000, decay=45)), (0.01, 0.7, bell(0.22, 1560, METAL, 20)))),
    "weapon/shield": (0.17, lambda: room(mix((0, 1, bell(0.4, 620, GLASS, 9)), (0, 0.4, bell(0.3, 930, METAL, 14))), 0.4)),
    "weapon/reload": (0.13, lambda: mix((0, 1, knock(700, 0.04, 80)), (0.11, 1, bell(0.07, 980, METAL, 50)), (0.2, 1, knock(420, 0.06, 60)))),
    "weapon/fire": (0.13, lambda: s.fade(mix((0, 1, noise(1.2, 150, 900)), (0, 0.5, crackle(1.2))), 0.03, 0.4)),
    "weapon/ice": (0.17, lambda: room(chimes("b6 f#7 d7 a7", 0.028, GLASS, 12, 0.4), 0.4)),
    "weapon/poison": (0.15, lambda: mix(*[(i * 0.055, 1, blop(150 + 40 * (i * 2 % 5), 300 + 60 * (i * 2 % 5), 0.09)) for i in range(5)])),
    "weapon/thunder": (0.21, lambda: room(warm(mix((0, 1, puff(0.09, 1500, 9000, decay=26)), (0.04, 1.2, puff(0.5, 80, 2500, 60, 300, 8)), (0.02, 0.6, shape(tone(0.1, 1900, 200, REED), 0.001, 25)))), 0.4)),
    "weapon/charge": (0.15, lambda: s.fade(tone(0.8, 180, 760, SOFT, (14, 0.02)), 0.3, 0.05)),
    # ---- The world
    "skill/thunderbolt": (0.2, lambda: room(warm(mix((0, 1.3, puff(0.07, 1500, 9000, decay=40)), (0.02, 1, puff(0.45, 300, 4000, 120, 900, 8)), (0, 0.7, crackle(0.25)))), 0.4)),
    "skill/meteor_fall": (0.1, lambda: s.fade(mix((0, 1, noise(0.5, 1200, 4000, 400, 1400)), (0, 0.25, tone(0.5, 1700, 600, SOFT))), 0.3, 0.03)),
    "skill/meteor": (0.22, lambda: mix((0, 1, boom(1.1)), *[(0.1 + 0.06 * i, 0.25, knock(420 + 130 * (i * 3 % 5))) for i in range(5)])),
    "skill/frost": (0.13, lambda: mix((0, 0.8, puff(0.25, 3000, 8000, decay=14)), (0, 0.6, chimes("e7 b6 g6", 0.035, decay=18, seconds=0.25)))),
    "skill/chain": (0.13, lambda: mix(*[(0.08 * i, 1 - 0.2 * i, shape(tone(0.08, 1500 + 300 * i, 600, REED, (90, 0.25)), 0.002, 25)) for i in range(3)], (0, 1, crackle(0.25)))),
    "skill/arcane": (0.15, lambda: room(mix((0, 1, shape(tone(0.3, 1100, 420, SOFT, (26, 0.06)), 0.004, 10)), (0.02, 0.5, chimes("d6 g#6", 0.05, decay=12, seconds=0.35))), 0.5)),
    "skill/verdict": (0.14, lambda: room(mix((0, 0.6, whoosh(0.12, 1500, 3500)), (0.09, 1, bell(0.6, note("a5"), METAL, 7))), 0.5)),
    "skill/shield_up": (0.12, lambda: room(swell(tone(0.35, 440, 1320, SOFT, (30, 0.02))), 0.3)),
    "skill/shield_break": (0.2, lambda: room(mix((0, 1, shape(tone(0.3, 1300, 300, REED), 0.002, 11)), *[(0.02 * i, 0.5, bell(0.25, 1500 + 410 * (i * 3 % 5), GLASS, 18)) for i in range(5)]), 0.3)),
    "skill/bubbles": (0.13, lambda: mix(*[(0.07 * i, 1, blop(420 + 110 * i, 900 + 220 * i, 0.09)) for i in range(4)])),
    "skill/bubble_pop": (0.16, lambda: mix((0, 1, blop(600, 1700, 0.06)), (0.03, 0.8, puff(0.22, 900, 5000, decay=16)))),
    "skill/coin": (0.1, lambda: mix((0, 0.6, crack(700, 0.05)), (0.01, 1, bell(0.16, note("e7"), METAL, 24)))),
    "skill/jackpot": (0.2, lambda: mix((0, 1, boom(0.7)), (0.05, 0.4, chimes("c7 e7 g6 d7 b6 e7", 0.05, METAL, 20, 0.2)))),
    "skill/box": (0.1, lambda: mix((0, 1, blop(400, 1000)), *[(0.2 + 0.1 * i, 0.4, knock(900 + 50 * i, 0.05, 70)) for i in range(10)], (1.25, 0.7, chimes("g5 c6", 0.07, decay=10, seconds=0.4)))),
    "world/door": (0.18, lambda: room(mix((0, 1, shape(noise(0.5, 90, 700), 0.08, 6, 0.25)), (0.45, 1.3, thump(120, 50, 0.2, 18)), (0.45, 0.6, knock(240, 0.1, 35))), 0.4)),
    "world/break_wood": (0.19, lambda: mix((0, 1, knock(260, 0.1, 30)), (0.02, 0.8, knock(410, 0.08, 40)), (0.05, 0.7, knock(330, 0.1, 35)), (0.09, 0.5, knock(560, 0.07, 50)), (0, 0.8, puff(0.16, 400, 4000, decay=22)))),
    "world/break_stone": (0.2, lambda: mix((0, 1, thump(160, 55, 0.18, 20)), (0, 1.1, puff(0.3, 150, 2500, 100, 700, 13)), (0.07, 0.7, puff(0.12, 300, 2000, decay=26)), (0.14, 0.5, puff(0.12, 300, 1600, decay=26)))),
    "world/break_glass": (0.17, lambda: mix((0, 0.8, puff(0.08, 3000, 9000, decay=35)), *[(0.012 * i, 0.6, bell(0.25, 2100 + 530 * (i * 5 % 7), GLASS, 22)) for i in range(7)])),
    "world/rocket": (0.11, lambda: room(s.fade(warm(mix((0, 1, noise(2.2, 60, 500, 120, 2600)), (0, 0.6, tone(2.2, 45, 150, (1, 0.6, 0.4), (13, 0.03))))), 0.25, 0.9), 0.3)),
    "world/spring": (0.17, lambda: shape(tone(0.35, 260, 720, SOFT, (22, 0.09)), 0.004, 8, 0.08)),
    "world/magnet": (0.15, lambda: s.fade(tone(0.5, 300, 900, SOFT, (20, 0.05)), 0.05, 0.2)),
    "world/countdown": (0.18, lambda: bell(0.25, note("a4"), WOOD, 14)),
    "world/start": (0.22, lambda: room(chord("a4 e5 a5", 0.6), 0.4)),
    "world/alarm": (0.2, lambda: mix(*[(i * 0.32, 1, shape(tone(0.28, 560, 760, REED), 0.02, 8, 0.18)) for i in range(3)])),
}


def reed(name, seconds):
    return shape(tone(seconds, note(name), None, REED, (5.5, 0.006)), 0.015, 8, seconds * 0.6)


def chord(names, seconds):
    """Small brass."""
    brass = (1, 0.7, 0.5, 0.35, 0.2, 0.1)
    return mix(*[(0.004 * i, 1, shape(tone(seconds, note(n), None, brass, (5, 0.003)), 0.012, 5, seconds * 0.55)) for i, n in enumerate(names.split())])


def tone_up():
    return swell(tone(0.3, 300, 800, SOFT), 1)


def crackle(seconds):
    import synth

    return mix((0, 0, [0.0] * s.count(seconds)), *[(synth.chance.uniform(0, seconds - 0.05), synth.chance.uniform(0.3, 1.5), puff(0.012, 800, 6000, decay=250)) for _ in range(26)])
