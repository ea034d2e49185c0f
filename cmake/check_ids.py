"""check_ids.py FOLDER...: fails when two interfaces or classes have one id, for the one would be used as the other.

Tests are left out: they stand in for plug-ins, and so may repeat what these declare.
"""

import re
import subprocess
import sys
from collections import defaultdict
from pathlib import Path

DECLARED = re.compile(r'^\w+ (\w+)[^"\n]*\{([0-9A-F]{8}(?:-[0-9A-F]{4}){3}-[0-9A-F]{12})\}', re.M)
WRITTEN = re.compile(r'\bconstexpr (?:IID|CLSID|GUID) (\w+)\s*(?:= )?\{\s*(0x[^;]*?)\}\s*\}')


def ids(path):
    """Each id with its place, written alike."""
    text = path.read_text(encoding='utf-8')
    for found in (DECLARED if path.suffix == '.idl' else WRITTEN).finditer(text):
        numbers = re.findall(r'0x([0-9A-Fa-f]+)', found[2])
        widths = (8, 4, 4) + (2,) * 8
        written = ''.join(each.upper().zfill(width) for each, width in zip(numbers, widths))
        yield written or found[2].replace('-', ''), f'{path}:{text.count(chr(10), 0, found.start()) + 1}'


def sources(folders):
    """Those that hold ids. Every build waits for this check, and to read all the others would take most of its time."""
    names = [f'--include=*.{ending}' for ending in ('h', 'cpp', 'idl')]
    found = subprocess.run(['grep', '-rlE', *names, r'constexpr (IID|CLSID|GUID) |\{[0-9A-F]{8}-', *folders],
                           stdout=subprocess.PIPE, text=True, check=True)
    paths = sorted(map(Path, found.stdout.splitlines()))
    return [path for path in paths if 'testing' not in path.parts and not path.stem.endswith('Test')]


def main(folders):
    places = defaultdict(list)
    for path in sources(folders):
        for written, place in ids(path):
            places[written].append(place)
    doubles = [each for each in places.values() if len(each) > 1]
    for each in doubles:
        print('error: one id stands at ' + ' and '.join(each), file=sys.stderr)
    return bool(doubles)


if __name__ == '__main__':
    sys.exit(main(sys.argv[1:]))
