#pragma once

#include "api/idl/Root.h"
#include "api/util/ClientIdentity.h"
#include "platform/objects/ComPtr.h"

// Every client gets a root object of its own. All roots live on the UI thread, which is the marker window's, and share
// the open views and the collection of bases.

namespace Private {

/// How a view tells the roots of its end.
struct IVeskRootInternal : IUnknown {
    static constexpr IID kIid{0x3C34E1A8, 0x1B7B, 0x439D, {0x91, 0xF6, 0xAC, 0x0D, 0x53, 0x87, 0xA2, 0x91}};

    /// The base's view is no longer handed out, if its frame is closing.
    virtual void ViewClosing(VeskCore::IBaseReference* base) = 0;
    /// Lets go of that view.
    virtual void ForgetView(VeskCore::IBaseReference* base) = 0;
};

} // namespace Private

/// A new root for that client. Another thread than the UI thread waits for that one, and gets a proxy. Null when there
/// is no marker window or it refuses; a failure of the hand-over throws _com_error.
ComPtr<VeskCore::IVesk> CreateRootObject(const ClientIdentityPtr& identity);

/// The root of the program's own code.
inline ComPtr<VeskCore::IVesk> CreateInternalRoot() {
    return CreateRootObject(std::make_shared<COMClientInternal>());
}

/// A new root for an unknown client, as the class object makes it. For the UI thread.
HRESULT CreateRootObjectInstance(VeskCore::IVesk** root);
