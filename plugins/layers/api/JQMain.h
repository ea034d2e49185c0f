#pragma once

#include "api/idl/BaseView.h"
#include "api/idl/Bases.h"
#include "api/idl/Database.h"
#include "api/idl/Factory.h"
#include "plugins/layers/api/JQClasses.h"

// The plug-in as the program sees it, and the open city from which it reaches everything else.

namespace LumoLayer {

class TJQBaseViewEvents;

/// One open city.
class TJQBaseView : public TJQWrapper {
public:
    /// Throws _com_error when the view has closed.
    explicit TJQBaseView(ComPtr<VeskCore::IBaseViewThread> view);
    ~TJQBaseView() override;
    TJQBaseView(const TJQBaseView&) = delete;
    TJQBaseView& operator=(const TJQBaseView&) = delete;
    ComPtr<IUnknown> GetUnk() const override { return View; }

    std::wstring GetBaseName() const { return Ask(Reference, &VeskCore::IBaseReference::get_Name); }
    /// Without folder and extension.
    std::wstring GetBaseFileName() const;
    DATE GetIssueDate() const { return Ask(Reference, &VeskCore::IBaseReference::get_IssueDate); }
    ComPtr<VeskCore::IDatabase> GetDatabase() const { return Ask(View, &VeskCore::IBaseViewThread::get_Database); }
    ComPtr<VeskCore::IVeskObjectFactory> GetFactory() const {
        return Ask(View, &VeskCore::IBaseViewThread::get_Factory);
    }
    HWND GetHandle() const { return Ask(Frame, &VeskCore::IBaseViewFrame::get_HWindow); }

    std::function<void(TJQBaseView&)> OnActivate;
    std::function<void(TJQBaseView&)> OnDeactivate;
    std::function<void(TJQBaseView&, VeskCore::BaseFrameViewMode)> OnBeforeViewChange;
    std::function<void(TJQBaseView&, VeskCore::BaseFrameViewMode)> OnAfterViewChange;

    const ComPtr<VeskCore::IBaseViewThread> View;
    const ComPtr<VeskCore::IBaseViewFrame> Frame;
    const ComPtr<VeskCore::IBaseReference> Reference;

private:
    ComPtr<TJQBaseViewEvents> m_events;
};

class TJQPlugin;

struct TJQPluginEvents {
    /// An exception reaches the program, which then drops the plug-in as after any result but S_OK.
    std::function<void(TJQPlugin&, VeskCore::IVesk*, VeskCore::IBaseViewThread*, HRESULT&)> OnInitialize;
    std::function<void(TJQPlugin&)> OnTerminate;
    std::function<void(TJQPlugin&, std::wstring&)> OnGetInfo;
    /// Is asked before the object itself. The answer is that very interface, or null.
    std::function<void(TJQPlugin&, const IID&, ComPtr<IUnknown>&)> OnGetInterface;
};

class TJQPlugin : public ExtendedObject<TJQImplementor, VeskCore::IVeskPluginInfo, TJQPluginCalls>,
                  public TJQPluginEvents {
public:
    void Assign(const TJQImplementor& source) override;
    void ClearEvents() override;

    HRESULT QueryInterface(const IID& iid, void** result) override;
    HRESULT Initialize(VeskCore::IVesk* root, VeskCore::IBaseViewThread* view) override;
    HRESULT get_XMLInfo(BSTR* info) override;

protected:
    ~TJQPlugin() override = default;
    HRESULT Stop() override;
};

/// A plug-in with a dialog of settings.
class TJQPluginEx : public ExtendedObject<TJQPlugin, VeskCore::IVeskPluginOptions> {
public:
    void Assign(const TJQImplementor& source) override;
    void ClearEvents() override;

    HRESULT OptionDialog(VARIANT_BOOL* result) override;

    std::function<void(TJQPluginEx&, bool&)> OnOptionDialog;

protected:
    ~TJQPluginEx() override = default;
};

} // namespace LumoLayer
