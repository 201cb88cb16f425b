"""What drives or walks: the army's vehicles and the city's trucks."""
from _kit import *


def tracks(length, apart, width=.28, height=.32):
    half = length / 2
    belt = profile([(-half + .16, 0), (half - .2, 0), (half, height * .6), (half - .06, height), (.04 - half, height), (-half, height * .55)], width, DEEP)
    rollers = rod((0, 0, 0), (0, width / 2 + .012, 0), height * .34, STEEL) + rod((0, 0, 0), (0, width / 2 + .025, 0), height * .13, MIST)
    return (belt + rollers.row(int(length / .29), x=.27).up(height * .42)).at(0, apart).pair()


def tank_hull(length, apart, colour):
    half = length / 2
    return group(tracks(length, apart), profile([(-half + .05, .14), (half - .15, .14), (half, .3), (half - .36, .47), (.06 - half, .47)], apart * 2 - .2, colour),
                 box(length * .94, .31, .08, colour).at(0, apart, .31).pair(), box(.3, .32, .09, TEAM).at(half - .17, apart, .315).pair(),
                 block(.03, apart, .02, DEEP).row(4, x=.06).at(.22 - half, 0, .47), ball(.045, LAMP).at(half - .1, apart - .22, .37).pair(),
                 box(.3, .16, .11, KHAKI).at(.3 - half, apart, .39).pair())


def tank(id, length, apart, colour, turret):
    actor(id, part("hull", tank_hull(length, apart, colour), directions=32),
          part("turret", turret(0).up(.47), WEAPON, 32, over=cylinder(apart + .2, .46, colour), attack=recoiling(lambda kick: turret(kick).up(.47))))


def light_turret(kick):
    return group(cylinder(.28, .05, DEEP), box(.72, .6, .27, TEAM, top=(.52, .44), lean=-.04, corner=.14).at(-.04, 0, .04),
                 cylinder(.11, .06, OLIVE_LIGHT).at(-.1, .07, .31), star(.09).at(.07, -.08, .31), box(.16, .22, .17, OLIVE_DARK).at(.32, 0, .08),
                 barrel(.78, .048, OLIVE_DARK).at(.3 - kick, 0, .17), aerial(.35).at(-.28, -.16, .25))


def heavy_turret(kick):
    return group(box(.92, .76, .32, TEAM, top=(.7, .56), lean=-.06, corner=.16).at(-.05, 0, .02), cylinder(.13, .07, GOLD).at(-.14, .08, .34),
                 box(.2, .46, .2, DEEP).at(.38, 0, .07), barrel(.8, .05, SLATE).at(.38 - kick, .12, .18).pair(), box(.2, .5, .18, SLATE).at(-.55, 0, .1))


tank("tank", 1.5, .38, OLIVE, light_turret)
tank("heavy_tank", 1.7, .45, STEEL, heavy_turret)


def howitzer(kick):
    gun = group(barrel(1.15, .062, OLIVE_DARK).at(-kick * 1.5), rod((0, 0, .12), (.45, 0, .12), .04, METAL), rod((-.15, 0, 0), (.2, 0, 0), .12, DEEP))
    return group(cylinder(.32, .06, DEEP), profile([(-.42, .05), (.34, .05), (.2, .42), (-.32, .42)], .16, TEAM).at(0, .2).pair(),
                 box(.26, .56, .3, TEAM_SHADE).at(-.38, 0, .05), gun.pitch(32).at(0, 0, .26))


tank("artillery", 1.55, .36, KHAKI, howitzer)


def wheels(places, apart, radius=.17):
    return group(wheel(radius, .15).at(x, apart, radius) for x in places).pair()


def cab(colour=TEAM, width=.68):
    """Its back at the origin."""
    return group(profile([(0, .2), (.55, .2), (.55, .48), (.42, .78), (0, .78)], width, colour),
                 block(.02, width - .14, .23, GLASS).pitch(23).at(.535, 0, .52), block(.24, width + .01, .18, GLASS).at(.25, 0, .53),
                 box(.08, width + .04, .09, MIST).at(.57, 0, .16), block(.02, .26, .14, DEEP).at(.55, 0, .29), ball(.05, LAMP).at(.54, .23, .36).pair())


def lorry(colour=TEAM):
    return group(wheels((.5, -.2, -.56), .3), block(1.5, .5, .1, DEEP).up(.2), cab(colour).at(.22), box(.98, .7, .08, SLATE).at(-.3, 0, .34))


def jeep_gun(kick):
    gunner = group(cylinder(.11, .2, OLIVE), ball(.1, SKIN).up(.28), dome(.122, TEAM).up(.3)).at(-.14)
    return group(gunner, cylinder(.04, .2, DEEP).at(.06), box(.04, .3, .2, TEAM).at(.17, 0, .1), barrel(.48, .028, DEEP).at(.04 - kick * .5, 0, .22)).up(.46)


JEEP = group(wheels((.38, -.36), .29, .18), box(1.15, .56, .26, KHAKI).up(.18), box(.42, .5, .09, TEAM, top=(.36, .44)).at(.35, 0, .42), star(.12).at(.36, 0, .51),
             box(.4, .15, .05, OLIVE_DARK).row(2, x=.74).at(0, .3, .36).pair(), block(.03, .5, .16, GLASS).pitch(18).at(.16, 0, .46),
             block(.5, .42, .01, DEEP).at(-.2, 0, .44), wheel(.15, .1).turn(90).at(-.62, 0, .38), ball(.05, LAMP).at(.57, .17, .36).pair(), box(.07, .6, .07, DEEP).at(.6, 0, .17))
actor("jeep", part("hull", JEEP, directions=32), part("turret", jeep_gun(0), WEAPON, 16, shadow=False, attack=recoiling(jeep_gun)))


def rocket_truck(kick):
    rack = rocket_pod(.85, 4, 2, .14, OLIVE).pitch(24 + kick * 25).at(-.32 - kick * .4, 0, .82)
    return group(lorry(), cylinder(.18, .3, DEEP).at(-.45, 0, .4), rack)


# Its rack is fixed: the whole truck aims.
actor("rocket_truck", part("body", rocket_truck(0), BODY | WEAPON, 32, attack=recoiling(rocket_truck)))


def mech_leg(phase):
    foot = (.42 * cos(360 * phase), .5, .22 * max(0, -wave(phase)))
    knee = (foot[0] * .5 + .3, .5, .72 + foot[2] * .6)
    return group(pipe([(0, .42, 1.2), knee], .15, SLATE), pipe([knee, (foot[0] - .05, .5, foot[2] + .16)], .11, METAL),
                 box(.3, .34, .36, TEAM).pitch(-12).at(knee[0] + .05, .5, knee[2] - .2), box(.7, .4, .2, DEEP, top=(.4, .32), lean=-.08).at(foot[0] + .06, .5, foot[2]))


def mech_legs(phase=None):
    left, right = (mech_leg(.25), mech_leg(.25)) if phase is None else (mech_leg(phase), mech_leg(phase + .5))
    return group(left, right.scale(1, -1, 1), box(.5, .7, .3, DEEP).up(1.05))


def mech_trunk(kick):
    arm = group(box(.6, .34, .42, TEAM, top=(.46, .28)).at(0, 0, .28), box(.6, .26, .26, SLATE).at(.1), barrel(.8, .075, METAL).at(.3 - kick * 1.4, 0, .12))
    return group(box(.95, .9, .7, MIST, top=(1, 1), corner=.2), box(.75, .7, .16, TEAM, top=(.5, .5), corner=.16).at(-.05, 0, .7), star(.17).at(-.05, 0, .86),
                 ball(.27, SPARK).scale(.7, 1.1, .75).at(.42, 0, .42), arm.at(0, .68, .1).pair(),
                 rocket_pod(.5, 2, 2, .15, OLIVE, "fire2").pitch(25).at(-.42, .36, 1.02).pair(), box(.3, .6, .5, DEEP).at(-.58, 0, .1)).up(1.3)


actor("mech", part("legs", mech_legs(), directions=8, run=clip(.12, map(mech_legs, steps(6)))),
      part("trunk", mech_trunk(0), WEAPON, 16, attack=recoiling(mech_trunk)))


def tipper(cargo, tilt=0):
    tub = box(.86, .62, .3, YELLOW, top=(1, .72)) + block(.88, .6, .01, DEEP).up(.3) + cargo.up(.26)
    return lorry() + tub.at(.46).pitch(tilt).at(-.76, 0, .42)


def heap(colour):
    return group(boulder(.19, colour, i, 1).at(x * 1.2, y * .6) for i, (x, y) in enumerate(scattered(6, .3, 1)))


ORE = heap(GOLD)
# As the tramcar of a mine it loads by attacking, and waits for both actions to end.
LOADING = clip(.4, tipper(NOTHING), tipper(ORE.scale(.6)), tipper(ORE))
TIPPING = clip(.25, tipper(ORE, 24), tipper(NOTHING, 24), tipper(NOTHING))
actor("gold_truck", part("body", tipper(ORE), directions=16, attack=LOADING, open=TIPPING), twin=False, aliases=["truck", "tramcar"])
actor("steel_truck", part("body", lorry() + box(.95, .14, .12, METAL).row(4, y=.16).row(2, z=.13).at(-.3, 0, .42)
                          + block(.05, .68, .28, ORANGE).row(2, x=.5).at(-.3, 0, .42), directions=16), twin=False)
actor("oil_truck", part("body", group(lorry(), pipe([(-.56, 0, .68), (-.08, 0, .68)], .29, PAPER), rod((-.42, 0, .68), (-.22, 0, .68), .3, ORANGE),
                                      cylinder(.09, .08, DEEP).at(-.32, 0, .95)), directions=16), twin=False)
