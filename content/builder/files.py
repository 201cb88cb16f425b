"""What all steps of the content build share: errors that name their place, and an output folder in which only
changed files are written and nothing old stays."""
import hashlib
import json
import os


class ContentError(Exception):
    def __init__(self, place, message):
        super().__init__(place, message)

    def __str__(self):
        return "{}: error: {}".format(*self.args)


def sources(folder, ending):
    """(path, name below the folder without the ending) of all files with this ending, sorted."""
    found = []
    for parent, _, names in os.walk(folder):
        for name in names:
            if name.endswith(ending):
                path = os.path.join(parent, name)
                found.append((path, os.path.relpath(path, folder).removesuffix(ending)))
    return sorted(found)


def read(path):
    with open(path, encoding="utf-8") as file:
        return file.read()


class Output:
    def __init__(self, folder):
        self.folder = folder
        self.made = set()
        self.notes = os.path.join(folder, "made.json")
        self.digests = json.loads(read(self.notes)) if os.path.exists(self.notes) else {}

    def path(self, name):
        """Where a file of this name goes; it belongs to the content from now on."""
        self.made.add(name)
        path = os.path.join(self.folder, name)
        os.makedirs(os.path.dirname(path), exist_ok=True)
        return path

    def write(self, name, data):
        data = data.encode() if isinstance(data, str) else data
        path = self.path(name)
        if os.path.exists(path):
            with open(path, "rb") as file:
                if file.read() == data:
                    return
        with open(path, "wb") as file:
            file.write(data)

    def is_current(self, names, *parts):
        """For what takes long to make: whether these files stand and were made of the same parts."""
        digest = hashlib.sha256("\0".join(map(str, parts)).encode()).hexdigest()
        current = all(self.digests.get(name) == digest and os.path.exists(self.path(name)) for name in names)
        self.digests.update(dict.fromkeys(names, digest))
        return current

    def finish(self):
        self.digests = {name: digest for name, digest in self.digests.items() if name in self.made}
        self.write("made.json", json.dumps(self.digests, indent=0))
        for parent, _, names in os.walk(self.folder):
            for name in names:
                path = os.path.join(parent, name)
                if os.path.relpath(path, self.folder) not in self.made:
                    os.remove(path)
