#!/usr/bin/python3
"""client.py CITY.jqdat STREET NUMBER DISTRICT: drives Vesk from outside (api/idl/BUS.md). It needs only python3-dbus.

Finds a house, lists the houses of a district, moves the map to the house, and hears of its callout's closing.
"""

import ctypes
import os
import sys

import dbus
import dbus.service
from dbus.mainloop.glib import DBusGMainLoop

CALLOUT_EVENTS = '{5F45AD9C-B2F8-4DC8-8F66-A064E900FFDB}'

# Events arrive through the loop of GLib, which python3-dbus brings along but has no call to run.
bus = dbus.SessionBus(mainloop=DBusGMainLoop())
glib = ctypes.CDLL('libglib-2.0.so.0')


class Remote:
    """An object of the program. remote.Member(...) gives the result, or None for no object, and raises a failure."""

    def __init__(self, path):
        self.path = dbus.ObjectPath(path)

    def __getattr__(self, member):
        def call(*arguments, signature=None):
            arguments = [each.path if isinstance(each, Remote) else each for each in arguments]
            reply = bus.call_blocking('VeskCore.Vesk', self.path, None, member, signature, arguments, timeout=3600)
            result, value = reply if isinstance(reply, tuple) else (reply, None)
            if result >= 0x80000000:
                raise RuntimeError(f'{member} failed with {result:#x}')
            if isinstance(value, dbus.ObjectPath):
                return Remote(value) if value != '/' else None
            return value
        return call


class CalloutSink(dbus.service.Object):
    closed = False

    @dbus.service.method('VeskCore._ICalloutEvents', out_signature='u')
    def OnClose(self):
        self.closed = True
        return 0


def find(database, kind, **criteria):
    query = database.CreateQuery(kind)
    for name, value in criteria.items():
        query.AddCriterion(name, value, signature='sv')
    query.Execute()
    return list(iter(query.Fetch, None))


def address(house):
    return f'{house.get_Value("street_1")}, {house.get_Value("number_1")}'


def main(city, street, number, district_name):
    # The first call starts the program, if it does not run.
    root = Remote('/').CreateInstance()
    view = root.GetBaseView(root.get_BaseCollection().FindBase(os.path.abspath(city)), True, False)
    database, chart = view.get_Database(), view.get_Frame().get_Map()

    house, *_ = find(database, 'map_building', street=street, number=number)
    print(f'house {house.get_Index():d}: {address(house)}')

    table = database.get_Table('vesk_map_district')
    districts = (table.GetRecord(index + 1) for index in range(table.get_RecordCount()))
    district = next(each for each in districts if each.get_Value('name') == district_name)
    houses = find(database, 'spatial', layer=house.get_Layer(), filter=district)
    print('district:', *sorted(int(each.get_Index()) for each in houses))

    chart.ShowPos(house.get_CenterPoint(), 2000, False, True)
    shown = chart.GetMapVisibleRect()
    print(f'map: {(shown.get_MinX() + shown.get_MaxX()) / 2:.0f} {(shown.get_MinY() + shown.get_MaxY()) / 2:.0f}')

    callout = chart.CreateCallout(house.get_CenterPoint(), True, Remote('/'), Remote('/'))
    callout.AddTab('Дом').put_Text(address(house))
    sink = CalloutSink(bus, '/sink')
    callout.FindConnectionPoint(CALLOUT_EVENTS).Advise(Remote('/sink'))
    chart.AddGraphic(callout)
    chart.RemoveGraphic(callout)
    while not sink.closed:
        glib.g_main_context_iteration(None, True)
    print('event: OnClose')


if __name__ == '__main__':
    if len(sys.argv) != 5:
        sys.exit(__doc__)
    main(*sys.argv[1:])
