"""The frames of the player's skills, under the names that their shows ask for."""
from _paint import *

# ---- Bombs

paint("effect_1_12_0", lambda t: ground_blast(t, pixels(180), 9), 16, flat(136, 172), .05, 1.25)
rescaled("effect_1_10_0", "effect_1_12_0", 1.7)


# ---- The flare: rings that draw inwards, and a torch that falls, burns and goes out.

def beacon(t):
    return glow(0, 0, 70, RED, .35, .5) + "".join(ring(120 * (1 - age), 5, RED, min(age * 3, 3 * (1 - age), .85)) for age in (t, (t + .5) % 1))


def torch(t, strength=1):
    light = glow(0, -18, 44 + 6 * math.sin(t * TAU * 3), RED, .9) + moved(star(17, 6, WHITE, round(t * 12)), y=-18)
    return faded(moved(smoke_column(t, 170, 3, "#f0705c", 12), y=-20) + line([(-3, 0), (0, -18)], 6, "#943a2f") + light, strength)


paint("skill_20000201_1_0", beacon, 14, flat(126), .06, 1.5, loop=True)
paint("skill_20000201_5_0", lambda t: faded(beacon(t / 2), 1 - t), 7, flat(126), .06, 1.5)
paint("skill_20000201_2_0", lambda t: moved(glow(0, 0, 40, RED) + star(15, 6, WHITE, round(t * 9)), y=-18 - 300 * (1 - t * t))
      + faded(line([(0, -18 - 300 * (1 - t * t)), (0, -330)], 5, "#f0705c"), .4), 10, (44, 360, 44, 26), .05, 1.5)
paint("skill_20000201_3_0", torch, 14, (60, 220, 90, 34), .06, 1.25, loop=True)
paint("skill_20000201_4_0", lambda t: torch(t / 2, 1 - t), 7, (60, 220, 90, 34), .06, 1.25)


# ---- The pulse: a dome of lightning.

def dome(t, size=1):
    reach = pixels(300) * size
    shell = f'<path d="M{-reach:.1f} 0A{reach:.1f} {reach * .72:.1f} 0 0 1 {reach:.1f} 0A{reach:.1f} {reach / 2:.1f} 0 0 1 {-reach:.1f} 0Z" fill="{CYAN}" fill-opacity=".16" stroke="{CYAN}" stroke-opacity=".5" stroke-width="3"/>'
    ends = [(reach * math.cos(angle), reach * math.sin(angle) / 2) for angle in (t * 17 + i * TAU / 3 for i in range(3))]
    bolts = "".join(shining(bolt((0, -reach * .45), end, 7, 13 * size, t + i), 2.2, CYAN) for i, end in enumerate(ends))
    return shell + ring(reach, 5, CYAN, .8) + ring(reach * t, 3, FOAM, 1 - t) + bolts + glow(0, -reach * .45, 42, CYAN) + disc(0, -reach * .45, 9, WHITE)


paint("skill_50000601_0_0", lambda t: dome(t, t * t) + glow(0, -30, 120, FOAM, 1 - abs(2 * t - 1)), 10, flat(222, 164), .05, 1.5)
paint("skill_50000601_1_0", dome, 8, flat(222, 164), .07, 1.5, loop=True)
paint("skill_50000601_2_0", lambda t: faded(dome(t, 1 - t * .2), 1 - t), 6, flat(222, 164), .06, 1.5)


# ---- The particle cannon: its sights on the ground, the foot of its beam, and one piece of the beam.

def shaft(t, top, bottom):
    pulse = 1 + .14 * math.sin(t * TAU)
    stops = "".join(f'<stop offset="{offset}" stop-color="{colour}" stop-opacity="{opacity}"/>'
                    for offset, colour, opacity in ((0, CYAN, 0), (.3, CYAN, .75), (.42, WHITE, 1), (.58, WHITE, 1), (.7, CYAN, .75), (1, CYAN, 0)))
    return f'<linearGradient id="shaft">{stops}</linearGradient><rect x="{-40 * pulse:.1f}" y="{top}" width="{80 * pulse:.1f}" height="{bottom - top}" fill="url(#shaft)"/>'


def beam_foot(t):
    scatter = "".join(sparks((t + i / 2) % 1, 110, 7, WHITE, i, 4, True) for i in range(2))
    return glow(0, 0, 100, CYAN, .9, .5) + ring(90 * t, 6, FOAM, 1 - t) + moved(shaft(t, -139, -4), x=2) + glow(2, -6, 58, WHITE, 1, .7) + scatter


paint("particle_aim", lambda t: sights(pixels(110), CYAN, t * TAU / 4), 8, flat(96), .06, loop=True)
paint("skill_10000701_1_0", beam_foot, 6, flat(116, 140), loop=True)
# Soft at both ends, where it overlaps its neighbours.
paint("skill_10000701_0_0", lambda t: blurred(shaft(t, -10.5, 10.5), 2), 6, (48, 16, 48, 16), loop=True)
