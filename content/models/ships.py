"""The navy. Turrets turn about the ship's middle, where the game expects their muzzles."""
from _hulls import *


def gunboat(id, body, deck, turret):
    actor(id, part("hull", body, directions=32),
          part("turret", turret(0).up(deck), WEAPON, 32, shadow=False, attack=recoiling(lambda kick: turret(kick).up(deck))))


def small_turret(kick):
    return group(cylinder(.2, .05, DEEP), box(.38, .34, .2, TEAM, top=(.26, .26), corner=.08).up(.04), barrel(.48, .032).at(.12 - kick * .6, 0, .15))


def twin_turret(kick):
    return group(box(.62, .52, .26, TEAM, top=(.44, .4), lean=-.05, corner=.1), barrel(.75, .042).pitch(10).at(.2 - kick, .1, .13).pair())


gunboat("patrol_boat", group(hull(2, .74, .26, PAPER, WOOD), bridge(1, .5, .26).at(-.08, 0, .26), hoop(.09, .03, ORANGE).at(-.78, 0, .3),
                             cylinder(.05, .08, DEEP).at(.7, 0, .26), aerial(.45).at(-.88, .18, .26)), .57, small_turret)
gunboat("destroyer", group(hull(3.1, .92, .34), box(1.6, .62, .2, MIST).at(-.15, 0, .34), bridge(.95, .56, .24).at(.08, 0, .52), funnel(.12, .3).at(-.72, 0, .52),
                           small_turret(0).unmarked().at(.9, 0, .34), rocket_pod(.36, 3, 1, .11, SLATE).unmarked().pitch(20).at(-1.2, 0, .46)), .81, twin_turret)

FLIGHT_DECK = group(prism([(1.95, .36), (1.2, .66), (-1.85, .66), (-1.85, -.66), (1.2, -.66), (1.95, -.36)], .08, ASPHALT),
                    block(.24, .04, .085, PAPER).row(8, x=.44), block(3, .035, .085, YELLOW).at(-.3, .58).pair(), block(.12, .7, .086, TEAM).at(1.8))
CARRIER = group(hull(3.8, 1.15, .4), FLIGHT_DECK.up(.4), (bridge(.7, .3, .42, MIST) + funnel(.08, .2).at(-.18, 0, .45) + mast(.5).at(.12, 0, .45)).at(-.3, .72, .42),
                [mark("child", x, -.08, .48) for x in (-1.2, 0, 1.15)], mark("fire1", 1.6, 0, .5))
actor("carrier", part("deck", CARRIER, BODY | WEAPON, 32))


def submarine(depth):
    boat = group(ball(.36, SLATE).scale(3.5, 1, 1), block(1.5, .2, .03, STEEL).up(.33), box(.6, .26, .42, TEAM, top=(.48, .2), corner=.1).at(.1, 0, .3),
                 box(.16, .62, .04, DEEP).at(.16, 0, .52), pipe([(.16, 0, .7), (.16, 0, .98), (.25, 0, .98)], .025, MIST), aerial(.22).at(-.02, 0, .7),
                 profile([(-1.3, 0), (-1, 0), (-1.16, .46), (-1.3, .46)], .05, TEAM), cylinder(.08, .03, YELLOW).row(2, x=1.2).up(.345))
    return group(boat.up(-depth), mark("fire1", 1.1, 0, .05))


actor("submarine", part("body", submarine(.04) + cylinder(.42, .012, FOAM).scale(3.15, 1, 1), BODY | WEAPON, 32))
actor("submarine_under", part("body", group(submarine(.48), cylinder(.34, .008, Glow("#2a6486")).scale(3.5, 1, 1),
                                            cylinder(.19, .014, FOAM).scale(2, 1, 1).at(.06)), BODY | WEAPON, 32))

FAN = group(hoop(.22, .05, TEAM), block(.4, .06, .02, DEEP).around(2, 45), block(.06, .4, .02, DEEP).turn(45), ball(.06, YELLOW)).pitch(90)
HOVERCRAFT = group(pipe([(.6, .3, .15), (.8, 0, .15), (.6, -.3, .15), (-.72, -.36, .15), (-.72, .36, .15), (.6, .3, .15)], .17, DEEP),
                   box(1.6, .78, .18, KHAKI, corner=.2).up(.2), bridge(.75, .56, .22, SAND).at(.1, 0, .38), FAN.at(-.7, .25, .62).pair(), block(.06, .06, .25, DEEP).at(-.66, .25, .36).pair())
gunboat("hovercraft", HOVERCRAFT, .65, small_turret)


def wake(t):
    """Two rows of foam that drift apart and melt."""
    ages = [(i + t) / 6 for i in range(6)]
    return group(cylinder(.02 + .13 * sin(180 * age ** .6), .01, FOAM).scale(1.8, 1, 1).turn(-16).at(.5 - 2.3 * age, .36 + .42 * age) for age in ages).pair()


actor("spray", part("body", clip(.12, map(wake, steps(3))), directions=16, shadow=False, outline=False), twin=False)
