#include "api/idl/HtmlView.h"
#include "api/map/CalloutTabEvents.h"
#include "api/util/rasters/Rasters.h"
#include "api/util/rasters/ResourceRasterLoader.h"
#include "api/util/values/Geometry.h"
#include "map/ui/testing/CalloutFixture.h"
#include "platform/drawing/WinImage.h"
#include "platform/objects/ConnectionPoint.h"

namespace {

using namespace VeskCore;
using testing::ElementsAre;
using testing::IsEmpty;
using VeskUtil::MakeDevPoint;
using VeskUtil::MakeDevSize;
using VeskUtil::MakeMapPoint;
using Events = std::vector<std::wstring>;

struct CalloutListener : Object<CalloutEventsSink> {
    explicit CalloutListener(Events& events) : events(events) {}

    void OnClose() override { events.push_back(L"close"); }
    void OnButtonAction(LONG index) override { events.push_back(std::to_wstring(index)); }

    Events& events;
};

struct TabListener : ICalloutTabEventHandlerCallback {
    explicit TabListener(Events& events) : events(events) {}

    void OnAction(ICalloutTab* tab, const std::wstring& action) override {
        events.push_back(action);
        onAction(tab);
    }
    void OnDestroyed(ICalloutTab*) override { events.push_back(L"destroyed"); }
    void OnLeftMouseButtonClick(ICalloutTab*, const std::wstring& block) override { events.push_back(block); }

    Events& events;
    std::function<void(ICalloutTab*)> onAction = [](ICalloutTab*) {};
};

class CalloutObjectTest : public CalloutFixture {
protected:
    /// With a page of 200 by 80 above the middle of the map.
    ComPtr<ICallout> Make(bool autoClose = true) {
        const ComPtr<ICallout> made = Ask(Graphics(), &IMapGraphics::CreateCallout, MakeMapPoint(kPlace),
                                          ToVariantBool(autoClose), MakeDevPoint(-100, -150), MakeDevSize(200, 80));
        DWORD cookie = 0;
        AtlAdvise(made.Get(), MakeObject<CalloutListener>(events).Get(), _ICalloutEvents::kIid, &cookie);
        return made;
    }

    ComPtr<ICalloutTab> AddTab(const ComPtr<ICallout>& callout, const wchar_t* title, const wchar_t* html = L"") {
        const ComPtr<ICalloutTab> tab = Ask(callout, &ICallout::AddTab, title);
        Tell(tab, &ICalloutTab::put_Text, html);
        const auto handler = CreateCalloutTabEventHandler();
        handler->SetCallback(listener);
        handler->Advise(tab.Get());
        handlers.Add(handler);
        return tab;
    }

    void Add(const ComPtr<ICallout>& callout) { Tell(Graphics(), &IMapGraphics::AddGraphic, callout); }

    void ClickButton(const ComPtr<ICallout>& callout, int index) {
        ClickAt(jqMap::CentreOf(Shown(callout).GetButtonRect(index)));
    }

    void ClickPage(const ComPtr<ICallout>& callout, int y, MouseButton button = MouseButton::Left) {
        const RECT page = Shown(callout).GetContentRect();
        ClickAt({page.left + 10, page.top + y}, button);
    }

    static std::wstring Titles(const ComPtr<ICallout>& callout) {
        using VeskHidden::ICalloutTabIteratorPriv;
        const auto tabs = Ask(callout.As<VeskHidden::ICalloutPriv>(), &VeskHidden::ICalloutPriv::GetTabIterator);
        std::wstring titles = std::to_wstring(Ask(tabs, &ICalloutTabIteratorPriv::GetCount));
        while (const auto tab = Ask(tabs, &ICalloutTabIteratorPriv::Next))
            titles += Ask(tab, &ICalloutTab::get_Title);
        return titles;
    }

    Events TakeEvents() { return std::exchange(events, {}); }

    Events events;
    const std::shared_ptr<TabListener> listener = std::make_shared<TabListener>(events);
    CalloutTabEventContainer handlers;
};

TEST_F(CalloutObjectTest, IsShownOnceAndCanBeShownAgainAfterItHasClosed) {
    const auto callout = Make();
    const auto tab = AddTab(callout, L"a", L"<b>текст</b>");
    Tell(callout, &ICallout::put_Tag, L"метка");
    EXPECT_THAT(Callouts(), IsEmpty());
    EXPECT_EQ(Graphics()->RemoveGraphic(callout.Get()), E_FAIL);

    Add(callout);
    EXPECT_EQ(Graphics()->AddGraphic(callout.Get()), E_FAIL);
    EXPECT_EQ(VeskUtil::ReadDevPoint(Ask(callout, &ICallout::GetVector)), (POINT{-100, -150}));
    Tell(Graphics(), &IMapGraphics::RemoveGraphic, callout);
    EXPECT_THAT(TakeEvents(), ElementsAre(L"close", L"destroyed"));
    EXPECT_EQ(Ask(tab, &ICalloutTab::get_Text), L"<b>текст</b>");

    View().ShiftBy(3000, 1000, false);
    Add(callout);
    EXPECT_EQ(Shown(callout).GetAnchorPixel(), jqMap::MapToDevice(*jqMap::TransformOf(View()), kPlace));
    EXPECT_EQ(VeskUtil::ReadDevPoint(Ask(callout, &ICallout::GetVector)), (POINT{-100, -150}));
    EXPECT_EQ(Ask(Graphics(), &IMapGraphics::get_GraphicByTag, L"метка").As<ICallout>(), callout);
}

TEST_F(CalloutObjectTest, TheTopmostIsFoundAtAPoint) {
    const auto lower = Make(), upper = Make();
    EXPECT_EQ(Graphics()->BringToFront(lower.Get(), VARIANT_TRUE), E_INVALIDARG);
    Add(lower);
    Add(upper);
    const auto at = [&](jqMap::tagGeoPoint point) {
        return Ask(Graphics(), &IMapGraphics::get_GraphicByPosition, MakeMapPoint(point)).As<ICallout>();
    };
    const jqMap::tagGeoPoint inside = Shown(upper).GetCentreMapPoint();

    EXPECT_EQ(at(inside), upper);
    EXPECT_FALSE(at(kPlace));
    Tell(Graphics(), &IMapGraphics::SendToBack, upper, VARIANT_TRUE);
    EXPECT_EQ(at(inside), lower);
    Tell(Graphics(), &IMapGraphics::BringToFront, upper, VARIANT_FALSE);
    EXPECT_EQ(at(inside), upper);

    ComPtr<IGraphicBase> graphic;
    const LONG count = Ask(Graphics(), &IMapGraphics::get_GraphicCount);
    EXPECT_EQ(Graphics()->get_GraphicByIndex(count, graphic.Receive()), E_INVALIDARG);
    EXPECT_EQ(Graphics()->get_GraphicByTag(Bstr(L"none").Get(), graphic.Receive()), S_FALSE);
    EXPECT_EQ(Graphics()->AddGraphic(nullptr), E_INVALIDARG);
}

TEST_F(CalloutObjectTest, ButtonsReportAndThenAct) {
    const auto callout = Make(false);
    const auto picture = GetDefaultRasterLoader().CreateRaster(jqMap::kPicturePinned);
    EXPECT_EQ(Ask(callout, &ICallout::AddStandardButton, CalloutStandardButtonTypeClose), 0);
    EXPECT_EQ(Ask(callout, &ICallout::AddStandardButton, CalloutStandardButtonTypeClose), 0);
    EXPECT_EQ(Ask(callout, &ICallout::AddStandardButton, CalloutStandardButtonTypeLock), 1);
    EXPECT_EQ(Ask(callout, &ICallout::AddCheckButton, picture, nullptr, VARIANT_FALSE), 2);
    LONG index = -1;
    EXPECT_EQ(callout->AddStandardButton(static_cast<CalloutStandardButtonType>(3), &index), E_INVALIDARG);
    EXPECT_EQ(callout->AddButton(nullptr, &index), E_INVALIDARG);
    EXPECT_EQ(callout->put_ButtonChecked(3, VARIANT_TRUE), E_INVALIDARG);
    Add(callout);

    EXPECT_TRUE(Ask(callout, &ICallout::get_ButtonChecked, 1));
    ClickButton(callout, 1);
    EXPECT_TRUE(Ask(callout, &ICallout::get_AutoClose));
    Tell(callout, &ICallout::put_AutoClose, VARIANT_FALSE);
    EXPECT_TRUE(Ask(callout, &ICallout::get_ButtonChecked, 1));
    Tell(callout, &ICallout::put_ButtonChecked, 1, VARIANT_FALSE);
    EXPECT_FALSE(Ask(callout, &ICallout::get_AutoClose));

    ClickButton(callout, 2);
    EXPECT_TRUE(Ask(callout, &ICallout::get_ButtonChecked, 2));
    ClickButton(callout, 0);
    EXPECT_THAT(events, ElementsAre(L"1", L"2", L"0", L"close"));
    EXPECT_THAT(Callouts(), IsEmpty());
}

TEST_F(CalloutObjectTest, KeepsItsTabsInOrder) {
    const auto callout = Make();
    ComPtr<ICalloutTab> none;
    EXPECT_EQ(callout->get_ActiveTab(none.Receive()), E_FAIL);
    const auto first = AddTab(callout, L"a"), second = AddTab(callout, L"b");
    Ask(callout, &ICallout::InsertTab, nullptr, L"c");
    Ask(callout, &ICallout::InsertTab, first, L"d");
    EXPECT_EQ(Titles(callout), L"4cadb");

    const auto other = Make();
    const auto foreign = AddTab(other, L"x");
    VARIANT_BOOL removed = VARIANT_TRUE;
    EXPECT_EQ(callout->RemoveTab(foreign.Get(), &removed), E_FAIL);
    EXPECT_EQ(callout->putref_ActiveTab(foreign.Get()), E_FAIL);
    EXPECT_FALSE(removed);

    Tell(callout, &ICallout::putref_ActiveTab, second);
    EXPECT_TRUE(Ask(callout, &ICallout::RemoveTab, first));
    EXPECT_THAT(events, IsEmpty());
    EXPECT_TRUE(Ask(callout, &ICallout::RemoveTab, second));
    EXPECT_THAT(events, ElementsAre(L"destroyed"));
    EXPECT_EQ(Titles(callout), L"2cd");
    EXPECT_EQ(first->put_Text(nullptr), E_FAIL);
    EXPECT_EQ(Ask(first, &ICalloutTab::get_Callout), callout);
}

TEST_F(CalloutObjectTest, ATabEditsItsPage) {
    const auto callout = Make();
    const auto tab = AddTab(callout, L"a", L"<div id='a'>1</div>").As<ICalloutTab3>();
    Tell(tab, &ICalloutTab2::ModifyHTML, L"a", HTMLModificationTypeInsertAfterElement, L"<i>2</i>");
    Tell(tab, &ICalloutTab::put_Attribute, L"a", L"title", L"имя");
    EXPECT_EQ(Ask(tab, &ICalloutTab::get_Text), L"<div id=\"a\" title=\"имя\">1</div><i>2</i>");
    Tell(tab, &ICalloutTab::put_StyleAttribute, L"a", L"color", L"red");
    EXPECT_EQ(Ask(tab, &ICalloutTab::get_StyleAttribute, L"a", L"color"), L"red");

    const Bstr id(L"a"), missing(L"b");
    Bstr value;
    EXPECT_EQ(tab->get_Attribute(missing.Get(), id.Get(), value.Receive()), S_FALSE);
    EXPECT_EQ(tab->get_Attribute(id.Get(), nullptr, nullptr), E_INVALIDARG);
    EXPECT_EQ(tab->put_Attribute(missing.Get(), id.Get(), id.Get()), S_FALSE);
    EXPECT_EQ(tab->ModifyHTML(id.Get(), static_cast<HTMLModificationType>(6), nullptr), E_INVALIDARG);

    const auto internal = tab.As<Private::ICalloutTabInternal>();
    internal->SetTextHidden(true);
    EXPECT_EQ(Ask(tab, &ICalloutTab::get_Text), L"");
    EXPECT_THAT(internal->GetBodyHtml(), testing::EndsWith(L"<i>2</i>"));

    Tell(tab, &ICalloutTab::putref_TitleIcon, GetDefaultRasterLoader().CreateRaster(jqMap::kPicturePinned));
    EXPECT_EQ(tab->putref_TitleIcon(callout.Get()), E_FAIL);
    const auto icon = VeskUtil::ReadRaster(Ask(tab, &ICalloutTab::get_TitleIcon).As<IRaster>());
    EXPECT_EQ(icon->GetImage()->getWidth(), 16u);
}

TEST_F(CalloutObjectTest, ChangesOfAShownPageArePainted) {
    const auto callout = Make();
    const auto tab = AddTab(callout, L"a", L"<div id='a' style='height:40px'></div>").As<ICalloutTab2>();
    Add(callout);
    const auto colour = [&] {
        Idle();
        const RECT page = Shown(callout).GetContentRect();
        const HDC window = GetDC(Map().Handle());
        const COLORREF pixel = GetPixel(window, page.left + 5, page.top + 5);
        ReleaseDC(Map().Handle(), window);
        return pixel;
    };

    EXPECT_EQ(colour(), RGB(255, 255, 255));
    Tell(tab, &ICalloutTab::put_StyleAttribute, L"a", L"background-color", L"#f00");
    EXPECT_EQ(colour(), RGB(255, 0, 0));
    Tell(tab, &ICalloutTab::put_Attribute, L"a", L"style", L"height:40px;background-color:#0f0");
    EXPECT_EQ(colour(), RGB(0, 255, 0));
    Tell(tab, &ICalloutTab2::ModifyHTML, L"a", HTMLModificationTypeReplaceElement, L"");
    EXPECT_EQ(colour(), RGB(255, 255, 255));
}

TEST_F(CalloutObjectTest, ATabTellsOfClicksAndMayEndInOne) {
    const auto callout = Make();
    AddTab(callout, L"a",
           L"<div id='block' style='height:20px'><span>слово</span></div><div style='height:20px'>без</div>"
           L"<a href='go:1'>ссылка</a>");
    Add(callout);
    ClickPage(callout, 8);
    ClickPage(callout, 28);
    ClickPage(callout, 48);
    EXPECT_THAT(TakeEvents(), ElementsAre(L"block", L"go:1"));

    listener->onAction = [&](ICalloutTab* tab) {
        Ask(callout, &ICallout::RemoveTab, tab);
        View().CloseCallouts();
        throw std::runtime_error("goes no further");
    };
    ClickPage(callout, 48);
    EXPECT_THAT(TakeEvents(), ElementsAre(L"go:1", L"destroyed", L"close"));
}

TEST_F(CalloutObjectTest, TabsOutliveTheirCalloutAndCalloutsTheirView) {
    auto callout = Make();
    const auto kept = AddTab(callout, L"a"), removed = AddTab(callout, L"b");
    Ask(callout, &ICallout::RemoveTab, removed);
    callout = nullptr;
    for (const auto& tab : {kept, removed})
        EXPECT_EQ(tab->get_Callout(callout.Receive()), E_FAIL);

    const auto shown = Make(false), held = Make();
    const auto tab = AddTab(shown, L"a");
    Add(shown);
    const ComPtr<IMapGraphics> graphics = Graphics();
    context.reset();

    Bstr title;
    EXPECT_EQ(shown->get_Title(title.Receive()), E_FAIL);
    EXPECT_EQ(held->put_AutoClose(VARIANT_FALSE), E_FAIL);
    EXPECT_EQ(tab->put_Text(nullptr), E_FAIL);
    EXPECT_EQ(graphics->AddGraphic(held.Get()), E_FAIL);
}

TEST_F(CalloutObjectTest, FinishedHandlersAreDroppedEveryFifteenSeconds) {
    const auto addIdleHandler = [&] {
        const auto handler = CreateCalloutTabEventHandler();
        handler->SetCallback(listener);
        handlers.Add(handler);
        return listener.use_count() - 1;
    };
    const auto callout = Make();
    AddTab(callout, L"listening");
    EXPECT_EQ(addIdleHandler(), 2);
    drive.Advance(14000);
    EXPECT_EQ(addIdleHandler(), 3);
    drive.Advance(1000);
    EXPECT_EQ(addIdleHandler(), 2);
}

} // namespace
