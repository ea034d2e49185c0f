#!/usr/bin/env python3
"""town.py OUT.jqdat [--smallest]: writes a town of three streets, or the smallest city that opens.

It shows ../PUBLISHING.md at work: what goes into a city, and how its parts refer to each other.
"""

import datetime
import struct
import sys

sys.dont_write_bytecode = True

from cityfile import city_file, integer, text
from dictionary import dictionary
from mapfile import (area_symbol, disc, graphic_library, line, line_symbol, map_container, map_table, point, polygon,
                     text_symbol)

NAME = 'Заречье'
EPOCH = datetime.date(1899, 12, 30)
BUS, STOP = 1, 1
OUTLINE = 1000  # a line symbol that no layer has

# Streets: name, dative, accusative, and the junctions that they join. Places are centimetres, and y grows to the south.
JUNCTIONS = {1: (0, 0), 2: (30000, 0), 3: (90000, 0), 4: (30000, -30000), 5: (30000, 30000), 6: (90000, 30000)}
STREETS = [('Садовая улица', 'Садовой улице', 'Садовую улицу', [4, 2, 5]),
           ('улица Лесная', 'улице Лесной', 'улицу Лесную', [5, 6, 3]),
           ('улица Мира', 'улице Мира', 'улицу Мира', [1, 2, 3])]
# Houses: street, number, and where the middle lies.
HOUSES = [(1, '1', (27000, -20000)), (1, '2', (33000, -12000)), (1, '3', (27000, 14000)), (1, '12а', (33000, 20000)),
          (2, '1', (40000, 33000)), (2, '2', (52000, 27000)), (3, '1', (8000, 3000)), (3, '2', (14000, -3000)),
          (3, '3', (20000, 3000)), (3, '4', (42000, -3000)), (3, '5', (52000, 3000))]
RUBRICS = [('Магазины', [('Продукты', ['Продуктовые магазины', 'Хлеб']), ('Для дома', ['Хозяйственные товары'])]),
           ('Медицина', [('Аптеки и врачи', ['Аптеки', 'Поликлиники'])])]
# Organisations, by name: rubrics, then for each branch its house, phone and site.
FIRMS = [('Булочная №1', ['Хлеб'], [('1', 3, '+7 (383) 2220101', '')]),
         ('Заречная поликлиника', ['Поликлиники'], [('', 5, '+7 (383) 2220303', 'www.example.ru')]),
         ('Ромашка, аптека', ['Аптеки'], [('', 4, '+7 (383) 2220404', ''), ('2 этаж', 9, '+7 (383) 2220405', '')])]
STOPS = [('Вокзал', (2000, 800)), ('Площадь', (31500, 800)), ('Лесная', (88000, 29000))]
WEEK = ''.join(f'<day label="{day}"><working_hours from="9:00" to="19:00"/></day>'
               for day in ('Mon', 'Tue', 'Wed', 'Thu', 'Fri'))


def inverse(rows, column):
    """An index from what a column holds to the table's rows."""
    lists = {}
    for row, values in enumerate(rows, 1):
        if values.get(column):
            lists.setdefault(values[column], []).append(row)
    return lists


def turned(index):
    lists = {}
    for key, values in sorted(index.items()):
        for value in values:
            lists.setdefault(value, []).append(key)
    return lists


class Town:
    def __init__(self):
        issued = (datetime.date(2012, 1, 17) - EPOCH).days
        # "mpd" is the oldest program that may open the file, not the date.
        self.header = {'bd': integer(issued), 'bvd': integer(40878), 'mpd': integer(40876), 'name': text(NAME),
                       'arch': struct.pack('<H', 2), 'lang': text('ru'), 'minfo': text('Пример')}
        self.options = {'maaon': integer(1), 'rnprj': integer(8) + b'UMLRULIC'}
        self.tables, self.indexes, self.map, self.parts = {}, {}, {}, {}
        self.symbols = [{}, {OUTLINE: line_symbol(0xC8C0B0, 3)}, {}, {}]
        self.layers = []

    def layer(self, code, title, attributes='', *, point=None, line=None, area=None, label=None):
        """Draws a table of the map. Its symbols have the layer's id as their code."""
        number = len(self.layers) + 1
        kinds = {'point': point, 'line': line, 'area': area, 'text': label}
        for symbols, (kind, symbol) in zip(self.symbols, kinds.items()):
            if symbol:
                symbols[number] = area_symbol(symbol, OUTLINE) if symbol == area else symbol
                attributes += f' {kind}="{number}"'
        self.layers.append(f'<layer id="{number}" code="{code}" name="{title}"{attributes}/>')
        return number

    def draw(self, code, title, shapes, texts, attributes='', **look):
        number = self.layer(code, title, attributes, **look)
        for shape in shapes:
            shape['layer'] = number
        self.map |= map_table(code, shapes, texts)

    def project(self):
        """In the map's own encoding, code page 1251."""
        return (f'<project name="{NAME}" StartScale="5000" xAsis="2" yAsis="4" UnitK="0.01" background="EAF0DF">'
                f'{"".join(self.layers)}</project>').encode('cp1251')

    def write(self, path):
        drawn = {'_PROJECT': (0, self.project()), '_GRAPHLIB': (0, graphic_library(*self.symbols))}
        parts = {'map': map_container(self.map | drawn), **self.parts}
        words = self.dictionary if hasattr(self, 'dictionary') else dictionary(self.tables)
        with open(path, 'wb') as out:
            out.write(city_file(self.header, self.options, self.tables, self.indexes, words, parts))


def smallest():
    town = Town()
    # Some hundred metres more than the houses, or the outermost ones would stick to the window's edge.
    town.draw('LAND', 'Суша', [polygon([(-50000, -80000), (140000, -80000), (140000, 80000), (-50000, 80000)])], {},
              area=0xEAF0DF)
    return town


def square(middle, half=1800):
    x, y = middle
    return [(x - half, y - half), (x + half, y - half), (x + half, y + half), (x - half, y + half)]


def add_places(town):
    names = [street[0] for street in STREETS]
    ways = [[JUNCTIONS[junction] for junction in street[3]] for street in STREETS]
    town.draw('UMLRULIC', 'Улицы', [line(way) for way in ways], {'name': names},
              ' selectiononly="true" labelfield="name"', line=line_symbol(0xFFFFFF, 30),
              label=(text_symbol(11, 0xFFFFFF), 0x45433F))
    town.draw('UMLRHOUS', 'Здания', [polygon(square(house[2]), height=600) for house in HOUSES],
              {'name': [house[1] for house in HOUSES]}, ' labelfield="name" labelrank="-1" pseudo3dmaxscale="3500"',
              area=0xE5DAC9, label=(text_symbol(10), 0x6B6154))

    tables, indexes = town.tables, town.indexes
    tables['city'] = [{'name': NAME, 'default_city': True}]
    tables['street'] = [
        {'city': 1, 'name': name, 'is_map': True, 'is_dir': True, 'name_d': dative, 'name_v': accusative}
        for name, dative, accusative, _ in STREETS]
    tables['address_elem'] = [
        {'street': street, 'building': number, 'map_oid': house, 'is_map': True, 'map_x': x, 'map_y': y}
        for house, (street, number, (x, y)) in enumerate(HOUSES, 1)]
    indexes['map_to_street'] = {street: [street] for street in range(1, len(STREETS) + 1)}
    indexes['street_to_map'] = indexes['map_to_street']
    indexes['map_to_addrelem'] = inverse(tables['address_elem'], 'map_oid')


def add_organisations(town):
    tables, indexes = town.tables, town.indexes
    for name in ('rub1', 'rub2', 'rub3', 'org', 'fil', 'fil_contact', 'org_rub', 'fil_rub'):
        tables[name] = []
    for section, groups in RUBRICS:
        tables['rub1'].append({'name': section})
        for group, rubrics in groups:
            tables['rub2'].append({'name': group, 'rub1': len(tables['rub1'])})
            tables['rub3'] += [{'name': rubric, 'rub2': len(tables['rub2'])} for rubric in sorted(rubrics)]
    rubric_rows = {row['name']: number for number, row in enumerate(tables['rub3'], 1)}
    tables['wrk_time'] = [{'schedule': f'<week>{WEEK}</week>'}]
    tables['phone_format'] = [{'format': '000-00-00'}]

    homes = {}
    for org, (name, rubrics, branches) in enumerate(FIRMS, 1):
        tables['org'].append({'name': name, 'id': 1000 + org, 'real_fil_count': len(branches)})
        tables['org_rub'] += [{'org': org, 'rub': rubric_rows[rubric]} for rubric in rubrics]
        for office, house, phone, site in branches:
            tables['fil'].append({'org': org, 'office': office, 'wrk_time': 1, 'real_fil': True})
            fil = len(tables['fil'])
            homes[fil] = [house]  # addresses have the same numbers as houses here
            tables['address_elem'][house - 1]['is_dir'] = True
            tables['fil_contact'].append({'fil': fil, 'type': ord('p'), 'phone': phone, 'ph_format': 1})
            if site:
                tables['fil_contact'].append({'fil': fil, 'type': ord('w'), 'eaddr': site, 'ph_format': 0})
    indexes['id_to_org'] = inverse(tables['org'], 'id')
    indexes['rub_to_org'] = {rubric: sorted({row['org'] for row in tables['org_rub'] if row['rub'] == rubric})
                             for rubric in {row['rub'] for row in tables['org_rub']}}
    indexes['fil_to_addrelem'] = homes
    indexes['addrelem_to_fil'] = turned(homes)
    indexes['map_to_org'] = {house: sorted({tables['fil'][fil - 1]['org'] for fil in fils})
                             for house, fils in turned(homes).items()}


def add_transport(town):
    town.draw('UMLROSTP', 'Остановки', [point(place) for _, place in STOPS], {'name': [name for name, _ in STOPS]},
              ' labelfield="name"', point=disc(20, 0x4A8AD0), label=(text_symbol(11, 0xFFFFFF), 0x2F6FB8))
    tables, indexes = town.tables, town.indexes
    tables['map_layer'] = [{'code': 'UMLROSTP', 'mul': 16, 'add': 1}]
    tables['station_type'] = [{'type': STOP, 'name': 'Остановка'}]
    tables['tr_type_info'] = [{'type': BUS, 'name': 'Автобус'}]
    tables['ctr_station'] = [{'name': name, 'type': STOP, 'city': 1} for name, _ in STOPS]
    tables['ctr_st_stop'] = [{'station': stop, 'layer': 1, 'oid': stop} for stop in range(1, len(STOPS) + 1)]
    tables['ctr_route'] = [{'city': 1, 'type': BUS, 'name': '1'}]
    tables['ctr_route_trip'] = [{'route': 1, 'type': 0}, {'route': 1, 'type': 0}]
    tables['ctr_keystop'] = [{'route': 1, 'station': 1}, {'route': 1, 'station': len(STOPS)}]
    there = list(range(1, len(STOPS) + 1))
    tables['ctr_rt_stop'] = [
        {'rt_trip': trip, 'st_stop': stop, 'weight': 90 * (place > 0), 'brd_weight': 300,
         'brd_flags': int(place == len(way) - 1), 'lnd_flags': int(place == 0)}
        for trip, way in ((1, there), (2, there[::-1])) for place, stop in enumerate(way)]
    indexes['st_stop_to_rt_stop'] = inverse(tables['ctr_rt_stop'], 'st_stop')
    indexes['maphash_to_st_stop'] = {16 * stop + 1: [stop] for stop in there}
    indexes['maphash_to_route'] = {16 * stop + 1: [1] for stop in there}


def add_roads(town):
    """A line for each stretch between two junctions, and two rows, one for each direction."""
    lines, edges = [], []
    for street, (*_, junctions) in enumerate(STREETS, 1):
        for ends in zip(junctions, junctions[1:]):
            (x1, y1), (x2, y2) = places = [JUNCTIONS[junction] for junction in ends]
            lines.append(line(places))
            edge = {'map_oid': len(lines), 'end_geom': 32767, 'length': abs(x1 - x2) + abs(y1 - y2),
                    'street': street, 'class': 1}
            edges += [{**edge, 'from': ends[0], 'to': ends[1], 'direct': True},
                      {**edge, 'from': ends[1], 'to': ends[0], 'direct': False}]
    edges.sort(key=lambda edge: edge['from'])
    for edge in edges:
        edge['turn_to'] = 1 + next(i for i, other in enumerate(edges)
                                   if (other['from'], other['to']) == (edge['to'], edge['from']))
    town.draw('UMLRROAD', 'Дороги', lines, {}, line=line_symbol(0xFFFFFF, 30, 0xC8C0B0))
    town.tables |= {'route_edge': edges, 'route_tr_type': [{'name': 'На легковом автомобиле', 'code': 'car'}],
                    'route_road_class': [{'name': 'Улица', 'code': 'street'}],
                    'route_def_speed': [{'class': 1, 'tr_type': 1, 'speed': 40}]}


def whole():
    town = smallest()
    for add in (add_roads, add_places, add_organisations, add_transport):
        add(town)
    return town


if __name__ == '__main__':
    paths = [word for word in sys.argv[1:] if word != '--smallest']
    if len(paths) != 1 or paths[0].startswith('-'):
        sys.exit(__doc__)
    (smallest if '--smallest' in sys.argv else whole)().write(paths[0])
