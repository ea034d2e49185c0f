#!/usr/bin/python3
"""guest.py CITY [NAME]: a client of the session bus that adds to the open city whatever a client can add.

It answers the program's calls while it waits for its own. When all is added it writes its process id to NAME in the
home folder, and stays until it is killed. Its command sleeps, in NAME.asleep, until NAME.awake appears.
"""

import os
import sys
import time
from pathlib import Path

import dbus
import dbus.service
from dbus.mainloop.glib import DBusGMainLoop
from gi.repository import GLib

NAME = 'VeskCore.Vesk'
S_OK, S_FALSE = dbus.UInt32(0), dbus.UInt32(1)
PATIENCE = 300  # seconds
NOTHING = dbus.ObjectPath('/')

bus = dbus.SessionBus(mainloop=DBusGMainLoop())


class Failure(Exception):
    pass


class Remote:
    """An object of the program. remote.Member(signature, ...) serves the program until it has the result."""

    def __init__(self, path):
        self.path = path

    def __getattr__(self, member):
        def call(signature='', *arguments):
            answers = []
            paths = [getattr(each, 'path', getattr(each, '__dbus_object_path__', each)) for each in arguments]
            bus.call_async(NAME, self.path, None, member, signature, paths, lambda *each: answers.append(each),
                           lambda error: answers.append(error), timeout=PATIENCE)
            while not answers:
                GLib.MainContext.default().iteration(True)
            if isinstance(answers[0], Exception):
                raise answers[0]
            result, *values = answers[0]
            if result >= 0x80000000:
                raise Failure(f'{member}: {result:#x}')
            value = values[0] if values else None
            return Remote(value) if isinstance(value, dbus.ObjectPath) and value != '/' else value
        return call


def answering(interface, gives, *takes):
    """For a member that the program calls. What it returns begins with the result code."""
    return dbus.service.method(interface, in_signature=''.join(takes), out_signature='u' + gives)


class Thing(dbus.service.Object):
    """What has a tag, a caption and a place."""
    tag, caption, place, icon = 'Guest', 'Гость', '1000Guest:0100', NOTHING

    def __init__(self, path, **looks):
        super().__init__(bus, path)
        vars(self).update(looks)

    @answering('VeskCore.IControlAppearance', 's')
    def get_Tag(self):
        return S_OK, self.tag

    @answering('VeskCore.IControlAppearance', 's')
    def get_Caption(self):
        return S_OK, self.caption

    @answering('VeskCore.IControlAppearance', 's')
    def get_Description(self):
        return S_OK, self.caption

    @answering('VeskCore.IControlAppearance', 'o')
    def get_Icon(self):
        return S_OK, self.icon

    @answering('VeskCore.IControlPlacement', 's')
    def get_PlacementCode(self):
        return S_OK, self.place


class Command(Thing):
    on_command = None

    @answering('VeskCore.ICommandAction', '')
    def OnCommand(self):
        self.on_command()
        return S_OK

    @answering('VeskCore.ICommandState', 'b')
    def get_Available(self):
        return S_OK, True

    @answering('VeskCore.ICommandState', 'b')
    def get_Enabled(self):
        return S_OK, True

    @answering('VeskCore.ICommandState', 'b')
    def get_Checked(self):
        return S_OK, False


class Container(Command):
    @answering('VeskCore.IContainerControl', 'o')
    def get_InternalControl(self):
        return S_OK, self.contained.path


class Cursor(dbus.service.Object):
    def __init__(self, path, layer):
        super().__init__(bus, path)
        self.layer, self.number = layer, 0

    @answering('VeskCore.IPluginShapeCursor', 'b', 'o')
    def Next(self, shape):
        if self.number == len(self.layer.squares):
            return S_OK, False
        x, y, side = self.layer.squares[self.number]
        self.number += 1
        fill = dbus.Interface(bus.get_object(NAME, shape, introspect=False), 'VeskCore.IShapeFill')
        fill.SetOID(dbus.Int32(self.number))
        corners = [x, y, x + side, y, x + side, y + side, x, y + side]
        fill.AddComponent(dbus.Int32(2), dbus.Array(map(float, corners), signature='d', variant_level=1))
        return S_OK, True

    @answering('VeskCore.IPluginShapeCursor', 's')
    def get_Label(self):
        return S_OK, ''

    @answering('VeskCore.IPluginShapeCursor', 'o')
    def get_LabelAnchor(self):
        return S_FALSE, NOTHING

    @answering('VeskCore.IPluginShapeCursor', 'o')
    def get_TextSymbol(self):
        return S_OK, NOTHING

    @answering('VeskCore.IPluginShapeCursor', 'o')
    def get_MarkerSymbol(self):
        return S_OK, NOTHING

    @answering('VeskCore.IPluginShapeCursor', 'o')
    def get_LineSymbol(self):
        return S_OK, NOTHING

    @answering('VeskCore.IPluginShapeCursor', 'o')
    def get_FillSymbol(self):
        return S_OK, self.layer.fill.path


class Layer(Thing):
    shown = True
    cursors = 0

    @answering('VeskCore.ILayer', 'b')
    def get_VisibleState(self):
        return S_OK, self.shown

    @answering('VeskCore.ILayer', '', 'b')
    def put_VisibleState(self, shown):
        self.shown = shown
        return S_OK

    @answering('VeskCore.ILayer', 'b', 'i', 'i')
    def CheckVisible(self, scale, device):
        return S_OK, True

    @answering('VeskCore.IPluginShapeLayer', 'b', 'i', 'i')
    def CheckLabelVisible(self, scale, device):
        return S_OK, False

    @answering('VeskCore.IPluginShapeLayer', 'b')
    def get_Selectable(self):
        return S_OK, False

    @answering('VeskCore.IPluginShapeLayer', 'b')
    def get_ScalableSymbol(self):
        return S_OK, False

    @answering('VeskCore.IPluginShapeLayer', 'i')
    def get_ReferenceScale(self):
        return S_OK, 0

    @answering('VeskCore.IPluginShapeLayer', 'o', 'o')
    def QueryShapes(self, area):
        Layer.cursors += 1
        return S_OK, Cursor(f'/cursors/_{Layer.cursors}', self).__dbus_object_path__


class ToolBase(dbus.service.Object):
    @answering('VeskCore.IToolBase', 's')
    def get_Tag(self):
        return S_OK, 'Guest.Tool'


class Tool(ToolBase):
    @answering('VeskCore.ITool', 's')
    def get_Tag(self):
        return S_OK, 'Guest.Tool'

    @answering('VeskCore.ITool', 'b', 'b')
    def Activate(self, active):
        return S_OK, True


def open_city(path):
    root = Remote('/').CreateInstance()
    return root.GetBaseView('obb', root.get_BaseCollection().FindBase('s', path), True, False)


def sleep_until(awake, asleep):
    asleep.touch()
    while not awake.exists():
        time.sleep(0.01)


def add_everything(view, name):
    frame, factory = view.get_Frame(), view.get_Factory()
    chart = frame.get_Map()
    home = Path.home()

    tab = frame.get_MainRibbonBar().CreateTab('sss', f'{name}.Tab', '9000', f'Вкладка {name}')
    group = tab.CreateGroup('isss', 1, f'{name}.Group', '1', f'Группа {name}')
    button = Command(f'/{name}/button', tag=f'{name}.Button', caption=f'Кнопка {name}')
    button.on_command = lambda: sleep_until(home / f'{name}.awake', home / f'{name}.asleep')
    group.AddControl('o', button)

    fill = factory.CreateSimpleFillSymbol('iuuo', 1, 0xDE016F, 0xFFFFFFFF, NOTHING)
    picture = factory.CreateRasterSampleOfSymbol('oo', factory.CreateDevSize('ii', 16, 16), fill)
    options = Command(f'/{name}/options', tag=f'{name}.Options', icon=picture.path)
    group.putref_OptionsCommand('o', options)

    # It holds an object of the program's that is no control.
    odd = Container(f'/{name}/odd', contained=view.get_BaseReference())
    try:
        group.AddControl('o', odd)
        raise AssertionError('it was taken')
    except Failure:
        pass

    entry = Command(f'/{name}/entry', tag=f'{name}.Entry', caption=f'Пункт {name}', on_command=lambda: None)
    chart.get_ContextMenu().AddControl('o', entry)

    layer = Layer(f'/{name}/layer', tag=f'{name}.Layer', caption=f'Слой {name}', place=f'2000Guest:{name}')
    middle = chart.GetMapVisibleRect()
    x, y = (middle.get_MinX() + middle.get_MaxX()) / 2, (middle.get_MinY() + middle.get_MaxY()) / 2
    layer.squares = [(x, y, 2000)]
    layer.fill = fill
    chart.get_Layers().AddLayer('o', layer)
    chart.get_Tools().putref_CurrentTool('o', Tool(bus, f'/{name}/tool'))
    return [button, options, entry, layer, picture]


def main(city, name='Guest'):
    kept = add_everything(open_city(city), name)
    (Path.home() / name).write_text(str(os.getpid()))
    GLib.MainLoop().run()
    del kept


if __name__ == '__main__':
    main(*sys.argv[1:])
