"""Real peers on loopback: nginx, tinyproxy, squid and microsocks. Each is a child process with a folder of its own."""

import collections
import contextlib
import http.client
import os
import pathlib
import shutil
import signal
import socket
import subprocess
import sys
import time

HOST = "127.0.0.1"
DOMAIN, USER, PASSWORD = "VELM", "reader", "open-sesame"
PATIENCE = 300  # seconds

Request = collections.namedtuple("Request", "method path range via")


def wait_until(condition, what):
    deadline = time.monotonic() + PATIENCE
    while not condition():
        if time.monotonic() > deadline:
            raise TimeoutError(f"waited in vain for {what}")
        time.sleep(0.01)


def unpack(archives, root):
    root.mkdir()
    for archive in archives.glob("*.deb"):
        subprocess.run(["dpkg-deb", "--extract", archive, root], check=True)


def free_port():
    with socket.socket() as holder:
        holder.bind((HOST, 0))
        return holder.getsockname()[1]


class Peer:
    """`root` holds the unpacked packages. A peer keeps its port when it is started again."""

    scheme = ""  # of a proxy that isn't reached over plain HTTP

    def __init__(self, root, folder):
        self.root, self.folder, self.port = root, folder, free_port()
        self.address = f"{HOST}:{self.port}"
        self.process = None
        folder.mkdir()

    def command(self):
        raise NotImplementedError

    def start(self):
        libraries = [*self.root.glob("usr/lib/*-linux-*"), *self.root.glob("usr/lib/*-linux-*/samba")]
        with open(self.folder / "output", "a") as output:
            self.process = subprocess.Popen(self.command(), env={"LD_LIBRARY_PATH": ":".join(map(str, libraries))},
                                            stdin=subprocess.DEVNULL, stdout=output, stderr=output,
                                            start_new_session=True)
        wait_until(self.is_listening, type(self).__name__)

    def kill(self):
        """Ends it at once, with its helpers."""
        if self.process:
            with contextlib.suppress(ProcessLookupError):
                os.killpg(self.process.pid, signal.SIGKILL)
            self.process.wait()
            self.process = None

    def is_listening(self):
        if self.process.poll() is not None:
            raise RuntimeError(f"{type(self).__name__} has ended:\n" + (self.folder / "output").read_text())
        with socket.socket() as caller:
            return caller.connect_ex((HOST, self.port)) == 0

    def write(self, name, text):
        (self.folder / name).write_text(text)
        return self.folder / name


class Nginx(Peer):
    def __init__(self, root, folder):
        super().__init__(root, folder)
        self.url = f"http://{self.address}/ver3"
        self.tree = folder / "site/ver3"
        self.lines_taken = 0

    def command(self):
        temporary = "".join(f"{kind}_temp_path temp;" for kind in ("client_body", "proxy", "fastcgi", "uwsgi", "scgi"))
        return [self.root / "usr/sbin/nginx", "-p", self.folder, "-e", "stderr", "-c", self.write("nginx.conf", f"""
            daemon off;
            master_process off;
            pid pid;
            events {{}}
            http {{
                {temporary}
                log_format requests '$request_method|$request_uri|$http_range|$http_via';
                access_log requests.log requests;
                server {{
                    listen {self.address};
                    root site;
                    if (-d $document_root/moved) {{
                        rewrite ^/ver3/download/(.*) /moved/$1 redirect;
                    }}
                    location ~ \\.(msiz|delta)$ {{
                        if (-f {self.folder}/slow) {{
                            limit_rate 8k;
                        }}
                    }}
                }}
            }}""")]

    def serve(self, tree):
        shutil.rmtree(self.tree.parent, ignore_errors=True)
        shutil.copytree(tree, self.tree)

    def move_downloads(self):
        """From now on they are reached through a redirect."""
        (self.tree / "download").rename(self.tree.parent / "moved")

    @contextlib.contextmanager
    def slow(self):
        """Packages and deltas that are asked for meanwhile trickle."""
        mark = self.write("slow", "")
        try:
            yield
        finally:
            mark.unlink()

    def take_requests(self):
        """Those that have ended since the last call."""
        # A request is logged after its answer; by the answer to one more, that has happened.
        with contextlib.closing(http.client.HTTPConnection(HOST, self.port)) as connection:
            connection.request("HEAD", "/")
            connection.getresponse()

        lines = (self.folder / "requests.log").read_text().split("\n")[self.lines_taken:-1]
        self.lines_taken += len(lines)
        requests = (Request(*("" if word == "-" else word for word in line.split("|"))) for line in lines)
        return [request for request in requests if request.path != "/"]


class PreparingServer(Peer):
    """Our own test server, for what no plain web server does: it takes posts, and redirects them."""

    def __init__(self, root, folder, tree):
        super().__init__(root, folder)
        self.url, self.tree = f"http://{self.address}/ver3", tree

    def command(self):
        script = pathlib.Path(__file__).resolve().parents[2] / "tools/updateserver/updateserver"
        return [sys.executable, "-B", script, self.tree, "--protocol", "1", "--port", str(self.port),
                "--rule", "/prepare redirect", "--rule", "/download/* redirect"]


class Tinyproxy(Peer):
    def command(self):
        return [self.root / "usr/bin/tinyproxy", "-d", "-c", self.write("tinyproxy.conf", "\n".join([
            f"Listen {HOST}", f"Port {self.port}", "MaxClients 20", "Timeout 60", f"BasicAuth {USER} {PASSWORD}", ""]))]


class Microsocks(Peer):
    scheme = "socks5h://"

    def command(self):
        return [self.root / "usr/bin/microsocks", "-i", HOST, "-p", str(self.port), "-u", USER, "-P", PASSWORD]


class Squid(Peer):
    """Caches nothing, so that the server's log shows all that is asked."""

    def authentication(self):
        raise NotImplementedError

    def command(self):
        # Started by root, squid becomes another user, who must be able to write the log.
        log = self.write("cache.log", "")
        log.chmod(0o666)
        return [self.root / "usr/sbin/squid", "-N", "-n", f"interop{self.port}", "-f", self.write("squid.conf", f"""
            http_port {self.address}
            visible_hostname interop
            {self.authentication()}
            acl known proxy_auth REQUIRED
            http_access allow known
            http_access deny all
            cache deny all
            dns_nameservers {HOST}
            pid_filename none
            access_log none
            cache_log {log}
            netdb_filename none
            pinger_enable off
            mime_table {self.root}/usr/share/squid/mime.conf
            icon_directory {self.root}/usr/share/squid/icons
            error_directory {self.root}/usr/share/squid-langpack/en
            unlinkd_program {self.root}/usr/lib/squid/unlinkd
            """)]


class SquidWithBasic(Squid):
    def authentication(self):
        digest = subprocess.check_output(["openssl", "passwd", "-apr1", PASSWORD], text=True)
        users = self.write("users", f"{USER}:{digest}")
        return f"auth_param basic program {self.root}/usr/lib/squid/basic_ncsa_auth {users}"


class SquidWithDigest(Squid):
    def authentication(self):
        users = self.write("users", f"{USER}:{PASSWORD}")
        return (f"auth_param digest program {self.root}/usr/lib/squid/digest_file_auth {users}\n"
                "auth_param digest realm interop")


class SquidWithNtlm(Squid):
    def authentication(self):
        """Given the account, the helper needs no daemon."""
        return (f"auth_param ntlm program {self.root}/usr/bin/ntlm_auth --helper-protocol=squid-2.5-ntlmssp"
                f" --configfile={self.write('smb.conf', '')} --username={USER} --domain={DOMAIN} --password={PASSWORD}")
