#include "platform/objects/remote/RemoteObject.h"

namespace Platform {

HRESULT RemoteObject::QueryInterface(const IID& iid, void** result) try {
    if (!result)
        return E_POINTER;
    *result = nullptr;

    if (iid == IUnknown::kIid) {
        *result = static_cast<IUnknown*>(this);
    } else {
        const TypeInfo* type = FindInterface(iid);
        if (!type || !(HasFace(iid) || Has(*type)))
            return E_NOINTERFACE;
        *result = &Assume(*type);
    }
    AddRef();
    return S_OK;
} catch (...) {
    return CaughtResult();
}

ULONG RemoteObject::Release() {
    const ULONG left = --m_references;
    if (left == 0)
        delete this;
    return left;
}

bool RemoteObject::TryAddRef() {
    ULONG count = m_references;
    while (count != 0 && !m_references.compare_exchange_weak(count, count + 1)) {
    }
    return count != 0;
}

HRESULT RemoteObject::Forward(const TypeInfo& type, const MemberInfo& member, void* const* arguments) {
    CallValues values = TakeArguments(member, arguments);
    const HRESULT result = Call(type, member, values);
    if (SUCCEEDED(result))
        GiveResults(member, std::move(values), arguments);
    return result;
}

IUnknown& RemoteObject::Assume(const TypeInfo& type) {
    const std::lock_guard lock(m_mutex);
    std::unique_ptr<ProxyFace>& face = m_faces[type.guid];
    if (!face) {
        face = type.makeProxy();
        face->Attach(*this, type);
    }
    return *face->Face();
}

bool RemoteObject::HasFace(const IID& iid) {
    const std::lock_guard lock(m_mutex);
    return m_faces.contains(iid);
}

void ProxyFace::Attach(RemoteObject& object, const TypeInfo& type) {
    m_object = &object;
    m_type = &type;
}

IUnknown& ProxyFace::Identity() const {
    return *m_object;
}

HRESULT ProxyFace::Send(const MemberInfo& member, void* const* arguments) const try {
    return ComPtr<RemoteObject>(m_object)->Forward(*m_type, member, arguments);
} catch (...) {
    return CaughtResult();
}

HRESULT ProxyFace::SendEvent(DISPID member, std::span<const VARIANT> arguments, VARIANT* answer) const try {
    auto event = std::ranges::find(m_type->members, member, &MemberInfo::id);
    if (event == m_type->members.end())
        return DISP_E_MEMBERNOTFOUND;
    // A property's setter comes after its getter and has the same number.
    const auto next = event + 1;
    if (next != m_type->members.end() && next->id == member && next->parameters.size() == arguments.size())
        event = next;

    CallValues values;
    for (const ParameterInfo& parameter : event->parameters)
        values.push_back(parameter.isOut ? Variant() : EventArgument(arguments, values.size(), parameter.type));

    const ComPtr<RemoteObject> object(m_object);
    const HRESULT result = object->Call(*m_type, *event, values);
    if (SUCCEEDED(result) && answer && !values.empty() && event->parameters.back().isOut)
        *answer = values.back().Detach();
    return result;
} catch (...) {
    return CaughtResult();
}

} // namespace Platform
