"""What C++ and scripts know of the messages without their classes:

    city.fwd.h          declares the classes of city.proto, and names their frame ids: MsgId::SCCommonBuilding. For each
                        feature by itself, so that a new message does not compile everything anew.
    msgCpp.fwd.h        all of them, for who walks the lists of handlers or requests
    message_ids.json    the frame ids by name, for the scripts

usage: gen_messages.py DESCRIPTORS OUT"""
import json
import os
import sys

import schema
from generated import remove_gone, write_if_changed


def check_ids(files):
    """Of two messages with one id only one would ever arrive."""
    taken = {}
    for file in files:
        for message in file.message_type:
            taken.setdefault(schema.frame_id(message), []).append(f"{message.name} ({file.name})")
    taken.pop(None, None)       # records
    for number, names in taken.items():
        if len(names) > 1:
            free = [str(other) for other in range(number, number + 1000) if other not in taken]
            raise SystemExit(f"{' and '.join(names)} have the same msgid {number}; free are {', '.join(free[:5])} ...")


def main(descriptors, out):
    ids, features = {}, []
    files = schema.read(descriptors)
    check_ids(files)
    for file in files:
        own = {message.name: schema.frame_id(message) for message in file.message_type if schema.frame_id(message) is not None}
        ids.update(own)
        features.append(schema.feature(file))
        write_if_changed(os.path.join(out, features[-1] + ".fwd.h"),
                         "#pragma once\n\nnamespace varn::msg {\n"
                         + "".join(f"class {message.name};\n" for message in file.message_type)
                         + "} // namespace varn::msg\n\nnamespace varn::MsgId {\n"
                         + "".join(f"inline constexpr int {name} = {number};\n" for name, number in own.items())
                         + "} // namespace varn::MsgId\n")
    write_if_changed(os.path.join(out, "msgCpp.fwd.h"), "#pragma once\n\n" + "".join(f"#include <{name}.fwd.h>\n" for name in features))
    for gone in remove_gone(out, ".fwd.h", [*features, "msgCpp"]):
        for ending in (".pb.h", ".pb.cc"):
            os.remove(os.path.join(out, gone + ending))
    write_if_changed(os.path.join(out, "message_ids.json"), json.dumps(ids, indent=0))


main(*sys.argv[1:])
