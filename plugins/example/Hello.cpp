// A plug-in with one button. ../README.md has the line that builds it.

#include "api/idl/BaseView.h"
#include "api/idl/Commands.h"
#include "api/idl/Database.h"
#include "api/idl/Menus.h"
#include "api/idl/Plugins.h"
#include "api/idl/Ribbon.h"
#include "api/util/ApiCall.h"
#include "platform/objects/Object.h"
#include "platform/windows/MessageBox.h"

using namespace VeskCore;

struct Button : Object<ICommandAction, IControlAppearance, IControlPlacement> {
    explicit Button(IBaseViewThread* owner) : view(owner) {}

    HRESULT get_Tag(BSTR* tag) override {
        return ApiResult(tag, [] { return L"Example.First"; });
    }
    HRESULT get_Caption(BSTR* text) override {
        return ApiResult(text, [] { return L"Первая организация"; });
    }
    HRESULT get_Description(BSTR* text) override {
        return ApiResult(text, [] { return L""; });
    }
    HRESULT get_Icon(IUnknown** icon) override {
        return ApiCall(icon, [] { return S_FALSE; });
    }
    HRESULT get_PlacementCode(BSTR* code) override {
        return ApiResult(code, [] { return L"0100main:0100"; });
    }

    HRESULT OnCommand() override {
        const auto table = Ask(Ask(view, &IBaseViewThread::get_Database), &IDatabase::get_Table, L"vesk_org");
        const Variant name = Ask(Ask(table, &ITable::GetRecord, 1), &IDataRow::get_Value, L"name");
        const HWND frame = Ask(Ask(view, &IBaseViewThread::get_Frame), &IBaseViewFrame::get_HWindow);
        return MessageBoxW(frame, name.bstrVal, L"Организация", MB_OK) ? S_OK : E_FAIL;
    }

    ComPtr<IBaseViewThread> view;
};

struct Plugin : Object<IVeskPlugin, IVeskPluginInfo> {
    HRESULT get_XMLInfo(BSTR* info) override {
        return ApiResult(info, [] {
            return L"<vesk_plugin_info><requirements><requirement_api>API-1.3</requirement_api></requirements>"
                   L"</vesk_plugin_info>";
        });
    }

    HRESULT Initialize(IVesk*, IBaseViewThread* view) override {
        const auto ribbon = Ask(Ask(view, &IBaseViewThread::get_Frame), &IBaseViewFrame::get_MainRibbonBar);
        const auto tab = Ask(ribbon, &IRibbonBar::CreateTab, L"Example.Tab", L"0500Example", L"Пример");
        const auto group =
            Ask(tab, &IRibbonTab::CreateGroup, RibbonGroupTypeSimple, L"Example", L"0100", L"Справочник");
        return Tell(group.As<IControlSet>(), &IControlSet::AddControl, MakeObject<Button>(view).As<IUnknown>());
    }

    HRESULT Terminate() override { return S_OK; }
};

extern "C" HRESULT CreateVeskPlugin(IUnknown** plugin) {
    return ApiResult(plugin, [] { return MakeObject<Plugin>().As<IUnknown>(); });
}
