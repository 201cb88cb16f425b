"""Soldiers: one figure with a large head, told apart by build, headgear, pack and weapon."""
from _kit import *

HIP, SHOULDER, HEAD = .34, .27, .47     # the last two above the hip


def leg(swing, bend, cloth):
    shin = group(rod((0, 0, 0), (0, 0, -.12), .055, cloth), box(.18, .115, .085, DEEP).at(.03, 0, -.18))
    return (pipe([(0, 0, 0), (0, 0, -.16)], .066, cloth) + shin.pitch(-bend).up(-.16)).pitch(swing)


def face():
    return group(ball(.135, SKIN), ball(.02, INK).at(.122, .052, -.005).pair(), ball(.025, "#e0a074").at(.135, 0, -.035))


def helmet(colour=TEAM):
    return (dome(.16, colour) + cylinder(.178, .028, TEAM_SHADE if colour == TEAM else colour, top=.16).up(-.012)).pitch(14).at(-.012, 0, .035)


def rifle(length=.5):
    return group(block(.3, .055, .075, WOOD_DARK).at(.02, 0, -.045), block(.05, .04, .1, DEEP).at(.14, 0, -.13), barrel(length, .021, DEEP, brake=False))


def figure(kit, stride=0, raised=0, kick=0, fall=0):
    """stride: -1 to 1; raised: 0 with the weapon lowered, 1 aiming."""
    cloth, wide = kit.get("cloth", OLIVE), kit.get("wide", 1)
    legs = group(leg(side * stride * 42 + raised * side * 12, max(0, -side * stride) * 55, cloth).at(0, side * .078 * wide) for side in (1, -1))
    hold, aim = kit.get("hold", (.13, -.08, .17)), kit.get("aim", 0)
    place = lambda solid: solid.pitch(aim - 14 * (1 - raised) + kick * 7).turn(22 * (1 - raised)).at(hold[0] - kick * .06, hold[1], hold[2] + raised * .04)
    hands = [point for _, point in place(mark("", 0, 0, -.05) + mark("", .16, .02, -.04)).marks()]
    arms = group(pipe([(0, side * .16 * wide, SHOULDER), (hand[0] * .4, side * .2 * wide, .14), hand], .048, cloth) + ball(.052, SKIN).at(*hand)
                 for side, hand in zip((-1, 1), hands))
    trunk = group(box(.2, .27 * wide, .12, cloth), block(.215, .285 * wide, .04, DEEP).up(.04),
                  box(.23, .29 * wide, .25, kit.get("vest", TEAM), top=(.21, .32 * wide), corner=.05).up(.08),
                  ball(.075, TEAM_SHADE).at(0, .165 * wide, SHOULDER).pair(), kit["pack"].at(-.11, 0, .08),
                  (face() + kit["hat"]).at(.015, 0, HEAD - .03), arms, place(kit["weapon"]))
    body = (legs + trunk.pitch(-9 * abs(stride) + kick * 5)).up(HIP + .03 * abs(stride))
    return body.pitch(88 * fall).at(.3 * fall, 0, .13 * fall).scale(kit.get("size", 1.08))


def soldier(id, **kit):
    run = clip(.085, [figure(kit, stride=round(sin(60 * i + 30), 2)) for i in range(6)])
    actor(id, part("body", figure(kit), BODY | WEAPON, 8, run=run,
                   attack=clip(.09, figure(kit, raised=1, kick=1), figure(kit, raised=1, kick=.4), figure(kit, raised=1)),
                   death=clip(.1, [figure(kit, stride=.4 * (1 - fall), fall=fall) for fall in (.15, .5, .9, 1, 1, 1)])),
          bust=(.72 * kit.get("size", 1.08), .36 * kit.get("size", 1.08)))


RUCKSACK = box(.13, .22, .2, KHAKI).at(-.05) + rod((-.05, -.13, .24), (-.05, .13, .24), .05, OLIVE_DARK)
GOGGLES = rod((.1, .055, .01), (.145, .055, .01), .042, GLASS).pair()
CROSS = block(.14, .045, .01, RED) + block(.045, .14, .01, RED)

soldier("rifleman", hat=helmet(), pack=RUCKSACK, weapon=rifle())
soldier("gunner", size=1.3, wide=1.3, cloth=SLATE, hold=(.12, -.12, .08), hat=helmet() + block(.05, .2, .06, DEEP).at(.115, 0, -.02),
        pack=box(.2, .32, .27, OLIVE_DARK).at(-.08) + block(.21, .33, .04, YELLOW).at(-.08, 0, .12),
        weapon=group(box(.28, .13, .14, DEEP).at(.03, 0, -.07), rod((.1, 0, .04), (.55, 0, .04), .02, MIST).row(2, y=.05).row(2, z=-.06),
                     rod((.44, 0, .01), (.49, 0, .01), .068, DEEP), mark("fire1", .56)))
soldier("rocketeer", cloth=KHAKI, hold=(.02, -.2, .32), aim=8, hat=helmet() + GOGGLES,
        pack=missile(.42, .045).pitch(90).at(-.04).row(2, y=.11),
        weapon=group(rod((-.3, 0, 0), (.34, 0, 0), .06, OLIVE_DARK), rod((-.38, 0, 0), (-.28, 0, 0), .09, DEEP, tip=.06),
                     rod((.3, 0, 0), (.36, 0, 0), .078, YELLOW), rod((.36, 0, 0), (.52, 0, 0), .075, RED, tip=.01), mark("fire1", .5)))
soldier("medic", cloth=PAPER, hat=helmet(PAPER) + CROSS.pitch(-8).at(.01, 0, .196),
        pack=box(.15, .26, .25, PAPER).at(-.06) + CROSS.pitch(90).at(-.136, 0, .13),
        weapon=group(box(.22, .08, .1, PAPER).at(.08, 0, -.05), rod((.18, 0, 0), (.33, 0, 0), .04, Glow("#7cf09a")), mark("fire1", .35)))
soldier("sniper", wide=.9, cloth=OLIVE_DARK, hat=(dome(.145, OLIVE_DARK) + cylinder(.22, .03, OLIVE, top=.17) + cylinder(.15, .07, TEAM)).pitch(12).up(.04),
        pack=box(.1, .32, .46, OLIVE_DARK, top=(.08, .24), lean=.05).at(-.05, 0, -.2),
        weapon=rifle(.74) + rod((.04, 0, .06), (.24, 0, .06), .028, INK))
soldier("grenadier", size=1.15, wide=1.15, cloth=KHAKI, aim=22, hat=helmet(), hold=(.13, -.09, .12),
        pack=box(.15, .28, .2, WOOD).at(-.06) + ball(.05, OLIVE_DARK).at(-.06, 0, .22).row(3, y=.09),
        weapon=group(block(.2, .06, .08, WOOD_DARK).at(-.02, 0, -.05), rod((.08, 0, -.02), (.2, 0, -.02), .08, SLATE), barrel(.42, .04, DEEP)))
soldier("commando", size=1.45, wide=1.15, cloth=DEEP,
        hat=group(ball(.15, RED).scale(1.05, 1.1, .5).roll(14).up(.1), ball(.03, GOLD).at(.14, .04, .11), block(.04, .19, .045, INK).at(.118, 0, -.02)),
        pack=box(.13, .22, .22, SLATE).at(-.05) + aerial(.4).at(-.07, .07, .2),
        weapon=group(box(.34, .07, .1, SLATE).at(.06, 0, -.05), block(.2, .075, .03, GOLD).at(.08, 0, .03), block(.06, .05, .12, DEEP).at(.14, 0, -.15), barrel(.52, .028, DEEP)))
