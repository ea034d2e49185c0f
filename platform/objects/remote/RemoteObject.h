#pragma once

#include "platform/objects/Proxy.h"
#include "platform/objects/remote/CallValues.h"

#include <atomic>
#include <map>
#include <mutex>

namespace Platform {

class Additions;

/// The identity of an object that lives elsewhere. It makes a proxy for each interface that is asked for; the derived
/// class carries the calls.
class RemoteObject : public IUnknown {
public:
    RemoteObject(const RemoteObject&) = delete;
    RemoteObject& operator=(const RemoteObject&) = delete;

    HRESULT QueryInterface(const IID& iid, void** result) override;
    ULONG AddRef() override { return ++m_references; }
    ULONG Release() override;

    /// For tables that do not own their objects: false when this one is ending.
    bool TryAddRef();

    /// The object is known to have this interface, so nobody need be asked.
    IUnknown& Assume(const TypeInfo& type);

    /// For a proxy: calls the member with the addresses of its arguments. May throw _com_error.
    virtual HRESULT Forward(const TypeInfo& type, const MemberInfo& member, void* const* arguments);
    /// The same with values, which is also how events arrive.
    virtual HRESULT Call(const TypeInfo& type, const MemberInfo& member, CallValues& values) = 0;

    /// Where is noted what its owner adds to the program; nowhere for an object of the program's.
    virtual std::vector<Additions*> GetOwnersAdditions() { return {}; }

protected:
    /// With the maker's reference.
    RemoteObject() = default;
    virtual ~RemoteObject() = default;

    /// Asks the object. May throw _com_error.
    virtual bool Has(const TypeInfo& type) = 0;

private:
    bool HasFace(const IID& iid);

    std::atomic<ULONG> m_references = 1;
    std::mutex m_mutex;
    std::map<IID, std::unique_ptr<ProxyFace>> m_faces;
};

/// The pointer by which an object is told from others.
inline ComPtr<IUnknown> IdentityOf(IUnknown& object) {
    return ComPtr<IUnknown>(&object).As<IUnknown>();
}

} // namespace Platform
