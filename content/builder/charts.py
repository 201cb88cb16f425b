"""The world map: islands in a sea, painted from a few ovals and lines.

pictures/PATH.chart becomes the picture PATH, at two thirds of the map's size: a layout shows it with anchor=0,0 scale=1.5.
All numbers are points of the map.

    size 4800 3200
    places map/world_map_item   # the layout whose places get a clearing; roads name them
    grass 2400 1500 900 600     # an oval: its middle and its two radii

grass snow desert ash   ovals of land; their coast wanders
water                   an oval taken out of the land: a bay or a lake
wood fields glade       ovals that are thick with trees, farmed, or kept bare
river peaks             a line through any number of points
road myself 1_1_1       from place to place
thing NAME X Y          one picture of the models
"""
import math
import os
import random
import re

from PIL import Image, ImageChops, ImageDraw, ImageFilter

from .files import ContentError, read, sources
from .grounds import blur, cut, ramp

SCALE = 2 / 3
CLEARING = 150, 92      # the radii of what a place keeps bare
CLIFF = 13              # pixels that the land stands above the sea
OCEAN, SEA, SHALLOWS, LAGOON, FOAM = (33, 84, 130), (44, 118, 164), (66, 160, 186), (122, 208, 204), (238, 250, 248)
SAND, ROCK, EARTH, RIVER = (232, 214, 164), (132, 112, 88), (196, 172, 122), (84, 176, 204)
CROPS = [(214, 190, 96), (196, 172, 88), (150, 182, 84), (170, 136, 88), (128, 168, 76)]
LANDS = {
    # kind      ground           its blotches     under trees      shore            trees                                                            peaks
    "grass":  ((126, 172, 88),  (160, 186, 98),  (82, 132, 74),   SAND,            ["chart_tree"] * 5 + ["chart_pine"] * 5 + ["chart_autumn"],      "chart_peak"),
    "snow":   ((232, 240, 244), (200, 218, 230), (184, 206, 216), (196, 208, 214), ["chart_fir"] * 3 + ["chart_pine"],                              "chart_glacier"),
    "desert": ((226, 194, 128), (208, 162, 104), (186, 180, 104), (240, 224, 176), ["chart_palm"] * 4 + ["chart_cactus"],                           "chart_mesa"),
    "ash":    ((112, 104, 104), (134, 116, 104), (88, 92, 84),    (84, 80, 86),    ["chart_cinder"] * 2 + ["chart_pine"],                           "chart_crag"),
}
OVALS = (*LANDS, "water", "wood", "fields", "glade")
PLACE = re.compile(r"^\s*node (myself|\d+_\d+_\d+) at=(\d+),(\d+)", re.M)


def build(source, out, frames):
    """frames: those of the models, by name: (sheet, size)."""
    for path, name in sources(os.path.join(source, "pictures"), ".chart"):
        lines = read_lines(path)
        layout = read(os.path.join(source, "layouts", lines["places"][0][0] + ".layout"))
        places = {place: (int(x), int(y)) for place, x, y in PLACE.findall(layout)}
        models = {frame.removesuffix(".png"): cut(out, frames, frame, path) for frame in sorted(frames) if frame.startswith("chart_")}
        if not out.is_current([name], read(path), read(__file__), places, [picture.tobytes() for picture in models.values()]):
            Chart(lines, places, models).picture.convert("RGB").save(out.path(name), quality=90)


def read_lines(path):
    lines = {word: [] for word in ("size", "places", *OVALS, "river", "peaks", "road", "thing")}
    for number, line in enumerate(read(path).splitlines(), 1):
        word, *values = line.partition("#")[0].split() or [None]
        if word and (word not in lines or word in OVALS and len(values) != 4):
            raise ContentError(f"{path}:{number}", f"a line is one of: {' '.join(lines)}; an oval has four numbers")
        if word:
            lines[word].append([int(value) if re.fullmatch(r"-?\d+", value) else value for value in values])
    if not lines["size"] or not lines["places"]:
        raise ContentError(path, "a chart needs its size and its places")
    return lines


def lowered(mask, pixels, right=0):
    moved = Image.new("L", mask.size)
    moved.paste(mask, (right, pixels))
    return moved


def rounded(points):
    """A line without its corners."""
    for _ in range(3):
        inner = [(a[0] + (b[0] - a[0]) * t, a[1] + (b[1] - a[1]) * t) for a, b in zip(points, points[1:]) for t in (.25, .75)]
        points = [points[0], *inner, points[-1]]
    return points


class Chart:
    def __init__(self, lines, places, models):
        self.lines, self.models = lines, models
        self.size = tuple(round(side * SCALE) for side in lines["size"][0])
        self.places = {name: self.at(*point) for name, point in places.items()}
        self.chance = random.Random(1)
        self.picture = Image.new("RGBA", self.size, OCEAN)
        self.standing = []      # (y, x, picture)
        self.bare = self.ovals([(*point, *CLEARING) for point in places.values()] + lines["glade"])
        self.rough = Image.blend(Image.blend(self.noise(70), self.noise(22), .38), self.noise(7), .12)
        self.land = self.shape_land()
        self.lands = {kind: ramp(blur(self.ovals(lines[kind]), 50), 4, 24) for kind in LANDS}
        self.paint_sea()
        self.paint_land()
        self.paint_fields()
        self.paint_rivers()
        self.paint_roads()
        self.raise_peaks()
        self.plant()
        for name, x, y in lines["thing"]:
            self.stand(name, *self.at(x, y))
        for y, x, model in sorted(self.standing, key=lambda entry: entry[:2]):
            self.picture.paste(model, (round(x - model.width / 2), round(y - model.height / 2)), model)

    # ---- Tools

    def at(self, x, y):
        return x * SCALE, self.size[1] - y * SCALE

    def blank(self):
        mask = Image.new("L", self.size)
        return mask, ImageDraw.Draw(mask)

    def ovals(self, ovals):
        mask, draw = self.blank()
        for x, y, across, along in ovals:
            draw.ellipse((*self.at(x - across, y + along), *self.at(x + across, y - along)), 255)
        return mask

    def noise(self, height):
        """Soft blotches that lie flat on the ground."""
        size = round(self.size[0] / (1.7 * height)) + 2, self.size[1] // height + 2
        return Image.frombytes("L", size, self.chance.randbytes(size[0] * size[1])).resize(self.size, Image.BICUBIC)

    def paint(self, colour, mask, within=None):
        self.picture.paste((*colour, 255), mask=ImageChops.multiply(mask, within) if within else mask)

    def path(self, numbers):
        return [self.at(x, y) for x, y in zip(numbers[::2], numbers[1::2])]

    def winding(self, points, sway):
        """Through the ends, and near the points between."""
        line = [points[0]]
        for a, b in zip(points, points[1:]):
            steps = max(1, round(math.dist(a, b) / 60))
            line += [tuple(p + (q - p) * i / steps + self.chance.uniform(-sway, sway) for p, q in zip(a, b)) for i in range(1, steps)] + [b]
        return rounded(line)

    def holds(self, mask, x, y, least=128):
        return 0 <= x < self.size[0] and 0 <= y < self.size[1] and mask.getpixel((int(x), int(y))) >= least

    def land_at(self, x, y):
        return next((kind for kind in reversed(LANDS) if self.holds(self.lands[kind], x, y)), "grass")

    def stand(self, name, x, y, scale=1):
        model = self.models[name]
        self.standing.append((y, x, model.resize([round(side * scale) for side in model.size], Image.LANCZOS) if scale != 1 else model))

    # ---- Sea and coast

    def shape_land(self):
        """Smooth, but for a pixel at the coast."""
        ovals = ImageChops.subtract(self.ovals([oval for kind in LANDS for oval in self.lines[kind]]), self.ovals(self.lines["water"]))
        return blur(ramp(blur(Image.blend(blur(ovals, 34), self.rough, .47), 2), 126, 128), .7)

    def paint_sea(self):
        footing = ImageChops.lighter(self.land, lowered(self.land, CLIFF))
        self.paint(SEA, ramp(Image.blend(blur(footing, 150), self.noise(150), .2), 10, 110))
        self.paint(SHALLOWS, ramp(Image.blend(blur(footing, 55), self.rough, .14), 22, 95))
        near = Image.blend(blur(footing, 20), self.rough, .1)
        self.paint(LAGOON, ramp(near, 26, 130, 225))
        swell = near.point(lambda value: max(0, 110 - 30 * abs(value - 34)) + max(0, 170 - 24 * abs(value - 66)))
        self.paint(FOAM, blur(swell, .7), ramp(self.noise(16), 70, 170))

        crests, draw = self.blank()
        for _ in range(self.size[0] * self.size[1] // 7000):
            x, y, width = self.chance.randrange(self.size[0]), self.chance.randrange(self.size[1]), self.chance.randint(9, 16)
            for left in (x, x + width):
                draw.arc((left, y, left + width, y + width // 2), 10, 170, self.chance.randint(45, 90), 2)
        self.paint(FOAM, blur(crests, .6), ramp(self.noise(90), 80, 170))

        self.paint(FOAM, ramp(blur(footing, 3), 22, 60, 235))
        wall = footing
        for depth in range(2, CLIFF, 2):
            wall = ImageChops.lighter(wall, lowered(self.land, depth))
        self.paint(ROCK, wall)
        seams = Image.frombytes("L", (self.size[0] // 5, self.size[1] // 40), self.chance.randbytes(self.size[0] // 5 * (self.size[1] // 40)))
        self.paint((74, 66, 62), ramp(seams.resize(self.size, Image.BICUBIC), 70, 230, 170), wall)

    # ---- The ground

    def paint_land(self):
        self.woods = ramp(Image.blend(blur(self.ovals(self.lines["wood"]), 24), self.rough, .45), 112, 150)
        self.woods = ImageChops.subtract(self.woods, blur(self.bare, 14))
        blotches = ramp(Image.blend(self.noise(110), self.noise(24), .35), 105, 190, 210)
        self.inland = ramp(Image.blend(blur(self.land, 15), self.noise(34), .26), 172, 184)
        outland = ImageChops.invert(self.inland)
        for kind, (ground, blotch, floor, shore, _, _) in LANDS.items():
            own = self.land if kind == "grass" else ImageChops.multiply(self.lands[kind], self.land)
            self.paint(ground, own)
            self.paint(blotch, blotches, own)
            self.paint(floor, blur(self.woods, 8), own)
            self.paint(shore, outland, own)

        # Hills, lit from the upper left.
        heights = Image.blend(self.noise(56), self.noise(19), .25)
        behind = lowered(heights, 6, 8)
        self.paint((255, 252, 214), ramp(ImageChops.subtract(heights, behind), 2, 34, 52), self.land)
        self.paint((30, 62, 66), ramp(ImageChops.subtract(behind, heights), 2, 34, 50), self.land)
        self.paint((40, 80, 50), ramp(self.noise(2), 130, 255, 24), self.land)
        self.paint((255, 250, 226), ImageChops.subtract(self.land, lowered(self.land, -2)).point(lambda value: value // 2))

    def paint_fields(self):
        """Plots on the grid of the models, each with its furrows."""
        farmland, plots = self.ovals(self.lines["fields"]), Image.new("RGBA", self.size, (*CROPS[0], 0))
        draw = ImageDraw.Draw(plots)
        for row, y in enumerate(range(0, self.size[1], 17)):
            for x in range(34 * (row % 2), self.size[0], 68):
                corners = [(x - 31, y), (x, y - 15.5), (x + 31, y), (x, y + 15.5)]
                if not self.holds(farmland, x, y) or not all(self.holds(self.inland, *corner) and not self.holds(self.bare, *corner) for corner in corners):
                    continue
                crop, side = self.chance.choice(CROPS), self.chance.choice((-1, 1))
                draw.polygon(corners, (*crop, 235))
                for t in (i / 6 for i in range(1, 6)):
                    start = x + side * 31 * (t - 1), y - 15.5 * t
                    draw.line((*start, start[0] + side * 31, start[1] + 15.5), (*(round(channel * .84) for channel in crop), 235), 2)
        self.picture.alpha_composite(plots.filter(ImageFilter.GaussianBlur(.6)))
        self.bare = ImageChops.lighter(self.bare, plots.getchannel("A"))

    def paint_rivers(self):
        """They widen towards their end."""
        rivers, draw = self.blank()
        for numbers in self.lines["river"]:
            line = self.winding(self.path(numbers), 17)
            for i, (a, b) in enumerate(zip(line, line[1:])):
                half = 3 + 6 * i / len(line)
                draw.line((*a, *b), 255, round(2 * half))
                draw.ellipse((b[0] - half, b[1] - half, b[0] + half, b[1] + half), 255)
        self.rivers = blur(rivers, 1.1)
        self.paint((92, 132, 80), ramp(blur(rivers, 5), 10, 90, 170), self.inland)
        self.paint(ROCK, lowered(self.rivers, -3), self.land)
        self.paint(RIVER, self.rivers, ImageChops.lighter(self.land, lowered(self.land, CLIFF)))
        self.paint(FOAM, ramp(self.noise(3), 170, 255, 110), ImageChops.multiply(self.rivers, self.land))
        self.bare = ImageChops.lighter(self.bare, ramp(blur(rivers, 6), 10, 40))

    def paint_roads(self):
        roads, draw = self.blank()
        for names in self.lines["road"]:
            for a, b in zip(names, names[1:]):
                draw.line(self.winding([self.places[a], self.places[b]], 13), 255, 8, "curve")
        self.paint((96, 92, 62), ramp(blur(roads, 2.4), 20, 130, 110), self.land)
        self.paint(EARTH, blur(roads, 1), self.land)
        self.paint((128, 90, 52), ramp(blur(ImageChops.multiply(roads, self.rivers), 2.5), 40, 70), self.land)     # bridges
        self.bare = ImageChops.lighter(self.bare, ramp(blur(roads, 6), 10, 40))

    # ---- What stands on it

    def raise_peaks(self):
        feet = ImageDraw.Draw(self.bare)
        for numbers in self.lines["peaks"]:
            points = self.path(numbers)
            for a, b in zip(points, points[1:]):
                steps = max(1, round(math.dist(a, b) / 52))
                for i in range(steps):
                    x, y = (p + (q - p) * i / steps + self.chance.uniform(-13, 13) for p, q in zip(a, b))
                    scale = self.chance.uniform(.7, 1.1)
                    self.stand(f"{LANDS[self.land_at(x, y)][5]}_{self.chance.randint(1, 2)}", x, y, scale)
                    feet.ellipse((x - 56 * scale, y - 30 * scale, x + 56 * scale, y + 26 * scale), 255)

    def plant(self):
        """Thickly in the woods, and a few everywhere."""
        copses = self.noise(30)
        for top in range(0, self.size[1], 9):
            for left in range(0, self.size[0], 17):
                x, y = left + self.chance.uniform(-8, 8), top + self.chance.uniform(-4, 4)
                if not self.holds(self.inland, x, y, 250) or self.holds(self.bare, x, y, 60):
                    continue
                if self.chance.random() < (.8 if self.holds(self.woods, x, y) else .22 if self.holds(copses, x, y, 222) else .008):
                    self.stand(self.chance.choice(LANDS[self.land_at(x, y)][4]), x, y, self.chance.uniform(.75, 1.05))
