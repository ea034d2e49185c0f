"""Draws the turning wheels of the update centre's pages into ../html/common/UpdateUI. Run it by hand after a change; it
needs rsvg-convert and Debian's python3-pil.
"""

import io
import math
import pathlib
import subprocess

from PIL import Image

SPOKES = 8
MILLISECONDS_A_FRAME = 100
ACCENT, BAD = "#17798a", "#b3261e"
FOLDER = pathlib.Path(__file__).parent.parent / "html/common/UpdateUI"


def frame(first, side, colour):
    dots = "".join(
        f'<circle cx="{8 + 6 * math.sin(turn):.3f}" cy="{8 - 6 * math.cos(turn):.3f}" r="1.6"'
        f' opacity="{1 - 0.8 * ((first - spoke) % SPOKES) / SPOKES:.3f}"/>'
        for spoke in range(SPOKES) for turn in [2 * math.pi * spoke / SPOKES])
    svg = f"""<svg xmlns="http://www.w3.org/2000/svg" width="{side}" height="{side}" viewBox="0 0 16 16">
      <rect width="16" height="16" fill="#ffffff"/><g fill="{colour}">{dots}</g></svg>"""
    png = subprocess.run(["rsvg-convert"], input=svg.encode(), capture_output=True, check=True).stdout
    return Image.open(io.BytesIO(png)).convert("RGB").quantize(32)


def draw(name, side, colour):
    first, *others = [frame(number, side, colour) for number in range(SPOKES)]
    first.save(FOLDER / name, save_all=True, append_images=others, duration=MILLISECONDS_A_FRAME, loop=0)


if __name__ == "__main__":
    draw("loading.gif", 32, ACCENT)
    draw("DownloadProgress16.gif", 16, ACCENT)
    draw("DownloadProgress16_red.gif", 16, BAD)
