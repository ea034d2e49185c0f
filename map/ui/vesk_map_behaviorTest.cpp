#include "map/ui/vesk_map_behavior.h"

#include "core/drawing/OffscreenDC.h"
#include "map/engine/project/IJQMapProject.h"
#include "map/ui/MapView.h"
#include "platform/drawing/Drawing.h"
#include "ui/frame/testing/FrameFixture.h"
#include "ui/html/view/ElementHTMLite.h"

namespace {

constexpr int kSide = 40;
constexpr auto kHouse = L"vesk-geo-x=510813 vesk-geo-y=525412 vesk-geo-scale=2000";
constexpr auto kHouseExtent = L"vesk-geo-left=510000 vesk-geo-top=525000 vesk-geo-right=512000 vesk-geo-bottom=527000";

class MapInHtml : public FrameFixture {
protected:
    using Pixels = std::vector<DWORD>;

    Pixels Draw(const std::wstring& place, int id) {
        ElementHTMLite page;
        page.SetContent(L"<body style='margin:0'><img style='behavior:vesk-map-view; width:30px; height:30px' " +
                        place + L" vesk-context=" + std::to_wstring(id) + L"></body>");
        const OffscreenDC picture(nullptr, {0, 0, kSide, kSide});
        FillRect(picture, &picture.Rect(), static_cast<HBRUSH>(GetStockObject(WHITE_BRUSH)));
        page.Paint(picture, 0, 0, kSide, kSide);

        Pixels pixels;
        for (int index = 0; index < kSide * kSide; ++index)
            pixels.push_back(GetPixel(picture, index % kSide, index / kSide));
        return pixels;
    }

    Pixels Draw(const std::wstring& place) { return Draw(place, behavior.GetContextId(context.get())); }

    vesk_map_behavior& behavior = vesk_map_behavior::Instance();
};

TEST_F(MapInHtml, NeedsAWholePlaceAndAViewThatIsThere) {
    const Pixels blank = Draw(L"");
    EXPECT_TRUE(Draw(L"vesk-geo-x=510813 vesk-geo-y=525412") == blank);
    EXPECT_TRUE(Draw(kHouse) != blank);
    EXPECT_TRUE(Draw(kHouseExtent) != blank);
    EXPECT_TRUE(Draw(std::wstring(kHouse) + L' ' + kHouseExtent) == Draw(kHouseExtent));

    const int id = behavior.GetContextId(context.get());
    EXPECT_EQ(behavior.AttachBaseView(context.get()), id);
    behavior.DetachBaseView(context.get());
    EXPECT_GT(behavior.AttachBaseView(context.get()), id);
    EXPECT_TRUE(Draw(kHouse, id) == blank);
}

TEST_F(MapInHtml, KeepsAPictureUntilTheCacheIsCleared) {
    const Pixels first = Draw(kHouse);
    MapView& map = context->GetMapView();
    map.GetView().GetProject()->GetLayerById(map.GetLayerId(MapView::m_cstrLayNameHouse))->SetVisible(false, true);
    EXPECT_TRUE(Draw(kHouse) == first);

    behavior.ClearCache(context.get());
    EXPECT_TRUE(Draw(kHouse) != first);
}

} // namespace
