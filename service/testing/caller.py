#!/usr/bin/python3 -B
"""caller.py PACKAGE SIGN LOG: has the installation service install a package twice."""

import sys

import dbus

SERVICE = 'VeskInstallService.VeskServiceInstaller'


def at(path, interface):
    return dbus.Interface(dbus.SystemBus().get_object(SERVICE, path, introspect=False), interface)


_, installer = at('/', 'Objects.IServer').CreateInstance()
install = at(installer, 'VeskInstallServiceLib.IVeskServiceInstaller').InstallPackage
install(*sys.argv[1:], ignore_reply=True)
install(*sys.argv[1:], timeout=3600)
