#pragma once

#include "api/idl/BaseView.h"
#include "api/idl/Connection.h"
#include "api/idl/Factory.h"
#include "api/util/Wrappers.h"

class BaseViewThreadContext;

/// One open city and its frame, as one client sees them.
class BaseViewThreadCOMObject final
    : public MultiWrapperCOMBase<BaseViewThreadContext, VeskCore::IBaseViewThread, VeskCore::IBaseViewFrame2,
                                 ConnectionPointContainer, VeskCore::IVeskConnectionOptions> {
public:
    HRESULT get_BaseReference(VeskCore::IBaseReference** base) override;
    HRESULT Activate(LONG showCommand) override;
    HRESULT ExecuteCommandLine(VeskCore::ICommandLine* commandLine, VARIANT* result) override;
    HRESULT get_Factory(VeskCore::IVeskObjectFactory** factory) override;
    HRESULT get_PluginManager(VeskCore::IPluginManager** manager) override;
    HRESULT get_Database(VeskCore::IDatabase** database) override;
    HRESULT get_Frame(VeskCore::IBaseViewFrame** frame) override;

    HRESULT get_HWindow(HWND* window) override;
    HRESULT get_Map(VeskCore::IMap** map) override;
    HRESULT get_AcceleratorTable(VeskCore::IAcceleratorTable** table) override;
    HRESULT get_MainRibbonBar(VeskCore::IRibbonBar** ribbonBar) override;
    HRESULT get_CustomPageCollection(VeskCore::ICustomPageCollection** pages) override;
    HRESULT get_DirectoryCollection(VeskCore::IDirectoryCollection** directories) override;
    HRESULT get_ExecContext(VeskCore::IContextBase** context) override;
    HRESULT get_ViewMode(VeskCore::BaseFrameViewMode* mode) override;
    HRESULT ShowRubricator(BSTR initial, VeskCore::IDataRow** rubric) override;
    HRESULT get_Legend(VeskCore::ILegend** legend) override;

    HRESULT RequestProxyOptions(BSTR address, BSTR protocol,
                                VeskCore::IVeskConnectionOptionsCallback* callback) override;

    VeskCore::CProxy_IBaseViewFrameEvents& GetEvents() { return m_events; }

private:
    VeskCore::CProxy_IBaseViewFrameEvents m_events{*this};
    ComPtr<VeskCore::IVeskObjectFactory> m_factory;
};
