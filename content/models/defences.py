"""Towers, domes, walls, mines, and the boss."""
from _building import *
from builder.render import heading_of

STONE = (PAVING, CONCRETE, STEEL)


def turret_part(gun, deck, radius, directions=32):
    """gun(kick) turns on a round deck of that height."""
    return part("turret", gun(0).up(deck), WEAPON, directions, over=cylinder(radius, deck - .01, PAPER), attack=recoiling(lambda kick: gun(kick).up(deck)))


def tower(id, size, stage, base, deck, radius, gun, directions=32):
    actor(id, part("body", plinth(size, stage) + base.up(FLOOR)), turret_part(gun, deck + FLOOR, radius, directions), size=size)


def emplacement(stage, deck):
    """Of three cells, with a deck of radius .7."""
    rampart = sandbag_ring(1.12) if stage == 1 else box(.26, .62, .3, STONE[stage - 1], top=(.16, .56)).at(1.08).around(8, 22.5)
    return group(cylinder(.92, deck - .06, STONE[stage - 1], top=.74), cylinder(.7, deck, SLATE), hoop(.72, .03, YELLOW).up(deck - .05), rampart,
                 stage > 2 and block(.18, .3, .03, TEAM).at(1.08, 0, .3).around(8, 22.5), crate(.26, OLIVE).at(1.12, -1.12))


def barrels(count, gap, gun):
    """Side by side; they fire in turn."""
    return gun.row(count, y=gap)


def watchtower(stage):
    if stage == 1:
        return lattice(.55, .36, .95, WOOD, 2) + box(1.05, 1.05, .1, WOOD_DARK).up(.9) + sandbags(4, 1).at(0, -.72)
    return group(box(1.25, 1.25, .9, STONE[stage - 1], top=(.85, .85), corner=.2), cylinder(.5, .12, SLATE, top=.62).up(.8), cylinder(.62, .08, MIST).up(.92), door(.26, .36).at(0, -.55),
                 stage > 2 and box(.4, .2, .65, TEAM, top=(.1, .2), lean=-.13).at(.72).around(4, 45))


def machine_gun(stage):
    return lambda kick: group(cylinder(.3, .08, DEEP), box(.56, .52, .32, TEAM, top=(.42, .4), corner=.12).up(.07), box(.22, .14, .2, OLIVE).at(-.05, .32, .12).pair(),
                              barrels(stage, .12, barrel(.52, .035, DEEP)).at(.2 - kick * .6, 0, .24), stage > 2 and cylinder(.1, .05, GOLD).up(.39))


def cannon(stage):
    return lambda kick: group(box(1.1, .92, .46, TEAM, top=(.72, .62), lean=-.08, corner=.22).at(-.08), box(.28, .3 + .22 * (stage > 2), .3, DEEP).at(.42, 0, .07),
                              cylinder(.15, .06, (MIST, MIST, GOLD)[stage - 1]).at(-.18, 0, .46), stage > 1 and box(.6, .1, .3, MIST).at(-.08, .47, .03).pair(),
                              barrels(1 + (stage > 2), .26, barrel(.8 + .08 * stage, .085, STEEL)).at(.42 - kick * 1.4, 0, .23))


def mortar(stage):
    radius = .17 + .035 * stage

    def gun(kick):
        tube = group(ball(radius * 1.1, SLATE), rod((0, 0, 0), (.8, 0, 0), radius, SLATE), rod((.68, 0, 0), (.82, 0, 0), radius * 1.18, (MIST, PAPER, GOLD)[stage - 1]),
                     rod((.3, 0, 0), (.42, 0, 0), radius * 1.1, TEAM), rod((.8, 0, 0), (.825, 0, 0), radius * .85, INK), mark("fire1", .82))
        return group(cylinder(.55, .08, STEEL), profile([(-.42, .05), (.42, .05), (.12, .5), (-.16, .5)], .13, TEAM).at(0, radius + .1).pair(), tube.at(-kick).pitch(58).at(-.05, 0, .32))
    return gun


def flak(stage):
    def gun(kick):
        guns = barrel(.85 + .05 * stage, .04, DEEP).row(1 + (stage > 1), z=.15).at(.1 - kick) + box(.5, .18, .2 + .13 * (stage > 1), OLIVE).at(0, 0, -.1)
        return group(box(.7, .44, .6, TEAM, top=(.45, .4), lean=-.06), guns.pitch(42).at(0, .33, .38).pair(), stage > 2 and dish(.2).at(-.12, 0, .58))
    return gun


def fuel_tower(stage):
    tank = pipe([(0, 0, .15), (0, 0, .35 + .08 * stage)], .17, RED) + cylinder(.18, .07, PAPER).up(.3)
    return group(cylinder(.5, .72, STONE[stage - 1], top=.4), cylinder(.48, .08, DEEP).up(.72), tank.at(.62).around(1 + stage, -45))


def flame_thrower(stage):
    nozzle = group(rod((0, 0, 0), (.42, 0, 0), .06, DEEP), rod((.3, 0, 0), (.52, 0, 0), .07, METAL, tip=.11), ball(.07, FIRE).at(.52), mark("fire1", .58))
    return lambda kick: group(dome(.36, TEAM).up(.06), cylinder(.37, .07, YELLOW), barrels(1 + (stage > 2), .22, nozzle).at(.2 - kick * .2, 0, .2), pipe([(-.3, -.16, .24), (-.3, .16, .24)], .12, ORANGE))


def dome_cannon(kick):
    return group(dome(.48, TEAM), cylinder(.1, .06, GOLD).up(.46), barrels(3, .19, barrel(.55, .06)).pitch(6).at(.3 - kick, 0, .2)).scale(1.25)


def dome_missiles(kick):
    return group(cylinder(.3, .42, SLATE, top=.2), rocket_pod(.62, 2, 3, .13).pitch(24).at(-kick * .6, .3, .36).pair()).scale(1.25)


def lid(stage, opened):
    """Two quarters of a ball that sink into the deck."""
    shell = group(dome(.98, (MIST, PAPER, "#d5e0e6")[stage - 1]), hoop(.95, .06, TEAM).roll(90).at(0, .05), hoop(.965, .035, STEEL).pitch(90).row(2, x=.5).scale(1, .97, .97))
    return shell.within(block(2.4, 1.2, 1.2, PAPER).at(0, .6)).roll(-88 * opened).within(cylinder(1.3, 1.3, PAPER)).pair()


def dome_tower(id, stage, gun):
    deck = .3
    base = group(cylinder(1.28, deck, STONE[stage - 1], top=1.1), cylinder(1, deck + .005, STEEL), hoop(1.06, .045, YELLOW).up(deck), box(.3, .26, .36, TEAM, top=(.14, .22), lean=-.06).at(1.2).around(2 + 2 * stage, 45))
    tower(id, 3, stage, base, deck, 1.05, gun)
    resting = gun(0).unmarked().turn(heading_of(112.5))
    frames = [plinth(3, stage) + (base + (group(opened and resting.scale(.6 + .4 * opened), opened < 1 and lid(stage, opened))).up(deck)).up(FLOOR) for opened in (0, .25, .5, .75, 1)]
    actor(f"{id}_zk", part("body", frames[0], open=clip(.09, frames), close=clip(.09, frames[::-1])), size=3)


def wall(stage):
    """Each piece reaches to its neighbours behind it, at -x and +y. The game asks for the seven shapes as directions."""
    high = .42 + .12 * stage
    if stage == 1:
        arm = (cylinder(.085, high - .1, WOOD) + cylinder(.085, .1, SAND, top=.02).up(high - .1)).row(4, x=.165) + block(.8, .2, .06, WOOD_DARK).up(.2)
        post = group(box(.36, .36, high, WOOD_DARK), box(.42, .42, .08, TEAM).up(high))
    else:
        arm = group(box(.8, .38, high - .1, STONE[stage - 1], top=(.8, .24)), stage > 2 and block(.8, .27, .05, YELLOW).up(high - .2))
        post = group(box(.56, .56, high, (CONCRETE, MIST)[stage - 2], top=(.44, .44)), box(.5, .5, .12, TEAM, top=(.34, .34)).up(high), stage > 2 and cylinder(.1, .16, METAL, top=.01).up(high + .12))
    along_x, along_y, low = arm.at(-.5), arm.turn(90).at(0, .5), post.scale(.92, .92, .86)
    shapes = [post, post + along_x + along_y, post + along_x + along_y, post, post + along_x, low + along_x, post + along_y, low + along_y]
    actor(800 + stage, part("body", post, directions=8, shapes=dict(zip(DIRECTIONS[8], shapes))), size=1, portrait=(post.row(2, x=1).at(-.5) + along_x).at(.5))


for stage in STAGES:
    tower(900 + stage, 2, stage, watchtower(stage), 1, .55, machine_gun(stage))
    tower(1400 + stage, 3, stage, emplacement(stage, .38), .38, .75, cannon(stage))
    tower(1700 + stage, 3, stage, emplacement(stage, .14), .14, .75, mortar(stage), 16)
    tower(1600 + stage, 3, stage, emplacement(stage, .3), .3, .75, flak(stage), 16)
    tower(3800 + stage, 2, stage, fuel_tower(stage), .8, .48, flame_thrower(stage))
    wall(stage)



def naval_gun(kick):
    """Out of a ship's turret."""
    return group(box(1.1, 1, .5, TEAM, top=(.7, .8), lean=-.12, corner=.24).at(-.1), box(.5, .5, .16, PAPER, corner=.1).at(-.2, 0, .5),
                 barrel(1.5, .09, MIST).pitch(5).at(.3 - kick * 1.6, 0, .27).row(2, y=.36))


CASEMATE = group(cylinder(1.4, .3, STEEL, top=1.3), cylinder(1.25, .55, PAPER, top=1.05), hoop(1.27, .07, "#2f6f95").up(.3), cylinder(.95, .6, SLATE),
                 door(.3, .3).at(0, -1.2), crate(.26, OLIVE).at(1.2, -1.2))
tower(7801, 3, 3, CASEMATE, .6, .95, naval_gun, 16)

# A dome's id tells the game its weapon, so it looks the same at all levels.
dome_tower(10100, 2, dome_cannon)
dome_tower(10200, 3, dome_missiles)


def mine(id, solid):
    """Its enemies see it only when it is set off."""
    actor(id, part("body", solid, set_off=solid), size=1, hidden=True)


MOUND = cylinder(.42, .05, EARTH, top=.34)
mine(1201, group(MOUND, cylinder(.28, .14, OLIVE_DARK, top=.24), hoop(.2, .025, TEAM).up(.14), cylinder(.09, .2, Glow(RED))))
mine(1501, group(MOUND, cylinder(.24, .14, SLATE), hoop(.22, .03, TEAM).up(.14), missile(.45, .08).pitch(90).up(.08), block(.36, .02, .14, YELLOW).up(.14).around(4)))

BOSS_DECK = 1.05


def boss():
    """A fortress on tracks; its turrets are actors of their own, on the four rings of its deck."""
    belt = profile([(-2.3, 0), (2.3, 0), (2.75, .45), (2.55, .85), (-2.55, .85), (-2.75, .45)], .9, DEEP) + (rod((0, 0, 0), (0, .47, 0), .3, STEEL) + rod((0, 0, 0), (0, .5, 0), .12, YELLOW)).row(7, x=.7).up(.4)
    citadel = group(box(1.9, 1.9, .8, SLATE, top=(1.5, 1.5), corner=.45), box(1.3, 1.3, .3, EMBER, corner=.35).up(.8), rod((.66, .3, .8), (.66, .3, 1.1), .04, DEEP).pair().around(4),
                    box(1.7, 1.7, .35, TEAM, top=(1, 1), corner=.4).up(1.1), dish(.4).turn(-70).up(1.45))
    return group(belt.at(0, 2.2).pair(), box(5, 4.2, .7, SLATE).up(.25), box(5.3, 5.4, .22, STEEL, corner=.5).up(BOSS_DECK - .22), box(3.6, .3, .26, TEAM).at(0, 2.56, BOSS_DECK - .2).around(4),
                 rod((2.4, 0, .45), (3, 0, .3), .2, METAL, tip=.02).row(5, y=.65), (cylinder(.72, .02, DEEP) + hoop(.72, .035, YELLOW)).at(1.5, 1.5, BOSS_DECK).around(4), citadel.up(BOSS_DECK),
                 chimney(.17, 1.1, DEEP).row(2, y=.5).at(-1.9, 0, BOSS_DECK), vent(.5).at(1.9, 0, BOSS_DECK), vent(.5).at(0, -1.9, BOSS_DECK), mark("fire1", 0, 0, BOSS_DECK + 1))


actor(9901, part("body", boss(), BODY | WEAPON), size=6)
actor(9902, turret_part(cannon(3), BOSS_DECK + .02, 3, 16), size=2)
actor(9903, turret_part(dome_missiles, BOSS_DECK + .02, 3, 16), size=2)
