#include "map/engine/device/MemoryBitmap.h"
#include "map/engine/project/JQFeatureLayerImpl.h"
#include "map/view/IJQGraphic.h"
#include "map/view/Scoped.h"
#include "map/view/testing/MapViewFixture.h"
#include "map/view/tools/MapDrag.h"
#include "platform/drawing/Drawing.h"
#include "platform/windows/queue/DisplayEvents.h"
#include "testing/Damage.h"

#include <random>

namespace jqMap {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

constexpr RECT kPatch{100, 100, 200, 200};
constexpr COLORREF kRed = RGB(255, 0, 0), kBlue = RGB(0, 0, 255);

void Fill(HDC dc, COLORREF colour) {
    const GdiObject brush(CreateSolidBrush(colour));
    FillRect(dc, &kPatch, static_cast<HBRUSH>(brush.get()));
}

/// A coloured square that takes presses of the left button on it.
struct Patch final : IJQGraphic {
    Patch(std::string name, int order, COLORREF colour = 0) : name(std::move(name)), order(order), colour(colour) {}

    bool ProcessMessage(UINT message, WPARAM, LPARAM lParam) override {
        if (message == WM_MOUSEMOVE)
            lastMove = PointFromLParam(lParam);
        if (message == WM_MOUSEMOVE || message == WM_MOUSELEAVE)
            isPointedAt = message == WM_MOUSEMOVE;
        if (message == WM_MOUSEMOVE && takesMoves)
            return true;
        if (message != WM_LBUTTONDOWN || !PtInRect(&kPatch, PointFromLParam(lParam)))
            return false;
        // A copy, since it may delete the patch.
        return std::function(onPress)();
    }
    bool GetToolTip(POINT, ToolTipInfo& tip) override {
        tip.text.assign(name.begin(), name.end());
        return true;
    }
    void Draw(IJQDevice& device) override { Fill(DeviceContextOf(device), colour); }
    std::string GetName() const override { return name; }
    int GetZOrder() const override { return order; }
    bool IsOwnedElsewhere() const override { return false; }
    bool LeavesMouseToTools() const override { return leavesMouse; }

    std::string name;
    int order;
    COLORREF colour;
    std::function<bool()> onPress = [] { return false; };
    POINT lastMove{};
    bool isPointedAt = false;
    bool takesMoves = false;
    bool leavesMouse = false;
};

/// Does something once, while the map is drawn under antialiasing. It notes on what.
struct BusyLayer final : JQBaseObjLayerImpl {
    explicit BusyLayer(JQMapProjectImpl& project) : JQBaseObjLayerImpl(project, project.NewLayerId(), "busy") {}

    void Draw(IJQDevice& device, DrawTarget) override {
        canvas = GetCurrentObject(DeviceContextOf(device), OBJ_BITMAP);
        if (const auto act = std::exchange(meanwhile, nullptr))
            act();
    }
    void DrawObject(const GeoObject&, IJQDevice&, Highlight) override {}
    bool Identify(IJQDevice&, const tagGeoPoint&, double, IIdentifyCallback&) override { return true; }

    std::function<void()> meanwhile;
    HGDIOBJ canvas = nullptr;
};

/// A layer of the map without objects, which notes for what parts it is asked.
struct EmptyGround final : JQFeatureLayerImpl {
    using JQFeatureLayerImpl::JQFeatureLayerImpl;

    void Draw(IJQDevice& device, DrawTarget) override { parts.push_back(VisibleRectOf(device)); }

    std::vector<GeoRect> parts;
};

class MapView : public MapViewFixture {
protected:
    MapView() {
        m_sink.showsInfo = true;
        Open();
    }

    Patch* Add(std::string name, int order, COLORREF colour = 0) {
        auto* patch = new Patch(std::move(name), order, colour);
        Run([&] { View().AddGraphic(patch); });
        return patch;
    }

    std::string Order() const {
        std::string names;
        for (int index = 0; index < View().GetGraphicCount(); ++index)
            if (const auto* patch = dynamic_cast<Patch*>(View().GetGraphic(index)))
                names += patch->name;
        return names;
    }

    std::uint32_t Identified() const {
        std::uint32_t object;
        View().GetIdentified(nullptr, &object);
        return object;
    }
};

TEST_F(MapView, WhatHappensWhileTheMapIsDrawnIsDrawnAfterwards) {
    auto layer = std::make_unique<BusyLayer>(Project());
    BusyLayer& busy = *layer;
    Run([&] {
        // Under the streets, which are then drawn into whatever the act has left.
        Project().InsertLayer(std::move(layer), Project().GetLayers().front().get());
        View().SetAntialiasing(true);
    });

    const GeoRect house = View().GetRectForScale(TestMap::kFarHouse, 2000);
    const std::pair<const char*, std::function<void()>> acts[] = {
        {"moves", [&] { View().SetExtent(house, {.animate = false}); }},
        {"flies", [&] { View().SetExtent(View().GetRectForScale(TestMap::kCentre, 4000)); }},
        {"redraws", [&] { View().RedrawMap(); }},
        {"paints", [&] { View().InvalidateArea(nullptr, true); }},
        {"resizes", [&] { MoveWindow(Window(), 0, 0, 700, 500, TRUE); }},
        {"moves and resizes",
         [&] {
             View().SetExtent(house, {.animate = false});
             MoveWindow(Window(), 0, 0, 400, 500, TRUE);
         }},
        {"changes", [&] { Project().SetParam(kParamBackground, kBlue), View().SetDirty(); }},
    };
    for (const auto& [name, act] : acts) {
        GeoRect expected;
        busy.meanwhile = [&] {
            act();
            expected = View().GetExtent();
        };
        Run([&] { View().RedrawMap(); });
        EXPECT_TRUE(View().GetExtent().IsEqual(expected)) << name;

        const ScreenPicture shown = Picture();
        Run([&] {
            View().SetExtentRect(expected);
            View().RedrawMap();
        });
        EXPECT_TRUE(Picture() == shown) << name;
    }

    busy.meanwhile = [&] { DestroyWindow(Window()); };
    Run([&] { View().RedrawMap(); });
    EXPECT_FALSE(View().HasWindow());
}

TEST_F(MapView, TheMemoryOfSmoothPicturesIsKeptForPausesButNotAtRest) {
    auto layer = std::make_unique<BusyLayer>(Project());
    const BusyLayer& busy = *layer;
    Run([&] {
        Project().InsertLayer(std::move(layer), Project().GetLayers().front().get());
        View().SetAntialiasing(true);
    });
    const ScreenPicture shown = Picture();
    const auto isKept = [&] {
        BITMAP facts;
        return GetObjectW(busy.canvas, sizeof facts, &facts) != 0;
    };

    for (int pause = 0; pause < 3; ++pause) {
        m_drive.Advance(3000);
        EXPECT_TRUE(isKept());
        Run([&] { View().RedrawMap(); });
    }
    m_drive.Advance(6000);
    EXPECT_FALSE(isKept());

    Run([&] { View().RedrawMap(); });
    EXPECT_TRUE(Picture() == shown);
}

TEST_F(MapView, AMovingMapIsDrawnOnlyWhereItIsNew) {
    auto layer = std::make_unique<EmptyGround>(Project());
    std::vector<GeoRect>& parts = layer->parts;
    Run([&] {
        Project().InsertLayer(std::move(layer), Project().GetLayers().front().get());
        View().SetAntialiasing(true);
    });
    const auto pan = [&](POINT step) {
        parts.clear();
        Run([&] { PanByPixels(View(), step); });
        return parts.size();
    };
    const auto isAsIfDrawnWhole = [&](bool quickly) {
        const ScreenPicture shown = Picture();
        Run([&] {
            const ScopedFastDrawing fast(Project(), quickly);
            View().RedrawMap();
        });
        return Picture() == shown;
    };

    for (const double scale : {1.0, 1.25, 2.0}) {
        Run([&] { Platform::ReportFineness(Platform::Fineness(scale), kWindow); });
        // A fine picture is as smooth while it moves as at rest.
        const bool isPlain = scale == 1;
        EXPECT_EQ(pan({3, 0}), 1u);
        EXPECT_TRUE(isAsIfDrawnWhole(isPlain)) << scale;
        for (const POINT step : {POINT{30, 0}, {-7, 0}, {0, 41}, {0, -5}, {13, 9}, {-40, 60}}) {
            EXPECT_EQ(pan(step), step.x != 0 && step.y != 0 ? 2u : 1u);
            for (const GeoRect& part : parts)
                EXPECT_LT(std::min(part.SpanX(), part.SpanY()), View().GetExtent().SpanY() / 5);
            EXPECT_TRUE(isAsIfDrawnWhole(isPlain)) << step.x << ", " << step.y << " at " << scale;
        }
        EXPECT_EQ(pan({300, 5}), 1u);
        EXPECT_TRUE(parts.front().IsEqual(View().GetExtent()));
        EXPECT_TRUE(isAsIfDrawnWhole(true)) << scale;
    }
    Run([&] { Platform::ReportFineness({}, kWindow); });
}

TEST_F(MapView, AChangeShowsThoughTheMapIsMoving) {
    Run([&] { View().SetAntialiasing(true); });
    const auto pan = [&] { Run([&] { PanByPixels(View(), {30, 0}); }); };
    const auto countBlue = [&] { return std::ranges::count(Picture().pixels, 0x0000FFu); };
    pan(), pan();
    EXPECT_EQ(countBlue(), 0);
    Run([&] { Project().SetParam(kParamBackground, kBlue), View().SetDirty(); });
    pan();
    const auto ground = countBlue();
    EXPECT_GT(ground, 100000);
    Run([&] { Project().GetLayerById(TestMap::kStreets)->SetVisible(false, true), View().SetDirty(); });
    pan();
    EXPECT_GT(countBlue(), ground);
}

TEST_F(MapView, AMovingMapShowsWhatIsSelectedWithoutARedraw) {
    constexpr SelectionChange kQuietly{.notify = false, .redraw = false};
    Project().SetParam(kParamSelectionColour, kBlue);
    Run([&] { View().SetAntialiasing(true); });
    const auto countAfterStep = [&](const std::function<void()>& change) {
        Run(change);
        Run([&] { PanByPixels(View(), {3, 0}); });
        return std::ranges::count(Picture().pixels, 0x0000FFu);
    };
    EXPECT_EQ(countAfterStep([] {}), 0);
    EXPECT_GT(
        countAfterStep([&] { View().SelectObject(TestMap::kHouses, TestMap::kHouseId, SelectMode::Select, kQuietly); }),
        100);
    EXPECT_EQ(countAfterStep([&] { View().ClearSelection(kQuietly); }), 0);
}

TEST_F(MapView, GraphicsKeepTheirZOrderAndAreHeldOnce) {
    Patch* a = Add("a", 2000, kRed);
    Patch* b = Add("b", 2000, kBlue);
    Patch* low = Add("l", 1500);
    Run([&] { View().AddGraphic(a); });
    EXPECT_EQ(Order(), "lab");
    EXPECT_THAT(m_sink.Take(), ElementsAre("added a", "added b", "added l"));
    EXPECT_EQ(Picture().At(150, 150), kBlue);

    Run([&] {
        EXPECT_FALSE(View().BringGraphicToFront(b, false));
        EXPECT_TRUE(View().BringGraphicToFront(low, false));
        EXPECT_TRUE(View().SendGraphicToBack(b, false));
    });
    EXPECT_EQ(Order(), "lba");
    ToolTipInfo tip;
    EXPECT_TRUE(View().GetToolTip({}, tip));
    EXPECT_EQ(tip.text, L"a");

    Run([&] {
        const int count = View().GetGraphicCount();
        View().RemoveGraphic(View().FindGraphic("a"));
        EXPECT_EQ(View().GetGraphicCount(), count);
        View().RemoveAllGraphics();
    });
    EXPECT_THAT(m_sink.Take(), ElementsAre("removed a", "removed l", "removed b"));
    EXPECT_EQ(Picture().At(180, 180), TestMap::kGround);
}

TEST_F(MapView, MessagesGoFromTheTopDownAndAGraphicMayRemoveOthersMeanwhile) {
    std::string pressed;
    Add("a", 1)->onPress = [&] { return pressed += "a", true; };
    Patch* b = Add("b", 2);
    b->onPress = [&] { return pressed += "b", true; };
    Patch* c = Add("c", 3);
    c->onPress = [&] {
        pressed += "c";
        View().RemoveGraphic(b);
        View().RemoveGraphic(c);
        return false;
    };
    Drag({150, 150}, {300, 300});
    EXPECT_EQ(pressed, "ca");
    EXPECT_EQ(PixelOf(TestMap::kCentre), kMiddle);
}

TEST_F(MapView, AToolThatTheUserHasTakenUpGetsTheMouseOverLogosToo) {
    std::string pressed;
    Add("callout", 1)->onPress = [&] { return pressed += "callout", false; };
    Patch* logo = Add("logo", 2);
    logo->onPress = [&] { return pressed += "logo ", false; };
    logo->leavesMouse = true;

    for (const int tool : {kToolIdentify, kToolPan, kToolMeasure, kToolCircle, kToolZoomIn}) {
        const bool isArmed = tool != kToolIdentify && tool != kToolPan;
        SelectTool(tool);
        ToolTipInfo tip;
        View().GetToolTip({150, 150}, tip);
        EXPECT_EQ(tip.text, isArmed ? L"callout" : L"logo") << tool;
        pressed.clear();
        Click({150, 150});
        EXPECT_EQ(pressed, isArmed ? "callout" : "logo callout") << tool;
    }
}

TEST_F(MapView, ALogoIsLeftWhenThePointerComesToWhatLiesAboveIt) {
    Patch* callout = Add("callout", 2);
    Patch* logo = Add("logo", 1);
    logo->leavesMouse = true;
    m_drive.MoveMouse({150, 150});
    EXPECT_TRUE(logo->isPointedAt);
    callout->takesMoves = true;
    m_drive.MoveMouse({160, 160});
    EXPECT_FALSE(logo->isPointedAt);
}

TEST_F(MapView, TheCaptureElementGetsTheMouseAloneUntilItIsGone) {
    Patch* holder = Add("h", 1);
    Patch* above = Add("o", 2);
    holder->onPress = [&] { return View().SetCaptureElement(holder), true; };
    Run([&] { MoveWindow(Window(), 50, 50, kWindow.cx, kWindow.cy, TRUE); });
    StartDrag({200, 200}, {10, 20});
    EXPECT_EQ(holder->lastMove, (POINT{-40, -30}));
    EXPECT_EQ(above->lastMove, (POINT{150, 150}));
    ToolTipInfo tip;
    EXPECT_FALSE(View().GetToolTip({}, tip));

    Run([&] { View().RemoveGraphic(holder); });
    m_drive.MoveMouse({350, 350});
    EXPECT_EQ(above->lastMove, (POINT{300, 300}));
}

TEST_F(MapView, PanelsLieOverGraphicsTakeMessagesFirstAndAreNotCopied) {
    struct Panel : IGUIElement {
        bool ProcessMessage(UINT message, WPARAM, LPARAM) override { return message == WM_LBUTTONDOWN; }
        void DrawOnDC(HDC dc) override { Fill(dc, kBlue); }
    };
    Add("a", 1, kRed)->onPress = [] { return ADD_FAILURE(), true; };
    Run([&] { View().AddGUIElement(std::make_shared<Panel>()); });
    Click({150, 150});
    EXPECT_EQ(Picture().At(150, 150), kBlue);

    MemoryBitmap copy;
    copy.Create(nullptr, 50, 50);
    Run([&] { View().PaintTo(copy.GetDC(), 10, 10, 90, 90, 30, 30); });
    EXPECT_EQ(GetPixel(copy.GetDC(), 20, 20), kRed);
    EXPECT_EQ(GetPixel(copy.GetDC(), 45, 45), 0u);
}

TEST_F(MapView, AnyPartOfTheMapCanBeDrawnIntoAForeignContext) {
    MemoryBitmap page;
    page.Create(nullptr, 300, 200);
    RECT area{100, 0, 300, 100};
    const GeoRect around{PointSub(TestMap::kFarHouse, {5000, 5000}), PointAdd(TestMap::kFarHouse, {5000, 5000})};
    EXPECT_TRUE(View().DrawToDC(page.GetDC(), around, area));
    EXPECT_EQ(area, (RECT{150, 0, 250, 100}));
    EXPECT_EQ(GetPixel(page.GetDC(), 200, 50), TestMap::kRoof);
    EXPECT_EQ(GetPixel(page.GetDC(), 50, 50), 0u);
}

TEST_F(MapView, AClickIdentifiesTheNearestObjectAndPointsAtIt) {
    const POINT beside = PixelOf(PointAdd(TestMap::kHouse, {3300, 0}));
    Click(beside);
    EXPECT_EQ(Identified(), 0u) << "an area is hit from inside only";
    Click(PixelOf(PointAdd(TestMap::kHouse, {2000, 0})));
    EXPECT_EQ(Identified(), TestMap::kHouseId);
    EXPECT_NE(Picture().At(PixelOf(TestMap::kHouse).x, beside.y), TestMap::kRoof);

    // Two streets are within reach, the one that runs across is nearer.
    Click({kMiddle.x + 5, kMiddle.y + 2});
    EXPECT_EQ(Identified(), 120u);
    EXPECT_EQ(m_sink.infoPoint->y, TestMap::kCentre.y);
    Click({kMiddle.x + 2, kMiddle.y + 5});
    EXPECT_EQ(Identified(), 220u);

    m_sink.Take();
    Click({kMiddle.x - 70, kMiddle.y - 70});
    EXPECT_EQ(Identified(), 0u);
    EXPECT_THAT(m_sink.Take(), ElementsAre("identified"));
    EXPECT_EQ(Picture().At(PixelOf(TestMap::kHouse).x, beside.y), TestMap::kRoof);
}

TEST_F(MapView, SelectingReplacesUnlessAFlagSaysToAdd) {
    const auto select = [&](std::uint32_t street) {
        Run([&] { View().SelectObject(TestMap::kStreets, street, SelectMode::Select); });
        return View().GetSelectionCount();
    };
    EXPECT_EQ(select(1), 0);
    EXPECT_THAT(m_sink.Take(), IsEmpty());
    EXPECT_EQ(select(101), 1);
    View().SetSelectionFlags(kNextSelectionAdds, 0);
    EXPECT_EQ(select(102), 2);
    EXPECT_EQ(select(103), 1);
    View().SetSelectionFlags(kSelectionAdds, 0);
    select(104);
    EXPECT_EQ(select(105), 3);
}

void UseInEveryWay(TestDrive& drive) {
    drive.MoveMouse({300, 200});
    drive.TurnWheel(-2);
    drive.PressButton();
    drive.MoveMouse({350, 250});
    drive.Advance(100);
    drive.ReleaseButton();
    drive.TapKey(VK_ADD);
    drive.TapKey(VK_LEFT);
}

TEST_F(MapView, WithoutAProjectTheWindowIsWhiteAndInputDoesNothing) {
    Run([&] { View().SetProject(nullptr); });
    for (const int tool : {kToolIdentify, kToolZoomIn, kToolPrint, kToolMeasure}) {
        SelectTool(tool);
        UseInEveryWay(m_drive);
        Click(kMiddle);
    }
    const ScreenPicture picture = Picture();
    const auto white = std::ranges::count(picture.pixels, 0xFFFFFFu);
    EXPECT_GT(white, std::ssize(picture.pixels) * 99 / 100);
    EXPECT_LT(white, std::ssize(picture.pixels));
    EXPECT_TRUE(View().GetExtent().IsEmpty());
}

TEST_F(MapView, AnyOrderOfInputLeavesTheViewFreeAndClean) {
    constexpr MouseButton kButtons[] = {MouseButton::Left, MouseButton::Right, MouseButton::Middle};
    constexpr int kKeys[] = {VK_SHIFT, VK_CONTROL, VK_ESCAPE, VK_ADD, VK_SUBTRACT, VK_LEFT};
    constexpr int kTools[] = {kToolIdentify, kToolZoomIn, kToolZoomOut, kToolPan, kToolPrint, kToolMeasure};
    std::mt19937 random(1);
    const auto any = [&](const auto& choices) { return choices[random() % std::size(choices)]; };
    const std::function<void()> inputs[] = {[&] {
                                                m_drive.MoveMouse({int(random() % 340), int(random() % 240)});
                                            },
                                            [&] { m_drive.PressButton(any(kButtons)); },
                                            [&] { m_drive.ReleaseButton(any(kButtons)); },
                                            [&] { m_drive.PressKey(any(kKeys)); },
                                            [&] { m_drive.ReleaseKey(any(kKeys)); },
                                            [&] { m_drive.TurnWheel(int(random() % 5) - 2); },
                                            [&] { m_drive.Advance(kTick); },
                                            [&] { SelectTool(any(kTools)); }};
    for (int round = 0; round < int(Testing::DamageRounds(10)); ++round) {
        Open({}, {300, 200});
        Project().SetParam(kParamBitmapPanning, round % 2);
        for (int step = 0; step < 60; ++step)
            any(inputs)();
        for (const MouseButton button : kButtons)
            m_drive.ReleaseButton(button);
        for (const int key : kKeys)
            m_drive.ReleaseKey(key);
        m_drive.MoveMouse({150, 100});
        Run([&] { EXPECT_EQ(GetCapture(), nullptr) << round; });
        EXPECT_FALSE(Project().IsFastDrawing()) << round;
        EXPECT_TRUE(HasNoLeftovers()) << round;
    }
}

TEST_F(MapView, ADamagedMapIsPaintedAsFarAsItGoes) {
    const std::vector<std::uint8_t> sound = TestMap().Write();
    std::mt19937 random(1);
    int failedDrawings = 0;
    for (int round = 0; round < int(Testing::DamageRounds(40)); ++round) {
        std::vector<std::uint8_t> bytes = sound;
        for (int count = 0; count < 3; ++count)
            bytes[random() % bytes.size()] ^= 1 + random() % 255;
        try {
            OpenContainer(std::move(bytes), {400, 300});
        } catch (const std::exception&) {
            continue;
        }
        Run([&] { View().SetAntialiasing(round % 2); });
        UseInEveryWay(m_drive);
        failedDrawings += View().HasDrawingFailed();
    }
    EXPECT_GT(failedDrawings, 0);
}

} // namespace
} // namespace jqMap
