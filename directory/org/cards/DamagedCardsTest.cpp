#include "api/util/rasters/RasterSets.h"
#include "data/testing/TestCity.h"
#include "directory/org/testing/OrgFixture.h"
#include "map/view/testing/TestMap.h"
#include "search/writer/CityDictionary.h"

using namespace testing;
using namespace VeskCore;

namespace {

constexpr std::uint32_t kNoSuchRow = 9999;
constexpr const wchar_t* kWeek = LR"(<s><day label="Mon"><working_hours from="9:00" to="18:00"/></day></s>)";

const VeskData::byte_string kNoPicture = {0x89, 'P', 'N', 'G', 1, 2, 3};

auto Has(const wchar_t* part) {
    return HasSubstr(std::wstring(part));
}

/// A city of one firm, which the test fills before it opens it.
class DamagedCardsTest : public OrgFixture {
protected:
    DamagedCardsTest() {
        for (const char* required : {"fil", "fil_contact", "fil_rub", "org_rub", "rub1", "rub2", "rub3"})
            content.tables.table(required);

        Add("org", {{"name", L"Фирма"}, {"id", 1}});
        Add("org_firstpage", {{"org", 1}});
        Add("city", {});
        Add("street", {{"city", 1}, {"name", L"Мира"}});
        Add("address_elem", {{"street", 1}, {"building", L"7"}});
    }

    std::uint32_t Add(std::string_view table, std::initializer_list<VeskData::named_cell> cells) {
        return content.tables.table(table).add_row(cells);
    }

    std::uint32_t AddBranch(const wchar_t* office, std::uint32_t schedule = 0) {
        return Add("fil", {{"org", 1}, {"office", office}, {"wrk_time", schedule}, {"real_fil", true}});
    }

    void OpenContent() {
        content.parts[std::string(VeskData::kMapPart)] = jqMap::TestMap().Write();
        content.aligned_data = UniSearch::Dictionary::CompileCityDictionary(content.tables);
        OpenCity(VeskData::ScratchDataFile(encode_data_file(content)));
    }

    Card OpenCard() {
        OpenContent();
        Find({{L"vesk_org_idx", 1}});
        return Cards().at(0);
    }

    VeskData::data_file_content content{.header = {.bd = 41000, .name = L"Город"}};
};

TEST_F(DamagedCardsTest, ADamagedScheduleCostsOnlyItsHours) {
    AddBranch(L"whole", Add("wrk_time", {{"schedule", kWeek}}));
    AddBranch(L"cut off", Add("wrk_time", {{"schedule", L"<s><day"}}));
    AddBranch(L"odd day", Add("wrk_time", {{"schedule", LR"(<s><day label="mon"/></s>)"}}));
    AddBranch(L"no row", kNoSuchRow);

    const std::wstring html = ContentOf(OpenCard());
    EXPECT_THAT(html, AllOf(Has(L"whole"), Has(L"cut off"), Has(L"odd day"), Has(L"no row"), Has(L"vesk_wtb:1")));
    EXPECT_EQ(Occurrences(html, L"vesk_wtb:"), 1u);
}

TEST_F(DamagedCardsTest, ADamagedBannerGivesWayToTheNameAndAPaymentGetsThePlainPicture) {
    content.tables.table("org").set(1, {"ad_banner", Add("org_banner", {{"pict", kNoPicture}})});
    content.tables.table("org").set(1, {"ad_banner_warning", Add("ad_warnings", {{"warning", L"Осторожно"}})});
    const std::uint32_t cash = Add("payment_type", {{"code", L"cash"}, {"name", L"Наличные"}, {"pict", kNoPicture}});
    Add("fil_payment", {{"fil", AddBranch(L"1")}, {"payment", cash}});
    OpenContent();

    const Card card = Cards().at(0);
    EXPECT_THAT(ContentOf(card), AllOf(Has(L"Фирма"), Not(Has(L"vesk:banner")), Not(Has(L"Осторожно"))));

    const auto images = VeskUtil::ReadImageMap(Ask(card, &IDirectoryHTMLViewCellController::get_Images));
    EXPECT_EQ(images->Get(L"vesk:payment:cash")->GetDataSize(), images->Get(L"payment.png")->GetDataSize());
}

TEST_F(DamagedCardsTest, LinksToRowsThatTheFileLacksLeaveTheRestOfTheCard) {
    const std::uint32_t rubric = Add("rub3", {{"name", L"Аптеки"}});
    for (const std::uint32_t row : {rubric, kNoSuchRow})
        Add("org_rub", {{"org", 1}, {"rub", row}});

    auto& addresses = content.tables.index("fil_to_addrelem");
    addresses.add(AddBranch(L"whole"), 1);
    addresses.add(AddBranch(L"no address"), kNoSuchRow);
    addresses.add(AddBranch(L"no house"), Add("address_elem", {{"street", 1}, {"map_oid", kNoSuchRow}}));
    addresses.add(AddBranch(L"no street"), Add("address_elem", {{"street", kNoSuchRow}, {"building", L"8"}}));

    const std::uint32_t branch = AddBranch(L"no rest");
    Add("payment_type", {{"code", L"cash"}});
    Add("ad_discounts", {{"header", L"Скидка"}});
    Add("fil_payment", {{"fil", branch}, {"payment", kNoSuchRow}});
    Add("fil_rub", {{"fil", branch}, {"rub", kNoSuchRow}});
    Add("fil_contact", {{"fil", branch}, {"type", 'p'}, {"phone", L"5551234"}, {"ph_format", kNoSuchRow}});
    content.tables.index("fil_to_discounts").add(branch, kNoSuchRow);

    const Card card = OpenCard();
    const auto rest = AllOf(Has(L"Аптеки"), Has(L"Мира"), Has(L"whole"), Has(L"no address"), Has(L"no street"),
                            Has(L"no house"), Has(L"no rest"), Has(L"5551234"));
    EXPECT_THAT(ContentOf(card), rest);
    EXPECT_THAT(Ask(card, &IDirectoryClipboardViewCellController::MakeClipboardContentText), rest);
}

TEST_F(DamagedCardsTest, ACityWithoutBranchRubricsHasCards) {
    content.tables.tables.erase("fil_rub");
    Add("org_rub", {{"org", 1}, {"rub", Add("rub3", {{"name", L"Аптеки"}})}});
    AddBranch(L"whole");
    EXPECT_THAT(ContentOf(OpenCard()), AllOf(Has(L"Аптеки"), Has(L"whole")));
}

TEST_F(DamagedCardsTest, AThemeWithoutTemplatesGivesThePlainFirstPage) {
    Add("start_org_group", {{"description", L"Тема"}, {"template_path", L"lost"}});
    Add("start_org_group_org", {{"start_org_group", 1}, {"org", 1}});
    Add("start_org_group_rub", {{"start_org_group", 1}, {"rub3", kNoSuchRow}});
    OpenContent();

    ASSERT_THAT(Cells(), SizeIs(1));
    EXPECT_THAT(ContentOf(Cells().at(0)), Has(L"Фирма"));
}

} // namespace
