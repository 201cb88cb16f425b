"""Solids, of which models are put together. They never change: moving one gives another, `a + b` joins two.

The unit is the edge of a cell. x runs to the screen's lower right, y to its upper right, z up; so of a box one sees the
top, the lit side -y and the shaded side +x. Whatever can turn is modelled facing +x. Boxes and cylinders stand on the
origin, balls lie around it.
"""
import functools
import math
import re

# Painted in the colour of the side that the actor fights for.
TEAM, TEAM_SHADE = "team", "team shade"


class Glow(str):
    """A colour that shines by itself."""


class Gloss(str):
    """A colour with a highlight: glass, polished metal."""


def numbers(values):
    return "<" + ",".join(f"{round(value, 4) + 0.0:g}" for value in values) + ">"


class Solid:
    """`text` is the solid in the renderer's language. `corners()` gives points whose hull holds it, `marks()` its
    named points as (name, point); both are worked out only for what must be rendered."""

    def __init__(self, text="", corners=list, marks=list):
        self.text, self.corners, self.marks = text, functools.cache(corners), marks

    def __add__(self, other):
        return group(self, other)

    def mapped(self, x, y, z, origin=(0, 0, 0)):
        """With its axes along these three vectors, from that origin."""
        def move(p):
            return (origin[0] + p[0] * x[0] + p[1] * y[0] + p[2] * z[0],
                    origin[1] + p[0] * x[1] + p[1] * y[1] + p[2] * z[1],
                    origin[2] + p[0] * x[2] + p[1] * y[2] + p[2] * z[2])
        text = self.text and f"union{{{self.text} matrix{numbers([*x, *y, *z, *origin])}}}"
        return Solid(text, lambda: [move(p) for p in self.corners()], lambda: [(name, move(p)) for name, p in self.marks()])

    def at(self, x=0, y=0, z=0):
        return self.mapped((1, 0, 0), (0, 1, 0), (0, 0, 1), (x, y, z))

    def up(self, z):
        return self.at(z=z)

    def scale(self, x, y=None, z=None):
        return self.mapped((x, 0, 0), (0, x if y is None else y, 0), (0, 0, x if z is None else z))

    def turn(self, degrees):
        """From +x towards +y."""
        c, s = cos(degrees), sin(degrees)
        return self.mapped((c, s, 0), (-s, c, 0), (0, 0, 1))

    def pitch(self, degrees):
        """From +x upwards."""
        c, s = cos(degrees), sin(degrees)
        return self.mapped((c, 0, s), (0, 1, 0), (-s, 0, c))

    def roll(self, degrees):
        """From +y upwards."""
        c, s = cos(degrees), sin(degrees)
        return self.mapped((1, 0, 0), (0, c, s), (0, -s, c))

    def pair(self):
        """With its mirror image on the other side of the x axis."""
        return self + self.scale(1, -1, 1)

    def around(self, count, start=0):
        return group(self.turn(start + 360 * i / count) for i in range(count))

    def row(self, count, x=0, y=0, z=0):
        """Copies at these steps: centred on the ground, upwards from it."""
        return group(self.at(x * (i - (count - 1) / 2), y * (i - (count - 1) / 2), z * i) for i in range(count))

    def unmarked(self):
        return Solid(self.text, self.corners)

    def unpainted(self):
        """Its text without colours."""
        return re.sub(r" (pigment|texture)\{.*\}\n", "}\n", self.text)

    def within(self, other):
        """What lies inside the other, which must be a single cylinder, rod, ball or block."""
        return Solid(f"union{{{self.text} clipped_by{{{other.unpainted()}}}}}", self.corners, self.marks)


NOTHING = Solid()


def sin(degrees):
    return math.sin(math.radians(degrees))


def cos(degrees):
    return math.cos(math.radians(degrees))


def group(*members):
    """Of solids and sequences of solids. None and False are left out, so that `level > 1 and solid` may stand there."""
    solids = [solid for member in members if member for solid in ([member] if isinstance(member, Solid) else member) if solid]
    return Solid("".join(solid.text for solid in solids), lambda: [p for solid in solids for p in solid.corners()],
                 lambda: [mark for solid in solids for mark in solid.marks()])


def mark(name, x=0, y=0, z=0):
    """A point that moves with the solid and ends up in the records; see banks.POINTS."""
    return Solid(marks=lambda: [(name, (x, y, z))])


@functools.cache
def paint(colour, kind):
    if colour in (TEAM, TEAM_SHADE):
        return f"texture{{{'Team' if colour == TEAM else 'TeamShade'}}}"
    # No channel is ever 0: that is how the renderer knows ground and team colour.
    rgb = [max(int(colour[i:i + 2], 16), 12) / 255 for i in (1, 3, 5)]
    return f"pigment{{rgb{numbers(rgb)}}}finish{{{kind.__name__ if kind in (Glow, Gloss) else 'Matt'}}}"


def painted(shape, colour, corners):
    return Solid(f"{shape} {paint(colour, type(colour))}}}\n", corners)


def loft(rings, colour):
    """The skin over convex outlines in space, all with the same number of points."""
    count, points = len(rings[0]), [p for ring in rings for p in ring]
    last = len(points) - count
    faces = [(first, first + i, first + i + 1) for first in (0, last) for i in range(1, count - 1)]
    for first in range(0, last, count):
        for i in range(count):
            a, b = first + i, first + (i + 1) % count
            faces += [(a, b, b + count), (a, b + count, a + count)]
    return painted(f"mesh2{{vertex_vectors{{{len(points)},{','.join(map(numbers, points))}}}"
                   f"face_indices{{{len(faces)},{','.join('<%d,%d,%d>' % face for face in faces)}}}", colour, lambda: points)


def block(length, width, height, colour):
    """A box with sharp edges, for what is small or thin."""
    x, y = length / 2, width / 2
    return painted(f"box{{{numbers((-x, -y, 0))},{numbers((x, y, height))}", colour,
                   lambda: [(a, b, c) for a in (-x, x) for b in (-y, y) for c in (0, height)])


def box(length, width, height, colour, top=None, lean=0, corner=None):
    """With bevelled edges. top: length and width up there, lean: how far that is moved along x; corner: how much is cut
    off the upright edges."""
    bevel = min(0.045, 0.22 * min(length, width, height))
    top = top or (length, width)

    def ring(z, inset):
        t = z / height
        x = max((length + (top[0] - length) * t) / 2 - inset, 0.002)
        y = max((width + (top[1] - width) * t) / 2 - inset, 0.002)
        cut = min(corner or bevel, x * 0.9, y * 0.9)
        half = [(x, cut - y), (x, y - cut), (x - cut, y), (cut - x, y)]
        return [(side * a + lean * t, side * b, z) for side in (1, -1) for a, b in half]
    return loft([ring(0, 0), ring(height - bevel, 0), ring(height, bevel)], colour)


def prism(outline, height, colour, top=1, bottom=1):
    """Of a convex outline (x, y) on the ground, which is scaled at the top and at the bottom."""
    return loft([[(x * size, y * size, z) for x, y in outline] for size, z in ((bottom, 0), (top, height))], colour)


def profile(outline, width, colour):
    """Of a convex outline (x, z), seen from the side."""
    middle = [sum(p[i] for p in outline) / len(outline) for i in (0, 1)]
    bevel = min(0.035, width / 5)

    def ring(y, inset):
        return [(x - math.copysign(inset, x - middle[0]), y, z - math.copysign(inset, z - middle[1])) for x, z in outline]
    return loft([ring(-width / 2, bevel * 0.7), ring(bevel - width / 2, 0), ring(width / 2 - bevel, 0), ring(width / 2, bevel * 0.7)], colour)


def sphere_corners(centre, radius):
    reach = radius * 1.12
    rings = [(reach * cos(rise) * cos(a), reach * cos(rise) * sin(a), reach * sin(rise)) for rise in (-40, 0, 40) for a in range(0, 360, 60)]
    return [(centre[0] + x, centre[1] + y, centre[2] + z) for x, y, z in rings + [(0, 0, reach), (0, 0, -reach)]]


def ring_corners(radius, z):
    return [(radius * 1.08 * cos(a), radius * 1.08 * sin(a), z) for a in range(0, 360, 45)]


def ball(radius, colour):
    return painted(f"sphere{{0,{radius:.4g}", colour, lambda: sphere_corners((0, 0, 0), radius))


def dome(radius, colour):
    return painted(f"sphere{{0,{radius:.4g} clipped_by{{plane{{-z,0}}}}", colour,
                   lambda: [p for p in sphere_corners((0, 0, 0), radius) if p[2] >= 0])


def cylinder(radius, height, colour, top=None):
    """top: the radius up there."""
    top = radius if top is None else top
    return painted(f"cone{{0,{radius:.4g},z*{height:.4g},{top:.4g}", colour, lambda: ring_corners(radius, 0) + ring_corners(top, height))


def hoop(radius, thickness, colour):
    return painted(f"torus{{{radius:.4g},{thickness:.4g} rotate x*90", colour,
                   lambda: ring_corners(radius + thickness, thickness) + ring_corners(radius + thickness, -thickness))


def rod(start, end, radius, colour, tip=None):
    """tip: the radius at the end."""
    tip = radius if tip is None else tip

    def corners():
        if max(radius, tip) < 0.05:
            return [start, end]
        return sphere_corners(start, radius) + sphere_corners(end, tip)
    return painted(f"cone{{{numbers(start)},{radius:.4g},{numbers(end)},{tip:.4g}", colour, corners)


def pipe(points, radius, colour):
    """Through these points, with round bends and ends."""
    return group([rod(a, b, radius, colour) for a, b in zip(points, points[1:])], [ball(radius, colour).at(*p) for p in points])
