#include "map/ui/callouts/CalloutPosStrategy.h"

#include "api/util/values/Geometry.h"
#include "app/view/actions/ViewMarks.h"
#include "map/ui/testing/CalloutFixture.h"

namespace {

using namespace jqMap;
using namespace VeskCore;

class CalloutPosStrategyTest : public CalloutFixture {
protected:
    JQCallout& Open(tagGeoPoint anchor, SIZE size = {200, 120}) {
        const auto callout = Ask(Graphics(), &IMapGraphics::CreateCallout, VeskUtil::MakeMapPoint(anchor), VARIANT_TRUE,
                                 nullptr, VeskUtil::MakeDevSize(size));
        Tell(Graphics(), &IMapGraphics::AddGraphic, callout);
        return Shown(callout);
    }

    bool IsWhole(const JQCallout& callout) const {
        return Joined(callout.GetOuterRect(), View().GetControlsRect()) == View().GetControlsRect();
    }

    bool IsReadable(const JQCallout& callout) const {
        const RECT frame = callout.GetOuterRect();
        return callout.IsPlaced() && IsWhole(callout) && !PtInRect(&frame, callout.GetAnchorPixel());
    }

    tagGeoPoint PointAt(POINT pixel) const { return DeviceToMap(*TransformOf(View()), pixel); }
};

TEST_F(CalloutPosStrategyTest, TheMapStaysWhereThereIsRoomAndWhereTheCityEnds) {
    GeoRect before = View().GetExtent();
    const JQCallout& above = Open(kPlace);
    EXPECT_EQ(above.GetOuterRect().bottom, above.GetAnchorPixel().y - 23);
    EXPECT_EQ(above.GetContentRect().left, above.GetAnchorPixel().x - 65);
    EXPECT_TRUE(View().GetExtent().IsEqual(before));

    for (const tagGeoPoint corner : Map().GetFullExtent().AllCorners()) {
        Show(corner, 2000);
        before = View().GetExtent();
        EXPECT_TRUE(IsReadable(Open(corner)));
        EXPECT_TRUE(View().GetExtent().IsEqual(before));
    }
}

TEST_F(CalloutPosStrategyTest, AFlightIsNeverShorterThanTenPixels) {
    const JQCallout& first = Open(kPlace);
    const int reach = first.GetOuterRect().right - first.GetAnchorPixel().x;
    const POINT anchor{View().GetControlsRect().right - reach + 2, 400};
    const int scale = View().GetCurrentScale();

    const JQCallout& second = Open(PointAt(anchor));
    EXPECT_NEAR(second.GetAnchorPixel().x, anchor.x - 10, 1);
    EXPECT_EQ(second.GetAnchorPixel().y, anchor.y);
    EXPECT_EQ(View().GetCurrentScale(), scale);
}

TEST_F(CalloutPosStrategyTest, ASizeThatIsTooLargeShrinks) {
    EXPECT_TRUE(IsWhole(Open(kPlace, {1500, 900})));
}

TEST_F(CalloutPosStrategyTest, WishesForTheScale) {
    Show(kPlace, 4000);
    const GeoRect near = View().GetRectForScale(kPlace, 3000);
    const struct {
        CalloutCreationHints hints;
        int scale;
    } cases[] = {{{}, 4000},
                 {{.wishfulScale = 2000}, 2000},
                 {{.minScale = 5000, .wishfulScale = 6000}, 5000},
                 {{.maxScale = 3000}, 3000},
                 {{.minScale = 3000, .wishfulScale = 2000}, 4000},
                 {{.maxScale = 5000, .wishfulScale = 6000}, 4000},
                 {{.minScale = 6000, .maxScale = 5000, .wishfulScale = 2000}, 2000},
                 {{.maxScale = 2000, .ensureVisible = near}, 3000},
                 {{.wishfulScale = 2000, .ensureVisible = near}, 3000},
                 {{.wishfulScale = 5000, .ensureVisible = near}, 5000}};
    for (auto [hints, scale] : cases) {
        hints.Repair();
        const GeoRect target = CalloutPosStrategy(*context, View()).ComputeTargetExtent(hints);
        EXPECT_NEAR(View().GetFitScale(target), scale, 20) << hints.minScale << " " << hints.wishfulScale;
    }
}

TEST_F(CalloutPosStrategyTest, AnExtentThatIsToShowStaysWholeBesideTheCallout) {
    const GeoRect wanted = View().GetRectForScale(CentreOf(Map().GetFullExtent()), 3000);
    for (const tagGeoPoint corner : wanted.AllCorners()) {
        Show(kPlace, 2000);
        ViewMarks(*context).SetCalloutEnsureVisibleExtent(VeskUtil::MakeMapRect(wanted).Get());
        EXPECT_TRUE(IsReadable(Open(corner)));
        EXPECT_TRUE(View().GetExtent().BoundsCover(wanted));
        EXPECT_LT(View().GetCurrentScale(), 6000);
    }
}

} // namespace
