#pragma once

#include "platform/objects/TypeLibrary.h"

// What generated proxies and member tables are made of.

namespace Platform {

class RemoteObject;

/// One interface of an object that lives on another thread or in another process.
class ProxyFace {
public:
    virtual ~ProxyFace() = default;
    virtual IUnknown* Face() = 0;

    void Attach(RemoteObject& object, const TypeInfo& type);

protected:
    IUnknown& Identity() const;
    HRESULT Send(const MemberInfo& member, void* const* arguments) const;
    HRESULT SendEvent(DISPID member, std::span<const VARIANT> arguments, VARIANT* result) const;

    template <class... Arguments>
    HRESULT Forward(const MemberInfo& member, const Arguments&... arguments) const {
        void* const addresses[] = {const_cast<Arguments*>(&arguments)..., nullptr};
        return Send(member, addresses);
    }

private:
    RemoteObject* m_object = nullptr;
    const TypeInfo* m_type = nullptr;
};

template <class Interface>
class Proxy : public Interface, public ProxyFace {
public:
    HRESULT QueryInterface(const IID& iid, void** result) override { return Identity().QueryInterface(iid, result); }
    ULONG AddRef() override { return Identity().AddRef(); }
    ULONG Release() override { return Identity().Release(); }
    IUnknown* Face() override { return this; }
};

template <class Events>
class EventProxy final : public Proxy<Events> {
public:
    HRESULT Invoke(DISPID member, std::span<const VARIANT> arguments, VARIANT* result) override {
        return this->SendEvent(member, arguments, result);
    }
};

template <class ProxyClass>
std::unique_ptr<ProxyFace> MakeProxy() {
    return std::unique_ptr<ProxyFace>(new ProxyClass);
}

/// An argument for MemberInfo::call.
template <class Type>
Type& ArgumentAt(void* const* arguments, int index) {
    return *static_cast<Type*>(arguments[index]);
}

} // namespace Platform
