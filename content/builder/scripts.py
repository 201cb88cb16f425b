"""The script archives: what the game's scripts are and know.

common.data holds the texts (texts/*.lua) and tables (tables/*.lua), main.data everything below scripts/. The module
"config.list" names all modules of texts and tables, "feature_list" those of scripts/features, so that nobody has to list
them; "config.defaults" has the fields of every table.
"""
import io
import json
import os
import re
import subprocess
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


def modules_in(folder):
    return {name: read(path) for path, name in sources(folder, ".lua")}


def run_lua(source, *arguments):
    """Without the trace compiler, as everywhere: it miscompiles now and then."""
    return subprocess.run(["luajit", "-joff", "-", *arguments], input=source, capture_output=True, text=True)


def check_syntax(folder):
    check = "for _, path in ipairs(arg) do local _, fault = loadfile(path) if fault then print(fault) end end"
    paths = [path for path, _ in sources(folder, ".lua")]
    faults = run_lua(check, *paths).stdout
    if faults:
        raise ContentError(*faults.splitlines()[0].replace(": ", "\n", 1).split("\n"))


def fields_of_tables(path):
    """The value of each field that a row leaves out. Rows hold lists as texts: "1,2"."""
    tables = json.loads(read(path))
    return {table: {field: ",".join(map(str, value)) if isinstance(value, list) else value for field, value in fields.items()}
            for table, fields in tables.items()}


def build(source, out, layouts, art, table_defaults, message_ids):
    check_syntax(source)
    texts, tables = (modules_in(os.path.join(source, kind)) for kind in ("texts", "tables"))
    scripts = modules_in(os.path.join(source, "scripts"))
    defaults = fields_of_tables(table_defaults)
    for table in tables.keys() - defaults.keys():
        raise ContentError(os.path.join(source, "tables", table + ".lua"), "the game has no such table")
    tables["ConfPlistInfo"] = "return " + lua([{"sn": sn, "path": f"{sheet}.png", "type": 1, "isLoad": sheet in art.sheets, "isCache": True}
                                               for sn, sheet in enumerate(art.sheets + art.late_sheets, 1)]) + "\n"
    config = {
        "list": {
            "texts": sorted(texts),
            "tables": dict.fromkeys(sorted(tables), True),
            "layoutTexts": layouts.language,
        },
        "defaults": defaults,
    }
    out.write("common.data", archive({
        **{f"texts/{name}": text for name, text in texts.items()},
        **{f"tables/{name}": text for name, text in tables.items()},
        **{f"config/{name}": f"return {lua(value)}\n" for name, value in config.items()},
    }))
    features = [name.removeprefix("features/") for name in sorted(scripts) if name.startswith("features/")]
    scripts["feature_list"] = f"return {lua(features)}\n"
    scripts["message_ids"] = f"return {lua(json.loads(read(message_ids)))}\n"
    out.write("main.data", archive(scripts))
