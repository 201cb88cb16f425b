"""What the game asks for by name: stand-ins, scaffolds and dust."""
from _kit import *

drawing("blank", [""], (2, 2))
actor("default", part("body", crate(.6)), twin=False, size=1)


def fence(size):
    """Along x, through the origin."""
    length, bays = size - .3, size - 1
    step = length / bays
    brace = rod((-step / 2, 0, .35), (step / 2, 0, 1.15), .022, MIST)
    return group(cylinder(.04, 1.35, ORANGE).row(bays + 1, x=step), brace.row(bays, x=step), block(length + .1, .24, .04, WOOD).up(1.12),
                 block(length, .04, .16, PAPER).up(.18), block(.22, .05, .165, RED).row(int(length / .44), x=.44).up(.178))


def crane(height):
    lattice = group(rod((-.1, -.1, 0), (-.1, -.1, height), .025, YELLOW), rod((-.1, -.1, 0), (.1, -.1, .3), .018, YELLOW).row(int(height / .3), z=.3)).around(4)
    jib = group(box(1.9, .13, .13, YELLOW).at(.5), box(.3, .24, .26, SLATE).at(-.4, 0, -.12), box(.24, .24, .22, PAPER).at(.08, -.12, -.2),
                rod((0, 0, .5), (1.3, 0, .12), .012, DEEP), rod((0, 0, .5), (-.4, 0, .12), .012, DEEP), rod((0, 0, 0), (0, 0, .5), .03, YELLOW),
                rod((1.2, 0, 0), (1.2, 0, -.55), .012, DEEP), box(.6, .1, .1, RUST).turn(50).at(1.2, 0, -.62))
    return lattice + jib.turn(35).up(height)


for size in range(3, 7):
    edge = size / 2 - .15
    sequence(f"{size}1_0_101_0", [group(fence(size).at(0, -edge), fence(size).turn(90).at(edge), crane(1.5 + size * .15).at(-edge, -edge))])
    # The back one is drawn last, so it is cut where the front one hides it.
    sequence(f"{size}2_0_101_0", [group(fence(size).at(0, edge), fence(size).turn(90).at(-edge), crate(.4).row(2, y=.45), box(.9, .12, .1, RUST).row(3, y=.14).at(-.1, .7))],
             over=fence(size).at(0, -edge) + fence(size).turn(90).at(edge))


def dust(t):
    """Rolls out from under a building of three cells."""
    corners = [(-1, 0), (0, -1), (1, 0), (0, 1), (-1, 0)]
    edge = [(a[0] + (b[0] - a[0]) * i / 6, a[1] + (b[1] - a[1]) * i / 6) for a, b in zip(corners, corners[1:]) for i in range(6)]
    reach = 112 + 44 * t ** .6
    puffs = "".join(f'<circle cx="{190 + x * reach:.0f}" cy="{110 + y * reach / 2 - 8 * t:.0f}" r="{9 + 12 * t + i * 7 % 5:.0f}"/>' for i, (x, y) in enumerate(edge))
    return f'<filter id="soft"><feGaussianBlur stdDeviation="2.5"/></filter><g class="sand" opacity="{.9 * (1 - t):.2f}" filter="url(#soft)">{puffs}</g>'


drawing("dust", [*map(dust, steps(8)), ""], (380, 220))
