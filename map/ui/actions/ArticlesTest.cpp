#include "app/view/BaseViewThreadContext.h"
#include "city/City.h"
#include "core/text/Conversion.h"
#include "data/file/vesk_data_file.h"
#include "data/tables/organisations/tbl_org.h"
#include "map/ui/MapObjectInfoActions.h"
#include "map/ui/actions/HelpRefCache.h"
#include "platform/sync/Clock.h"
#include "platform/sync/WallClock.h"
#include "platform/windows/Windows.h"
#include "testing/ErrorOf.h"
#include "testing/TestFiles.h"
#include "ui/help/CHelpRefFile.h"
#include "ui/help/CHelpSvc.h"

#include <gmock/gmock.h>

using namespace std::chrono_literals;

namespace {

TEST(Articles, EachOrganisationOpensItsOwn) {
    BaseViewThreadContext context(AnsiToWide(Testing::SampleTownPath().string()));
    MapObjectInfoActions& actions = context.GetMapObjectInfoActions();
    const auto title = [&] { return GetWindowTextW(context.GetHelp()->GetWindow()); };
    const auto& organisations = *context.GetCity().GetDataFile().get_tables().get<VeskData::tbl_org>();

    int articles = 0, discounts = 0;
    for (std::uint32_t row = 0; row <= organisations.size() + 1; ++row) {
        if (actions.ShowOrgAdArticle(row) && ++articles) {
            EXPECT_EQ(title(), organisations.get_name(row) + L" — Реклама в Velm");
        }
        if (actions.ShowOrgDiscountArticle(row) && ++discounts) {
            EXPECT_EQ(title(), L"Скидки: " + organisations.get_name(row) + L" — Реклама в Velm");
        }
    }
    EXPECT_GT(articles, discounts);
    EXPECT_GT(discounts, 0);

    EXPECT_FALSE(actions.ShowHelpTopic(0, L"index.html"));
    EXPECT_FALSE(actions.ShowHelpTopic(2, L""));
    EXPECT_EQ(Testing::ErrorOf([&] { actions.ShowHelpTopic(3, L"index.html"); }), "can't access chm file store");
}

TEST(HelpRefCache, DropsOnlyOldFilesAndThoseOfTheFuture) {
    const VirtualClock clock;
    const WallTime start = GetWallClock();
    HelpRefCache cache;
    std::map<std::uint32_t, std::weak_ptr<CHelpRefFile>> files;
    const auto keptAfterInserting = [&](std::uint32_t id, std::chrono::seconds time) {
        SetWallClock(start + time);
        auto file = std::make_shared<CHelpRefFile>("");
        files[id] = file;
        cache.Insert(id, std::move(file));

        std::string kept;
        for (const auto& [number, each] : files)
            kept += each.expired() ? "" : std::to_string(number);
        return kept;
    };

    keptAfterInserting(1, 0s);
    keptAfterInserting(2, 10s);
    EXPECT_EQ(keptAfterInserting(3, 20s), "123");
    EXPECT_TRUE(cache.Find(1));
    EXPECT_EQ(keptAfterInserting(4, 615s), "134");
    EXPECT_EQ(keptAfterInserting(5, 5000s), "45");
    EXPECT_EQ(keptAfterInserting(6, 1000s), "46");
    EXPECT_FALSE(cache.Find(5));
}

} // namespace
