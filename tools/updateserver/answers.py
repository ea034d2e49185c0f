"""What an honest server answers, from a tree that packagemaker has written. An answer is bytes or a file's path."""

import re
from xml.etree import ElementTree

SERVER_INFO = """<?xml version="1.0" encoding="UTF-8"?>
<server_info>
  <tag>test</tag>
  <name>Тестовый сервер обновлений</name>
  <city>Ольховец</city>
  <organization>Kestra</organization>
  <contact_info><phone>000-00-00</phone><person>Дежурный</person></contact_info>
</server_info>
""".encode()


class Refusal(Exception):
    def __init__(self, status):
        self.status = status


def find_file(folder, name):
    return folder / name if "/" not in name and "\0" not in name and (folder / name).is_file() else None


def existing_file(folder, name):
    if not (path := find_file(folder, name)):
        raise Refusal(404)
    return path


def parse_line(tag, line):
    if not re.fullmatch(f'<{tag}( \\w+="[^"]*")+ />', line):
        raise Refusal(400)
    return dict(re.findall(r'(\w+)="([^"]*)"', line))


def parse_lines(tag, body):
    text = body.decode(errors="replace")
    if not text.endswith("\n\n"):
        raise Refusal(400)
    return [parse_line(tag, line) for line in text[:-2].split("\n")]


def write_lines(tag, records):
    lines = ("".join(f' {name}="{value}"' for name, value in record.items()) for record in records)
    return ("".join(f"<{tag}{pairs} />\n" for pairs in lines) + "\n").encode()


def compressed(number):
    """As many leading one-bits as bytes follow, a zero, and the number."""
    following = next(count for count in range(5) if number < 1 << 7 * (count + 1))
    marks = (0xFF00 >> following & 0xFF) << 8 * following
    return (marks | number).to_bytes(following + 1, "big")


class PlainFiles:
    """Protocol 2."""

    def __init__(self, tree):
        self.tree = tree
        self.downloads = tree / "download"

    def get(self, path):
        if path in ("/ping", "/infolist"):
            return existing_file(self.tree, path[1:])
        return existing_file(self.downloads, path.removeprefix("/download/"))

    def post(self, path, _body):
        if path != "/stat":
            raise Refusal(404)
        return b""


class Preparing:
    """Protocol 1. Asking `status` gives the word for a package that it has."""

    def __init__(self, tree, status):
        self.tree = tree
        self.downloads = tree / "download"
        self.status = status

    def get(self, path):
        if path == "/infolist":
            packages = ElementTree.parse(existing_file(self.tree, "infolist")).iter("package")
            return write_lines("rv_il", ({"full_name": package.get("full_name")} for package in packages))
        if path == "/serverinfo":
            return SERVER_INFO
        folder = self.tree / "format2" if path.endswith(".info") else self.downloads
        return existing_file(folder, path.removeprefix("/download/"))

    def post(self, path, body):
        try:
            match path:
                case "/filteredinfolist":
                    return self.descriptions(parse_lines("req_pkginfo", body))
                case "/querydeltalist":
                    held = parse_lines("req_deltadesc", body)
                    return write_lines("rv_deltadesc", (delta for source in held for delta in self.deltas(source)))
                case "/prepare":
                    return write_lines("rv_prepare", map(self.prepare, parse_lines("req_prepare", body)))
                case "/upload/ustat" | "/upload/ucstat" | "/upload/sdlstat":
                    return b""
        except KeyError:
            raise Refusal(400) from None
        raise Refusal(404)

    def descriptions(self, requests):
        paths = (find_file(self.tree / "format2", request["name"] + ".info") for request in requests)
        blobs = [path.read_bytes() for path in paths if path]
        return b"".join([compressed(len(blobs)), *(compressed(len(blob)) for blob in blobs), *blobs])

    def is_intact(self, full_name, source):
        """Whether the client's file is the one that was published under that name."""
        sign = find_file(self.downloads, full_name + ".sign")
        line = f'size="{source["src_size"]}" hash="{source["hash"]}" hash_value="{source["src_hash_value"].lower()}"'
        return sign and line in sign.read_text()

    def deltas(self, source):
        if not self.is_intact(source["src_pkg"], source):
            return
        name, _, version = source["src_pkg"].partition("-")
        ending = f"-from-{version}.delta"
        for path in sorted(self.downloads.iterdir()):
            if path.name.startswith(name + "-") and path.name.endswith(ending):
                yield {"pkg": path.name.removesuffix(ending), "src_ver": version, "delta_size": path.stat().st_size}

    def prepare(self, request):
        package, version = request["pkg"], request.get("src_ver", "")
        path = find_file(self.downloads, f"{package}-from-{version}.delta")
        if not path or not self.is_intact(f"{package.partition('-')[0]}-{version}", request):
            path, version = find_file(self.downloads, package + ".msiz"), ""
        if not path:
            return {"pkg": package, "src_ver": "", "status": "fault", "size": 0, "msg": "no such package"}
        return {"pkg": package, "src_ver": version, "status": self.status(), "size": path.stat().st_size, "msg": ""}
