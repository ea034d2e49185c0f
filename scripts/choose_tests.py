"""choose_tests.py FOLDER...: what ./test runs for these folders. Prints three lines: the targets to build, and which
labels and which names of tests ctest takes."""

import re
import sys
from pathlib import Path
from textwrap import fill

SUITE = re.compile(r"^TEST(_F|_P)?\((\w+)", re.M)


def all_tests():
    """The sources and scripts, each with the folder that is built with it."""
    for folder in sorted(each.parent for depth in ("*", "*/*") for each in Path().glob(f"{depth}/CMakeLists.txt")):
        for file in [*folder.rglob("*Test.cpp"), *folder.rglob("*.drive")]:
            yield folder, file


def names_in(file):
    """As ctest has them: a suite with parameters stands behind the name of their set."""
    if file.suffix == ".drive":
        return {re.escape(str(file)) + "$"}
    suites = SUITE.findall(file.read_text("utf-8"))
    return {("[^/]*/" if kind == "_P" else "") + suite + r"\." for kind, suite in suites}


def main(*wanted):
    tests = list(all_tests())
    for each in wanted:
        if not any(file.is_relative_to(each) for _, file in tests):
            folders = " ".join(sorted({str(folder) for folder, _ in tests}))
            sys.exit(f"No tests lie below {each}. These folders have some:\n{fill(folders, 100)}")
    chosen = [(str(folder), file) for folder, file in tests if any(file.is_relative_to(each) for each in wanted)]
    folders = sorted({folder for folder, _ in chosen})
    print(*(folder.replace("/", "_") + "_checks" for folder in folders))
    print(f"^({'|'.join(folders)})$")
    print(f"^({'|'.join(sorted(set().union(*(names_in(file) for _, file in chosen))))})")


main(*sys.argv[1:])
