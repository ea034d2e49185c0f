#include "directory/org/map/CurrentState.h"

#include "api/map/CalloutInternal.h"
#include "api/map/testing/MarksFixture.h"
#include "api/rows/testing/RowTesting.h"
#include "api/util/rasters/RasterSets.h"
#include "directory/org/FoundOrg.h"
#include "map/engine/project/SelectionSetImpl.h"

#include <regex>

namespace {

using namespace VeskCore;
using RowTesting::Numbers;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

// The pins.
constexpr COLORREF kPlain = RGB(23, 121, 138);
constexpr COLORREF kAdvertiser = RGB(0xd9, 0x8a, 0x00);
constexpr COLORREF kOpened = RGB(0x94, 0x78, 0xcf);
constexpr COLORREF kLastOpened = RGB(0x5a, 0x32, 0xa8);

/// It has a hundred firms. The other two are far from it and from each other.
constexpr std::uint32_t kCentre = 190;
constexpr std::uint32_t kCorner = 1149;
constexpr std::uint32_t kOutskirts = 540;

class CurrentStateTest : public MarksFixture {
protected:
    DirectoryOrg::CurrentState& State() const { return GetDirectoryOrg(*context)->GetCurrentState(); }

    /// With a branch in each of the buildings. The one in `unfound` is merely always shown.
    FoundOrg& Find(std::uint32_t organisation, const Numbers& buildings, bool advertiser = false,
                   std::uint32_t unfound = 0) {
        std::vector<VeskData::fil_list_item> branches;
        for (const std::uint32_t building : buildings)
            branches.push_back({.only_always_shown = building != 0 && building == unfound, .map_oid = building});
        return result->Add({.org = organisation, .name = L"Firm", .adv = advertiser, .fils = branches});
    }

    Numbers Selected() const {
        Numbers buildings;
        for (const auto& [key, object] : Map().GetProject().GetSelectionSet().GetLayerSelection(nullptr)->GetObjects())
            buildings.push_back(key.second);
        return buildings;
    }

    /// The colour in the lower part of the pin that stands on the building, if any does.
    COLORREF PinOn(std::uint32_t building) {
        Map().SetHouses3D(false);
        Show(PointOf(building), 2000);
        Idle();
        const POINT tip = OnScreen(PointOf(building));
        return CaptureScreen().At(tip.x, tip.y - 11);
    }

    bool IsInView(std::uint32_t building) const { return Map().GetVisibleExtent().ContainsPoint(PointOf(building)); }

    const std::shared_ptr<OrgSearchResult> result = std::make_shared<OrgSearchResult>();
};

TEST_F(CurrentStateTest, SelectsAndMarksTheBuildingsOfPassingBranches) {
    FoundOrg& plain = Find(1, {kCentre, 0, kCorner, kOutskirts, 1000000}, false, kOutskirts);
    FoundOrg& advertiser = Find(2, {kCentre}, true);
    State().Show(result, false);
    EXPECT_THAT(Selected(), ElementsAre(kCentre, kCorner));
    EXPECT_EQ(PinOn(kCentre), kAdvertiser);
    EXPECT_EQ(PinOn(kCorner), kPlain);
    EXPECT_NE(PinOn(kOutskirts), kPlain);

    advertiser.visible = false;
    plain.passes[2] = false;
    State().OnFiltersApplied();
    EXPECT_THAT(Selected(), ElementsAre(kCentre));
    EXPECT_EQ(PinOn(kCentre), kPlain);
    EXPECT_NE(PinOn(kCorner), kPlain);

    State().Show(nullptr, false);
    EXPECT_THAT(Selected(), IsEmpty());
    EXPECT_NE(PinOn(kCentre), kPlain);
}

TEST_F(CurrentStateTest, MovesTheMapOnlyForASearchWithNothingInView) {
    Find(1, {kCentre, kCorner});
    Show(PointOf(kCentre), 2000);
    State().Show(result, true);
    EXPECT_FALSE(IsInView(kCorner));

    Show(PointOf(kOutskirts), 2000);
    State().Show(result, false);
    EXPECT_FALSE(IsInView(kCentre));
    State().Show(result, true);
    EXPECT_TRUE(IsInView(kCentre) && IsInView(kCorner));
}

TEST_F(CurrentStateTest, APlaceIsInViewOnlyWithItsWholeMark) {
    const RECT map = jqMap::DeviceRectOf(*jqMap::TransformOf(View())), tools = Map().GetToolPanelRect();
    const POINT middle = jqMap::CentreOf(map);
    const struct {
        const char* where;
        POINT house;
        bool raised;
        bool isSeen;
    } cases[] = {
        {"well inside", {middle.x + 90, middle.y}, false, true},
        {"near the top", {middle.x, 40}, false, true},
        {"cut at the top", {middle.x, 10}, false, false},
        {"beyond the top on its roof", {middle.x, 40}, true, false},
        {"cut at the left", {3, middle.y}, false, false},
        {"cut at the right", {map.right - 3, middle.y}, false, false},
        {"under the tools", {tools.left + 8, tools.bottom - 2}, false, false},
        {"beside the tools", {tools.left - 30, tools.bottom}, false, true},
        {"right below the tools", {tools.left + 8, tools.bottom + 40}, false, true},
    };
    Find(1, {kCentre});
    for (const auto& [where, house, raised, isSeen] : cases) {
        State().Show(nullptr, false);
        Map().SetHouses3D(raised);
        Show(PointOf(kCentre), 2000);
        const POINT now = jqMap::MapToDevice(*jqMap::TransformOf(View()), PointOf(kCentre));
        const jqMap::GeoRect before = jqMap::ShiftedExtent(View(), {now.x - house.x, now.y - house.y});
        View().SetExtent(before, {.animate = false});
        State().Show(result, true);
        EXPECT_EQ(Map().GetVisibleExtent().IsEqual(before), isSeen) << where;
        EXPECT_TRUE(jqMap::PointDistance(Centre(), PointOf(kCentre)) < 10000 || isSeen) << where;
    }
}

TEST_F(CurrentStateTest, ShowsAHouseThatWasAskedForEvenWithoutFirms) {
    result->building = kCorner;
    Map().ShowWholeMap();
    State().Show(result, true);
    EXPECT_THAT(Selected(), ElementsAre(kCorner));
    EXPECT_TRUE(IsInView(kCorner));
    EXPECT_NEAR(View().GetCurrentScale(), 5000, 10);

    Show(PointOf(kCorner), 9000);
    Idle();
    ClickMap(OnScreen(PointOf(kCorner)));
    State().Show(result, true);
    EXPECT_NEAR(View().GetCurrentScale(), 9000, 10) << "the user has found it already";
}

TEST_F(CurrentStateTest, EmphasisesOpenCardsAsTheOptionsSay) {
    const FoundOrg &first = Find(1, {kCentre}, true), &last = Find(2, {kCorner});
    State().Show(result, false);
    result->openCards = {&first, &last};
    State().OnOpenCardsChanged();

    const struct {
        bool opened, lastOpened;
        COLORREF first, last;
    } cases[] = {{false, true, kAdvertiser, kLastOpened},
                 {true, true, kOpened, kLastOpened},
                 {true, false, kOpened, kOpened},
                 {false, false, kAdvertiser, kPlain}};
    for (const auto& options : cases) {
        State().SetHighlight(options.opened, options.lastOpened);
        EXPECT_EQ(PinOn(kCentre), options.first) << options.opened << options.lastOpened;
        EXPECT_EQ(PinOn(kCorner), options.last) << options.opened << options.lastOpened;
    }
}

TEST_F(CurrentStateTest, ShowsTheLogosOfTheRubricThatWasSearchedFor) {
    constexpr std::uint32_t kPharmacies = 38;
    const auto showsLogos = [&] { return Layer(MapView::m_cstrLayNameLogo).IsVisible(false) != 0; };
    result->rubric = kPharmacies;
    State().Show(result, false);
    EXPECT_TRUE(showsLogos());

    State().Show(std::make_shared<OrgSearchResult>(), false);
    EXPECT_FALSE(showsLogos());
}

/// A plug-in's block that heads the tab with the organisations that it is given.
class ChoosingBlock final : public ExtendedObject<TestMarkBlock, IMapInfoDirOrgFilter> {
public:
    ChoosingBlock() : ExtendedObject(L"Chosen", RGB(250, 0, 250)) {}

    HRESULT Check(IDataRow* row, VARIANT_BOOL inSelection, VARIANT_BOOL* passes) override {
        const std::uint32_t organisation = RowTesting::IndexOf(row);
        if (inSelection)
            toldAsFound.push_back(organisation);
        *passes = VARIANT_TRUE;
        return answers.contains(organisation) ? answers[organisation] : S_FALSE;
    }
    HRESULT GetOrgIcon(IDataRow*, VARIANT_BOOL, BSTR*) override { return E_NOTIMPL; }
    HRESULT get_Title(BSTR* title) override {
        return ApiResult(title, [] { return std::wstring(L"Mine &amp; yours"); });
    }
    HRESULT get_TitleIcon(BSTR* icon) override {
        return ApiResult(icon, [] { return std::wstring(L"star"); });
    }
    HRESULT get_Images(IRasterSet** images) override {
        return ApiResult(images, [] {
            const auto set = VeskUtil::CreateRasterSet();
            Tell(set, &IRasterSetEdit::Add, L"star", MakePlainRaster(0));
            return set;
        });
    }

    std::map<std::uint32_t, HRESULT> answers;
    Numbers toldAsFound;
};

class OrganisationsTabTest : public CurrentStateTest {
protected:
    OrganisationsTabTest() {
        Map().SetHouses3D(false);
        Show(PointOf(kCentre), 2000);
    }

    ComPtr<IMapInfoController> Controller() const {
        IMap2* const map = &Map().GetMapCOMObject();
        return Ask(Ask(map, &IMap::get_MapInfoControllers).As<IMapInfoControllers2>(),
                   &IMapInfoControllers2::FindMapInfoController, L"Vesk.MapInfo.DirOrg");
    }

    /// Clicks that far above the building's point, and gives the text of the tab that opens.
    std::wstring ClickAbove(int pixels) {
        Idle();
        const POINT tip = OnScreen(PointOf(kCentre));
        ClickMap({tip.x, tip.y - pixels});
        EXPECT_EQ(ActiveTabTitle(), L"Организации");
        return ActiveTab().As<Private::ICalloutTabInternal>()->GetBodyHtml();
    }

    /// The organisations that the text links to, in its order.
    static Numbers LinksOf(const std::wstring& html) {
        const std::wregex link(L"vesk_mapinfo_org:(\\d+)");
        Numbers organisations;
        for (std::wsregex_iterator match(html.begin(), html.end(), link), end; match != end; ++match)
            organisations.push_back(std::stoul((*match)[1]));
        return organisations;
    }

    static std::wstring FirstPartOf(const std::wstring& html) { return html.substr(0, html.find(L"Другие")); }

    const Numbers firms = RowTesting::TownFixture::DumpedIndex("map_to_org").at(kCentre);
};

TEST_F(OrganisationsTabTest, ListsTheFoundFirmsAndThenTheOthers) {
    Find(firms[7], {kCentre, kCentre});
    Find(firms[2], {kCentre}, true);
    Find(firms[4], {kCorner});
    State().Show(result, false);

    const std::wstring html = ClickAbove(16), found = FirstPartOf(html);
    EXPECT_THAT(found, HasSubstr(L"Найденные организации"));
    EXPECT_THAT(LinksOf(found), ElementsAre(firms[2], firms[7]));
    EXPECT_LT(found.find(L"vesk:mapinfo_a"), found.find(L"vesk:mapinfo_n"));
    EXPECT_THAT(LinksOf(html), testing::UnorderedElementsAreArray(firms));
}

TEST_F(OrganisationsTabTest, FirmsWithDiscountsLead) {
    const auto current = [](std::uint32_t firm) { return firm == 5 || firm == 65 || firm == 149 || firm == 185; };
    for (const auto& [building, there] : RowTesting::TownFixture::DumpedIndex("map_to_org")) {
        const auto discounter = std::ranges::find_if(there, current);
        if (discounter == there.end() || discounter == there.begin())
            continue;

        const auto callout = Map().ShowObjectCallout(MapView::m_cstrLayNameHouse, building);
        const auto tab = callout.As<Private::ICalloutInternal>()->GetTabList().back().tab;
        const std::wstring html = tab.As<Private::ICalloutTabInternal>()->GetBodyHtml();
        EXPECT_EQ(LinksOf(html).at(0), *discounter);
        EXPECT_THAT(html, Not(HasSubstr(L"<h3>"))) << "nothing was searched for";
        return;
    }
    FAIL() << "the town has no such building";
}

TEST_F(OrganisationsTabTest, ANameOpensItsCardWhateverItHolds) {
    Map().ShowObjectCallout(MapView::m_cstrLayNameHouse, kCentre);
    Tell(Controller(), &IMapInfoController::OnTabAction, ActiveTab(), L"vesk_mapinfo_org:224");

    const DirectoryCollection& directories = context->GetDirectoryCollection();
    EXPECT_THAT(directories.GetSearchCaption(), HasSubstr(L"Название: Рога & \"Копыта\" <Люкс>"));
    EXPECT_THAT(directories.MakeSearchDescriptionText(false), HasSubstr(L"Рога & \"Копыта\" <Люкс>"));
    EXPECT_EQ(directories.GetActivePageCells()->size(), 2U) << "the card, and the offer of feedback";
}

TEST_F(OrganisationsTabTest, AClickedBlockOfAPlugInChoosesTheFirstFirms) {
    Find(firms[0], {kCentre});
    State().Show(result, false);

    const auto block = MakeObject<ChoosingBlock>();
    block->answers = {{firms[5], S_OK}, {firms[6], E_FAIL}};
    block->controller = Controller();
    Tell(InfoLayer(), &IMapInfoLayer::Register, block);
    Tell(block->filler, &IMapInfoLayerFiller::AddByID, kCentre);

    // Its icon is above the pin.
    const std::wstring html = ClickAbove(48);
    EXPECT_THAT(FirstPartOf(html), HasSubstr(L"Mine &amp; yours"));
    EXPECT_THAT(LinksOf(FirstPartOf(html)), ElementsAre(firms[5]));
    EXPECT_EQ(LinksOf(html).size(), firms.size());
    EXPECT_THAT(block->toldAsFound, ElementsAre(firms[0]));
    EXPECT_TRUE(Ask(Ask(ActiveTab(), &ICalloutTab::get_Images), &IRasterSet::get_Raster, L"star"));

    View().CloseCallouts();
    EXPECT_THAT(LinksOf(FirstPartOf(ClickAbove(16))), ElementsAre(firms[0]));

    const auto tab = ActiveTab();
    context.reset();
    EXPECT_EQ(block->controller->OnTabAction(tab.Get(), Bstr(L"vesk_mapinfo_org:1").Get()), E_FAIL);
}

} // namespace
