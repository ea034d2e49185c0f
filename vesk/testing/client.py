#!/usr/bin/python3
"""client.py SCENARIO [ARGUMENT...]: a client of the session bus that knows Vesk only from api/idl/BUS.md.

A scenario ends with an assertion's traceback when the program does not behave.
"""

import csv
import math
import random
import shutil
import subprocess
import sys
import time
from contextlib import contextmanager
from pathlib import Path

import dbus
import dbus.service
from dbus.mainloop.glib import DBusGMainLoop
from gi.repository import GLib

NAME = 'VeskCore.Vesk'
S_OK, S_FALSE = 0, 1
E_NOTIMPL, E_NOINTERFACE, E_FAIL = 0x80004001, 0x80004002, 0x80004005
COLLECTION_EVENTS = '{98E734EB-E693-402E-807B-FBDC6FE183BA}'
PATIENCE = 300  # seconds

bus = dbus.SessionBus(mainloop=DBusGMainLoop())


class Remote:
    """An object of the program. remote.Member(...) expects S_OK and gives the result; objects come as Remotes."""

    def __init__(self, path):
        self.path = path
        self.proxy = bus.get_object(NAME, path, introspect=False)

    def answer(self, member, *arguments):
        """The HRESULT and the results."""
        paths = [each.path if isinstance(each, Remote) else each for each in arguments]
        reply = self.proxy.get_dbus_method(member)(*paths, timeout=PATIENCE)
        values = reply if isinstance(reply, tuple) else (reply,)
        return [Remote(each) if isinstance(each, dbus.ObjectPath) and each != '/' else each for each in values]

    def __getattr__(self, member):
        def call(*arguments):
            result, *values = self.answer(member, *arguments)
            assert result == S_OK, f'{member}: {result:#x}'
            return values[0] if values else None
        return call


def wait_until(condition):
    end = time.monotonic() + PATIENCE
    while not condition():
        assert time.monotonic() < end, 'waited in vain'
        if not GLib.MainContext.default().iteration(False):
            time.sleep(0.01)


def error_of(path, interface, member, signature='', *arguments):
    """The last word of the bus's error; None for an answer."""
    try:
        bus.call_blocking(NAME, path, interface, member, signature, arguments, timeout=PATIENCE)
    except dbus.DBusException as error:
        return error.get_dbus_name().rsplit('.', 1)[1]


def new_root():
    return Remote('/').CreateInstance()


def open_city(root, path):
    return root.GetBaseView(root.get_BaseCollection().FindBase(str(path)), True, False)


def redraw_map(city):
    open_city(new_root(), city).get_Frame().get_Map().Invalidate(True)


def expect_no_options(city, tab, group):
    bar = open_city(new_root(), city).get_Frame().get_MainRibbonBar()
    assert bar.get_Tab(tab).get_Group(group).answer('get_OptionsCommand') == [S_FALSE, '/']


def copy_of(city):
    return str(shutil.copy(city, Path.home() / 'second.jqdat'))


def started_from(program):
    assert Path(f'/proc/{new_root().get_ProcessId()}/exe').resolve() == Path(program).resolve()


def follow_the_page(city):
    """The example of BUS.md, which learns the types of its arguments from introspection."""
    def at(path, name):
        return dbus.Interface(bus.get_object(NAME, path), name)

    _, root = at('/', 'Objects.IServer').CreateInstance()
    _, bases = at(root, 'VeskCore.IVesk').get_BaseCollection()
    _, base = at(bases, 'VeskCore.IBaseCollection').FindBase(city)
    assert at(root, 'VeskCore.IVesk').GetBaseView(str(base), 0, 0) == (S_FALSE, '/')


def come_and_go():
    """Each root but the first is asked of a server that is about to end."""
    for _ in range(20):
        root = new_root()
        assert error_of(root.path, None, 'Release') is None


def find_house(city, street, number, index):
    assert not bus.name_has_owner(NAME)
    root = new_root()
    base = root.get_BaseCollection().FindBase(city)
    assert base.get_FullPath() == city
    assert root.answer('GetBaseView', base, False, False) == [S_FALSE, '/']

    view = root.GetBaseView(base, True, False)
    line = view.get_Factory().ParseCommandLine(f'!find:map_building "{street}" {number} !select:zoom')
    house = view.ExecuteCommandLine(line)
    assert (house.get_Type(), house.get_Index()) == ('vesk_map_building', int(index))
    assert (house.get_Value('street_1'), house.get_Value('number_1')) == (street, number)
    assert view.get_Frame().answer('get_HWindow') == [E_NOTIMPL, 0]


def dumped(folder, table):
    """The rows of a table's text dump."""
    with open(Path(folder) / f'{table}.tsv', encoding='utf-8') as file:
        return list(csv.DictReader(file, delimiter='\t', quoting=csv.QUOTE_NONE))


def houses_with_firms(dump, district):
    """The map objects of those that lie in the district of that row, and of all others."""
    addresses = {each['row']: int(each['map_oid']) for each in dumped(dump, 'address_elem')}
    houses = {each['key']: addresses[each['value']] for each in dumped(dump, 'fil_to_addrelem')}
    inside = {houses.get(each['value']) for each in dumped(dump, 'district_to_fil') if each['key'] == district}
    return inside - {None, 0}, set(houses.values()) - inside


def run_example(example, city, dump):
    street, address, district = dumped(dump, 'street')[0], dumped(dump, 'address_elem')[0], dumped(dump, 'district')[1]
    printed = subprocess.check_output([example, city, street['name'], address['building'], district['name']],
                                      text=True, timeout=PATIENCE)
    answers = dict(line.split(': ') for line in printed.splitlines())
    assert answers[f'house {address["map_oid"]}'] == f'{street["name"]}, {address["building"]}', answers

    found = set(map(int, answers['district'].split()))
    inside, outside = houses_with_firms(dump, district['row'])
    assert inside and inside <= found and not outside & found, (inside - found, outside & found)

    middle = map(int, answers['map'].split())
    assert math.dist(middle, (int(address['map_x']), int(address['map_y']))) < 100, answers['map']
    assert answers['event'] == 'OnClose'

    root = new_root()
    assert '.GetBaseView ' in subprocess.check_output(['busctl', '--user', 'introspect', NAME, root.path], text=True)


def watch_a_window_close(city):
    root = new_root()
    views = [open_city(root, city), open_city(root, copy_of(city))]
    assert views[0].path != views[1].path
    assert open_city(root, city).path == views[0].path
    (Path.home() / 'ready').touch()

    wait_until(lambda: views[1].answer('get_BaseReference')[0] != S_OK)
    assert views[1].answer('get_Factory') == [E_FAIL, '/']
    assert views[0].get_BaseReference().get_FullPath() == city
    (Path.home() / 'done').touch()


def await_name():
    wait_until(lambda: bus.name_has_owner(NAME))


def await_file(name):
    wait_until((Path.home() / name).exists)


class Sink(dbus.service.Object):
    heard = 0

    @dbus.service.method('VeskCore._IBaseCollectionEvents')
    def OnCollectionChanged(self):
        self.heard += 1


def listen(city):
    sink, root = Sink(bus, '/sink'), new_root()
    bases = root.get_BaseCollection()
    bases.FindConnectionPoint(COLLECTION_EVENTS).Advise(dbus.ObjectPath('/sink'))
    bases.FindBase(city)
    wait_until(lambda: sink.heard == 1)
    print(bases.path, root.get_ProcessId(), flush=True)
    time.sleep(PATIENCE)


@contextmanager
def another_client(scenario, city):
    """It is killed at the end. Gives the words that it prints first."""
    with subprocess.Popen([sys.executable, __file__, scenario, city], stdout=subprocess.PIPE, text=True) as client:
        try:
            yield client.stdout.readline().split()
        finally:
            client.kill()


@contextmanager
def listener(city):
    """One whose sink has heard of the city. Gives a path it holds, and the program."""
    with another_client('listen', city) as (held, process):
        yield held, Path(f'/proc/{process}/exe')


def kill_the_only_client(city):
    with listener(city) as (_, program):
        assert program.exists()
    wait_until(lambda: not program.exists())


def kill_one_of_two_clients(city):
    with listener(city) as (held, program):
        root = new_root()
        assert error_of(held, None, 'Introspect') is None
        assert error_of(held, None, 'GetBaseIterator') == 'UnknownObject'
    wait_until(lambda: error_of(held, None, 'Introspect') == 'UnknownObject')

    # This fires the event, which finds nobody. The collection has come twice, so it takes two releases.
    bases = root.get_BaseCollection()
    for each in (root.get_BaseCollection().FindBase(copy_of(city)), root, bases, bases):
        each.Release()
    wait_until(lambda: not program.exists())


def make_tab(city, caption='Другая'):
    """The HRESULTs for a tab, and for a group there."""
    bar = open_city(new_root(), city).get_Frame().get_MainRibbonBar()
    tab = bar.answer('CreateTab', 'Own.Tab', '9000', caption)[0]
    return tab, bar.get_Tab('Own.Tab').answer('CreateGroup', 1, 'Own.Group', '1', caption)[0]


def keep_a_tab(city):
    print(*make_tab(city), flush=True)
    time.sleep(PATIENCE)


def share_no_tabs(city):
    with another_client('keep_a_tab', city) as results:
        assert results == [str(S_OK)] * 2, results
        assert make_tab(city, 'Своя') == (E_FAIL, E_FAIL)
    wait_until(lambda: make_tab(city, 'Своя') == (S_OK, S_OK))
    assert make_tab(city, 'Своя') == (E_FAIL, E_FAIL)


class CommandLine(dbus.service.Object):
    def __init__(self, words):
        super().__init__(bus, '/line')
        self.words = words

    @dbus.service.method('VeskCore.ICommandLine', out_signature='ui')
    def get_ArgumentCount(self):
        return S_OK, len(self.words)

    @dbus.service.method('VeskCore.ICommandLine', in_signature='i', out_signature='uv')
    def get_ArgumentValue(self, position):
        return S_OK, self.words[position]


def pass_own_command_line(city):
    root, answers = new_root(), []
    line = CommandLine([city])
    bus.call_async(NAME, root.path, 'VeskCore.IVesk', 'ExecuteCommandLine', 'o', [line],
                   lambda result, _: answers.append(result), answers.append, timeout=PATIENCE)
    wait_until(lambda: answers)
    assert answers == [S_OK], answers
    root.GetBaseView(root.get_BaseCollection().FindBase(city), False, False)


def pass_an_object_and_block():
    root = new_root()
    assert root.answer('ExecuteCommandLine', dbus.ObjectPath('/no/such'))[0] == E_FAIL
    root.get_ProcessId()


def random_value(chance, paths, depth=0):
    def inner():
        return random_value(chance, paths, depth + 1) if depth < 3 else dbus.Byte(0, variant_level=1)

    kind, make = chance.choice([
        (dbus.ByteArray, lambda: chance.choice([b'', b'\x89PNG\r\n\x1a\n', b'GIF89a', b'BM']) + chance.randbytes(64)),
        (dbus.UInt32, lambda: chance.randrange(2**32)),
        (dbus.Int64, lambda: chance.randrange(-2**63, 2**63)),
        (dbus.Double, lambda: chance.choice([0.5, float('nan'), float('inf')])),
        (dbus.String, lambda: chance.randbytes(12).decode('cp1251', 'ignore').replace('\0', '')),
        (dbus.ObjectPath, lambda: chance.choice(paths)),
        (dbus.Signature, lambda: 'a{sv}'),
        (dbus.Array, lambda: [inner() for _ in range(chance.randrange(1, 5))]),
        (dbus.Dictionary, lambda: {'key': inner()}),
        (dbus.Struct, lambda: [dbus.UInt16(chance.choice([0, 1, 7, 8, 10, 0x2007, 0x200A, 0xFFFF])), inner()]),
        (dbus.Struct, lambda: [dbus.UInt32(chance.choice([0, 1, 2, 64, 2**32 - 1])) for _ in 'xy'] + [inner()]),
    ])
    return kind(make(), variant_level=1)


def talk_nonsense(city):
    root = new_root()
    process = root.get_ProcessId()
    factory = open_city(root, city).get_Factory()
    stale = factory.CreateDevPoint(1, 2)
    stale.Release()

    assert error_of(stale.path, None, 'get_X') == 'UnknownObject'
    assert error_of(stale.path, None, 'Release') == 'UnknownObject'
    assert error_of(root.path, None, 'ExecuteCommandLine', 'o', stale.path) == 'UnknownObject'
    assert error_of(root.path, None, 'ExecuteCommandLine', 'o', '/objects/_1_999/1') == 'UnknownObject'
    assert error_of('/no/such', None, 'Introspect') == 'UnknownObject'
    assert error_of('/', None, 'get_ProcessId') == 'UnknownMethod'
    assert error_of('/', None, 'HandOverArguments', 'v', 7) == 'InvalidArgs'
    assert error_of(root.path, 'VeskCore.INothing', 'get_X') == 'UnknownInterface'
    assert error_of(root.path, 'VeskCore.IVesk', 'get_X') == 'UnknownMethod'
    assert error_of(factory.path, None, 'CreateDevPoint', 'si', 'one', 2) == 'InvalidArgs'
    assert error_of(factory.path, None, 'CreateDevPoint', 'i', 1) == 'InvalidArgs'
    assert bus.call_blocking(NAME, root.path, 'VeskCore.IDevPoint', 'get_X', '', []) == (E_NOINTERFACE, 0)
    assert root.answer('ExecuteCommandLine', factory)[0] == E_NOINTERFACE

    chance, criteria = random.Random(1), factory.CreateCriteriaSet(dbus.ObjectPath('/'))
    paths = ['/', '/mine', root.path, stale.path]
    errors = set()
    for _ in range(300):
        value = random_value(chance, paths)
        errors.add(error_of(criteria.path, 'VeskCore.ICriteriaSet', 'put_Criterion', 'sv', 'name', value))
        errors.add(error_of(factory.path, 'VeskCore.IVeskObjectFactory', 'CreateRasterFromMemory', 'v', value))
        assert criteria.answer('get_Criterion', 'name')[0] in (S_OK, S_FALSE), value
    assert errors == {None, 'InvalidArgs', 'UnknownObject'}, errors
    assert root.get_ProcessId() == process


if __name__ == '__main__':
    globals()[sys.argv[1]](*sys.argv[2:])
