// A plug-in that is its own button. ../README.md has the line that builds it.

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

constexpr auto kInfo = L"<vesk_plugin_info><requirements><requirement_api>API-1.3</requirement_api></requirements>"
                       L"</vesk_plugin_info>";

struct Hello : Object<IVeskPlugin, IVeskPluginInfo, ICommandAction, IControlAppearance> {
    HRESULT get_XMLInfo(BSTR* info) override { return *info = SysAllocString(kInfo), S_OK; }
    HRESULT get_Tag(BSTR* tag) override { return *tag = SysAllocString(L"Example.First"), S_OK; }
    HRESULT get_Caption(BSTR* text) override { return *text = SysAllocString(L"Первая организация"), S_OK; }
    HRESULT get_Description(BSTR* text) override { return get_Caption(text); }
    HRESULT get_Icon(IUnknown** icon) override { return *icon = nullptr, S_FALSE; }

    HRESULT Initialize(IVesk*, IBaseViewThread* view) override {
        frame = Ask(view, &IBaseViewThread::get_Frame);
        firms = Ask(Ask(view, &IBaseViewThread::get_Database), &IDatabase::get_Table, L"vesk_org");

        const auto ribbon = Ask(frame, &IBaseViewFrame::get_MainRibbonBar);
        const auto tab = Ask(ribbon, &IRibbonBar::CreateTab, L"Example.Tab", L"0500Example", L"Пример");
        const auto group = Ask(tab, &IRibbonTab::CreateGroup, RibbonGroupTypeSimple, L"Example", L"0100", L"Фирмы");
        return Tell(group.As<IControlSet>(), &IControlSet::AddControl, static_cast<ICommandAction*>(this));
    }

    HRESULT OnCommand() override {
        const Variant name = Ask(Ask(firms, &ITable::GetRecord, 1), &IDataRow::get_Value, L"name");
        MessageBoxW(Ask(frame, &IBaseViewFrame::get_HWindow), name.bstrVal, L"Организация", MB_OK);
        return S_OK;
    }

    HRESULT Terminate() override { return S_OK; }

    ComPtr<IBaseViewFrame> frame;
    ComPtr<ITable> firms;
};

extern "C" HRESULT CreateVeskPlugin(IUnknown** plugin) {
    return ApiResult(plugin, [] { return MakeObject<Hello>().As<IUnknown>(); });
}
