"""The records of the four animation banks as bytes; Classes/game/animation/AnimationData.h says what they mean."""
import io
import struct
import zipfile

FILES = {"fa": "ani/data/common_1_0.png", "asa": "ani/data/common_1_1.png", "aca": "ani/data/common_1_2.png", "aa": "ani/data/common_1_3.png"}
FA, ASA, ACA = 1, 2, 3
BODY, WEAPON_1, WEAPON_2 = 1, 2, 4
POINTS = {"fire1": 1, "fire2": 2, "front": 101, "back": 102, "bind": 1000, "child": 2000}
ACTIONS = {"idle": 0, "set_off": 1, "run": 2, "attack": 3, "attack_air": 4, "death": 5, "cheer": 6, "make": 201, "research": 301, "training": 401,
           "complete": 402, "production": 601, "storage": 602, "open": 701, "close": 702}
# By the number of directions: the mode, and the angles in units of 2.5 degrees, clockwise from up.
MODES = {1: 0, 16: 1, 32: 2, 72: 3, 8: 4}
DIRECTIONS = {count: list(range(0, 144, 144 // count)) for count in (1, 8, 16, 72)}
DIRECTIONS[32] = [0, 6, 12, 18, 22, 26, 30, 33, 36, 39, 42, 46, 50, 54, 60, 66, 72, 78, 84, 90, 94, 98, 102, 105, 108, 111, 114, 118, 122, 126, 132, 138]


def encode(value):
    """The type says how: a tuple is a row of fields, a list has its count before it."""
    if isinstance(value, tuple):
        return b"".join(map(encode, value))
    if isinstance(value, list):
        return encode((len(value), *value))
    if isinstance(value, str):
        return struct.pack("<h", len(value.encode())) + value.encode()
    return struct.pack("<i" if isinstance(value, int) else "<f", value)


class Records:
    def __init__(self):
        self.banks = {kind: {} for kind in FILES}

    def add(self, kind, id, *fields):
        self.banks[kind][id] = encode((id, *fields))

    def as_files(self):
        """An archive with a file for each record, as the animation editor reads them."""
        archive = io.BytesIO()
        with zipfile.ZipFile(archive, "w") as files:
            for kind, records in self.banks.items():
                for id, record in records.items():
                    files.writestr(zipfile.ZipInfo(f"ani/data/{kind}/{id}.{kind}"), record)
        return archive.getvalue()

    def sequence(self, id, image, frames, delay, anchor=(0.5, 0.5), scale=1):
        self.add("fa", id, frames, float(delay), float(anchor[0]), float(anchor[1]), 0, float(scale), 0, image)

    def single(self, id, points):
        """Shows the sequence of the same id. points: (name, (x, y))"""
        self.add("asa", id, id, [(POINTS[name], float(x), float(y)) for name, (x, y) in points])

    def composite(self, id, flags, items):
        """items: (action, number of directions, FA or ASA, format)"""
        self.add("aca", id, flags, [(ACTIONS[action], MODES[count], kind, format) for action, count, kind, format in items])

    def actor(self, id, parts, weapon_height=0, bar_height=0, hot_spot=()):
        """parts: (name, kind, record, (x, y)), from the back to the front"""
        self.add("aa", id, float(weapon_height), float(bar_height),
                 [(index, kind, float(x), float(y), name, record) for index, (name, kind, record, (x, y)) in enumerate(parts)],
                 [(float(x), float(y)) for x, y in hot_spot])
