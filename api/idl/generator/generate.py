"""generate.py FOLDER FILE.idl...: writes FILE.h and FILE.cpp for each declaration file into the folder.

generate.py --own PREFIX FOLDER FILE.idl...: the same for a plug-in's own library of interfaces, whose headers are
included as "PREFIX/FILE.h". Their members may use the API's types. Once the plug-in is loaded, the whole process knows
them.

generate.py --part PREFIX FOLDER FILE.idl...: the same for another part of the program, which makes them known itself.
"""

import re
import sys
from dataclasses import dataclass
from pathlib import Path

from declarations import DeclarationError, read


@dataclass
class Value:
    """How a declared type looks in C++ and in a VARIANT."""
    cpp: str
    vt: str
    field: str
    header: str = ''
    iid: str = ''


BUILT_IN = {
    'short': Value('SHORT', 'VT_I2', 'iVal'),
    'long': Value('LONG', 'VT_I4', 'lVal'),
    'ulong': Value('ULONG', 'VT_UI4', 'ulVal'),
    'double': Value('double', 'VT_R8', 'dblVal'),
    'bool': Value('VARIANT_BOOL', 'VT_BOOL', 'boolVal'),
    'DATE': Value('DATE', 'VT_DATE', 'date'),
    'OLE_COLOR': Value('OLE_COLOR', 'VT_UI4', 'ulVal'),
    'BSTR': Value('BSTR', 'VT_BSTR', 'bstrVal'),
    'VARIANT': Value('VARIANT', 'VT_VARIANT', ''),
    'SAFEARRAY': Value('SAFEARRAY*', 'VT_ARRAY', 'parray'),
    'IUnknown': Value('IUnknown*', 'VT_UNKNOWN', 'punkVal', iid='IUnknown::kIid'),
    'HWND': Value('HWND', 'VT_INT_PTR', 'handle'),
    'HDC': Value('HDC', 'VT_INT_PTR', 'handle'),
    'HBITMAP': Value('HBITMAP', 'VT_INT_PTR', 'handle'),
    'HFONT': Value('HFONT', 'VT_INT_PTR', 'handle'),
    'HCURSOR': Value('HCURSOR', 'VT_INT_PTR', 'handle'),
    'HICON': Value('HICON', 'VT_INT_PTR', 'handle', 'platform/drawing/Icons.h'),
    'HIMAGELIST': Value('HIMAGELIST', 'VT_INT_PTR', 'handle', 'platform/drawing/ImageList.h'),
}
KINDS = {'interface': 'TKIND_INTERFACE', 'dispatch': 'TKIND_DISPATCH', 'events': 'TKIND_DISPATCH', 'enum': 'TKIND_ENUM',
         'coclass': 'TKIND_COCLASS'}
BY_NUMBER = ('dispatch', 'events')
FIRST_MEMBER_ID = 0x60000000
DISPATCH = 'IDispatch'
API_PREFIX = 'api/idl'


def guid_literal(guid):
    if not guid:
        return '{}'
    first, second, third, *rest = guid.split('-')
    tail = ', '.join(f'0x{byte:02X}' for byte in bytes.fromhex(''.join(rest)))
    return f'{{0x{first}, 0x{second}, 0x{third}, {{{tail}}}}}'


def inputs(member):
    return [each for each in member.parameters if not each.is_out]


def property_of(member):
    """Its name; None for a method."""
    accessor = re.fullmatch(r'(?:get|put|putref)_(\w+)', member.name)
    return accessor and accessor[1]


def result_of(event):
    return next((each for each in event.parameters if each.is_out), None)


class Generator:
    def __init__(self, types, prefix, foreign, adds_itself):
        """The foreign types are the API's, when the others are a plug-in's."""
        self.types = types
        self.prefix = prefix
        self.adds_itself = adds_itself
        self.foreign = {name: each for name, each in foreign.items() if name not in types}
        self.library = next((each for each in types.values() if each.kind == 'library'), None)
        if not self.library:
            raise DeclarationError('no file declares the library')

    def value(self, parameter, member):
        if parameter.type in BUILT_IN:
            return BUILT_IN[parameter.type]
        declared = self.types.get(parameter.type) or self.foreign.get(parameter.type)
        if not declared or declared.kind not in ('enum', 'interface', 'events'):
            raise DeclarationError(f'{member.place}: unknown type {parameter.type}')
        if declared.kind == 'enum':
            return Value(declared.name, 'VT_I4', 'lVal')
        return Value(declared.name + '*', 'VT_UNKNOWN', 'punkVal', iid='IID' + guid_literal(declared.guid))

    def cpp_type(self, parameter, member):
        return self.value(parameter, member).cpp + ('*' if parameter.is_out else '')

    def signature(self, member, parameters):
        return ', '.join(f'{self.cpp_type(each, member)} {each.name}' for each in parameters)

    def lineage(self, declared):
        """The interface after its bases."""
        if declared.base in (None, DISPATCH):
            return [declared]
        base = self.types.get(declared.base)
        if not base or base.kind != 'interface':
            raise DeclarationError(f'{declared.place}: unknown base {declared.base}')
        return self.lineage(base) + [declared]

    def file(self, includes, body, top=()):
        lines = ['// Generated from the declarations in api/idl. Do not edit.', *top, '']
        lines += [f'#include "{each}"' for each in sorted(set(includes))]
        return '\n'.join(lines + ['', f'namespace {self.library.name} {{', '', *body, '', '}', ''])

    # Headers

    def header(self, own):
        used = [(each, member) for declared in own for member in declared.members for each in member.parameters]
        includes = ['platform/objects/Variant.h'] + [self.value(*each).header for each in used]
        includes += ['platform/objects/ConnectionPoint.h' for each in own if each.kind == 'events']
        includes += ['platform/objects/Dispatch.h' for each in own if each.base == DISPATCH or each.kind == 'dispatch']
        includes += [f'{self.prefix}/{base.file}.h' for each in own for base in self.lineage(each) if base not in own]

        body = []
        for name in sorted({each.type for each, _ in used} & self.foreign.keys()):
            includes.append(f'{API_PREFIX}/{self.foreign[name].file}.h')
            body.append(f'using VeskCore::{name};')
        for name in sorted({each.type for each, _ in used} & self.types.keys()):
            body.append(f'enum {name} : LONG;' if self.types[name].kind == 'enum' else f'struct {name};')
        for declared in own:
            body += ['', f'/// {declared.help}'] if declared.help else ['']
            body += getattr(self, 'declare_' + declared.kind)(declared)
        top = ['#pragma once'] + ['', 'namespace Platform { struct TypeLibrary; }'] * (self.library in own)
        return self.file(filter(None, includes), body, top)

    def declare_library(self, _):
        return ['const Platform::TypeLibrary& GetTypeLibrary();']

    def declare_coclass(self, declared):
        return [f'inline constexpr GUID CLSID_{declared.name}{guid_literal(declared.guid)};']

    def declare_enum(self, declared):
        values = [f'    {each.name} = {each.id},' for each in declared.members]
        return [f'enum {declared.name} : LONG {{', *values, '};']

    def opening(self, declared, base):
        return [f'struct {declared.name} : {base} {{',
                f'    static constexpr IID kIid{guid_literal(declared.guid)};',
                f'    using Base = {base};']

    def declare_interface(self, declared):
        members = [f'    virtual HRESULT {each.name}({self.signature(each, each.parameters)}) = 0;'
                   for each in declared.members]
        return self.opening(declared, declared.base or 'IUnknown') + members + ['};']

    def declare_dispatch(self, declared):
        return self.opening(declared, 'IDispatch') + ['};']

    def declare_events(self, declared):
        helpers = self.source_class(declared) + self.sink_class(declared)
        return self.declare_dispatch(declared) + [''] + helpers

    def as_variant(self, parameter, member):
        value = self.value(parameter, member)
        if not value.field:
            return parameter.name
        held = f'reinterpret_cast<IUnknown*>({parameter.name})' if value.iid else parameter.name
        return f'VARIANT{{.vt = {value.vt}, .{value.field} = {held}}}'

    def from_variant(self, parameter, member, index):
        value = self.value(parameter, member)
        held = f'Platform::EventArgument(arguments, {index}, {", ".join(filter(None, [value.vt, value.iid]))})'
        cast = 'reinterpret_cast' if value.iid else 'static_cast'
        return f'{cast}<{value.cpp}>({held}.{value.field})' if value.field else held

    def source_class(self, declared):
        name = 'CProxy' + declared.name
        lines = [f'class {name} : public ConnectionPoint {{', 'public:',
                 f'    explicit {name}(ConnectionPointContainer& owner) '
                 f': ConnectionPoint(owner, {declared.name}::kIid) {{}}']
        for event in declared.members:
            call = f'Fire({event.id}, {{{", ".join(self.as_variant(each, event) for each in inputs(event))}}})'
            result, verb = ('Variant', 'return ') if result_of(event) else ('void', '')
            lines.append(f'    {result} Fire_{event.name}({self.signature(event, inputs(event))}) {{ {verb}{call}; }}')
        return lines + ['};', '']

    def sink_class(self, declared):
        lines = [f'struct {declared.name.removeprefix("_I")}Sink : {declared.name} {{']
        cases = []
        for event in declared.members:
            types = ', '.join(self.cpp_type(each, event) for each in inputs(event))
            arguments = ', '.join(self.from_variant(each, event, index) for index, each in enumerate(inputs(event)))
            call = f'{event.name}({arguments})'
            if result_of(event):
                lines.append(f'    virtual Variant {event.name}({types}) {{ return {{}}; }}')
                call = f'if (Variant answer = {call}; result) *result = answer.Detach()'
            else:
                lines.append(f'    virtual void {event.name}({types}) {{}}')
            cases.append(f'        case {event.id}: {{ {call}; }} return S_OK;')
        return lines + [
            '    HRESULT Invoke(DISPID member, [[maybe_unused]] std::span<const VARIANT> arguments,',
            '                   [[maybe_unused]] VARIANT* result) override try {',
            '        switch (member) {', *cases, '        default: return DISP_E_MEMBERNOTFOUND;', '        }',
            '    } catch (...) {', '        return Platform::CaughtResult();', '    }', '};']

    # Sources

    def source(self, name, own):
        body = ['using namespace Platform;']
        for declared in own:
            body += [''] + (self.describe_library() if declared is self.library else self.describe(declared))
        return self.file([f'{self.prefix}/{name}.h', 'platform/objects/Proxy.h'], body)

    def describe_library(self):
        library = self.library
        names = [f'k{each.name}Type' for each in self.types.values() if each is not library]
        return [f'extern const TypeInfo {each};' for each in names] + [
            '', 'const TypeLibrary& GetTypeLibrary() {',
            '    static const TypeInfo* const types[] = {', *(f'        &{each},' for each in names), '    };',
            f'    static const TypeLibrary library{{"{library.name}", {guid_literal(library.guid)}, '
            f'{library.version.replace(".", ", ")}, "{library.help}", types}};',
            '    return library;', '}',
            *['', 'static const bool isAdded = (AddTypeLibrary(GetTypeLibrary()), true);'] * self.adds_itself]

    def describe(self, declared):
        name = declared.name
        lines = [f'extern const TypeInfo k{each.name}Type;' for each in self.lineage(declared)]
        fields = [KINDS[declared.kind], f'"{name}"', guid_literal(declared.guid), f'"{declared.help}"']
        if declared.kind == 'interface' or declared.kind in BY_NUMBER:
            lines += self.member_table(declared)
            fields += [f'&k{declared.base}Type' if declared.base not in (None, DISPATCH) else 'nullptr',
                       f'k{name}Members' if declared.members else '{}']
        if declared.kind == 'interface':
            lines += self.proxy_class(declared)
            fields.append(f'MakeProxy<{name}Proxy>')
        if declared.kind in BY_NUMBER:
            fields.append(f'MakeProxy<EventProxy<{name}>>')
        return lines + [f'constinit const TypeInfo k{name}Type{{{", ".join(fields)}}};']

    def member_id(self, declared, index):
        """Members without a number of their own are numbered by depth and slot, a property's two alike."""
        member = declared.members[index]
        if declared.kind in BY_NUMBER or member.id:
            return member.id
        if index and property_of(member) and property_of(member) == property_of(declared.members[index - 1]):
            index -= 1
        lineage = self.lineage(declared)
        depth = len(lineage) + (lineage[0].base == DISPATCH)
        return FIRST_MEMBER_ID + (depth << 16) + index

    def stub(self, declared, member):
        if declared.kind in BY_NUMBER:
            return 'nullptr'
        arguments = ', '.join(f'ArgumentAt<{self.cpp_type(each, member)}>(arguments, {index})'
                              for index, each in enumerate(member.parameters))
        return (f'[](IUnknown* face, void* const*{" arguments" if arguments else ""}) '
                f'{{ return static_cast<{declared.name}*>(face)->{member.name}({arguments}); }}')

    def parameter_entry(self, parameter, member):
        value = self.value(parameter, member)
        return f'{{"{parameter.name}", {value.vt}, {str(parameter.is_out).lower()}, {value.iid or "{}"}}}'

    def member_table(self, declared):
        lines, entries = [], []
        for index, member in enumerate(declared.members):
            table = f'k{declared.name}Parameters{index}' if member.parameters else '{}'
            if member.parameters:
                listed = ', '.join(self.parameter_entry(each, member) for each in member.parameters)
                lines.append(f'constexpr ParameterInfo {table}[] = {{{listed}}};')
            entries.append(f'    {{"{member.name}", {self.member_id(declared, index):#x}, {table}, '
                           f'{self.stub(declared, member)}{", true" if member.unhurried else ""}}},')
        return lines + [f'constexpr MemberInfo k{declared.name}Members[] = {{', *entries, '};'] if entries else []

    def proxy_class(self, declared):
        lines = [f'struct {declared.name}Proxy final : Proxy<{declared.name}> {{']
        if self.lineage(declared)[0].base == DISPATCH:
            lines += ['    HRESULT Invoke(DISPID member, std::span<const VARIANT> arguments, VARIANT* result) override {',
                      '        return SendEvent(member, arguments, result);', '    }']
        for owner in self.lineage(declared):
            for index, member in enumerate(owner.members):
                arguments = ''.join(f', {each.name}' for each in member.parameters)
                lines.append(f'    HRESULT {member.name}({self.signature(member, member.parameters)}) override '
                             f'{{ return Forward(k{owner.name}Type.members[{index}]{arguments}); }}')
        return lines + ['};']


def write_if_changed(path, text):
    if not path.exists() or path.read_text(encoding='utf-8') != text:
        path.write_text(text, encoding='utf-8')


def main(arguments):
    prefix, foreign = API_PREFIX, {}
    kind = arguments[0]
    if kind in ('--own', '--part'):
        _, prefix, *arguments = arguments
        foreign = read(Path(__file__).resolve().parent.parent.glob('*.idl'))

    folder, paths = Path(arguments[0]), arguments[1:]
    generator = Generator(read(paths), prefix, foreign, kind == '--own')
    folder.mkdir(parents=True, exist_ok=True)
    for name in (Path(each).stem for each in paths):
        own = [each for each in generator.types.values() if each.file == name]
        write_if_changed(folder / f'{name}.h', generator.header(own))
        write_if_changed(folder / f'{name}.cpp', generator.source(name, own))


if __name__ == '__main__':
    try:
        main(sys.argv[1:])
    except DeclarationError as error:
        sys.exit(str(error))
