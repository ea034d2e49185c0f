// A plug-in that is a combo box: it searches for the organisations of the chosen rubric.

#include "api/idl/BaseView.h"
#include "api/idl/ComboBoxes.h"
#include "api/idl/Commands.h"
#include "api/idl/Controls.h"
#include "api/idl/Criteria.h"
#include "api/idl/Database.h"
#include "api/idl/Directory.h"
#include "api/idl/Factory.h"
#include "api/idl/Menus.h"
#include "api/idl/Plugins.h"
#include "api/idl/Ribbon.h"
#include "api/util/ApiCall.h"
#include "platform/objects/Object.h"

using namespace VeskCore;

constexpr auto kInfo = L"<vesk_plugin_info><requirements><requirement_api>API-1.3</requirement_api></requirements>"
                       L"</vesk_plugin_info>";

// The caption stands before the box.
constexpr auto kPlace = L"<control_pos><size min_width='200'/>"
                        L"<position column_id='0100' row_id='0100' order_in_row='0100' draw_external_caption='true'/>"
                        L"</control_pos>";

// What the side column says above the results.
constexpr auto kDescription =
    L"<description>Вы искали организации</description><criterion>рубрики из списка</criterion>";

struct Rubrics : Object<IVeskPlugin, IVeskPluginInfo, IControlAppearance, IControlPlacement, IContainerControl,
                        VeskControlComboBoxEventsSink> {
    HRESULT get_XMLInfo(BSTR* info) override { return *info = SysAllocString(kInfo), S_OK; }
    HRESULT get_Tag(BSTR* tag) override { return *tag = SysAllocString(L"Example.Rubric"), S_OK; }
    HRESULT get_Caption(BSTR* text) override { return *text = SysAllocString(L"Рубрика"), S_OK; }
    HRESULT get_Description(BSTR* text) override { return get_Caption(text); }
    HRESULT get_Icon(IUnknown** icon) override { return *icon = nullptr, S_FALSE; }
    HRESULT get_PlacementCode(BSTR* code) override { return *code = SysAllocString(kPlace), S_OK; }
    HRESULT get_InternalControl(IUnknown** control) override {
        return ApiResult(control, [&] { return box; });
    }

    HRESULT Initialize(IVesk*, IBaseViewThread* view) override {
        frame = Ask(view, &IBaseViewThread::get_Frame);
        factory = Ask(view, &IBaseViewThread::get_Factory);
        box = Ask(factory.As<IVeskObjectFactory2>(), &IVeskObjectFactory2::CreateVeskControl, VeskControlTypeComboBox)
                  .As<IVeskControlComboBox>();
        Tell(box, &IVeskControlComboBox::put_ComboBoxStyle, ComboBoxStyleDropDownList);
        const auto rubrics = Ask(Ask(view, &IBaseViewThread::get_Database), &IDatabase::get_Table, L"vesk_rub3");
        for (LONG number = 1; number <= Ask(rubrics, &ITable::get_RecordCount); ++number)
            Ask(box, &IVeskControlComboBox::AddString, NameOf(Ask(rubrics, &ITable::GetRecord, number)), number);
        ThrowIfFailed(
            AtlAdvise(box.Get(), static_cast<IVeskPlugin*>(this), _IVeskControlComboBoxEvents::kIid, &subscription));

        const auto ribbon = Ask(frame, &IBaseViewFrame::get_MainRibbonBar);
        const auto tab = Ask(ribbon, &IRibbonBar::CreateTab, L"Example.RubricTab", L"0600Example", L"Рубрики");
        const auto group = Ask(tab, &IRibbonTab::CreateGroup, RibbonGroupTypeEx, L"Example.Find", L"0100", L"Найти");
        return Tell(group.As<IControlSet>(), &IControlSet::AddControl, static_cast<IContainerControl*>(this));
    }

    void OnSelChanged() override {
        const LONG chosen = Ask(box, &IVeskControlComboBox::get_CurSel);
        const auto criteria = Ask(factory, &IVeskObjectFactory::CreateCriteriaSet, nullptr);
        Tell(criteria, &ICriteriaSet::put_Criterion, L"vesk_rub:idx", Ask(box, &IVeskControlComboBox::GetData, chosen));
        Tell(Ask(frame, &IBaseViewFrame::get_DirectoryCollection), &IDirectoryCollection::Search, criteria,
             Ask(box, &IVeskControlComboBox::GetString, chosen), kDescription);
    }

    HRESULT Terminate() override { return AtlUnadvise(box.Get(), _IVeskControlComboBoxEvents::kIid, subscription); }

    static std::wstring NameOf(const ComPtr<IDataRow>& row) { return Ask(row, &IDataRow::get_Value, L"name").AsText(); }

    ComPtr<IBaseViewFrame> frame;
    ComPtr<IVeskObjectFactory> factory;
    ComPtr<IVeskControlComboBox> box;
    DWORD subscription = 0;
};

extern "C" HRESULT CreateVeskPlugin(IUnknown** plugin) {
    return ApiResult(plugin, [] { return MakeObject<Rubrics>().As<IUnknown>(); });
}
