"""What buildings are made of. Each has three stages, told at a glance by its ground: earth, concrete, dark paving.

The sides that one sees are -y, to the left and in the light, and +x. What is tall stands at the back: -x, +y.
"""
from _kit import *

STAGES = (1, 2, 3)
FLOOR = .08     # the height of the plinth, on which everything stands


def plinth(size, stage):
    edge = size - .22
    slab = box(edge, edge, FLOOR, ("#cdb583", CONCRETE, "#8d979c")[stage - 1], corner=.3 if stage == 1 else .12)
    joints = block(edge - .16, .022, FLOOR + .003, PAVING if stage == 2 else STEEL).row(size - 1, y=edge / size)
    corner = (block(.4, .07, FLOOR + .006, YELLOW).at(-.165) + block(.07, .4, FLOOR + .006, YELLOW).at(0, -.165)).at(edge / 2 - .17, edge / 2 - .17)
    return group(slab, stage > 1 and joints + joints.turn(90), stage > 2 and corner.around(4))


def walls(stage):
    return (SAND, PAPER, "#d5e0e6")[stage - 1]


def windows(length, width, z, height=.18, colour=WINDOW, step=.36):
    """On a box of that ground."""
    def side(along, depth):
        pane = block(.2, .03, height, colour) + block(.25, .07, .025, STEEL).up(-.025)
        return pane.row(max(1, int((along - .15) / step)), x=step).at(0, -depth / 2, z)
    return side(length, width) + side(width, length).turn(90)


def flat_roof(length, width, colour=TEAM):
    return box(length + .1, width + .1, .12, colour) + block(length - .14, width - .14, .125, STEEL)


def gable_roof(length, width, height):
    """Its ridge along x."""
    slope = math.degrees(math.atan2(height, width / 2))
    reach = math.hypot(height, width / 2) + .1
    side = box(length + .16, reach, .06, TEAM) + block(.03, reach, .08, TEAM_SHADE).row(int(length / .28) + 1, x=.28)
    return side.at(0, -reach / 2).roll(slope).up(height).pair() + rod((-length / 2 - .08, 0, height + .05), (length / 2 + .08, 0, height + .05), .045, PAPER)


def house(length, width, height, stage, gable=0, floors=1):
    colour = walls(stage)
    roof = box(length, width, gable, colour, top=(length, 0)) + gable_roof(length, width, gable) if gable else flat_roof(length, width)
    return group(box(length, width, height, colour), box(length + .04, width + .04, .12, STEEL),
                 [windows(length, width, height * (floor + .5) / floors - .04) for floor in range(floors)], roof.up(height))


def door(width=.34, height=.48):
    """In a wall that faces -y, at the origin."""
    return group(block(width + .1, .1, height + .05, STEEL), block(width, .12, height, DEEP), box(width + .24, .3, .05, TEAM).at(0, -.08, height + .05),
                 box(width + .16, .3, .05, PAVING).at(0, -.12))


def gate(width, height):
    return group(block(width + .2, .08, height + .1, YELLOW), block(.1, .09, .1, DEEP).row(int(height / .2), z=.2).at(0, 0, .06).row(2, x=width + .1),
                 block(width, .1, height, INK), block(width, .12, .07, STEEL).row(3, z=.09).up(height - .27))


def chimney(radius, height, colour=BRICK):
    return group(cylinder(radius * 1.25, height, colour, top=radius), cylinder(radius * 1.09, height * .1, PAPER, top=radius * 1.07).up(height * .72),
                 cylinder(radius * 1.15, .07, DEEP).up(height - .06), cylinder(radius * .8, .02, INK).up(height))


def silo(radius, height, colour=METAL):
    return group(cylinder(radius, height, colour), dome(radius, colour).scale(1, 1, .45).up(height), cylinder(radius + .012, height * .18, TEAM).up(height * .62),
                 cylinder(radius + .03, .08, SLATE))


def vent(size=.3):
    return box(size, size, .14, MIST) + cylinder(size * .36, .15, DEEP)


def lamp_post():
    return rod((0, 0, 0), (0, 0, .75), .022, SLATE) + ball(.065, LAMP).up(.78)


def sandbags(count, layers=2):
    """Along x."""
    bag = ball(.1, KHAKI).scale(1.6, 1, .7).up(.06)
    return group(bag.row(count - layer % 2, x=.28).up(layer * .11) for layer in range(layers))


def sandbag_ring(radius, layers=2):
    bag = ball(.11, KHAKI).scale(1, 1.6, .7).at(radius, 0, .07)
    count = int(radius * 20)
    return group(bag.around(count, 180 / count * layer).up(layer * .12) for layer in range(layers))


def lattice(foot, top, height, colour, bays=3):
    """A mast of four legs; foot and top are half its widths."""
    def corner(t, side=1):
        half = foot + (top - foot) * t
        return half, side * half, height * t
    face = [rod(corner(i / bays, (-1) ** i), corner((i + 1) / bays, -(-1) ** i), .02, colour) + rod(corner((i + 1) / bays), corner((i + 1) / bays, -1), .022, colour) for i in range(bays)]
    return group(rod(corner(0), corner(1), .038, colour), face).around(4)


def dish(radius):
    """Looks along x and upwards."""
    bowl = group(cylinder(radius * .25, radius * .3, MIST, top=radius), cylinder(radius * .9, .01, PAPER).up(radius * .3), hoop(radius * .96, radius * .07, TEAM).up(radius * .3),
                 rod((radius * .8, 0, radius * .3), (0, 0, radius), .014, SLATE).around(3), ball(radius * .11, RED).up(radius))
    return cylinder(radius * .16, radius * .8, SLATE) + bowl.pitch(-55).at(0, 0, radius * .8)


def pole(height):
    return cylinder(.09, .08, SLATE) + rod((0, 0, 0), (0, 0, height), .028, PAPER) + ball(.055, GOLD).up(height)


def flag(t, size=1):
    """Flies to the right from the origin, its upper corner."""
    def edge(i):
        x, y = i * .09, .012 * i * wave(i / 6 - t)
        return [(x, y - .008, -.36 + .008 * i), (x, y + .008, -.36 + .008 * i), (x, y + .008, -.012 * i), (x, y - .008, -.012 * i)]
    return group(loft([edge(i), edge(i + 1)], PAPER if i == 2 else TEAM) for i in range(7)).turn(30).scale(size)


def smoke(t, colour="#f4f4f0", size=1):
    ages = [(i + t) / 3 for i in range(3)]
    return group(ball(.02 + .17 * sin(180 * age ** .75), Glow(colour)).at(.25 * age ** 2, .3 * age ** 2, .05 + .85 * age) for age in ages).scale(size)


def loop(moving, frames, delay):
    return clip(delay, [moving(t).up(FLOOR) for t in steps(frames)])


def building(type, stage, size, body, always=None, beats=(6, .13), working=None, store=None, projection=None, ground=None, **options):
    """body stands on the plinth, and so do the functions of the time from 0 to 1 that give what moves:

    always: at all times, in `beats`: (frames, delay). working: (action, function, what it shows in all other actions).
    store: of how full it is.
    projection: where the image of what it trains hovers.
    """
    body = (plinth(size, stage) if ground is None else ground) + body.up(FLOOR)
    # The game waits for the end of "complete", and only a drawing of its own has one.
    parts = [part("body", body, complete=body)]
    if store:
        parts.append(sequence_part("storage", clip(1, [store(level / 10).up(FLOOR) for level in range(11)]), over=body))
    if always:
        parts.append(part("life", loop(always, *beats), shadow=False))
    if working:
        action, moving, rest = working
        parts.append(part("work", rest.up(FLOOR), over=body, shadow=False, **{action: loop(moving, 8, .11)}))
    if projection:
        parts.append(sequence_part("qx", None, at=projection))
    actor(type * 100 + stage, *parts, size=size, **options)
