"""Renders the pictures that the lists in a resource folder's icons/ describe (see resources/README.md)."""

import configparser
import hashlib
import re
import subprocess
from pathlib import Path

ICON_SET = Path("/usr/share/bootstrap-icons/svg")
RESOURCES = Path(__file__).resolve().parent.parent / "resources"
LINE = re.compile(r"(?P<target>\S+)\s+(?P<icon>\S+)\s+(?P<size>\d+(x\d+)?)(\s+(?P<colour>(?!printed$)\S+))?"
                  r"(\s+on\s+(?P<backing>\S+)(\s+(?P<backing_colour>(?!printed$)\S+))?)?(\s+turned\s+(?P<turn>\d+))?"
                  r"(?P<printed>\s+printed)?")
PAPER_SCALE = 600 / 96
FINE_SCALE = 4
ICON_PLACE = re.compile(r'<svg id="icon"([^>]*)/>')


def read_palette():
    theme = configparser.ConfigParser()
    theme.read(RESOURCES / "files/INI/theme.ini", "utf-8")
    return {name: "#" + bytes(map(int, value.split())).hex() for name, value in theme["Palette"].items()}


PALETTE = read_palette()


def colour_of(name):
    if re.fullmatch(r"#[0-9a-fA-F]{6}", name):
        return name
    if name.lower() not in PALETTE:
        raise ValueError(f"the theme's palette has no colour {name}")
    return PALETTE[name.lower()]


def drawing(folder, name, colour, turn=None):
    places = [folder, RESOURCES] if name.startswith("art/") else [ICON_SET]
    path = next((place / f"{name}.svg" for place in places if (place / f"{name}.svg").is_file()), None)
    if not path:
        raise ValueError(f"there is no icon {name}")
    text = path.read_text("utf-8").replace("currentColor", colour_of(colour or "Icon"))
    text = text.replace("var(--turn)", turn or "0")
    return re.sub(r"var\(--(\w+)\)", lambda match: colour_of(match[1]), text)


def placed_on(backing, icon):
    place = ICON_PLACE.search(backing)
    if not place:
        raise ValueError('the backing has no <svg id="icon" .../>')
    attributes, content = re.search(r"<svg([^>]*)>(.*)", icon, re.DOTALL).groups()
    kept = re.sub(r'\s(width|height)="[^"]*"', "", attributes)
    return f"{backing[:place.start()]}<svg{place[1]}{kept}>{content}{backing[place.end():]}"


def rasterise(svg, size, cache):
    path = cache / (hashlib.sha1(f"{size} {svg}".encode()).hexdigest() + ".png")
    if path.exists():
        return path.read_bytes()
    width, _, height = size.partition("x")
    result = subprocess.run(["rsvg-convert", "-w", width, "-h", height or width], input=svg.encode(),
                            capture_output=True)
    if result.returncode:
        raise ValueError(result.stderr.decode().strip())
    cache.mkdir(exist_ok=True)
    path.with_suffix(".part").write_bytes(result.stdout)
    path.with_suffix(".part").replace(path)
    return result.stdout


def enlarged(size, scale):
    return "x".join(str(round(int(side) * scale)) for side in size.split("x"))


def on_paper(target, size):
    folder, slash, name = target.rpartition("/")
    return f"{folder}{slash}paper/{name}", enlarged(size, PAPER_SCALE)


def render(line, folder, cache):
    """The line's targets, each with the bytes of its PNG file and of a larger one for fine screens, which is None for a
    picture on paper. Raises ValueError for a line that cannot be rendered."""
    fields = LINE.fullmatch(line.strip())
    if not fields:
        raise ValueError("expected TARGET ICON SIZE [COLOUR] [on BACKING [COLOUR]] [turned DEGREES] [printed]")
    svg = drawing(folder, fields["icon"], fields["colour"], fields["turn"])
    if fields["backing"]:
        svg = placed_on(drawing(folder, fields["backing"], fields["backing_colour"]), svg)
    target, size = fields["target"], fields["size"]
    pictures = [(target, rasterise(svg, size, cache), rasterise(svg, enlarged(size, FINE_SCALE), cache))]
    if fields["printed"]:
        target, size = on_paper(target, size)
        pictures.append((target, rasterise(svg, size, cache), None))
    return pictures
