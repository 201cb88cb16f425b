"""The script archives: what the game's scripts are and know.

common.data holds the texts (texts/*.lua) and tables (tables/*.lua), main.data everything below scripts/. The module
"config.list" names all text and table modules, so that nobody has to list them.
"""
import io
import os
import re
import zipfile

from .files import ContentError, read, sources

TEXT = re.compile(r'\s*(?:([A-Za-z_]\w*)|\["([^"]+)"\])\s*=\s*"((?:[^"\\]|\\.)*)",\s*(?:--.*)?$')


def read_texts(folder):
    """All language texts by key. A text file is a Lua table with one text a line."""
    texts, places = {}, {}
    for path, _ in sources(folder, ".lua"):
        for line_number, line in enumerate(read(path).splitlines(), 1):
            if not line.strip() or line.lstrip().startswith("--") or line.strip() in ("return {", "}"):
                continue
            place = f"{path}:{line_number}"
            match = TEXT.match(line)
            if not match:
                raise ContentError(place, 'a text is a line like: key = "text",')
            key = match.group(1) or match.group(2)
            if key in texts:
                raise ContentError(place, f"{key} already stands at {places[key]}")
            texts[key], places[key] = match.group(3).replace('\\"', '"').replace("\\n", "\n").replace("\\\\", "\\"), place
    return texts


def lua(value, indent=""):
    """A Python value as Lua source."""
    if isinstance(value, dict):
        inner = indent + "    "
        return "{\n" + "".join(f"{inner}[{lua(key)}] = {lua(item, inner)},\n" for key, item in value.items()) + indent + "}"
    if isinstance(value, (list, tuple)):
        return "{" + ", ".join(lua(item, indent) for item in value) + "}"
    if isinstance(value, bool):
        return str(value).lower()
    if isinstance(value, str):
        return '"' + value.replace("\\", "\\\\").replace('"', '\\"').replace("\n", "\\n") + '"'
    return str(value)


def archive(modules):
    data = io.BytesIO()
    with zipfile.ZipFile(data, "w", zipfile.ZIP_DEFLATED) as packed:
        for name in sorted(modules):
            packed.writestr(zipfile.ZipInfo(name + ".lua"), modules[name])      # without a date: the same bytes each time
    return data.getvalue()


def build(source, out, layouts, art):
    modules, names = {}, {}
    for kind in ("texts", "tables"):
        names[kind] = []
        for path, name in sources(os.path.join(source, kind), ".lua"):
            modules[f"{kind}/{name}"] = read(path)
            names[kind].append(name.replace("/", "."))
    modules["config/list"] = "return " + lua({
        **names,
        "layoutTexts": layouts.language,
        "sheets": [f"{sheet}.png" for sheet in art.sheets],
    }) + "\n"
    out.write("common.data", archive(modules))
    out.write("main.data", archive({name: read(path) for path, name in sources(os.path.join(source, "scripts"), ".lua")}))
