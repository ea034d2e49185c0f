#include "map/view/callouts/JQCallout.h"

#include "map/view/callouts/CalloutTabControl.h"
#include "map/view/testing/MapViewFixture.h"
#include "map/view/testing/PlainCalloutHelper.h"
#include "platform/windows/Cursors.h"
#include "platform/windows/Desktop.h"

using namespace jqMap;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

constexpr COLORREF kWhite = RGB(255, 255, 255);

POINT operator+(POINT a, POINT b) {
    return {a.x + b.x, a.y + b.y};
}

std::wstring Lines(int count) {
    std::wstring html;
    for (int line = 1; line <= count; ++line)
        html += L"<div>Строка " + std::to_wstring(line) + L"</div>";
    return html;
}

class CalloutTest : public MapViewFixture {
protected:
    CalloutTest() { Open(); }

    JQCallout* Find(const std::string& name = "c") const { return dynamic_cast<JQCallout*>(View().FindGraphic(name)); }

    JQCallout* ClickHouse() {
        Click(PixelOf(TestMap::kHouse));
        return Find("i_2_7");
    }

    /// Anchored in the middle of the window, with a page of 200 by 80 at (300, 150).
    JQCallout& Add(const std::wstring& html = L"текст", const std::string& name = "c",
                   unsigned style = kCalloutInfoStyle) {
        Run([&] {
            auto callout = std::make_unique<JQCallout>();
            callout->SetDrawHelper(std::make_shared<PlainCalloutHelper>());
            callout->ShowAt(View(), PointAt(kMiddle), -100, -150, {200, 80}, name, html, style);
            View().AddGraphic(callout.release());
        });
        return *Find(name);
    }

    int AddTab(JQCallout& callout, const std::wstring& title, const std::wstring& html) {
        int id = 0;
        Run([&] { callout.GetTab(id = callout.AddTab(title))->SetHtml(html); });
        return id;
    }

    POINT AddButton(JQCallout& callout, CalloutButton::Callback callback) {
        int index = 0;
        Run([&] { index = callout.AddButton(kPicturePinned, callback, false, false); });
        return CentreOf(callout.GetButtonRect(index));
    }

    static POINT Heading(const JQCallout& callout) {
        return {callout.GetOuterRect().left + 20, callout.GetOuterRect().top + 10};
    }

    int ScrollPosition(const JQCallout& callout, int tab) {
        int position = 0;
        Run([&] { position = callout.GetTab(tab)->GetElement().GetRootElement().ScrollInfo().position.y; });
        return position;
    }

    bool IsMouseCaptured() {
        HWND holder = nullptr;
        Run([&] { holder = GetCapture(); });
        return holder != nullptr;
    }
};

TEST_F(CalloutTest, AClickOnAHouseOpensItsFacts) {
    const JQCallout* callout = ClickHouse();
    ASSERT_TRUE(callout);
    EXPECT_EQ(callout->GetTab(1)->GetTitle(), L"Инфо");
    EXPECT_THAT(callout->GetTab(1)->GetElement().GetContent(), HasSubstr(L"<b>Адрес</b>: Садовая, 12"));
    EXPECT_EQ(callout->GetAnchorPixel(), PixelOf(TestMap::kHouse));
    EXPECT_TRUE(HasNoLeftovers());

    m_sink.Take();
    ClickHouse();
    EXPECT_THAT(m_sink.Take(), testing::IsSupersetOf({"removed i_2_7", "added i_2_7"}));
}

TEST_F(CalloutTest, MarkupInTheDataIsShownAsText) {
    using namespace jqcmp;
    JQTableWriter kiosks("KIOSKS", {{"OID", kFieldOid}, {"name", kFieldString, L"<i>Имя"}, {"shape", kFieldShape}});
    const tagGeoPoint place{395000, 395000};
    kiosks.AddRow({1, L"<a href=x>Р&К", TestMap::Shape(TestMap::kFirstFreeLayer, kPartPoints, {place})});
    TestMap map;
    map.extra.AddTable(kiosks);
    map.moreLayers = R"(<table code="KIOSKS"><fields><field name="name" visible="true"/></fields></table>
                        <layer id="3" code="KIOSKS"/>)";
    Open(std::move(map));
    Run([&] { View().SelectObject(TestMap::kFirstFreeLayer, 1, SelectMode::Identify); });
    ASSERT_TRUE(Find("i_3_1"));
    EXPECT_EQ(Find("i_3_1")->GetAnchor(), place);
    EXPECT_THAT(Find("i_3_1")->GetTab(1)->GetElement().GetContent(),
                HasSubstr(L"<b>&lt;i&gt;Имя</b>: &lt;a href=x&gt;Р&amp;К"));
}

TEST_F(CalloutTest, EscapeClosesOnlyWhatIsNotPinnedAndLeavesNothingBehind) {
    const ScreenPicture bare = Picture();
    JQCallout& callout = Add();
    for (const int tool : {kToolMeasure, kToolCircle}) {
        SelectTool(tool);
        m_drive.TapKey(VK_ESCAPE);
        ASSERT_TRUE(Find());
    }
    Click(CentreOf(callout.GetButtonRect(1)));
    EXPECT_FALSE(callout.IsTransient());
    EXPECT_TRUE(HasNoLeftovers());
    m_drive.TapKey(VK_ESCAPE);
    ASSERT_TRUE(Find());

    Click(CentreOf(callout.GetButtonRect(1)));
    m_drive.TapKey(VK_ESCAPE);
    EXPECT_FALSE(Find());
    EXPECT_EQ(Picture(), bare);
}

TEST_F(CalloutTest, ClosesByName) {
    const struct {
        const char* name;
        bool exact, all;
        std::string left;
    } cases[] = {{"STOP_1", true, false, "stop_12 stop_2 "},
                 {"stop_1", false, false, "stop_2 "},
                 {"STOP", false, true, "stop_1 stop_12 stop_2 "},
                 {"stop_2", true, false, "stop_1 stop_12 stop_2 "},
                 {"stop", false, true, ""},
                 {nullptr, false, true, "stop_1 stop_12 stop_2 "}};
    for (const auto& each : cases) {
        Add(L"a", "stop_1");
        Add(L"b", "stop_12");
        Add(L"pinned", "stop_2", kCalloutPinButton);
        Run([&] { View().CloseCalloutsByName(each.name, each.exact, each.all); });
        std::string left;
        for (const std::string name : {"stop_1", "stop_12", "stop_2"})
            left += Find(name) ? name + " " : "";
        EXPECT_EQ(left, each.left);
        Run([&] { View().CloseCalloutsByName("", false, true); });
    }
}

TEST_F(CalloutTest, AButtonIsClickedOnlyByAReleaseOnIt) {
    const ScreenPicture bare = Picture();
    const POINT close = CentreOf(Add().GetButtonRect(0));
    StartDrag(close, {700, 500});
    EXPECT_EQ(Find()->GetButtonState(0), kButtonHot | kButtonPressed);
    m_drive.ReleaseButton();
    ASSERT_TRUE(Find());
    EXPECT_EQ(Find()->GetButtonState(0), 0u);
    Click(close);
    EXPECT_FALSE(Find());
    EXPECT_EQ(Picture(), bare);
}

TEST_F(CalloutTest, MayEndInsideItsOwnCallbacks) {
    Click(AddButton(Add(), [&](JQCallout& callout, int) {
        View().CloseCallouts();
        EXPECT_EQ(Find(), &callout) << "until the callback has returned";
    }));
    EXPECT_FALSE(Find());

    Click(AddButton(Add(), [&](JQCallout& callout, int) { View().RemoveGraphic(&callout); }));
    EXPECT_FALSE(Find());

    struct Closer : ILinkHandler, ICalloutTabObserver {
        void OnLink(const std::wstring&) override { callout->Close(); }
        void OnActiveTabRemoved() override { callout->Close(); }
        JQCallout* callout = nullptr;
    } closer;
    closer.callout = &Add(L"<a href='x'>ссылка</a>");
    closer.callout->GetTab(1)->SetLinkHandler(&closer);
    Click({310, 157});
    EXPECT_FALSE(Find());

    closer.callout = &Add();
    closer.callout->GetTab(1)->SetObserver(&closer);
    Run([&] { EXPECT_TRUE(closer.callout->RemoveTab(1)); });
    EXPECT_FALSE(Find());
}

TEST_F(CalloutTest, MayEndWhileItHoldsTheMouseOrShowsItsMenu) {
    StartDrag(Heading(Add()), {200, 200});
    m_drive.TapKey(VK_ESCAPE);
    EXPECT_FALSE(Find());
    EXPECT_FALSE(IsMouseCaptured());
    m_drive.ReleaseButton();

    AddTab(Add(), L"Вторая", L"два");
    const auto helper = std::make_shared<PlainCalloutHelper>();
    Run([&] { Find()->SetDrawHelper(helper); });
    Click(CentreOf(Find()->GetMenuButtonRect()));
    Run([&] { View().CloseCallouts(); });
    EXPECT_EQ(helper->menusClosed, 1);

    auto kept = Add(Lines(30)).GetTab(1);
    StartDrag({310, 160}, {320, 170});
    Close();
    Run([&] {
        kept->SetHtml(L"после");
        kept.reset();
    });
}

TEST_F(CalloutTest, IsDraggedWithinReachOfItsAnchor) {
    JQCallout& callout = Add();
    Drag(Heading(callout), Heading(callout) + POINT{-60, 25});
    EXPECT_EQ(callout.GetContentRect(), (RECT{240, 175, 440, 255}));
    EXPECT_EQ(callout.GetTab(1)->GetContentRect(), callout.GetContentRect());
    EXPECT_TRUE(HasNoLeftovers());

    Drag(Heading(callout), {780, 580});
    const POINT centre = CentreOf(callout.GetOuterRect());
    EXPECT_NEAR(std::hypot(centre.x - kMiddle.x, centre.y - kMiddle.y), 300, 2);
    EXPECT_TRUE(HasNoLeftovers());
    EXPECT_EQ(callout.GetAnchorPixel(), kMiddle);
}

TEST_F(CalloutTest, ALostCaptureEndsADragAndAPress) {
    JQCallout& callout = Add();
    for (const POINT from : {Heading(callout), POINT{320, 200}}) {
        StartDrag(from, from + POINT{4, 4});
        Run(ReleaseCapture);
        const RECT box = callout.GetOuterRect();
        m_drive.MoveMouse({100, 500});
        EXPECT_EQ(callout.GetOuterRect(), box);
        EXPECT_FALSE(callout.GetTabControl().GetTab(1)->IsPressed());
        m_drive.ReleaseButton();
    }
}

TEST_F(CalloutTest, IsResizedByItsGripDownToThePagesMinimum) {
    JQCallout& callout = Add();
    const auto pull = [&](POINT by) {
        const POINT grip = CentreOf(callout.GetGripRect());
        StartDrag(grip, grip);
        m_drive.MoveMouse(grip + by);
        EXPECT_EQ(m_drive.ShownCursor(), LoadCursorW(nullptr, IDC_SIZENWSE));
        m_drive.ReleaseButton();
        EXPECT_TRUE(HasNoLeftovers());
        return callout.GetContentRect();
    };
    EXPECT_EQ(pull({50, 120}), (RECT{300, 150, 550, 350}));
    EXPECT_EQ(pull({-200, -100}), (RECT{300, 150, 400, 250}));
    EXPECT_EQ(pull({-10, -90}), (RECT{300, 150, 400, 250}));
}

TEST_F(CalloutTest, FollowsTheMap) {
    JQCallout& callout = Add();
    const auto expectBesideAnchor = [&] {
        const POINT anchor = PixelOf(callout.GetAnchor());
        EXPECT_EQ(callout.GetContentRect(), Moved({0, 0, 200, 80}, anchor.x - 100, anchor.y - 150));
        EXPECT_TRUE(HasNoLeftovers());
    };
    Drag({100, 500}, {180, 540});
    EXPECT_EQ(callout.GetAnchorPixel(), (POINT{480, 340}));
    expectBesideAnchor();
    m_drive.TurnWheel(1);
    m_drive.Advance(1000);
    EXPECT_NE(callout.GetAnchorPixel(), (POINT{480, 340}));
    expectBesideAnchor();

    Show(TestMap::kFarHouse, 5000);
    EXPECT_FALSE(callout.IsVisible());
    Show(callout.GetAnchor(), 5000);
    EXPECT_TRUE(callout.IsVisible());
    EXPECT_TRUE(callout.ContainsMapPoint(callout.GetCentreMapPoint()));
    EXPECT_FALSE(callout.ContainsMapPoint(callout.GetAnchor()));
}

TEST_F(CalloutTest, PointerPolygon) {
    JQCallout& callout = Add();
    const struct {
        RECT box;
        std::vector<POINT> polygon;
    } cases[] = {{{401, 250, 600, 350}, {}},
                 {{200, 250, 400, 350}, {}},
                 {{402, 250, 600, 350}, {{402, 288}, kMiddle, {402, 313}}},
                 {{200, 250, 399, 350}, {{398, 288}, kMiddle, {398, 313}}},
                 {{450, 300, 600, 400}, {{450, 312}, kMiddle, {450, 337}}},
                 {{450, 200, 600, 300}, {{450, 263}, kMiddle, {450, 288}}},
                 {{350, 100, 550, 200}, {{375, 199}, kMiddle, {400, 199}}},
                 {{300, 400, 500, 500}, {{475, 400}, kMiddle, {450, 400}}}};
    for (const auto& [box, expected] : cases) {
        callout.SetOuterRect(box);
        std::vector<POINT> polygon;
        callout.GetPointerPolygon(polygon);
        EXPECT_EQ(polygon, expected);
    }
}

TEST_F(CalloutTest, KeepsItsTabsInOrderAndOneOfThemActive) {
    JQCallout& callout = Add(L"");
    const auto order = [&] {
        std::vector<int> ids;
        for (int id = callout.GetFirstTab(); id != 0; id = callout.GetNextTab(id))
            ids.push_back(id);
        return ids;
    };
    Run([&] {
        EXPECT_EQ(callout.GetTabCount(), 0);
        EXPECT_EQ(callout.AddTab(L"a"), 1);
        EXPECT_EQ(callout.AddTab(L"b"), 2);
        EXPECT_TRUE(callout.RemoveTab(2));
        EXPECT_EQ(callout.AddTab(L"c"), 3);
        EXPECT_EQ(callout.InsertTab(1, L"d"), 4);
        EXPECT_EQ(callout.InsertTab(0, L"e"), 5);
        EXPECT_EQ(callout.InsertTab(2, L"f"), 0);
        EXPECT_FALSE(callout.RemoveTab(2) || callout.ActivateTab(2) || callout.GetTab(2));
        EXPECT_THAT(order(), ElementsAre(5, 1, 4, 3));
        EXPECT_EQ(callout.GetNextTab(1), 0) << "no walk is running";

        for (const auto& [removed, next] : {std::pair{3, 4}, {5, 1}, {1, 4}, {4, 0}}) {
            callout.ActivateTab(removed);
            callout.RemoveTab(removed);
            EXPECT_EQ(callout.GetActiveTab(), next);
        }
    });
    EXPECT_TRUE(HasNoLeftovers());
}

TEST_F(CalloutTest, FitsAChosenTabUntilTheUserHasResizedIt) {
    JQCallout& callout = Add();
    const int tall = AddTab(callout, L"Список", Lines(60));
    const auto choose = [&](int id) {
        Click(CentreOf(callout.GetTab(id)->GetHeaderRect()));
        EXPECT_EQ(callout.GetActiveTab(), id);
        EXPECT_TRUE(HasNoLeftovers());
        return Height(callout.GetContentRect());
    };
    Run([&] { callout.GetTab(1)->SetTitle(L"1"); });
    EXPECT_EQ(choose(tall), 300) << "half the window";
    EXPECT_EQ(choose(1), 30);

    const POINT grip = CentreOf(callout.GetGripRect());
    Drag(grip, grip + POINT{50, 70});
    EXPECT_EQ(choose(tall), 100);
    m_drive.MoveMouse({320, 200});
    m_drive.TurnWheel(-1);
    EXPECT_GT(ScrollPosition(callout, tall), 0);
    EXPECT_EQ(View().GetCurrentScale(), 5000);
    EXPECT_TRUE(HasNoLeftovers());
    choose(1);
    choose(tall);
    EXPECT_EQ(ScrollPosition(callout, tall), 0);
}

TEST_F(CalloutTest, APageTakesTheMouseOnlyFromItsOwnArea) {
    JQCallout& callout = Add(L"<a href='go:1'>ссылка</a><a href='hidden'>" + Lines(40) + L"</a>");
    AddTab(callout, L"Вторая", L"два");
    m_drive.MoveMouse({310, 157});
    EXPECT_EQ(m_drive.ShownCursor(), LoadCursorW(nullptr, IDC_HAND));
    Click({310, 157});
    Click({310, 400});
    EXPECT_THAT(m_sink.links, ElementsAre(L"go:1"));

    Drag({320, 200}, CentreOf(callout.GetTab(2)->GetHeaderRect()));
    EXPECT_EQ(callout.GetActiveTab(), 1);
    EXPECT_FALSE(IsMouseCaptured());

    m_drive.MoveMouse({310, 400});
    m_drive.TurnWheel(-1);
    EXPECT_EQ(ScrollPosition(callout, 1), 0);
}

TEST_F(CalloutTest, HoverMarksGoWhenThePointerJumpsAway) {
    JQCallout& callout = Add();
    AddTab(callout, L"Вторая", L"два");
    const ScreenPicture calm = Picture();
    for (const RECT part :
         {callout.GetTab(2)->GetHeaderRect(), callout.GetMenuButtonRect(), callout.GetButtonRect(0)}) {
        m_drive.MoveMouse(CentreOf(part));
        EXPECT_NE(Picture(), calm);
        m_drive.MoveMouse({700, 500});
        EXPECT_EQ(Picture(), calm);
    }
}

TEST_F(CalloutTest, ToolTips) {
    JQCallout& callout = Add(L"<div tooltip_caption='Часы'>сегодня</div>");
    AddTab(callout, L"Вторая", L"два");
    Run([&] {
        callout.GetTab(2)->SetDescription(L"О второй");
        const auto tipAt = [&](POINT point) {
            ToolTipInfo tip;
            return View().GetToolTip(point, tip) ? tip.title + L"|" + tip.text : L"none";
        };
        EXPECT_EQ(tipAt(CentreOf(callout.GetTab(2)->GetHeaderRect())), L"Вторая|О второй");
        EXPECT_EQ(tipAt({310, 157}), L"Часы|");
        EXPECT_EQ(tipAt(Heading(callout)), L"|");
        EXPECT_EQ(tipAt({700, 500}), L"none");
    });
}

TEST_F(CalloutTest, ACopyMadeAsItClosesCanBeShownAgain) {
    struct Keeper : RecordingSink {
        void OnGraphicRemoved(IJQGraphic& graphic) override {
            copy = std::make_unique<JQCallout>(dynamic_cast<JQCallout&>(graphic));
        }
        std::unique_ptr<JQCallout> copy;
    } keeper;
    View().SetNotificationSink(&keeper);
    Click(CentreOf(Add(L"<a href='again'>ссылка</a>").GetButtonRect(0)));
    View().SetNotificationSink(&m_sink);
    ASSERT_FALSE(Find());

    Drag({100, 500}, {140, 520});
    Run([&] { View().AddGraphic(keeper.copy.release()); });
    Click({350, 177});
    EXPECT_THAT(m_sink.links, ElementsAre(L"again"));
    EXPECT_TRUE(Find());
}

TEST_F(CalloutTest, IsNeitherSeenNorFeltUntilPlaced) {
    const ScreenPicture bare = Picture();
    Run([&] {
        auto callout = std::make_unique<JQCallout>();
        callout->ShowSized(View(), PointAt(kMiddle), {150, 60}, "c", L"текст", kCalloutInfoStyle);
        callout->SetDrawHelper(std::make_shared<PlainCalloutHelper>());
        EXPECT_EQ(callout->GetContentRect(), (RECT{0, 0, 150, 60}));
        EXPECT_FALSE(callout->ProcessMessage(WM_MOUSEMOVE, 0, MAKELPARAM(50, 30)));
        View().AddGraphic(callout.release());
    });
    EXPECT_EQ(Picture(), bare);
    Run([&] { Find()->SetPlaced(true); });
    EXPECT_EQ(Picture().At(120, 50), kWhite);
}

TEST_F(CalloutTest, WorksOnAnotherHostAndComplainsWithoutOne) {
    struct Host : JQCalloutHost {
        tagGeoPoint DeviceToMap(POINT point) const override { return {point.x * 10, point.y * 10}; }
        POINT MapToDevice(tagGeoPoint point) const override { return {point.x / 10, point.y / 10}; }
        RECT GetDeviceRect() const override { return {0, 0, 1000, 600}; }
        std::shared_ptr<JQRaster> GetImage(WORD) override { return nullptr; }
        void InvalidateArea(const RECT&, bool) override {}
        void BringGraphicToFront(IJQGraphic&) override {}
        HWND GetWindow() const override { return nullptr; }
        bool GetOptionFlag() const override { return true; }
        void SetCaptureElement(IActiveElement&) override {}
        void ReleaseCaptureElement() override {}
        void RemoveGraphic(IJQGraphic&) override { told += L"removed"; }
        void OnCalloutLink(IJQGraphic&, const std::wstring& url) override { told += url; }
        std::wstring told;
    } host;
    const auto fails = [](const char* text) { return testing::ThrowsMessage<tstd::umsgexception>(HasSubstr(text)); };
    Run([&] {
        JQCallout callout;
        EXPECT_THAT([&] { callout.Close(); }, fails("map view interface is not provided"));
        EXPECT_THAT([&] { callout.ContainsMapPoint({}); }, fails("map view interface is not provided"));

        callout.Show(host, {500, 700}, "c", L"<div style='width:600px;height:900px'></div>", kCalloutInfoStyle);
        EXPECT_EQ(callout.GetAnchorPixel(), (POINT{50, 70}));
        EXPECT_EQ(callout.GetContentRect(), (RECT{0, 0, 330 + GetSystemMetrics(SM_CXVSCROLL) + 1, 300}));
        EXPECT_EQ(callout.GetButtonCount(), 0) << "the host has no pictures";
        EXPECT_THAT([&] { callout.ContainsMapPoint({}); }, fails("Not implemented"));
        callout.OnLink(L"link ");
        callout.Close();
    });
    EXPECT_EQ(host.told, L"link removed");
}

} // namespace
