"""Draws the grip of callouts and the pictures of the search circle's title bar into ../files. Run it by hand after a change.

Shapes and pictures are those of map_tools.py.
"""

import math

from map_tools import PAPER, RED, disc, stroke, union, write_pictures

FAINT = (150, 159, 173, 255)
BORDER = (168, 176, 188, 255)
BAR = (255, 255, 255, 240)


def rounded(left, top, right, bottom, radius):
    return lambda x, y: math.hypot(max(left + radius - x, 0, x - right + radius),
                                   max(top + radius - y, 0, y - bottom + radius)) - radius


def cross(low, high, width):
    return union(stroke(low, low, high, high, width), stroke(high, low, low, high, width))


def pictures():
    ribs = union(stroke(4.5, 10.5, 10.5, 4.5, 1.1), stroke(8.5, 10.5, 10.5, 8.5, 1.1))
    return {
        "2023-grip": ([(ribs, FAINT)], 15, 15),
        "2024-title-frame": ([(rounded(0, 0, 24, 24, 6), BORDER), (rounded(1, 1, 23, 23, 5), BAR)], 24, 24),
        "2025-clear": ([(disc(7, 7, 7), RED), (cross(4.5, 9.5, 1.7), PAPER)], 14, 14),
    }


if __name__ == "__main__":
    write_pictures(pictures())
