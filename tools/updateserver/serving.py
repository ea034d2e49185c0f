"""HTTP, the log, and the rules' effects."""

import base64
import io
import itertools
import re
import socketserver
import sys
import threading
import time
from http.server import BaseHTTPRequestHandler
from pathlib import Path
from urllib.parse import unquote
from xml.etree import ElementTree

from answers import PlainFiles, Preparing, Refusal
from rules import Rules

BASE = "/ver3"
FEEDBACK = "/v3/info/"
MOVED = "/moved"
PIECE = 1 << 16
PIECES_A_SECOND = 20
LIST_LIFETIME = 3600


class Log:
    """A line for each request, written before it is answered: METHOD TARGET RANGE BODY_FILE, "-" for none."""

    def __init__(self, folder):
        self._folder = folder
        self._numbers = itertools.count(1)
        self._lock = threading.Lock()
        self._file = sys.stderr
        if folder:
            folder.mkdir(parents=True, exist_ok=True)
            self._file = open(folder / "requests.log", "w", encoding="latin-1")

    def add(self, method, target, wanted_range, body):
        with self._lock:
            body_file = "-"
            if body and self._folder:
                body_file = f"{next(self._numbers)}.body"
                (self._folder / body_file).write_bytes(body)
            print(method, target, wanted_range or "-", body_file, file=self._file, flush=True)


class Reports:
    """What users have reported, in the files reports/1.xml and so on."""

    def __init__(self, log_folder):
        self._folder = log_folder and log_folder / "reports"
        self._numbers = itertools.count(1)
        self._lock = threading.Lock()

    def take(self, body):
        try:
            ElementTree.fromstring(body)
        except ElementTree.ParseError:
            raise Refusal(400) from None
        if not self._folder:
            return
        with self._lock:
            self._folder.mkdir(exist_ok=True)
            (self._folder / f"{next(self._numbers)}.xml").write_bytes(body)


class Server(socketserver.ThreadingTCPServer):
    allow_reuse_address = True
    daemon_threads = True
    request_queue_size = 64

    def __init__(self, port, tree, kind, log_folder):
        super().__init__(("127.0.0.1", port), Exchange)
        self.tree = tree
        self.kind = kind
        self.rules = Rules()
        self.log = Log(log_folder)
        self.reports = Reports(log_folder)

    def origin(self):
        return f"http://127.0.0.1:{self.server_address[1]}"

    def address(self):
        return self.origin() + BASE

    def handle_error(self, request, client_address):
        # Clients hang up whenever they like.
        if not isinstance(sys.exc_info()[1], ConnectionError):
            super().handle_error(request, client_address)


class Exchange(BaseHTTPRequestHandler):
    protocol_version = "HTTP/1.1"
    disable_nagle_algorithm = True

    def log_message(self, *_):
        pass

    def rule(self, action):
        return self.server.rules.take(self.resource, action)

    def serve(self):
        body = self.rfile.read(int(self.headers.get("Content-Length", 0)))
        self.server.log.add(self.command, self.path, self.headers.get("Range"), body)

        # A client that takes us for its proxy sends the whole address.
        target = re.sub("^http://[^/]*", "", self.path)
        path = unquote(target.removeprefix(MOVED).partition("?")[0])
        self.resource = path.removeprefix(BASE)

        if slow := self.rule("slow"):
            time.sleep(slow[0] / 1000)
        if silent := self.rule("silent") is not None:
            self.rfile.read()
        if silent or self.rule("hang-up") is not None:
            self.close_connection = True
            return None
        if not self.is_logged_in():
            return self.send_empty(407, {"Proxy-Authenticate": 'Basic realm="updateserver"'})
        if not target.startswith(MOVED) and self.rule("redirect") is not None:
            location = self.server.origin() + MOVED + target
            return self.send_empty(302, {"Location": location})
        if other := self.rule("redirect-to"):
            return self.send_empty(302, {"Location": other[0]})
        if status := self.rule("status"):
            return self.send_empty(status[0])
        if not path.startswith(BASE + "/") and path != FEEDBACK:
            return self.send_empty(404)

        try:
            with self.open_answer(body) as content:
                self.send_content(content)
        except Refusal as refusal:
            self.send_empty(refusal.status)

    do_GET = do_HEAD = do_POST = serve

    def is_logged_in(self):
        login = self.rule("proxy-login")
        given = self.headers.get("Proxy-Authorization")
        return not login or given == "Basic " + base64.b64encode(login[0].encode()).decode()

    def honest_answer(self, body):
        if self.resource == FEEDBACK:
            if self.command != "POST":
                raise Refusal(405)
            self.server.reports.take(body)
            return b""
        tree = self.server.tree
        if self.server.kind == 2:
            answers = PlainFiles(tree)
        else:
            answers = Preparing(tree, lambda: (self.rule("prepare") or ["ready"])[0])
        return answers.post(self.resource, body) if self.command == "POST" else answers.get(self.resource)

    def open_answer(self, body):
        other = self.rule("file")
        answer = self.server.tree / other[0] if other else self.honest_answer(body)
        replace, flip = self.rule("replace"), self.rule("flip")
        if isinstance(answer, Path):
            if not replace and not flip:
                return answer.open("rb")
            answer = answer.read_bytes()

        answer = bytearray(answer)
        if replace:
            answer = answer.replace(replace[0].encode(), replace[1].encode())
        if flip and answer:
            answer[flip[0] % len(answer)] ^= 1
        return io.BytesIO(answer)

    def wanted_start(self):
        wanted = re.fullmatch(r"bytes=(\d+)-", self.headers.get("Range", ""))
        return int(wanted[1]) if wanted and self.rule("no-ranges") is None else None

    def send_content(self, content):
        size = content.seek(0, io.SEEK_END)
        start = self.wanted_start()
        if start is not None and start >= size:
            return self.send_empty(416, {"Content-Range": f"bytes */{size}"})
        content.seek(start or 0)

        # The size that a client is told stays true, so that an endless body comes as a surprise.
        has_body = self.command != "HEAD"
        endless = has_body and self.rule("endless") is not None
        chunked = has_body and self.rule("chunked") is not None

        headers = {}
        if self.resource == "/infolist":
            headers["Expires"] = self.date_time_string(time.time() + LIST_LIFETIME)
        if start is not None:
            headers["Content-Range"] = f"bytes {start}-{size - 1}/{size}"
        if chunked:
            headers["Transfer-Encoding"] = "chunked"
        elif endless:
            headers["Connection"] = "close"
        else:
            headers["Content-Length"] = size - (start or 0)

        self.send_head(200 if start is None else 206, headers)
        if has_body:
            self.send_body(content, endless, chunked)

    def send_empty(self, status, headers=None):
        self.send_head(status, {"Content-Length": 0} | (headers or {}))

    def send_head(self, status, headers):
        headers = {"Date": self.date_time_string()} | headers
        headers.update(self.server.rules.take_each(self.resource, "header"))

        self.send_response_only(status)
        for name, value in headers.items():
            if value != "":
                self.send_header(name, value)
        self.end_headers()

    def send_body(self, content, endless, chunked):
        rate, cut, stall = self.rule("rate"), self.rule("cut"), self.rule("stall")
        piece_size = max(1, rate[0] // PIECES_A_SECOND) if rate else PIECE
        left = (cut or stall or [sys.maxsize])[0]

        while left and (piece := content.read(min(piece_size, left)) or endless and bytes(min(piece_size, left))):
            self.wfile.write(b"%x\r\n%b\r\n" % (len(piece), piece) if chunked else piece)
            left -= len(piece)
            if rate:
                time.sleep(1 / PIECES_A_SECOND)

        if stall and not left:
            self.rfile.read()
        if not left:
            self.close_connection = True
        elif chunked:
            self.wfile.write(b"0\r\n\r\n")
