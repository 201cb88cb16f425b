#!/usr/bin/python3
"""Turns the text sources of the game's content into the files that the engine loads.

usage: build_content.py SOURCE OUT TABLE_DEFAULTS CERTIFICATE MESSAGE_IDS

art/ pictures/      ->  atlas/*.png + *.plist, single pictures       builder/art.py
models/             ->  ani/: sheets of actors, animation banks      builder/models.py
pictures/*.ground   ->  the ground of maps                           builder/grounds.py
pictures/*.chart    ->  the world map                                builder/charts.py
layouts/            ->  csd/*.csb                                    builder/layouts.py
texts/ tables/ scripts/  ->  common.data, main.data                  builder/scripts.py
sounds/             ->  sounds/*.ogg                                 builder/sounds.py
files/              ->  copied as they are

OUT/packaged is what the game is delivered with, OUT/res the server settings beside it. TABLE_DEFAULTS lists the fields
of all configuration tables, CERTIFICATE is whom the game trusts with accounts, MESSAGE_IDS names the messages' frame ids.
"""
import os
import sys

from builder import charts, grounds, scripts, sounds
from builder.art import Art
from builder.files import ContentError, Output, sources
from builder.layouts import Layouts
from builder.models import Models

FONTS = {
    "font/default.ttf": "/usr/share/fonts/opentype/inter/Inter-SemiBold.otf",
    "font/quorvane2.ttf": "/usr/share/fonts/opentype/inter/Inter-Black.otf",     # the numbers that jump off a boss
    "font/title.ttf": "/usr/share/fonts/opentype/inter/Inter-ExtraBold.otf",
}


def copy(out, path, name):
    with open(path, "rb") as file:
        out.write(name, file.read())


def main(source, folder, table_defaults, certificate, message_ids):
    out = Output(os.path.join(folder, "packaged"))
    for path, name in sources(os.path.join(source, "files"), ""):
        copy(out, path, name)
    copy(out, certificate, "cacert.pem")
    for name, path in FONTS.items():
        copy(out, path, name)
    art = Art(source, out)
    art.build()
    models = Models(source, out)
    models.build()
    art.add_frames(models.frames)
    grounds.build(source, out, models.frames)
    charts.build(source, out, models.frames)
    layouts = Layouts(source, out, art, scripts.read_texts(os.path.join(source, "texts")))
    layouts.build()
    scripts.build(source, out, layouts, art, table_defaults, message_ids)
    sounds.build(source, out)
    out.finish()

    Output(os.path.join(folder, "editor")).write("records.zip", models.records.as_files())
    res = Output(os.path.join(folder, "res"))
    copy(res, os.path.join(source, "settings.xml"), "settings.xml")


try:
    main(*sys.argv[1:])
except ContentError as error:
    sys.exit(str(error))
