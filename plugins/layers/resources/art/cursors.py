"""Draws the cursors of the drawing tools into ../files. Run it by hand after a change.

Shapes and pictures are those of the program's own map_tools.py. The tip lies at (2, 2), 14 pixels from the hot spot in
the middle, as the tools expect.
"""

import sys
from pathlib import Path

HERE = Path(__file__).resolve().parent
sys.path.append(str(HERE.parents[3] / "resources/art"))

from map_tools import (BLUE, CURSOR_SIZE, GREEN, INK, PAPER, RED, box, cursor_file, disc, outlined, pointer, polygon,  # noqa: E402
                       stroke, union, write)

TIP = 2
MIDDLE = CURSOR_SIZE // 2


def moved(layers, dx, dy):
    return [(lambda x, y, shape=shape: shape(x - dx, y - dy), colour) for shape, colour in layers]


def vertices(*points):
    return [(union(*(box(x - 2, y - 2, x + 2, y + 2) for x, y in points)), RED)]


def badges():
    pin = union(disc(22, 19, 5), polygon((18, 22), (26, 22), (22, 29)))
    bend = [(16, 27), (20, 19), (26, 25)]
    sides = union(*(stroke(*a, *b, 1.6) for a, b in zip(bend, bend[1:])))
    area = [(16, 28), (18, 18), (27, 19), (28, 28)]
    arrows = union(box(21, 17, 23, 29), box(16, 22, 28, 24), polygon((22, 15), (18.5, 19), (25.5, 19)),
                   polygon((22, 31), (18.5, 27), (25.5, 27)), polygon((14, 23), (18, 19.5), (18, 26.5)),
                   polygon((30, 23), (26, 19.5), (26, 26.5)))
    plus = union(box(21, 18, 23, 28), box(17, 22, 27, 24))
    return {
        "1-point": outlined(pin, RED, PAPER) + [(disc(22, 19, 2), PAPER)],
        "2-line": outlined(sides, INK, PAPER) + vertices(*bend),
        "3-polygon": outlined(polygon(*area), GREEN, INK) + vertices(*area),
        "4-move-point": outlined(arrows, INK, PAPER),
        "5-add-point": outlined(disc(22, 23, 7), BLUE, PAPER) + [(plus, PAPER)],
    }


if __name__ == "__main__":
    for name, badge in badges().items():
        layers = moved(pointer(), TIP, TIP) + badge
        write(HERE.parent / "files/CURSOR" / f"{name}.cur", cursor_file(layers, (MIDDLE, MIDDLE)))
