"""The missile strike: its mark, its blast, and the fire that is left, drawn for a reach of 250."""
from _paint import *


def mushroom(t):
    reach, rise = pixels(440), burst(t)
    top, heat = -90 - 330 * rise, 1 - during(t, .05, .85)
    stem = [(9 * math.sin(i * 2), top * i / 9, 44 + 30 * abs(i - 5.5) / 5.5) for i in range(9)]
    cap = [(x * (.6 + .5 * rise), top + y * 1.1, (58 + 9 * (i % 3)) * (.8 + .3 * rise)) for i, (x, y) in enumerate(spots(17, 150, 1))]
    column = "".join(cloud([(x, y - 5, r * 1.1) for x, y, r in part], SOOT) + fire([(x, y + 6, r * heat ** .5) for x, y, r in part], heat) for part in (stem, cap))
    return (dust_ring(t, reach * 1.1, count=26) + ring(reach * burst(during(t, 0, .35)), 16, WHITE, 1 - 3 * t) + faded(ragged(column, 55), 3.2 * (1 - t))
            + glow(0, -90, reach, WHITE, 1.4 - 8 * t, .8) + debris(during(t, 0, .7), reach * .9, 14, 2))


def firestorm(t):
    return glow(0, 0, 196, "#1c1a18", .85, .5) + glow(0, 0, 180, ORANGE, .45, .5) + flames(t, spots(24, pixels(235), 1), 40)


paint("skill_10000901_0_0", lambda t: faded(sights(pixels(440) * (1 - .55 * burst(t)), RED, 0), .75 + .25 * math.cos(t * TAU * 4)), 15, flat(364), .08, 2)
paint("effect_1_11_0", mushroom, 26, flat(356, 600), .07, 2.5)
paint("skill_10000901_2_0", firestorm, 8, flat(200, 126), .07, loop=True)
paint("skill_10000901_3_0", lambda t: faded(firestorm(t), 1 - t), 8, flat(200, 126), .09)
