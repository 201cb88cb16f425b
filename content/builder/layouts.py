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
- left, right, top and bottom are distances to the parent's edges, kept when the parent gets another size. They place
  and stretch the node, so it needs no at.
- NAME_{1..4} makes four nodes, each moved by step.

Below the nodes, the timeline, in frames of 1/60 s:

    animation show 0 20
    track node_content opacity 0=0 20=255
    track node_content scale 0=0.8:CubicOut 20=1
"""
import copy
import json
import os
import re

from .files import ContentError, read, sources

PAIRS = {"at": ("x", "y"), "size": ("w", "h"), "anchor": ("ax", "ay"), "scale": ("sx", "sy"), "inner": ("innerw", "innerh"),
         "step": ("stepx", "stepy")}
COLORS = {"textcolor", "color", "outlinecolor", "shadow"}
TEXTS = {"text", "font", "file", "placeholder", "align", "valign", "direction"}
IMAGES = {"image", "pressed", "disabled", "cross", "progress", "ball"}
NUMBERS = {"fontsize", "outline", "opacity", "rotation", "percent", "maxlength", "tag", "z"}
FLAGS = {"visible", "touch", "swallow", "enabled", "slice", "zoom", "clip", "password", "selected"}
EDGES = {"left", "right", "top", "bottom"}
KINDS = {"node", "sprite", "image", "text", "bitmaptext", "button", "panel", "widget", "field", "check", "slider", "bar",
         "scroll", "list", "pages", "particles", "layout"}
SCROLLS = {"scroll", "list", "pages"}
CORNERED = {"node"}                   # anchored at their lower left unless told otherwise; the others at their centre
PROPERTIES = {"x", "y", "scale", "scalex", "scaley", "rotation", "skewx", "skewy", "opacity", "visible", "image"}
EASES = ("Linear SineIn SineOut SineInOut QuadIn QuadOut QuadInOut CubicIn CubicOut CubicInOut ExponentialIn "
         "ExponentialOut BounceOut").split()

WORD = re.compile(r'(?:[^\s"#]|(?<=\S)#|"(?:[^"\\]|\\.)*")+|(#.*)')
LENGTH = re.compile(r"(?:(-?[\d.]+)%)?([+-]?[\d.]+)?$")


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


def keys_of(words, place):
    """What the words after kind and name say, by key."""
    keys = {}
    for word in words:
        key, equals, text = word.partition("=")
        if word.startswith('"') or word.startswith("@"):
            keys["text"] = plain(word)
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
            keys.update(zip(PAIRS[key], parts * 2 if len(parts) == 1 else parts))
        elif key in COLORS:
            if not re.fullmatch(r"#([0-9a-fA-F]{2}){3,4}", text):
                raise ContentError(place, f"{key} is a colour like #20c0ff")
            keys[key] = [int(text[i:i + 2], 16) for i in range(1, len(text), 2)]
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
            self.out.write(f"csd/{name}.csb", json.dumps(self.compile(name), separators=(",", ":"), ensure_ascii=False))

    def compile(self, name, place=None):
        if name in self.made:
            if self.made[name] is None:
                raise ContentError(place, f"{name} contains itself")
            return self.made[name]
        path = os.path.join(self.folder, name + ".layout")
        if not os.path.exists(path):
            raise ContentError(place, f"there is no layout {name}")
        self.made[name] = None
        self.made[name] = Layout(self, name, path).document
        return self.made[name]


class Layout:
    def __init__(self, layouts, name, path):
        self.layouts, self.name, self.path = layouts, name, path
        self.sheets, self.paths = set(), set()
        root, timeline = self.read_lines()
        root = self.finish(root, None, "")[0]
        self.document = {"root": root}
        if timeline:
            self.document["timeline"] = self.timeline(timeline)
        if self.sheets:
            self.document["sheets"] = sorted(self.sheets)

    def read_lines(self):
        """The tree of nodes as it is written, and the lines of the timeline."""
        root, open_nodes, timeline = None, [], []
        for line_number, line in enumerate(read(self.path).splitlines(), 1):
            place = f"{self.path}:{line_number}"
            words = words_of(line, place)
            if not words:
                continue
            if words[0] in ("animation", "track"):
                timeline.append((place, words))
                continue
            node = self.node(words, place)
            depth = len(line) - len(line.lstrip())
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

    def node(self, words, place):
        kind, *styles = words[0].split(".")
        if kind not in KINDS:
            raise ContentError(place, f"no node is a {kind}; there are: {' '.join(sorted(KINDS))}")
        rest = words[1:]
        name = rest.pop(0) if rest and re.fullmatch(r"[\w{}.]+", rest[0]) and rest[0] not in FLAGS else ""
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
        path = f"{path}.{name}" if path else name if parent else ""
        if path in self.paths and name:
            raise ContentError(place, f"there are two nodes {path}")
        self.paths.add(path)
        made = {"kind": kind}
        if name:
            made["name"] = name
        made.update({key: value for key, value in keys.items() if key not in EDGES and key not in PAIRS["step"]})

        if kind == "layout":
            file = keys.get("file", "").removesuffix(".csb")
            nested = self.layouts.compile(file, place)["root"]
            made["file"] = f"csd/{file}.csb"
            own = (nested.get("w", 0), nested.get("h", 0)), (nested.get("ax", 0), nested.get("ay", 0))
        else:
            own = self.own_size(keys, place), (0, 0) if kind in CORNERED else (0.5, 0.5)
        for key in IMAGES & keys.keys():
            self.use_image(keys[key], place)
        if keys.get("text", "").startswith("@"):
            made["text"] = self.language_text(keys["text"][1:], path, place)

        self.measure(made, parent, place)
        self.dock(made, keys, parent, own, place)
        for key, step in zip(("x", "y"), PAIRS["step"]):
            if index and step in keys:
                made[key] = made.get(key, 0) + index * number(keys[step], place)

        children = [child for line in node["children"] for child in self.finish(line, made, path)]
        if children:
            made["children"] = children
        return made

    def own_size(self, keys, place):
        image = keys.get("image")
        return self.layouts.art.size_of.get(image, (0, 0)) if image else (0, 0)

    def use_image(self, image, place):
        sheet = self.layouts.art.sheet_of.get(image)
        if sheet:
            self.sheets.add(sheet)
        elif image and not os.path.exists(os.path.join(self.layouts.out.folder, image)):
            raise ContentError(place, f"there is no picture {image}")

    def language_text(self, key, path, place):
        if key not in self.layouts.texts:
            raise ContentError(place, f"there is no text {key}")
        self.layouts.language.setdefault(f"csd/{self.name}.csb", {})[path] = key
        return self.layouts.texts[key]

    def measure(self, made, parent, place):
        """Positions and sizes in points, where they are written as parts of the parent."""
        area = ()
        if parent:
            area = (parent.get("innerw", parent.get("w")), parent.get("innerh", parent.get("h")))
        for pair in ("at", "size", "inner", "anchor", "scale"):
            for axis, key in enumerate(PAIRS[pair]):
                if key not in made:
                    continue
                match = LENGTH.match(made[key])
                if not match or not made[key]:
                    raise ContentError(place, f"{pair}: {made[key]} is no length")
                percent, points = match.groups()
                value = number(points or "0", place)
                if percent:
                    if not area or area[axis] is None:
                        raise ContentError(place, f"{made[key]} of what? The node around it has no size")
                    value += area[axis] * float(percent) / 100
                made[key] = int(value) if value == int(value) else round(value, 3)

    def dock(self, made, keys, parent, own, place):
        """Distances to the parent's edges: kept for later, and the first place that follows from them."""
        edges = EDGES & keys.keys()
        if not edges:
            return
        if not parent or "w" not in parent or "h" not in parent:
            raise ContentError(place, "edges of what? The node around it has no size")
        made["place"] = {edge: keys[edge] for edge in sorted(edges)}
        (own_width, own_height), (anchor_x, anchor_y) = own
        for axis, low, high, position, size, own_size, anchor, scale in (
                ("w", "left", "right", "x", "w", own_width, made.get("ax", anchor_x), made.get("sx", 1)),
                ("h", "bottom", "top", "y", "h", own_height, made.get("ay", anchor_y), made.get("sy", 1))):
            area = parent[axis]
            if low in edges and high in edges:
                made[size] = area - keys[low] - keys[high]
            length = made.get(size, own_size) * scale
            if low in edges:
                made[position] = keys[low] + length * anchor
            elif high in edges:
                made[position] = area - keys[high] - length * (1 - anchor)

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
                keys.append([number(frame, place), value if name == "image" else number(value, place)])
                if ease:
                    if ease not in EASES:
                        raise ContentError(place, f"there is no curve {ease}; there are: {' '.join(EASES)}")
                    keys[-1].append(EASES.index(ease))
                if len(keys) > 1 and keys[-1][0] <= keys[-2][0]:
                    raise ContentError(place, "frames go upwards")
            length = max(length, keys[-1][0])
            tracks.append({"node": "" if node == "." else node, "property": name, "keys": keys})
        return {"length": length, "animations": animations, "tracks": tracks}
