"""What builder/charts.py stands on the world map's ground. It halves them, and the map is shown half as large again."""
from _building import *
from _hulls import bridge, funnel, hull

BARK, SNOW = "#7a5535", "#f6fafc"


def crown(radius, colour, seed):
    return boulder(radius, colour, seed, 1.25)


def tree(colours):
    return group(cylinder(.07, .35, BARK), crown(.4, colours[0], 1).up(.26), crown(.25, colours[1], 2).at(-.06, -.16, .56))


def fir(colours):
    return group(cylinder(.06, .25, BARK), [cylinder(.38 - .09 * i, .48, colours[i], top=.1 - .045 * i).up(.16 + .27 * i) for i in range(3)])


def palm():
    frond = prism([(0, .03), (.28, .11), (.55, 0), (.28, -.11), (0, -.03)], .02, "#4f9a45").pitch(-22)
    return group(pipe([(0, 0, 0), (.04, .04, .45), (.14, .12, .85)], .045, "#a07a48"), frond.around(6).at(.14, .12, .9))


still("chart_tree", tree(("#4f9a45", "#6db551")))
still("chart_autumn", tree(("#c9903a", "#e6b845")))
still("chart_pine", fir(("#2f7a4f", "#378657", "#3f9160")))
still("chart_fir", fir(("#3c7a66", "#cfe2e4", SNOW)))
still("chart_palm", palm())
still("chart_cactus", group(pipe([(0, 0, 0), (0, 0, .55)], .08, GREEN), pipe([(0, 0, .22), (.13, .13, .26), (.13, .13, .44)], .05, GREEN), boulder(.14, "#b98a5c", 1).at(.1, -.2)))
still("chart_cinder", boulder(.3, "#5c565c", 3, 1.3) + boulder(.16, "#77686a", 5).at(.25, -.2))


def cone(radius, height, colour, cap, seed, top=.02):
    """With ridges and gullies, and a cap of another colour."""
    chance = random.Random(seed)
    reach = [(1 if i % 2 else .74) * chance.uniform(.85, 1.15) for i in range(12)]
    line = [chance.uniform(.5, .68) for _ in reach]

    def ring(size, heights):
        return [(radius * size * r * cos(30 * i + seed * 11), radius * size * r * sin(30 * i + seed * 11), height * z) for i, (r, z) in enumerate(zip(reach, heights))]
    shoulder = ring(max(.4, top * 1.3), line)
    return loft([ring(1, [0] * 12), ring(.68, [chance.uniform(.2, .32) for _ in reach]), shoulder], colour) + loft([shoulder, ring(top, [1] * 12)], cap)


def massif(colour, cap, seed, height=2.5, top=.02):
    return group(cone(1.9, height, colour, cap, seed, top), cone(1.15, height * .56, colour, colour, seed + 1, top).at(1.15, .5 - seed % 2),
                 cone(.95, height * .42, colour, colour, seed + 2, top).at(-.6, -1.15))


for number in (1, 2):
    still(f"chart_peak_{number}", massif("#958f84", SNOW if number == 1 else "#b4afa4", number, 2.9 - .35 * number))
    still(f"chart_glacier_{number}", massif("#93a6b8", SNOW, number + 4, 2.7))
    still(f"chart_mesa_{number}", massif("#bf7a4c", "#d99a5e", number + 8, 1.3, .5))
    still(f"chart_crag_{number}", massif("#5a545c", "#6f666c", number + 12, 2.1))
still("chart_volcano", group(cone(3.6, 3.4, "#5a545c", "#47424a", 3, .2), cylinder(.52, .04, EMBER).up(3.4), cylinder(.3, .06, FIRE).up(3.4),
                             pipe([(.3, -.4, 3.36), (.75, -.9, 2.3), (1.1, -1.7, 1.2), (1.9, -2.1, .4)], .11, EMBER), smoke(.3, "#b9b2b4", 2.6).up(3.5)))

COTTAGE = box(.8, .55, .4, PAPER) + box(.92, .68, .32, RUST, top=(.92, .02)).up(.4)
still("chart_farm", group(COTTAGE, COTTAGE.turn(90).scale(.75).at(.9, .5), cylinder(.2, .3, YELLOW, top=.05).at(.5, -.7)))
still("chart_lighthouse", group(boulder(.9, "#958f84", 2, .4), [cylinder(.36 - .04 * i, .42, (PAPER, RED)[i % 2], top=.32 - .04 * i).up(.35 + .42 * i) for i in range(4)],
                                cylinder(.32, .06, DEEP).up(2.03), cylinder(.17, .24, LAMP).up(2.09), cylinder(.26, .2, RED, top=.02).up(2.33)))
still("chart_reef", group(cylinder(1, .01, FOAM), boulder(.6, "#7d7a76", 4, 1.4), boulder(.34, "#958f84", 6, 1.1).at(.55, -.3)))
WAKE = prism([(1.25, 0), (.4, .46), (-1.9, .3), (-1.9, -.3), (.4, -.46)], .01, Glow("#9fd0e2"))
FREIGHTER = group(WAKE, hull(2.3, .7, .28, RUST), bridge(.45, .55, .45).at(-.72, 0, .28), funnel(.1, .3).at(-.8, 0, .75),
                  [block(.34, .46, .22, colour).at(-.2 + .38 * i, 0, .28) for i, colour in enumerate((YELLOW, GREEN, PAPER))])
still("chart_ship_1", FREIGHTER)
still("chart_ship_2", FREIGHTER.turn(-90))
