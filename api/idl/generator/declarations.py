"""Reads declaration files. README.md in the folder above describes their syntax."""

import re
from dataclasses import dataclass, field
from pathlib import Path


class DeclarationError(Exception):
    pass


@dataclass
class Parameter:
    type: str
    name: str
    is_out: bool = False


@dataclass
class Member:
    name: str
    id: int
    parameters: list
    place: str
    unhurried: bool = False


@dataclass
class Type:
    kind: str  # library, interface, dispatch, events, enum or coclass
    name: str
    base: str
    guid: str
    help: str
    file: str
    place: str
    version: str
    members: list = field(default_factory=list)


GUID = r'[0-9A-F]{8}(?:-[0-9A-F]{4}){3}-[0-9A-F]{12}'
TYPE_LINE = re.compile(r'(library|interface|dispatch|events|enum|coclass) (\w+)(?: (\d+\.\d+))?(?: : (\w+))?'
                       rf'(?: \{{({GUID})\}})?(?: "([^"\\]*)")?')
PROPERTY_LINE = re.compile(r'(prop|get|put) (\w+) (\w+)(?:\((.*)\))?(?: = (-?\d+))?')
CALL_LINE = re.compile(r'(method|event) (\w+)\((.*)\)(?: -> (\w+))?(?: = (\d+))?( unhurried)?')
VALUE_LINE = re.compile(r'(\w+) = (-?(?:0x[0-9A-Fa-f]+|\d+))')
PARAMETER = re.compile(r'(out )?(\w+) (\w+)')


def expect(pattern, text, place, what):
    match = pattern.fullmatch(text)
    if not match:
        raise DeclarationError(f'{place}: expected {what}, found "{text}"')
    return match.groups()


def parse_parameters(text, place):
    parameters = []
    for item in text.split(',') if text else []:
        out, type_name, name = expect(PARAMETER, item.strip(), place, 'a parameter')
        parameters.append(Parameter(type_name, name, bool(out)))
    return parameters


def parse_property(line, place):
    access, type_name, name, indexes, number = expect(PROPERTY_LINE, line, place, 'a property or a method')
    indexes = parse_parameters(indexes, place)
    getter = Member('get_' + name, int(number or 0), indexes + [Parameter(type_name, 'pVal', True)], place)
    setter = Member('put_' + name, int(number or 0), indexes + [Parameter(type_name, 'newVal')], place)
    return {'prop': [getter, setter], 'get': [getter], 'put': [setter]}[access]


def parse_call(line, place, owner):
    keyword = 'event' if owner.kind == 'events' else 'method'
    found, name, parameters, result, number, unhurried = expect(
        CALL_LINE, line, place, f'"{keyword} Name(...)"')
    parameters = parse_parameters(parameters, place)
    if found != keyword:
        raise DeclarationError(f'{place}: expected "{keyword}"')
    if keyword == 'event' and any(each.is_out or each.type == 'SAFEARRAY' for each in parameters):
        raise DeclarationError(f'{place}: an event has no "out" parameters, and takes an array as a VARIANT')
    if result:
        parameters.append(Parameter(result, 'pVal', True))
    following = 0 if keyword == 'method' else owner.members[-1].id + 1 if owner.members else 1
    return Member(name, int(number) if number else following, parameters, place, bool(unhurried))


def parse_members(line, place, owner):
    if owner is None or owner.kind in ('library', 'coclass'):
        raise DeclarationError(f'{place}: no member can stand here')
    if owner.kind == 'enum':
        name, value = expect(VALUE_LINE, line, place, '"Name = number"')
        return [Member(name, int(value, 0), [], place)]
    if owner.kind == 'events' or line.startswith('method '):
        return [parse_call(line, place, owner)]
    members = parse_property(line, place)
    if owner.kind == 'dispatch' and not members[0].id:
        raise DeclarationError(f'{place}: the property needs a number')
    return members


def logical_lines(path):
    """Numbers and texts of the lines that say something. A line that ends in a comma goes on in the next."""
    pending = ''
    for number, line in enumerate(path.read_text(encoding='utf-8').splitlines(), 1):
        if not line.strip() or line.lstrip().startswith('//'):
            continue
        pending += ' ' + line.strip() if pending else line.rstrip()
        if not pending.endswith(','):
            yield number, pending
            pending = ''


def parse_file(path):
    types = []
    for number, line in logical_lines(path):
        place = f'{path}:{number}'
        if line[0] == ' ':
            owner = types[-1] if types else None
            members = parse_members(line.strip(), place, owner)
            owner.members += members
            continue
        kind, name, version, base, guid, help_text = expect(TYPE_LINE, line, place, 'a type')
        if not guid and kind != 'enum':
            raise DeclarationError(f'{place}: {name} needs an id')
        if not version and kind == 'library':
            raise DeclarationError(f'{place}: {name} needs a version, such as 1.0')
        types.append(Type(kind, name, base, guid, help_text or '', path.stem, place, version))
    return types


def read(paths):
    """All types of the files by name, in the order of files and lines."""
    types, ids = {}, {}
    for declared in (each for path in sorted(map(Path, paths)) for each in parse_file(path)):
        earlier = types.get(declared.name) or ids.get(declared.guid)
        if earlier:
            raise DeclarationError(f'{declared.place}: the name or id is taken at {earlier.place}')
        types[declared.name] = declared
        if declared.guid:
            ids[declared.guid] = declared
    return types
