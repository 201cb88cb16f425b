"""The ground of maps, painted from a few rectangles.

pictures/PATH.ground becomes the picture PATH, at half the map's size: a layout shows it with anchor=0,0 scale=2.

    size 5440 3120          # the map in points, and where cell 0,0 lies in it, as in its row of ConfNpcMap
    origin 400 1560
    field 0 0 58 58         # x, y, width, height in cells; any number of each kind, also beyond the grid

field   mown and chequered: where things are built
meadow  kept free of trees
beach   sand
road    trodden earth
paved   concrete slabs
sea     left clear for the moving water below it, so PATH must be a .png; it gets a shore and shallows

Woods, of the models of scenery, grow wherever nothing else is.
"""
import os
import plistlib
import random
import re

from PIL import Image, ImageChops, ImageDraw, ImageFilter

from .files import ContentError, read, sources

SCALE = 0.5
KINDS = ("field", "meadow", "beach", "road", "paved", "sea")
GRASS, DRY_GRASS, WOOD_FLOOR = (116, 160, 84), (142, 170, 92), (74, 120, 72)
SAND, WET_SAND, EARTH, CONCRETE = (226, 208, 158), (192, 176, 132), (170, 146, 104), (172, 172, 164)
SHALLOWS, FOAM = (96, 190, 196), (236, 246, 244)
# Models, each so often as it is named.
DEEP_WOOD = ["pine_1"] * 6 + ["pine_2"] * 4 + ["tree_1"] * 5 + ["tree_2"]
WOOD_EDGE = ["bush_1"] * 5 + ["tree_1"] * 3 + ["rock_1", "rock_1", "rock_2", "rock_3", "pine_1"]


def build(source, out, frames):
    """frames: those of the models, by name: (sheet, size)."""
    for path, name in sources(os.path.join(source, "pictures"), ".ground"):
        scenery = {model: cut(out, frames, f"{model}.body.idle_0_0.png", path) for model in sorted({*DEEP_WOOD, *WOOD_EDGE})}
        if out.is_current([name], read(path), read(__file__), [picture.tobytes() for picture in scenery.values()]):
            continue
        picture = Ground(path, scenery).picture
        if name.endswith(".jpg"):
            picture.convert("RGB").save(out.path(name), quality=90)
        else:
            picture.save(out.path(name))


def cut(out, frames, frame, place):
    """A model's picture at the ground's scale; it stands on the middle."""
    if frame not in frames:
        raise ContentError(place, f"there is no model for {frame}")
    sheet, size = frames[frame]
    with open(os.path.join(out.folder, sheet + ".plist"), "rb") as file:
        entry = plistlib.load(file)["frames"][frame]
    x, y, width, height, right, up = map(float, re.findall(r"-?[\d.]+", entry["frame"] + entry["offset"]))
    whole = Image.new("RGBA", size)
    part = Image.open(os.path.join(out.folder, sheet + ".png")).convert("RGBA").crop((x, y, x + width, y + height))
    whole.paste(part, (round((size[0] - width) / 2 + right), round((size[1] - height) / 2 - up)))
    return whole.resize([round(side * SCALE) for side in size], Image.LANCZOS)


def ramp(mask, low, high, most=255):
    """Nothing below `low`, `most` from `high` on."""
    return mask.point(lambda value: round(most * min(max((value - low) / (high - low), 0), 1)))


def blur(mask, radius):
    return mask.filter(ImageFilter.GaussianBlur(radius))


class Ground:
    def __init__(self, path, scenery):
        self.read(path)
        self.chance = random.Random(1)
        self.picture = Image.new("RGBA", self.size, GRASS)
        self.wobble = self.clouds(26)
        self.used = self.mask(*KINDS)
        self.paint_grass()
        self.paint_fields()
        self.paint_tufts()
        self.paint_ways()
        self.paint_sea()
        self.plant(scenery)

    def read(self, path):
        lines = {word: [] for word in ("size", "origin", *KINDS)}
        for number, line in enumerate(read(path).splitlines(), 1):
            word, *values = line.partition("#")[0].split() or [None]
            if word is None:
                continue
            if word not in lines or len(values) != (4 if word in KINDS else 2) or not all(re.fullmatch(r"-?\d+", value) for value in values):
                raise ContentError(f"{path}:{number}", f"a line is size or origin with two whole numbers, or with four: {' '.join(KINDS)}")
            lines[word].append([int(value) for value in values])
        if not lines["size"] or not lines["origin"]:
            raise ContentError(path, "a ground needs its size and its origin")
        self.size = tuple(round(side * SCALE) for side in lines["size"][0])
        self.origin, self.areas = lines["origin"][0], lines

    def at(self, x, y):
        """The pixel of a corner of the grid."""
        return (self.origin[0] + 40 * (x + y)) * SCALE, self.size[1] - (self.origin[1] + 20 * (y - x)) * SCALE

    def corners(self, x, y, width, height):
        return [self.at(x, y), self.at(x + width, y), self.at(x + width, y + height), self.at(x, y + height)]

    def mask(self, *kinds):
        mask = Image.new("L", self.size)
        for area in (area for kind in kinds for area in self.areas[kind]):
            ImageDraw.Draw(mask).polygon(self.corners(*area), 255)
        return mask

    def clouds(self, height):
        """Soft blotches that lie flat on the ground."""
        size = self.size[0] // (2 * height) + 2, self.size[1] // height + 2
        return Image.frombytes("L", size, self.chance.randbytes(size[0] * size[1])).resize(self.size, Image.BICUBIC)

    def frayed(self, mask, radius):
        """Rises across the edge, which wanders; it lies at about 128."""
        return Image.blend(blur(mask, radius), self.wobble, 0.22)

    def paint(self, colour, mask):
        self.picture.paste((*colour, 255), mask=mask)

    def paint_grass(self):
        self.paint(DRY_GRASS, ramp(Image.blend(self.clouds(130), self.clouds(30), 0.3), 110, 220, 200))
        self.paint(WOOD_FLOOR, ramp(ImageChops.invert(self.frayed(self.used, 70)), 150, 230, 230))
        self.paint(WOOD_FLOOR, ramp(self.clouds(3), 120, 255, 26))

    def paint_fields(self):
        light, rim = Image.new("L", self.size), Image.new("L", self.size)
        for left, bottom, width, height in self.areas["field"]:
            for x in range(left, left + width):
                for y in range(bottom + (x + bottom) % 2, bottom + height, 2):
                    ImageDraw.Draw(light).polygon(self.corners(x, y, 1, 1), 9)
            ImageDraw.Draw(rim).polygon(self.corners(left, bottom, width, height), outline=70, width=3)
        self.paint((236, 250, 200), blur(ImageChops.add(light, rim), 0.8))

    def paint_tufts(self):
        dark, flowers = Image.new("L", self.size), Image.new("L", self.size)
        for _ in range(self.size[0] * self.size[1] // 1500):
            x, y = (self.chance.randrange(side) for side in self.size)
            if self.chance.random() < 0.12:
                ImageDraw.Draw(flowers).ellipse((x, y, x + 2, y + 1), 170)
                continue
            for lean in (-3, 0, 3):
                ImageDraw.Draw(dark).line((x + lean / 2, y, x + lean, y - self.chance.randint(2, 5)), 120)
        self.paint((66, 118, 62), blur(dark, 0.5))
        self.paint((250, 244, 200), blur(flowers, 0.5))

    def paint_ways(self):
        grain = ramp(self.clouds(2), 100, 255, 50)
        for colour, mask in ((EARTH, ramp(self.frayed(self.mask("road"), 5), 110, 170)),
                             (SAND, ramp(self.frayed(self.mask("beach", "sea"), 22), 62, 84))):
            self.paint(colour, mask)
            self.paint(WET_SAND, ImageChops.multiply(mask, grain))
        slabs = Image.new("L", self.size)
        for left, bottom, width, height in self.areas["paved"]:
            for x in range(left, left + width):
                for y in range(bottom, bottom + height):
                    ImageDraw.Draw(slabs).polygon(self.corners(x, y, 1, 1), self.chance.randint(235, 255), outline=170)
        self.paint(CONCRETE, blur(slabs, 0.6))

    def paint_sea(self):
        if not self.areas["sea"]:
            return
        sea = self.mask("sea")
        shore = self.frayed(sea, 14)
        self.paint(WET_SAND, ramp(shore, 85, 125))
        self.paint(FOAM, ramp(shore, 124, 132))
        self.paint(SHALLOWS, ramp(shore, 138, 160))
        depth = ImageChops.multiply(ramp(shore, 132, 160), ramp(blur(sea, 80), 70, 252))
        self.picture.putalpha(ImageChops.invert(depth))

    def plant(self, scenery):
        """On a loose lattice, from the back to the front."""
        nearness = blur(self.used, 60)
        glades = self.clouds(60)
        for top in range(-20, self.size[1] + 60, 20):
            for left in range(-20, self.size[0] + 40, 44):
                x, y = left + self.chance.randint(-20, 20), top + self.chance.randint(-9, 9)
                spot = min(max(x, 0), self.size[0] - 1), min(max(y, 0), self.size[1] - 1)
                near = nearness.getpixel(spot)
                is_edge = near > 8 or glades.getpixel(spot) > 190
                if near > 50 or self.chance.random() > (0.25 if is_edge else 0.85):
                    continue
                model = scenery[self.chance.choice(WOOD_EDGE if is_edge else DEEP_WOOD)]
                left_top = x - model.width // 2, y - model.height // 2
                hidden = [max(-side, 0) for side in left_top]
                if hidden[0] < model.width and hidden[1] < model.height:
                    self.picture.alpha_composite(model, tuple(max(side, 0) for side in left_top), tuple(hidden))
