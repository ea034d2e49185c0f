#pragma once

#include "api/host/root/VeskRoot.h"

#include <map>

class BaseViewThreadContext;

/// What all root objects share: the views of the open cities, each under the very reference that it was opened with.
class VeskRoot::Impl {
public:
    /// The one that other roots hold, or a new one.
    static std::shared_ptr<Impl> Share();

    /// A view is being opened. That dispatches messages, and whoever asks for a view meanwhile is refused.
    bool IsBusy() const { return m_busy; }

    VeskCore::IBaseCollection& GetCollection();

    /// Tells the user why a city does not open.
    HRESULT GetBaseView(VeskCore::IBaseReference* base, bool run, const ClientIdentityPtr& identity,
                        VeskCore::IBaseViewThread** view);

    void RetireBaseView(VeskCore::IBaseReference* base);
    void ForgetBaseView(VeskCore::IBaseReference* base);

private:
    using Context = std::shared_ptr<BaseViewThreadContext>;
    /// Each context holds its key.
    using Views = std::map<VeskCore::IBaseReference*, Context>;

    /// Null unless its frame is there and not closing.
    Context FindBaseView(VeskCore::IBaseReference* base) const;
    HRESULT StartBaseView(VeskCore::IBaseReference* base, const ClientIdentityPtr& identity,
                          VeskCore::IBaseViewThread** view);
    void ShowBaseView(const Context& context);

    bool m_busy = false;
    ComPtr<VeskCore::IBaseCollection> m_collection;
    Views m_openViews;
    Views m_closingViews;
};
