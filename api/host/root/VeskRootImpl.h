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

    /// Tells the user why a city does not open. With `allowChange` the view is that of the city that the user has
    /// picked in the start-up dialog.
    HRESULT GetBaseView(VeskCore::IBaseReference* base, bool run, bool allowChange, const ClientIdentityPtr& identity,
                        VeskCore::IBaseViewThread** view);

    void RetireBaseView(VeskCore::IBaseReference* base);
    void ForgetBaseView(VeskCore::IBaseReference* base);

private:
    using Context = std::shared_ptr<BaseViewThreadContext>;
    /// Each context holds its key.
    using Views = std::map<VeskCore::IBaseReference*, Context>;

    /// Null unless its frame is there and not closing.
    Context FindBaseView(VeskCore::IBaseReference* base) const;
    HRESULT StartBaseView(VeskCore::IBaseReference* base, bool allowChange, const ClientIdentityPtr& identity,
                          VeskCore::IBaseViewThread** view);
    /// Under the start-up dialog, in which the user may put another city in the context's place.
    void BuildBaseView(Context& context, bool allowChange);
    void ShowBaseView(const Context& context);

    bool m_busy = false;
    ComPtr<VeskCore::IBaseCollection> m_collection;
    Views m_openViews;
    Views m_closingViews;
};
