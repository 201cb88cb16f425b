"""What flies. The game lifts the body and moves the shadow, so each is modelled at rest on the ground."""
from _kit import *


def rotor(radius, height, blades=4):
    """Above the origin, so that it looks the same in every direction."""
    blade = block(radius, .09, .015, DEEP).at(radius / 2) + block(.14, .092, .018, YELLOW).at(radius - .07)
    return sequence_part("rotor", clip(.03, [(blade.around(blades, 360 / blades * t) + dome(.08, MIST)).up(height) for t in steps(4)]), flying=True)


def wing(root, tip, span, sweep, colour, thickness=.05):
    """To the left; root and tip are its depths there."""
    return prism([(root / 2, 0), (tip / 2 - sweep, span), (-tip / 2 - sweep, span), (-root / 2, 0)], thickness, colour)


def fin(root, height, colour=TEAM):
    return wing(root, root * .45, height, root * .4, colour, .04).up(-.02).roll(90)


def flyer(id, solid, *more, directions=32, **options):
    actor(id, shadow_part(solid, directions), part("body", solid, BODY | WEAPON, directions, flying=True), *more, **options)


def tail(length, height, colour, team=TEAM):
    return group(rod((-.3, 0, height), (-length, 0, height + .08), .15, colour, tip=.05), fin(.3, .36, team).at(.05 - length, 0, height + .05),
                 wing(.18, .12, .26, .03, team, .03).at(.25 - length, 0, height + .05).pair(),
                 (block(.4, .02, .04, DEEP).up(-.02).pitch(40) + block(.4, .02, .04, DEEP).up(-.02).pitch(130)).at(-length, -.06, height + .26))


def skids(length, apart):
    return (pipe([(-length / 2, 0, .02), (length / 2, 0, .02), (length / 2 + .08, 0, .08)], .022, DEEP) + rod((0, 0, .02), (0, -.1, .25), .02, DEEP).row(2, x=length * .6)).at(0, apart).pair()


GUNSHIP = group(ball(.3, OLIVE).scale(2, .9, .95).at(.08, 0, .42), ball(.21, GLASS).scale(1.7, .9, 1).at(.33, 0, .52), tail(1.15, .46, OLIVE),
                pipe([(-.3, .14, .66), (.02, .14, .66)], .11, TEAM).pair(), cylinder(.05, .25, DEEP).up(.62), skids(.7, .27),
                wing(.3, .22, .55, .03, TEAM).up(.38).pair(), (rod((-.15, 0, 0), (.22, 0, 0), .085, SLATE) + rod((.22, 0, 0), (.3, 0, 0), .07, RED, tip=.02) + mark("fire1", .3)).at(0, .46, .3).pair(),
                rod((.5, 0, .24), (.82, 0, .22), .025, DEEP))
flyer("gunship", GUNSHIP, rotor(.95, .88))


def transport(colour, team=TEAM):
    return group(box(1.5, .72, .62, colour, top=(1.4, .56), corner=.12).at(.05, 0, .2), ball(.35, colour).scale(1.2, 1, .9).at(.78, 0, .48),
                 ball(.29, GLASS).scale(1.2, 1, .8).at(.84, 0, .6), block(.16, .7, .14, WINDOW).row(4, x=.26).up(.52), block(1.3, .73, .09, team).up(.32),
                 tail(1.3, .5, colour, team).scale(1.3), pipe([(-.45, .18, .88), (.25, .18, .88)], .14, team).pair(), cylinder(.07, .3, DEEP).up(.85),
                 pipe([(-.35, .44, .28), (.15, .44, .28)], .13, OLIVE_DARK).pair(), wheel(.1, .08).at(0, .42, .1).row(2, x=.7).pair())


flyer("10000000", transport(OLIVE_LIGHT), rotor(1.45, 1.16, 5), aliases=["cargo_helicopter"])
# On the world map: the player's army, and an invader's.
flyer("10000001", GUNSHIP.scale(.8), rotor(.76, .7), directions=16, twin=False)
flyer("10000002", transport(SLATE, RED).scale(.55), rotor(.8, .64, 5), directions=16, twin=False)

ENGINE = group(pipe([(-.15, 0, 0), (.22, 0, 0)], .11, SLATE), rod((.3, 0, 0), (.4, 0, 0), .05, YELLOW, tip=.01), rod((.32, 0, 0), (.325, 0, 0), .17, MIST))
BOMBER = group(pipe([(-.2, 0, .36), (.75, 0, .36)], .23, OLIVE), rod((-.2, 0, .36), (-1.15, 0, .46), .23, OLIVE, tip=.08), ball(.19, GLASS).scale(1.3, 1, 1).at(.84, 0, .36),
               ball(.14, GLASS).scale(1.7, 1, 1).at(.5, 0, .54), wing(.7, .32, 1.3, .12, OLIVE_LIGHT, .07).at(.15, 0, .4).pair(),
               wing(.41, .32, .3, .03, TEAM, .08).at(.06, 1.02, .395).pair(), star(.14).at(.06, .82, .475).pair(), ENGINE.at(.32, .52, .38).pair(),
               wing(.36, .22, .5, .06, OLIVE_LIGHT).at(-.98, 0, .47).pair(), fin(.34, .36).at(-1, .48, .42).pair(), rod((-.45, 0, .39), (-.3, 0, .37), .215, TEAM, tip=.235),
               mark("fire1", .2, 0, .1))
flyer("bomber", BOMBER, aliases=[1080])

FIGHTER = group(pipe([(-.42, 0, .16), (.25, 0, .16)], .1, MIST), rod((.25, 0, .16), (.68, 0, .13), .1, MIST, tip=.01), ball(.08, GLASS).scale(2.2, 1, 1).at(.2, 0, .23),
                wing(.6, .14, .48, .26, TEAM, .035).at(-.05, 0, .14).pair(), wing(.22, .1, .24, .1, MIST, .03).at(-.42, 0, .15).pair(), fin(.26, .26).at(-.36, 0, .22),
                ball(.07, EMBER).at(-.49, 0, .16), mark("fire1", .6, 0, .13))
flyer("fighter", FIGHTER)

# A super weapon.
AIRSHIP = group(ball(.62, MIST).scale(2.9, 1, 1).up(1), rod((.5, 0, 1), (.8, 0, 1), .612, TEAM, tip=.572), rod((-.8, 0, 1), (-.5, 0, 1), .572, TEAM, tip=.612),
                ball(.16, Glow("#b48cff")).at(1.76, 0, 1), fin(.7, .75).at(-1.25, 0, 1.1), wing(.7, .32, .8, .28, TEAM).at(-1.25, 0, 1).pair(),
                box(1.3, .5, .34, SLATE, corner=.1).up(.14), block(.16, .52, .12, WINDOW).row(4, x=.26).up(.26), wing(.3, .22, .85, .03, STEEL).up(.4).pair(),
                ENGINE.at(-.1, .85, .42).pair(), (rod((0, 0, 0), (.45, 0, 0), .09, DEEP) + mark("fire1", .5) + mark("fire2", .5)).at(.45, .34, .2).pair())
flyer("airship", AIRSHIP, directions=16)
