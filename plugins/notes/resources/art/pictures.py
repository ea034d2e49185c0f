"""Draws the categories' bitmap into ../files, and the icons into the descriptor. Run it by hand after a change of
../icons/notes.txt; it needs rsvg-convert and Debian's python3-pil.
"""

import base64
import io
import re
import sys
import tempfile
from pathlib import Path

from PIL import Image

RESOURCES = Path(__file__).resolve().parent.parent
DESCRIPTOR = RESOURCES.parent / "LumoNotes.jqxpi"
sys.path.insert(0, str(RESOURCES.parents[2] / "cmake"))
import icons  # noqa: E402

FIRST_CATEGORY, COUNT, WIDTH, HEIGHT = 257, 7, 15, 22
BACKGROUND, TRANSPARENT = "#ffffff", "#ff00ff"
SEEN = 64  # a pixel that is less opaque is left out


def rendered(line):
    with tempfile.TemporaryDirectory() as cache:
        return icons.render(line, RESOURCES, Path(cache))[0][1]


def categories():
    """A list's bitmap has one transparent colour, so the edges are blended with the usual background. The pictures are
    drawn at the top of their rows, and so are as high as those.
    """
    strip = Image.new("RGB", (COUNT * WIDTH, HEIGHT), TRANSPARENT)
    lines = (RESOURCES / "icons/notes.txt").read_text("utf-8")
    for index in range(COUNT):
        line = re.search(rf"^{FIRST_CATEGORY + index} .*", lines, re.MULTILINE)[0]
        icon = Image.open(io.BytesIO(rendered(line))).convert("RGBA")
        blended = Image.new("RGBA", icon.size, BACKGROUND)
        blended.alpha_composite(icon)
        seen = icon.getchannel("A").point(lambda alpha: 255 if alpha >= SEEN else 0)
        strip.paste(blended.convert("RGB"), (index * WIDTH, (HEIGHT - icon.height) // 2), seen)
    return strip


def with_icon(descriptor, element, size):
    data = base64.b64encode(rendered(f"0 sticky {size} Accent")).decode()
    return re.sub(rf"(<{element}><icon_data>).*?(</icon_data>)", rf"\g<1>{data}\2", descriptor)


if __name__ == "__main__":
    categories().save(RESOURCES / "files/BITMAP/280-categories.bmp")
    text = DESCRIPTOR.read_text("utf-8")
    DESCRIPTOR.write_text(with_icon(with_icon(text, "icon", 32), "small_icon", 16), "utf-8")
