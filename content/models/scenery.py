"""What grows and lies about in a base, and the things beside it that can be tapped."""
from _building import *

STONE, STONE_LIGHT, STONE_DARK, BARK = "#a6a49b", "#bdbab0", "#8b8a86", "#7a5535"


def thing(id, size, solid):
    actor(id, part("body", solid), size=size, twin=False)


def tufts(radius, seed):
    blade = rod((0, 0, 0), (.06, 0, .17), .028, "#6fae4c", tip=.004).around(4, seed * 20)
    return group(blade.at(radius * cos(a + seed * 40), radius * sin(a + seed * 40)) for a in (200, 290, 10))


def foliage(radius, colour, seed):
    """A ball with facets."""
    chance = random.Random(seed)
    return loft([[(radius * cos(rise) * chance.uniform(.88, 1.1) * cos(a + 20 * ring), radius * cos(rise) * chance.uniform(.88, 1.1) * sin(a + 20 * ring), radius * .85 * sin(rise))
                  for a in range(0, 360, 40)] for ring, rise in enumerate((-65, -25, 12, 45, 74))], colour)


def tree(colours, seed):
    crown = [foliage(radius, colours[i % 2], seed + i).at(x, y, z)
             for i, (radius, x, y, z) in enumerate([(.55, -.3, .3, 1.2), (.62, 0, 0, 1.6), (.48, .42, .12, 1.15), (.45, -.3, -.38, 1.1), (.36, .25, -.4, 1.25)])]
    return group(cylinder(.2, .15, BARK, top=.13), cylinder(.13, 1.1, BARK, top=.09), rod((0, 0, .55), (.35, .1, 1), .055, BARK), crown).turn(seed * 15) + tufts(.55, seed)


def pine(height, colours=("#2f7a4f", "#3f9160")):
    skirt = [((1 if i % 2 else .8) * cos(22.5 * i), (1 if i % 2 else .8) * sin(22.5 * i)) for i in range(16)]
    return group(cylinder(.11, .5, BARK), [prism(skirt, .72, colours[i % 2], bottom=.72 - .14 * i, top=.2 - .063 * i).turn(17 * i).up(.32 + .4 * i) for i in range(4)]).scale(height / 2.25)


thing("tree_1", 2, tree(("#4f9a45", "#6db551"), 1))
thing("tree_2", 2, tree(("#d59a36", "#e6b845"), 4))
thing("pine_1", 2, pine(2.3) + tufts(.7, 2))
thing("pine_2", 2, group(pine(2.5).at(-.2, .25), pine(1.4, ("#3f9160", "#58a56c")).at(.45, -.35), tufts(.8, 3)))
thing("bush_1", 1, group(foliage(.32, "#4f9a45", 1).at(-.08, .08, .24), foliage(.22, "#6db551", 2).at(.2, -.1, .16), foliage(.18, "#6db551", 3).at(-.18, -.22, .13),
                         [ball(.04, RED).at(*p) for p in ((0, -.16, .4), (.28, -.24, .24), (-.2, -.1, .44), (.12, .04, .46))]))
thing("rock_1", 1, boulder(.34, STONE, 1, 1) + boulder(.15, STONE_DARK, 2).at(.25, -.25))
thing("rock_2", 2, group(boulder(.62, STONE, 4, 1.1).at(-.12, .12), boulder(.36, STONE_LIGHT, 5).at(.48, -.2), boulder(.22, STONE_DARK, 6).at(-.3, -.6), tufts(.8, 1)))
thing("rock_3", 3, group(boulder(.9, STONE, 7, 1.3).at(-.25, .3), boulder(.62, STONE_DARK, 8, 1.1).at(.6, .3), boulder(.55, STONE_LIGHT, 9).at(-.2, -.6), boulder(.25, STONE, 10).at(.75, -.6),
                         boulder(.13, METAL, 1).at(-.1, -.7, .46), boulder(.14, METAL, 2).at(.7, .2, .72), tufts(1.15, 2)))
thing("wreck_1", 2, group(boulder(.85, "#6b6257", 3, .02),
                          group(profile([(-.6, 0), (.5, 0), (.7, .2), (.62, .3), (-.68, .3)], .26, DEEP).at(0, .36).pair(), box(1.3, .6, .34, RUST, top=(1, .56)).up(.1),
                                (box(.62, .52, .24, "#8a5236", top=(.44, .4), corner=.12) + pipe([(.25, 0, .12), (.7, 0, .12), (.9, 0, -.04)], .045, SLATE) + cylinder(.12, .25, INK)).turn(-50).roll(9).up(.43)).roll(7).up(-.04),
                          wheel(.14, .08, RUST).roll(80).at(-.3, -.72, .06), tufts(.85, 4)))

thing("gift_crate", 2, group(box(1.25, 1.25, .1, WOOD_DARK), group(box(.88, .88, .66, YELLOW), box(.96, .96, .16, GOLD).up(.64), block(.98, .17, .815, RED).around(4),
                                                                   hoop(.14, .05, RED).roll(90).pitch(25).at(.16, 0, .95).around(2, 45)).up(.1)))
thing("help_post", 2, group(cylinder(.8, .06, CONCRETE), cylinder(.62, .5, PAPER).up(.06), cylinder(.76, .55, TEAM, top=.04).up(.56), block(.34, .1, .42, DEEP).at(0, -.58, .06),
                            hoop(.7, .04, GOLD).up(.6), pole(1.65), flag(.2, .8).up(1.6), crate(.28).at(.62, -.4, .06)))

thing("duty_board", 2, group(cylinder(.8, .06, CONCRETE), group(block(.09, .09, 1.25, WOOD_DARK).at(-.58, 0, 0), block(.09, .09, 1.25, WOOD_DARK).at(.58, 0, 0), block(1.16, .06, .72, WOOD).up(.44),
                                                                group(block(.26, .02, .4, colour).at(x, -.04, z) for x, z, colour in ((-.34, .62, PAPER), (0, .54, YELLOW), (.34, .64, PAPER))),
                                                                box(1.44, .44, .16, TEAM, top=(1.44, .04)).up(1.22)).turn(45).up(.06), crate(.26).at(.6, -.2, .06)))
