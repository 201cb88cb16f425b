"""What stands in the water."""
from _building import *
from _hulls import bridge, funnel, hull, mast

QUAY = .3


def pier(length, width, stage):
    piles = cylinder(.09, QUAY + .1, WOOD_DARK if stage == 1 else SLATE) + cylinder(.15, .01, FOAM)
    planks = block(.02, width - .06, .125, WOOD_DARK).row(int(length / .25), x=.25)
    return group((box(length, width, .12, (WOOD, CONCRETE, "#8d979c")[stage - 1]) + (planks if stage == 1 else NOTHING)).up(QUAY - .12),
                 piles.row(int(length / .8) + 1, x=(length - .15) / int(length / .8)).row(2, y=width))


def container(colour):
    return box(.95, .44, .42, colour) + block(.04, .46, .34, colour).row(7, x=.125).up(.04)


def dock(stage):
    crane = group(lattice(.36, .22, 1.7, YELLOW), box(.7, .55, .45, TEAM).up(1.7), block(.02, .4, .22, GLASS).at(.35, 0, 1.85), box(2, .15, .15, YELLOW).at(1).pitch(22).up(2),
                  rod((1.8, 0, 2.75), (1.8, 0, 1.5), .015, DEEP), crate(.36).at(1.8, 0, 1.2), box(.4, .45, .35, SLATE).at(-.5, 0, 1.75))
    lighthouse = group([cylinder(.36 - .035 * i, .42, (PAPER, RED)[i % 2], top=.325 - .035 * i).up(.42 * i) for i in range(4)], cylinder(.32, .05, DEEP).up(1.68),
                       cylinder(.17, .24, LAMP).up(1.73), cylinder(.28, .22, RED, top=.02).up(1.97))
    ashore = group(house(2.5, 1.5, .85, stage, gable=.5).at(-1.3, 1.8), gate(.8, .55).at(-1.3, 1.04), crane.turn(-75).at(1, 1.3), container(ORANGE).at(2.15, 2.3), stage > 1 and container(GREEN).at(2.15, 1.8),
                   stage > 2 and container(TEAM).at(2.15, 2.1, .42), (lighthouse if stage > 1 else lamp_post()).at(-2.2, -2.2), drum().row(3, y=.27).at(-2.3, -.3), crate(.36).at(2.3, -1.8))
    boat = (hull(2.2, .8, .26, PAPER, WOOD) + bridge(.7, .5, .3).at(-.1, 0, .26) + funnel(.09, .25).at(-.65, 0, .26)).turn(-90)
    return group(pier(5.6, 2.3, stage).at(0, 1.65), pier(3.3, 1.1, stage).turn(90).at(-2.25, -1.15), pier(3.3, .7, stage).turn(90).at(2.35, -1.15), ashore.up(QUAY), boat.at(-.6, -1.2))


def landing_ship(stage):
    well = group(block(2.1, 1.1, .02, ASPHALT), box(2.3, .12, .26, MIST).at(0, .62).pair(), block(.3, .06, .03, YELLOW).row(4, x=.5), box(.1, 1.1, .62, TEAM).pitch(-32).at(1.15))
    return group(hull(3.7, 1.6, .42, (OLIVE_LIGHT, MIST, PAPER)[stage - 1], bow=.14), well.at(.35, 0, .43), (bridge(.8, 1.15, .4 + .1 * stage) + mast(.6).up(.45 + .1 * stage)).at(-1.25, 0, .43),
                 stage > 1 and funnel(.11, .3).at(-1.4, .34, .9 + .1 * stage).pair(), stage > 2 and hoop(.1, .035, ORANGE).roll(90).row(3, x=.6).at(.2, -.8, .32)).turn(-90)


def anchorage(stage):
    buoy = group(cylinder(.24, .01, FOAM), cylinder(.17, .12, TEAM), cylinder(.1, .22 + .08 * stage, PAPER, top=.04).up(.12), ball(.06, LAMP).up(.37 + .08 * stage))
    floats = group(ball(.07, (ORANGE, PAPER)[i % 2]).at(.36 * i - 1.44) for i in range(9)) + rod((-1.8, 0, .01), (1.8, 0, .01), .015, SAND)
    return group(buoy.at(1.8, 1.8).around(4), floats.at(0, 1.8).around(4), stage > 1 and pier(2.6, .4, stage).at(0, 1.7), stage > 2 and pier(2.6, .4, stage).turn(90).at(-1.7))


for stage in STAGES:
    actor(7100 + stage, part("body", dock(stage)), size=6)
    actor(7200 + stage, part("body", landing_ship(stage)), size=4)
    actor(7300 + stage, part("body", anchorage(stage)), size=4)

actor("sail_ship", part("body", group(hull(2.6, 1, .36, PAPER, WOOD), bridge(1.4, .72, .3).at(-.15, 0, .36), bridge(.7, .56, .26).at(.1, 0, .7), funnel(.13, .4).at(-.55, 0, .7),
                                      mast(.7).at(.85, 0, .36), hoop(.09, .03, ORANGE).roll(90).row(3, x=.4).at(-.2, -.38, .48))), size=2, twin=False)
