"""The colours of all models, and the small things that many of them have."""
import math
import random

from builder.modelling import *

INK, DEEP, SLATE, STEEL, MIST, PAPER, SAND = "#1b2630", "#2b3946", "#43535f", "#6f8290", "#a5b6c0", "#eef0e8", "#e6d5a8"
CONCRETE, PAVING, ASPHALT, EARTH, KHAKI = "#cfccbf", "#b3b2a6", "#5d666c", "#a98a5c", "#c2ab74"
OLIVE, OLIVE_DARK, OLIVE_LIGHT = "#7c8c4e", "#56653a", "#9aa866"
WOOD, WOOD_DARK, RUST, BRICK, SKIN = "#c08f55", "#82592f", "#a9603a", "#c9825a", "#f0bc90"
YELLOW, ORANGE, RED, GREEN = "#f2b634", "#ee8232", "#d5503c", "#5aa05a"
GOLD, OIL, CRYSTAL, METAL, GLASS = Gloss("#ffc93c"), Gloss("#2a2733"), Gloss("#6cb8ec"), Gloss("#c3d0d8"), Gloss("#8fdcf0")
WINDOW, LAMP, SPARK, FIRE, EMBER = Gloss("#35607c"), Glow("#ffe9a0"), Glow("#7df0ff"), Glow("#ffd04a"), Glow("#ff7a2a")
FOAM = Glow("#e4f6fb")


def wave(t):
    """Once to and fro between -1 and 1 while t goes from 0 to 1."""
    return sin(360 * t)


def wheel(radius, width, hub=MIST):
    """Around the y axis."""
    return group(rod((0, -width / 2, 0), (0, width / 2, 0), radius, INK), rod((0, -width / 2 - .01, 0), (0, width / 2 + .01, 0), radius * .5, hub))


def barrel(length, radius, colour=SLATE, brake=True, name="fire1"):
    """A gun along x, with its muzzle marked."""
    return group(rod((0, 0, 0), (length, 0, 0), radius, colour), rod((0, 0, 0), (length * .35, 0, 0), radius * 1.4, colour),
                 brake and rod((length - radius * 2.6, 0, 0), (length, 0, 0), radius * 1.45, DEEP),
                 rod((length, 0, 0), (length + .004, 0, 0), radius * .75, INK), mark(name, length))


def missile(length, radius, tip=RED):
    return rod((0, 0, 0), (length * .7, 0, 0), radius, PAPER) + rod((length * .7, 0, 0), (length, 0, 0), radius, tip, tip=.005)


def rocket_pod(length, columns, rows, gap, colour=TEAM, name="fire1"):
    """Along x, around the origin."""
    tips = rod((0, 0, 0), (gap * .7, 0, 0), gap * .38, PAPER, tip=gap * .1).row(columns, y=gap).row(rows, z=gap).up(-gap * (rows - 1) / 2)
    height, width = gap * (rows + .4), gap * (columns + .4)
    return group(box(length, width, height, colour).up(-height / 2), block(.06, width + .02, height + .02, DEEP).at(length / 2 - .02, 0, -height / 2 - .01),
                 tips.at(length / 2), mark(name, length / 2 + gap))


def crate(size=.3, colour=WOOD):
    return box(size, size, size, colour) + block(size + .015, size * .18, size + .008, WOOD_DARK).row(2, y=size * .55)


def drum(colour=RED, size=1):
    return (cylinder(.12, .32, colour) + cylinder(.128, .025, DEEP).row(2, z=.13).up(.08) + cylinder(.09, .325, SLATE)).scale(size)


def aerial(height, light=RED):
    return rod((0, 0, 0), (0, 0, height), .022, SLATE, tip=.012) + ball(.04, Glow(light)).up(height)


def star(radius, colour=PAPER, thickness=.015):
    """Lying flat."""
    return prism([(radius, 0), (radius * .3, radius * .23), (0, 0), (radius * .3, -radius * .23)], thickness, colour).around(5, 135)


def boulder(radius, colour, seed, height=.8):
    """A rough stone that lies on the ground."""
    chance = random.Random(seed)
    reach = [chance.uniform(.8, 1.1) for _ in range(7)]
    start = chance.uniform(0, 360)
    return loft([[(radius * r * size * cos(start + 360 * i / 7), radius * r * size * sin(start + 360 * i / 7), radius * height * z * chance.uniform(.85, 1.15))
                  for i, r in enumerate(reach)] for size, z in ((.92, 0), (1, .45), (.72, .98), (.25, 1.2))], colour)


def scattered(count, radius, seed):
    """Places (x, y) within a circle, evenly but not in rows."""
    return [(radius * ((i + .5) / count) ** .5 * cos(137.5 * i + seed * 50), radius * ((i + .5) / count) ** .5 * sin(137.5 * i + seed * 50)) for i in range(count)]


def recoiling(gun, kick=.14):
    """A shot of gun(how far it is thrown back); it ends at rest."""
    return clip(.09, gun(kick), gun(0))
