"""Turns the text sources of the game's content into the files that the engine loads.

usage: build_content.py SOURCE OUT

layouts/*.layout  ->  csd/*.csb          one line a node, indented below its parent
scripts/*.lua     ->  common.data, main.data
files/            ->  copied as they are
"""
import json
import os
import shlex
import shutil
import sys
import zipfile

PAIRS = {"at": ("x", "y"), "size": ("w", "h"), "anchor": ("ax", "ay"), "scale": ("sx", "sy"), "inner": ("innerw", "innerh")}
COLORS = {"textcolor", "color", "outlinecolor", "shadow"}


def value_of(text):
    if text in ("true", "false"):
        return text == "true"
    try:
        number = float(text)
        return int(number) if number.is_integer() else number
    except ValueError:
        return text


def color_of(text):
    digits = text.lstrip("#")
    return [int(digits[i:i + 2], 16) for i in range(0, len(digits), 2)]


def node_of(line, where):
    words = shlex.split(line, comments=True)
    node = {"kind": words[0]}
    rest = words[1:]
    if rest and "=" not in rest[0]:
        node["name"] = rest.pop(0)
    for word in rest:
        key, equals, text = word.partition("=")
        if not equals:
            if " " in word or node["kind"] in ("text", "button"):
                node["text"] = word
            else:
                node[word] = True
        elif key in PAIRS:
            parts = text.split(",")
            for name, part in zip(PAIRS[key], parts * 2 if len(parts) == 1 else parts):
                node[name] = value_of(part)
        elif key in COLORS:
            node[key] = color_of(text)
        elif key in ("text", "font", "name"):
            node[key] = text
        else:
            node[key] = value_of(text)
    return node


def layout(path):
    root, open_nodes = None, []
    for number, line in enumerate(open(path, encoding="utf-8"), 1):
        if not line.strip() or line.lstrip().startswith("#"):
            continue
        depth = len(line) - len(line.lstrip())
        node = node_of(line.strip(), f"{path}:{number}")
        while open_nodes and open_nodes[-1][0] >= depth:
            open_nodes.pop()
        if open_nodes:
            open_nodes[-1][1].setdefault("children", []).append(node)
        elif root is None:
            root = node
        else:
            sys.exit(f"{path}:{number}: a second root")
        open_nodes.append((depth, node))
    return {"root": root}


def main(source, out):
    packaged = os.path.join(out, "packaged")
    shutil.rmtree(out, ignore_errors=True)
    shutil.copytree(os.path.join(source, "files"), packaged)
    for folder, _, names in os.walk(os.path.join(source, "layouts")):
        for name in names:
            path = os.path.join(folder, name)
            target = os.path.join(packaged, "csd", os.path.relpath(path, os.path.join(source, "layouts")))[:-len(".layout")] + ".csb"
            os.makedirs(os.path.dirname(target), exist_ok=True)
            json.dump(layout(path), open(target, "w"), separators=(",", ":"))
    scripts = os.path.join(source, "scripts")
    with zipfile.ZipFile(os.path.join(packaged, "main.data"), "w", zipfile.ZIP_DEFLATED) as archive:
        for folder, _, names in os.walk(scripts):
            for name in sorted(names):
                path = os.path.join(folder, name)
                archive.write(path, os.path.relpath(path, scripts))
    os.makedirs(os.path.join(out, "res"), exist_ok=True)
    shutil.copy(os.path.join(source, "settings.xml"), os.path.join(out, "res", "settings.xml"))


main(sys.argv[1], sys.argv[2])
