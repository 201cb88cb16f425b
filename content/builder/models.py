"""Actors from models: models/*.py (see modelling.py) become the sheets below ani/ and the four animation banks.

Rendering takes long, so all that is made is kept in the user's cache folder under a digest of what it was made of, for
all build trees alike. The models are not even read while no file of theirs has changed.
"""
import concurrent.futures
import dataclasses
import fcntl
import hashlib
import inspect
import multiprocessing
import os
import pickle
import runpy
import sys
import time
import traceback

from . import art, baking, banks, modelling, portraits, render, stills
from .files import ContentError, read, sources
from .solids import Solid

CACHE = os.path.join(os.environ.get("XDG_CACHE_HOME") or os.path.expanduser("~/.cache"), "game-content")
KEPT_UNUSED = 14 * 24 * 3600    # seconds
EFFECTS_A_SHEET = 24
jobs = {}       # digest -> (function, arguments); workers inherit it, since solids cannot be sent to them


def digest_of(*values):
    digest = hashlib.sha256()

    def add(value):
        if isinstance(value, Solid):
            add((value.text, repr(value.marks())))
        elif dataclasses.is_dataclass(value):
            add((type(value).__name__, vars(value)))
        elif isinstance(value, (list, tuple, dict)):
            for item in (len(value), *(value.items() if isinstance(value, dict) else value)):
                add(item)
        else:
            digest.update(f"{value}\0".encode())
    add(values)
    return digest.hexdigest()


def cached(digest):
    """None when it is not there."""
    path = os.path.join(CACHE, digest)
    try:
        with open(path, "rb") as file:
            os.utime(path)
            return pickle.load(file)
    except (OSError, EOFError, pickle.UnpicklingError):
        return None


def keep(digest, value):
    path = os.path.join(CACHE, digest)
    with open(f"{path}.{os.getpid()}", "wb") as file:
        pickle.dump(value, file)
    os.replace(file.name, path)


def run_job(digest):
    """Of two builds that need the same at once, one waits for the other."""
    with open(os.path.join(CACHE, digest + ".lock"), "w") as lock:
        fcntl.flock(lock, fcntl.LOCK_EX)
        if cached(digest) is None:
            function, arguments = jobs[digest]
            keep(digest, function(*arguments))


def forget_unused():
    for entry in os.scandir(CACHE):
        try:
            if time.time() - entry.stat().st_mtime > KEPT_UNUSED:
                os.remove(entry.path)
        except FileNotFoundError:
            pass    # another build was quicker


def declarations_of(path):
    modelling.declared.clear()
    try:
        runpy.run_path(path)
    except Exception as error:
        lines = [frame.lineno for frame in traceback.extract_tb(error.__traceback__) if frame.filename == path]
        raise ContentError(f"{path}:{lines[-1] if lines else 1}", repr(error)) from None
    return list(modelling.declared)


class Models:
    def __init__(self, source, out):
        self.source, self.out = source, out
        self.folder = os.path.join(source, "models")
        self.style = os.path.join(source, "art/style.css")
        self.tools = digest_of([inspect.getsource(code) for code in (baking, banks, render, art.pack, art.frame_list, art.draw_svg)])
        self.frames = {}        # frame name -> (sheet, size)
        self.records = banks.Records()

    def build(self):
        for baked in self.bake():
            for name, data in baked.files.items():
                self.out.write(name, data)
            self.frames.update(baked.frames)
            for kind, records in baked.records.banks.items():
                for id in records.keys() & self.records.banks[kind].keys():
                    raise ContentError(self.folder, f"{id} is declared twice")
                self.records.banks[kind].update(records)
        for kind, name in banks.FILES.items():
            self.out.write(name, b"".join(self.records.banks[kind].values()))

    def bake(self):
        os.makedirs(CACHE, exist_ok=True)
        wanted = portraits.wanted_by_tables(self.source)
        texts = [(name, read(path)) for path, name in sources(self.folder, ".py")]
        whole = digest_of([read(path) for path, _ in sources(os.path.dirname(__file__), ".py")], read(self.style), texts, wanted)
        known = [cached(digest) for digest in cached(whole) or []]
        if known and all(known):
            return known

        digests = self.plan(wanted)
        missing = [digest for digest in digests if not os.path.exists(os.path.join(CACHE, digest))]
        missing.sort(key=lambda digest: jobs[digest][0] is not baking.bake_effects)     # the longest jobs first
        # More workers than processors: povray sleeps for half a second whenever it starts.
        with concurrent.futures.ProcessPoolExecutor(os.cpu_count() * 3 // 2, multiprocessing.get_context("fork")) as workers:
            list(workers.map(run_job, missing))
        for digest in digests:
            run_job(digest)     # mends what lay damaged in the cache
        keep(whole, digests)
        forget_unused()
        return [cached(digest) for digest in digests]

    def plan(self, wanted):
        """Fills `jobs`; gives their digests."""
        def add(place, function, *arguments, also=""):
            made_of = [argument for argument in arguments if argument != self.style]
            jobs[digest_of(self.tools, function.__name__, made_of, also)] = function, (*arguments, place)
        jobs.clear()
        sys.path.insert(0, self.folder)
        for path, name in sources(self.folder, ".py"):
            declared = [] if name.startswith("_") else declarations_of(path)
            pictures = [entry for entry in declared if isinstance(entry, modelling.Still)]
            if pictures:
                add(path, stills.bake_stills, name, pictures, also=read(stills.__file__))
            effects = [entry for entry in declared if not isinstance(entry, (modelling.Actor, modelling.Still))]
            for first in range(0, len(effects), EFFECTS_A_SHEET):
                add(path, baking.bake_effects, f"{name}_{first // EFFECTS_A_SHEET}", effects[first:first + EFFECTS_A_SHEET], self.style,
                    also=read(self.style))
            for actor in (entry for entry in declared if isinstance(entry, modelling.Actor)):
                add(path, baking.bake_actor, actor)
                named = {id: wanted[id] for id in (actor.id, *actor.aliases) if id in wanted}
                if named:
                    add(path, portraits.bake_portraits, actor, named, also=read(portraits.__file__))
        return list(jobs)
