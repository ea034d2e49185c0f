"""reference.py [--check]: writes plugins/REFERENCE.md from the declarations, or fails when it is not current."""

import re
import sys
from pathlib import Path

SOURCE = Path(__file__).resolve().parent.parent
PAGE = SOURCE / 'plugins/REFERENCE.md'

TOP = '''# What plug-ins and clients can ask of a city

`scripts/format` makes this page from comments in the sources, such as `api/rows/RowTypes.h`: don't edit it here.
[The README](README.md) tells how to write a plug-in.
'''
ROWS = '''
## Tables and their rows

    const auto firms = Ask(database, &IDatabase::get_Table, L"vesk_org");
    const Variant name = Ask(Ask(firms, &ITable::GetRecord, 1), &IDataRow::get_Value, L"name");

Rows count from 1. A list has an N here: `fil_1`, `fil_2` and so on are the branches, and `fil_count` says how many. A
value that a row lacks is empty, and the answer S_FALSE.
'''
QUERIES = '''
## Queries

    const auto query = Ask(database, &IDatabase::CreateQuery, L"street");
    Tell(query, &IQuery::AddCriterion, L"street_name_part", L"улица");
    Tell(query, &IQuery::Execute);
    while (const auto street = Ask(query, &IQuery::Fetch))
        names.push_back(Ask(street, &IDataRow::get_Value, L"name").AsText());

Letter case doesn't count. A criterion of the wrong type, or that isn't here, is refused with E_INVALIDARG.
'''
SEARCHES = '''
## Searches

What the user searches for travels as an `ICriteriaSet`. A plug-in starts a search with one, and gets one when its own page
or filter is asked ([README](README.md#searches)).
'''

TAGS = '''
## Tags

The program's own things, by the tags that find them:
'''
# What takes the tags, and where they are: each file with the text before a tag.
TAGGED = {
    'IRibbonBar::get_Tab': {'ui/frame/ribbon/VeskMainRibbonBar.h': 'kSearchTabTag = '},
    'IDirectoryCollection::get_Directory': {'directory/DirectoryCollection.h': r'k\w+PageTag = '},
    'IMapInfoControllers2::FindMapInfoController': {'map/ui/info/BuiltInControllers.h': r'k\w+Tag = ',
                                                    'directory/org/map/MapInfoController.cpp': 'kTag = '},
    'IMapTools::FindTool': {f'map/view/tools/JQTool{each}.h': r'GetName\(\) const override \{ return '
                            for each in ('IdentifyAndDrag', 'Measer', 'DrawCircle')},
}

DECLARED = re.compile(r'( *// .*\n(?: *// .*\n)*)\n|( *///.*\n(?: *///.*\n)*) *(?:static )?constexpr [^=]*\b(\w+) = L"(\S+)";')
VALUE = re.compile(r'\{(\w+::\w+), L"(\w+)", (\w+),\s*"([^"]*)"\}')


def read(path):
    return (SOURCE / path).read_text(encoding='utf-8')


def text_of(comment):
    return ' '.join(re.sub(r'^ *///? ?', '', line) for line in comment.splitlines())


def declared(text, scope):
    """Identifier, name and comment of each constant there; of a comment that stands by itself, only that."""
    body = re.search(rf'(?:namespace|struct) {scope} \{{\n(.*?)\n\}}', text, re.S)[1]
    found = [(match[3], match[4], text_of(match[1] or match[2])) for match in DECLARED.finditer(body + '\n')]
    if sum(bool(name) for name, *_ in found) != body.count('constexpr'):
        sys.exit(f'{scope}: a constant has no comment of its own')
    return found


def layers():
    """The layer of each table of the map, by the table's name; and which of them are of plain places."""
    tags = dict(re.findall(r'(m_cstrLay\w+) = "(\w+)"', read('map/ui/MapView.h')))
    types = dict(re.findall(r'(\w+) = L"(\w+)"', read('api/rows/RowTypes.h')))
    tables = re.findall(r'\{MapView::(\w+), RowType::(\w+),', read('api/rows/VeskCOMDatabase.cpp'))
    found = {types[table]: tags[layer] for layer, table in tables}
    uses = read('app/view/places/PlaceUses.cpp')
    kinds = re.findall(r'\.table = "(\w+)"(?:(?!\.table).)*?\.layer = "(\w+)"', uses, re.S)
    plain = {f'vesk_map_{table}': layer for table, layer in kinds if layer not in found.values()}
    for missing in plain.keys() - types.values():
        sys.exit(f'api/rows/RowTypes.h: {missing} is missing, the type of places in PlaceUses.cpp')
    return found | plain, plain


def shown(name):
    """A list's name ends in an underscore."""
    return name + 'N' * name.endswith('_')


def values_of(owner, values):
    listed = [f'| `{shown(name)}` | {kind.lower()} | {line} |'
              for each, name, kind, line in values if each == owner]
    return ['| | | |', '|---|---|---|', *listed] if listed else []


def typed(scope, values):
    text, (layer, plain) = read(f'api/rows/{scope}s.h'), layers()
    lines = []
    for identifier, name, comment in declared(text, scope):
        if not name:
            lines += ['', f'**{comment}**']
            continue
        place = f' Its layer is `Vesk_Map_{layer[name]}`.' if scope == 'RowType' and name in layer else ''
        owner = 'kMapTerritory' if name in plain else identifier
        lines += ['', f'### {shown(name)}', '', comment + place, '', *values_of(f'{scope}::{owner}', values)]
    return lines


def searches():
    lines = []
    for identifier, name, comment in declared(read('api/util/values/SearchKeywords.h'), 'SearchKeywords'):
        lines += [f'| `{name}` | {comment} |'] if name else ['', comment, '', '| | |', '|---|---|']
    return lines


def tags():
    lines = ['| | |', '|---|---|']
    for member, places in TAGGED.items():
        found = [re.findall(before + 'L"([^"]+)"', read(path)) for path, before in places.items()]
        if not all(found):
            sys.exit(f'{member}: a tag is missing in {", ".join(places)}')
        lines.append(f'| `{member}` | {", ".join(f"`{tag}`" for each in found for tag in each)} |')
    return lines


def page():
    source = read('api/rows/NamedValues.cpp')
    values = VALUE.findall(source)
    if len(values) != len(re.findall(r'{\w+Type::k', source)):
        sys.exit('api/rows/NamedValues.cpp: a value is not written like the others')
    lines = [TOP, ROWS, *typed('RowType', values), QUERIES, *typed('QueryType', values), SEARCHES, *searches(),
             TAGS, *tags()]
    return re.sub(r'\n{3,}', '\n\n', '\n'.join(lines).strip()) + '\n'


text = page()
if not PAGE.exists() or PAGE.read_text(encoding='utf-8') != text:
    if '--check' in sys.argv:
        sys.exit('plugins/REFERENCE.md is not current: run scripts/format')
    PAGE.write_text(text, encoding='utf-8')
