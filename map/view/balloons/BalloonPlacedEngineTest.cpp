#include "map/view/balloons/BalloonPlacedEngine.h"

#include "map/engine/device/JQMapDevice.h"
#include "map/view/balloons/JQBullonLayerImpl.h"
#include "map/view/balloons/testing/TestLogos.h"
#include "map/view/testing/MapViewFixture.h"
#include "map/view/tools/ToolResources.h"
#include "platform/Rect.h"
#include "testing/Damage.h"

namespace jqMap {
namespace {

using namespace jqcmp;
using testing::ElementsAre;
using testing::IsEmpty;

constexpr int kCommon = TestMap::kFirstFreeLayer, kRubrics = kCommon + 1, kCafes = kCommon + 2, kShops = kCommon + 3;
constexpr COLORREF kBlue = RGB(0, 0, 255), kRed = RGB(255, 0, 0);
constexpr SIZE kLogoSize{60, 20};
constexpr int kPixel = 132; ///< map units, about, at the start scale

struct Logo {
    POINT fromMiddle; ///< pixels at the start scale
    int picture = 0;
    int layer = kCommon;
    int height = 0;

    tagGeoPoint Point() const { return PointAdd(TestMap::kCentre, {fromMiddle.x * kPixel, fromMiddle.y * kPixel}); }
};

/// Calls back at every paint, after the balloons are drawn.
struct PaintWatcher : IJQGraphic {
    explicit PaintWatcher(std::function<void(HDC)> onPaint) : onPaint(std::move(onPaint)) {}

    bool ProcessMessage(UINT, WPARAM, LPARAM) override { return false; }
    void Draw(IJQDevice& device) override { onPaint(DeviceContextOf(device)); }
    std::string GetName() const override { return "watcher"; }
    int GetZOrder() const override { return 1; }
    bool IsOwnedElsewhere() const override { return false; }

    std::function<void(HDC)> onPaint;
};

struct Marker : PaintWatcher {
    explicit Marker(const RECT& place) : PaintWatcher([](HDC) {}), place(place) {}
    std::vector<RECT> GetReservedPlaces(IJQDevice&) const override { return {place}; }

    RECT place;
};

/// Has one mark, which covers the first place that a logo at the same point is offered.
class MarkedLayer final : public JQBaseObjLayerImpl {
public:
    MarkedLayer(IJQMapProject& project, tagGeoPoint point) : JQBaseObjLayerImpl(project, 99, "marks"), m_point(point) {}

    std::vector<RECT> GetReservedPlaces(IJQDevice& device) override {
        const POINT pixel = MapToDevice(*device.GetTransform(), m_point);
        return {{pixel.x + 20, pixel.y - 50, pixel.x + 36, pixel.y - 34}};
    }
    void Draw(IJQDevice&, DrawTarget) override {}
    void DrawObject(const GeoObject&, IJQDevice&, Highlight) override {}
    bool Identify(IJQDevice&, const tagGeoPoint&, double, IIdentifyCallback&) override { return true; }

private:
    tagGeoPoint m_point;
};

/// Objects are numbered from 1. Picture 0 is blue, picture 1 red.
class Balloons : public MapViewFixture {
protected:
    void OpenWith(const std::vector<Logo>& logos, SIZE size = kWindow) {
        const std::vector<JQFieldDescription> fields{{"OID", kFieldOid}, {"shape", kFieldShape}};
        JQTableWriter common("LOGOALLR", fields), rubrics("LOGO", fields);
        for (int id = 0; const Logo& logo : logos) {
            GeoComplex part(kPartLogo, {logo.Point()});
            part.SetLogoCode(logo.picture);
            part.SetHeight(logo.height);
            GeoObject object(part);
            object.SetLayerCode(logo.layer);
            (logo.layer == kCommon ? common : rubrics).AddRow({++id, object});
        }
        TestMap map;
        map.moreLayers = R"(<logolayer id="4" code="LOGO"><logolayer id="5"/><logolayer id="6"/></logolayer>
                            <logolayer id="3" code="LOGOALLR" maxscale="20000"/>)";
        map.extra.AddTable(common);
        map.extra.AddTable(rubrics);
        map.extra.AddEntry("LOGOALLR_LOGO", m_table);
        if (!m_rubricTable.empty())
            map.extra.AddEntry("LOGO_LOGO", m_rubricTable);
        Open(std::move(map), size);
    }

    BalloonPlacedEngine& Engine() const { return static_cast<BalloonPlacedEngine&>(View().GetBalloonEngine()); }

    std::map<std::uint32_t, POINT> Offsets() const {
        std::map<std::uint32_t, POINT> offsets;
        for (const BalloonPlacedObject* balloon : Engine().GetShownBalloons())
            offsets[balloon->GetKey().objectId] = balloon->GetOffset();
        return offsets;
    }

    std::vector<std::uint32_t> ShownIds() const {
        std::vector<std::uint32_t> ids;
        for (const auto& [id, offset] : Offsets())
            ids.push_back(id);
        return ids;
    }

    const BalloonPlacedObject& Shown(std::uint32_t id) const {
        for (const BalloonPlacedObject* balloon : Engine().GetShownBalloons())
            if (balloon->GetKey().objectId == id)
                return *balloon;
        throw std::out_of_range("no such balloon is shown");
    }

    COLORREF ColourAt(POINT point) const { return Picture().At(point.x, point.y); }

    void SetLayerVisible(int id, bool visible) {
        Run([&] {
            Project().GetLayerById(id)->SetVisible(visible, true);
            View().RedrawMap();
        });
    }

    static std::vector<Logo> Crowd() {
        std::vector<Logo> logos;
        for (int index = 0; index < 16; ++index)
            logos.push_back({{index * 37 % 160 - 80, index * 53 % 120 - 60}, index % 2});
        return logos;
    }

    std::string m_table = LogoTable({LogoFile(kLogoSize, kBlue), LogoFile(kLogoSize, kRed), "no picture"});
    std::string m_rubricTable = m_table;
};

TEST_F(Balloons, ALogoIsDrawnUprightInAFrameWithATailAndWithinItsBounds) {
    OpenWith({{{40, 40}}});
    for (const bool antialiased : {false, true}) {
        Run([&] { View().SetAntialiasing(antialiased); });
        SetLayerVisible(kCommon, false);
        const ScreenPicture bare = Picture();
        SetLayerVisible(kCommon, true);
        const ScreenPicture shown = Picture();

        const POINT anchor = PixelOf(Logo{{40, 40}}.Point());
        const RECT logo = Shown(1).GetPictureRect(), bounds = Shown(1).GetBounds();
        EXPECT_EQ(logo, (RECT{anchor.x + 4, anchor.y - 54, anchor.x + 64, anchor.y - 34}));
        EXPECT_EQ(shown.At(logo.left, logo.top), RGB(0, 0, 0));
        EXPECT_EQ(shown.At(logo.right - 1, logo.bottom - 1), kBlue);
        EXPECT_EQ(shown.At(logo.right, logo.top + 10), RGB(255, 255, 255));
        EXPECT_EQ(shown.At(anchor.x + 8, anchor.y - 25), RGB(255, 255, 255));
        EXPECT_NE(shown.At(anchor.x, anchor.y), bare.At(anchor.x, anchor.y));
        int outside = 0;
        for (int y = 0; y < kWindow.cy; ++y)
            for (int x = 0; x < kWindow.cx; ++x)
                outside += !PtInRect(&bounds, {x, y}) && shown.At(x, y) != bare.At(x, y);
        EXPECT_EQ(outside, 0);
    }
}

TEST_F(Balloons, MakeRoomForTheMarkersOfOtherGraphics) {
    OpenWith({{{40, 40}}});
    const RECT before = Shown(1).GetPictureRect();
    auto* marker = new Marker(before);
    Run([&] {
        View().AddGraphic(marker);
        View().RedrawMap();
    });
    RECT common;
    const RECT moved = Shown(1).GetPictureRect();
    EXPECT_FALSE(IntersectRect(&common, &moved, &before));

    Run([&] {
        marker->place = {0, 0, kWindow.cx, kWindow.cy};
        View().RedrawMap();
    });
    EXPECT_THAT(ShownIds(), IsEmpty());

    Run([&] {
        View().RemoveGraphic(marker);
        View().RedrawMap();
    });
    EXPECT_THAT(ShownIds(), ElementsAre(1));
}

TEST_F(Balloons, ACrowdCoversNeitherItselfNorItsAnchorsAndKeepsItsPlacesWhilePanning) {
    OpenWith(Crowd());
    const auto balloons = Engine().GetShownBalloons();
    ASSERT_EQ(balloons.size(), Crowd().size());
    for (const BalloonPlacedObject* a : balloons) {
        for (const BalloonPlacedObject* b : balloons) {
            RECT shared, first = a->GetPictureRect(), second = b->GetPictureRect();
            EXPECT_EQ(IntersectRect(&shared, &first, &second), a == b);
            EXPECT_FALSE(PtInRect(&first, b->GetAnchor()));
        }
    }
    const auto offsets = Offsets();
    for (int step = 0; step < 12; ++step) {
        Run([&] { View().ShiftBy(kPixel * (step % 3), kPixel * (step % 2), false); });
        ASSERT_EQ(Offsets(), offsets) << step;
    }
    EXPECT_EQ(Shown(1).GetAnchor(), PixelOf(Crowd()[0].Point()));
}

TEST_F(Balloons, StayInAPanForAsLongAsTheyAreSeen) {
    OpenWith({{{0, 0}}, {{30, 250}}});
    Drag(Shown(1).GetCentre(), {750, 550});
    const auto offsets = Offsets();
    for (int step = 0; step < 28; ++step) {
        Run([&] { View().ShiftBy(20 * kPixel, 0, false); });
        ASSERT_EQ(Offsets().at(1), offsets.at(1)) << step;
    }
    EXPECT_LT(Shown(1).GetAnchor().x, -100);
    Run([&] { View().ShiftBy(300 * kPixel, 0, false); });
    EXPECT_THAT(ShownIds(), IsEmpty());
}

TEST_F(Balloons, LayersAndScalesDecideWhatIsShown) {
    OpenWith({{{0, 0}},
              {{100, 0}, 0, kCafes},
              {{200, 0}, 0, kShops},
              {{0, 100}, -1},
              {{0, 200}, 0, TestMap::kHouses},
              {{1000, 0}}});
    EXPECT_THAT(ShownIds(), ElementsAre(1, 2, 3));
    SetLayerVisible(kRubrics, false);
    EXPECT_THAT(ShownIds(), ElementsAre(1));
    SetLayerVisible(kShops, true);
    EXPECT_THAT(ShownIds(), ElementsAre(1, 3));
    Show(TestMap::kCentre, 15000);
    EXPECT_THAT(ShownIds(), ElementsAre(1, 3, 6));
    Show(TestMap::kCentre, 25000);
    EXPECT_THAT(ShownIds(), ElementsAre(3));
}

TEST_F(Balloons, LogosRiseWithTheBuildings) {
    struct EveryHouse : IObjectHeightProvider {
        int GetHeight(tagGeoPoint) override { return 1000; }
    };
    const Logo own{{0, 0}, 0, kCommon, 3000}, provided{{100, 100}}, flat{{200, 200}, 0, kCafes};
    OpenWith({own, provided, flat});
    Run([&] {
        static_cast<JQBullonLayerImpl*>(Project().GetLayerById(kCommon))
            ->SetHeightProvider(std::make_shared<EveryHouse>());
        View().RedrawMap();
    });
    EXPECT_EQ(Shown(1).GetMapAnchor(), own.Point());
    Run([&] {
        Project().GetLayerById(TestMap::kHouses)->Set3D(true, true);
        View().RedrawMap();
    });
    EXPECT_EQ(Shown(1).GetMapAnchor(), PointAdd(own.Point(), {1026, -2819}));
    EXPECT_EQ(Shown(2).GetMapAnchor(), PointAdd(provided.Point(), {342, -939}));
    EXPECT_EQ(Shown(3).GetMapAnchor(), flat.Point());
}

TEST_F(Balloons, AMissingTableLeavesOutItsLayerAndABadIndexItsPicture) {
    m_rubricTable.clear();
    OpenWith({{{0, 0}}, {{100, 0}, 0, kCafes}, {{200, 0}, 2}, {{-200, 0}, 3}});
    Run([&] { View().FlashObject(TestMap::kCentre, 7000); });
    EXPECT_FALSE(View().HasDrawingFailed());
    EXPECT_THAT(ShownIds(), ElementsAre(1, 3, 4));
    EXPECT_EQ(ColourAt(Shown(1).GetCentre()), kBlue);
    const ScreenPicture shown = Picture();
    const POINT empty[] = {Shown(3).GetCentre(), Shown(3).GetAnchor(), Shown(4).GetCentre(), Shown(4).GetAnchor()};
    SetLayerVisible(kCommon, false);
    for (const POINT point : empty)
        EXPECT_EQ(shown.At(point.x, point.y), ColourAt(point));
}

TEST_F(Balloons, DamagedTablesNeverStopTheMap) {
    const std::string sound = m_table;
    for (unsigned seed = 0; seed < Testing::DamageRounds(8); ++seed) {
        m_table = Testing::Damaged(sound, seed) + '\0';
        OpenWith({{{0, 0}}, {{30, 0}, 1}, {{0, 30}, 2}, {{30, 30}, 1, kCafes}}, {300, 200});
        Run([&] { View().ShiftBy(1000, 0, false); });
        EXPECT_FALSE(View().HasDrawingFailed()) << seed;
        EXPECT_EQ(Width(Shown(4).GetPictureRect()), kLogoSize.cx) << seed;
    }
}

TEST_F(Balloons, TheOneUnderThePointerIsHighlighted) {
    OpenWith({{{0, 0}}, {{100, 0}, 1}});
    const ScreenPicture calm = Picture();
    for (const std::uint32_t id : {1, 2}) {
        m_drive.MoveMouse(Shown(id).GetCentre());
        EXPECT_TRUE(Shown(id).IsHighlighted());
        EXPECT_FALSE(Shown(3 - id).IsHighlighted());
        EXPECT_EQ(Engine().GetShownBalloons().back(), &Shown(id));
        EXPECT_TRUE(ShowsCursor(kCursorBalloon));
        EXPECT_NE(Picture(), calm);
        EXPECT_TRUE(HasNoLeftovers());
    }
    m_drive.MoveMouse({100, 100});
    EXPECT_TRUE(ShowsCursor(kCursorIdentify));
    EXPECT_EQ(Picture(), calm);

    m_drive.MoveMouse(Shown(1).GetCentre());
    m_drive.TurnWheel(1);
    EXPECT_LT(View().GetCurrentScale(), 4000);
}

TEST_F(Balloons, AClickIdentifiesTheLogo) {
    OpenWith({{{0, 0}, 0, kCafes}});
    const POINT centre = Shown(1).GetCentre();
    Drag(centre, {centre.x + 2, centre.y});
    int layer = 0;
    std::uint32_t object = 0;
    EXPECT_TRUE(View().GetIdentified(&layer, &object));
    EXPECT_EQ(std::pair(layer, object), std::pair(kCafes, 1u));
    EXPECT_THAT(m_sink.Take(), testing::Contains("identified"));
    EXPECT_EQ(Shown(1).GetCentre(), centre);
}

TEST_F(Balloons, ADraggedOneStaysWhereItIsPutUntilItsLayerIsSwitched) {
    OpenWith({{{0, 0}}});
    const GeoRect extent = View().GetExtent();
    const POINT placed = Shown(1).GetOffset();
    for (const POINT target : {POINT{700, 310}, POINT{400, 300}, POINT{120, 500}}) {
        const POINT centre = Shown(1).GetCentre();
        Drag({centre.x + 10, centre.y + 5}, {target.x + 10, target.y + 5});
        EXPECT_EQ(Shown(1).GetCentre(), target);
        EXPECT_TRUE(HasNoLeftovers());
    }
    EXPECT_TRUE(View().GetExtent().IsEqual(extent));
    EXPECT_THAT(m_sink.Take(), IsEmpty());

    const POINT dragged = Shown(1).GetOffset();
    Show(TestMap::kFarHouse, 5000);
    EXPECT_THAT(ShownIds(), IsEmpty());
    Show(TestMap::kCentre, 9000);
    EXPECT_EQ(Shown(1).GetOffset(), dragged);
    SetLayerVisible(kCommon, true);
    EXPECT_EQ(Shown(1).GetOffset(), placed);
}

TEST_F(Balloons, ADragEndsWithItsCaptureItsBalloonOrItsWindow) {
    OpenWith({{{0, 0}}});
    const std::function<void()> endings[] = {[&] { Run(ReleaseCapture); }, [&] { SetLayerVisible(kCommon, true); }};
    for (const auto& end : endings) {
        StartDrag(Shown(1).GetCentre(), {600, Shown(1).GetCentre().y + 100});
        end();
        const POINT centre = Shown(1).GetCentre();
        m_drive.MoveMouse({100, 100});
        m_drive.ReleaseButton();
        EXPECT_EQ(Shown(1).GetCentre(), centre);
        EXPECT_FALSE(View().GetIdentified(nullptr, nullptr));
    }
    StartDrag(Shown(1).GetCentre(), {600, 400});
    Close();
    m_drive.ReleaseButton();
}

class BalloonFlights : public Balloons {
protected:
    struct Frame {
        std::map<std::uint32_t, POINT> offsets;
        std::map<std::uint32_t, COLORREF> colours; ///< of the balloons' middles
    };

    /// Every paint on the way, and then the one at rest.
    std::vector<Frame> FlyTo(tagGeoPoint centre, int scale) {
        std::vector<Frame> frames;
        auto* watcher = new PaintWatcher([&](HDC dc) { frames.push_back(Look(dc)); });
        Run([&] {
            View().AddGraphic(watcher);
            View().FlashObject(centre, scale);
            View().RemoveGraphic(watcher);
        });
        return frames;
    }

    Frame Look(HDC dc) const {
        Frame frame{Offsets(), {}};
        for (const auto& [id, offset] : frame.offsets) {
            EXPECT_EQ(Shown(id).GetAnchor(), PixelOf(Shown(id).GetMapAnchor()));
            frame.colours[id] = GetPixel(dc, Shown(id).GetCentre().x, Shown(id).GetCentre().y);
        }
        return frame;
    }
};

TEST_F(BalloonFlights, BalloonsGlideFromTheirPlacesToThoseAtTheTarget) {
    OpenWith(Crowd());
    Drag(Shown(1).GetCentre(), {100, 100});
    const auto before = Offsets();
    const auto frames = FlyTo(PointAdd(TestMap::kCentre, {5000, 3000}), 2500);
    ASSERT_GT(frames.size(), 20u);
    const auto after = frames.back().offsets;
    EXPECT_EQ(frames.front().offsets, before);
    EXPECT_EQ(frames[frames.size() - 2].offsets, after);
    EXPECT_NEAR(frames[frames.size() / 2].offsets.at(1).x, (before.at(1).x + after.at(1).x) / 2, 20);
    for (const Frame& frame : frames)
        EXPECT_EQ(frame.offsets.size(), before.size());
}

TEST_F(BalloonFlights, BalloonsMakeRoomForTheMarksAtTheTarget) {
    const Logo logo{{2000, 0}};
    OpenWith({logo});
    Run([&] { Project().InsertLayer(std::make_unique<MarkedLayer>(Project(), logo.Point())); });
    const auto frames = FlyTo(logo.Point(), 2500);
    ASSERT_GT(frames.size(), 2u);
    EXPECT_LT(frames.back().offsets.at(1).x, 0);
    EXPECT_EQ(frames[frames.size() - 2].offsets, frames.back().offsets);
}

TEST_F(BalloonFlights, BalloonsFadeOutAndInWhereTheyStand) {
    OpenWith({{{20, 100}}, {{-100, -30}, 1, kCafes}});
    for (const auto& [scale, appears] : {std::pair{22000, false}, {5000, true}}) {
        const auto frames = FlyTo(TestMap::kCentre, scale);
        const Frame &first = frames.front(), &middle = frames[frames.size() / 2], &last = frames[frames.size() - 2];
        EXPECT_EQ((appears ? last : first).colours.at(1), kBlue);
        EXPECT_GT(GetRValue((appears ? first : last).colours.at(1)), 140) << "the map shows";
        EXPECT_NEAR(GetRValue(middle.colours.at(1)), 110, 40);
        EXPECT_EQ(first.offsets.at(1), last.offsets.at(1));
        EXPECT_EQ(middle.colours.at(2), kRed);
        EXPECT_EQ(frames.back().offsets.contains(1), appears);
    }
}

TEST_F(BalloonFlights, AFlightKeepsItsPlanAndMovesNothingBeforeItsFirstStep) {
    OpenWith({{{0, 0}}});
    const POINT anchor = Shown(1).GetAnchor();
    Run([&] {
        Engine().StartFlight(View().GetExtent());
        Engine().StartFlight(View().GetRectForScale(TestMap::kFarHouse, 5000));
        View().SetExtentRect(ShiftedExtent(View(), {50, 0}));
        EXPECT_EQ(Shown(1).GetAnchor(), anchor);
        Engine().SetFlightStep(1);
        Engine().UpdatePosition();
    });
    Run([&] { View().Invalidate(); });
    EXPECT_EQ(Shown(1).GetAnchor(), (POINT{anchor.x - 50, anchor.y}));
    EXPECT_EQ(ColourAt(Shown(1).GetCentre()), kBlue);
    Run([&] { Engine().EndFlight(); });
}

} // namespace
} // namespace jqMap
