#!/usr/bin/env python3
"""Prints the tables of a map data container, a row a line. It follows FORMAT.md and shares nothing with the engine."""
import struct
import sys


def entries(data):
    """Yields the decoded length, the record and the data of each entry of a list."""
    at = 0
    while data[at:at + 4] == b"PK\3\4":
        length, decoded, record = struct.unpack_from("<IIH", data, at + 6)
        at += 20 + record + length
        yield decoded, data[at - length - record:at - length], data[at - length:at]
    assert data[at:] == bytes(20)


def name(record):
    length = int.from_bytes(record[:2], "little")
    return record[2:length + 1].decode("cp1251"), record[length + 2:]


class Bits:
    def __init__(self, data):
        self.rest = int.from_bytes(data, "little")

    def take(self, count=1):
        self.rest, value = divmod(self.rest, 1 << count)
        return value

    def var(self):
        low = self.take(5)
        return low + (self.var() << 5 if self.take() else 0)


def signed(value):
    return (value + 2**31) % 2**32 - 2**31


def until(end, take):
    return list(iter(take, end))


def coder(bits, kind="Integer"):
    """Reads a coder's beginning and returns the function that decodes its next value."""
    repeat, full, _ = bits.take(), bits.take(), bits.take()
    base_mode = kind == "Integer" and bits.take()
    base, n, leaf_width = bits.var(), bits.var(), bits.var()
    nodes = [[bits.take((2 * n - 1).bit_length()) for _ in "lr"] for _ in range(n - 1)]
    leaves = [bits.take(leaf_width) for _ in range(n)]
    table = range(256 if full else bits.var())
    if kind == "CharWord":
        bits.var()
        table = [bytes(until(0, lambda: bits.take(8))) for _ in table]
    elif not full:
        table = [bits.var() if kind == "Integer" else bits.take(8) for _ in table]
    previous = 0

    def symbol(node=0):
        return symbol(nodes[node][bits.take()]) if node < n - 1 else table[leaves[node - n + 1]]

    def fresh():
        if kind != "Integer":
            return (b" ".join(until(b" ", symbol)) if kind == "CharWord" else bytes(until(0, symbol))).decode("cp1251")
        digits, low = divmod(symbol(), 4)
        magnitude = digits and bits.take(digits - 1) + (1 << digits - 1)
        return signed((base if base_mode else previous) + 2 * (~magnitude if low & 2 else magnitude) + low % 2)

    def value():
        nonlocal previous
        if not (repeat and bits.take()):
            previous = fresh()
        return previous

    return value


def shape_coder(bits):
    one_part, one_type, common_type, x, y = bits.take(), bits.take(), bits.var(), bits.var(), bits.var()
    _, _, object_bags, part_bags = bits.var(), bits.var(), bits.take(), bits.take()
    part_count = (lambda: 1) if one_part else coder(bits)
    layer = coder(bits)
    part_type = (lambda: common_type) if one_type else coder(bits)
    point_count, dx, dy = coder(bits), coder(bits), coder(bits)
    object_bag, part_bag = [coder(bits) if present else int for present in (object_bags, part_bags)]

    def bag(length):
        return bytes(bits.take(8) for _ in range(length())).hex()

    def part():
        nonlocal x, y
        text = f" {part_type()}{'-+'[bits.take()]}"
        for _ in range(point_count()):
            x, y = signed(x + dx()), signed(y + dy())
            text += f"({x},{y})"
        return text + bag(part_bag)

    def value():
        count, code = part_count(), layer()
        text = f"{code}:" + "".join(part() for _ in range(count)) + " " + bag(object_bag)
        return text if count else None

    return value


def column(record, blocks):
    kind = name(name(name(record[4:])[1])[1])[0]
    for decoded, block, data in entries(blocks):
        value = shape_coder(Bits(data)) if kind == "Shape" else coder(Bits(data), kind)
        values = [value() for _ in range(int.from_bytes(block[:4], "little"))]
        assert decoded == sum(len(v) + 1 if kind.startswith("Char") else 4 for v in values)
        yield from ("null" if v in (None, signed(0xEFFFFFFF)) else str(v) for v in values)


with open(sys.argv[1], "rb") as container, open(sys.argv[2], "w", encoding="utf-8") as out:
    for _, entry, content in entries(container.read()):
        table_name, entry_kind = name(entry)
        if entry_kind == b"\1\0":
            for row in zip(*(column(field, blocks) for _, field, blocks in entries(content)), strict=True):
                print(table_name, *row, sep="|", file=out)
