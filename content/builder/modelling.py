"""What a file in models/ may say. It is Python, and begins with `from builder.modelling import *`.

    actor("tank", part("hull", hull, directions=32),
                  part("turret", turret(0), WEAPON, directions=16, attack=clip(.06, turret(.2), turret(.1), turret(0))))
    sequence("dust", [cloud(t) for t in steps(8)], delay=.05)
    drawing("flash", ['<circle class="gold" cx="16" cy="16" r="12"/>', ...], size=(32, 32))

Solids are described in solids.py. `tools/models NAME` shows what came of it. Files whose names begin with "_" are only
imported by others.
"""
from dataclasses import dataclass

from .banks import BODY, DIRECTIONS, WEAPON_1, WEAPON_2
from .solids import *

WEAPON = WEAPON_1 | WEAPON_2
declared = []       # by the file that is being read


@dataclass
class Clip:
    frames: list    # solids
    delay: float


@dataclass
class Part:
    name: str
    clips: dict     # by action
    flags: int = BODY
    directions: int = 1
    over: Solid = NOTHING
    body: bool = True
    shadow: bool = True
    ground: bool = True
    outline: bool = True
    shapes: dict = None
    is_sequence: bool = False
    at: tuple = (0, 0, 0)


@dataclass
class Actor:
    id: str
    parts: list
    twin: bool
    size: int
    portrait: Solid
    bust: tuple
    aliases: tuple
    hidden: bool


@dataclass
class Sequence:
    id: str
    part: Part


@dataclass
class Drawing:
    id: str
    frames: list
    size: tuple
    delay: float
    anchor: tuple
    scale: float


@dataclass
class Rescaled:
    id: str
    original: Drawing
    factor: float


@dataclass
class ActorOf:
    id: str
    sequence: str


@dataclass
class Still:
    name: str
    solid: Solid
    sides: dict


def steps(count):
    """Through one loop: from 0 to just before 1."""
    return [i / count for i in range(count)]


def clip(delay, *frames):
    """Frames are solids, or one sequence of them."""
    return Clip(list(frames if isinstance(frames[0], Solid) else frames[0]), delay)


def part(name, idle, flags=BODY, directions=1, over=NOTHING, flying=False, shadow=True, outline=True, shapes=None, **actions):
    """A part that follows the actor's actions (see banks.ACTIONS), each a clip or a still solid, and its direction.

    over: the solid of the parts below, which may hide this one and takes its shadow. flying: it knows no ground.
    shapes: a solid for each direction value, in place of one that is turned.
    """
    clips = {action: frames if isinstance(frames, Clip) else clip(0.1, frames) for action, frames in {"idle": idle, **actions}.items()}
    return Part(name, clips, flags, directions, over, shadow=shadow and not flying, ground=not flying, outline=outline, shapes=shapes)


def shadow_part(solid, directions):
    """For what flies: the game moves it over the ground."""
    return Part("shadow", {"idle": clip(0.1, solid.scale(1, 1, 0.01).up(0.03))}, directions=directions, body=False)


def sequence_part(name, frames, over=NOTHING, flying=False, at=(0, 0, 0)):
    """A part that only loops, or that the game steps through itself: "storage". Without frames it is blank: "qx"."""
    return Part(name, {"idle": frames} if frames else {}, over=over, shadow=not flying, ground=not flying, is_sequence=True, at=at)


def actor(id, *parts, twin=True, size=0, portrait=None, bust=None, aliases=(), hidden=False):
    """Parts from the back to the front; None and False are left out.

    twin: there is also "ID_foe", in the enemy's colour. size: the cells of a building, which can be touched on all of them.
    portrait: the solid for menus, if not the parts as they idle. bust: (height, radius) of what its small picture shows.
    aliases: further ids for the same actor. hidden: its enemies see nothing of it until it is set off.
    """
    declared.append(Actor(str(id), [p for p in parts if p], twin, size, portrait, bust, tuple(map(str, aliases)), hidden))


def sequence(id, frames, delay=0.05, directions=1, **look):
    """A frame animation of solids. With directions there is one for each: "ID_0", "ID_9" and so on. look: as of a part."""
    declared.append(Sequence(id, part("", clip(delay, frames), directions=directions, **look)))


def drawing(id, frames, size, delay=0.05, anchor=(0.5, 0.5), scale=1):
    """A frame animation of SVG: each frame is what stands inside an <svg> of that size."""
    declared.append(Drawing(id, list(frames), tuple(size), delay, tuple(anchor), scale))


def rescaled(id, drawing_id, factor):
    """The frames of an earlier drawing of this file at another size; they cost no room on a sheet."""
    declared.append(Rescaled(id, next(entry for entry in declared if isinstance(entry, Drawing) and entry.id == drawing_id), factor))


def actor_of(id, sequence_id):
    """An actor that only loops a frame animation."""
    declared.append(ActorOf(str(id), sequence_id))


# What follows a still's name, and the side in whose colour it is then seen.
OWN, ENEMY, BOTH = {"": ""}, {"": "_foe"}, {"": "", "_red": "_foe"}


def still(name, solid, sides=OWN):
    """The picture "NAME.png" for layouts, with the solid's origin in its middle."""
    declared.append(Still(name, solid, sides))
