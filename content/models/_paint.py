"""Brushes for the battle's effects: fire, smoke, sparks and light as SVG.

They paint round the origin, in pixels of the map, with y downwards. A painter is a function of t, which runs from 0 to 1
through an effect. What lies on the ground is half as high as it is wide.
"""
import math
import random

from builder.modelling import *

WHITE, YELLOW, ORANGE, EMBER = "#fffbe8", "#ffd84d", "#ff9a2b", "#e0501e"
SOOT, SMOKE, STEAM, EARTH = "#35322f", "#6d6a66", "#dfe3e2", "#c9b488"
RED, CYAN, MINT, VIOLET, FOAM = "#ff5d47", "#5fd8ff", "#7df09a", "#b48cff", "#eaf8ff"
TAU = 2 * math.pi


def pixels(reach):
    """How far to the side a range of the battle grid goes."""
    return reach * math.sqrt(.5)


def paint(id, painter, count, box, delay=.05, scale=1, loop=False):
    """box: how far it reaches to the left, upwards, to the right and downwards. With a scale it is drawn coarser."""
    left, up, right, down = (round(side / scale) for side in box)
    times = steps(count) if loop else [(i + .6) / count for i in range(count)]
    frames = [f'<g transform="translate({left} {up}) scale({1 / scale:g})">{painter(t)}</g>' for t in times]
    drawing(id, frames, (left + right, up + down), delay, (left / (left + right), down / (up + down)), scale)


def around(reach):
    return reach, reach, reach, reach


def flat(reach, up=0):
    return reach, max(up, reach / 2), reach, reach / 2


def during(t, start, end):
    """From 0 to 1 in that part of the effect."""
    return min(max((t - start) / (end - start), 0), 1)


def burst(t):
    """Fast at first."""
    return 1 - (1 - t) ** 3


def faded(body, opacity):
    return f'<g opacity="{min(opacity, 1):.2f}">{body}</g>' if opacity > 0 and body else ""


def moved(body, x=0, y=0, turn=0, scale=1):
    return f'<g transform="translate({x:.1f} {y:.1f}) rotate({turn:.1f}) scale({scale:.3f})">{body}</g>'


def blurred(body, width):
    name = f"blur{width:g}".replace(".", "_")
    return (f'<filter id="{name}" filterUnits="userSpaceOnUse" x="-700" y="-900" width="1400" height="1400">'
            f'<feGaussianBlur stdDeviation="{width:g}"/></filter><g filter="url(#{name})">{body}</g>')


def disc(x, y, radius, colour, squash=1):
    return f'<ellipse cx="{x:.1f}" cy="{y:.1f}" rx="{radius:.1f}" ry="{radius * squash:.1f}" fill="{colour}"/>' if radius > .3 else ""


def glow(x, y, radius, colour, opacity=1, squash=1):
    name = "glow" + colour[1:]
    return faded(f'<radialGradient id="{name}"><stop offset="0" stop-color="{colour}"/><stop offset=".45" stop-color="{colour}" stop-opacity=".5"/>'
                 f'<stop offset="1" stop-color="{colour}" stop-opacity="0"/></radialGradient>' + disc(x, y, radius, f"url(#{name})", squash), opacity)


def ring(radius, width, colour, opacity=1, squash=.5):
    return faded(f'<ellipse rx="{radius:.1f}" ry="{radius * squash:.1f}" fill="none" stroke="{colour}" stroke-width="{width:.1f}"/>', opacity)


def line(points, width, colour):
    text = " ".join(f"{x:.1f},{y:.1f}" for x, y in points)
    return f'<polyline points="{text}" fill="none" stroke="{colour}" stroke-width="{width:.1f}" stroke-linecap="round" stroke-linejoin="round"/>'


def shining(points, width, colour):
    """A white core in a coloured halo."""
    return faded(line(points, width * 3.4, colour), .3) + line(points, width * 1.8, colour) + line(points, width * .7, WHITE)


def bolt(start, end, bends, stray, seed):
    chance = random.Random(seed)
    (x0, y0), (x1, y1) = start, end
    between = [(x0 + (x1 - x0) * i / bends + chance.uniform(-stray, stray), y0 + (y1 - y0) * i / bends + chance.uniform(-stray, stray))
               for i in range(1, bends)]
    return [start, *between, end]


def star(radius, spikes, colour, seed=0, hollow=.35):
    chance = random.Random(seed)
    reaches = [radius * (hollow if i % 2 else chance.uniform(.7, 1)) for i in range(2 * spikes)]
    corners = " ".join(f"{r * math.cos(i * math.pi / spikes + seed):.1f},{r * math.sin(i * math.pi / spikes + seed):.1f}" for i, r in enumerate(reaches))
    return f'<polygon points="{corners}" fill="{colour}"/>'


def cloud(puffs, colour):
    """Of (x, y, radius), lit from the upper left."""
    body = "".join(disc(x, y, r, colour) for x, y, r in puffs)
    return body + faded("".join(disc(x - r * .2, y - r * .24, r * .66, "#fff") for x, y, r in puffs), .13)


def ragged(body, grain):
    """Round shapes of about that radius melt into each other and fray."""
    name = f"rag{grain:.0f}"
    return (f'<filter id="{name}" x="-25%" y="-25%" width="150%" height="150%" color-interpolation-filters="sRGB">'
            f'<feTurbulence type="fractalNoise" baseFrequency="{1.1 / grain:.3f}" numOctaves="2" result="noise"/><feGaussianBlur in="SourceGraphic" stdDeviation="{grain / 11:.1f}"/>'
            f'<feDisplacementMap in2="noise" scale="{grain * .9:.1f}" xChannelSelector="R" yChannelSelector="G"/></filter><g filter="url(#{name})">{body}</g>')


def fire(puffs, heat=1):
    """Of (x, y, radius). As it cools, the bright layers shrink first, and the rim cools before the middle."""
    layers = (EMBER, 1), (ORANGE, .86 * heat ** .4), (YELLOW, .7 * heat), (WHITE, .5 * heat ** 2.5)
    return "".join(disc(x, y + r * (1 - part) * .25, r * part * (1 - (1 - part) * (number * .618 % 1)), colour)
                   for colour, part in layers for number, (x, y, r) in enumerate(puffs))


def flames(t, places, height):
    """Tongues that stand on these (x, y), for a loop."""
    body = ""
    for number, (x, y) in enumerate(places):
        for colour, part in (EMBER, 1), (ORANGE, .8), (YELLOW, .52):
            for aside, size in (-.2, .62), (.2, .7), (0, 1):
                beat = t * TAU + number * 2.1 + aside * 11
                high, wide, sway = height * size * part * (1 + .2 * math.sin(beat)), height * .3 * size * part, height * .13 * part * math.cos(beat)
                body += moved(f'<path d="M0 0C{-wide * 1.3:.1f} 0 {-wide - sway:.1f} {-high * .5:.1f} {sway:.1f} {-high:.1f}'
                              f'C{wide * .5 - sway:.1f} {-high * .55:.1f} {wide * 1.6:.1f} 0 0 0Z" fill="{colour}"/>', x + aside * height * part, y)
    return ragged(body, max(height * .22, 2))


def sparks(t, reach, count, colour, seed, width=2.5, upwards=False):
    chance = random.Random(seed)
    body = ""
    for _ in range(count):
        angle, far = chance.uniform(-2.9, -.25) if upwards else chance.uniform(0, TAU), reach * chance.uniform(.55, 1)
        body += line([(far * burst(u) * math.cos(angle), far * (burst(u) * math.sin(angle) + .45 * u * u * upwards)) for u in (max(t - .1, 0), t)],
                     width * (1 - t) + .4, colour)
    return faded(body, 4 * (1 - t))


def debris(t, reach, count, seed, colours=(SOOT, "#57504a", "#7d8a91")):
    """Thrown up, and falling back on the ground."""
    chance = random.Random(seed)
    body = ""
    for number in range(count):
        angle, far, high = chance.uniform(0, TAU), reach * chance.uniform(.4, 1), reach * chance.uniform(.5, 1.1)
        size = reach * chance.uniform(.025, .05)
        chip = f'<path d="M-1 -.6 .8 -.9 1 .5 -.4 1Z" fill="{colours[number % len(colours)]}"/>'
        body += moved(chip, far * t * math.cos(angle), far * t * math.sin(angle) / 2 - high * 4 * t * (1 - t), number * 50 + t * 500, size)
    return faded(body, 6 * (1 - t)) if t > 0 else ""


def dust_ring(t, reach, colour=EARTH, count=16):
    far = reach * (.25 + .6 * burst(t))
    puffs = [(far * math.cos(i * TAU / count), far * math.sin(i * TAU / count) / 2 - reach * .04 * t, reach * (.07 + .07 * t) * (1 + .25 * math.sin(i * 2.3)))
             for i in range(count)]
    return faded(ragged(cloud(puffs, colour), reach * .16), .8 * (1 - t)) if t > 0 else ""


def fireball(t, radius, seed, count=9, smoke=SOOT):
    """A flash, a ball of fire, and the smoke that rises from it."""
    if not 0 < t < 1:
        return ""
    chance = random.Random(seed)
    smokes, fires = [], []
    for number in range(count):
        angle, far = number * 2.4 + seed, radius * .62 * math.sqrt(number / count) * (.35 + .65 * burst(t))
        size, life = radius * chance.uniform(.34, .46) * (.55 + .45 * burst(min(2 * t, 1))), chance.uniform(.8, 1)
        x, y = far * math.cos(angle), far * math.sin(angle) * .8 - radius * chance.uniform(.45, .85) * t
        smokes.append((x * 1.08, y - size * .15, size * (1 + .2 * t) * (1 - during(t, .55 * life, life) ** 2 * .75)))
        fires.append((x, y, size * (1 - during(t, .25 * life, .68 * life) ** 1.5)))
    flash = 1 - during(t, 0, .3)
    return (glow(0, 0, radius * 1.25, ORANGE, flash * .9) + (star(radius * .95, 11, YELLOW, seed, .4) if t < .1 else "")
            + ragged(faded(cloud(smokes, smoke), min(t * 4 - .2, 2.2 * (1 - t), .8)) + fire(fires, 1 - during(t, .08, .65)), radius * .36))


def ground_blast(t, reach, seed):
    """Its ring of dust shows how far it hurts."""
    return (glow(0, 0, reach * .6, "#1c1a18", min(t * 8, 2 * (1 - t), .7), .5) + dust_ring(t, reach) + ring(reach * burst(during(t, 0, .4)), reach / 22, WHITE, .8 - 2.4 * t)
            + moved(fireball(t, reach * .62, seed, 12), y=-reach * .2) + debris(t, reach * .9, 10, seed) + sparks(during(t, 0, .6), reach, 9, YELLOW, seed, reach / 30, True))


def splash(t, reach, seed):
    chance = random.Random(seed)
    jets = [(chance.uniform(-.35, .35), chance.uniform(.3, 1.2), chance.uniform(.1, .17)) for _ in range(16)]
    drops = [(reach * aside * (.4 + 1.4 * t), -reach * high * 4 * t * (1 - t) * (1 - abs(aside)), reach * size * (1 - t * .6)) for aside, high, size in jets]
    return ring(reach * burst(t), 5 * (1 - t) + 1, FOAM, 1 - t) + ring(reach * .6 * burst(t), 3, FOAM, .8 - t) + faded(ragged(cloud(drops, "#cfeaf7"), reach * .14), 2.2 * (1 - t))


def smoke_column(t, height, seed, colour=SOOT, count=6):
    """For a loop."""
    ages = sorted(((t + i / count) % 1 for i in range(count)), reverse=True)
    return ragged("".join(faded(cloud([(height * (.22 * age * age + .04 * math.sin(age * 7 + seed)), -height * age, height * (.07 + .13 * age))], colour),
                         min(age * 6, .8 * (1 - age))) for age in ages), height * .14)


def spots(count, reach, seed):
    """Spread evenly over a patch of ground, the farthest first."""
    found = [(reach * math.sqrt((i + .5) / count), i * 2.4 + seed) for i in range(count)]
    return sorted(((far * math.cos(angle), far * math.sin(angle) / 2) for far, angle in found), key=lambda spot: spot[1])


def sights(reach, colour, turn):
    ticks = "".join(line([(reach * part * math.cos(angle), reach * part * math.sin(angle) / 2) for part in (.72, 1.14)], 6, colour)
                    for angle in (turn + i * TAU / 4 for i in range(4)))
    return faded(disc(0, 0, reach, colour, .5), .16) + ring(reach, 5, colour) + ticks + disc(0, 0, 8, colour, .5)
