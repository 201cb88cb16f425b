"""The places of the world map. They are modelled as large as a base's buildings, and shown at about half of that."""
from _building import *

SMALL = .47
ROCK = "#a39782"


def place(name, solid, sides=OWN, scale=SMALL):
    still(name, solid.scale(scale), sides)


def yard(colour, size=4.7):
    return box(size, size, .14, colour, corner=.7)


def rampart(size, colour, height=.5):
    """With a tower at each corner, and a gate in the side that is lit."""
    tower = group(cylinder(.36, height + .38, colour, top=.31), cylinder(.42, .42, TEAM, top=.04).up(height + .38))
    arch = box(1.1, .42, height + .3, colour) + box(1.24, .54, .12, TEAM).up(height + .3) + block(.56, .44, height, INK)
    return group(box(size, .2, height, colour).at(0, size / 2).around(4), tower.at(size / 2, size / 2).around(4), arch.at(0, -size / 2))


def banner(height):
    return pole(height) + flag(.2, 1.9).up(height - .05)


def keep(stage, height):
    return group(house(1.5, 1.5, height, stage, floors=round(height / .6)), box(.9, .9, .36, GLASS, top=(1.1, 1.1), corner=.18).up(height + .12),
                 box(1.26, 1.26, .2, TEAM, top=(.9, .9), corner=.24).up(height + .48), star(.34, GOLD).up(height + .68))


def town(stage):
    ground = yard(("#cdb583", CONCRETE, "#8d979c")[stage - 1])
    houses = group(house(1.5, 1, .75, stage, gable=.45).turn(90).at(1.1, .8), house(1.2, .9, .6, stage, gable=.4).at(-.95, -.95), silo(.36, .5 + .25 * stage).at(1.1, -.95))
    middle = house(1.7, 1.3, 1.25, stage, gable=.6, floors=2) if stage == 1 else keep(stage, .5 + .55 * stage)
    fence = rampart(3.9, walls(stage), .3 + .1 * stage) if stage > 1 else box(3.6, .12, .28, WOOD).at(0, 2.1).around(3, -90) + box(1.1, .12, .28, WOOD).row(2, x=2.5).at(0, -2.1)
    return ground + group(fence, houses, middle.at(-.75, .75), stage > 2 and chimney(.16, 2).at(.3, 1.5), stage == 1 and banner(2).at(1.75, 1.75)).up(.14)


def gun():
    return group(cylinder(.5, .3, STEEL, top=.42), box(.62, .54, .3, TEAM, top=(.46, .42)).up(.3), barrel(.85, .07).unmarked().at(.2, 0, .46)).turn(-60)


def fort(stage):
    bunker = group(box(2.3, 2.1, .55 + .25 * stage, (OLIVE_LIGHT, STEEL)[stage - 1], top=(1.6, 1.4), corner=.4), gun().scale(1.25).up(.55 + .25 * stage), gate(.5, .4).at(0, -1.02))
    lookout = group(lattice(.34, .22, 1.5, WOOD_DARK), box(.8, .8, .32, WOOD).up(1.5), box(1, 1, .34, TEAM, top=(.1, .1)).up(1.95), rod((.34, .34, 1.8), (.34, .34, 1.96), .03, DEEP).around(4))
    tent = box(1.2, 1, .25, OLIVE) + box(1.3, 1.1, .5, TEAM, top=(1.2, .02)).up(.25)
    fence = sandbags(9).scale(1.4).at(0, -2.1).around(4) if stage == 1 else rampart(3.9, STEEL, .55)
    return yard(("#b9a273", "#77828a")[stage - 1]) + group(fence, bunker.at(-.55, .55), (tent if stage == 1 else gun()).at(1.05, -1.05), crate(.45).at(-1.2, -1.3),
                                                          lookout.at(1.35, 1.2), banner(2.3).at(-1.6, 1.6)).up(.14)


for stage in STAGES:
    place(f"world_town_{stage}", town(stage), BOTH)
for stage in (1, 2):
    place(f"world_fort_{stage}", fort(stage), BOTH)
# What the battle reports show for a commander and for a garrison.
place("world_base_2", town(2), ENEMY)
place("world_base_1_4", fort(1), ENEMY)
place("world_base_myself", yard(CONCRETE, 5.3) + group(
    rampart(4.5, PAPER, .55), keep(2, 1.9).scale(1.15).at(-.8, .8), house(1.7, 1, .8, 2).turn(90).at(1.3, .95), dish(.55).turn(-70).at(1.3, .95, .9),
    house(1.3, .9, .6, 2, gable=.4).at(-1.15, -1.1), (cylinder(.72, .05, ASPHALT) + hoop(.6, .035, YELLOW).up(.05) + star(.42).up(.05)).at(1.1, -1.05),
    banner(1).at(-.8, .8, 2.95)).up(.14), scale=.5)


# ---- What each resource looks like in the ground, on about two cells

def lode(colour):
    hill = boulder(1.15, ROCK, 3, 1.25) + boulder(.7, "#b5aa94", 5, 1.2).at(.85, .45)
    lumps = [boulder(.24, colour, i, 1).at(*p) for i, p in enumerate([(0, -.1, 1.5), (.95, .25, .85), (-.75, -.55, .6), (.55, -.5, .85), (1.1, -.7, 0), (.8, -1.1, 0), (1.3, -1.1, 0)])]
    return group(hill, lumps, (block(.6, .8, .7, INK) + box(.14, .16, .76, WOOD).row(2, x=.68).at(0, -.38) + box(1, .6, .14, WOOD_DARK).at(0, -.2, .74)).at(-.1, -.75))


def derrick(colour):
    return group(cylinder(.8, .02, OIL), lattice(.5, .12, 2.3, colour, 4), box(.44, .44, .14, DEEP).up(2.3), rod((0, 0, 0), (0, 0, 2.3), .05, SLATE))


def crystals():
    outline = [(.3 * cos(a), .3 * sin(a)) for a in range(10, 370, 60)]
    one = prism(outline, 1.2, CRYSTAL, bottom=.7) + prism(outline, .45, Gloss("#c8e8fb"), top=.02).up(1.2)
    return group(boulder(1.1, "#7d7f8c", 2, .3), one.scale(1.25), one.scale(.75).pitch(-32).at(.3).around(4, 25))


SOURCES = {"gold": lode(GOLD), "steel": lode(METAL), "crystal": crystals(), "oil": derrick(ORANGE) + silo(.45, .8, SLATE).at(1.1, .5) + drum(OIL, 1.5).row(2, x=.42).at(.4, -1.1)}
for resource, source in SOURCES.items():
    place(f"world_land_{resource}", yard("#b3b2a6") + group(rampart(3.9, STEEL, .3), source.at(-.45, .5), house(1.1, .8, .55, 2).at(1, -1.05)).up(.14), BOTH)
    if resource != "crystal":
        camp = box(1, .85, .2, KHAKI) + box(1.1, .95, .5, RED, top=(1, .02)).up(.2)
        place(f"world_point_{resource}", group(boulder(2.3, "#b9a273", 7, .02), source.scale(1.15).at(-.3, .55), camp.at(-1.05, -1.25), sandbags(4).scale(1.4).turn(90).at(1.85, .2)))


def rig(colour, working):
    legs = (cylinder(.42, .01, FOAM) + cylinder(.2, 1, YELLOW)).at(1.15, 1.15).around(4)
    deck = group(box(3.1, 3.1, .24, STEEL), derrick(colour).at(-.55, .55, .24), (box(1.3, .9, .6, PAPER) + box(1.4, 1, .1, colour).up(.6)).at(-.6, -.9, .24),
                 silo(.42, .6, SLATE).at(.95, .8, .24), (cylinder(.62, .05, ASPHALT) + hoop(.5, .03, YELLOW).up(.05)).at(.85, -.8, .24),
                 working and ball(.16, FIRE).scale(1, 1, 1.8).at(-.55, .55, 2.95))
    return (legs + deck.up(.9)).scale(.9)


def pump():
    beam = box(2.3, .2, .22, YELLOW) + profile([(1, -.4), (1.26, -.34), (1.38, .1), (1.22, .46), (1, .4)], .3, ORANGE) + box(.4, .4, .42, DEEP).at(-1.05, 0, -.1)
    return group(box(2.9, .9, .16, SLATE), lattice(.36, .1, 1.45, TEAM, 2), beam.pitch(10).up(1.5), rod((1.25, 0, 0), (1.25, 0, 1.5), .04, METAL), cylinder(.5, .02, OIL).at(1.3, -.2))


place("world_rig", rig(RED, False))
place("world_base_occupy_1", rig(TEAM, True))
place("world_base_occupy", yard("#cdb583", 4.1) + group(pump().at(0, -.7), silo(.55, .9, SLATE).row(2, x=1.3).at(0, 1), banner(2).at(-1.6, -1.6)).up(.14))

HANGAR = rod((-1.1, 0, .1), (1.1, 0, .1), 1, OLIVE) + rod((0, 0, .1), (.08, 0, .1), 1.04, OLIVE_DARK).row(4, x=.7) + rod((0, 0, .1), (1.14, 0, .1), .74, INK)
place("world_depot", yard("#77828a", 4.3) + group(HANGAR.turn(-90).at(-.65, .65), crate(.6).row(2, y=.66).at(1.2, 1), crate(.55, GOLD).at(1.2, 1, .6), crate(.5, CRYSTAL).at(1.2, -.3),
                                                  missile(1.3, .13).row(3, y=.3).at(-.2, -1.35, .16), aerial(2).at(-1.7, -1.5), block(.34, .12, .2, YELLOW).row(6, x=.55).at(0, -2)).up(.14))
