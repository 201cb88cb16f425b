"""Pictures of solids, seen from the grid's own angle with the light from the left.

All shots of a call stand side by side on one ground and are traced by povray in one go, at twice the size and without
smoothing. So every pixel shows exactly one thing, and two things can be told by their pure colours: blue is the ground,
as bright as it is lit, and becomes the half-clear shadow; green is the colour of the side, and is painted over for each.
"""
import math
import os
import subprocess
import tempfile
from dataclasses import dataclass

from PIL import Image, ImageChops, ImageFilter

from .art import pack
from .files import ContentError
from .solids import NOTHING, Solid, numbers

ACROSS, ALONG, UPWARD = 40, 20, 40 * math.sqrt(1.5)     # pixels of a cell's edge: to the right, into the picture, upright
# In the models' space: a pixel to the right, a pixel up, and the way out of the picture.
TO_RIGHT, TO_TOP, TO_EYE = (1 / 80, 1 / 80, 0), (-1 / 160, 1 / 160, math.sqrt(6) / 160), (1, -1, math.sqrt(2 / 3))
FINE = 2
LARGEST_SHEET = 2048
MARGIN = 3              # pixels around a shot, for outline and blur
INK = (16, 26, 36)
OUTLINE, SHADOW = 0.62, 0.7     # how opaque
AMBIENT = (0.44, 0.46, 0.53)
# towards the light, its colour, whether it casts shadows
LIGHTS = [
    ((-0.26, -0.80, 1.15), (0.52, 0.49, 0.40), True),
    ((0, 0, 1), (0.07, 0.08, 0.09), False),
    ((0.8, -0.8, 0.3), (0.25, 0.24, 0.22), False),
]
TEAM_WHITE = 0.8        # the brightness of the team's green in full light: above it there is room for highlights
# black, shade, face, light
SIDES = {"": ("#000000", "#24588c", "#3f93d8", "#a8dcff"), "_foe": ("#000000", "#8f2f28", "#dc5540", "#ffb09a")}

PRELUDE = f"""#version 3.7;
global_settings{{assumed_gamma 1}}
background{{rgb<0,0,1>}}
#declare Matt=finish{{ambient rgb{numbers(AMBIENT)} diffuse 1 specular 0.07 roughness 0.12}}
#declare Gloss=finish{{Matt specular 0.6 roughness 0.03}}
#declare Glow=finish{{ambient 0.88 diffuse 0.25}}
#declare Team=texture{{pigment{{rgb<0,{TEAM_WHITE},0>}} finish{{Matt specular 0}}}}
#declare TeamShade=texture{{pigment{{rgb<0,{TEAM_WHITE * 0.68:g},0>}} finish{{Matt specular 0}}}}
#declare Ground=texture{{pigment{{rgb<0,0,1>}} finish{{ambient 0 diffuse 1 brilliance 0}}}}
""" + "".join(f"light_source{{{numbers(towards)}*9000 rgb{numbers(colour)} parallel point_at 0{'' if shadows else ' shadowless'}}}\n"
              for towards, colour, shadows in LIGHTS)


@dataclass(frozen=True)
class Shot:
    solid: Solid
    heading: float = 0          # degrees by which it is turned
    over: Solid = NOTHING       # what is in the picture already: it does not turn, hides what is behind it and takes shadows
    body: bool = True
    shadow: bool = True
    ground: bool = True         # hides what lies below it
    outline: bool = True

    def key(self):
        return self.solid.text, round(self.heading, 2), self.over.text, self.body, self.shadow, self.ground, self.outline


@dataclass
class Picture:
    """Cut to what it shows. origin: where the solid's origin lies, from the upper left."""
    sides: dict
    origin: tuple


def on_screen(point):
    """Pixels to the right and up."""
    x, y, z = point
    return ACROSS * (x + y), ALONG * (y - x) + UPWARD * z


def heading_of(degrees):
    """How a model must be turned to face this way on the screen, clockwise from up."""
    right, up = math.sin(math.radians(degrees)) / ACROSS, math.cos(math.radians(degrees)) / ALONG
    return math.degrees(math.atan2(right + up, right - up))


def bounds(shot):
    """Left, top, width and height around the origin, in whole pixels."""
    points = shot.solid.turn(shot.heading).corners() or [(0, 0, 0)]
    if shot.shadow:
        points = points + [(x - z * to[0] / to[2], y - z * to[1] / to[2], 0) for to, _, casts in LIGHTS if casts for x, y, z in points if z > 0]
    across, up = zip(*map(on_screen, points))
    left, top = math.floor(min(across)) - MARGIN, math.ceil(max(up)) + MARGIN
    return left, top, math.ceil(max(across)) + MARGIN - left, top - math.floor(min(up)) + MARGIN


def on_ground(right, down):
    return (right / ACROSS + down / ALONG) / 2, (right / ACROSS - down / ALONG) / 2, 0


def scene(shots, rooms, origins, width, height):
    eye = [middle + 300 * way for middle, way in zip(on_ground(width / 2, height / 2), TO_EYE)]
    lines = [PRELUDE, "plane{z,0 texture{Ground} no_shadow}",
             f"camera{{orthographic location{numbers(eye)} direction -{numbers(TO_EYE)} "
             f"right{numbers(way * width for way in TO_RIGHT)} up{numbers(way * height for way in TO_TOP)}}}"]
    names = {}

    def name_of(text):
        if text not in names:
            names[text] = f"S{len(names)}"
            lines.append(f"#declare {names[text]}=union{{{text}}}")
        return names[text]
    for shot, (left, top, w, h), origin in zip(shots, rooms, origins):
        # Moved towards the eye, a thing stays where it is in the picture and leaves the ground behind.
        place = numbers(p + (0 if shot.ground else 9) * way for p, way in zip(on_ground(*origin), TO_EYE))
        if shot.solid.text:
            lines.append(f"object{{{name_of(shot.solid.text)} rotate z*{shot.heading:.2f} translate{place}"
                         f"{'' if shot.body else ' no_image'}{'' if shot.ground else ' no_shadow'}}}")
        if shot.over.text:
            room = f"box{{<{left},{top - h},-20>,<{left + w},{top},20> matrix<{','.join(map(str, TO_RIGHT + TO_TOP + TO_EYE))},0,0,0>}}"
            lines.append(f"object{{{name_of(shot.over.unpainted())} bounded_by{{{room}}} clipped_by{{bounded_by}} "
                         f"translate{place} texture{{Ground}} no_shadow double_illuminate}}")
    return "\n".join(lines)


def trace(text, width, height, place):
    with tempfile.TemporaryDirectory() as folder:
        with open(os.path.join(folder, "scene.pov"), "w", encoding="ascii") as file:
            file.write(text)
        command = ["povray", "+Iscene.pov", "+Oscene.ppm", "+FP", f"+W{width * FINE}", f"+H{height * FINE}", "-D", "-A", "-V", "-GW", "+WT1",
                   "Remove_Bounds=off", "File_Gamma=1", "Dither=off", "Warning_Level=0"]
        for _ in range(5):      # on a busy machine its threads now and then start too late for it
            done = subprocess.run(command, cwd=folder, capture_output=True, text=True)
            if not done.returncode:
                break
        if done.returncode:
            raise ContentError(place, "povray: " + " ".join(line for line in done.stderr.splitlines() if "rror" in line))
        return Image.open(os.path.join(folder, "scene.ppm")).convert("RGB")


def ramp(colours):
    """For each channel, from the brightness of the team's green to the side's colour."""
    stops = list(zip((0, 0.5 * TEAM_WHITE * 255, 0.92 * TEAM_WHITE * 255, 300), colours))

    def level(value, channel):
        (a, low), (b, high) = next(pair for pair in zip(stops, stops[1:]) if value <= pair[1][0])
        low, high = (int(colour[1 + 2 * channel:3 + 2 * channel], 16) for colour in (low, high))
        return round(low + (high - low) * (value - a) / (b - a))
    return [[level(value, channel) for value in range(256)] for channel in range(3)]


RAMPS = {side: ramp(colours) for side, colours in SIDES.items()}
LIT = sum(colour[2] for _, colour, _ in LIGHTS) * 255
IS_ZERO, IS_SET = [255] + [0] * 255, [0] + [255] * 255
DARKNESS = [round(255 * SHADOW * max(0, 1 - (value + 3) / LIT)) for value in range(256)]


def develop(traced, shot, sides):
    """From pure colours to a picture for each side, with outline and shadow, at its true size."""
    red, green, blue = traced.split()
    body = green.point(IS_SET)
    team = ImageChops.darker(ImageChops.lighter(red, blue).point(IS_ZERO), body)
    dark = body.filter(ImageFilter.BoxBlur(1)).point([0] + [round(255 * OUTLINE * shot.outline)] * 255)
    if shot.shadow:
        cast = blue.point(DARKNESS)
        # Right beside a body the ground counts as dark, or the blur would leave a light rim there.
        cast.paste(DARKNESS[round(LIT * 0.6)], mask=body)
        dark = ImageChops.screen(dark, cast.filter(ImageFilter.GaussianBlur(1.8)))
    pictures = {}
    for side in sides:
        if pictures and not team.getbbox():
            pictures[side] = pictures[""]
            continue
        picture = Image.new("RGB", traced.size, INK)
        picture.paste(traced, mask=body)
        picture.paste(Image.merge("RGB", [green.point(table) for table in RAMPS[side]]), mask=team)
        picture.putalpha(ImageChops.lighter(dark, body))
        pictures[side] = picture.reduce(FINE)
    return pictures


def tightly(sizes):
    """Packed in the rows that leave the least empty: that is traced, stored and loaded like the rest."""
    packings = [pack(sizes, width) for width in range(256, LARGEST_SHEET + 1, 64)]
    return min(packings, key=lambda packing: (packing[1][1] > LARGEST_SHEET, packing[1][0] * packing[1][1]))


def render(shots, sides, place):
    """A Picture for each shot; equal shots get the same one."""
    distinct = list({shot.key(): shot for shot in shots}.values())
    if not distinct:
        return []
    rooms = [bounds(shot) for shot in distinct]
    corners, (width, height) = tightly([room[2:] for room in rooms])
    origins = [(x - left, y + top) for (x, y), (left, top, _, _) in zip(corners, rooms)]
    traced = trace(scene(distinct, rooms, origins, width, height), width, height, place)

    pictures = {}
    for shot, (left, top, w, h), (x, y) in zip(distinct, rooms, origins):
        developed = develop(traced.crop([FINE * edge for edge in (x + left, y - top, x + left + w, y - top + h)]), shot, sides)
        box = developed[""].getchannel("A").getbbox() or (0, 0, 1, 1)
        cut = {id(picture): picture.crop(box) for picture in developed.values()}
        pictures[shot.key()] = Picture({side: cut[id(picture)] for side, picture in developed.items()}, (-left - box[0], top - box[1]))
    return [pictures[shot.key()] for shot in shots]
