#!/usr/bin/python3
"""A client of the running program, which shows the city CITY.jqdat.

client.py CITY.jqdat show FILE RESULT
    has the plug-in show a network's document, and expects this result code
client.py CITY.jqdat covered [DOCUMENT DUMP NETWORK]
    expects that just the buildings are shown which that network covers, or none: by the network's document, and
    the rows that samplecity has written into the folder DUMP
"""

import csv
import sys
import xml.etree.ElementTree as ElementTree

import dbus

bus = dbus.SessionBus()


def call(path, member, *arguments):
    """The result code, and the result if there is one."""
    reply = bus.call_blocking('VeskCore.Vesk', path, None, member, None, arguments, timeout=300)
    return reply if isinstance(reply, tuple) else (reply, None)


def follow(path, *members):
    for member, *arguments in members:
        result, path = call(path, member, *arguments)
        assert result == 0, f'{member}: {result:#x}'
    return path


def rows(dump, table):
    with open(f'{dump}/{table}.tsv', encoding='utf-8', newline='') as file:
        return list(csv.DictReader(file, delimiter='\t', quoting=csv.QUOTE_NONE))


def covered_buildings(document, dump, network):
    cities = {row['row']: row['name'] for row in rows(dump, 'city')}
    streets = {row['row']: (cities[row['city']], row['name']) for row in rows(dump, 'street')}
    buildings = {(*streets[row['street']], row['building']): int(row['map_oid'])
                 for row in rows(dump, 'address_elem') if row['is_map'] == '1'}
    card = next(each for each in ElementTree.parse(document).iter('VeskLan') if each.findtext('Identifier/ProviderName') == network)
    addresses = [tuple(house.findtext(f'Address/{part}') for part in ('City', 'Street', 'HouseNr'))
                 for house in card.iter('HouseItem')]
    assert addresses
    return {buildings[address] for address in addresses if address in buildings}


def main(city, task, *arguments):
    root = follow('/', ['CreateInstance'])
    base = follow(root, ['get_BaseCollection'], ['FindBase', city])
    view = follow(root, ['GetBaseView', base, True, False])
    if task == 'show':
        file, expected = arguments
        plugin = follow(view, ['get_PluginManager'], ['get_Plugin', 'LUMOLAN2PLUGIN'])
        result, _ = call(plugin, 'ShowCardByOneCardFile', file)
        assert result == int(expected, 0), f'{result:#x}'
    else:
        selection = follow(view, ['get_Frame'], ['get_Map'], ['GetSelection', 'LumoLan2.Selection', False])
        count = follow(selection, ['get_Count'])
        selected = {int(follow(selection, ['get_Feature', index], ['get_Index'])) for index in range(count)}
        assert selected == (covered_buildings(*arguments) if arguments else set()), selected


main(*sys.argv[1:])
