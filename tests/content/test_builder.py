#!/usr/bin/python3
"""The content compiler: what layout texts mean, and what it says about broken ones."""
import os
import plistlib
import sys
import tempfile
import textwrap
import unittest

sys.dont_write_bytecode = True
sys.path.insert(0, os.path.join(os.path.dirname(__file__), "../../content"))
from builder import art, layouts, scripts
from builder.files import ContentError, Output


class Art:
    sheet_of = {"star.png": "atlas/ui.plist"}
    size_of = {"star.png": (20, 10)}


class BuilderTest(unittest.TestCase):
    def setUp(self):
        self.folder = tempfile.TemporaryDirectory()
        self.addCleanup(self.folder.cleanup)
        self.write("layouts/styles", "text fontsize=22\nbig fontsize=30\ngold:big textcolor=#ff0000")

    def write(self, name, text):
        path = os.path.join(self.folder.name, name)
        os.makedirs(os.path.dirname(path), exist_ok=True)
        with open(path, "w", encoding="utf-8") as file:
            file.write(text)

    def compile(self, text):
        self.write("layouts/a.layout", text)
        compiler = layouts.Layouts(self.folder.name, Output(os.path.join(self.folder.name, "out")), Art, {"ok": "OK"})
        compiler.build()
        return compiler

    def nodes(self, text):
        return self.compile("node root size=200,100\n" + textwrap.indent(text, "  ")).made["a"]["root"]["children"]

    def test_places(self):
        for text, expected in (
            ("node n at=50%,100%-10", {"x": 100, "y": 90}),
            ("image n image=star.png right=5 top=5", {"x": 185, "y": 90}),
            ("image n left=10 right=10 bottom=0 size=,30", {"x": 100, "y": 15, "w": 180, "h": 30}),
            ("text.gold n", {"fontsize": 30, "textcolor": [255, 0, 0]}),
            ('text n "a # b" # why', {"text": "a # b"}),
            ('text n "@ok"', {"text": "@ok"}),
            ("button n @ok visible=false", {"text": "OK", "visible": False}),
        ):
            with self.subTest(text):
                node = self.nodes(text)[0]
                self.assertEqual(expected, {key: node.get(key) for key in expected})

    def test_rows_and_other_files(self):
        row = self.nodes("node slot_{1..3} at=10,0 step=20,5\n  text txt @ok")
        self.assertEqual([("slot_1", 10, 0), ("slot_2", 30, 5), ("slot_3", 50, 10)], [(n["name"], n["x"], n["y"]) for n in row])

        self.write("layouts/frame.layout", "node root size=10,10\n  node end right=0")
        self.write("layouts/two.part", "text a\ntext b")
        compiler = self.compile("node root size=200,100\n  layout f file=frame.csb size=80,40\n  node g\n    include two.part")
        self.assertEqual("csd/frame-80x40.csb", compiler.made["a"]["root"]["children"][0]["file"])
        self.assertEqual(80, compiler.made["frame-80x40"]["root"]["children"][0]["x"])
        self.assertEqual(["a", "b"], [n["name"] for n in compiler.made["a"]["root"]["children"][1]["children"]])

    def test_language_and_timeline(self):
        compiler = self.compile("node root size=9,9\n  image star image=star.png\n    text txt @ok\nanimation in 0 30\ntrack star x 0=1:SineIn 40=2")
        self.assertEqual({"csd/a.csb": {"star.txt": "ok"}}, compiler.language)
        self.assertEqual(["atlas/ui.plist"], compiler.made["a"]["sheets"])
        self.assertEqual({"length": 40, "animations": {"in": [0, 30]}, "tracks": [{"node": "star", "property": "x", "keys": [[0, 1, 1], [40, 2]]}]},
                         compiler.made["a"]["timeline"])

    def test_errors_name_their_line(self):
        for line, message in (
            ("buton b", "no node is a buton"),
            ("text t hello", "what is hello?"),
            ('text t "open', "a quote is open"),
            ("text.blue t", "there is no style blue"),
            ("text t colour=#fff000", "no node has a key colour"),
            ("text t color=red", "red is no colour"),
            ("text t @nothing", "there is no text nothing"),
            ("image i image=moon.png", "there is no picture moon.png"),
            ("node n at=x,1", "x is no length"),
            ("layout l file=b.csb", "there is no layout b"),
            ("layout l file=a.csb", "a contains itself"),
            ("node n\nnode n", "there are two nodes n"),
            ("track m x 0=1", "there is no node m"),
        ):
            with self.subTest(line), self.assertRaises(ContentError) as caught:
                self.nodes(line)
            self.assertRegex(str(caught.exception), r"a\.layout:[23]: error: ")
            self.assertIn(message, str(caught.exception))

    def test_sheets_are_trimmed_and_skeletons_keep_their_frames_to_themselves(self):
        sheet = ('<svg xmlns="http://www.w3.org/2000/svg"><svg id="head" width="40" height="20">'
                 '<rect x="0" y="0" width="10" height="4"/></svg></svg>')
        for name, text in (("art/style.css", ""), ("art/symbols.xml", ""), ("art/ui.svg", sheet), ("pictures/wave/wave.atlas.svg", sheet)):
            self.write(name, text)
        out = Output(os.path.join(self.folder.name, "out"))
        made = art.Art(self.folder.name, out)
        made.build()
        self.assertEqual(made.sheet_of, {"head.png": "atlas/ui.plist"})
        self.assertEqual(out.made, {"atlas/ui.png", "atlas/ui.plist", "wave/wave.png", "wave/wave.atlas"})
        with open(out.path("wave/wave.atlas"), "rb") as file:
            frame = plistlib.load(file)["frames"]["head.png"]
        self.assertEqual((frame["frame"][-7:], frame["offset"], frame["sourceSize"]), ("{10,4}}", "{-15,8}", "{40,20}"))

        self.write("art/other.svg", sheet)
        with self.assertRaisesRegex(ContentError, "head.png is already in atlas/other.plist"):
            art.Art(self.folder.name, out).build()

    def test_texts(self):
        self.write("texts/a.lua", 'return {\n    a = "1 \\"x\\"\\n",\n}\n')
        self.assertEqual({"a": '1 "x"\n'}, scripts.read_texts(os.path.join(self.folder.name, "texts")))
        self.write("texts/b.lua", 'return {\n    a = "2",\n}\n')
        with self.assertRaisesRegex(ContentError, r"b\.lua:2: error: a already stands at .*a\.lua:2"):
            scripts.read_texts(os.path.join(self.folder.name, "texts"))


unittest.main()
