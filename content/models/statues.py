"""Statues: a figure for each of the four kinds, in each of the three metals. An id is 45, the kind and the grade."""
from _building import *

METALS = [(Gloss("#c9824a"), WOOD_DARK), (Gloss("#dfe7ec"), STEEL), (Gloss("#8fb4f0"), GOLD)]


def pedestal(trim):
    return group(box(2.5, 2.5, .14, CONCRETE, corner=.3), box(1.9, 1.9, .16, "#bdbab0", corner=.25).up(.14), box(1.2, 1.2, .55, PAPER, top=(1.05, 1.05)).up(.3), box(1.25, 1.25, .1, trim).up(.85),
                 block(.5, .04, .24, GOLD).at(0, -.57, .45), (cylinder(.16, .14, BRICK, top=.2) + boulder(.2, "#4f9a45", 1).up(.18)).at(1, 1, .14).around(4))


def figure(metal, left_hand, right_hand):
    """Somebody who looks along x, with his hands there."""
    def arm(side, hand):
        return pipe([(0, side * .3, 1.02), (hand[0] / 2, side * .44, (hand[2] + .9) / 2), hand], .07, metal)
    return group(pipe([(0, .13, 0), (0, .1, .6)], .1, metal).pair(), box(.34, .46, .55, metal, top=(.32, .54)).up(.55), ball(.17, metal).up(1.28), arm(1, left_hand), arm(-1, right_hand))


def guardian(metal):
    shield = box(.1, .62, .95, metal, top=(.1, .7)) + star(.2, PAPER, .05).pitch(90).at(.06, 0, .55)
    return group(figure(metal, (.3, .25, .8), (.15, -.45, .9)), dome(.2, metal).up(1.32), shield.at(.36, .2, 0), rod((.15, -.48, 0), (.15, -.48, 1.7), .035, metal),
                 rod((.15, -.48, 1.7), (.15, -.48, 2), .08, metal, tip=.005))


def champion(metal):
    sword = rod((.3, -.45, 1.4), (.5, -.5, 2.2), .07, metal, tip=.01) + rod((.3, -.65, 1.48), (.34, -.27, 1.48), .04, metal)
    return group(figure(metal, (.1, .28, .6), (.3, -.45, 1.4)), box(.1, .6, .95, metal, top=(.08, .46), lean=.14).at(-.32, 0, .12), dome(.19, metal).up(1.32), sword)


def worker(metal):
    hammer = rod((.35, -.25, .85), (-.3, -.35, 1.45), .04, metal) + box(.2, .42, .22, metal).at(-.32, -.35, 1.36)
    return group(figure(metal, (.15, .42, .62), (.3, -.26, .9)), (dome(.19, metal) + cylinder(.26, .03, metal)).up(1.34), hammer, box(.36, .4, .34, metal, top=(.44, .3)).at(.3, .38, 0))


def strategist(metal):
    glass = rod((.15, 0, 1.3), (.75, -.05, 1.45), .045, metal, tip=.085)
    return group(figure(metal, (.05, .3, .6), (.42, -.06, 1.3)), box(.42, .54, .5, metal, top=(.34, .46)).up(.15), cylinder(.17, .14, metal, top=.24).up(1.38), glass)


for kind, shape in enumerate([guardian, champion, worker, strategist], 1):
    for grade, (metal, trim) in enumerate(METALS, 1):
        actor(4500 + 10 * kind + grade, part("body", pedestal(trim) + shape(metal).turn(-65).scale(.92 + .08 * grade).up(.95)), size=3, twin=False)
