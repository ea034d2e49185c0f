#include "api/host/view/BaseViewThreadCOMObject.h"

#include "api/controls/ribbon/RibbonObjects.h"
#include "api/host/PluginManagerImpl.h"
#include "api/host/factory/VeskObjectFactory.h"
#include "api/idl/Bases.h"
#include "api/idl/Contexts.h"
#include "api/idl/Database.h"
#include "api/idl/Directory.h"
#include "api/idl/MapPlugins.h"
#include "api/idl/Menus.h"
#include "api/map/MapCOMObject.h"
#include "api/rows/VeskCOMDatabase.h"
#include "api/util/ApiCall.h"
#include "app/view/BaseViewThreadContext.h"
#include "app/view/actions/VeskActionContainer.h"
#include "app/view/connection/ConnectionOptionsContext.h"
#include "directory/DirectoryCollection.h"
#include "map/ui/MapView.h"
#include "ui/frame/FrameModeSwitcher.h"
#include "ui/frame/VeskBaseViewFrame.h"
#include "ui/frame/ribbon/VeskMainRibbonBar.h"

using namespace VeskCore;

HRESULT BaseViewThreadCOMObject::get_BaseReference(IBaseReference** base) {
    return ApiResult(base, [&] { return ComPtr(GetContent().GetBaseReference()); });
}

HRESULT BaseViewThreadCOMObject::Activate(LONG) {
    return ApiCall([&] { GetContent().Activate(); });
}

HRESULT BaseViewThreadCOMObject::ExecuteCommandLine(ICommandLine* commandLine, VARIANT* result) {
    if (!commandLine)
        return E_INVALIDARG;
    const HRESULT outcome = ApiResult(result, [&] { return GetContent().ExecuteCommandLine(*commandLine); });
    return SUCCEEDED(outcome) && (result->vt == VT_EMPTY || result->vt == VT_NULL) ? S_FALSE : outcome;
}

HRESULT BaseViewThreadCOMObject::get_Factory(IVeskObjectFactory** factory) {
    return ApiResult(factory, [&] {
        BaseViewThreadContext& context = GetContent();
        if (!m_factory)
            m_factory = VeskObjectFactory::ForBaseView(context, GetIdentity());
        return m_factory;
    });
}

HRESULT BaseViewThreadCOMObject::get_PluginManager(IPluginManager** manager) {
    return ApiResult(manager, [&] {
        PluginManagerImpl* plugins = GetContent().GetPluginManagerImpl();
        return FalseIfNull(plugins ? plugins->GetCOMObject(GetIdentity()) : nullptr);
    });
}

HRESULT BaseViewThreadCOMObject::get_Database(IDatabase** database) {
    return ApiResult(database, [&] { return GetContent().GetCOMDatabase().GetCOMObject(); });
}

HRESULT BaseViewThreadCOMObject::get_Frame(IBaseViewFrame** frame) {
    return ApiResult(frame, [&] {
        GetContent();
        return ComPtr<IBaseViewFrame>(this);
    });
}

HRESULT BaseViewThreadCOMObject::get_HWindow(HWND* window) {
    return ApiResult(window, [&] {
        const VeskBaseViewFrame* frame = GetContent().GetFrame();
        return frame ? frame->Handle() : nullptr;
    });
}

HRESULT BaseViewThreadCOMObject::get_Map(IMap** map) {
    return ApiResult(map, [&] { return ComPtr<IMap2>(&GetContent().GetMapView().GetMapCOMObject()); });
}

HRESULT BaseViewThreadCOMObject::get_AcceleratorTable(IAcceleratorTable** table) {
    return ApiResult(table, [&] { return &GetContent().GetAcceleratorTable(); });
}

HRESULT BaseViewThreadCOMObject::get_MainRibbonBar(IRibbonBar** ribbonBar) {
    return ApiResult(ribbonBar, [&] { return GetContent().GetMainRibbonBar().GetWrapper(); });
}

HRESULT BaseViewThreadCOMObject::get_CustomPageCollection(ICustomPageCollection** pages) {
    return ApiResult(pages, [&] { return GetContent().GetDirectoryCollection().GetCOMObject(); });
}

HRESULT BaseViewThreadCOMObject::get_DirectoryCollection(IDirectoryCollection** directories) {
    return ApiResult(directories, [&] { return GetContent().GetDirectoryCollection().GetCOMObject(); });
}

HRESULT BaseViewThreadCOMObject::get_ExecContext(IContextBase** context) {
    return ApiResult(context, [&] { return GetContent().GetActionContainer().GetContext(); });
}

HRESULT BaseViewThreadCOMObject::get_ViewMode(BaseFrameViewMode* mode) {
    return ApiResult(mode, [&] { return GetContent().GetViewModeSwitch().GetMode(); });
}

HRESULT BaseViewThreadCOMObject::ShowRubricator(BSTR initialText, IDataRow** rubric) {
    return ApiResult(rubric, [&]() -> std::optional<ComPtr<IDataRow>> {
        BaseViewThreadContext& context = GetContent();
        if (context.GetViewModeSwitch().GetMode() != BaseFrameViewModeStandard)
            return std::nullopt;
        return context.ShowRubricatorDialog(std::wstring(BstrView(initialText)), nullptr);
    });
}

HRESULT BaseViewThreadCOMObject::get_Legend(ILegend** legend) {
    return ApiResult(legend, [&] { return &GetContent().GetLegendObject(); });
}

HRESULT BaseViewThreadCOMObject::RequestProxyOptions(BSTR address, BSTR protocol,
                                                     IVeskConnectionOptionsCallback* callback) {
    return ApiCall([&] {
        const std::wstring server(RequireText(address)), scheme(RequireText(protocol));
        RequireArgument(callback);
        RequestClientProxyOptions(
            GetContent().GetConnectionOptions(), GetIdentity(), server, scheme,
            [callback = ComPtr(callback)](IVeskProxyOptions* options) { callback->OnProxyOptionsReady(options); });
    });
}
