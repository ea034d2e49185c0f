#!/usr/bin/python3
"""layer.py CITY.jqdat STREET NUMBER...: marks these houses on the program's map, until it is ended.

It answers calls while it makes some (api/idl/BUS.md), and marks them again when the user has closed the city and opened
it anew. It needs python3-dbus and python3-gi.
"""

import contextlib
import html
import os
import sys

import dbus
import dbus.service
from dbus.mainloop.glib import DBusGMainLoop
from gi.repository import GLib

POINT, SOLID = 0, 1  # ComponentDimensionPoint, SimpleFillStyleSolid
RED, WHITE = dbus.UInt32(0x0000FF), dbus.UInt32(0xFFFFFF)
NOTHING = dbus.ObjectPath('/')
PROGRAM = 'VeskCore.Vesk'

bus = dbus.SessionBus(mainloop=DBusGMainLoop())


class Failure(Exception):
    pass


def answer_until(done):
    while not done:
        GLib.MainContext.default().iteration(True)


def call(path, member, *arguments):
    """Calls the program, and answers what it asks until it has replied."""
    replies = []
    bus.call_async(PROGRAM, path, None, member, None, arguments,
                   lambda *reply: replies.append(reply), replies.append, timeout=3600)
    answer_until(replies)
    if isinstance(replies[0], Exception):
        raise Failure(replies[0])
    return result_of(member, *replies[0])


def call_in_answer(path, member, *arguments):
    """The same within an answer, where nothing else is asked."""
    reply = bus.call_blocking(PROGRAM, path, None, member, None, arguments)
    return result_of(member, *(reply if isinstance(reply, tuple) else [reply]))


def result_of(member, code, value=None):
    if code >= 0x80000000:
        raise Failure(f'{member} failed with {code:#x}')
    return value


def answers(interface, takes='', gives=''):
    """For a method that the program calls. What it returns begins with the result code."""
    return dbus.service.method('VeskCore.' + interface, takes, 'u' + gives)


class Layer(dbus.service.Object):
    def __init__(self):
        super().__init__(bus, '/layer')
        self.houses, self.marker, self.visible, self.walks = [], NOTHING, True, 0

    @answers('IControlAppearance', gives='s')
    def get_Tag(self):
        return 0, 'Example.Houses'

    @answers('IControlAppearance', gives='s')
    def get_Caption(self):
        return 0, 'Дома из примера'

    @answers('IControlAppearance', gives='s')
    def get_Description(self):
        return 0, ''

    @answers('IControlAppearance', gives='o')
    def get_Icon(self):
        return 0, NOTHING

    @answers('IControlPlacement', gives='s')
    def get_PlacementCode(self):
        return 0, '2000Example:0100'

    @answers('ILayer', gives='b')
    def get_VisibleState(self):
        return 0, self.visible

    @answers('ILayer', takes='b')
    def put_VisibleState(self, state):
        self.visible = state
        return 0

    @answers('ILayer', takes='ii', gives='b')
    def CheckVisible(self, scale, device):
        return 0, scale <= 20000

    @answers('IPluginShapeLayer', takes='ii', gives='b')
    def CheckLabelVisible(self, scale, device):
        return 0, False

    @answers('IPluginShapeLayer', gives='b')
    def get_Selectable(self):
        return 0, True

    @answers('IPluginShapeLayer', gives='b')
    def get_ScalableSymbol(self):
        return 0, False

    @answers('IPluginShapeLayer', takes='o', gives='o')
    def QueryShapes(self, area):
        return 0, self.walk(self.houses)

    @answers('IPluginShapeLayer', takes='i', gives='o')
    def QueryShapeById(self, number):
        return 0, self.walk([house for house in self.houses if house[0] == number])

    def walk(self, houses):
        self.walks += 1
        return Cursor(f'/walks/{self.walks}', houses, self.marker)


class Cursor(dbus.service.Object):
    """Gives one house after the other. The program may walk several at a time."""

    def __init__(self, path, houses, marker):
        super().__init__(bus, path)
        self.rest, self.marker, self.text = list(houses), marker, ''

    @answers('IPluginShapeCursor', takes='o', gives='b')
    def Next(self, shape):
        if not self.rest:
            return 0, False
        number, x, y, self.text = self.rest.pop(0)
        call_in_answer(shape, 'SetOID', number)
        call_in_answer(shape, 'AddComponent', POINT, dbus.Array([x, y], signature='d', variant_level=1))
        return 0, True

    @answers('IPluginShapeCursor', gives='s')
    def get_ShapeInfo(self):
        return 0, self.text

    @answers('IPluginShapeCursor', gives='o')
    def get_MarkerSymbol(self):
        return 0, self.marker

    @dbus.service.method('Objects.IUnknown')
    def Release(self):
        self.remove_from_connection()


def make_marker(factory):
    """A red square."""
    fill = call(factory, 'CreateSimpleFillSymbol', SOLID, RED, WHITE, NOTHING)
    size = call(factory, 'CreateDevSize', 12, 12)
    return call(factory, 'CreateRasterMarkerSymbol', call(factory, 'CreateRasterSampleOfSymbol', size, fill), 1.0)


def find_house(view, street, number):
    """Its number, its place, and what a click on its mark tells."""
    query = call(call(view, 'get_Database'), 'CreateQuery', 'map_building')
    for name, value in (('street', street), ('number', number)):
        call(query, 'AddCriterion', name, dbus.String(value, variant_level=1))
    call(query, 'Execute')
    house = call(query, 'Fetch')
    place = call(house, 'get_CenterPoint')
    return call(house, 'get_Index'), call(place, 'get_X'), call(place, 'get_Y'), html.escape(f'{street}, {number}')


def mark_houses(layer, city, street, numbers, start):
    """Gives the window. Without `start` it fails unless the city is open."""
    root = call('/', 'CreateInstance')
    base = call(call(root, 'get_BaseCollection'), 'FindBase', os.path.abspath(city))
    view = call(root, 'GetBaseView', base, start, False)
    window, factory = call(view, 'get_Frame'), call(view, 'get_Factory')
    chart = call(window, 'get_Map')

    layer.houses = [find_house(view, street, number) for number in numbers]
    layer.marker = make_marker(factory)
    if start:
        call(chart, 'ShowPos', call(factory, 'CreateMapPoint', *layer.houses[0][1:3]), 2000, False, True)
    call(call(chart, 'get_Layers'), 'AddLayer', layer)
    return window


def main(city, street, *numbers):
    layer = Layer()
    window = mark_houses(layer, city, street, numbers, True)
    while True:
        second = []
        GLib.timeout_add_seconds(1, second.append, True)
        answer_until(second)
        if not bus.name_has_owner(PROGRAM):
            continue  # a call would start it
        try:
            call(window, 'get_ViewMode')
        except Failure:  # it has closed
            with contextlib.suppress(Failure):
                window = mark_houses(layer, city, street, numbers, False)


if __name__ == '__main__':
    if len(sys.argv) < 4:
        sys.exit(__doc__)
    main(*sys.argv[1:])
