"""The pictures of actors in menus, for the rows of the tables that name them.

a row of ConfActor or of a skin    army_head_ICON.png, army_photo_ICON.png, army_portrait_ICON.png, army_display_ICON.jpg
a row of ConfActor                 army_photo_IMAGE.png, and the sequence SN_qx: its turning image above the building that trains it
a row with a buildingCsdImage      building_icon_IMAGE.png, army_photo_IMAGE.png, army_display_IMAGE.jpg
"""
import json
import os
from dataclasses import dataclass, field

from PIL import Image, ImageDraw, ImageFilter, ImageOps

from .baking import Baked, centred
from .files import ContentError
from .render import MARGIN, Shot, bounds, heading_of, on_screen, render
from .scripts import run_lua
from .solids import group

HEAD, ICON, PHOTO, DISPLAY = (80, 80), (96, 96), (240, 240), (300, 200)
FACING = heading_of(232)        # towards the light
PROJECTION, PROJECTION_STEPS = 70, 12

LIST_ROWS = """
package.path = arg[1] .. "/?.lua;" .. arg[1] .. "/scripts/?.lua"
for _, name in ipairs { "ConfActor", "ConfActorSkinDisplay", "ConfBuilding", "ConfDeco", "ConfSceneObject" } do
    for _, row in ipairs(require("tables." .. name)) do
        print(string.format('["%s", "%s", %d, %d]', name, row.buildingCsdImage or row.battleImage or "", row.sn, row.icon or 0))
    end
end
"""


@dataclass
class Wanted:
    icons: list = field(default_factory=list)
    projections: list = field(default_factory=list)
    is_building: bool = False


def wanted_by_tables(source):
    """By the actor's id. An icon shows the actor of the first row that has it."""
    listed = run_lua(LIST_ROWS, source)
    if listed.returncode:
        raise ContentError(os.path.join(source, "tables"), listed.stderr.partition("\n")[0])
    wanted, icons = {}, {0}
    for table, id, sn, icon in (json.loads(row) for row in listed.stdout.splitlines() if row.startswith("[")):
        entry = wanted.setdefault(id, Wanted())
        if not table.startswith("ConfActor"):
            entry.is_building = True
        elif id and icon not in icons:
            icons.add(icon)
            entry.icons.append(icon)
        if table == "ConfActor":
            entry.projections.append(sn)
    return wanted


def portrait_of(actor):
    """The solid, and whether it stands on the ground."""
    parts = [part for part in actor.parts if part.clips and part.body]
    stills = [part.clips["idle"].frames[-1 if part.name == "storage" else 0] for part in parts]
    if actor.size:
        stills = [solid.turn(-70) if part.directions > 1 else solid for part, solid in zip(parts, stills)]
    return actor.portrait or group(stills), parts[0].ground


def filling(solid, pixels, heading=0):
    """So large that it takes about that many pixels."""
    _, _, width, height = bounds(Shot(solid, heading, shadow=False))
    return solid.scale(pixels / (max(width, height) - 2 * MARGIN))


def fitted(picture, size, margin, backdrop=None):
    canvas = backdrop.copy() if backdrop else Image.new("RGBA", size)
    picture = ImageOps.contain(picture, (size[0] - 2 * margin, size[1] - 2 * margin), Image.LANCZOS)
    canvas.alpha_composite(picture, ((size[0] - picture.width) // 2, (size[1] - picture.height) // 2))
    return canvas


def backdrop(size):
    """The palette's steel, lighter behind the figure."""
    glow = Image.radial_gradient("L").resize(size).filter(ImageFilter.BoxBlur(2))
    return ImageOps.colorize(glow, "#a9c4d2", "#2a3f50", mid="#5f8399", midpoint=140).convert("RGBA")


def rounded(picture):
    mask = Image.new("L", (picture.width * 4, picture.height * 4))
    ImageDraw.Draw(mask).rounded_rectangle((0, 0, mask.width - 1, mask.height - 1), 40, fill=255)
    picture.putalpha(mask.reduce(4))
    return picture


def head_shot(actor, solid):
    """People are seen from the chest up and from less far above, machines whole."""
    if not actor.bust:
        return Shot(filling(solid, HEAD[0] * 1.5, FACING), FACING, shadow=False, ground=False)
    height, radius = actor.bust
    return Shot(solid.up(-height).pitch(16).scale(HEAD[0] / on_screen((0, 0, radius))[1]), heading_of(214), shadow=False, ground=False)


def head(actor, picture):
    image = picture.sides[""]
    if actor.bust:
        (x, y), half = picture.origin, HEAD[0]
        image = image.crop((x - half, y - half, x + half, y + half))
    return rounded(fitted(image, HEAD, 0 if actor.bust else 3, backdrop(HEAD)))


def as_projection(picture):
    image = picture.sides[""]
    ghost = ImageOps.colorize(image.convert("L"), "#1f8fd0", "#ffffff", mid="#8fe8ff", midpoint=110)
    ghost.putalpha(image.getchannel("A").point(lambda alpha: alpha * 4 // 5))
    picture.sides[""] = ghost
    return centred(picture, "")


def whole(picture):
    return picture, (0, 0), picture.size


def bake_portraits(actor, wanted, place):
    """wanted: by each of the actor's ids that the tables name."""
    baked, frames = Baked(), {}
    solid, ground = portrait_of(actor)
    heading = 0 if actor.size else FACING
    icons = [icon for entry in wanted.values() for icon in entry.icons]
    buildings = [id for id, entry in wanted.items() if entry.is_building]
    projections = [sn for entry in wanted.values() for sn in entry.projections]

    shots = [Shot(filling(solid, PHOTO[0] - 20, heading), heading, shadow=False, ground=ground), *[head_shot(actor, solid)] * bool(icons)]
    small = filling(solid, PROJECTION, FACING)
    turns = [Shot(small, 360 * step / PROJECTION_STEPS, shadow=False, ground=False) for step in range(PROJECTION_STEPS if projections else 0)]
    pictures = render(shots + turns, [""], place)
    large = pictures[0].sides[""]

    photo, display = whole(fitted(large, PHOTO, 4)), whole(fitted(large, DISPLAY, 10, backdrop(DISPLAY)))
    for name in icons + buildings:
        frames.update({f"army_photo_{name}.png": photo, f"army_display_{name}.jpg": display})
    for icon in icons:
        frames.update({f"army_portrait_{icon}.png": photo, f"army_head_{icon}.png": whole(head(actor, pictures[1]))})
    frames.update({f"army_photo_{id}.png": photo for id, entry in wanted.items() if entry.projections})
    for id in buildings:
        frames[f"building_icon_{id}.png"] = whole(fitted(large, ICON, 1))
    for number, picture in enumerate(pictures[len(shots):]):
        frames[f"{actor.id}.projection_{number}.png"] = as_projection(picture)
    for sn in projections:
        baked.records.sequence(f"{sn}_qx", f"{actor.id}.projection_%d", PROJECTION_STEPS, 0.16)
    baked.add_sheet(f"ani/portraits/{actor.id}", frames)
    return baked
