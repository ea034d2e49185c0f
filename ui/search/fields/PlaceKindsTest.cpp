#include "api/util/values/CriteriaSet.h"
#include "city/City.h"
#include "city/search/UniSearchClientCustomized.h"
#include "directory/mapobj/SearchWorker.h"
#include "map/ui/RouteSearchState.h"
#include "ui/search/VeskMainSearchRibbonGroup.h"
#include "ui/search/items/IMainSearchGroupItem.h"
#include "ui/search/routes/RibbonRouteStopSearchCtrl.h"
#include "ui/search/routes/RoutePointItems.h"
#include "ui/search/testing/SearchGroupFixture.h"

namespace {

using Items = std::vector<std::shared_ptr<UniSearchItemBase>>;

/// The sample town has rows of every kind.
class PlaceKindsTest : public SearchGroupFixture {
protected:
    RibbonSearchControl& MainField(UINT id) const {
        return dynamic_cast<RibbonSearchControl&>(*context->GetMainSearchGroup()->FindControl(id));
    }

    RibbonSearchControl& RouteField(const wchar_t* tag) const {
        VeskRibbonTab& tab = *Ribbon().TabByTag(VeskMainRibbonBar::kSearchTabTag);
        auto& group = dynamic_cast<VeskSearchGroup&>(*tab.GroupByTag(L"Vesk.Search.Route"));
        return dynamic_cast<RibbonSearchControl&>(ControlOf(group, tag));
    }

    /// What the field offers for the titles of the kind's first rows. Some of these may not be on the map.
    Items ItemsOf(RibbonSearchControl& field, const PlaceKind& kind) const {
        constexpr std::uint32_t kEnough = 20;
        UniSearchContext& search = *context->GetCity().GetUniSearchData().GetContext();
        const UniSearchContext::Table table = search.GetTable(MakeResultKindKey(kind.table));
        Items items;
        for (std::uint32_t row = 1; row <= std::min(kEnough, table->RowCount()); ++row) {
            const auto title = search.GetResultTranslator().Translate({{.table = table, .row = row}}).at(0).GetTitle();
            for (const PopupCtrlItemPtr& item : field.GetResults(field.GetBehavior()->GetSearchClient()->Search(title)))
                if (const auto found = std::dynamic_pointer_cast<UniSearchItemBase>(item);
                    found && &found->GetKind() == &kind && found->GetRowId() == row)
                    items.push_back(found);
        }
        return items;
    }

    /// Whether the page of map objects lists what the row stands for.
    bool IsMapObject(const UniSearchItemBase& item) const {
        const auto criteria = VeskUtil::CreateCriteriaSet();
        return dynamic_cast<const IMainSearchGroupItem&>(item).FillCriteria(criteria.Get()) &&
               !SearchWorker(context->GetCity(), criteria).Run().empty();
    }
};

TEST_F(PlaceKindsTest, WhatOffersAllAndTheOtherFieldsPlaces) {
    RibbonSearchControl* const fields[] = {&MainField(32831), &RouteField(L"Vesk.Search.Route.Start"),
                                           &RouteField(L"Vesk.Search.Route.Finish")};
    for (const PlaceKind& kind : PlaceKinds()) {
        EXPECT_FALSE(ItemsOf(MainField(32830), kind).empty()) << kind.table;
        for (RibbonSearchControl* field : fields)
            EXPECT_EQ(!ItemsOf(*field, kind).empty(), kind.isPlace) << kind.table;
    }
}

TEST_F(PlaceKindsTest, EachBecomesAPointOfTheRouteAndACard) {
    RouteStopList& list = context->GetRouteSearchState().GetStopList();
    for (const PlaceKind& kind : PlaceKinds()) {
        if (kind.isPlace) {
            const auto item = ItemsOf(RouteField(L"Vesk.Search.Route.Start"), kind).at(0);
            dynamic_cast<const IUniSearchRouteSettingsItem&>(*item).Apply(list, 0, item->GetText());
            EXPECT_TRUE(list.GetEntry(0).HasPoint()) << kind.table;
        }
        EXPECT_EQ(IsMapObject(*ItemsOf(MainField(32830), kind).at(0)), kind.isPlace) << kind.table;
    }
}

} // namespace
