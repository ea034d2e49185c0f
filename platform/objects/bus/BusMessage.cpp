#include "platform/objects/bus/BusMessage.h"

#include "platform/objects/SafeArray.h"
#include "platform/text/CodePages.h"

#include <cstring>
#include <deque>

namespace Platform {
namespace {

constexpr const char* kNullPath = "/";
constexpr const char* kTagged = "qv";
constexpr const char* kTable = "uuv";

struct WireForm {
    VARTYPE type;
    char letter;
    bool needsTag = false;
};

/// A letter is read as the first type that has it.
constexpr WireForm kForms[] = {
    {VT_UI1, 'y'},        {VT_I2, 'n'},          {VT_I4, 'i'},          {VT_UI4, 'u'},
    {VT_R8, 'd'},         {VT_BOOL, 'b'},        {VT_BSTR, 's'},        {VT_UNKNOWN, 'o'},
    {VT_VARIANT, 'v'},    {VT_INT, 'i'},         {VT_UINT, 'u'},        {VT_DISPATCH, 'o'},
    {VT_DATE, 'd', true}, {VT_ERROR, 'u', true}, {VT_EMPTY, 'y', true}, {VT_NULL, 'y', true},
};

[[noreturn]] void RefuseValue(const std::string& reason) {
    throw BusError(SD_BUS_ERROR_INVALID_ARGS, reason);
}

const WireForm& FormOf(VARTYPE type) {
    const WireForm* form = std::ranges::find(kForms, type, &WireForm::type);
    if (form == std::end(kForms))
        throw _com_error(E_NOTIMPL);
    return *form;
}

VARTYPE TypeOf(char letter) {
    const WireForm* form = std::ranges::find(kForms, letter, &WireForm::letter);
    if (form == std::end(kForms))
        RefuseValue(std::string("No value has the type ") + letter);
    return form->type;
}

/// The bus carries neither U+0000 nor the code points that are no characters.
std::string WireText(std::wstring_view text) {
    const std::string bytes = ToUtf8(text);
    std::string carried;
    for (std::string_view rest = bytes; !rest.empty();) {
        const auto [codePoint, length] = *ReadUtf8Sequence(rest);
        const bool barred =
            codePoint == 0 || (codePoint & 0xFFFE) == 0xFFFE || (codePoint >= 0xFDD0 && codePoint <= 0xFDEF);
        AppendUtf8(carried, barred ? 0xFFFD : codePoint);
        rest.remove_prefix(length);
    }
    return carried;
}

class Writer {
public:
    Writer(sd_bus_message* message, ObjectPaths& paths) : m_message(message), m_paths(paths) {}

    /// A value of just the type that the letter stands for, or an empty one.
    void Write(char letter, const VARIANT& given) {
        const VARIANT value = given.vt == VT_EMPTY || given.vt == VT_NULL ? VARIANT{.vt = given.vt} : given;
        const int truth = value.boolVal != VARIANT_FALSE;
        switch (letter) {
        case 'v': return WriteVariant(value);
        case 'b': return Append(letter, &truth);
        case 's': return Append(letter, WireText(BstrView(value.bstrVal)).c_str());
        case 'o': return Append(letter, value.punkVal ? m_paths.PathOf(*value.punkVal).c_str() : kNullPath);
        default: return Append(letter, &value.bVal);
        }
    }

private:
    void Append(char letter, const void* value) { CheckBus(sd_bus_message_append_basic(m_message, letter, value)); }

    void Inside(char container, const std::string& contents, const std::function<void()>& write) {
        CheckBus(sd_bus_message_open_container(m_message, container, contents.c_str()));
        write();
        CheckBus(sd_bus_message_close_container(m_message));
    }

    void InsideStructure(const std::string& fields, const std::function<void()>& write) {
        Inside('v', '(' + fields + ')', [&] { Inside('r', fields, write); });
    }

    void WriteVariant(const VARIANT& value) {
        if ((value.vt & VT_ARRAY) && !value.parray)
            return WriteVariant({});
        if (!(value.vt & VT_ARRAY) || SafeArrayGetDim(value.parray) == 1)
            return WriteTagged(value);

        InsideStructure(kTable, [&] {
            for (const UINT dimension : {1, 2}) {
                LONG lower = 0;
                LONG upper = 0;
                SafeArrayGetLBound(value.parray, dimension, &lower);
                SafeArrayGetUBound(value.parray, dimension, &upper);
                Write('u', Variant(static_cast<ULONG>(upper) - lower + 1));
            }
            WriteTagged(value);
        });
    }

    void WriteTagged(const VARIANT& value) {
        if (!FormOf(value.vt & ~VT_ARRAY).needsTag)
            return WritePlain(value);
        InsideStructure(kTagged, [&] {
            Append('q', &value.vt);
            WritePlain(value);
        });
    }

    void WritePlain(const VARIANT& value) {
        const char letter = FormOf(value.vt & ~VT_ARRAY).letter;
        if (!(value.vt & VT_ARRAY))
            return Inside('v', {letter}, [&] { Write(letter, value); });

        Inside('v', {'a', letter}, [&] {
            Inside('a', {letter}, [&] {
                for (std::size_t index = 0; index < ElementCount(*value.parray); ++index)
                    Write(letter, PeekElement(*value.parray, index));
            });
        });
    }

    sd_bus_message* m_message;
    ObjectPaths& m_paths;
};

class Reader {
public:
    Reader(sd_bus_message* message, ObjectPaths& paths) : m_message(message), m_paths(paths) {}

    Variant Read(char letter, const IID& iid = IUnknown::kIid) {
        switch (letter) {
        case 'v': return ReadVariant();
        case 'b': return Basic<int>(letter) != 0;
        case 's': return FromUtf8(Basic<const char*>(letter));
        case 'o': return ReadObject(iid).Get();
        case 'q': return LONG{Basic<WORD>(letter)};
        case 't': return static_cast<double>(Basic<std::uint64_t>(letter));
        case 'x': return static_cast<double>(Basic<std::int64_t>(letter));
        }
        VARIANT number{.vt = TypeOf(letter)};
        CheckBus(sd_bus_message_read_basic(m_message, letter, &number.bVal));
        return number;
    }

private:
    template <class Type>
    Type Basic(char letter) {
        Type value{};
        CheckBus(sd_bus_message_read_basic(m_message, letter, &value));
        return value;
    }

    ComPtr<IUnknown> ReadObject(const IID& iid) {
        const std::string path = Basic<const char*>('o');
        return path == kNullPath ? nullptr : m_paths.ObjectAt(path, iid);
    }

    Variant Inside(char container, const char* contents, const std::function<Variant()>& read) {
        CheckBus(sd_bus_message_enter_container(m_message, container, contents));
        Variant value = read();
        CheckBus(sd_bus_message_exit_container(m_message));
        return value;
    }

    /// The bus limits how deep variants are nested.
    Variant ReadVariant() {
        const char* contents = nullptr;
        CheckBus(sd_bus_message_peek_type(m_message, nullptr, &contents));
        return Inside('v', contents, [this, signature = std::string(contents)]() -> Variant {
            if (signature.size() == 1)
                return Read(signature[0]);
            if (signature.size() == 2)
                return Inside('a', &signature[1], [&] { return ReadArray(signature[1]); });
            if (signature == '(' + std::string(kTagged) + ')')
                return Inside('r', kTagged, [&] { return ReadTagged(); });
            if (signature == '(' + std::string(kTable) + ')')
                return Inside('r', kTable, [&] { return ReadTable(); });
            RefuseValue("No value has the type " + signature);
        });
    }

    static Variant NewArray(VARTYPE type, std::initializer_list<SAFEARRAYBOUND> bounds) {
        Variant array;
        array.parray = SafeArrayCreate(type, static_cast<UINT>(bounds.size()), bounds.begin());
        if (!array.parray)
            RefuseValue("There is no such array");
        array.vt = VT_ARRAY | type;
        return array;
    }

    /// The elements of one array in another of the same size.
    static Variant Refill(Variant array, const Variant& source) {
        for (std::size_t index = 0; index < ElementCount(*source.parray); ++index)
            PutElement(*array.parray, index, PeekElement(*source.parray, index));
        return array;
    }

    Variant ReadArray(char letter) {
        const VARTYPE type = TypeOf(letter);
        std::deque<Variant> elements;
        while (!CheckBus(sd_bus_message_at_end(m_message, false)))
            elements.push_back(Read(letter));

        Variant array = NewArray(type, {{static_cast<ULONG>(elements.size()), 0}});
        for (std::size_t index = 0; index < elements.size(); ++index)
            PutElement(*array.parray, index, std::move(elements[index]));
        return array;
    }

    Variant ReadTagged() {
        const VARTYPE tag = Basic<WORD>('q');
        Variant value = ReadVariant();
        if (tag == VT_EMPTY || tag == VT_NULL)
            return VARIANT{.vt = tag};

        const VARTYPE type = tag & ~VT_ARRAY;
        const VARTYPE carried = (type == VT_DATE ? VT_R8 : VT_UI4) | (tag & VT_ARRAY);
        if ((type != VT_DATE && type != VT_ERROR) || value.vt != carried)
            RefuseValue("The tag does not fit its value");
        if (tag & VT_ARRAY)
            return Refill(NewArray(type, {{static_cast<ULONG>(ElementCount(*value.parray)), 0}}), value);
        value.vt = tag;
        return value;
    }

    Variant ReadTable() {
        const ULONG first = Basic<ULONG>('u');
        const ULONG second = Basic<ULONG>('u');
        const Variant flat = ReadVariant();
        if (!(flat.vt & VT_ARRAY) || ElementCount(*flat.parray) != std::uint64_t{first} * second)
            RefuseValue("The sizes do not fit their array");
        return Refill(NewArray(flat.vt & ~VT_ARRAY, {{first, 0}, {second, 0}}), flat);
    }

    sd_bus_message* m_message;
    ObjectPaths& m_paths;
};

bool Goes(const ParameterInfo& parameter, Direction direction) {
    return parameter.isOut == (direction == Direction::Out);
}

} // namespace

BusMessage OwnMessage(sd_bus_message* message) {
    return {message, sd_bus_message_unref};
}

BusError::BusError(const char* name, std::string text)
    : _com_error(RPC_E_INVALID_DATA), name(name), text(std::move(text)) {}

int CheckBus(int result) {
    if (result == -ENOTCONN || result == -ECONNRESET)
        throw _com_error(RPC_E_DISCONNECTED);
    if (result < 0)
        RefuseValue(std::strerror(-result));
    return result;
}

char WireType(const ParameterInfo& parameter) {
    switch (parameter.type) {
    case kGuidParameter: return 's';
    case VT_ARRAY: return 'v';
    case VT_INT_PTR: return 'u';
    default: return FormOf(parameter.type).letter;
    }
}

std::string Signature(const MemberInfo& member, Direction direction) {
    std::string signature;
    for (const ParameterInfo& parameter : member.parameters)
        if (Goes(parameter, direction))
            signature += WireType(parameter);
    return signature;
}

void WriteValues(sd_bus_message* message, const MemberInfo& member, Direction direction, const CallValues& values,
                 ObjectPaths& paths) {
    Writer writer(message, paths);
    for (std::size_t index = 0; index < values.size(); ++index) {
        const ParameterInfo& parameter = member.parameters[index];
        if (!Goes(parameter, direction))
            continue;

        // The answer of a sink may be of any type.
        const char letter = WireType(parameter);
        const bool converts = letter != 'v' && values[index].vt != VT_EMPTY;
        writer.Write(letter, converts ? values[index].As(TypeOf(letter)) : values[index]);
    }
}

CallValues ReadValues(sd_bus_message* message, const MemberInfo& member, Direction direction, ObjectPaths& paths) {
    Reader reader(message, paths);
    CallValues values;
    for (const ParameterInfo& parameter : member.parameters)
        values.push_back(Goes(parameter, direction) ? reader.Read(WireType(parameter), parameter.iid) : Variant());
    return values;
}

} // namespace Platform
