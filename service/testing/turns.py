#!/usr/bin/python3 -B
"""turns.py PERSON PACKAGE OTHER SIGN LOG GO: while the service is at work for that user, who has called it for PACKAGE
four times, root calls it for OTHER. The pipe GO lets the installer go on."""

import os
import sys

import dbus

SERVICE = 'VeskInstallService.VeskServiceInstaller'


def connect(user):
    os.seteuid(user)
    bus = dbus.bus.BusConnection(os.environ['DBUS_SYSTEM_BUS_ADDRESS'])
    os.seteuid(0)

    def at(path, interface):
        return dbus.Interface(bus.get_object(SERVICE, path, introspect=False), interface)

    _, installer = at('/', 'Objects.IServer').CreateInstance()
    return bus, at(installer, 'VeskInstallServiceLib.IVeskServiceInstaller').InstallPackage


person, package, other, sign, log, go = sys.argv[1:]
persons_bus, install_for_person = connect(int(person))
roots_bus, install_for_root = connect(0)
for _ in range(3):
    install_for_person(package, sign, log, ignore_reply=True)
persons_bus.get_unix_user(SERVICE)  # by now the bus has passed on the calls
install_for_root(other, sign, log, ignore_reply=True)
roots_bus.get_unix_user(SERVICE)
with open(go, 'w') as pipe:
    pipe.write('\n' * 5)
install_for_person(package, sign, log, timeout=60)
