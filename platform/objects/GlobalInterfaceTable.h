#pragma once

#include "platform/objects/Unknown.h"

// An object belongs to the thread that made it. Another thread gets a proxy, whose calls run in the message loop of the
// object's thread while the caller waits; calls that come for the caller's own objects run meanwhile. Objects among
// the arguments travel the same way, and one that comes home is itself again. A proxy has only the interfaces of known
// type libraries (TypeLibrary.h), and answers RPC_E_DISCONNECTED once the object's thread has ended.

/// An object that answers for this is called directly from any thread, and gets no proxy.
struct IAgileObject : IUnknown {
    static constexpr IID kIid{0x94EA2B94, 0xE9CC, 0x49E0, {0xC0, 0xFF, 0xEE, 0x64, 0xCA, 0x8F, 0x5B, 0x90}};
};

/// Passes objects from one thread to others. An unknown cookie gives E_INVALIDARG.
struct IGlobalInterfaceTable : IUnknown {
    static constexpr IID kIid{0x146, 0, 0, {0xC0, 0, 0, 0, 0, 0, 0, 0x46}};

    /// On the object's thread. The table holds a reference until the cookie, which is never 0, is revoked.
    virtual HRESULT RegisterInterfaceInGlobal(IUnknown* object, const IID& iid, DWORD* cookie) = 0;
    virtual HRESULT RevokeInterfaceFromGlobal(DWORD cookie) = 0;
    /// The object, or a proxy, for the calling thread.
    virtual HRESULT GetInterfaceFromGlobal(DWORD cookie, const IID& iid, void** result) = 0;
};

namespace Platform {

/// The process's one table. It never ends.
IGlobalInterfaceTable& GlobalInterfaceTable();

} // namespace Platform
