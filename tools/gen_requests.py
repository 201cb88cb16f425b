"""Writes the request builders: one class for each "NameCSHelper:" of the lists, one typed static function for
each message behind it. The arguments are the message's fields in the order in which the schema declares them.

A name in a list may carry a mark:
    CSName-     the last field has no argument and is not sent
    CSName=1    the last field has no argument and is sent with this value
    CSName*     only declared here: its body is written by hand

"all.def" brings the headers of all classes and, where REQUEST(class, message) is defined, names every builder.

usage: gen_requests.py OUT_FOLDER INCLUDE_PREFIX DESCRIPTORS LIST..."""
import os
import re
import sys

from google.protobuf.descriptor_pb2 import FieldDescriptorProto as Field

import schema
from generated import remove_gone, write_if_changed

TYPES = {Field.TYPE_INT32: "int32_t", Field.TYPE_INT64: "int64_t", Field.TYPE_BOOL: "bool", Field.TYPE_FLOAT: "float", Field.TYPE_STRING: "std::string"}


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


def record(field):
    """The message that the field holds, None for a plain value."""
    return field.type_name.removeprefix(".varn.msg.") if field.type == Field.TYPE_MESSAGE else None


def argument(field, may_change):
    cpp = f"msg::{record(field)}" if record(field) else TYPES[field.type]
    if field.label == Field.LABEL_REPEATED:
        return f"{'' if may_change else 'const '}std::vector<{cpp}>& {field.name}"
    if record(field):
        return f"{cpp}* {field.name}"
    return f"const {cpp}& {field.name}" if field.type == Field.TYPE_STRING else f"{cpp} {field.name}"


def assignment(field):
    accessor = field.name.lower()
    if field.label == Field.LABEL_REPEATED:
        return f"request.mutable_{accessor}()->Assign({field.name}.begin(), {field.name}.end());"
    if record(field):
        return f"request.set_allocated_{accessor}({field.name});"
    return f"request.set_{accessor}({field.name});"


class Requests:
    """One class of builders: what its header and its source say."""

    def __init__(self, name):
        self.name, self.declarations, self.bodies = name, "", ""
        self.seen = set()    # features whose records the header names

    def add(self, name, mark, fields, feature_of):
        given = fields[:-1] if mark.startswith(("-", "=")) else fields
        arguments = ", ".join(argument(f, mark == "*") for f in given)
        self.declarations += f"    static void {name}({arguments});\n"
        self.seen.update(feature_of[record(f)] for f in given if record(f))
        if mark == "*":
            return
        lines = [assignment(f) for f in given]
        if mark.startswith("="):
            lines.append(f"request.set_{fields[-1].name.lower()}({mark[1:]});")
        self.bodies += (f"\nvoid {self.name}::{name}({arguments})\n{{\n    msg::{name} request;\n"
                        + "".join(f"    {line}\n" for line in lines) + "    sendRequest(request);\n}\n")

    def header(self):
        return ("// Requests to the game server. A record that comes as a pointer belongs to the request from then on.\n#pragma once\n\n"
                + "".join(f"#include <{name}.fwd.h>\n" for name in sorted(self.seen))
                + "#include <cstdint>\n#include <string>\n#include <vector>\n\n"
                f"namespace varn {{\n\nclass {self.name} {{\npublic:\n{self.declarations}}};\n\n}} // namespace varn\n")


def main(out, prefix, descriptors, *lists):
    files = schema.read(descriptors)
    feature_of = {message.name: schema.feature(file) for file in files for message in file.message_type}
    fields_of = {message.name: message.field for file in files for message in file.message_type}
    everything, headers, names = "", "", []
    for path in lists:
        classes, messages = [], set()
        for class_name, requests in read_list(path):
            classes.append(Requests(class_name))
            for name, mark in requests:
                if name not in fields_of:
                    sys.exit(f"{path}: error: no .proto file has a message {name}")
                classes[-1].add(name, mark, fields_of[name], feature_of)
                messages.add(feature_of[name])
                everything += f"REQUEST({class_name}, {name})\n"
            write_if_changed(f"{out}/{class_name}.h", classes[-1].header())
        includes = "".join(f'#include "{prefix}/{c.name}.h"\n' for c in classes)
        headers += includes
        names += [c.name for c in classes]
        write_if_changed(f"{out}/{os.path.basename(path).replace('.list', '_requests.cpp')}",
                         includes + '#include "game/net/Request.h"\n\n' + "".join(f"#include <{name}.pb.h>\n" for name in sorted(messages))
                         + "\nnamespace varn {\n" + "".join(c.bodies for c in classes) + "\n} // namespace varn\n")
    remove_gone(out, ".h", names)
    write_if_changed(f"{out}/all.def", f"#ifdef REQUEST\n{everything}#else\n{headers}#endif\n")


main(*sys.argv[1:])
