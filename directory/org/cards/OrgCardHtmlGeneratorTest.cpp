#include "directory/org/cards/OrgCardHtmlGenerator.h"

#include "core/text/Conversion.h"

#include <gmock/gmock.h>

using namespace testing;

namespace {

class OrgCardHtmlGeneratorTest : public Test {
protected:
    std::string Org(CardOrgData card, const wchar_t* name) { return WideToAnsi(generator.Generate(card, name, {})); }
    std::string Filial(const CardFilData& card) {
        return WideToAnsi(generator.RenderFilialCard(card, OrgTemplates::kFilial));
    }

    OrgCardHtmlGenerator generator{nullptr};
};

TEST_F(OrgCardHtmlGeneratorTest, ACouponStandsInTheBubbleOrElseBelowIt) {
    CardOrgData card;
    card.TxtDiscountRef = "vesk_discount:5";
    EXPECT_THAT(Org(card, OrgTemplates::kExpanded), ContainsRegex("<table.*Купон на скидку"));

    card.Microcomment = "Ждём вас";
    EXPECT_THAT(Org(card, OrgTemplates::kExpanded),
                AllOf(ContainsRegex("Ждём вас.*Купон на скидку.*org-bubble-bottom"), Not(HasSubstr("<table"))));
}

TEST_F(OrgCardHtmlGeneratorTest, RubricsAreListedUnderTheHeadingThatFitsTheirNumber) {
    const std::vector<CardRubricData> rubrics{{L"Бары", L"vesk_rb:1"}, {L"Кафе", L"vesk_rb:2"}};
    const Matcher<std::string> texts[] = {
        Not(HasSubstr("деятельности")), HasSubstr("Сфера деятельности:"),
        ContainsRegex("Сферы деятельности:.*>Бары</a>, <a href=\"vesk_rb:2\".*&quot;Кафе&quot;\">Кафе</a>")};
    for (std::size_t count = 0; count <= rubrics.size(); ++count) {
        CardOrgData card;
        card.Rubrics = "the list as one text";
        card.RubricsCount = std::to_string(count);
        card.RubricItems.assign(rubrics.begin(), rubrics.begin() + count);
        EXPECT_THAT(Org(card, OrgTemplates::kExpanded), texts[count]);

        CardFilData branch;
        branch.RubricsCount = std::to_wstring(count);
        branch.Rubrics = card.RubricItems;
        EXPECT_THAT(Filial(branch), texts[count]);
    }
}

TEST_F(OrgCardHtmlGeneratorTest, OnlyAHighlightedCardIsTinted) {
    for (const auto& [name, tint] :
         {std::pair(OrgTemplates::kCollapsed, "org-highlight"), std::pair(OrgTemplates::kExpanded, "org-highlight"),
          std::pair(OrgTemplates::kFirstScreen, "#ffe792")}) {
        CardOrgData card;
        card.Highlight = "0";
        EXPECT_THAT(Org(card, name), Not(HasSubstr(tint)));
        card.Highlight = "1";
        EXPECT_THAT(Org(card, name), HasSubstr(tint));
    }
}

TEST_F(OrgCardHtmlGeneratorTest, ABranchOffTheMapHasNoLinks) {
    CardFilData card;
    card.Address = L"Садовая, 5";
    card.InfocardRef = L"vesk_ic:1";
    EXPECT_THAT(Filial(card), AllOf(HasSubstr("<b>Садовая, 5</b>"), Not(HasSubstr("<a")), Not(HasSubstr("Оплата"))));
}

TEST_F(OrgCardHtmlGeneratorTest, ContactsStayInTheirGroups) {
    const auto line = [](const wchar_t* text) { return CardContactData{text, {}, {}, {}}; };
    CardFilData card;
    card.ContactGroups = {{L"", {line(L"one"), line(L"two")}}, {L"Склад", {line(L"three")}}};
    EXPECT_THAT(Filial(card), ContainsRegex("one</span><span.*two.*margin-top: 10px.*Склад.*three"));
}

TEST_F(OrgCardHtmlGeneratorTest, ReviewsAreOfferedToReadOrToWrite) {
    CardFilData card;
    card.DreskLink = "vesk_wb:site";
    card.DreskReviewCount = 3;
    EXPECT_THAT(Filial(card), Not(HasSubstr("vesk_wb:")));

    card.ShowDreskLink = true;
    EXPECT_THAT(Filial(card), HasSubstr("Читать отзывы (3)"));
    card.DreskReviewCount = 0;
    EXPECT_THAT(Filial(card), HasSubstr("Написать отзыв"));
}

} // namespace
