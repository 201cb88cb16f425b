#!/usr/bin/python3
"""That tools/check-layers refuses what it is there to refuse."""
import pathlib
import subprocess
import tempfile
import unittest

TOOL = pathlib.Path(__file__).parent / "../../tools/check-layers"

# file, its include, whether that is allowed
CASES = (
    ("Classes/game/ui/A.cpp", '"game/model/B.h"', True),
    ("Classes/game/model/A.cpp", '"game/ui/B.h"', False),
    ("Classes/game/model/A.cpp", "<game/ui/B.h>", False),
    ("Classes/game/model/A.cpp", '"../ui/B.h"', False),
    ("Classes/game/model/A.cpp", '"game/net/handlers/B.h"', False),
    ("Classes/game/animation/A.cpp", '"game/battle/B.h"', False),
    ("Classes/game/guide/A.cpp", '"game/city/B.h"', True),
    ("Classes/game/city/A.cpp", '"game/guide/B.h"', False),
    ("Classes/game/core/app/A.cpp", '"game/ui/B.h"', True),
    ("Classes/game/core/app/A.h", '"game/ui/B.h"', False),
    ("Classes/game/core/A.cpp", '"game/config/DataManager.h"', True),
    ("engine/A.cpp", '"game/core/app/Game.h"', False),
    ("Classes/game/net/A.cpp", '"server/Server.h"', False),
    ("Classes/game/attic/A.cpp", "<string>", False),
    ("Classes/game/ui/A.h", "<string>\nEVENT(Another, 1)", False),
)


class CheckLayersTest(unittest.TestCase):
    def test_includes(self):
        for name, include, allowed in CASES:
            with self.subTest(f"{name} {include}"), tempfile.TemporaryDirectory() as root:
                for path, text in (("Classes/game/ui/B.h", ""), ("Classes/game/core/app/EventIds.cpp", ""), (name, f"#include {include}\n")):
                    file = pathlib.Path(root, path)
                    file.parent.mkdir(parents=True, exist_ok=True)
                    file.write_text(text)
                result = subprocess.run([TOOL, root], capture_output=True, text=True)
                self.assertEqual((result.returncode, result.stdout.startswith(name)), (0, False) if allowed else (1, True), result.stderr)


unittest.main()
