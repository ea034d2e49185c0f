"""Writes the C++ source that embeds a folder of resources (see resources/README.md).

Usage: embed.py FOLDER OUTPUT
"""

import io
import json
import re
import struct
import sys
import zipfile
from pathlib import Path

import icons
from texts import script_lines, texts

FOLDER = Path(sys.argv[1])
ICON_CACHE = Path(sys.argv[2]).with_suffix(".icons")
NUMBERED_TYPES = {"CURSOR": "#1", "BITMAP": "#2", "ICON": "#3", "STRING": "#6", "RCDATA": "#10"}
HTML_ARCHIVE = "ZIP/#997"
BITMAP_FILE_HEADER = 14


def files_below(folder):
    return sorted(path for path in folder.rglob("*") if path.is_file() and not path.name.startswith("."))


def text_resources():
    for path in files_below(FOLDER / "strings"):
        for place, number, _, text in texts(path):
            yield place, f"{NUMBERED_TYPES['STRING']}/#{number}", json.loads(text).encode()


def typed_files():
    for path in files_below(FOLDER / "files"):
        kind = path.relative_to(FOLDER / "files").parts[0].upper()
        number = re.match(r"\d+(?=-|$)", path.stem)
        name = f"#{int(number[0])}" if number else path.stem.upper()
        data = path.read_bytes()
        content = data[BITMAP_FILE_HEADER:] if kind == "BITMAP" else data
        yield path, f"{NUMBERED_TYPES.get(kind, kind)}/{name}", content


def rendered_icons():
    for place, line in script_lines(*files_below(FOLDER / "icons")):
        try:
            for target, data, fine in icons.render(line, FOLDER, ICON_CACHE):
                yield place, target, data, fine
        except ValueError as error:
            sys.exit(f"{place}: error: {error}")


def icon_resources(rendered):
    for place, target, data, _ in rendered:
        if not target.endswith(".png"):
            kind, _, name = target.upper().rpartition("/")
            name = f"#{int(name)}" if name.isdigit() else name
            yield place, f"{NUMBERED_TYPES.get(kind, kind or 'PNG')}/{name}", data


def fine_pictures(rendered):
    """Whoever draws a picture finds the larger one by the pixels of the plain one, which goes before it with its length
    (platform/drawing/FinePictures.h)."""
    drawn = {((FOLDER / "files/PNG" / path.name).read_bytes(), path.read_bytes()) for path in files_below(FOLDER / "fine")}
    pairs = sorted({(data, fine) for _, _, data, fine in rendered if fine} | drawn)
    for number, (data, fine) in enumerate(pairs, 1):
        yield "a fine picture", f"FINE/#{number}", struct.pack("<I", len(data)) + data + fine


def with_sheets(page, folder):
    """Puts the text of each imported style sheet into the page, because a shown page can load only pictures."""
    def sheet(match):
        text = (folder / "common" / match[1].decode()).read_bytes()
        return b" ".join(re.sub(rb"/\*.*?\*/", b"", text, flags=re.DOTALL).split())
    return re.sub(rb'@import "([^"]+)";', sheet, page)


def page_files(folder):
    for path in files_below(folder):
        data = path.read_bytes()
        yield path, path.relative_to(folder).as_posix(), with_sheets(data, folder) if path.suffix == ".html" else data


def by_unique_name(entries):
    contents, places = {}, {}
    for place, name, data in entries:
        if name in contents:
            sys.exit(f"{place}: error: {name} is defined twice, first at {places[name]}")
        contents[name], places[name] = data, place
    return contents


def archive(folder, rendered):
    pictures = [icon[:3] for icon in rendered if icon[1].endswith(".png")]
    packed = io.BytesIO()
    with zipfile.ZipFile(packed, "w") as result:
        for name, data in by_unique_name([*page_files(folder), *pictures]).items():
            entry = zipfile.ZipInfo(name)  # a fixed date: the same files, the same bytes
            result.writestr(entry, data, zipfile.ZIP_DEFLATED)
    return packed.getvalue()


def version_data():
    versions, translations = {}, b""
    for _, line in script_lines(FOLDER / "Version.txt"):
        key, *values = line.split()
        if key == "translation":
            translations += struct.pack("<2H", *(int(value, 16) for value in values))
        else:
            major, minor, build, revision = map(int, values[0].split("."))
            versions[key] = struct.pack("<4H", minor, major, revision, build)
    return versions["file"] + versions["product"] + translations


def collect():
    rendered = list(rendered_icons())
    pages = FOLDER / "html", HTML_ARCHIVE, archive(FOLDER / "html", rendered)
    resources = by_unique_name([*text_resources(), *typed_files(), *icon_resources(rendered), *fine_pictures(rendered), pages])
    return sorted((key.encode(), data) for key, data in resources.items())


def literal(data):
    rows = (data[start:start + 64] for start in range(0, max(len(data), 1), 64))
    return "\n".join('"' + "".join(f"\\{byte:o}" for byte in row) + '"' for row in rows)


def source(resources):
    version = version_data()
    yield '#include "platform/programs/EmbeddedResources.h"'
    yield 'extern "C" [[gnu::section(".vesk.version"), gnu::used]] const unsigned char vesk_version[] = {'
    yield ",".join(map(str, version)) + "};"
    for index, (_, data) in enumerate(resources):
        yield f"alignas(8) static const unsigned char bytes{index}[] = {literal(data)};"
    yield "static constexpr Resources::Entry entries[] = {"
    for index, (key, data) in enumerate(resources):
        yield f"{{{literal(key)}, bytes{index}, {len(data)}}},"
    yield "};"
    yield 'extern "C" const Resources::Table vesk_resources{entries};'


Path(sys.argv[2]).write_text("\n".join(source(collect())) + "\n")
