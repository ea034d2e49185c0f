#pragma once

#include "api/idl/Directory.h"
#include "api/util/Wrappers.h"
#include "ui/frame/ribbon/VeskRibbonToolBarExternal.h"

#include <functional>

class DirectoryServiceCOMObject;

/// What a page offers to a plug-in's directory: a tool bar of its own. The API's object answers E_FAIL once this ends.
class VeskDirectoryService {
public:
    /// Makes the bar's window in the page, which places it; `needsRoom` is called when it needs another height.
    VeskDirectoryService(BaseViewThreadContext& context, HWND page, std::function<void()> needsRoom);
    ~VeskDirectoryService();

    ComPtr<VeskCore::IDirectoryService> GetCOMObject();
    CXTPToolBar& GetToolBar() { return m_toolBar; }

    /// These throw as those of VeskXTPControlContainer do.
    void AddControl(IUnknown* control);
    void RemoveControl(IUnknown* control);

private:
    /// Its commands come and go with their availability, which is read when the view is idle.
    class ToolBar final : public VeskRibbonToolBarExternal {
    public:
        ToolBar(BaseViewThreadContext& context, std::function<void()> needsRoom);

        void OnIdleUpdate() override;
        void CheckHeight();

    private:
        std::function<void()> m_needsRoom;
    };

    ToolBar m_toolBar;
    WrapperContentBase<VeskDirectoryService, DirectoryServiceCOMObject> m_apiObject{*this};
};
