#include "api/idl/ComboBoxes.h"
#include "api/idl/Contexts.h"
#include "api/idl/Database.h"
#include "api/idl/Geometry.h"
#include "platform/drawing/DeviceContexts.h"
#include "platform/drawing/Objects.h"
#include "platform/drawing/Shapes.h"
#include "platform/drawing/Text.h"
#include "platform/windows/Desktop.h"
#include "plugins/testing/controls/Contained.h"

using namespace VeskCore;

namespace TestPlugin {
namespace {

constexpr LONG kFieldWidth = 180;
constexpr LONG kColourRowHeight = 28;

struct Colour {
    const wchar_t* name;
    COLORREF value;
};
constexpr Colour kColours[] = {
    {L"Красный", RGB(214, 69, 65)}, {L"Зелёный", RGB(62, 160, 92)}, {L"Синий", RGB(52, 112, 214)}};

std::wstring TextOf(const ComPtr<IVeskControl>& field) {
    return Ask(field.As<IVeskControlEditTextHolder>(), &IVeskControlEditTextHolder::get_EditText);
}

/// Swallows the digit 0.
class FieldSink final : public Object<VeskControlEditEventsSink> {
public:
    FieldSink(const Host& host, ComPtr<IVeskControl> field) : m_host(host), m_field(std::move(field)) {}

    void OnEditChanged() override { m_host.Note(L"edit " + TextOf(m_field)); }
    void OnKeyDown(LONG key, IStatusFeedback* handled) override { handled->put_Done(ToVariantBool(key == '0')); }

private:
    const Host& m_host;
    ComPtr<IVeskControl> m_field;
};

class ComboSink final : public Object<VeskControlComboBoxEventsSink> {
public:
    ComboSink(const Host& host, ComPtr<IVeskControl> box) : m_host(host), m_box(std::move(box)) {}

    void OnSelChanged() override { m_host.Note(L"chosen " + TextOf(m_box)); }
    void OnDropDown() override { m_host.Note(L"opened"); }
    void OnCloseUp() override { m_host.Note(L"closed"); }

private:
    const Host& m_host;
    ComPtr<IVeskControl> m_box;
};

/// Draws a sample of a colour before its name.
class ColourDrawer final : public Object<IListBoxItemDrawer, IEditAreaDrawer> {
public:
    HRESULT DrawItem(IListBoxItemDrawInfo* info) override {
        return ApiCall([&] {
            const bool selected = Ask(info, &IListBoxItemDrawInfo::get_ItemState) & CustomDrawItemStateSelected;
            const HDC dc = Ask(info, &IListBoxItemDrawInfo::get_WindowDC);
            const RECT rect = RectOf(Ask(info, &IListBoxItemDrawInfo::get_ItemRect));
            FillRect(dc, &rect, GetSysColorBrush(selected ? COLOR_HIGHLIGHT : COLOR_WINDOW));
            Draw(dc, rect, kColours[Ask(info, &IListBoxItemDrawInfo::get_ItemData).lVal]);
        });
    }

    HRESULT DrawEditArea(IEditAreaDrawInfo* info) override {
        return ApiCall([&] {
            if (const LONG selection = Ask(info, &IEditAreaDrawInfo::get_CurSel); selection >= 0)
                Draw(Ask(info, &IEditAreaDrawInfo::get_WindowDC), RectOf(Ask(info, &IEditAreaDrawInfo::get_ItemRect)),
                     kColours[selection]);
        });
    }

private:
    static RECT RectOf(const ComPtr<IDevRect>& rect) {
        return {Ask(rect, &IDevRect::get_MinX), Ask(rect, &IDevRect::get_MinY), Ask(rect, &IDevRect::get_MaxX),
                Ask(rect, &IDevRect::get_MaxY)};
    }

    static void Draw(HDC dc, RECT rect, const Colour& colour) {
        constexpr int kMargin = 4;
        constexpr int kSampleWidth = 24;
        const RECT sample{rect.left + kMargin, rect.top + kMargin, rect.left + kMargin + kSampleWidth,
                          rect.bottom - kMargin};
        const HBRUSH brush = CreateSolidBrush(colour.value);
        FillRect(dc, &sample, brush);
        DeleteObject(brush);

        rect.left = sample.right + 2 * kMargin;
        SetBkMode(dc, TRANSPARENT);
        SetTextColor(dc, colour.value);
        DrawTextW(dc, colour.name, -1, &rect, DT_SINGLELINE | DT_VCENTER);
    }
};

/// Suggests streets, each with its number in the table, and notes which one is picked.
class Streets final : public Object<IAutoSuggestionComboBoxController, VeskControlAutoSuggestionComboBoxEventsSink> {
public:
    explicit Streets(const Host& host) : m_host(host), m_database(Ask(host.view, &IBaseViewThread::get_Database)) {}

    HRESULT get_MinSymbolsCount(LONG* count) override {
        return ApiResult(count, [] { return 3; });
    }

    HRESULT FillCombo(BSTR part, IAutoSuggestionComboBoxFiller* filler) override {
        return ApiCall([&] {
            const auto query = Ask(m_database, &IDatabase::CreateQuery, L"street");
            Tell(query, &IQuery::AddCriterion, L"street_name_part", std::wstring(BstrView(part)));
            Tell(query, &IQuery::Execute);
            while (const auto street = Ask(query, &IQuery::Fetch))
                Tell(filler, &IAutoSuggestionComboBoxFiller::AddString,
                     Ask(street, &IDataRow::get_Value, L"name").AsText(), Ask(street, &IDataRow::get_Index));
        });
    }

    void OnSelChanged(VARIANT number) override { m_host.Note(L"street " + Variant(number).AsText()); }

private:
    const Host& m_host;
    ComPtr<IDatabase> m_database;
};

class Switch final : public Contained<ICommandAction, ICommandState> {
public:
    explicit Switch(const Host& host) : Contained(L"Switch", L"Флажок", CreateControl(host, VeskControlTypeCheckBox)) {}

    HRESULT OnCommand() override {
        return ApiCall([&] { m_on = !m_on; });
    }
    HRESULT get_Available(VARIANT_BOOL* available) override {
        return ApiResult(available, [] { return true; });
    }
    HRESULT get_Enabled(VARIANT_BOOL* enabled) override { return get_Available(enabled); }
    HRESULT get_Checked(VARIANT_BOOL* checked) override {
        return ApiResult(checked, [&] { return m_on; });
    }

private:
    bool m_on = false;
};

/// A tab with a control of each kind, and a label that shows the last event.
class ControlsShare final : public Share {
public:
    explicit ControlsShare(Host& host) : m_host(host), m_tab(CreateTab(host, L"Test.Controls", L"Элементы")) {
        const auto fields = CreateGroup(L"Test.Fields", L"Поля");
        AddField(fields);
        AddStreets(fields);
        Tell(fields, &IControlSet::AddControl, MakeObject<Switch>(host).As<IUnknown>());

        const auto lists = CreateGroup(L"Test.Lists", L"Списки");
        AddColours(lists, L"Combo", VeskControlTypeComboBox);
        AddDrawnColours(lists);

        m_events = CreateGroup(L"Test.News", L"События");
        ShowEvent(L"Событий не было");
        host.onNote = [this](const std::wstring& event) { ShowEvent(event); };
    }

    void Terminate() override {
        for (const Subscription& subscription : m_subscriptions)
            AtlUnadvise(subscription.control.Get(), subscription.events, subscription.cookie);
    }

private:
    struct Subscription {
        ComPtr<IVeskControl> control;
        IID events;
        DWORD cookie = 0;
    };

    ComPtr<IControlSet> CreateGroup(const wchar_t* tag, const wchar_t* caption) const {
        return Ask(m_tab, &IRibbonTab::CreateGroup, RibbonGroupTypeSimple, tag, tag, caption).As<IControlSet>();
    }

    ComPtr<IVeskControl> Add(const ComPtr<IControlSet>& group, const wchar_t* name, VeskControlType type,
                             const wchar_t* hint) const {
        const auto control = CreateControl(m_host, type);
        const std::wstring width = m_host.settings.Text(L"width");
        Tell(control, &IVeskControl::put_Width, width.empty() ? kFieldWidth : std::stoi(width));
        Tell(control.As<IVeskControlEditHintHolder>(), &IVeskControlEditHintHolder::put_EditHint, hint);
        Tell(group, &IControlSet::AddControl, MakeObject<Contained<>>(name, L"", control).As<IUnknown>());
        return control;
    }

    void Subscribe(const ComPtr<IVeskControl>& control, const IID& events, const ComPtr<IUnknown>& sink) {
        Subscription& subscription = m_subscriptions.emplace_back(Subscription{control, events});
        ThrowIfFailed(AtlAdvise(control.Get(), sink.Get(), events, &subscription.cookie));
    }

    void AddField(const ComPtr<IControlSet>& group) {
        const auto field = Add(group, L"Field", VeskControlTypeEdit, L"Любой текст");
        Subscribe(field, _IVeskControlEditEvents::kIid, MakeObject<FieldSink>(m_host, field).As<IUnknown>());
    }

    void AddStreets(const ComPtr<IControlSet>& group) {
        const auto box = Add(group, L"Streets", VeskControlTypeAutoSuggestionComboBox, L"Три буквы улицы");
        const auto streets = MakeObject<Streets>(m_host);
        Tell(box.As<IVeskControlAutoSuggestionComboBox>(),
             &IVeskControlAutoSuggestionComboBox::SetAutoSuggestionController, streets);
        Subscribe(box, _IVeskControlAutoSuggestionComboBoxEvents::kIid, streets.As<IUnknown>());
    }

    ComPtr<IVeskControl> AddColours(const ComPtr<IControlSet>& group, const wchar_t* name, VeskControlType type) {
        const auto box = Add(group, name, type, L"Цвет");
        for (LONG index = 0; index < std::ssize(kColours); ++index)
            Ask(box.As<IVeskControlComboBox>(), &IVeskControlComboBox::AddString, kColours[index].name, index);
        Subscribe(box, _IVeskControlComboBoxEvents::kIid, MakeObject<ComboSink>(m_host, box).As<IUnknown>());
        return box;
    }

    void AddDrawnColours(const ComPtr<IControlSet>& group) {
        const auto box = AddColours(group, L"Drawn", VeskControlTypeCustomDrawComboBox);
        Tell(box.As<IVeskControlComboBox>(), &IVeskControlComboBox::put_ComboBoxStyle, ComboBoxStyleDropDownList);

        const auto drawing = box.As<ICustomDrawVeskControlComboBox>();
        const auto drawer = MakeObject<ColourDrawer>();
        Tell(drawing, &ICustomDrawVeskControlComboBox::SetListBoxItemDrawer, drawer);
        Tell(drawing, &ICustomDrawVeskControlComboBox::SetEditAreaDrawer, drawer);
        Tell(drawing, &ICustomDrawVeskControlComboBox::put_ItemHeight, kColourRowHeight);
    }

    /// The ribbon reads a caption only when its object is added.
    void ShowEvent(const std::wstring& event) {
        if (m_shownEvent)
            Tell(m_events, &IControlSet::RemoveControl, m_shownEvent);
        m_shownEvent = MakeObject<Contained<>>(L"Event", event, m_label).As<IUnknown>();
        Tell(m_events, &IControlSet::AddControl, m_shownEvent);
    }

    const Host& m_host;
    ComPtr<IRibbonTab> m_tab;
    ComPtr<IControlSet> m_events;
    ComPtr<IVeskControl> m_label = CreateControl(m_host, VeskControlTypeLabel);
    ComPtr<IUnknown> m_shownEvent;
    std::vector<Subscription> m_subscriptions;
};

const ShareRegistration<ControlsShare> registration(L"controls");

} // namespace
} // namespace TestPlugin
