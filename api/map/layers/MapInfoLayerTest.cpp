#include "api/map/testing/MarksFixture.h"

#include "api/rows/Features.h"
#include "city/City.h"
#include "map/engine/project/JQBaseObjLayerImpl.h"
#include "map/engine/project/MapPicture.h"
#include "map/ui/legend/LayerVisibility.h"
#include "map/ui/legend/LegendSource.h"
#include "map/ui/legend/MapInfoLayerDataTree.h"
#include "platform/windows/Messages.h"
#include "platform/windows/WindowParts.h"

namespace {

using namespace VeskCore;
using jqMap::CentreOf;
using testing::ElementsAre;

/// It is high, and has room around it.
constexpr LONG kHouse = 190;
constexpr RECT kNowhere{};

/// The map has none of these.
COLORREF ColourOf(int number) {
    return RGB(250, 20 * number, 251 - number);
}

class MapInfoLayerTest : public MarksFixture {
protected:
    MapInfoLayerTest() { ShowHouse(); }

    void ShowHouse() {
        Map().SetHouses3D(false);
        Show(PointOf(kHouse), 2000);
    }

    ComPtr<TestMarkBlock> AddBlock(int number) {
        const auto block = MakeObject<TestMarkBlock>(L"Block" + std::to_wstring(number), ColourOf(number));
        Tell(InfoLayer(), &IMapInfoLayer::Register, block);
        return block;
    }

    ComPtr<TestMarkBlock> MarkHouse(int number) {
        const auto block = AddBlock(number);
        Tell(block->filler, &IMapInfoLayerFiller::AddByID, kHouse);
        return block;
    }

    static LegendId IdOf(const ComPtr<TestMarkBlock>& block) { return LegendIdOf(block.As<IUnknown>()); }
    bool IsInLegend(const ComPtr<TestMarkBlock>& block) const { return Legend().GetItemById(IdOf(block)) != nullptr; }
    MapInfoLayerDataTree& Legend() const { return context->GetMapInfoLayerDataTree(); }

    /// A plain icon that far from the house's point.
    RECT IconAt(int dx, int dy) const {
        const POINT anchor = OnScreen(PointOf(kHouse));
        return jqMap::Moved({-8, -8, 8, 8}, anchor.x + dx, anchor.y + dy);
    }

    /// The items of the menu that hangs from the icon, on the screen.
    static WindowParts MenuAt(const RECT& icon) {
        const HWND menu = WindowFromPoint({icon.right + 20, icon.bottom + 20});
        WindowParts items;
        SendMessageW(menu, WM_GETPARTS, 0, reinterpret_cast<LPARAM>(&items));
        for (WindowPart& item : items)
            MapWindowPoints(menu, nullptr, reinterpret_cast<POINT*>(&item.rect), 2);
        return items;
    }
};

TEST_F(MapInfoLayerTest, IsOneTopmostLayerOfTheBuildingsUntilTheWindowGoes) {
    const auto layer = InfoLayer().As<ILayer>();
    EXPECT_EQ(InfoLayer().As<ILayer>().Get(), layer.Get());
    EXPECT_EQ(FindLayer(L"Vesk_Info_UMLRHOUS").Get(), layer.Get());
    EXPECT_EQ(Ask(layer.As<IControlAppearance>(), &IControlAppearance::get_Caption),
              L"Информационный слой для слоя UMLRHOUS");

    ComPtr<IMapInfoLayer> other;
    EXPECT_EQ(Layers()->get_MapInfoLayer(FindLayer(L"Vesk_Map_UMLRULIC").As<IVeskLayer>().Get(), other.Receive()),
              E_FAIL);
    EXPECT_EQ(Layers()->get_MapInfoLayer(nullptr, other.Receive()), E_INVALIDARG);

    jqMap::JQMapProjectImpl& project = Map().GetProject();
    const int id = project.GetLayers().back()->GetId();
    ASSERT_EQ(project.GetLayerById(id), project.GetLayers().back().get());
    const auto block = MarkHouse(1);

    context->ReleaseFrame(false);
    EXPECT_EQ(project.GetLayerById(id), nullptr);
    EXPECT_NE(project.GetLayers().back()->GetId(), id);

    context.reset();
    EXPECT_EQ(block->filler->AddByID(kHouse), E_FAIL);
    EXPECT_EQ(block->filler->RemoveAll(), E_FAIL);
    EXPECT_EQ(layer.As<IMapInfoLayer>()->Unregister(block.Get()), E_FAIL);
    EXPECT_EQ(layer->put_VisibleState(VARIANT_TRUE), E_FAIL);
}

TEST_F(MapInfoLayerTest, LeavesOutBlocksThatDoNotFit) {
    EXPECT_EQ(InfoLayer()->Register(nullptr), E_INVALIDARG);
    const auto block = MakeObject<TestMarkBlock>(L"Odd", ColourOf(1));
    for (const wchar_t* code : {L"1000PluginLayer:", L"9000MapInfoLayer:", L"0100MapVeskLayer:1"}) {
        block->placementCode = code;
        EXPECT_EQ(InfoLayer()->Register(block.Get()), E_FAIL);
    }

    block->placementCode = L"1000PluginLayer:1";
    block->controller = nullptr;
    EXPECT_EQ(InfoLayer()->Register(block.Get()), S_OK);
    EXPECT_FALSE(IsInLegend(block));
    EXPECT_EQ(block->filler->AddByID(kHouse), S_OK);
    EXPECT_EQ(FindColour(ColourOf(1)), kNowhere);
}

TEST_F(MapInfoLayerTest, FillerChecksWhatItIsGiven) {
    const auto filler = AddBlock(1)->filler;
    for (const LONG id : {0, -1, 1000000}) {
        EXPECT_EQ(filler->AddByID(id), E_INVALIDARG);
        EXPECT_EQ(filler->RemoveByID(id), E_INVALIDARG);
    }
    EXPECT_EQ(filler->AddByFeature(nullptr), E_INVALIDARG);
    EXPECT_EQ(filler->RemoveByFeature(nullptr), E_INVALIDARG);
    EXPECT_EQ(filler->AddByID2(kHouse, MakePlainRaster(ColourOf(1), 32, 32).Get()), E_FAIL);
    EXPECT_EQ(FindColour(ColourOf(1)), kNowhere);
}

TEST_F(MapInfoLayerTest, EachBlockReplacesAndRemovesOnlyItsOwnMark) {
    const auto first = MarkHouse(1), second = AddBlock(2);
    const auto house = CreateMapFeature(context->GetCOMDatabase(), Layer(MapView::m_cstrLayNameHouse).GetId(), kHouse);
    Tell(second->filler, &IMapInfoLayerFiller::AddByFeature, house);
    Tell(first->filler, &IMapInfoLayerFiller2::AddByID2, kHouse, MakePlainRaster(ColourOf(3)));
    EXPECT_EQ(FindColour(ColourOf(1)), kNowhere);
    EXPECT_EQ(FindColour(ColourOf(3)), IconAt(0, 0));
    EXPECT_EQ(FindColour(ColourOf(2)), IconAt(0, -24));

    Tell(first->filler, &IMapInfoLayerFiller::RemoveAll);
    EXPECT_EQ(FindColour(ColourOf(2)), IconAt(0, 0));
    Tell(second->filler, &IMapInfoLayerFiller::RemoveByID, kHouse);
    EXPECT_EQ(FindColour(ColourOf(2)), kNowhere);

    Tell(first->filler, &IMapInfoLayerFiller::AddByID, kHouse);
    Tell(InfoLayer(), &IMapInfoLayer::Unregister, first);
    EXPECT_EQ(FindColour(ColourOf(1)), kNowhere);
    EXPECT_FALSE(IsInLegend(first));
}

TEST_F(MapInfoLayerTest, MarksStandOnTheRoofsAndAreHitWhereTheyAreDrawn) {
    MarkHouse(1);
    std::int32_t height = 0;
    context->GetCity().GetCentroidCache().GetByTag(MapView::m_cstrLayNameHouse)->GetValue(kHouse, height);
    const POINT ground = OnScreen(PointOf(kHouse));
    const POINT roof = OnScreen(RaisedPoint(Map().GetProject(), PointOf(kHouse), height));
    ASSERT_LT(roof.y, ground.y - 16);

    for (const bool raised : {false, true}) {
        for (const bool smooth : {false, true}) {
            SCOPED_TRACE(testing::Message() << "raised " << raised << ", smooth " << smooth);
            Map().SetHouses3D(raised);
            Map().SetAntialiasing(smooth);
            const RECT mark = FindColour(ColourOf(1));
            EXPECT_EQ(Width(mark), 16);
            EXPECT_EQ(CentreOf(mark), raised ? roof : ground);

            const std::pair<POINT, bool> clicks[] = {{{mark.left, mark.top}, true},
                                                     {{mark.right - 1, mark.bottom - 1}, true},
                                                     {{mark.left - 1, mark.top}, false},
                                                     {{mark.left, mark.bottom}, false}};
            for (const auto& [point, isOnMark] : clicks) {
                ClickMap(point);
                EXPECT_EQ(ActiveTabTitle() == L"Block1", isOnMark) << point.x << ", " << point.y;
                View().CloseCallouts();
            }
        }
    }
}

TEST_F(MapInfoLayerTest, OtherDrawingsDoNotMoveWhatAClickHits) {
    MarkHouse(1);
    const RECT mark = FindColour(ColourOf(1));

    jqMap::MapPicture picture(Map().GetProject(), {200, 200});
    picture.Show(PointOf(kHouse), 5000);
    const auto middleAfter = [&](jqMap::DrawTarget target) {
        picture.GetDevice().Clear(nullptr, 0);
        Map().GetProject().Draw(picture.GetDevice(), target);
        return GetPixel(picture.GetDC(), 100, 100);
    };
    EXPECT_NE(middleAfter(jqMap::DrawTarget::ForeignDC), ColourOf(1));
    EXPECT_EQ(middleAfter(jqMap::DrawTarget::OutputDevice), ColourOf(1));
    EXPECT_EQ(middleAfter(jqMap::DrawTarget::Screen), ColourOf(1));

    ClickMap(CentreOf(mark));
    EXPECT_EQ(ActiveTabTitle(), L"Block1");
}

TEST_F(MapInfoLayerTest, LogosLeaveMarksFreeAlsoWhereAFlightLeads) {
    MarkHouse(1);
    const RECT mark = FindColour(ColourOf(1));
    const POINT corner = OnScreen(Map().GetVisibleExtent().GetMin());
    EXPECT_THAT(Map().GetProject().GetReservedPlaces(*View().GetTransformationDevice()),
                ElementsAre(jqMap::Moved(mark, -corner.x, -corner.y)));

    MarkHouse(2);
    Map().SetHouses3D(true);
    Show(Map().GetFullExtent().GetMin(), 5000);
    ExpectForeseenPlaces(PointOf(kHouse), 2000, 2);
}

TEST_F(MapInfoLayerTest, ABlockHidesByScaleOrByItself) {
    const auto block = MarkHouse(1);
    block->farthestScale = 1500;
    EXPECT_EQ(FindColour(ColourOf(1)), kNowhere);
    EXPECT_EQ(Legend().GetItemById(IdOf(block))->GetVisibleState(), LegendState::On);

    block->farthestScale = 0;
    block->visible = false;
    Map().RefreshMap();
    EXPECT_EQ(FindColour(ColourOf(1)), kNowhere);
    EXPECT_EQ(Legend().GetItemById(IdOf(block))->GetVisibleState(), LegendState::Off);
    EXPECT_FALSE(ReadLayerVisibleState(L"Test.Block1"));

    Legend().ToggleState(IdOf(block));
    EXPECT_EQ(FindColour(ColourOf(1)), IconAt(0, 0));
    EXPECT_TRUE(ReadLayerVisibleState(L"Test.Block1"));
}

class TenBlocksTest : public MapInfoLayerTest {
protected:
    TenBlocksTest() { AddBlocks(); }
    ~TenBlocksTest() override { WriteLayerVisibleState(L"Test.Block2", true); }

    void AddBlocks() {
        blocks.clear();
        for (int number = 1; number <= 10; ++number)
            blocks.push_back(MarkHouse(number));
    }

    std::vector<int> DrawnBlocks() {
        std::vector<int> drawn;
        for (int number = 1; number <= static_cast<int>(blocks.size()); ++number)
            if (FindColour(ColourOf(number)) != kNowhere)
                drawn.push_back(number);
        return drawn;
    }

    /// The title of the tab that each item of the menu behind "more" opens.
    std::vector<std::wstring> TabsBehindMore() {
        const RECT more = IconAt(24, 0);
        std::vector<std::wstring> titles;
        for (std::size_t item = 0, count = 1; item < count; ++item) {
            ClickMap(CentreOf(more));
            const WindowParts menu = MenuAt(more);
            count = menu.size();
            drive.Click(CentreOf(menu.at(item).rect));
            Idle();
            titles.push_back(ActiveTabTitle());
            View().CloseCallouts();
        }
        return titles;
    }

    std::vector<ComPtr<TestMarkBlock>> blocks;
};

TEST_F(TenBlocksTest, ShowEightIconsAndAMenuOfTheRest) {
    const POINT ring[] = {{0, 0}, {18, -18}, {18, 18}, {-18, 18}, {-18, -18}, {0, -24}, {0, 24}, {-24, 0}};
    for (int number = 1; number <= 8; ++number)
        EXPECT_EQ(FindColour(ColourOf(number)), IconAt(ring[number - 1].x, ring[number - 1].y)) << number;
    EXPECT_EQ(FindColour(ColourOf(9)), kNowhere);
    EXPECT_THAT(TabsBehindMore(), ElementsAre(L"Block9", L"Block10"));
}

TEST_F(TenBlocksTest, OneSwitchedOffGivesUpItsPlaceAlsoAfterARestart) {
    Legend().ToggleState(IdOf(blocks[1]));
    EXPECT_FALSE(blocks[1]->visible);
    EXPECT_THAT(DrawnBlocks(), ElementsAre(1, 3, 4, 5, 6, 7, 8, 9, 10));

    Open();
    ShowHouse();
    AddBlocks();
    EXPECT_FALSE(blocks[1]->visible);
    EXPECT_THAT(DrawnBlocks(), ElementsAre(1, 3, 4, 5, 6, 7, 8, 9, 10));

    blocks.push_back(MarkHouse(11));
    Idle();
    EXPECT_THAT(TabsBehindMore(), ElementsAre(L"Block10", L"Block11"));
}

TEST_F(TenBlocksTest, TheCityMayCloseWithTheMenuOpen) {
    Idle();
    ClickMap(CentreOf(IconAt(24, 0)));
    const HWND menu = WindowFromPoint({IconAt(24, 0).right + 20, IconAt(24, 0).bottom + 20});
    ASSERT_NE(menu, Map().Handle());

    context.reset();
    drive.Settle();
    EXPECT_FALSE(IsWindow(menu));
    blocks[0]->AddRef();
    EXPECT_EQ(blocks[0]->Release(), 1U);
}

} // namespace
