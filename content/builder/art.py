"""Pictures from SVG.

art/NAME.svg holds the pictures of one sheet, each an <svg id="btn_close" width="48" height="48"> of its own. Together
they become atlas/NAME.png with the frame list atlas/NAME.plist, where that one is the frame "btn_close.png"; an id that
ends in ".jpg" is the name itself. A line with lists stands for as many pictures, each with its own entry of every list:
id="vip_{1..3,9}" class="{green,blue,violet,gold}".
pictures/PATH.atlas.svg is such a sheet for one skeleton alone: PATH.png and PATH.atlas, beside files/PATH.json.
Any other pictures/PATH.svg becomes the single file PATH: map/init_bg.jpg from pictures/map/init_bg.jpg.svg.

All may use the classes of art/style.css and the shapes of art/symbols.xml.
"""
import io
import os
import re
import subprocess
import xml.etree.ElementTree as xml

from PIL import Image

from .files import ContentError, read, sources

SVG = "http://www.w3.org/2000/svg"
ROW_WIDTH = 1024
LIST = re.compile(r"\{([^{}]+)\}")
GAP = 2                 # between the pictures of a sheet, so that none shines into its neighbour
xml.register_namespace("", SVG)
xml.register_namespace("xlink", "http://www.w3.org/1999/xlink")


class Art:
    def __init__(self, source, out):
        self.source, self.out = source, out
        self.style = os.path.join(source, "art/style.css")
        self.symbols = read(os.path.join(source, "art/symbols.xml"))
        self.shared = read(self.style) + self.symbols + read(__file__)
        self.sheet_of = {}          # frame name -> frame list
        self.size_of = {}           # frame name -> (width, height)
        self.sheets = []
        self.late_sheets = []       # loaded when a frame of theirs is first asked for

    def draw(self, svg):
        return draw_svg(svg, self.style, self.place)

    def build(self):
        for path, name in sources(os.path.join(self.source, "art"), ".svg"):
            self.place = path
            self.sheets.append(f"atlas/{name}")
            for frame, size in self.sheet(path, f"atlas/{name}", ".plist"):
                if frame in self.sheet_of:
                    raise ContentError(path, f"{frame} is already in {self.sheet_of[frame]}")
                self.sheet_of[frame], self.size_of[frame] = f"atlas/{name}.plist", size
        for path, name in sources(os.path.join(self.source, "pictures"), ".svg"):
            self.place = path
            if name.endswith(".atlas"):
                self.sheet(path, *os.path.splitext(name))
                continue
            text = read(path)
            if self.out.is_current([name], self.shared, text):
                continue
            picture = self.draw(re.sub(r"(<svg[^>]*>)", lambda m: m.group(1) + self.symbols, text, count=1))
            if name.endswith(".jpg"):
                picture.convert("RGB").save(self.out.path(name), quality=90)
            else:
                picture.save(self.out.path(name))

    def add_frames(self, frames):
        """Those that were made elsewhere: name -> (sheet, size)."""
        for frame, (sheet, size) in frames.items():
            if frame in self.sheet_of:
                raise ContentError(self.sheet_of[frame], f"{frame} is made from a model")
            self.sheet_of[frame], self.size_of[frame] = f"{sheet}.plist", size
        self.late_sheets += sorted({sheet for sheet, _ in frames.values()})

    def sheet(self, path, name, ending):
        """Makes the sheet and its list unless they stand; gives name and size of each frame."""
        text = "\n".join(copies(line, f"{path}:{number}") for number, line in enumerate(read(path).splitlines(), 1))
        try:
            pictures = xml.fromstring(text).findall(f"{{{SVG}}}svg")
        except xml.ParseError as error:
            raise ContentError(f"{path}:{error.position[0]}", error) from None
        frames = []
        for picture in pictures:
            frame = picture.get("id", "")
            frame += "" if frame.endswith(".jpg") else ".png"
            try:
                size = int(picture.get("width")), int(picture.get("height"))
            except (TypeError, ValueError):
                raise ContentError(path, f"{frame} needs a width and a height in whole points") from None
            frames.append((frame, size, picture))
        if not self.out.is_current([f"{name}.png", name + ending], self.shared, text):
            self.draw_sheet(frames, name, ending)
        return [(frame, size) for frame, size, _ in frames]

    def draw_sheet(self, frames, name, ending):
        places, (width, height) = pack([size for _, size, _ in frames])
        body = ""
        for (x, y), (_, _, picture) in zip(places, frames):
            picture.set("x", str(x))
            picture.set("y", str(y))
            body += xml.tostring(picture, encoding="unicode")
        drawn = self.draw(f'<svg xmlns="{SVG}" xmlns:xlink="http://www.w3.org/1999/xlink" width="{width}" height="{height}">'
                          f"{self.symbols}{body}</svg>")

        cut = []
        for (x, y), (frame, (w, h), _) in zip(places, frames):
            picture = drawn.crop((x, y, x + w, y + h))
            box = picture.getchannel("A").getbbox() or (0, 0, 1, 1)
            cut.append((frame, (w, h), box, picture.crop(box)))
        places, size = pack([part.size for _, _, _, part in cut])
        sheet = Image.new("RGBA", size)
        entries = []
        for (x, y), (frame, (w, h), (left, top, _, _), part) in zip(places, cut):
            if part.getchannel("A").getextrema()[0] == 255:
                # A full rectangle is often stretched: its edge colours go on for a point, so that it doesn't fade there.
                sheet.paste(part.resize((part.width + 2, part.height + 2)), (x - 1, y - 1))
            sheet.paste(part, (x, y))
            entries.append((frame, (x, y), part.size, (left, top), (w, h)))
        sheet.save(self.out.path(f"{name}.png"))
        self.out.write(name + ending, frame_list(name, entries))


def entries(words):
    for word in words.split(","):
        first, dots, last = word.partition("..")
        yield from map(str, range(int(first), int(last) + 1)) if dots else [word]


def copies(line, place):
    """The pictures that a line with lists stands for, still in one line: errors name the right one."""
    lists = [list(entries(words)) for words in LIST.findall(line)]
    if not lists:
        return line
    if len(set(map(len, lists))) > 1:
        raise ContentError(place, "its lists differ in length")
    return "".join(LIST.sub(lambda _: next(own), line) for own in map(iter, zip(*lists)))


def draw_svg(svg, style, place):
    made = subprocess.run(["rsvg-convert", "--stylesheet", style], input=svg.encode(), capture_output=True)
    if made.returncode:
        raise ContentError(place, made.stderr.decode().strip())
    return Image.open(io.BytesIO(made.stdout)).convert("RGBA")


def frame_list(sheet, frames):
    """frames: name, corner and size of its part in the sheet, where that part's corner lies in the whole picture, and its size"""
    # The offset leads from the whole picture's centre to the part's, upwards.
    entries = "".join(f"<key>{frame}</key><dict><key>frame</key><string>{{{{{x},{y}}},{{{w},{h}}}}}</string>"
                      f"<key>offset</key><string>{{{left + (w - width) / 2:g},{(height - h) / 2 - top:g}}}</string>"
                      f"<key>rotated</key><false/><key>sourceSize</key><string>{{{width},{height}}}</string></dict>\n"
                      for frame, (x, y), (w, h), (left, top), (width, height) in frames)
    return ('<?xml version="1.0" encoding="UTF-8"?>\n<plist version="1.0">'
            f"<dict><key>frames</key><dict>\n{entries}</dict><key>metadata</key><dict><key>format</key><integer>2</integer>"
            f"<key>textureFileName</key><string>{os.path.basename(sheet)}.png</string></dict></dict></plist>\n")


def pack(sizes, row_width=ROW_WIDTH):
    """Places the rectangles in rows, the high ones first; gives their upper left corners and the whole size."""
    places = [None] * len(sizes)
    x = y = GAP
    row = width = 0
    for index in sorted(range(len(sizes)), key=lambda i: (-sizes[i][1], -sizes[i][0], i)):
        w, h = sizes[index]
        if x > GAP and x + w > row_width:
            x, y, row = GAP, y + row + GAP, 0
        places[index] = (x, y)
        x, row = x + w + GAP, max(row, h)
        width = max(width, x)
    return places, (width or GAP, y + row + GAP)
