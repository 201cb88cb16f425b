"""What is seen of a weapon: its flash, its bullet or beam, and its hit. ConfWeapon says which has which."""
from _paint import *


# ---- Flashes: from the muzzle towards +x.

def tongue(length, width, colour):
    return f'<path d="M0 0Q{length * .2:.1f} {-width:.1f} {length:.1f} 0Q{length * .2:.1f} {width:.1f} 0 0Z" fill="{colour}"/>'


def flash(size):
    jets = (0, 1), (-48, .45), (48, .45)
    return glow(size * .3, 0, size * .55, ORANGE, .6) + "".join(
        moved(tongue(size * part * length, size * .42 * part * length, colour), turn=turn) for colour, part in ((ORANGE, 1), (YELLOW, .8), (WHITE, .5))
        for turn, length in jets)


def cannon_flash(t):
    puffs = [(14 + 34 * burst(t) * part, 7 * math.sin(part * 9), (7 + 9 * t) * (.6 + part / 2)) for part in (.2, .55, .8, 1)]
    return faded(cloud(puffs, STEAM), min(t * 3, 1.3 * (1 - t))) + (flash(62 * (1.2 - 1.6 * t)) if t < .5 else "")


for value in DIRECTIONS[16]:
    turn = value * 2.5 - 90
    paint(f"flash_gun_{value}", lambda t: moved(flash(34 * (1.2 - .7 * t)), turn=turn), 2, around(40), .04)
    paint(f"flash_cannon_{value}", lambda t: moved(cannon_flash(t), turn=turn), 5, around(74))
paint("flash_launch_0", lambda t: faded(cloud([(x * (1 + t), y * (1 + t) - 8 * t, 7 + 6 * t) for x, y in spots(5, 11, 1)], STEAM), 1.1 - t)
      + glow(0, 0, 22, YELLOW, 1.3 - 3 * t), 6, around(44))


def ring_of_fire(t):
    """Jets from the top of a flame tower down to the ground all around."""
    reach, puffs = pixels(300), []
    for jet in range(8):
        angle = (jet + t) * TAU / 8
        for lick in range(10):
            way = .14 + .86 * ((lick + 3 * t) % 10) / 10
            size = (7 + 25 * way) * min(1, 5 * (1.04 - way)) * (1 + .15 * math.sin(lick * 2.1 + jet))
            puffs.append((reach * way * math.cos(angle - way * .3), reach * way * math.sin(angle - way * .3) / 2 - 62 * (1 - way * way), size))
    return glow(0, 0, reach * 1.1, ORANGE, .35, .5) + faded(ragged(fire(puffs, .85), 17), .85)


paint("flash_flames_0", ring_of_fire, 10, flat(256, 170), scale=1.5, loop=True)


# ---- Bullets: towards +x, with their tip on the origin.

def bullet(id, painter, reach, count=1):
    """An actor without directions faces the lower right; the game turns it from there."""
    paint(id + "_0", lambda t: moved(painter(t), turn=45), count, around(reach), loop=True)
    actor_of(id, id + "_0")


def streak(length, width, colour):
    def drop(part, fill):
        return f'<path d="M{-length * part:.1f} 0L0 {-width * part / 2:.1f}a{width * part / 2:.1f} {width * part / 2:.1f} 0 0 1 0 {width * part:.1f}Z" fill="{fill}"/>'
    return glow(-length * .15, 0, length * .45, colour, .55, width * 2.2 / length) + drop(1, colour) + drop(.55, WHITE)


def missile(length, width, body, nose, exhaust=0):
    half = width / 2
    fins = f'<path d="M{-length * .65:.1f} 0L{-length * 1.05:.1f} {-width:.1f}V{width:.1f}Z" fill="{nose}" stroke="#14202b" stroke-width=".8"/>'
    hull = (f'<path d="M0 0Q{-length * .08:.1f} {-half} {-length * .3:.1f} {-half}H{-length}V{half}H{-length * .3:.1f}Q{-length * .08:.1f} {half} 0 0Z"'
            f' fill="{body}" stroke="#14202b" stroke-width=".8"/>')
    marks = (f'<rect x="{-length * .36:.1f}" y="{-half}" width="{length * .1:.1f}" height="{width}" fill="{nose}"/>'
             f'<rect x="{-length}" width="{length * .78:.1f}" height="{half}" opacity=".22"/>')
    return (moved(streak(exhaust, width * 1.1, ORANGE), x=-length) if exhaust else "") + fins + hull + marks


for name, colour, width in ("tracer", YELLOW, 4.5), ("tracer_warm", ORANGE, 5.5), ("tracer_hot", "#ff5533", 7), ("tracer_flak", "#ff7ad0", 6):
    bullet(name, lambda t: streak(38, width, colour), 40)
bullet("shell", lambda t: streak(52, 11, ORANGE), 52)
bullet("rocket", lambda t: missile(26, 7, STEAM, "#cf5b47", 24 + 14 * t), 60, 2)
bullet("grenade", lambda t: faded(streak(40, 10, ORANGE), .7) + disc(0, 0, 8, SOOT) + disc(-2, -2.5, 3, SMOKE), 44)
bullet("bomb", lambda t: missile(28, 12, "#4b5a45", YELLOW), 40)
bullet("torpedo", lambda t: faded(cloud([(-30 - 9 * i - 9 * t, 2 * math.sin(i * 2), 6 - i * .7) for i in range(6)], FOAM), .7) + missile(32, 8, "#3d5a70", YELLOW), 80, 2)
paint("jamming_0", lambda t: "".join(ring(46 * age, 4 * (1 - age) + 1, CYAN, 1.2 * (1 - age), .7) for age in (t, (t + .5) % 1)) + glow(0, 0, 14, CYAN), 6, around(52), loop=True)
actor_of("jamming", "jamming_0")
paint("trail_smoke_0", lambda t: faded(cloud([(0, -5 * t, 5 + 6 * t)], STEAM), .7 * (1 - t)), 5, around(18), .07)
paint("trail_dust_0", lambda t: faded(blurred(cloud([(x * (1 + t), y - 8 * t, 7 + 7 * t) for x, y in spots(3, 12, 2)], EARTH), 2), .5 * (1 - t)), 6, around(42), .09)

bullet("skill_10000301", lambda t: missile(26, 10, STEAM, "#cf5b47"), 36)
paint("skill_10000101_1_0", lambda t: moved(missile(52, 20, "#4b5a45", YELLOW), -18, 18, 136), 1, around(56))
paint("skill_10000901_body", lambda t: moved(missile(170, 38, STEAM, "#cf5b47", 170 + 60 * t), turn=90), 2, (60, 400, 60, 4), loop=True)
actor_of("skill_10000901", "skill_10000901_body")


# ---- Beams: pieces of 31.5 pixels that the game sets in a row, and the light at the muzzle.

def beam(name, colour, painter, count):
    paint(f"beam_{name}_0", painter, count, (0, 16, 32, 16))
    paint(f"front_{name}", lambda t: glow(0, 0, 24, colour, 1.3 - t) + moved(star(15 * (1.1 - t), 4, WHITE), turn=90 * t), count, around(26))


beam("rail", CYAN, lambda t: faded(shining([(-20, 0), (52, 0)], 4.5 * (1.1 - t), CYAN), 1.6 - 1.3 * t), 5)
beam("heal", MINT, lambda t: faded(faded(line([(-20, 0), (52, 0)], 8, MINT), .4) + line([(-20, 0), (52, 0)], 2, "#dfffe6")
                                   + "".join(disc(31.5 * (2 * t % 1 + i), 0, 3.5, WHITE) for i in (-1, 0, 1)), 2.2 - 2 * t), 8)
beam("arc", VIOLET, lambda t: faded(shining([(-8, 0), *bolt((0, 0), (31.5, 0), 3, 8, t), (40, 0)], 3, VIOLET), 2 - 1.6 * t), 6)


# ---- Hits

paint("hit_spark_0", lambda t: glow(0, 0, 16, YELLOW, 1 - t) + sparks(t, 20, 6, YELLOW, 3) + (star(12, 5, WHITE, 1) if t < .3 else ""), 4, around(24), .04)
paint("hit_shell_0", lambda t: fireball(t, 38, 2, 7, SMOKE) + sparks(during(t, 0, .7), 56, 7, YELLOW, 2), 9, (60, 70, 60, 60), .045)
paint("hit_flak_0", lambda t: fireball(t, 24, 5, 5), 7, around(42), .06)
paint("hit_blast_0", lambda t: ground_blast(t, pixels(125), 4), 12, flat(96, 120))
paint("hit_water_0", lambda t: splash(t, 70, 1) + moved(fireball(during(t, 0, .6), 30, 3, 6), y=-10), 11, flat(76, 100))
paint("hit_heal_0", lambda t: moved(glow(0, 0, 24, MINT, 1 - t) + faded(line([(-7, 0), (7, 0)], 5, WHITE) + line([(0, -7), (0, 7)], 5, WHITE), 2 - 2 * t), y=-14 - 22 * t),
      8, (26, 62, 26, 14))
for name, colour in ("rail", CYAN), ("arc", VIOLET):
    paint(f"hit_{name}_0", lambda t: glow(0, 0, 36, colour, 1.2 - t) + sparks(t, 38, 8, WHITE, 6) + ring(34 * burst(t), 3, colour, 1 - t), 5, around(42))
