"""Draws the animation of the search for a route into ../files: a bus that rocks above a passing road. Run it by hand
after a change; it needs rsvg-convert and ImageMagick's convert.
"""

import math
import pathlib
import subprocess
import tempfile

FRAMES = 29
HUNDREDTHS_A_FRAME = 10
DASHES_A_LOOP = 6
DASH_PERIOD = 14
FACE, BORDER, ACCENT = "#f5f7f8", "#c3cad1", "#17798a"
BUS = pathlib.Path("/usr/share/bootstrap-icons/svg/bus-front.svg").read_text()
TARGET = pathlib.Path(__file__).parent.parent / "files/GIF/210-route-search.gif"


def frame(phase):
    rock = 3 * math.sin(2 * math.pi * 2 * phase)
    return f"""<svg xmlns="http://www.w3.org/2000/svg" width="54" height="48">
      <rect width="54" height="48" fill="{FACE}"/>
      <g color="{ACCENT}" transform="rotate({rock} 27 38) translate(11 5) scale(2)">{BUS}</g>
      <path d="M4 42H50" stroke="{BORDER}" stroke-width="2" stroke-dasharray="8 {DASH_PERIOD - 8}"
            stroke-dashoffset="{phase * DASHES_A_LOOP * DASH_PERIOD}"/>
    </svg>"""


if __name__ == "__main__":
    with tempfile.TemporaryDirectory() as folder:
        files = [f"{folder}/{number}.png" for number in range(FRAMES)]
        for number, file in enumerate(files):
            subprocess.run(["rsvg-convert", "-o", file], input=frame(number / FRAMES).encode(), check=True)
        TARGET.parent.mkdir(exist_ok=True)
        subprocess.run(["convert", "-delay", str(HUNDREDTHS_A_FRAME), "-loop", "0", *files, "+dither", "-colors", "32",
                        TARGET], check=True)
