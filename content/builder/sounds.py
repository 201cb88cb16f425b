"""Sounds from short scores, played by sox.

A line at the margin names a sound and the effects on the whole of it; the indented lines are voices that play together:

    sys_qran reverb 20                      # sounds/sys_qran.ogg
        pluck 0.6  E5/0.06 A5/0.25          # instrument, loudness, notes with their seconds
        bell  0.3  [ A4+C#5/0.5 -/0.5 ]*4   # a chord, a rest, four times over; a length holds until the next

C4>C5 slides. Notes without a pitch, for the drums, are written as x.
"""
import os
import re
import subprocess
import tempfile
from concurrent.futures import ThreadPoolExecutor

from .files import ContentError, read, sources

# sox's wave, then how much of a note it takes to come and to go
INSTRUMENTS = {
    "pluck": ("pluck", 0.0, 0.25),
    "bell": ("sine", 0.01, 0.95),
    "flute": ("triangle", 0.08, 0.4),
    "pad": ("triangle", 0.35, 0.5),
    "bass": ("triangle", 0.02, 0.6),
    "buzz": ("sawtooth", 0.02, 0.8),
    "hiss": ("pinknoise", 0.02, 0.97),
    "drum": ("brownnoise", 0.0, 0.97),
}
STEPS = dict(zip("C D E F G A B".split(), (-9, -7, -5, -4, -2, 0, 2)))
RATE = "22050"


def pitch(note, place):
    match = re.fullmatch(r"([A-G])([#b]?)(\d)", note)
    if not match:
        raise ContentError(place, f"{note} is no note")
    step = STEPS[match[1]] + {"#": 1, "b": -1, "": 0}[match[2]]
    return f"{440 * 2 ** (int(match[3]) - 4 + step / 12):.2f}"


def voice(line, place):
    """The arguments with which sox plays one voice, and how loud it is."""
    line = re.sub(r"\[([^\]]*)\]\*(\d+)", lambda m: m[1] * int(m[2]), line)
    instrument, loudness, *notes = line.split()
    if instrument not in INSTRUMENTS:
        raise ContentError(place, f"there is no instrument {instrument}; there are: {' '.join(INSTRUMENTS)}")
    wave, come, go = INSTRUMENTS[instrument]
    chains, length = [], "0.25"
    widest = max(note.count("+") for note in notes) + 1
    for note in notes:
        note, _, given = note.partition("/")
        length = given or length
        if note == "-":
            chains.append(["trim", "0", length, "remix", "-"])
            continue
        tones = []
        for tone in note.split("+"):
            tones += [wave] if tone == "x" else [wave, "/".join(pitch(end, place) for end in tone.split(">"))]
        seconds = float(length)
        rise = seconds * come + 0.002
        fall = min(seconds * go, seconds - rise)
        chains.append(["synth", length, *tones, "remix", "-", "fade", "t", f"{rise:.4f}", length, f"{fall:.4f}"])
    arguments = ["-n", "-r", RATE, "-c", str(widest), "-b", "16"]
    return loudness, arguments, [word for chain in chains for word in (":", *chain)][1:]


def play(name, effects, voices, target):
    with tempfile.TemporaryDirectory() as folder:
        mix = []
        for number, (line, place) in enumerate(voices):
            loudness, arguments, notes = voice(line, place)
            part = os.path.join(folder, f"{number}.wav")
            run([*arguments, part, *notes], place)
            mix += ["-v", loudness, part]
        run([*(["-m"] if len(voices) > 1 else []), *mix, "-C", "3", target, "norm", "-5", *effects], name)


def run(arguments, place):
    made = subprocess.run(["sox", "-R", "-V1", *arguments], capture_output=True, text=True)
    if made.returncode:
        raise ContentError(place, made.stderr.strip())


def build(source, out):
    scores = []
    for path, _ in sources(os.path.join(source, "sounds"), ".score"):
        for line_number, line in enumerate(read(path).splitlines(), 1):
            line, place = re.sub(r"(^|\s)#\s.*", "", line), f"{path}:{line_number}"
            if not line.strip():
                continue
            if not line[0].isspace():
                name, *effects = line.split()
                scores.append((name, effects, []))
            elif scores:
                scores[-1][2].append((line, place))
    with ThreadPoolExecutor(4) as workers:
        playing = [workers.submit(play, name, effects, voices, out.path(f"sounds/{name}.ogg")) for name, effects, voices in scores
                   if not out.is_current([f"sounds/{name}.ogg"], read(__file__), effects, [line for line, _ in voices])]
        for made in playing:
            made.result()
