"""checks.py BUILD ARCHIVES [-k PATTERN]: `probe update` against real peers, by each way to the server."""

import os
import pathlib
import shutil
import signal
import subprocess
import sys
import tempfile
import unittest

import peers

FIRST_ISSUE, SECOND_ISSUE = "Olkhovets-01.12.2011", "Olkhovets-02.01.2012"
WHOLE, DELTA = f"{SECOND_ISSUE}.msiz", f"{SECOND_ISSUE}-from-01.12.2011.delta"
PACKAGE_FILES = (".msiz", ".delta")

build = scratch = None


def sample(relative):
    return build / "updates/2/ver3" / relative


def size_of(path):
    try:
        return path.stat().st_size
    except FileNotFoundError:
        return 0


class Client:
    """A machine with an empty store."""

    def __init__(self, home, server):
        self.home, self.server, self.proxy_options = home, server, []
        self.store = home / "Velm/VelmUpdate"
        self.environment = {name: str(home) for name in ("HOME", "VESK_MACHINE_FOLDER", "VESK_OBJECTS_FOLDER")}

    def use_proxy(self, proxy, password):
        if isinstance(proxy, peers.SquidWithNtlm):
            account = self.home / "account"
            account.write_text(f"{peers.DOMAIN}:{peers.USER}:{password}\n")
            self.environment["NTLM_USER_FILE"] = str(account)
            self.proxy_options = ["--proxy", proxy.address, "--ntlm"]
        else:
            self.proxy_options = ["--proxy", proxy.scheme + proxy.address, "--login", f"{peers.USER}:{password}"]

    def start(self, *words):
        command = [build / "bin/probe", "update", "--server", self.server.url, *self.proxy_options, *words]
        return subprocess.Popen(command, env=self.environment, stdout=subprocess.PIPE, stderr=subprocess.STDOUT,
                                encoding="utf-8")

    def install(self, full_name):
        """Leaves in the store what the installer would, and returns the kept package."""
        kept, mark = self.store / f"Repository/Install/{full_name}.msi", self.store / f"Installed/{full_name}.mark"
        for source, target in ((f"kept/{full_name}.msi", kept), (f"download/{full_name}.info", mark)):
            target.parent.mkdir(parents=True, exist_ok=True)
            shutil.copyfile(sample(source), target)
        return kept

    def temp_file(self, name):
        return self.store / "Temp" / name


class Scenarios:
    """What must hold by every way."""

    proxy_kind = None

    @classmethod
    def start_peer(cls, kind, *arguments):
        peer = kind(scratch / "root", scratch / f"{cls.__name__}-{kind.__name__}", *arguments)
        cls.addClassCleanup(peer.kill)
        peer.start()
        return peer

    @classmethod
    def setUpClass(cls):
        cls.server = cls.start_peer(peers.Nginx)
        cls.proxy = cls.proxy_kind and cls.start_peer(cls.proxy_kind)

    def setUp(self):
        self.server.serve(sample(""))
        self.server.take_requests()
        self.client = Client(pathlib.Path(tempfile.mkdtemp(dir=scratch)), self.server)
        if self.proxy:
            self.client.use_proxy(self.proxy, peers.PASSWORD)

    def start_probe(self, *words):
        probe = self.enterContext(self.client.start(*words))
        self.addCleanup(probe.kill)
        return probe

    def run_probe(self, *words, exit_code=0):
        probe = self.start_probe(*words)
        output = probe.communicate(timeout=peers.PATIENCE)[0]
        self.assertEqual(probe.returncode, exit_code, output)
        return output

    def take_downloads(self, endings=PACKAGE_FILES):
        """Such files as the server has been asked for since the last call: "NAME" or "NAME bytes=N-"."""
        requests = self.server.take_requests()
        leaves_mark = bool(self.proxy) and not isinstance(self.proxy, peers.Microsocks)
        for request in requests:
            self.assertEqual(bool(request.via), leaves_mark, f"{request} has come by another way")
        return [f"{os.path.basename(request.path)} {request.range}".strip() for request in requests
                if request.method == "GET" and request.path.endswith(endings)]

    def assert_stored(self, full_name):
        stored = self.client.temp_file(f"{full_name}.msi").read_bytes()
        self.assertTrue(stored == sample(f"kept/{full_name}.msi").read_bytes(), f"{full_name} has other bytes")

    def assert_fetch_asks_for(self, *downloads):
        self.run_probe("fetch", SECOND_ISSUE)
        self.assert_stored(SECOND_ISSUE)
        self.assertEqual(self.take_downloads(), list(downloads))

    def begin_download(self, name):
        """Returns the probe in the middle of that file."""
        with self.server.slow():
            probe = self.start_probe("fetch", SECOND_ISSUE)
            peers.wait_until(lambda: self.received(name) or probe.poll() is not None, "the first bytes")
        if probe.poll() is not None:
            self.fail(probe.stdout.read())
        return probe

    def kill_in_download(self, name):
        probe = self.begin_download(name)
        probe.kill()
        probe.wait()
        peers.wait_until(self.take_downloads, "the server to notice")

    def received(self, name):
        return size_of(self.client.temp_file(f"{name}.part"))

    def test_list_fetches_descriptions_once(self):
        offered = [line.split()[1] for line in self.run_probe("list").splitlines() if line.startswith("new ")]
        self.assertCountEqual(offered, [SECOND_ISSUE, "Sosnovka-01.12.2011", "Walks-1.0", "Photos-1.2"])
        self.assertEqual(len(self.take_downloads(".info")), len(offered) + 1, "the hidden one is described too")

        self.run_probe("list")
        self.assertEqual(self.take_downloads(".info"), [])

    def test_fetch_leaves_the_makers_packages(self):
        names = [SECOND_ISSUE, "Walks-1.0", "Photos-1.2"]
        self.run_probe("fetch", *names)
        for name in names:
            self.assert_stored(name)
        self.assertCountEqual(self.take_downloads(), [f"{name}.msiz" for name in names])

    def test_next_issue_comes_as_delta(self):
        self.client.install(FIRST_ISSUE)
        self.assert_fetch_asks_for(DELTA)

    def test_comes_whole_when_kept_package_is_damaged(self):
        kept = self.client.install(FIRST_ISSUE)
        kept.write_bytes(kept.read_bytes()[:-1] + b"!")
        self.assert_fetch_asks_for(WHOLE)

    def test_comes_whole_when_delta_is_missing(self):
        self.client.install(FIRST_ISSUE)
        (self.server.tree / "download" / DELTA).unlink()
        self.assert_fetch_asks_for(WHOLE)

    def test_killed_in_download(self):
        self.kill_in_download(WHOLE)
        self.assert_fetch_asks_for(f"{WHOLE} bytes={self.received(WHOLE)}-")

    def test_killed_in_download_of_delta(self):
        self.client.install(FIRST_ISSUE)
        self.kill_in_download(DELTA)
        self.assert_fetch_asks_for(f"{DELTA} bytes={self.received(DELTA)}-")

    def test_resumes_through_a_redirect(self):
        self.kill_in_download(WHOLE)
        self.server.move_downloads()
        self.assert_fetch_asks_for(*2 * [f"{WHOLE} bytes={self.received(WHOLE)}-"])

    def test_killed_after_last_byte(self):
        # No signal can be aimed at that moment, so the last bytes are put there by hand.
        self.kill_in_download(WHOLE)
        shutil.copyfile(sample(f"download/{WHOLE}"), self.client.temp_file(f"{WHOLE}.part"))
        self.assert_fetch_asks_for()

    def test_killed_when_unpacking_begins(self):
        probe = self.start_probe("fetch", SECOND_ISSUE)
        self.assertIn(f"received {SECOND_ISSUE}\n", probe.stdout)
        probe.kill()
        probe.wait()
        self.assertEqual(self.take_downloads(), [WHOLE])
        self.assert_fetch_asks_for()

    def test_server_dies_in_download(self):
        probe = self.begin_download(WHOLE)
        self.server.kill()
        try:
            output = probe.communicate(timeout=peers.PATIENCE)[0]
        finally:
            self.server.start()
        self.assertEqual(probe.returncode, 1, output)
        self.assert_fetch_asks_for(f"{WHOLE} bytes={self.received(WHOLE)}-")

    def test_cut_connection_is_resumed_in_the_same_run(self):
        probe = self.begin_download(WHOLE)
        probe.send_signal(signal.SIGSTOP)
        for peer in filter(None, (self.server, self.proxy)):
            peer.kill()
            peer.start()
        probe.send_signal(signal.SIGCONT)

        output = probe.communicate(timeout=peers.PATIENCE)[0]
        self.assertEqual(probe.returncode, 0, output)
        self.assert_stored(SECOND_ISSUE)
        self.assertRegex("\n".join(self.take_downloads()), rf"\A{WHOLE} bytes=[1-9]\d*-\Z")


class ProxyScenarios(Scenarios):
    def test_wrong_password_fails(self):
        self.client.use_proxy(self.proxy, "wrong")
        self.assertIn("state SynchronizeFail\n", self.run_probe("list", exit_code=1))
        self.assertEqual(self.server.take_requests(), [])

        self.client.use_proxy(self.proxy, peers.PASSWORD)
        self.assert_fetch_asks_for(WHOLE)

    def test_posts_pass_and_are_redirected(self):
        self.client.server = self.start_peer(peers.PreparingServer, sample(""))
        self.run_probe("fetch", SECOND_ISSUE)
        self.assert_stored(SECOND_ISSUE)


class Direct(Scenarios, unittest.TestCase):
    pass


class TinyproxyBasic(ProxyScenarios, unittest.TestCase):
    proxy_kind = peers.Tinyproxy


class SquidBasic(ProxyScenarios, unittest.TestCase):
    proxy_kind = peers.SquidWithBasic


class SquidDigest(ProxyScenarios, unittest.TestCase):
    proxy_kind = peers.SquidWithDigest


class Socks(ProxyScenarios, unittest.TestCase):
    proxy_kind = peers.Microsocks


class SquidNtlm(ProxyScenarios, unittest.TestCase):
    proxy_kind = peers.SquidWithNtlm


if __name__ == "__main__":
    # The peers are ended however this process is told to end.
    for ending in (signal.SIGTERM, signal.SIGHUP):
        signal.signal(ending, signal.default_int_handler)
    os.umask(0o022)

    build = pathlib.Path(sys.argv[1]).resolve()
    with tempfile.TemporaryDirectory(prefix="interop-") as folder:
        scratch = pathlib.Path(folder)
        scratch.chmod(0o755)
        peers.unpack(pathlib.Path(sys.argv[2]), scratch / "root")
        try:
            unittest.main(argv=[sys.argv[0], *sys.argv[3:]], verbosity=2)
        finally:
            for kind in (Direct, TinyproxyBasic, SquidBasic, SquidDigest, Socks, SquidNtlm):
                kind.doClassCleanups()
