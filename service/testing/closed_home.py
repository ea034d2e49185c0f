#!/usr/bin/python3 -B
"""closed_home.py USER FOLDER FILE...: shows copies of these files in FOLDER, as a disk like those of gocryptfs and
sshfs, which only that user's own processes can open. It returns at once, and serves the disk until it is unmounted."""

import ctypes
import os
import struct
import sys

LOOKUP, FORGET, GETATTR, OPEN, READ, STATFS, RELEASE, FLUSH, INIT, FORGET_MANY = 1, 2, 3, 14, 15, 17, 18, 25, 26, 42
NO_ENTRY, NO_SUCH_CALL = 2, 38
SECONDS_KNOWN = 60

user, folder, *paths = sys.argv[1:]
files = [(os.path.basename(path).encode(), open(path, 'rb').read()) for path in paths]


def attributes(node):  # the folder is node 1
    size, mode = (0, 0o40700) if node == 1 else (len(files[node - 2][1]), 0o100600)
    return struct.pack('=6Q10I', node, size, 0, 0, 0, 0, 0, 0, 0, mode, 1, int(user), int(user), 0, 4096, 0)


def answer(call, node, data):
    if call == INIT:
        return struct.pack('=4I2HI9I', 7, 31, 0, 0, 0, 0, 4096, *[0] * 9)
    if call == LOOKUP:
        found = next((n for n, (name, _) in enumerate(files, 2) if name == data[:-1]), None)
        return (struct.pack('=4Q2I', found, 0, SECONDS_KNOWN, SECONDS_KNOWN, 0, 0) + attributes(found)
                if found else NO_ENTRY)
    if call == GETATTR:
        return struct.pack('=Q2I', SECONDS_KNOWN, 0, 0) + attributes(node)
    if call == OPEN:
        return bytes(16)
    if call == READ:
        _, start, size = struct.unpack_from('=2QI', data)
        return files[node - 2][1][start:start + size]
    return {STATFS: bytes(80), RELEASE: b'', FLUSH: b''}.get(call, NO_SUCH_CALL)


disk = os.open('/dev/fuse', os.O_RDWR)
options = f'fd={disk},rootmode=40000,user_id={user},group_id={user}'
if ctypes.CDLL(None).mount(b'none', folder.encode(), b'fuse', 0, options.encode()) != 0:
    sys.exit('this system lets nobody mount such a disk')
if os.fork():
    sys.exit()
while True:
    try:
        request = os.read(disk, 1 << 20)
    except OSError:
        break
    _, call, number, node = struct.unpack_from('=2I2Q', request)
    if call not in (FORGET, FORGET_MANY):
        result = answer(call, node, request[40:])
        error, result = (-result, b'') if isinstance(result, int) else (0, result)
        os.write(disk, struct.pack('=IiQ', 16 + len(result), error, number) + result)
