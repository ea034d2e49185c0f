#include "platform/objects/GlobalInterfaceTable.h"

#include "platform/objects/Dispatch.h"
#include "platform/objects/remote/ThreadProxy.h"

#include <map>
#include <mutex>

namespace Platform {
namespace {

class Table final : public IGlobalInterfaceTable {
public:
    HRESULT QueryInterface(const IID& iid, void** result) override {
        if (!result)
            return E_POINTER;
        *result = iid == IUnknown::kIid || iid == kIid ? this : nullptr;
        return *result ? S_OK : E_NOINTERFACE;
    }

    ULONG AddRef() override { return 2; }
    ULONG Release() override { return 1; }

    HRESULT RegisterInterfaceInGlobal(IUnknown* object, const IID& iid, DWORD* cookie) override try {
        if (!object || !cookie)
            return E_INVALIDARG;
        *cookie = 0;

        ComPtr<IUnknown> face;
        ThrowIfFailed(object->QueryInterface(iid, reinterpret_cast<void**>(face.Receive())));
        ComPtr<IUnknown> standIn = ForAnyThread(*object);

        const std::lock_guard lock(m_mutex);
        *cookie = ++m_lastCookie;
        m_entries[*cookie] = std::move(standIn);
        return S_OK;
    } catch (...) {
        return CaughtResult();
    }

    HRESULT RevokeInterfaceFromGlobal(DWORD cookie) override {
        // The object is released after the lock: its end may call back.
        Entries::node_type revoked;
        const std::lock_guard lock(m_mutex);
        revoked = m_entries.extract(cookie);
        return revoked ? S_OK : E_INVALIDARG;
    }

    HRESULT GetInterfaceFromGlobal(DWORD cookie, const IID& iid, void** result) override {
        if (!result)
            return E_INVALIDARG;
        *result = nullptr;
        const ComPtr<IUnknown> standIn = Find(cookie);
        return standIn ? ForThisThread(*standIn.Get())->QueryInterface(iid, result) : E_INVALIDARG;
    }

private:
    using Entries = std::map<DWORD, ComPtr<IUnknown>>;

    ComPtr<IUnknown> Find(DWORD cookie) {
        const std::lock_guard lock(m_mutex);
        const auto found = m_entries.find(cookie);
        return found == m_entries.end() ? nullptr : found->second;
    }

    std::mutex m_mutex;
    Entries m_entries;
    DWORD m_lastCookie = 0;
};

} // namespace

IGlobalInterfaceTable& GlobalInterfaceTable() {
    static auto& table = *new Table; // threads may still run at exit
    return table;
}

} // namespace Platform
