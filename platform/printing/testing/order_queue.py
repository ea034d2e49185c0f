#!/usr/bin/python3 -B
"""order_queue.py SOCKET NAME: has the print server at SOCKET make a queue as GTK does for a printer on the network, without
telling what that is called. Fails when there is a queue of that name already."""

import http.client
import socket
import sys


def fact(kind, name, value):
    return kind + b''.join(len(text).to_bytes(2, 'big') + text for text in (name, value))


server, queue = sys.argv[1:]
order = (b'\2\0\x40\x28\0\0\0\1\1' + fact(b'\x47', b'attributes-charset', b'utf-8') +
         fact(b'\x48', b'attributes-natural-language', b'en') + fact(b'\x45', b'printer-uri', b'ipp://localhost/') +
         b'\4' + fact(b'\x42', b'printer-name', queue.encode()) + fact(b'\x45', b'device-uri', b'ipp://localhost:9/') + b'\3')
connection = http.client.HTTPConnection('localhost')
connection.sock = socket.socket(socket.AF_UNIX)
connection.sock.connect(server)
connection.request('POST', '/', order, {'Content-Type': 'application/ipp'})
NOT_POSSIBLE = b'\4\4'
if connection.getresponse().read()[2:4] == NOT_POSSIBLE:
    sys.exit('there is one already')
