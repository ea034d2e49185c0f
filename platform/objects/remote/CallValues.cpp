#include "platform/objects/remote/CallValues.h"

#include "platform/objects/Guids.h"
#include "platform/objects/SafeArray.h"

#include <cstring>

namespace Platform {
namespace {

std::size_t SizeOf(const ParameterInfo& parameter) {
    switch (parameter.type) {
    case kGuidParameter: return sizeof(GUID);
    case VT_ARRAY:
    case VT_INT_PTR: return sizeof(void*);
    default: return ElementSize(parameter.type);
    }
}

/// The argument at this address, which goes on owning it. Not for an id.
VARIANT Peek(const ParameterInfo& parameter, const void* address) {
    if (parameter.type == VT_VARIANT)
        return *static_cast<const VARIANT*>(address);

    VARIANT value{.vt = parameter.type};
    std::memcpy(&value.bVal, address, SizeOf(parameter));
    if (parameter.type == VT_ARRAY) {
        VARTYPE elements = VT_EMPTY;
        value.vt = SUCCEEDED(SafeArrayGetVartype(value.parray, &elements)) ? VT_ARRAY | elements : VT_EMPTY;
    }
    return value;
}

Variant Copy(const ParameterInfo& parameter, const void* address) {
    if (parameter.type == kGuidParameter)
        return GuidText(*static_cast<const GUID*>(address));
    return Peek(parameter, address);
}

Variant Adopt(const ParameterInfo& parameter, const void* address) {
    if (parameter.type == kGuidParameter)
        return Copy(parameter, address);
    Variant value;
    *value.Receive() = Peek(parameter, address);
    return value;
}

/// The value becomes the address's. An empty one leaves it as it is.
void Store(const ParameterInfo& parameter, Variant value, void* address) {
    if (value.vt == VT_EMPTY)
        return;
    if (parameter.type == kGuidParameter) {
        const std::optional<GUID> guid = ParseGuid(value.AsText());
        if (!guid)
            throw _com_error(E_INVALIDARG);
        *static_cast<GUID*>(address) = *guid;
        return;
    }

    if (parameter.type == VT_ARRAY && !(value.vt & VT_ARRAY))
        throw _com_error(DISP_E_TYPEMISMATCH);
    if (parameter.type != VT_ARRAY && parameter.type != VT_VARIANT)
        value = EventArgument({static_cast<VARIANT*>(&value), 1}, 0, parameter.type, parameter.iid);
    const VARIANT stored = value.Detach();
    std::memcpy(address, parameter.type == VT_VARIANT ? static_cast<const void*>(&stored) : &stored.bVal,
                SizeOf(parameter));
}

/// Holds the arguments while an object is called.
class Frame {
public:
    explicit Frame(const MemberInfo& member) : m_parameters(member.parameters), m_slots(m_parameters.size()) {}
    Frame(const Frame&) = delete;
    Frame& operator=(const Frame&) = delete;

    ~Frame() {
        for (std::size_t index = 0; index < m_slots.size(); ++index)
            Take(index);
    }

    /// Gives the arguments' addresses.
    std::vector<void*> Fill(CallValues values) {
        std::vector<void*> addresses;
        for (std::size_t index = 0; index < m_slots.size(); ++index) {
            Slot& slot = m_slots[index];
            if (!m_parameters[index].isOut)
                Store(m_parameters[index], std::move(values[index]), slot.bytes);
            slot.pointer = slot.bytes;
            addresses.push_back(m_parameters[index].isOut ? static_cast<void*>(&slot.pointer) : slot.bytes);
        }
        return addresses;
    }

    Variant Take(std::size_t index) { return Adopt(m_parameters[index], std::exchange(m_slots[index], {}).bytes); }

private:
    struct Slot {
        alignas(VARIANT) BYTE bytes[std::max(sizeof(VARIANT), sizeof(GUID))];
        void* pointer;
    };

    std::span<const ParameterInfo> m_parameters;
    std::vector<Slot> m_slots;
};

HRESULT CallMethod(IUnknown& face, const MemberInfo& member, CallValues arguments, CallValues& results) {
    Frame frame(member);
    const HRESULT result = member.call(&face, frame.Fill(std::move(arguments)).data());
    for (std::size_t index = 0; SUCCEEDED(result) && index < results.size(); ++index)
        if (member.parameters[index].isOut)
            results[index] = frame.Take(index);
    return result;
}

HRESULT CallEvent(IDispatch& sink, const MemberInfo& event, const CallValues& arguments, CallValues& results) {
    const bool hasResult = !event.parameters.empty() && event.parameters.back().isOut;
    const std::vector<VARIANT> borrowed(arguments.begin(), arguments.end() - hasResult);
    return sink.Invoke(event.id, borrowed, hasResult ? &results.back() : nullptr);
}

void ReplaceObjectsIn(Variant& value, const std::function<ComPtr<IUnknown>(IUnknown&)>& replacement) {
    if ((value.vt == VT_UNKNOWN || value.vt == VT_DISPATCH) && value.punkVal)
        value = replacement(*value.punkVal).Get();

    const VARTYPE elements = value.vt ^ VT_ARRAY;
    if ((elements != VT_UNKNOWN && elements != VT_DISPATCH && elements != VT_VARIANT) || !value.parray)
        return;
    for (std::size_t index = 0; index < ElementCount(*value.parray); ++index) {
        Variant element = PeekElement(*value.parray, index);
        ReplaceObjectsIn(element, replacement);
        PutElement(*value.parray, index, std::move(element));
    }
}

} // namespace

CallValues TakeArguments(const MemberInfo& member, void* const* arguments) {
    CallValues values;
    for (const ParameterInfo& parameter : member.parameters) {
        void* const address = arguments[values.size()];
        values.push_back(parameter.isOut ? Variant() : Copy(parameter, address));
        if (!parameter.isOut)
            continue;

        void* const place = *static_cast<void**>(address);
        if (!place)
            throw _com_error(E_POINTER);
        std::memset(place, 0, SizeOf(parameter));
    }
    return values;
}

void GiveResults(const MemberInfo& member, CallValues values, void* const* arguments) {
    for (std::size_t index = 0; index < values.size(); ++index)
        if (member.parameters[index].isOut)
            Store(member.parameters[index], std::move(values[index]), *static_cast<void**>(arguments[index]));
}

HRESULT RunMember(IUnknown& object, const TypeInfo& type, const MemberInfo& member, CallValues& values) {
    CallValues arguments = std::exchange(values, CallValues(values.size()));

    ComPtr<IUnknown> face;
    ThrowIfFailed(object.QueryInterface(type.guid, reinterpret_cast<void**>(face.Receive())));
    if (type.kind == TKIND_DISPATCH)
        return CallEvent(*static_cast<IDispatch*>(face.Get()), member, arguments, values);
    return CallMethod(*face.Get(), member, std::move(arguments), values);
}

HRESULT CallMember(IUnknown& object, const TypeInfo& type, const MemberInfo& member, CallValues& values) try {
    return RunMember(object, type, member, values);
} catch (...) {
    return CaughtResult();
}

void ReplaceObjects(CallValues& values, const std::function<ComPtr<IUnknown>(IUnknown&)>& replacement) {
    for (Variant& value : values)
        ReplaceObjectsIn(value, replacement);
}

} // namespace Platform
