"""How things end in a battle: wrecked vehicles, sunken ships, collapsing buildings; and the fire that clings to units."""
from _paint import *

paint("wreck_vehicle_0", lambda t: ground_blast(t, 96, 7), 14, flat(104, 132), .055)
paint("wreck_ship_0", lambda t: splash(during(t, .1, 1), 130, 2) + moved(fireball(during(t, 0, .8), 70, 4, 11), y=-24) + debris(t, 110, 9, 3), 16, flat(140, 170), .06, 1.5)
paint("wreck_wall_0", lambda t: dust_ring(t, 58) + faded(ragged(cloud([(x, y - 14 - 22 * t, 13 + 8 * t) for x, y in spots(5, 20, 1)], "#b9b4a8"), 14), 1.5 * (1 - t))
      + debris(t, 62, 10, 5, ("#9aa3a6", "#6f7a80")), 10, flat(66, 80))
paint("wreck_air_mine_0", lambda t: dust_ring(during(t, 0, .6), 50) + faded(line([(0, 0), (0, -260 * during(t, 0, .2))], 7, STEAM), .8 - 2 * t)
      + moved(fireball(during(t, .15, 1), 90, 6, 11), y=-260), 16, (116, 410, 116, 30), .05, 1.5)
rescaled("wreck_large_0", "wreck_vehicle_0", 1.7)


def rubble():
    chance = random.Random(1)
    stones = ""
    for number, (x, y) in enumerate(spots(26, 78, 2)):
        stone = ('<path d="M-1 0 -.7 -.8 .3 -1 1 -.3 .8 .4 -.2 .6Z" fill="%s"/><path d="M-1 0 -.7 -.8 .3 -1 .2 -.1Z" fill="#fff" opacity=".2"/>'
                 % ("#6f7a80", "#4b4742", "#8d9294", "#57504a")[number % 4])
        stones += moved(stone, x, y, chance.uniform(-25, 25), chance.uniform(6, 15) * (1.3 - abs(x) / 110))
    return glow(0, 0, 124, "#1c1a18", .95, .5) + stones + line([(-30, 6), (-12, -26)], 4, "#6b3f2a") + line([(44, 0), (20, -20)], 4, "#6b3f2a")


def collapse(t):
    """A building of three cells: blasts hide its going, then its ruin burns out."""
    blast, burning = during(t, 0, .3), 1 - during(t, .55, .9)
    ruin = rubble() + smoke_column(t * 3, 130, 1) + flames(t * 7, [(-30, 4), (8, -10), (36, 10)], 50 * burning + 1)
    blasts = "".join(moved(fireball(during(blast, start, start + .75), radius, seed, 10), x, y)
                     for x, y, radius, start, seed in ((0, -44, 88, 0, 1), (-54, -14, 54, .12, 2), (52, -18, 58, .24, 3)))
    return faded(ruin, min(t * 14, 5 * (1 - t))) + dust_ring(during(t, 0, .4), 150) + blasts + debris(blast, 140, 16, 4)


paint("collapse_3_0", collapse, 48, flat(156, 190), .07, 1.25)
for size in 2, 4, 5, 6:
    rescaled(f"collapse_{size}_0", "collapse_3_0", size / 3)

# Layouts loop these.
paint("burning", lambda t: glow(0, -16, 34, ORANGE, .5) + moved(smoke_column(t, 56, 2, count=3), y=-26) + flames(t, [(-8, -10), (7, -6)], 40), 6, (38, 98, 38, 20), loop=True)
paint("splashing", lambda t: splash(t, 80, 4), 8, flat(86, 110))

# Under a helicopter.
paint("effect_5_0_0", lambda t: faded(dust_ring(t, 150, count=20), .7), 10, flat(156), .06, 2)
