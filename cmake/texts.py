"""Writes a header for each file of texts, with their numbers by name (see resources/README.md).

Usage: texts.py OUTPUT FILE...
"""

import json
import re
import sys
from pathlib import Path

LINE = re.compile(r'(\d+) (k[A-Z]\w*) (".*")')


def script_lines(*paths):
    for path in paths:
        for number, line in enumerate(path.read_text("utf-8").splitlines(), 1):
            if line.strip() and not line.startswith("#"):
                yield f"{path}:{number}", line


def texts(path):
    """The place, number, name and quoted text of each line."""
    names = set()
    for place, line in script_lines(path):
        found = LINE.fullmatch(line)
        if not found:
            sys.exit(f"{place}: error: expected a number, a name such as kCity, and a text in double quotes")
        number, name, text = found.groups()
        if name in names:
            sys.exit(f"{place}: error: {name} is defined twice")
        names.add(name)
        try:
            json.loads(text)
        except ValueError as error:
            sys.exit(f"{place}: error: {error}")
        yield place, int(number), name, text


def header(path):
    yield '#pragma once\n\n#include "platform/Types.h"\n'
    yield f"namespace {path.stem} {{"
    for _, number, name, text in texts(path):
        yield f"constexpr UINT {name} = {number}; // {text}"
    yield f"}} // namespace {path.stem}\n"


def main(folder, *paths):
    folder.mkdir(parents=True, exist_ok=True)
    for stale in {each.stem for each in folder.iterdir()} - {path.stem for path in paths}:
        (folder / f"{stale}.h").unlink()
    for path in paths:
        output, content = folder / f"{path.stem}.h", "\n".join(header(path))
        # One that stays the same rebuilds nothing.
        if not output.exists() or output.read_text("utf-8") != content:
            output.write_text(content, "utf-8")


if __name__ == "__main__":
    main(*map(Path, sys.argv[1:]))
