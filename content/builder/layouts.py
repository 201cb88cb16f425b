"""Screens from layout texts.

layouts/PATH.layout becomes csd/PATH.csb. One line is one node, what is indented deeper is inside it:

    KIND.STYLE NAME "text" key=value flag        # a comment

    node root size=1136,640
      panel.shade panel_stop
      layout node_bg file=common/frame.csb at=168,60 size=800,520
      node node_content at=168,60
        text.title txt_title @tip_title at=50%,100%-40
        button.primary btn_yes @ok at=50%,60
        image node_star_{1..3} image=icon_star.png at=40,200 step=50,0

- Kinds and keys are those of engine/layout/Layout.h. at, size, anchor, scale and inner take x,y in one word.
- @key is a language text: the game looks it up when the layout is loaded.
- Styles stand in layouts/styles: a line of keys under a name. Several follow each other (button.primary.small); the
  style with the kind's own name comes before all of them, the node's own keys after.
- at and size may be parts of the parent: 50%, 100%-40.
- left, right, top and bottom are distances to the parent's edges. They place and stretch the node, so it needs no at.
- margin=50 keeps what is inside the node and holds to its left or right edge so much further from it.
- One number of a pair may be left out: size=,64.
- Edges and plain parts such as 50% hold also when the game gives the parent another size.
- A nested layout may get a size of its own: layout node_bg file=common/frame.csb size=560,320.
- NAME_{1..4} makes four nodes, each moved by step.

A line "include login/states.part" stands for the lines of that file, here and at this depth. What stands behind it goes to the
outermost nodes among them.

On screens with a notch the game looks for NAME_special.layout first.

A line "without btn_quest node_month_*" names nodes that the code looks for and this layout leaves out on purpose.
Any other node that a screen asks for in vain fails the tests.

Below the nodes, the timeline, in frames of 1/60 s:

    animation show 0 20
    track node_content opacity 0=0 20=255
    track node_content scale 0=0.8:CubicOut 20=1

Nothing moves before the game plays it. The signs over buildings play their animation "always" by themselves.
"""
import copy
import json
import os
import re

from .files import ContentError, read, sources

PAIRS = {"at": ("x", "y"), "size": ("w", "h"), "anchor": ("ax", "ay"), "scale": ("sx", "sy"), "inner": ("innerw", "innerh"),
         "step": ("stepx", "stepy")}
COLORS = {"textcolor", "color", "outlinecolor", "shadow", "glow"}
TEXTS = {"text", "font", "file", "placeholder", "align", "valign", "direction"}
IMAGES = {"image", "pressed", "disabled", "cross", "progress", "ball"}
NUMBERS = {"fontsize", "outline", "shadowx", "shadowy", "shadowblur", "opacity", "rotation", "skewx", "skewy",
           "percent", "maxlength", "tag", "z", "margin"}
FLAGS = {"visible", "touch", "swallow", "enabled", "slice", "zoom", "clip", "password", "selected"}
EDGES = {"left", "right", "top", "bottom"}
KINDS = {"node", "sprite", "image", "text", "bitmaptext", "button", "panel", "widget", "field", "check", "slider", "bar",
         "scroll", "list", "pages", "particles", "layout"}
CORNERED = {"node"}                   # anchored at their lower left unless told otherwise; the others at their centre
PROPERTIES = {"x", "y", "scale", "scalex", "scaley", "rotation", "skewx", "skewy", "opacity", "color", "visible", "image"}
EASES = ("Linear SineIn SineOut SineInOut QuadIn QuadOut QuadInOut CubicIn CubicOut CubicInOut ExponentialIn "
         "ExponentialOut BounceOut").split()

WORD = re.compile(r'(?:[^\s"#]|(?<=\S)#|"(?:[^"\\]|\\.)*")+|(#.*)')
LENGTH = re.compile(r"(?:(-?[\d.]+)%)?([+-]?[\d.]+)?$")


class LanguageKey(str):
    """A text that stands for another one, by which the game looks it up."""


def words_of(line, place):
    words, end = [], 0
    for match in WORD.finditer(line):
        if line[end:match.start()].strip():
            raise ContentError(place, f"a quote is open: {line.strip()}")
        if match.group(1):
            return words
        words.append(match.group())
        end = match.end()
    if line[end:].strip():
        raise ContentError(place, f"a quote is open: {line.strip()}")
    return words


def plain(text):
    return json.loads(text) if text.startswith('"') else text


def number(text, place):
    try:
        value = float(text)
    except ValueError:
        raise ContentError(place, f"{text} is no number") from None
    return int(value) if value.is_integer() else value


def color(text, place):
    if not re.fullmatch(r"#([0-9a-fA-F]{2}){3,4}", text):
        raise ContentError(place, f"{text} is no colour like #20c0ff")
    return [int(text[i:i + 2], 16) for i in range(1, len(text), 2)]


def keys_of(words, place):
    """What the words after kind and name say, by key."""
    keys = {}
    for word in words:
        key, equals, text = word.partition("=")
        if word.startswith('"'):
            keys["text"] = plain(word)
        elif word.startswith("@"):
            keys["text"] = LanguageKey(word[1:])
        elif key in FLAGS:
            if text not in ("", "true", "false"):
                raise ContentError(place, f"{key} is true or false")
            keys[key] = text != "false"
        elif not equals:
            raise ContentError(place, f"what is {word}? Texts stand in quotes")
        elif key in PAIRS:
            parts = text.split(",")
            if len(parts) > 2 or len(parts) < 2 and key != "scale":
                raise ContentError(place, f"{key} takes two numbers")
            keys.update((name, part) for name, part in zip(PAIRS[key], parts * 2 if len(parts) == 1 else parts) if part)
        elif key in COLORS:
            keys[key] = color(text, place)
        elif key == "insets":
            keys[key] = [number(part, place) for part in text.split(",")]
        elif key in TEXTS or key in IMAGES:
            keys[key] = plain(text)
        elif key in NUMBERS or key in EDGES:
            keys[key] = number(text, place)
        else:
            raise ContentError(place, f"no node has a key {key}")
    return keys


class Layouts:
    def __init__(self, source, out, art, texts):
        self.folder, self.out, self.art, self.texts = os.path.join(source, "layouts"), out, art, texts
        self.made = {}                # name -> document
        self.language = {}            # layout path -> {node path: text key}
        self.left_out = {}            # layout -> names of the nodes that it is without
        self.styles = self.read_styles(os.path.join(self.folder, "styles"))

    def read_styles(self, path):
        styles = {}
        for line_number, line in enumerate(read(path).splitlines(), 1):
            place = f"{path}:{line_number}"
            words = words_of(line, place)
            if words:
                name, *parents = words[0].split(":")
                styles[name] = {}
                for parent in parents:
                    styles[name].update(self.style(parent, styles, place))
                styles[name].update(keys_of(words[1:], place))
        return styles

    def style(self, name, styles, place):
        if name not in styles:
            raise ContentError(place, f"there is no style {name}")
        return styles[name]

    def build(self):
        for _, name in sources(self.folder, ".layout"):
            self.compile(name)
        for name, document in self.made.items():
            self.out.write(f"csd/{name}.csb", json.dumps(document, separators=(",", ":"), ensure_ascii=False))
        self.out.write("csd/without.txt", "".join(f"csd/{name}.csb {node}\n" for name, nodes in self.left_out.items() for node in nodes))

    def compile(self, name, place=None, size=None):
        """The name of the compiled file; one of another size is a file of its own."""
        path = os.path.join(self.folder, name + ".layout")
        if not os.path.exists(path):
            raise ContentError(place, f"there is no layout {name}")
        if size:
            name += "-%gx%g" % size
        if name not in self.made:
            self.made[name] = None
            self.made[name] = Layout(self, name, path, size).document
        if not self.made[name]:
            raise ContentError(place, f"{name} contains itself")
        return name


class Layout:
    def __init__(self, layouts, name, path, size):
        self.layouts, self.name, self.path = layouts, name, path
        self.sheets, self.paths = set(), set()
        self.left_out = layouts.left_out.setdefault(name, [])
        root, timeline = self.read_lines()
        if size:
            root["keys"].update(zip(PAIRS["size"], map(str, size)))
        root = self.finish(root, None, "")[0]
        self.document = {"root": root}
        if timeline:
            self.document["timeline"] = self.timeline(timeline)
        if self.sheets:
            self.document["sheets"] = sorted(self.sheets)

    def lines(self, path, place=None, shift=0, level=0):
        """(place, depth, words) of all lines, those of included files too."""
        if not os.path.exists(path) or level > 8:
            raise ContentError(place, f"there is no layout {path}" if level <= 8 else f"{path} includes itself")
        for line_number, line in enumerate(read(path).splitlines(), 1):
            place = f"{path}:{line_number}"
            words = words_of(line, place)
            depth = shift + len(line) - len(line.lstrip())
            if words and words[0] == "include":
                for at, inner, own in self.lines(os.path.join(self.layouts.folder, words[1]), place, depth, level + 1):
                    yield at, inner, own + words[2:] if inner == depth and own[0].split(".")[0] in KINDS else own
            elif words:
                yield place, depth, words

    def read_lines(self):
        """The tree of nodes as it is written, and the lines of the timeline."""
        root, open_nodes, timeline = None, [], []
        for place, depth, words in self.lines(self.path):
            if words[0] in ("animation", "track"):
                timeline.append((place, words))
                continue
            if words[0] == "without":
                self.left_out += words[1:]
                continue
            node = self.node(words, place)
            while open_nodes and open_nodes[-1][0] >= depth:
                open_nodes.pop()
            if open_nodes:
                open_nodes[-1][1]["children"].append(node)
            elif root:
                raise ContentError(place, "a second root; indent what belongs to the first")
            else:
                root = node
            open_nodes.append((depth, node))
        if not root:
            raise ContentError(self.path, "no node")
        return root, timeline

    @staticmethod
    def is_flag(word, kind):
        """Only a check box can be selected; for the others that is a name like any."""
        return word in FLAGS and (word != "selected" or kind == "check")

    def node(self, words, place):
        kind, *styles = words[0].split(".")
        if kind not in KINDS:
            raise ContentError(place, f"no node is a {kind}; there are: {' '.join(sorted(KINDS))}")
        rest = words[1:]
        name = rest.pop(0) if rest and re.fullmatch(r"[\w{}.]+", rest[0]) and not self.is_flag(rest[0], kind) else ""
        keys = dict(self.layouts.styles.get(kind, {}))
        for style in styles:
            keys.update(self.layouts.style(style, self.layouts.styles, place))
        keys.update(keys_of(rest, place))
        return {"kind": kind, "name": name, "keys": keys, "children": [], "place": place}

    def finish(self, node, parent, path):
        """The nodes that one line makes, as the engine reads them."""
        match = re.search(r"\{(\d+)\.\.(\d+)\}", node["name"])
        if not match:
            return [self.one(node, parent, path, 0)]
        first, last = int(match.group(1)), int(match.group(2))
        return [self.one({**copy.deepcopy(node), "name": node["name"].replace(match.group(), str(i))}, parent, path, i - first)
                for i in range(first, last + 1)]

    def one(self, node, parent, path, index):
        kind, name, keys, place = node["kind"], node["name"], node["keys"], node["place"]
        if not name and isinstance(keys.get("text"), LanguageKey):
            name = f"text_{place.rsplit(':', 1)[-1]}_{index}"       # the game finds it by its path
        path = f"{path}.{name}" if path else name if parent else ""
        if path in self.paths and name:
            raise ContentError(place, f"there are two nodes {path}")
        self.paths.add(path)
        made = {"kind": kind}
        if name:
            made["name"] = name
        made.update({key: value for key, value in keys.items() if key not in EDGES and key not in PAIRS["step"]})

        own = self.layouts.art.size_of.get(keys.get("image"), (0, 0)), (0, 0) if kind in CORNERED else (0.5, 0.5)
        if kind == "layout":
            size = None
            if "w" in made:
                size = tuple(self.length(made.pop(key), self.area(parent, axis), place) for axis, key in enumerate("wh"))
            file = self.layouts.compile(keys.get("file", "").removesuffix(".csb"), place, size)
            nested = self.layouts.made[file]["root"]
            made["file"] = f"csd/{file}.csb"
            own = (nested.get("w", 0), nested.get("h", 0)), (nested.get("ax", 0), nested.get("ay", 0))
        for key in IMAGES & keys.keys():
            self.use_image(keys[key], place)
        if isinstance(keys.get("text"), LanguageKey):
            made["text"] = self.language_text(keys["text"], path, place)

        self.measure(made, parent, place)
        self.dock(made, keys, parent, own, place)
        for key, step in zip(("x", "y"), PAIRS["step"]):
            if index and step in keys:
                made[key] = made.get(key, 0) + index * number(keys[step], place)

        margin = made.pop("margin", 0)
        for line in node["children"]:
            edges = {"left", "right"} & line["keys"].keys()
            if len(edges) == 1:
                line["keys"][edges.pop()] += margin
        children = [child for line in node["children"] for child in self.finish(line, made, path)]
        if children:
            made["children"] = children
        return made

    def use_image(self, image, place):
        sheet = self.layouts.art.sheet_of.get(image)
        if sheet:
            self.sheets.add(sheet)
        elif image and image not in self.layouts.out.made:
            raise ContentError(place, f"there is no picture {image}")

    def language_text(self, key, path, place):
        if key not in self.layouts.texts:
            raise ContentError(place, f"there is no text {key}")
        self.layouts.language.setdefault(f"csd/{self.name}.csb", {})[path] = key
        return self.layouts.texts[key]

    def area(self, parent, axis):
        """How wide or high the place is in which a node stands; in a scroll view, its inside."""
        side = ("w", "h")[axis]
        return parent and parent.get("inner" + side, parent.get(side))

    def length(self, text, area, place):
        match = LENGTH.match(text)
        if not match or not text:
            raise ContentError(place, f"{text} is no length")
        percent, points = match.groups()
        value = number(points or "0", place)
        if percent:
            if area is None:
                raise ContentError(place, f"{text} of what? The node around it has no size")
            value += area * float(percent) / 100
        return int(value) if value == int(value) else round(value, 3)

    def measure(self, made, parent, place):
        """Positions and sizes in points. Plain parts of the parent are kept, for when its size changes."""
        for pair in ("at", "size", "inner", "anchor", "scale"):
            for axis, key in enumerate(PAIRS[pair]):
                if key not in made:
                    continue
                text = made[key]
                made[key] = self.length(text, self.area(parent, axis), place)
                if text.endswith("%") and pair in ("at", "size"):
                    made.setdefault("place", {})["p" + key] = float(text[:-1]) / 100

    def dock(self, made, keys, parent, own, place):
        """Distances to the parent's edges: kept too, and the first place that follows from them."""
        edges = EDGES & keys.keys()
        if not edges:
            return
        made.setdefault("place", {}).update({edge: keys[edge] for edge in sorted(edges)})
        own_size, own_anchor = own
        for axis, (low, high) in enumerate((("left", "right"), ("bottom", "top"))):
            if not edges & {low, high}:
                continue
            area, position, side = self.area(parent, axis), "xy"[axis], "wh"[axis]
            if area is None:
                raise ContentError(place, "edges of what? The node around it has no size")
            if low in edges and high in edges:
                made[side] = area - keys[low] - keys[high]
            length = made.get(side, own_size[axis]) * made.get("s" + position, 1)
            anchor = made.get("a" + position, own_anchor[axis])
            made[position] = keys[low] + length * anchor if low in edges else area - keys[high] - length * (1 - anchor)

    def timeline(self, lines):
        animations, tracks, length = {}, [], 0
        for place, words in lines:
            if words[0] == "animation":
                if len(words) != 4:
                    raise ContentError(place, "animation NAME FIRST LAST")
                first, last = (number(word, place) for word in words[2:])
                animations[words[1]] = [first, last]
                length = max(length, last)
                continue
            if len(words) < 4:
                raise ContentError(place, "track NODE PROPERTY FRAME=VALUE ...")
            node, name = words[1], words[2]
            if node != "." and node not in self.paths:
                raise ContentError(place, f"there is no node {node}")
            if name not in PROPERTIES:
                raise ContentError(place, f"{name} does not move; there are: {' '.join(sorted(PROPERTIES))}")
            keys = []
            for word in words[3:]:
                frame, _, rest = word.partition("=")
                value, _, ease = rest.partition(":")
                if name == "image":
                    self.use_image(value, place)
                else:
                    value = color(value, place) if name == "color" else number(value, place)
                keys.append([number(frame, place), value])
                if ease:
                    if ease not in EASES:
                        raise ContentError(place, f"there is no curve {ease}; there are: {' '.join(EASES)}")
                    keys[-1].append(EASES.index(ease))
                if len(keys) > 1 and keys[-1][0] <= keys[-2][0]:
                    raise ContentError(place, "frames go upwards")
            length = max(length, keys[-1][0])
            tracks.append({"node": "" if node == "." else node, "property": name, "keys": keys})
        return {"length": length, "animations": animations, "tracks": tracks}
