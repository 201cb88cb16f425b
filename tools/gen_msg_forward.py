"""Writes one header that declares every message class, so that headers need no generated ones, and names the
frame ids: MsgId::SCPing.

usage: gen_msg_forward.py OUT PROTO..."""
import re
import sys

names = []
ids = []
for path in sys.argv[2:]:
    text = open(path).read()
    names += re.findall(r"^message (\w+)", text, re.M)
    ids += re.findall(r"^message (\w+) \{ option \(msgid\) = (\d+);", text, re.M)
with open(sys.argv[1], "w") as out:
    out.write("#pragma once\n\nnamespace varn::msg {\n\n")
    out.writelines(f"class {name};\n" for name in sorted(names))
    out.write("\n} // namespace varn::msg\n\nnamespace varn::MsgId {\n\nenum : int {\n")
    out.writelines(f"    {name} = {number},\n" for name, number in sorted(ids, key=lambda entry: int(entry[1])))
    out.write("};\n\n} // namespace varn::MsgId\n")
