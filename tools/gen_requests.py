"""Writes the request builders: one class for each "NameCSHelper:" of the lists, one typed static function for
each message behind it. The arguments are the message's fields in the order in which the schema declares them.

A name in a list may carry a mark:
    CSName-     the last field has no argument and is not sent
    CSName=1    the last field has no argument and is sent with this value
    CSName*     only declared here: its body is written by hand

"all.def" brings the headers of all classes and, where REQUEST(class, message) is defined, names every builder.

usage: gen_requests.py OUT_FOLDER INCLUDE_PREFIX PROTO... LIST..."""
import os
import re
import sys

TYPES = {"int32": "int32_t", "int64": "int64_t", "bool": "bool", "float": "float", "string": "std::string"}


def read_schema(paths):
    messages = {}
    for path in paths:
        header = os.path.basename(path).replace(".proto", ".pb.h")
        for name, body in re.findall(r"^message (\w+) \{(.*)\}$", open(path).read(), re.M):
            messages[name] = header, re.findall(r"(required|optional|repeated) (\w+) (\w+) = \d+;", body)
    return messages


def read_list(path):
    """[(class, [(message, mark)])]"""
    classes = []
    for word in open(path).read().split():
        if word.endswith(":"):
            classes.append((word[:-1], []))
        else:
            name, mark = re.fullmatch(r"(\w+)(-|\*|=\w+)?", word).groups()
            classes[-1][1].append((name, mark or ""))
    return classes


def argument(field, may_change):
    label, kind, name = field
    is_record = kind not in TYPES
    cpp = f"msg::{kind}" if is_record else TYPES[kind]
    if label == "repeated":
        return f"{'' if may_change else 'const '}std::vector<{cpp}>& {name}"
    if is_record:
        return f"msg::{kind}* {name}"
    return f"const {cpp}& {name}" if kind == "string" else f"{cpp} {name}"


def assignment(field):
    label, kind, name = field
    accessor = name.lower()
    if label == "repeated":
        return f"request.mutable_{accessor}()->Assign({name}.begin(), {name}.end());"
    if kind not in TYPES:
        return f"request.set_allocated_{accessor}({name});"
    return f"request.set_{accessor}({name});"


def write_if_changed(path, text):
    if not os.path.exists(path) or open(path).read() != text:
        with open(path, "w") as out:
            out.write(text)


def main():
    out, prefix = sys.argv[1:3]
    schema = read_schema([p for p in sys.argv[3:] if p.endswith(".proto")])
    everything = []
    for path in (p for p in sys.argv[3:] if p.endswith(".list")):
        headers, includes, bodies = set(), [], []
        for class_name, requests in read_list(path):
            declarations = []
            for name, mark in requests:
                everything.append(f"REQUEST({class_name}, {name})\n")
                header, fields = schema[name]
                given = fields[:-1] if mark.startswith(("-", "=")) else fields
                arguments = ", ".join(argument(f, mark == "*") for f in given)
                declarations.append(f"    static void {name}({arguments});\n")
                if mark == "*":
                    continue
                headers.add(header)
                lines = [assignment(f) for f in given]
                if mark.startswith("="):
                    lines.append(f"request.set_{fields[-1][2].lower()}({mark[1:]});")
                bodies.append(f"void {class_name}::{name}({arguments})\n{{\n    msg::{name} request;\n"
                              + "".join(f"    {line}\n" for line in lines) + "    sendRequest(request);\n}\n")
            includes.append(f'#include "{prefix}/{class_name}.h"\n')
            write_if_changed(f"{out}/{class_name}.h",
                             "// Requests to the game server. A record that comes as a pointer belongs to the request from then on.\n"
                             "#pragma once\n\n#include <msg_forward.h>\n\n#include <cstdint>\n#include <string>\n#include <vector>\n\n"
                             f"namespace varn {{\n\nclass {class_name} {{\npublic:\n{''.join(declarations)}}};\n\n}} // namespace varn\n")
        source = os.path.basename(path).replace(".list", "_requests.cpp")
        write_if_changed(f"{out}/{source}",
                         "".join(includes) + '#include "game/net/Request.h"\n\n' + "".join(f"#include <{h}>\n" for h in sorted(headers))
                         + "\nnamespace varn {\n\n" + "\n".join(bodies) + "\n} // namespace varn\n")
    classes = dict.fromkeys(re.findall(r"\((\w+),", "".join(everything)))
    write_if_changed(f"{out}/all.def", "#ifdef REQUEST\n" + "".join(everything) + "#else\n"
                     + "".join(f'#include "{prefix}/{name}.h"\n' for name in classes) + "#endif\n")


main()
