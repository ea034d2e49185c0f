#pragma once

#include "api/idl/BaseView.h"
#include "api/util/Wrappers.h"

#include <functional>

class BaseViewThreadCOMObject;
class BaseViewThreadContext;

/// The API's objects for one view, one for each client that holds one.
class BaseViewWrappers {
public:
    explicit BaseViewWrappers(BaseViewThreadContext& context) : m_wrappers(context) {}

    /// Null after DisconnectAll.
    ComPtr<VeskCore::IBaseViewThread> GetBaseViewThread(const ClientIdentityPtr& identity);

    /// Every object answers E_FAIL from now on.
    void DisconnectAll() { m_wrappers.DisconnectAll(); }

    /// Has the function fire an event on each of them.
    void Fire(const std::function<void(VeskCore::CProxy_IBaseViewFrameEvents&)>& fire);

private:
    MultiWrappedContentBase<BaseViewThreadContext, BaseViewThreadCOMObject> m_wrappers;
};
