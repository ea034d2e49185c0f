"""Draws the cursors and pictures of the map's tools into ../files. Run it by hand after a change: map_tools.py

A shape is a function from a point to its distance from the shape's edge, negative inside. A picture is a list of
(shape, colour), painted in order. Units are pixels; whole numbers lie on the borders between them.
"""

import math
import struct
import zlib
from pathlib import Path

RESOURCES = Path(__file__).resolve().parent.parent
FILES = RESOURCES / "files"
SAMPLES = 6
CURSOR_SIZE = 32
FINE_SCALE = 3

INK = (28, 34, 44, 255)
PAPER = (255, 255, 255, 255)
GLASS = (235, 245, 255, 215)
BLUE = (30, 110, 210, 255)
GREEN = (89, 210, 41, 255)
DARK_GREEN = (0, 120, 0, 255)
RED = (214, 48, 40, 255)
YELLOW = (255, 214, 74, 255)


def disc(cx, cy, radius):
    return lambda x, y: math.hypot(x - cx, y - cy) - radius


def box(left, top, right, bottom):
    return lambda x, y: max(left - x, x - right, top - y, y - bottom)


def stroke(ax, ay, bx, by, width):
    def distance(x, y):
        share = min(1, max(0, ((x - ax) * (bx - ax) + (y - ay) * (by - ay)) / ((bx - ax) ** 2 + (by - ay) ** 2)))
        return math.hypot(x - ax - share * (bx - ax), y - ay - share * (by - ay)) - width / 2

    return distance


def polygon(*points):
    edges = list(zip(points, points[1:] + points[:1]))
    lines = [stroke(*a, *b, 0) for a, b in edges]

    def distance(x, y):
        crossings = sum((ay > y) != (by > y) and x < ax + (y - ay) * (bx - ax) / (by - ay)
                        for (ax, ay), (bx, by) in edges)
        return min(line(x, y) for line in lines) * (-1 if crossings % 2 else 1)

    return distance


def union(*shapes):
    return lambda x, y: min(shape(x, y) for shape in shapes)


def outlined(shape, fill=PAPER, line=INK):
    return [(lambda x, y: shape(x, y) - 1, line), (shape, fill)]


def pointer():
    return outlined(polygon((1, 1.4), (1, 15.6), (4.6, 12.3), (7.3, 18.4), (9.2, 17.6), (6.6, 11.5), (11.1, 11.5)))


def badge(sign):
    return outlined(disc(18, 19, 6), BLUE, PAPER) + [(sign, PAPER)]


def ruler():
    ticks = union(*(box(x, 20, x + 1, 24 if x % 6 == 0 else 22) for x in range(9, 22, 3)))
    return [(box(6, 19, 25, 27), INK), (box(7, 20, 24, 26), YELLOW), (ticks, INK)]


def edge_arrow(dx, dy):
    """Returns the picture and its hot spot, the tip."""
    cos, sin = dx / math.hypot(dx, dy), dy / math.hypot(dx, dy)
    half = [(0, 8), (0, 3), (-8, 3)]
    outline = [(9, 0)] + half + [(along, -across) for along, across in reversed(half)]
    shape = polygon(*((16 + along * cos - across * sin, 16 + along * sin + across * cos) for along, across in outline))
    return outlined(shape, INK, PAPER), (int(16 + 8.5 * cos), int(16 + 8.5 * sin))


def magnifier(sign):
    rim = union(lambda x, y: abs(disc(11, 11, 7.25)(x, y)) - 0.75, stroke(17.5, 17.5, 23.5, 23.5, 3.4))
    return [(disc(11, 11, 7), GLASS)] + outlined(rim, INK, PAPER) + [(sign, BLUE)]


def hand(finger_tips):
    """The four fingers from the index finger on, by the heights of their tips."""
    palm = union(polygon((11, 15), (26, 15), (26, 20), (23, 27), (14, 27), (11, 22)), stroke(7.2, 16, 13, 23, 3.6))
    fingers = [stroke(12.5 + 4 * index, tip + 1.5, 12.5 + 4 * index, 19, 3) for index, tip in enumerate(finger_tips)]
    return outlined(union(palm, *fingers))


def crosshair():
    arms = [(5, 15, 13, 16), (18, 15, 26, 16), (15, 5, 16, 13), (15, 18, 16, 26), (15, 15, 16, 16)]
    return outlined(union(*(box(*arm) for arm in arms)), INK, PAPER)


def cursors():
    letter_i = union(box(17, 15, 19, 17), box(17, 18, 19, 23))
    question = union(box(16, 15, 20, 16), box(15, 16, 17, 17), box(19, 16, 21, 18), box(18, 18, 20, 19),
                     box(17, 19, 19, 20), box(17, 21, 19, 23))
    minus = box(7, 10, 15, 12)
    pin = union(disc(18, 17, 5), polygon((14, 20), (22, 20), (18, 27)))
    return {
        "104-route-point": (pointer() + outlined(pin, RED, PAPER) + [(disc(18, 17, 2), PAPER)], (0, 0)),
        "989-route-drag": (hand([4, 11, 12, 13]), (12, 4)),
        "2001-identify": (pointer() + badge(letter_i), (0, 0)),
        "2002-pan-bottom": edge_arrow(0, 1),
        "2003-pan-left": edge_arrow(-1, 0),
        "2004-pan-left-bottom": edge_arrow(-1, 1),
        "2005-pan-left-top": edge_arrow(-1, -1),
        "2006-pan-right": edge_arrow(1, 0),
        "2007-pan-right-bottom": edge_arrow(1, 1),
        "2008-pan-right-top": edge_arrow(1, -1),
        "2009-pan": (hand([7, 5, 6, 9]), (17, 17)),
        "2010-pan-top": edge_arrow(0, -1),
        "2011-zoom-in": (magnifier(union(minus, box(10, 7, 12, 15))), (11, 11)),
        "2012-zoom-out": (magnifier(minus), (11, 11)),
        "2016-measure": (pointer() + ruler(), (0, 0)),
        "2017-cross": (crosshair(), (15, 15)),
        "2027-identify-alternative": (pointer() + badge(question), (0, 0)),
        "2028-balloon": (hand([4, 11, 12, 13]), (12, 4)),
    }


def pictures():
    cross = union(stroke(3.5, 3.5, 7.5, 7.5, 1.5), stroke(7.5, 3.5, 3.5, 7.5, 1.5))
    return {
        "2021-measure-pointer": (pointer() + ruler(), 25, 27),
        "2022-vertex": (outlined(disc(8, 8, 5), PAPER, DARK_GREEN) + [(disc(8, 8, 3.2), GREEN)], 16, 16),
        "2026-delete-vertex": ([(disc(5.5, 5.5, 5.5), RED), (cross, PAPER)], 11, 11),
    }


def pixel(layers, x, y):
    """Red, green, blue and alpha; the colours are not multiplied by alpha."""
    near = [layer for layer in reversed(layers) if layer[0](x + 0.5, y + 0.5) < 1]
    places = [(index + 0.5) / SAMPLES for index in range(SAMPLES)]
    seen = [next((colour for shape, colour in near if shape(x + dx, y + dy) < 0), (0, 0, 0, 0))
            for dx in places for dy in places]
    alpha = sum(colour[3] for colour in seen)
    channels = [sum(colour[channel] * colour[3] for colour in seen) / max(alpha, 1) for channel in range(3)]
    return bytes(round(value) for value in (*channels, alpha / len(seen)))


def render(layers, width, height):
    return [[pixel(layers, x, y) for x in range(width)] for y in range(height)]


def enlarged(layers, scale):
    return [(lambda x, y, shape=shape: shape(x / scale, y / scale) * scale, colour) for shape, colour in layers]


def png_file(rows):
    def chunk(kind, data):
        return struct.pack(">I", len(data)) + kind + data + struct.pack(">I", zlib.crc32(kind + data))

    header = struct.pack(">2I5B", len(rows[0]), len(rows), 8, 6, 0, 0, 0)
    data = zlib.compress(b"".join(b"\0" + b"".join(row) for row in rows), 9)
    return b"\x89PNG\r\n\x1a\n" + chunk(b"IHDR", header) + chunk(b"IDAT", data) + chunk(b"IEND", b"")


def cursor_file(layers, hot_spot):
    """Two pictures, the second for fine screens."""
    lowest_first = render(layers, CURSOR_SIZE, CURSOR_SIZE)[::-1]
    colours = b"".join(bytes((b, g, r, a)) for row in lowest_first for r, g, b, a in row)
    mask = b"".join(int("".join("0" if value[3] else "1" for value in row), 2).to_bytes(CURSOR_SIZE // 8, "big")
                    for row in lowest_first)
    image = struct.pack("<I2i2H6I", 40, CURSOR_SIZE, 2 * CURSOR_SIZE, 1, 32, 0, 0, 0, 0, 0, 0) + colours + mask
    side = CURSOR_SIZE * FINE_SCALE
    fine = png_file(render(enlarged(layers, FINE_SCALE), side, side))
    start = 6 + 2 * 16
    return (struct.pack("<3H", 0, 2, 2) +
            struct.pack("<4B2H2I", CURSOR_SIZE, CURSOR_SIZE, 0, 0, *hot_spot, len(image), start) +
            struct.pack("<4B2H2I", side, side, 0, 0, *(FINE_SCALE * place for place in hot_spot), len(fine),
                        start + len(image)) + image + fine)


def write(path, data):
    path.parent.mkdir(parents=True, exist_ok=True)
    path.write_bytes(data)


def write_pictures(pictures):
    """Each as it is, and larger for fine screens."""
    for name, (layers, width, height) in pictures.items():
        write(FILES / "PNG" / f"{name}.png", png_file(render(layers, width, height)))
        larger = render(enlarged(layers, FINE_SCALE), FINE_SCALE * width, FINE_SCALE * height)
        write(RESOURCES / "fine" / f"{name}.png", png_file(larger))


if __name__ == "__main__":
    for name, (layers, hot_spot) in cursors().items():
        write(FILES / "CURSOR" / f"{name}.cur", cursor_file(layers, hot_spot))
    write_pictures(pictures())
