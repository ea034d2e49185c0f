#include "directory/plugins/VeskDirectoryService.h"

#include "api/idl/Menus.h"
#include "api/util/ApiCall.h"
#include "app/view/BaseViewThreadContext.h"
#include "core/drawing/WindowPainting.h"
#include "ui/frame/commands/VeskCommandBars.h"

using namespace VeskCore;

/// The service is its own personal tool bar.
class DirectoryServiceCOMObject final : public WrapperCOMBase<VeskDirectoryService, IDirectoryService, IControlSet> {
public:
    HRESULT get_PersonalToolbar(IControlSet** toolBar) override {
        return ApiResult(toolBar, [&] {
            GetContent();
            return static_cast<IControlSet*>(this);
        });
    }

    HRESULT AddControl(IUnknown* control) override {
        return ApiCall([&] {
            RequireArgument(control);
            GetContent().AddControl(control);
        });
    }

    HRESULT RemoveControl(IUnknown* control) override {
        return ApiCall([&] {
            RequireArgument(control);
            GetContent().RemoveControl(control);
        });
    }
};

VeskDirectoryService::ToolBar::ToolBar(BaseViewThreadContext& context, std::function<void()> needsRoom)
    : VeskRibbonToolBarExternal(context), m_needsRoom(std::move(needsRoom)) {}

void VeskDirectoryService::ToolBar::OnIdleUpdate() {
    VeskRibbonToolBarExternal::OnIdleUpdate();
    CheckHeight();
}

void VeskDirectoryService::ToolBar::CheckHeight() {
    const RECT client = ClientRectOf(Handle());
    if (CalcSize(client.right).cy != client.bottom)
        m_needsRoom();
}

VeskDirectoryService::VeskDirectoryService(BaseViewThreadContext& context, HWND page, std::function<void()> needsRoom)
    : m_toolBar(context, std::move(needsRoom)) {
    if (!m_toolBar.Create(context.GetCommandBars(), page))
        throw std::runtime_error("can't create personal tool bar");
}

VeskDirectoryService::~VeskDirectoryService() {
    m_toolBar.RemoveAllItems();
}

ComPtr<IDirectoryService> VeskDirectoryService::GetCOMObject() {
    return m_apiObject.GetWrapper();
}

void VeskDirectoryService::AddControl(IUnknown* control) {
    m_toolBar.AddItem(control);
    m_toolBar.CheckHeight();
}

void VeskDirectoryService::RemoveControl(IUnknown* control) {
    m_toolBar.RemoveItem(control);
    m_toolBar.CheckHeight();
}
