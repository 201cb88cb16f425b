"""From what models declare to sheets of pictures and records of the banks.

The part "turret" of the actor "tank" becomes the composite "tank.turret". Its attack to the right is the sequence
"tank.turret.attack_36" of the frames "tank.turret.attack_36_0.png" and on, with a single of the same id when the model
has marks. Every frame has the model's origin in its middle.
"""
import io

from PIL import Image

from . import banks
from .art import SVG, draw_svg, frame_list
from .modelling import ActorOf, Drawing, Rescaled, Sequence
from .render import SIDES, Shot, heading_of, on_screen, render, tightly

BAR_GAP = 10        # pixels between an actor's top and its hit points
REACH = 6           # pixels around an actor that still count as touching it


class Baked:
    """What goes into the content, and into the cache."""

    def __init__(self):
        self.records = banks.Records()
        self.files = {}         # name -> bytes
        self.frames = {}        # frame name -> (sheet, size)

    def add_sheet(self, name, frames):
        """frames: name -> (picture, where its upper left lies in the whole, the whole size)"""
        pictures = list({id(picture): picture for picture, _, _ in frames.values()}.values())
        if not pictures:
            return
        corners, size = tightly([picture.size for picture in pictures])
        sheet = Image.new("RGBA", size)
        for picture, corner in zip(pictures, corners):
            sheet.paste(picture, corner)
        corner_of = dict(zip(map(id, pictures), corners))
        data = io.BytesIO()
        sheet.save(data, "PNG", compress_level=3)
        self.files[f"{name}.png"] = data.getvalue()
        self.files[f"{name}.plist"] = frame_list(name, [(frame, corner_of[id(picture)], picture.size, inset, whole)
                                                        for frame, (picture, inset, whole) in frames.items()]).encode()
        self.frames.update({frame: (name, whole) for frame, (_, _, whole) in frames.items()})


def centred(picture, side):
    """As a frame whose middle is the solid's origin."""
    image, (x, y) = picture.sides[side], picture.origin
    half = max(abs(x), abs(image.width - x)), max(abs(y), abs(image.height - y))
    return image, (half[0] - x, half[1] - y), (2 * half[0], 2 * half[1])


def shots_of(part, clip, value):
    if part.shapes:
        return [Shot(part.shapes[value])]
    heading = heading_of(value * 2.5) if part.directions > 1 else 0
    return [Shot(solid, heading, part.over, part.body, part.shadow, part.ground, part.outline) for solid in clip.frames]


def takes(part):
    """(action, direction value, shots) for each sequence of the part."""
    return [(action, value, shots_of(part, clip, value)) for action, clip in part.clips.items() for value in banks.DIRECTIONS[part.directions]]


def points_of(shot):
    points = [(name, on_screen(point)) for name, point in shot.solid.turn(shot.heading).marks()]
    # Tables may give a second weapon to a model with one kind of muzzle.
    if not any(name == "fire2" for name, _ in points):
        points += [("fire2", point) for name, point in points if name == "fire1"]
    return points


def convex_hull(points):
    def half(ordered):
        chain = []
        for x, y in ordered:
            while len(chain) > 1 and (chain[-1][0] - chain[-2][0]) * (y - chain[-2][1]) <= (chain[-1][1] - chain[-2][1]) * (x - chain[-2][0]):
                chain.pop()
            chain.append((x, y))
        return chain[:-1]
    ordered = sorted(set(points))
    return half(ordered) + half(reversed(ordered))


def measures(actor):
    """Height of the weapon, height of the hit points, and the outline that answers touches."""
    stills = [(part, part.clips["idle"].frames[-1]) for part in actor.parts if part.clips and part.body]
    corners = [point for part, solid in stills for heading in (range(0, 360, 45) if part.directions > 1 and not part.shapes else [0])
               for point in solid.turn(heading).corners()]
    top = on_screen((0, 0, max(z for _, _, z in corners)))[1]
    muzzles = [z for part in actor.parts for clip in part.clips.values() for name, (_, _, z) in clip.frames[0].marks() if name == "fire1"]
    edge = actor.size / 2
    seen = [on_screen(point) for point in corners + [(x, y, 0) for x in (-edge, edge) for y in (-edge, edge)]]
    outline = convex_hull((round(x), round(y)) for x, y in seen)
    if not actor.size:
        outline = convex_hull((x + dx, y + dy) for x, y in outline for dx in (-REACH, REACH) for dy in (-REACH, REACH))
    return on_screen((0, 0, muzzles[0]))[1] if muzzles else top / 2, top + BAR_GAP, outline


def add_part(baked, frames, id, part, pictures, unseen):
    """Its records and frames; gives the kind and the id of the record that an actor names."""
    items = {}
    for action, value, shots in takes(part):
        name = id if part.is_sequence else f"{id}.{action}_{value}"
        baked.records.sequence(name, f"{name}_%d", len(shots), part.clips[action].delay)
        frames.update({f"{name}_{number}.png": next(pictures) for number in range(len(shots))})
        points = points_of(shots[0])
        if points:
            baked.records.single(name, points)
        items[action] = (action, part.directions, banks.ASA if points else banks.FA, f"{id}.{action}_%d")
    if part.is_sequence:
        return banks.FA, id if part.clips else "blank"
    # What has no death to show is gone at once, without waiting for other parts to finish a loop.
    if "death" not in items and len(part.clips["idle"].frames) == 1:
        items["death"] = ("death", *items["idle"][1:])
    if unseen:
        items["idle"] = ("idle", 1, banks.FA, "blank")
    baked.records.composite(id, part.flags, items.values())
    return banks.ACA, id


def twin_id(id, side):
    """The lid of a dome is found by adding "_zk" to the dome's id, on either side."""
    return id.removesuffix("_zk") + side + "_zk" if id.endswith("_zk") else id + side


def bake_actor(actor, place):
    baked = Baked()
    sides = list(SIDES) if actor.twin else [""]
    rendered = render([shot for part in actor.parts for _, _, shots in takes(part) for shot in shots], sides, place)
    sizes = measures(actor)
    for side in sides:
        id, frames = twin_id(actor.id, side), {}
        pictures = (centred(picture, side) for picture in rendered)
        parts = [(part.name, *add_part(baked, frames, f"{id}.{part.name}", part, pictures, actor.hidden and side), on_screen(part.at)) for part in actor.parts]
        for name in (actor.id, *actor.aliases):
            baked.records.actor(twin_id(name, side), parts, *sizes)
        baked.add_sheet(f"ani/{id}", frames)
    return baked


def add_sequences(baked, frames, sequences, place):
    named = [(f"{sequence.id}_{value}" if sequence.part.directions > 1 else sequence.id, sequence.part.clips["idle"].delay, shots)
             for sequence in sequences for _, value, shots in takes(sequence.part)]
    pictures = iter(render([shot for _, _, shots in named for shot in shots], [""], place))
    for id, delay, shots in named:
        baked.records.sequence(id, f"{id}_%d", len(shots), delay)
        frames.update({f"{id}_{number}.png": centred(next(pictures), "") for number in range(len(shots))})


def add_drawing(baked, frames, drawing, style, place):
    width, height = drawing.size
    for number, body in enumerate(drawing.frames):
        picture = draw_svg(f'<svg xmlns="{SVG}" xmlns:xlink="http://www.w3.org/1999/xlink" width="{width}" height="{height}">{body}</svg>',
                           style, f"{place} ({drawing.id})")
        box = picture.getchannel("A").getbbox() or (0, 0, 1, 1)
        frames[f"{drawing.id}_{number}.png"] = picture.crop(box), box[:2], drawing.size
    add_record_of(baked, drawing.id, drawing)


def add_record_of(baked, id, drawing, factor=1):
    baked.records.sequence(id, f"{drawing.id}_%d", len(drawing.frames), drawing.delay, drawing.anchor, drawing.scale * factor)


def bake_effects(name, declared, style, place):
    """Sequences and drawings that share a sheet."""
    baked, frames = Baked(), {}
    add_sequences(baked, frames, [entry for entry in declared if isinstance(entry, Sequence)], place)
    for entry in declared:
        if isinstance(entry, Drawing):
            add_drawing(baked, frames, entry, style, place)
        elif isinstance(entry, Rescaled):
            add_record_of(baked, entry.id, entry.original, entry.factor)
        elif isinstance(entry, ActorOf):
            baked.records.actor(entry.id, [("body", banks.FA, entry.sequence, (0, 0))])
    baked.add_sheet(f"ani/effects/{name}", frames)
    return baked
