"""Plain pictures of solids. Those of one file of models share a sheet."""
from .baking import Baked, centred
from .render import Shot, render

RED_SIDE = "_foe"


def bake_stills(sheet, stills, place):
    baked, frames = Baked(), {}
    for still, picture in zip(stills, render([Shot(still.solid) for still in stills], ["", RED_SIDE], place)):
        frames[f"{still.name}.png"] = centred(picture, "")
        if still.red:
            frames[f"{still.name}_red.png"] = centred(picture, RED_SIDE)
    baked.add_sheet(f"ani/stills/{sheet}", frames)
    return baked
