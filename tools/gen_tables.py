"""Makes the configuration tables' C++ and the content's default rows from Classes/game/config/tables/*.def.

usage: gen_tables.py OUT DEF...

A .def file is a list of tables. A table's name and its place in the load order open its entry; below stand
its fields, each under the key that the scripts' rows use, after their kind:

    # Where the boxes of the world map stand.
    ConfBoxPosition 64
        int  sn radarLevel cloud positionX positionY
        FInt triggerId1..6                            triggerId1, triggerId2 ... triggerId6
        int  (itemID Num)1..8                         itemID1, Num1, itemID2, Num2 ... Num8
    ConfSparPrice 25 = ConfGoldPrice                  the same fields as the other table

Kinds: int, float, bool, string, FInt, FFloat, and the lists ints and strings, which rows hold as one text
with commas. The first field, sn, is the key. A field's place in its table is the order of reading.

Made in OUT:
    game/config/ConfX.h    one header a table: change one table, and only its users are compiled anew
    Tables.cpp             the fields of every table, and the list that DataManager walks
    table_defaults.json          for the content build: {"ConfX": {"sn": 0, "name": "", "buildingNum": [], ...}, ...}
                           Content keeps only what differs from these defaults and its build fills in the rest:
                           a row in which a field is missing costs a line in the log whenever it is read.
                           A list is written into the row as a text: [1, 2] as "1,2". 0.0 marks a float.
"""
import json
import os
import re
import sys

from generated import remove_gone, write_if_changed

# Kind: C++ type, initial value, value in the content.
KINDS = {
    "int": ("int32_t", " = 0", 0),
    "float": ("float", " = 0", 0.0),
    "bool": ("bool", " = false", False),
    "string": ("std::string", "", ""),
    "ints": ("std::vector<int32_t>", "", []),
    "strings": ("std::vector<std::string>", "", []),
    "FInt": ("FInt", "", 0),
    "FFloat": ("FFloat", "", 0.0),
}


class Table:
    def __init__(self, name, order, comment, source):
        self.name, self.order, self.comment, self.source = name, order, comment, source
        self.fields = []  # (kind, key)
        self.kind = None

    def read(self, text):
        for word, group, first, last in re.findall(r"(\w+(?:\.\.\d+)?)|\(([^)]*)\)(\d+)\.\.(\d+)", text):
            if group:
                for number in range(int(first), int(last) + 1):
                    kind = self.kind
                    for part in group.split():
                        if part in KINDS:
                            kind = part
                        else:
                            self.fields.append((kind, f"{part}{number}"))
            elif word in KINDS:
                self.kind = word
            elif ".." in word:
                stem, first, last = re.fullmatch(r"(\w*?)(\d+)\.\.(\d+)", word).groups()
                self.fields += [(self.kind, f"{stem}{n}") for n in range(int(first), int(last) + 1)]
            else:
                self.fields.append((self.kind, word))

    def check(self):
        keys = [key for _, key in self.fields]
        if not keys or keys[0] != "sn" or self.fields[0][0] not in ("int", "FInt", "string"):
            raise SystemExit(f"{self.source}: {self.name} has no key sn")
        twice = {key for key in keys if keys.count(key) > 1}
        if twice or any(kind is None for kind, _ in self.fields):
            raise SystemExit(f"{self.source}: {self.name}: {', '.join(twice) or 'a field without a kind'}")


def load(paths):
    """All tables in their load order."""
    tables, same = {}, {}
    for path in sorted(paths):
        table, comment = None, []
        for number, line in enumerate(open(path, encoding="utf-8"), 1):
            text = line.strip()
            if not text or text[0] == "#":
                comment = comment + [text[1:].strip()] if text else []
                continue
            head = re.fullmatch(r"(Conf\w+) (\d+)(?: = (Conf\w+))?", text)
            if head:
                name, order, other = head.groups()
                if name in tables:
                    raise SystemExit(f"{path}:{number}: {name} stands twice")
                table = tables[name] = Table(name, int(order), comment, os.path.basename(path))
                if other:
                    same[name] = other
            elif table is None:
                raise SystemExit(f"{path}:{number}: a field outside a table")
            else:
                table.read(text)
    for name, other in same.items():
        tables[name].fields = tables[other].fields
    for table in tables.values():
        table.check()
    ordered = sorted(tables.values(), key=lambda t: t.order)
    if [t.order for t in ordered] != list(range(1, len(ordered) + 1)):
        raise SystemExit("the places in the load order are not 1, 2, 3 ...: " + ", ".join(
            f"{t.name} {t.order}" for i, t in enumerate(ordered, 1) if t.order != i)[:200])
    return ordered


def header(table):
    key = "std::string" if table.fields[0][0] == "string" else "int32_t"
    lines = [f"// {line}" for line in table.comment] + ["#pragma once", "", '#include "game/config/ConfTable.h"', "",
             "namespace varn {", "", f"class {table.name} : public ConfTable<{table.name}, {key}> {{", "public:",
             "    static const TableInfo kTable;", ""]
    last, keys = None, []

    def flush():
        if not keys:
            return
        kind, start, _ = KINDS[last]
        text = f"    {kind}"
        for i, name in enumerate(keys):
            item = f" {name}{start}" + (";" if i == len(keys) - 1 else ",")
            if len(text) + len(item) > 118:
                lines.append(text)
                text = "       "
            text += item
        lines.append(text)

    for field, name in table.fields:
        if field != last:
            flush()
            last, keys = field, []
        keys.append(name)
    flush()
    return "\n".join(lines + ["};", "", "} // namespace varn", ""])


def source(tables):
    lines = [f'#include "game/config/{t.name}.h"' for t in sorted(tables, key=lambda t: t.name)]
    lines += ["", "#include <cstddef>", "", "namespace varn {", "", "using Kind = TableField::Kind;", ""]
    for t in tables:
        lines.append(f"static const TableField k{t.name}[] = {{")
        for kind, key in t.fields:
            lines.append(f'    {{"{key}", Kind::{kind[0].upper() + kind[1:]}, offsetof({t.name}, {key})}},')
        lines += ["};", f'const TableInfo {t.name}::kTable{{"TemplateData.{t.name}", k{t.name}}};', ""]
    lines += ["const std::vector<TableEntry>& allTables()", "{", "    static const std::vector<TableEntry> all = {"]
    lines += [f"        TableEntry::of<{t.name}>()," for t in tables]
    lines += ["    };", "    return all;", "}", "", "} // namespace varn", ""]
    return "\n".join(lines)


def main(out, paths):
    tables = load(paths)
    headers = os.path.join(out, "game/config")
    for table in tables:
        write_if_changed(os.path.join(headers, table.name + ".h"), header(table))
    remove_gone(headers, ".h", [table.name for table in tables])
    write_if_changed(os.path.join(out, "Tables.cpp"), source(tables))
    write_if_changed(os.path.join(out, "table_defaults.json"),
                     json.dumps({t.name: {key: KINDS[kind][2] for kind, key in t.fields} for t in tables}, indent=1) + "\n")


if __name__ == "__main__":
    main(sys.argv[1], sys.argv[2:])
