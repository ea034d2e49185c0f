#!/usr/bin/python3
"""The part of a desktop that takes over the text that was copied in a program when that ends.

It returns when it is ready, works in the background, and ends with the display.
"""

import os

import gi
gi.require_version('Gtk', '3.0')
from gi.repository import Gtk, Gdk


def take_over(*_):
    """GTK then answers the program that all is done."""
    clipboard = Gtk.Clipboard.get(Gdk.SELECTION_CLIPBOARD)
    clipboard.set_text(clipboard.wait_for_text(), -1)


manager = Gtk.Invisible()
manager.connect('selection-request-event', take_over)
Gtk.selection_owner_set(manager, Gdk.atom_intern('CLIPBOARD_MANAGER', False), 0)
Gdk.Display.get_default().sync()
if os.fork():
    os._exit(0)
Gtk.main()
