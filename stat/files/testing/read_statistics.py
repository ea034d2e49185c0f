"""Prints the records of statistics files and packages, a line each. Shares no code with the program.

Usage: read_statistics.py FILE...
"""

import datetime
import gzip
import io
import struct
import sys
import xml.etree.ElementTree as xml
import zlib


class Reader(io.BytesIO):
    def more(self):
        return self.tell() < len(self.getvalue())

    def number(self):
        first = self.read(1)[0]
        following = 8 - (first ^ 0xFF).bit_length()
        return int.from_bytes(bytes([first & 0x7F >> following]) + self.read(following), "big")

    def block(self, size):
        stored = self.read(size)
        assert struct.unpack("<I", stored[:4])[0] == zlib.crc32(stored[4:]), "wrong checksum"
        return Reader(stored[4:])

    def narrow(self):
        return self.read(self.number())

    def wide(self):
        body = Reader(self.narrow())
        units = list(body.read(body.number())) if body.more() else []
        highs, done = body.narrow() if body.more() else b"", 0
        while body.more():
            run, index = divmod(body.number(), len(highs))
            for place in range(done, done + run if run else len(units)):
                units[place] |= highs[index] << 8
            done += run
        return "".join(map(chr, units))

    def value(self, kind):
        if kind in ("string", "uint", "int"):
            return {"string": self.wide, "uint": self.number, "int": lambda: struct.unpack("<i", self.read(4))[0]}[kind]()
        days = 0 if kind == "time" else self.number()
        seconds = 0 if kind == "date" else self.number()
        moment = datetime.datetime(1899, 12, 30) + datetime.timedelta(days, seconds)
        return moment.strftime("%d.%m.%Y %-H:%M:%S" if seconds else "%d.%m.%Y")

    def fields(self, schema, section):
        return [f"{field.get('tag')}={self.value(field.get('type'))}" for field in schema.iterfind(f".//{section}/field")]

    def header(self):
        return self.block(struct.unpack("<II", self.read(8))[0])


def identity(document):
    for uid in document.iter("uid"):
        print("uid", uid.text)


def tables(file):
    header = file.header()
    name, schema = header.narrow().decode(), xml.fromstring(header.wide())
    identity(schema)
    while header.more():
        key = header.fields(schema, "table_id")
        block = file.block(header.number())
        while block.more():
            print(name, *key, *block.fields(schema, "record_id"), *block.fields(schema, "record_content"))


def organisations(file, has_metadata):
    header = file.header()
    if has_metadata:
        identity(xml.fromstring(header.wide()))
    while header.more():
        name, text, block = header.wide(), header.narrow().decode(), file.block(header.number())
        while block.more():
            print("organisations", name, text, *(block.number() for _ in range(4)))


def usage(document):
    identity(document)
    for city in document.iter("bd_usage"):
        for issue in city.iter("stat_data"):
            names = "issue_date", "run_count", "activity", "first_run", "last_run"
            print("usage", city.findtext("city_name"), *(f"{name}={issue.get(name, 0)}" for name in names))


def read(data):
    file = Reader(data)
    magic = file.read(9)
    if magic == b"#VC:U:v1#":
        while file.more():
            read(gzip.decompress(file.block(file.number()).read()))
    elif magic == b"#VS:X:v1#":
        tables(file)
    elif magic.startswith(b"#VS:O:"):
        organisations(file, magic == b"#VS:O:v2#")
    elif data:
        usage(xml.fromstring(data))


sys.stdout.reconfigure(encoding="utf-8")
for path in sys.argv[1:]:
    with open(path, "rb") as source:
        read(source.read())
