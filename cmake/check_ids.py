"""check_ids.py FOLDER...: fails when two interfaces or classes have one id, for the one would be used as the other.

Tests are left out: they stand in for plug-ins, and so may repeat what these declare.
"""

import re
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


def main(folders):
    places = defaultdict(list)
    for path in sorted(each for folder in folders for each in Path(folder).rglob('*')):
        if path.suffix in ('.h', '.cpp', '.idl') and 'testing' not in path.parts and not path.stem.endswith('Test'):
            for written, place in ids(path):
                places[written].append(place)
    doubles = [each for each in places.values() if len(each) > 1]
    for each in doubles:
        print('error: one id stands at ' + ' and '.join(each), file=sys.stderr)
    return bool(doubles)


if __name__ == '__main__':
    sys.exit(main(sys.argv[1:]))
