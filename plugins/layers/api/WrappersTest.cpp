#include "platform/text/CodePages.h"
#include "plugins/layers/api/JQLayers.h"
#include "plugins/layers/api/JQMain.h"
#include "plugins/layers/api/JQMapTool.h"
#include "plugins/layers/testing/TestHost.h"

#include <gtest/gtest.h>

using namespace LumoLayer;
using namespace VeskCore;

namespace {

TEST(Implementors, TellOnceThatNobodyHoldsThem) {
    std::wstring events;
    auto command = Create<TJQCommand>();
    command->ID = L"x";
    command->OnClick = [&](TJQCommand&) { events += L'c'; };
    command->OnReleased = [&](TJQImplementor& sender) {
        events += sender.ID;
        throw std::runtime_error("ignored");
    };
    auto held = command.As<ICommandAction>();
    held->OnCommand();
    ReleaseImplementor(command);
    held->OnCommand();
    EXPECT_EQ(events, L"c");
    held = nullptr;
    EXPECT_EQ(events, L"cx");
}

class Row final : public Object<IDataRow> {
public:
    Row(std::wstring type, LONG index) : m_type(std::move(type)), m_index(index) {}
    HRESULT get_Type(BSTR* type) override {
        return ApiResult(type, [&] { return m_type; });
    }
    HRESULT get_Index(LONG* index) override {
        return ApiResult(index, [&] { return m_index; });
    }
    HRESULT get_Value(BSTR name, VARIANT* value) override {
        return ApiResult(value, [&] { return values[std::wstring(BstrView(name))]; });
    }

    std::map<std::wstring, Variant> values;

private:
    const std::wstring m_type;
    const LONG m_index;
};

TEST(Records, AreTheSameByTypeAndIndex) {
    const auto row = MakeObject<Row>(L"house", 5);
    EXPECT_TRUE(SameDataRow(row, MakeObject<Row>(L"HOUSE", 5)));
    EXPECT_FALSE(SameDataRow(row, MakeObject<Row>(L"house", 6)));
    EXPECT_FALSE(SameDataRow(row, MakeObject<Row>(L"street", 5)));
    EXPECT_FALSE(SameDataRow(row, nullptr));
    EXPECT_TRUE(SameDataRow(nullptr, nullptr));
}

TEST(Records, OfACornerHaveANumberOnEachStreet) {
    const auto building = MakeObject<Row>(L"vesk_map_building", 1);
    building->values = {{L"street_1", L"Садовая улица"},
                        {L"number_1", L"17"},
                        {L"street_2", L"Новая Садовая улица"},
                        {L"number_2", L"7а"}};
    struct {
        const wchar_t *street, *number;
        bool isThere;
    } const cases[] = {{L"садовая улица", L"17", true}, {L"Садовая улица", L"7а", false},
                       {L"Садовая улица", L"7", false}, {L"Новая", L"7А", true},
                       {L"Новая", L"17", false},        {L"", L"7а", true}};
    for (const auto& [street, number, isThere] : cases)
        EXPECT_EQ(HasAddress(building, street, number), isThere)
            << Platform::ToUtf8(street) << ' ' << Platform::ToUtf8(number);
}

TEST(Rectangles, GrowAndHoldTheirUpperLeftEdges) {
    TMapRectRec rect{0, 0, 100, 100};
    InflateRect(rect, 0.2);
    EXPECT_EQ(rect, (TMapRectRec{-10, -10, 111, 111}));
    EXPECT_TRUE(PointInRect({-10, 0}, rect));
    EXPECT_FALSE(PointInRect({111, 0}, rect));
}

TEST(Commands, AnswerAsWithoutAHandlerThatFails) {
    const auto command = Create<TJQCommand>();
    Bstr text;
    EXPECT_EQ(command->get_Caption(text.Receive()), S_OK);
    EXPECT_EQ(text.View(), std::wstring(1, L'\0'));
    EXPECT_EQ(command->get_Tag(text.Receive()), S_FALSE);

    command->PlaceCode = L"A:0";
    command->OnGetPlacement = [](TJQControl&, std::wstring& code) { code.clear(); };
    EXPECT_EQ(command->get_PlacementCode(text.Receive()), S_FALSE);
    command->OnGetPlacement = [](TJQControl&, std::wstring& code) {
        code.clear();
        throw std::runtime_error("ignored");
    };
    EXPECT_EQ(Ask(command.As<IControlPlacement>(), &IControlPlacement::get_PlacementCode), L"A:0");
    command->OnGetEnabled = [](TJQCommand&, bool& enabled) { enabled = !enabled; };
    EXPECT_EQ(Ask(command.As<ICommandState>(), &ICommandState::get_Enabled), VARIANT_FALSE);

    const auto properties = command.As<IPropertySet>();
    command->BtnStyle = 4;
    EXPECT_EQ(properties->put_Property(Bstr(L"Vesk.ButtonStyle").Get(), Variant(1)), S_FALSE);
    EXPECT_EQ(Ask(properties, &IPropertySet::get_Property, L"Vesk.ButtonStyle").lVal, 4);
    EXPECT_EQ(Ask(properties, &IPropertySet::get_Property, L"vesk.buttonstyle").vt, VT_EMPTY);
}

TEST(MapControls, HaveOneProperty) {
    const auto layer = Create<TJQStdShapeLayer>();
    const auto properties = layer.As<IPropertySet>();
    Tell(properties, &IPropertySet::put_Property, L"HIDElegenditem", 1);
    EXPECT_EQ(Ask(properties, &IPropertySet::get_Property, L"hideLegendItem").boolVal, VARIANT_TRUE);
    Variant value;
    EXPECT_EQ(properties->get_Property(Bstr(L"Vesk.ButtonStyle").Get(), value.Receive()), E_NOTIMPL);
}

/// Writes down what is added to it, and to its submenus between brackets.
class Menu final : public Object<ISubMenu> {
public:
    explicit Menu(std::wstring& log) : m_log(log) {}
    HRESULT AddControl(IUnknown* control) override {
        m_log += Ask(QueryAs<IControlAppearance>(control), &IControlAppearance::get_Caption);
        return S_OK;
    }
    HRESULT RemoveControl(IUnknown*) override { return E_NOTIMPL; }
    HRESULT AddSubMenu(BSTR code, BSTR caption, ISubMenu** menu) override {
        m_log += std::wstring(BstrView(code)) + std::wstring(BstrView(caption)) + L':';
        return ApiResult(menu, [&] { return MakeObject<Menu>(m_log); });
    }
    HRESULT get_PlacementCode(BSTR*) override { return E_NOTIMPL; }
    HRESULT get_Caption(BSTR*) override { return E_NOTIMPL; }

private:
    std::wstring& m_log;
};

TEST(Menus, LeaveOutOnlyHiddenSubmenus) {
    TJQMenu menu;
    const auto add = [](TJQMenu& to, const wchar_t* caption, bool visible) -> TJQMenuItem& {
        to.Items.emplace_back().Command->Caption = caption;
        to.Items.back().Command->Visible = visible;
        return to.Items.back();
    };
    add(menu, L"a", false);
    add(add(menu, L"b", false).SubMenu, L"c", true);
    TJQMenuItem& shown = add(menu, L"d", true);
    shown.Command->PlaceCode = L"P";
    add(shown.SubMenu, L"e", true);

    std::wstring log;
    EXPECT_EQ(menu.AddToMenu(nullptr), E_INVALIDARG);
    EXPECT_EQ(menu.AddToMenu(MakeObject<Menu>(log)), S_OK);
    EXPECT_EQ(log, L"aPd:e");
}

class Pages final : public Object<ICustomPageCollection> {
public:
    HRESULT AddPage(ICustomPage* added) override { return page = added, S_OK; }
    HRESULT RemovePage(ICustomPage* removed) override {
        if (!Ask(removed, &ICustomPage::get_CanRemove))
            return E_FAIL;
        return page = nullptr, S_OK;
    }
    HRESULT get_Page(BSTR, ICustomPage**) override { return E_NOTIMPL; }
    HRESULT get_ActivePage(ICustomPage**) override { return E_NOTIMPL; }
    HRESULT ActivatePage(ICustomPage*) override { return E_NOTIMPL; }

    ComPtr<ICustomPage> page;
};

TEST(CustomPages, CanBeRemovedByThePluginAlone) {
    const auto pages = MakeObject<Pages>();
    auto page = Create<TJQCustomPage>();
    ComPtr<IUnknown> control;
    EXPECT_EQ(page->get_Control(control.Receive()), E_NOTIMPL);
    EXPECT_EQ(page->Register(pages), S_OK);
    EXPECT_EQ(page->Register(nullptr), E_INVALIDARG);
    EXPECT_TRUE(pages->page);
    page->Unregister();
    EXPECT_FALSE(pages->page);
    EXPECT_FALSE(page->Removable);
    page->Register(pages);
    ReleaseImplementor(page);
    EXPECT_FALSE(pages->page);
}

TEST(MapVisibility, HoldsAScaleOfZeroAgainstTheLeastOne) {
    TJQMapVisibility visibility;
    EXPECT_TRUE(visibility.Check(0, DeviceTypePrinter));
    EXPECT_FALSE(visibility.Check(0, DeviceTypeOverview));
    visibility.MinScale = 1000;
    visibility.MaxScale = 5000;
    for (const auto& [scale, isVisible] :
         {std::pair(0, false), {999, false}, {1000, true}, {5000, true}, {5001, false}})
        EXPECT_EQ(visibility.Check(scale, DeviceTypeWindow), isVisible) << scale;
}

TEST(MapTools, GiveTheMapBackUnlessTheUserHasTakenIt) {
    const auto map = MakeObject<TestMap>();
    const auto former = Create<TJQMapTool>();
    map->current = former.As<IToolBase>();
    auto tool = Create<TJQMapTool>();
    EXPECT_EQ(tool->Activate(), S_FALSE);
    EXPECT_EQ(tool->Register(map), S_OK);
    EXPECT_EQ(tool->Activate(), S_OK);
    EXPECT_EQ(tool->Activate(), S_OK);
    EXPECT_EQ(map->switches, 1);
    tool->Deactivate(true);
    EXPECT_EQ(map->current, former.As<IToolBase>());
    tool->Activate();
    tool->Deactivate(false);
    EXPECT_FALSE(map->current);

    tool->Activate();
    const auto chosen = Create<TJQMapTool>().As<IToolBase>();
    map->putref_CurrentTool(chosen.Get());
    ReleaseImplementor(tool);
    EXPECT_EQ(map->current, chosen);
}

TEST(MapTools, AnswerForTheirHandlers) {
    const auto tool = Create<TJQMapTool>();
    const auto calls = tool.As<ITool>();
    HCURSOR cursor;
    EXPECT_EQ(calls->get_Cursor(&cursor), E_NOTIMPL);
    EXPECT_EQ(Ask(calls, &ITool::Activate, VARIANT_TRUE), VARIANT_TRUE);
    EXPECT_EQ(calls->OnDraw(nullptr), E_INVALIDARG);
    tool->OnMouseUp = [](TJQMapTool&, MouseButton button, LONG, LONG x, LONG y, bool& handled) {
        handled = button == MouseButtonLeft && x == 3 && y == 4;
    };
    EXPECT_EQ(Ask(calls, &ITool::OnMouseUp, MouseButtonLeft, 1, 3, 4), VARIANT_TRUE);
    EXPECT_EQ(Ask(calls, &ITool::OnMouseDown, MouseButtonLeft, 1, 3, 4), VARIANT_FALSE);
}

TEST(InfoBlocks, NeedBuildingsAndAnswerForTheirTab) {
    const auto block = Create<TJQMapInfoLayerBlockEx>();
    EXPECT_EQ(block->Register(nullptr), E_INVALIDARG);
    EXPECT_EQ(block->Register(MakeObject<TestMap>()), S_FALSE);
    ComPtr<IMapInfoController> controller;
    EXPECT_EQ(block->get_MapInfoController(controller.Receive()), S_FALSE);

    block->Caption = L"Дом";
    EXPECT_EQ(Ask(block->InfoController, &IMapInfoController::get_Title), L"Дом");
    VARIANT_BOOL hasTab;
    EXPECT_EQ(Create<TJQMapInfoController>()->Check(nullptr, &hasTab), E_INVALIDARG);

    std::wstring states;
    block->OnVisibleStateChanged = [&](TJQMapControl& sender, bool now) {
        states = {sender.VisibleState ? L'+' : L'-', now ? L'+' : L'-'};
    };
    block->put_VisibleState(VARIANT_FALSE);
    EXPECT_EQ(states, L"+-");
    block->Terminate();
    EXPECT_FALSE(block->VisibleState);
}

class ShapeLayers : public testing::Test {
protected:
    ShapeLayers() {
        for (TJQShape& shape : m_shapes) {
            const double place = 10.0 * double(&shape - m_shapes);
            shape.Points = {{place, 0}};
            shape.Bounds = {place, 0, place + 5, 5};
            m_layer->AddShape(shape);
        }
    }

    ComPtr<IPluginShapeCursor> Query(const TMapRectRec& rect) {
        return Ask(m_layer.As<IPluginShapeLayer>(), &IPluginShapeLayer::QueryShapes, MakeObject<TestRect>(rect));
    }

    static std::wstring Rest(const ComPtr<IPluginShapeCursor>& cursor) {
        const auto fill = MakeObject<TestFill>();
        while (Ask(cursor, &IPluginShapeCursor::Next, fill)) {
        }
        return fill->text;
    }

    TJQShape m_shapes[4];
    ComPtr<TJQStdShapeLayer> m_layer = Create<TJQStdShapeLayer>();
};

TEST_F(ShapeLayers, GiveTheVisibleShapesInTheArea) {
    m_shapes[1].OnGetVisible = [](TJQShape&, bool& visible) { visible = false; };
    EXPECT_EQ(Rest(Query({0, 0, 30, 1})), L" 1/0:0,0 3/0:20,0");
    EXPECT_FALSE(Query({5, 0, 10, 1}));
    EXPECT_EQ(Rest(Query({0, 0, 100, 1})), L" 1/0:0,0 3/0:20,0 4/0:30,0");
}

TEST_F(ShapeLayers, LoseShapesDuringAWalk) {
    const auto cursor = Query({0, 0, 100, 1});
    EXPECT_TRUE(Ask(cursor, &IPluginShapeCursor::Next, MakeObject<TestFill>()));
    EXPECT_EQ(Rest(Query({0, 0, 1, 1})), L" 1/0:0,0");
    m_layer->RemoveShape(m_shapes[1]);
    EXPECT_EQ(Rest(cursor), L" 3/0:20,0 4/0:30,0");

    m_layer->AddShape(m_shapes[1]);
    EXPECT_EQ(m_shapes[1].OID, 5);
    const auto layer = m_layer.As<IPluginShapeLayer>();
    ReleaseImplementor(m_layer);
    EXPECT_FALSE(Ask(layer, &IPluginShapeLayer::QueryShapeById, 5));
}

TEST_F(ShapeLayers, GoOnAfterMostShapesHaveGone) {
    const auto cursor = Query({0, 0, 100, 1});
    EXPECT_TRUE(Ask(cursor, &IPluginShapeCursor::Next, MakeObject<TestFill>()));
    for (const TJQShape& shape : std::span(m_shapes, 3))
        m_layer->RemoveShape(shape);
    EXPECT_EQ(Rest(cursor), L" 4/0:30,0");
    EXPECT_EQ(Rest(Query({0, 0, 100, 1})), L" 4/0:30,0");
}

TEST_F(ShapeLayers, ShowAnIconWhereverItReachesAtTheScale) {
    m_shapes[0].Icon = {-5, -5, 5, 5};
    m_layer->PixelSize = 1;
    EXPECT_EQ(Rest(Query({-4, -4, -3, -3})), L" 1/0:0,0");
    m_layer->PixelSize = 0.5;
    EXPECT_FALSE(Query({-4, -4, -3, -3}));
}

TEST_F(ShapeLayers, TellOfOneShape) {
    m_shapes[2].Label = L"Дом";
    m_shapes[2].OnGetInfo = [](TJQShape& shape) { shape.Info = L"<b>"; };
    const auto layer = m_layer.As<IPluginShapeLayer>();
    const auto cursor = Ask(layer, &IPluginShapeLayer::QueryShapeById, 3);
    EXPECT_EQ(Ask(cursor, &IPluginShapeCursor::get_ShapeInfo), L"<b>");
    EXPECT_EQ(Ask(cursor, &IPluginShapeCursor::get_Label), L"Дом");
    EXPECT_EQ(Rest(cursor), L" 3/0:20,0");
    EXPECT_EQ(Ask(cursor, &IPluginShapeCursor::get_ShapeInfo), L"");
    EXPECT_FALSE(Ask(layer, &IPluginShapeLayer::QueryShapeById, 9));
}

TEST(BaseViews, HearOfTheirFrameAndNameTheirFile) {
    const auto host = MakeObject<TestView>();
    std::wstring heard;
    {
        TJQBaseView view(host);
        view.OnActivate = [&](auto&) { heard += L'a'; };
        view.OnAfterViewChange = [&](auto&, BaseFrameViewMode mode) { heard += std::to_wstring(mode); };
        host->events.Fire_OnActivate();
        host->events.Fire_OnDeactivate();
        host->events.Fire_OnAfterViewModeChange(BaseFrameViewModePrintPreview);
        for (const auto& [path, name] : {std::pair(L"/old.cities/Town.dat", L"Town"),
                                         {L"C:\\Town.dat.dat", L"Town"},
                                         {L"/old.cities/Town", L"Town"}}) {
            host->path = path;
            EXPECT_EQ(view.GetBaseFileName(), name);
        }
    }
    host->events.Fire_OnActivate();
    EXPECT_EQ(heard, L"a2");
}

struct IOwn : IUnknown {
    static constexpr IID kIid{1, 2, 3, {4}};
};

TEST(Plugin, StartsAsItsHandlerSays) {
    const auto plugin = Create<TJQPluginEx>();
    EXPECT_EQ(Ask(plugin.As<IVeskPluginInfo>(), &IVeskPluginInfo::get_XMLInfo),
              L"<vesk_plugin_info><requirements><requirement_api>API-1.1</requirement_api></requirements>"
              L"</vesk_plugin_info>");
    EXPECT_EQ(Ask(plugin.As<IVeskPluginOptions>(), &IVeskPluginOptions::OptionDialog), VARIANT_TRUE);

    int starts = 0;
    plugin->OnInitialize = [&](auto&, IVesk*, IBaseViewThread*, HRESULT& result) {
        ++starts;
        result = S_FALSE;
    };
    const auto view = MakeObject<TestView>();
    // Only its address matters.
    const auto root = reinterpret_cast<IVesk*>(view.Get());
    EXPECT_EQ(plugin->Initialize(root, nullptr), E_INVALIDARG);
    EXPECT_EQ(starts, 0);
    EXPECT_EQ(plugin->Initialize(root, view.Get()), S_FALSE);

    const auto own = Create<TJQControl>();
    EXPECT_FALSE(plugin.As<IOwn>());
    plugin->OnGetInterface = [&](auto&, const IID& iid, ComPtr<IUnknown>& given) {
        if (iid == IOwn::kIid)
            given = own->Unk();
    };
    EXPECT_EQ(static_cast<IUnknown*>(plugin.As<IOwn>().Get()), own->Unk());
    EXPECT_TRUE(plugin.As<IVeskPlugin>());
}

} // namespace
