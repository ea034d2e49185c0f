"""Writes a city's data file, as ../FORMAT.md, ../TABLES.md and the pages of the map and of the search describe it."""

import re
import struct
import zlib
from pathlib import Path

PAGE = Path(__file__).resolve().parent.parent / 'TABLES.md'


# Values: FORMAT.md

def integer(value):
    for extra in range(4):
        if value < 1 << 7 * (extra + 1):
            lead = (0xFF00 >> extra) & 0xFF
            return (value | lead << 8 * extra).to_bytes(extra + 1, 'big')
    return b'\xF0' + value.to_bytes(4, 'big')


def counted(data):
    return integer(len(data)) + data


def text(value):
    """One table of high bytes, and a run for each unit that changes it."""
    units = value.encode('utf-16-le')
    low, high = units[::2], units[1::2]
    if not any(high):
        return counted(integer(len(low)) + low) if low else b'\0'
    table = bytes(sorted(set(high)))
    runs, start = b'', 0
    for end in range(1, len(high) + 1):
        if end == len(high) or high[end] != high[start]:
            length = 0 if end == len(high) else end - start
            runs += integer(length * len(table) + table.index(high[start]))
            start = end
    return counted(integer(len(low)) + low + integer(len(table)) + table + runs)


ENCODINGS = {'number': integer, 'integer': lambda value: struct.pack('<i', value),
             'flag': lambda value: bytes([bool(value)]), 'text': text, 'bytes': counted}
NOTHING = {'text': '', 'bytes': b''}


def container(parts):
    names = b''.join(counted(name.encode()) + integer(len(data)) for name, data in parts.items())
    return counted(names) + b''.join(parts.values()) + b'\0'


def block(data, offset=0, alignment=1):
    """The offset is the block's own in the file."""
    crc = integer(zlib.crc32(data))
    return crc + bytes(-(offset + len(crc)) % alignment) + data


# Tables: TABLES.md lists their columns

def read_schema():
    tables, columns = {}, None
    for line in PAGE.read_text(encoding='utf-8').splitlines():
        if heading := re.fullmatch(r'### (\w+)', line):
            columns = tables.setdefault(heading[1], {})
        elif line.startswith('## '):
            columns = None
        elif columns is not None and (found := re.match(r'\| `(\w+)` \| ([^|]*) \|', line)):
            columns[found[1]] = found[2].split(', ')
    return tables


SCHEMA = read_schema()


def directory(*entries):
    return b''.join(struct.pack('<II', *entry) for entry in entries)


def column(values, kind, scramble=0xA7):
    """All values in one block: quick enough for a town."""
    encode = ENCODINGS[kind[0]]
    if 'grouped' in kind:
        starts = [i for i, value in enumerate(values) if i == 0 or value != values[i - 1]]
        data = b''.join(integer(end - start) + encode(values[start])
                        for start, end in zip(starts, starts[1:] + [len(values)]))
    else:
        data = b''.join(map(encode, values))
    if kind[0] in ('text', 'bytes'):
        data = bytes(byte ^ scramble for byte in data)
    parts = {'dir': directory((1, 0), (len(values) + 1, len(data))) if values else directory((1, 0)), 'data': data}
    if 'indexed' in kind:
        parts['idir'] = struct.pack('<II', values[0], 0xFFFFFFFF) if values else struct.pack('<I', 0xFFFFFFFF)
    return container(parts)


def table(name, rows):
    """Each row is a dictionary. What it leaves out is 0 or nothing; an optional column that all leave out is too."""
    return container({
        each: column([row.get(each, NOTHING.get(kind[0], 0)) for row in rows], kind)
        for each, kind in SCHEMA[name].items() if 'optional' not in kind or any(each in row for row in rows)})


def index(lists):
    data = b''.join(integer(key) + counted(b''.join(map(integer, lists[key]))) for key in sorted(lists))
    first = [(min(lists), 0)] if lists else []
    return container({'xdir': directory(*first, (0xFFFFFFFF, len(data))), 'data': data})


# The file

def city_file(header, options, tables, indexes, dictionary, parts):
    """Header and options hold encoded values; parts are "map" and whatever else."""
    keys = block(container(header))
    first = block(b'\1\0' + keys)
    data = {name: table(name, rows) for name, rows in tables.items()}
    data |= {name: index(lists) for name, lists in indexes.items()}
    main = block(container({'data': container(data), 'opt': container(options), **parts}))
    start = b'\7VDF\xEF' + struct.pack('<II', len(first), len(main)) + first + main + struct.pack('<I', 0)
    if dictionary is None:
        return start
    aligned = block(dictionary, len(start) + 4, 4)
    return start + struct.pack('<I', len(aligned)) + aligned
