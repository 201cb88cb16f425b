"""Ships' hulls, for the navy and for the harbour. The ground is their waterline."""
from _kit import *


def outline(length, width, bow=.32):
    x, y = length / 2, width / 2
    half = [(x - length * bow * .4, y * .6), (x - length * bow, y), (-x * .75, y), (-x, y * .75)]
    return [(x, 0), *half, *[(a, -b) for a, b in reversed(half)]]


def hull(length, width, height, colour=MIST, deck=SLATE, bow=.32):
    shape = outline(length, width, bow)
    return group(prism(outline(length * .9 + .14, width * .9 + .14, bow), .012, FOAM), prism(shape, height * .4, TEAM, top=.945, bottom=.9),
                 prism(shape, height * .6, colour, bottom=.94).up(height * .4), prism(outline(length - .16, width - .1, bow), .012, deck).up(height))


def bridge(length, width, height, colour=PAPER):
    return group(box(length, width, height, colour, top=(length * .9, width * .92)), block(length * .6, width * .97, height * .26, WINDOW).at(length * .18, 0, height * .55),
                 box(length * 1.02, width * 1.04, .05, TEAM).up(height))


def funnel(radius, height):
    return (cylinder(radius, height, MIST) + cylinder(radius * 1.04, height * .25, TEAM).up(height * .55) + cylinder(radius * .8, .02, INK).up(height)).scale(1.3, 1, 1)


def mast(height):
    return aerial(height) + rod((0, -.16, height * .7), (0, .16, height * .7), .016, SLATE)
