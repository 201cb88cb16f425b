"""The buildings that run a base and raise its army."""
from _building import *


def headquarters(stage):
    high = .85 + .45 * (stage - 1)
    tower = group(box(1.2, 1.2, .5, walls(stage), corner=.22), box(1.2, 1.2, .34, GLASS, top=(1.42, 1.42), corner=.24).up(.5),
                  rod((.6, .36, .5), (.71, .46, .84), .025, PAPER).pair().around(4), box(1.58, 1.58, .2, TEAM, top=(1.2, 1.2), corner=.3).up(.84), star(.42, GOLD if stage > 2 else PAPER).up(1.04))
    porch = group(box(1.2, .6, .78, walls(stage)), box(1.36, .76, .12, TEAM).up(.78), gate(.62, .52).at(0, -.3), box(1.1, .5, .06, PAVING).at(0, -.5), star(.26, GOLD).up(.9))
    pad = group(cylinder(.62, .05, ASPHALT), hoop(.53, .02, YELLOW).up(.045), block(.07, .44, .06, PAPER).row(2, x=.28), block(.28, .07, .06, PAPER))
    corner = group(cylinder(.36, high + .3, MIST, top=.3), cylinder(.4, .14, TEAM).up(high + .3), dome(.24, METAL).up(high + .44))
    return group(house(2.9, 2.5, high, stage, floors=1 + (stage > 1)).at(-.45, .55), tower.at(-.55, .65, high + .12), porch.at(-.45, -.95),
                 vent().row(2, y=.42).at(.62, .1, high + .12), aerial(1.1).at(-1.6, 1.5, high), pole(1.7).at(-1.85, -1.85),
                 house(.95, 1.6, .6, stage).at(1.55, .9) + dish(.25 + .08 * stage).turn(-70).at(1.55, .9, .72) if stage > 1 else group(crate(.4).row(2, y=.45).at(1.5, 1.2), crate(.35).at(1.5, 1.2, .4), drum().row(3, y=.27).at(1.45, .1)),
                 pad.at(1.45, -1.4) if stage > 1 else sandbags(5).at(1.2, -2) + sandbags(4).turn(90).at(2, -1.35),
                 stage > 2 and corner.at(-1.85, -.65) + corner.at(.95, -.65), lamp_post().row(2, x=1.5).at(-.45, -1.95))


for stage in STAGES:
    building(1, stage, 5, headquarters(stage), always=lambda t: flag(t, 1.2).at(-1.85, -1.85, 1.65))


def mobile_headquarters(t):
    """From the lorry that brings it to the first stage."""
    lorry = group([wheel(.24, .2).at(x, .48, .24).pair() for x in (.85, -.3, -.85)], box(2.4, .9, .2, DEEP).up(.3), box(1.55, 1.05, .75, SAND).at(-.42, 0, .5),
                  flat_roof(1.5, 1).at(-.42, 0, 1.25), star(.3).at(-.42, 0, 1.38), block(.22, 1.07, .2, WINDOW).row(3, x=.42).at(-.42, 0, .85),
                  profile([(.42, .45), (1.25, .45), (1.25, .8), (1.05, 1.2), (.42, 1.2)], 1, TEAM), block(.03, .8, .32, GLASS).pitch(27).at(1.24, 0, .85), ball(.07, LAMP).at(1.24, .33, .62).pair())
    if t == 0:
        return lorry
    spread, rise = min(1, .3 + 1.2 * t), max(.05, (t - .3) / .7)
    return group(plinth(5, 1).scale(spread, spread, 1), t > .3 and headquarters(1).scale(spread, spread, rise).up(FLOOR), t < .7 and lorry.up(-1.4 * t))


actor("hq_truck", part("body", mobile_headquarters(0), directions=16), twin=False)
UNFOLDING = [mobile_headquarters(t / 6) for t in range(7)]
actor("mobile_hq", part("body", UNFOLDING[0], open=clip(.16, UNFOLDING), close=clip(.16, UNFOLDING[::-1])), twin=False)

# Soldiers stand on the yard and around the flag, so these are flat.
for stage in STAGES:
    lines = block(3.2, .05, .006, PAPER).at(0, 1.58).around(4)
    stores = group(crate(.3).at(-1.55, 1.55), stage > 1 and drum(OLIVE).at(-1.2, 1.62), stage > 2 and lamp_post().at(1.72, 1.72) + lamp_post().at(-1.72, -1.72))
    building(2, stage, 4, group(lines, hoop(.85, .04, TEAM).scale(1, 1, .2), star(.7, TEAM, .008), block(.5, .22, .008, TEAM).row(3, x=.9).at(0, 1.58).around(4), stores))
    building(11, stage, 3, group(hoop(1.12, .04, TEAM).scale(1, 1, .2), cylinder(.26, .1, STEEL), pole(1.5 + .2 * stage), stage > 1 and sandbags(3, 1).at(0, 1.28).turn(20).around(3)),
             always=lambda t: flag(t, 1.1 + .15 * stage).up(1.45 + .2 * stage), ground=cylinder(1.4, FLOOR, ("#cdb583", CONCRETE, "#8d979c")[stage - 1], top=1.34))


def bunker(stage):
    hatch = group(cylinder(.42, .1, SLATE), dome(.36, TEAM).scale(1, 1, .4).up(.1), hoop(.14, .025, YELLOW).up(.28))
    return group(box(2.35, 2.2, .5 + .1 * stage, (OLIVE_LIGHT, PAVING, STEEL)[stage - 1], top=(1.6, 1.45), corner=.4).at(0, .1), hatch.at(0, .1, .5 + .1 * stage),
                 (box(1, .6, .62, CONCRETE, top=(.86, .6)) + gate(.44, .4).at(0, -.29) + box(.96, .68, .07, TEAM).up(.62)).at(0, -.92),
                 pipe([(0, 0, 0), (0, 0, .55), (.12, 0, .6)], .07, METAL).row(stage, y=.3).at(.85, .2, .25), aerial(.7).at(-.55, .55, .6),
                 sandbags(2).row(2, x=1.75).at(0, -1.2), stage > 2 and box(.16, .3, .75, DEEP, top=(.16, .1)).turn(90).row(3, y=.55).at(1.08, .1))


def research(stage):
    observatory = group(cylinder(.95, .7 + .15 * stage, walls(stage)), block(.04, .2, .22, WINDOW).at(.94, 0, .35).around(14), cylinder(1.02, .13, TEAM).up(.7 + .15 * stage),
                        (dome(.85, GLASS) + hoop(.85, .028, PAPER).roll(90).around(3, 15).within(cylinder(1, 1, PAPER)) + cylinder(.16, .08, PAPER).up(.83)).up(.83 + .15 * stage))
    flask = group(cylinder(.2, .12, SLATE), cylinder(.15, .5, Glow("#8cf0a8")).up(.1), dome(.2, METAL).up(.58))
    return group(observatory.at(-.55, .55), house(1.9, 1, .65, stage).at(-.4, -1), door().at(-.4, -1.5), vent().at(-.9, -1, .77),
                 flask.row(stage, y=.5).at(1.35, .5), pipe([(1.35, .5, .25), (.3, .5, .25)], .05, METAL), stage > 1 and dish(.34).turn(-60).at(.1, -1, .77),
                 stage > 2 and (block(.6, .45, .03, WINDOW).roll(28).up(.25) + cylinder(.04, .25, SLATE)).row(2, y=.55).at(1.25, -1.05))


def atom(t, stage):
    return group(ball(.1, SPARK), [(hoop(.34, .016, SPARK) + ball(.06, LAMP).at(.34).turn(360 * t + 120 * i)).roll(65).turn(60 * i) for i in range(3)]).at(-.55, .55, 2.1 + .15 * stage)


def weapon_command(stage):
    height = 1.5 + .25 * stage
    rocket = group(cylinder(.24, height, PAPER), cylinder(.245, .2, TEAM).row(2, z=height * .6).up(.3), cylinder(.24, .55, RED, top=.02).up(height),
                   profile([(.2, 0), (.52, -.08), (.48, .2), (.2, .6)], .05, RED).around(4)).up(.25)
    return group((cylinder(.9, .16, SLATE) + block(.16, .2, .165, YELLOW).at(.78).around(12) + rocket).at(.55, .6), lattice(.22, .2, height + .3, ORANGE, 5).at(-.3, 1.3),
                 rod((-.3, 1.3, height), (.5, .65, height), .05, ORANGE), house(1.5, 1.25, .7, stage).at(-.85, -.9), door().at(-.85, -1.53), dish(.2 + .1 * stage).turn(-50).at(-.85, -.9, .82),
                 missile(.95, .09).at(-.45, 0, .2).row(stage + 1, y=.22).at(.95, -1.1), block(.08, .25 * stage + .3, .14, DEEP).row(2, x=.5).at(.9, -1.1), stage > 1 and silo(.28, .7).at(-1.3, .6))


def radar(stage):
    height = .75 + .22 * stage
    return group(cylinder(.62, height, walls(stage), top=.42).at(-.2, .25), cylinder(.55, .1, TEAM).at(-.2, .25, height), house(1, .8, .52, stage).at(.55, -.72), door(.26, .34).at(.55, -1.12),
                 aerial(1.2).at(-1, -.85), stage > 1 and lattice(.15, .04, 1.3, RED).at(.95, .9), stage > 2 and (cylinder(.22, .2, SLATE) + ball(.3, PAPER).up(.42)).at(-.6, -.85))


def smelter(stage):
    crucible = group(cylinder(.5, .75, DEEP, top=.66), hoop(.64, .06, SLATE).up(.75), cylinder(.58, .02, EMBER).up(.74), cylinder(.36, .02, FIRE).up(.75)).up(.15)
    frame = group(box(.16, .22, 1.5, YELLOW).row(2, x=1.7), box(1.95, .24, .18, YELLOW).up(1.5), rod((0, 0, 1.5), (0, 0, 1.15), .03, DEEP))
    return group(house(2.7, 1.3, .95, stage, gable=.4).at(-.2, .95), (crucible + frame).at(-.4, -.75), chimney(.19, 2.1, STEEL).at(1.4, 1.3), stage > 1 and chimney(.15, 1.6, STEEL).at(1.45, .7),
                 box(.9, .26, .12, DEEP).at(.6, -.75), block(.8, .13, .13, EMBER).at(.6, -.75), box(.4, .2, .12, METAL, top=(.32, .14)).row(stage + 1, y=.24).row(stage, z=.12).at(1.35, -1))


def hut(length, radius):
    """Half a tube along x."""
    return group(rod((-length / 2, 0, .15), (length / 2, 0, .15), radius, TEAM), rod((0, 0, .15), (.05, 0, .15), radius + .02, TEAM_SHADE).row(4, x=(length - .15) / 3).at(-.025),
                 rod((0, 0, .15), (length / 2 + .02, 0, .15), radius - .07, SAND))


def barracks(stage):
    target = group(rod((0, 0, 0), (0, 0, .35), .025, WOOD_DARK), [rod((0, -.02 - .005 * i, .5), (0, 0, .5), .2 - .06 * i, (RED, PAPER)[i % 2]) for i in range(3)])
    tent = group(box(1.15, 1, .3, OLIVE), box(1.25, 1.1, .42, OLIVE_LIGHT, top=(1.15, .02)).up(.3), block(.02, .32, .45, DEEP).at(.6))
    main = house(2.9, 1.35, .75 + .45 * (stage > 2), stage, gable=.5, floors=1 + (stage > 2)) + door().at(.4, -.68)
    return group(main.at(-.1, .9), (tent if stage == 1 else hut(1.3, .55) + door(.28, .4).turn(90).at(.66)).at(-.8, -.85), target.row(stage, x=.48).at(1, -.4),
                 hoop(.14, .055, DEEP).up(.05).row(3, x=.38).row(2, y=.38).at(.75, -1.3), pole(1.5).at(-1.7, -1.7))


def factory(stage):
    high = .95 + .12 * stage
    tooth = profile([(-.4, 0), (.4, 0), (.4, .42)], 2.3, TEAM) + block(.02, 2, .26, GLASS).at(.4, 0, .06)
    hall = group(box(2.4, 2.3, high, (BRICK, SAND, "#d5e0e6")[stage - 1]), box(2.45, 2.35, .14, STEEL), box(2.5, 2.4, .07, PAPER).up(high - .04), tooth.row(3, x=.8).up(high + .03),
                 gate(1.3, .8).at(0, -1.15), block(.03, .26, .3, WINDOW).row(5, y=.42).at(1.2, 0, .5))
    return group(hall.at(-.45, .45), block(1.3, 1, .01, ASPHALT).at(-.45, -1.25), block(.06, .22, .015, YELLOW).row(2, y=.42).at(-.45, -1.3), chimney(.17, 2.1).at(1.3, 1.35),
                 stage > 1 and silo(.32, .75).at(1.3, .45), hoop(.16, .07, DEEP).row(3, z=.13).at(1.3, -.5, .06), crate(.4).at(1.2, -1.3), stage > 2 and crate(.32).at(1.2, -1.3, .4) + chimney(.13, 1.7).at(1.55, .95))


def airfield(stage):
    high = .8 + .25 * stage
    tower = group(box(.62, .62, high, walls(stage), top=(.5, .5)), box(.66, .66, .3, GLASS, top=(.84, .84), corner=.15).up(high), box(.92, .92, .12, TEAM, top=(.7, .7), corner=.2).up(high + .3),
                  box(.8, .8, .06, STEEL, corner=.15).up(high - .04), aerial(.5).up(high + .4), door(.22, .36).at(0, -.29))
    hangar = hut(1.4, .9) + rod((0, 0, .15), (.74, 0, .15), .68, INK)
    pad = group(box(3.3, 1.6, .03, ASPHALT, corner=.2), hoop(.6, .025, YELLOW).up(.025), block(.08, .55, .04, PAPER).row(2, x=.36), block(.36, .08, .04, PAPER),
                block(.4, .1, .04, PAPER).row(4, y=.28).row(2, x=2.5), ball(.05, LAMP).row(5, x=.75).row(2, y=1.5).up(.05))
    sock = rod((0, 0, 0), (0, 0, .9), .02, SLATE) + rod((0, 0, .85), (.3, .3, .8), .09, ORANGE, tip=.04)
    return group(hangar.turn(-90).at(-.7, .95), tower.at(1.15, 1.15), pad.at(0, -.9), sock.at(-1.7, -1.7), stage > 1 and drum(YELLOW).row(stage, x=.27).at(1.1, .3))


for stage in STAGES:
    building(3, stage, 3, bunker(stage))
    building(5, stage, 4, research(stage), working=("research", lambda t: atom(t, stage), NOTHING))
    building(27, stage, 4, weapon_command(stage))
    building(30, stage, 3, radar(stage), always=lambda t: dish(.5 + .07 * stage).turn(360 * t).at(-.2, .25, .85 + .22 * stage), beats=(12, .2))
    building(37, stage, 4, smelter(stage), working=("training", lambda t: smoke(t).at(1.4, 1.3, 2.1), NOTHING))
    building(31, stage, 4, barracks(stage), always=lambda t: flag(t).at(-1.7, -1.7, 1.45), projection=(-.1, .9, 2 + .45 * (stage > 2)))
    building(32, stage, 4, factory(stage), working=("training", lambda t: smoke(t).at(1.3, 1.35, 2.1), NOTHING), projection=(-.45, .45, 2))
    building(33, stage, 4, airfield(stage), projection=(0, -.9, .6))
