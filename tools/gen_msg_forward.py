"""Writes one header that declares every message class, so that headers need no generated ones.

usage: gen_msg_forward.py OUT PROTO..."""
import re
import sys

names = []
for path in sys.argv[2:]:
    names += re.findall(r"^message (\w+)", open(path).read(), re.M)
with open(sys.argv[1], "w") as out:
    out.write("#pragma once\n\nnamespace varn::msg {\n\n")
    out.writelines(f"class {name};\n" for name in sorted(names))
    out.write("\n} // namespace varn::msg\n")
