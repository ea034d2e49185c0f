"""Writes a city's map, as map/engine/data/FORMAT.md and map/engine/project/LOOK.md describe it."""

import struct

POINTS, LINE, RING = 0, 1, 2
NULL = 0xEFFFFFFF


class Bits:
    def __init__(self):
        self.value = self.count = 0

    def put(self, value, count=1):
        self.value |= value << self.count
        self.count += count

    def var(self, value):
        value &= 0xFFFFFFFF
        while True:
            self.put(value & 31, 5)
            value >>= 5
            self.put(value > 0)
            if not value:
                return

    def bytes(self):
        return self.value.to_bytes((self.count + 7) // 8, 'little')


class Coder:
    """With a full index, and a tree in which all symbols have the same length: simple, not small."""

    def __init__(self, bits, width=7, parameter=0, is_number=True):
        self.bits, self.width = bits, width
        count = 1 << width
        bits.put(0)
        bits.put(1)
        bits.put(0)
        if is_number:
            bits.put(1)  # base mode, with base 0
        bits.var(parameter)
        bits.var(count)
        bits.var(width)
        for node in range(2 * (count - 1)):
            bits.put(node + 1, (2 * count - 1).bit_length())
        for leaf in range(count):
            bits.put(min(leaf, 123) if is_number else leaf, width)  # numbers have 124 symbols

    def symbol(self, symbol):
        for bit in reversed(range(self.width)):
            self.bits.put(symbol >> bit & 1)

    def number(self, value):
        value = (value + 2**31) % 2**32 - 2**31
        half, low = value >> 1, value & 1
        magnitude = ~half if half < 0 else half
        digits = magnitude.bit_length()
        self.symbol(4 * digits + 2 * (half < 0) + low)
        if digits > 1:
            self.bits.put(magnitude & (1 << digits - 1) - 1, digits - 1)


def shape_column(shapes):
    bits = Bits()
    points = [part['points'] for shape in shapes for part in shape['parts']]
    for flag in (0, 0):
        bits.put(flag)
    for number in (0, 0, 0, max(map(len, points)), max(len(shape['parts']) for shape in shapes)):
        bits.var(number)
    bits.put(1)
    bits.put(1)
    count, layer, kind, size, dx, dy, object_bag, part_bag = (Coder(bits) for _ in range(8))
    x = y = 0

    def bag(coder, attributes):
        data = b'$1$' + b''.join(tag.encode() + bytes([len(value)]) + value for tag, value in attributes.items())
        data = data if attributes else b''
        coder.number(len(data))
        for byte in data:
            bits.put(byte, 8)

    for shape in shapes:
        count.number(len(shape['parts']))
        layer.number(shape['layer'])
        for part in shape['parts']:
            kind.number(part['type'])
            bits.put(part.get('outer', part['type'] == RING))
            size.number(len(part['points']))
            for point in part['points']:
                dx.number(point[0] - x)
                dy.number(point[1] - y)
                x, y = point
            bag(part_bag, part.get('attributes', {}))
        bag(object_bag, shape.get('attributes', {}))
    return bits.bytes(), 4 * len(shapes)


def number_column(values):
    bits = Bits()
    coder = Coder(bits)
    for value in values:
        coder.number(value)
    return bits.bytes(), 4 * len(values)


def text_column(values):
    values = [value.encode('cp1251') for value in values]
    bits = Bits()
    coder = Coder(bits, 8, max(map(len, values), default=0), False)
    for value in values:
        for byte in value + b'\0':
            coder.symbol(byte)
    return bits.bytes(), sum(len(value) + 1 for value in values)


def name(text):
    text = text.encode('cp1251') + b'\0'
    return struct.pack('<H', len(text)) + text


def entry(record, data, decoded=None):
    """Only a block's bit stream has another decoded length than its own."""
    header = (0x04034B50, decoded is not None, len(data), decoded or len(data), len(record), 0)
    return struct.pack('<IHIIHI', *header) + record + data


def entries(items):
    return b''.join(items) + bytes(20)


def area(ring):
    return sum((b[0] - a[0]) * (b[1] + a[1]) for a, b in zip(ring, ring[1:] + ring[:1]))


def polygon(ring, layer=0, height=0):
    """The corners without the first again at the end, in either direction."""
    ring = list(ring) if area(ring) > 0 else list(ring)[::-1]
    attributes = {'h': struct.pack('<i', height)} if height else {}
    if len(ring) == 4:  # the name of a rectangle goes into its middle only if it says so
        xs, ys = zip(*ring)
        attributes['c'] = struct.pack('<2i', (max(xs) - min(xs)) // 2, (max(ys) - min(ys)) // 2)
    return {'layer': layer, 'parts': [{'type': RING, 'points': ring, 'attributes': attributes}]}


def line(points, layer=0):
    return {'layer': layer, 'parts': [{'type': LINE, 'points': list(points)}]}


def point(place, layer=0):
    return {'layer': layer, 'parts': [{'type': POINTS, 'points': [place]}]}


def map_table(code, shapes, texts):
    """Texts are columns by name. The objects are numbered from 1."""
    columns = [(each, 'CharString', 2, text_column(values)) for each, values in texts.items()]
    columns.append(('OID', 'Integer', 4095, number_column(range(1, len(shapes) + 1))))
    columns.append(('shape', 'Shape', 4094, shape_column(shapes)))
    fields = []
    for key, (each, coder, kind, (data, decoded)) in enumerate(columns):
        version = 4 if coder == 'Shape' else 1
        record = struct.pack('<I', key) + name(each) + name(each) + name(coder)
        record += struct.pack('<HHHBB', version, kind, 0, 0, 0)
        fields.append(entry(record, entries([entry(struct.pack('<IB', len(shapes), 0), data, decoded)])))
    meta = bytes(16) + struct.pack('<I', len(shapes)) + bytes(4) + code.encode() + b'\0'
    points = [place for shape in shapes for part in shape['parts'] for place in part['points']]
    xs, ys = zip(*points)
    return {code: (1, entries(fields)), code + '.meta': (0, struct.pack('<I', len(meta) + 4) + meta),
            code + '.spidx': (0, struct.pack('<I4i', 1, min(xs), min(ys), max(xs), max(ys)))}


def map_container(items):
    return entries([entry(name(each) + struct.pack('<H', kind), data) for each, (kind, data) in items.items()])


# The look

def colour(rgb):
    return (rgb & 0xFF) << 16 | rgb & 0xFF00 | rgb >> 16


def line_symbol(rgb, width, casing=None):
    if casing is None:
        return struct.pack('<HhhI', 0, width, 0, colour(rgb))
    return struct.pack('<HhhIBIB', 16, width, 0, colour(rgb), 3, colour(casing), 0)


def area_symbol(rgb, outline):
    """The outline is the code of a line symbol."""
    return struct.pack('<BIHIhII', 0, 0, 0, colour(rgb), 0, outline, 0)


def text_symbol(pixels, halo=None):
    edge = 0 if halo is None else 16
    font = struct.pack('<5h8B32s', round(-pixels * 2.65), 0, 0, 0, 400, 0, 0, edge, 204, 0, 0, 0, 0, b'Arial')
    return font if halo is None else font + struct.pack('<BIB', 4, colour(halo), 1)


def disc(radius, rgb):
    """A picture for points."""
    select = struct.pack('<IHHHhhIHIh', 26, 0x012D, 2, 0, 1, 0, colour(rgb), 0, colour(rgb), 0)
    ellipse = struct.pack('<IH4h', 14, 0x0418, -radius, -radius, radius, radius)
    return struct.pack('<hhHhhIHIh', 2, 100, 5, 0, 0, 0, 1, 0, 0) + select + ellipse


def graphic_library(points, lines, areas, texts):
    """Symbols by their codes. A text comes with its colour."""
    def records(kind, symbols):
        data = bytes(18) + struct.pack('<h', len(symbols)) + bytes(4)
        for code, symbol in symbols.items():
            symbol, rgb = symbol if kind == 3 else (symbol, 0)
            body = bytes([kind, 0, kind == 0]) + symbol + struct.pack('<I', colour(rgb))
            data += struct.pack('<iihh', code, 0, 0, len(body)) + body
        return data
    return b''.join(records(kind, symbols) for kind, symbols in enumerate((points, lines, areas, texts)))
