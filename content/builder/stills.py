"""Plain pictures of solids. Those of one file of models share a sheet."""
from .baking import Baked, centred
from .render import Shot, render


def bake_stills(sheet, stills, place):
    baked, frames = Baked(), {}
    for still, picture in zip(stills, render([Shot(still.solid) for still in stills], ["", "_foe"], place)):
        for suffix, side in still.sides.items():
            frames[f"{still.name}{suffix}.png"] = centred(picture, side)
    baked.add_sheet(f"ani/stills/{sheet}", frames)
    return baked
