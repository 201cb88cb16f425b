"""What brings in and keeps resources. Each pair shows its resource large and in its own colour."""
from _building import *

ROCK, SLAG = "#a39782", "#7d7f8c"


def nuggets(count, radius, seed=0):
    return group(boulder(.11, GOLD, i, 1.1).at(x, y, .16 * (1 - math.hypot(x, y) / radius)) for i, (x, y) in enumerate(scattered(count, radius, seed)))


def gold_mine(stage):
    hill = group(boulder(.95, ROCK, 3, 1.05 + .1 * stage).at(-.3, .4), boulder(.6, "#b5aa94", 5, 1.2).at(.55, .65), boulder(.45, "#8f846f", 8).at(-.85, -.3),
                 [boulder(.15, GOLD, i, 1).at(*p) for i, p in enumerate([(-.3, .3, 1.08 + .1 * stage), (.65, .45, .7), (-.85, -.4, .36), (.25, 0, .75), (1, .4, .1)])])
    adit = group(block(.56, .7, .62, INK), box(.12, .14, .68, WOOD if stage == 1 else STEEL).row(2, x=.62).at(0, -.34), box(.92, .6, .12, TEAM).at(0, -.15, .66), ball(.055, LAMP).at(0, -.46, .6))
    rails = block(.04, 1, .05, SLATE).row(2, x=.26) + block(.42, .07, .025, WOOD_DARK).row(5, y=.2)
    headframe = lattice(.3, .14, 1.2 + .2 * stage, YELLOW) + hoop(.22, .035, DEEP).roll(90).up(1.35 + .2 * stage)
    return group(hill, adit.at(-.1, -.15), rails.at(-.1, -.88), nuggets(4 + 3 * stage, .22 + .05 * stage).at(.8, -.75), stage > 1 and headframe.at(.8, .75), stage > 2 and lamp_post().at(-1.05, -1.05))


def mine_cart(t):
    cart = group(box(.3, .38, .2, TEAM, top=(.38, .48)).up(.1), wheel(.07, .36).turn(90).row(2, y=.22).up(.1), nuggets(4, .12).up(.22))
    return cart.at(-.1, -.8 - .3 * cos(360 * t))


def oil_pump(stage):
    return group(box(2, .6, .12, SLATE).at(0, -.35), lattice(.24, .07, 1.05, TEAM, 2).at(0, -.35, .1), box(.45, .4, .36, OLIVE).at(-.7, -.35, .1),
                 cylinder(.36, .012, OIL).at(.9, -.5), cylinder(.13, .3, METAL).at(.85, -.35), pipe([(.85, -.35, .2), (.85, .75, .2), (.4, .75, .2)], .06, ORANGE),
                 silo(.36, .4 + .2 * stage, SLATE).at(.2, .8), stage > 1 and silo(.36, .3 + .2 * stage, SLATE).at(-.7, .8), drum(OIL).row(stage + 1, x=.27).at(-.3, -1.05),
                 stage > 2 and chimney(.06, 1.5, METAL).at(1.05, 1.05) + ball(.09, FIRE).scale(1, 1, 1.8).at(1.05, 1.05, 1.62))


def pump_beam(t):
    nod = 15 * wave(t)
    beam = group(box(1.55, .13, .15, YELLOW).up(-.07), profile([(.66, -.3), (.84, -.26), (.92, 0), (.82, .24), (.66, .2)], .2, ORANGE), box(.26, .26, .28, DEEP).at(-.72, 0, -.14))
    return group(beam.pitch(nod).up(1.18), rod((.85, 0, .3), (.85, 0, 1.05 + .85 * sin(nod)), .02, METAL), rod((-.7, 0, .46), (-.7, 0, 1.1 - .7 * sin(nod)), .03, SLATE)).at(0, -.35)


def girder(length=1.1):
    return block(length, .2, .035, METAL).row(2, z=.135) + block(length, .05, .15, STEEL)


def steel_works(stage):
    high = 1.1 + .2 * stage
    furnace = group(cylinder(.55, .5, SLATE, top=.6), cylinder(.6, high - .5, STEEL, top=.3).up(.5), hoop(.6, .05, TEAM).up(.5), cylinder(.36, .14, TEAM).up(high - .05), cylinder(.26, .02, EMBER).up(high + .09),
                    block(.4, .14, .34, DEEP).at(0, -.54), block(.28, .16, .26, FIRE).at(0, -.54))
    return group(furnace.at(-.5, .3), house(.95, 1.2, .6, stage, gable=.28).at(.72, .55), pipe([(-.4, .3, high - .2), (.7, .5, high - .2), (.7, .5, .7)], .09, RUST),
                 box(.34, .8, .1, DEEP).at(-.5, -.7), block(.18, .7, .11, EMBER).at(-.5, -.68), girder(.9).row(2, y=.25).row(stage, z=.17).at(.65, -.8), stage > 1 and chimney(.12, 1.9).at(-1.05, 1.05))


BOLT = group(prism([(.1, .3), (-.16, -.04), (.03, -.04)], .03, YELLOW), prism([(-.1, -.3), (.16, .04), (-.03, .04)], .03, YELLOW)).roll(90)


def coil(height):
    return group(cylinder(.05, height, RUST), cylinder(.12, .035, PAPER).row(int(height / .11), z=.1).up(.06), ball(.09, SPARK).up(height + .04))


def cooling_tower(height):
    radii = [.56, .45, .38, .36, .4]
    return group([cylinder(a, height / 4, TEAM if i == 3 else PAPER, top=b).up(height * i / 4) for i, (a, b) in enumerate(zip(radii, radii[1:]))], cylinder(.34, .01, DEEP).up(height))


def power_plant(stage):
    return group(cooling_tower(1.2 + .15 * stage).at(-.6, .6), cooling_tower(.9 + .15 * stage).scale(.9).at(.62, .68) if stage > 1 else silo(.3, .55).at(.6, .7),
                 (box(1.3, .85, .68, SLATE) + flat_roof(1.3, .85).up(.68) + BOLT.at(0, -.43, .35) + vent().at(.3, 0, .8)).at(-.45, -.68),
                 (box(.34, .34, .22, STEEL) + coil(.3 + .1 * stage).up(.2)).row(2, y=.5).at(.8, -.65))


def crystal(size, lean=0):
    corners = [(.2 * cos(a), .2 * sin(a)) for a in range(10, 370, 60)]
    return (prism(corners, .7, CRYSTAL, bottom=.7) + prism(corners, .28, Gloss("#c8e8fb"), top=.02).up(.7)).pitch(-lean).scale(size)


def cluster(size):
    return (crystal(1) + crystal(.62, 32).at(.12).around(4, 25)).scale(size)


def crystal_drill(stage):
    high = 1.35 + .15 * stage
    return group(boulder(.75, SLAG, 2, .15), lattice(.62, .3, high, ORANGE, 2).at(-.15, .15), (box(.8, .8, .3, TEAM) + vent(.4).up(.3)).at(-.15, .15, high),
                 cluster(.55 + .12 * stage).at(.85, -.7), cluster(.55).at(-.8, -.85), stage > 1 and cluster(.7).at(.9, .8), stage > 2 and cluster(.42).at(.05, -1.05))


def drill(t, stage):
    thread = group(block(.2 + .06 * i, .16, .05, YELLOW).at(.08).turn(70 * i + 360 * t).up(.14 + .07 * i) for i in range(8))
    return group(cylinder(.04, .65, METAL, top=.3).up(.05), thread, cylinder(.13, .65 + .15 * stage, SLATE).up(.7)).at(-.15, .15, .04 * wave(t))


def stacked(things, full):
    """So many of them as belong to that part of a full store; something as soon as it is not empty."""
    return group(things[:math.ceil(len(things) * full)])


def pen(stage, height):
    """Walls around a store, low enough in front to look in."""
    colour = (WOOD, CONCRETE, STEEL)[stage - 1]
    post = box(.32, .32, height + .2, walls(stage)) + box(.4, .4, .13, TEAM, top=(.26, .26)).up(height + .2)
    back, front = box(2.2, .16, height, colour).at(0, 1.1), box(2.2, .16, .22, colour).at(0, -1.1)
    return group(block(2.2, 2.2, .02, DEEP), back, back.turn(90), front, front.turn(90), post.at(-1.08, 1.08), post.at(1.08, 1.08), post.at(-1.08, -1.08), post.scale(1, 1, .55).at(1.08, -1.08),
                 stage > 1 and block(2, .2, .05, TEAM).at(0, 1.1, height) + block(.2, 2, .05, TEAM).at(-1.1, 0, height))


INGOT = box(.44, .27, .27, GOLD, top=(.35, .18))
INGOTS = [INGOT.at((i - (3 - layer) / 2) * .47, ((5 - layer) / 2 - j) * .3, .02 + layer * .27) for layer in range(4) for i in range(4 - layer) for j in range(6 - layer)]
GIRDERS = [girder(1.75).scale(1, 1.3, 1.2).at(0, (2 - j) * .36, .02 + layer * .205).turn(90 * (layer % 2)) for layer in range(4) for j in range(5)]
CRYSTALS = [crystal(1.5 - .8 * math.hypot(x, y), 26 * math.hypot(x, y)).turn(math.degrees(math.atan2(y, x))).at(x, y) for x, y in scattered(14, .8, 2)]


def oil_tank(stage):
    """Open at the top, with a gauge outside."""
    high = .7 + .15 * stage
    shell = group(block(.08, .29, high, walls(stage)).at(1.02).around(24), hoop(1.03, .075, TEAM).up(high), hoop(1.06, .035, STEEL).row(stage, z=high / (stage + .6)).up(.1))
    ladder = rod((0, 0, 0), (0, 0, high + .2), .02, YELLOW).row(2, y=.2) + rod((0, -.1, .1), (0, .1, .1), .016, YELLOW).row(int(high / .14), z=.14)
    return group(cylinder(1, .04, STEEL), shell, ladder.at(1.14).turn(-5), block(.08, .28, high - .1, DEEP).at(1.08).turn(-75), drum(OIL).row(2, x=.26).at(-1.02, -1.15),
                 pipe([(.75, -.75, .2), (1.1, -1.1, .2), (1.1, -1.1, 0)], .08, ORANGE), stage > 2 and lamp_post().at(1.15, 1.15))


def oil(full, stage):
    high = .58 + .15 * stage
    return cylinder(.98, .05 + high * full, OIL) + block(.1, .16, (high - .06) * full, Glow(ORANGE)).at(1.09, 0, .05).turn(-75) if full else NOTHING


CELLS = [(-.55, .55), (.55, .55), (-.55, -.55), (.55, -.55)]


def battery_house(stage):
    high = .7 + .14 * stage
    cell = group(cylinder(.45, .16, SLATE), cylinder(.36, high, DEEP), cylinder(.44, .16, TEAM).up(high), cylinder(.14, .12, METAL).up(high + .16), stage > 2 and ball(.1, SPARK).up(high + .32))
    return group([cell.at(*place) for place in CELLS], stage > 1 and pipe([(x, y, high + .25) for x, y in (CELLS[2], CELLS[0], CELLS[1], CELLS[3])], .035, RUST),
                 (box(.44, .16, .56, SLATE) + BOLT.scale(.75).at(0, -.08, .29)).at(0, -1.15))


def charge(full, stage):
    step = (.5 + .14 * stage) / 5
    return stacked([cylinder(.385, step * .72, SPARK).at(x, y, .19 + step * bar) for bar in range(5) for x, y in CELLS], full)


for stage in STAGES:
    def producer(type, body, moving, rest=None):
        building(type, stage, 3, body, working=("production", moving, rest or moving(0)))
    producer(18, gold_mine(stage), mine_cart)
    producer(20, oil_pump(stage), pump_beam)
    producer(25, steel_works(stage), lambda t: smoke(t, "#c9c9cc").at(-.5, .3, 1.2 + .2 * stage), NOTHING)
    producer(23, power_plant(stage), lambda t: smoke(t, size=1.3).at(-.6, .6, 1.15 + .15 * stage), NOTHING)
    producer(29, crystal_drill(stage), lambda t: drill(t, stage))

    hoist = group(box(.14, .14, 1.5, YELLOW).row(2, y=2.2), box(.16, 2.4, .16, YELLOW).up(1.5), box(.3, .3, .22, TEAM).up(1.38), rod((0, 0, 1.4), (0, 0, 1.1), .02, DEEP))
    safe_door = (rod((0, 0, 0), (0, -.08, 0), .3, GOLD) + rod((0, 0, 0), (0, -.1, 0), .2, SLATE) + star(.17, GOLD).roll(90).at(0, -.1)).at(0, 1.02, .75 + .14 * stage)
    building(19, stage, 3, pen(stage, .45 + .14 * stage) + safe_door, store=lambda full: stacked(INGOTS, full))
    building(28, stage, 3, pen(stage, .3 + .1 * stage) + hoist.at(-.3), store=lambda full: stacked(GIRDERS, full))
    building(22, stage, 3, group(cylinder(1.15, .16, SLATE), cylinder(1, .17, "#5d4891"), hoop(1.1, .05, TEAM).up(.16),
                                 (box(.26, .26, .4 + .15 * stage, walls(stage), top=(.18, .18)) + ball(.1, Glow("#cfa8ff")).up(.48 + .15 * stage)).at(1.2).around(2 + stage, 135)),
             store=lambda full: stacked(CRYSTALS, full).up(.12))
    building(21, stage, 3, oil_tank(stage), store=lambda full: oil(full, stage))
    building(24, stage, 3, battery_house(stage), store=lambda full: charge(full, stage))
