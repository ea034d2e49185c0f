"""Writes the search dictionary of a city, as search/FORMAT.md describes it."""

import re
import struct

try:
    from snowballstemmer import stemmer
    stem = stemmer('russian').stemWord
except ImportError:
    def stem(word):  # then people must type words as the names have them
        return word

NONE = 0xFFFFFFFF
# Each with the table in which its rows lie, and the alias table. Parents come first.
TABLES = {
    'city': (None, None), 'street': ('city', 'street_alias'), 'address_elem': ('street', 'address_alias'),
    'district': ('city', 'district_alias'), 'larial': (None, 'larial_alias'), 'territory': (None, 'territory_alias'),
    'ctr_station_type': ('city', None), 'ctr_station': ('ctr_station_type', 'ctr_station_alias'),
    'ctr_route_type': ('city', None), 'ctr_route': ('ctr_route_type', None), 'road_name': (None, None),
    'rub3': (None, 'rub3_alias'), 'org': (None, 'org_alias'), 'sight': (None, 'sight_alias')}
SHORT = {'пр-т': 'проспект', 'пр-кт': 'проспект', 'пр-д': 'проезд', 'б-р': 'бульвар', 'р-н': 'район',
         'мкр-н': 'микрорайон', 'м-н': 'микрорайон', 'кв-л': 'квартал'}
LETTERS = ' абвгдеёжзийклмнопрстуфхцчшщъыьэюяabcdefghijklmnopqrstuvwxyz'


def words_of(name):
    name = re.sub('[A-ZА-ЯЁ]', lambda capital: capital[0].lower(), name).replace('ё', 'е')
    name = re.sub(r'[\w-]+', lambda found: SHORT.get(found[0], found[0]), name)
    return re.findall(r'\d+|[^\W\d_]+', re.sub(r'\bномер (?=\d)', '', name))


def natural(title):
    def rank(part):
        if part.isdecimal():
            return len(LETTERS), int(part)
        return (LETTERS.index(part), 0) if part in LETTERS else (len(LETTERS) + 1, ord(part))
    return [rank(part) for part in re.findall(r'\d+|\D', title.lower())]


def types(tables, name, kinds, kind_names):
    """A row for each type in each city, which the rows of that table then lie in."""
    found = {}
    for row in tables.get(name, []):
        found.setdefault((row['city'], row['type']), len(found) + 1)
    titles = {row['type']: row['name'] for row in tables.get(kinds, [])}
    return found, [{'city': city, 'names': [titles.get(kind, '')] + kind_names(kind)} for city, kind in found]


def searchable(tables):
    """Names, parent row and title of every row."""
    tables = dict(tables)
    stations, tables['ctr_station_type'] = types(tables, 'ctr_station', 'station_type', lambda kind: [])
    routes, tables['ctr_route_type'] = types(tables, 'ctr_route', 'tr_type_info',
                                             lambda kind: ['маршрут'] + ['маршрутка'] * (kind == 4))
    result = {}
    for name, (parent, aliases) in TABLES.items():
        if not tables.get(name):
            continue
        rows = []
        for row in tables[name]:
            names = row.get('names') or [row['building' if name == 'address_elem' else 'name']]
            up = {'ctr_station': stations, 'ctr_route': routes}.get(name, {}).get((row.get('city'), row.get('type')))
            rows.append([list(names), up or (row[parent] if parent else 0), names[0]])
        if name == 'address_elem':
            for row in rows:
                row[2] = tables['street'][row[1] - 1]['name'] + ', ' + row[2]
        for alias in tables.get(aliases, []):
            rows[next(iter(alias.values())) - 1][0].append(alias['alias'])
        result[name] = rows
    return result


def dictionary(tables):
    tables = searchable(tables)
    names = [name for rows in tables.values() for own, *_ in rows for name in own]
    words = sorted({word for name in names for word in words_of(name)})
    number = {word: i for i, word in enumerate(words)}
    image = bytearray(4 + 3 * 8)

    def section(records, form):
        image.extend(bytes(-len(image) % 4))
        at = len(image)
        for record in records:
            image.extend(struct.pack('<' + form, *record))
        return at, len(records)

    letters = ''.join(words)
    starts = [sum(map(len, words[:i])) for i in range(len(words))]
    letters_at = section([(ord(letter),) for letter in letters], 'H')
    words_at = section([(start, len(word), len(stem(word))) for start, word in zip(starts, words)], 'IHH')

    records, places = [], {}
    for name, rows in tables.items():
        parent = TABLES[name][0] if TABLES[name][0] in tables else None
        order = sorted(range(len(rows)), key=lambda i: (natural(rows[i][2]), i))
        places[name] = {row + 1: place for place, row in enumerate(order)}
        spelt = [[[number[word] for word in words_of(each)][:63] for each in rows[row][0]] for row in order]
        entries, text, found = [], [], {}
        for place, (row, names) in enumerate(zip(order, spelt)):
            up = places[parent].get(rows[row][1], NONE) if parent else NONE
            entries.append((row + 1, up, len(text)))
            for i, name_words in enumerate(names):
                text += [(NONE,)] * (i > 0) + [(word,) for word in name_words]
                for word in set(name_words):
                    found.setdefault(word, set()).add(len(name_words) << 26 | place)
        entries.append((0, NONE, len(text)))
        terms, postings = [], []
        for word in sorted(found):
            terms.append((word, len(postings)))
            postings += [(posting,) for posting in sorted(found[word])]
        terms.append((NONE, len(postings)))
        child_starts, children = [], []
        for up in range(len(tables[parent]) if parent else 0):
            child_starts.append((len(children),))
            children += [(place,) for place, entry in enumerate(entries[:-1]) if entry[1] == up]
        if parent:
            child_starts.append((len(children),))
        key = section([(byte,) for byte in f'inf:{name}'.encode()], 'B')
        rest = [section(each, form) for each, form in (
            (entries, 'III'), ([(places[name][row],) for row in sorted(places[name])], 'I'), (text, 'I'), (terms, 'II'),
            (postings, 'I'), (child_starts, 'I'), (children, 'I'))]
        up = list(tables).index(parent) if parent else NONE
        records.append((up, *key, *(number for each in rest for number in each)))
    tables_at = section(records, '17I')
    image[:28] = struct.pack('<4s6I', b'VSD1', *letters_at, *words_at, *tables_at)
    return bytes(image)
