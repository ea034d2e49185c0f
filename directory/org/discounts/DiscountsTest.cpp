#include "api/rows/testing/RowTesting.h"
#include "directory/org/discounts/DiscountsHtmlBuilder.h"
#include "directory/org/discounts/DiscountsImages.h"
#include "directory/org/discounts/DiscountsNavigator.h"
#include "ui/html/archive/ZipArchive.h"

namespace {

using namespace Discounts;
using RowTesting::Numbers;
using testing::AllOf;
using testing::HasSubstr;
using testing::Not;

/// An organisation with three branches, of which the second has an address. There are five discounts to list.
struct DiscountsTest : RowTesting::SmallCityFixture {
    DiscountsTest() {
        for (int branch = 1; branch <= 3; ++branch)
            Add("fil", {{"org", 1}});
        Add("city", {});
        Add("street", {{"name", L"Мира"}});
        Add("address_elem", {{"street", 1}, {"building", L"7"}});
        List("fil_to_addrelem", 2, {1});

        Add("ad_discounts", {{"header", L"1 < 2"}, {"promocode", L"0"}, {"conditions", L"<i>"}, {"pict", 1}});
        Add("ad_discounts", {{"header", L"Web"}, {"web_coupon_href", L"http://a.example/?b=\"&c"}});
        for (const wchar_t* header : {L"Third", L"Fourth", L"Fifth"})
            Add("ad_discounts", {{"header", header}});
    }

    void List(std::string_view index, std::uint32_t key, const Numbers& values) {
        for (const std::uint32_t value : values)
            content.tables.index(index).add(key, value);
    }

    /// "org", "fil 2", "details 3" or, without a way back, "only 3".
    static std::string Describe(const DiscountsNavigator& navigator) {
        if (const auto* page = std::get_if<FilDiscountsPage>(&navigator.GetPage()))
            return std::string("fil ").append(std::to_string(page->branch));
        if (const auto* page = std::get_if<DiscountDetailsPage>(&navigator.GetPage()))
            return std::string(page->backEnabled ? "details " : "only ").append(std::to_string(page->discount.id));
        return "org";
    }

    std::string FirstPage(std::uint32_t branch) { return Describe(DiscountsNavigator(Context().GetCity(), 1, branch)); }

    const std::shared_ptr<HtmlUi::ZipArchivePathAdapter> folder =
        HtmlUi::GetResourceArchive().GetAdapter(L"DiscountsUI/", nullptr);
    const DiscountsHtmlBuilder builder{*folder};
};

TEST_F(DiscountsTest, TheOnlyDiscountOpensAtOnce) {
    List("fil_to_discounts", 2, {3});
    EXPECT_EQ(FirstPage(0), "only 3");
    EXPECT_EQ(FirstPage(2), "only 3");
    EXPECT_EQ(FirstPage(1), "fil 1");
    EXPECT_THAT(DiscountsNavigator(Context().GetCity(), 1, 0).RenderPage(builder),
                AllOf(HasSubstr(L"Мира"), Not(HasSubstr(L"\"Back\""))));
    EXPECT_THROW(DiscountsNavigator(Context().GetCity(), 99, 0), std::exception);
}

TEST_F(DiscountsTest, BackLeadsToTheListThatLedToTheDetails) {
    List("org_to_discounts", 1, {1});
    List("fil_to_discounts", 2, {3, 4});
    List("fil_to_discounts", 3, {5});

    DiscountsNavigator navigator(Context().GetCity(), 1, 2);
    EXPECT_EQ(Describe(navigator), "fil 2");
    navigator.ShowDetails(1, true);
    EXPECT_EQ(Describe(navigator), "details 1");
    EXPECT_TRUE(navigator.GoBack());
    EXPECT_FALSE(navigator.GoBack());
    EXPECT_EQ(Describe(navigator), "fil 2");

    navigator.ShowAll();
    navigator.ShowDetails(99, true);
    EXPECT_EQ(Describe(navigator), "details 0");
    navigator.GoBack();
    EXPECT_EQ(Describe(navigator), "org");

    DiscountsNavigator ofLoneDiscount(Context().GetCity(), 1, 3);
    EXPECT_EQ(Describe(ofLoneDiscount), "details 5");
    ofLoneDiscount.GoBack();
    EXPECT_EQ(Describe(ofLoneDiscount), "org");
}

TEST_F(DiscountsTest, ListsShowEachDiscountUnderItsBranch) {
    List("org_to_discounts", 1, {1});
    List("fil_to_discounts", 2, {3, 4});
    List("fil_to_discounts", 3, {5});

    const std::wstring all = DiscountsNavigator(Context().GetCity(), 1, 0).RenderPage(builder);
    std::size_t place = 0;
    for (const wchar_t* text : {L"Рога &amp; &lt;Копыта&gt;", L"\"DiscountDetails:1\">1 &lt; 2",
                                L"discount_picture1.png", L"Мира", L"Third", L"Fourth", L"Филиал без адреса", L"Fifth"})
        ASSERT_NE(place = all.find(text, place), all.npos) << WideToAnsi(text);
    EXPECT_THAT(all, Not(HasSubstr(L"discount_picture0")));

    EXPECT_THAT(DiscountsNavigator(Context().GetCity(), 1, 2).RenderPage(builder),
                AllOf(HasSubstr(L"Рога &amp;"), HasSubstr(L"Fourth"), HasSubstr(L"1 &lt; 2"),
                      HasSubstr(L"\"AllDiscounts\""), Not(HasSubstr(L"Fifth"))));
}

TEST_F(DiscountsTest, DetailsEscapeEachTextOnce) {
    DiscountsNavigator navigator(Context().GetCity(), 1, 0);
    EXPECT_THAT(navigator.RenderPage(builder), HasSubstr(L"нет скидок"));
    EXPECT_EQ(navigator.RenderPrintPage(builder), L"");

    navigator.ShowDetails(1, true);
    const auto hasTexts = AllOf(HasSubstr(L"1 &lt; 2"), HasSubstr(L"Рога &amp; &lt;Копыта&gt;"),
                                HasSubstr(L"&lt;i&gt;"), HasSubstr(L"<b>0</b>"));
    EXPECT_THAT(navigator.RenderPage(builder), AllOf(hasTexts, HasSubstr(L"\"Back\""), Not(HasSubstr(L"на сайте"))));
    EXPECT_THAT(navigator.RenderPrintPage(builder), AllOf(hasTexts, Not(HasSubstr(L"<a "))));

    navigator.ShowDetails(2, true);
    EXPECT_THAT(navigator.RenderPage(builder), HasSubstr(L"href=\"http://a.example/?b=&quot;&amp;c\""));
}

TEST_F(DiscountsTest, TheSiteOfACouponIsAWholeAddress) {
    constexpr std::pair<const wchar_t*, const wchar_t*> kSites[] = {{L"https://a.example/1", L"https://a.example/1"},
                                                                    {L"www.a.example/1", L"http://www.a.example/1"},
                                                                    {L"//a.example/1", L"http://a.example/1"},
                                                                    {L"PrintDiscount", L"http://PrintDiscount"}};
    DiscountDetailsPage page;
    for (const auto& [site, address] : kSites) {
        page.discount.Link = page.discount.LinkAlias = site;
        EXPECT_THAT(builder.RenderDetailsPage(page),
                    HasSubstr(L"<a href=\"" + std::wstring(address) + L"\">" + site + L"</a>"));
    }
    page.discount.Link = L"file:///bin/sh";
    EXPECT_THAT(builder.RenderDetailsPage(page), Not(HasSubstr(L"на сайте")));
}

TEST_F(DiscountsTest, OnlyAWholeNumberNamesADiscount) {
    EXPECT_EQ(ParseDiscountDetailsLink(MakeDiscountDetailsLink(42)), 42U);
    for (const wchar_t* text : {L"DiscountDetails:", L"DiscountDetails:4x", L"DiscountDetails: 4", L"Back"})
        EXPECT_EQ(ParseDiscountDetailsLink(text), 0U);
}

TEST_F(DiscountsTest, APictureThatIsDamagedCountsAsMissing) {
    const auto png = folder->Images()->Get(L"discount.png");
    Add("discount_picture", {{"pict", VeskData::byte_string(png->GetData(), png->GetData() + png->GetDataSize())}});
    Add("discount_picture", {{"pict", VeskData::byte_string(png->GetData(), png->GetData() + 20)}});

    DiscountsImages images(Context().GetCity());
    EXPECT_TRUE(images.Get(L"discount_picture1.png"));
    for (const wchar_t* name : {L"discount_picture0.png", L"discount_picture2.png", L"discount_picture3.png", L"a.png"})
        EXPECT_FALSE(images.Get(name));
}

} // namespace
