#include "directory/org/OrgArticles.h"

#include "city/City.h"
#include "core/text/Conversion.h"
#include "data/file/vesk_data_file.h"
#include "data/tables/organisations/tbl_org.h"
#include "platform/windows/Windows.h"
#include "testing/ErrorOf.h"
#include "testing/TestFiles.h"
#include "ui/help/CHelpSvc.h"

#include <gtest/gtest.h>

namespace {

TEST(OrgArticles, EachOrganisationOpensItsOwn) {
    City city(AnsiToWide(Testing::SampleTownPath().string()));
    const auto help = std::make_shared<CHelpSvc>();
    const auto title = [&] { return GetWindowTextW(help->GetWindow()); };
    const VeskData::table_set& tables = city.GetDataFile().get_tables();
    const auto& organisations = *tables.get<VeskData::tbl_org>();

    int articles = 0, discounts = 0;
    for (std::uint32_t row = 0; row <= organisations.size() + 1; ++row) {
        if (ShowOrgAdArticle(city, *help, row) && ++articles) {
            EXPECT_EQ(title(), organisations.get_name(row) + L" — Реклама в Velm");
        }
        if (ShowOrgDiscountArticle(city, *help, row) && ++discounts) {
            EXPECT_EQ(title(), L"Скидки: " + organisations.get_name(row) + L" — Реклама в Velm");
        }
    }
    EXPECT_GT(articles, discounts);
    EXPECT_GT(discounts, 0);

    EXPECT_FALSE(help->ShowArticle(tables, 0, L"index.html"));
    EXPECT_FALSE(help->ShowArticle(tables, 2, L""));
    EXPECT_EQ(Testing::ErrorOf([&] { help->ShowArticle(tables, 3, L"index.html"); }), "can't access chm file store");
}

} // namespace
