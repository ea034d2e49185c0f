#pragma once

#include "api/idl/Directory.h"
#include "api/util/Wrappers.h"
#include "ui/frame/ribbon/VeskRibbonToolBarExternal.h"

#include <functional>

class DirectoryServiceCOMObject;

/// What a page offers to a plug-in's directory: a tool bar of its own. The API's object answers E_FAIL once this ends.
class VeskDirectoryService {
public:
    /// Makes the bar's window in the page, which places it; `changed` is called when it may need another height.
    VeskDirectoryService(BaseViewThreadContext& context, HWND page, std::function<void()> changed);
    ~VeskDirectoryService();

    ComPtr<VeskCore::IDirectoryService> GetCOMObject();
    CXTPToolBar& GetToolBar() { return m_toolBar; }

    /// These throw as those of VeskXTPControlContainer do.
    void AddControl(IUnknown* control);
    void RemoveControl(IUnknown* control);

private:
    VeskRibbonToolBarExternal m_toolBar;
    std::function<void()> m_changed;
    WrapperContentBase<VeskDirectoryService, DirectoryServiceCOMObject> m_apiObject{*this};
};
