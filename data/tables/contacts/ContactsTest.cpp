#include "core/links/ProductAddresses.h"
#include "data/query/free_filters.h"
#include "data/tables/contacts/contact_tables.h"
#include "data/tables/contacts/phone_text.h"
#include "data/testing/TestCity.h"

#include <gtest/gtest.h>
#include <random>

namespace VeskData {
namespace {

using Rows = std::vector<std::uint32_t>;

Rows PassingRows(qit_table_filter& scan) {
    Rows rows;
    for (bool found = scan.first(); found; found = scan.next())
        rows.push_back(scan.row());
    return rows;
}

TEST(PhoneText, NumbersAreNormalisedAndLaidOut) {
    const struct {
        std::wstring number, layout, normal, formatted;
    } cases[] = {
        {L"+7 (123) 456-78-90", L"000-00-00", L"+7 (123) 4567890", L"+7 (123) 456-78-90"},
        {L"8 (123) 4567890", L"0-000-000-00-00", L"(123) 4567890", L"(123) 456-78-90"},
        {L"тел. +7(1 2)", L"0-0", L"+7 (12)", L"+7 (12)"},
        {L"+7 123 456", L"", L"+7 123456", L"+7 123456"},
        {L"+7 (123", L"0-0", L"+7 123", L"+7 12-3"},
        {L"+7123", L"00-00", L"+7123", L"+71-23"},
        {L"4567890", L"00-00", L"4567890", L"45678-90"},
        {L"12+3 (доб.) 4", L"/00.", L"1234", L"12/34."},
        {L"нет", L"00-00", L"", L""},
    };
    for (const auto& [number, layout, normal, formatted] : cases) {
        EXPECT_EQ(normalize_phone(number), normal);
        EXPECT_EQ(format_phone(number, layout), formatted);
    }
    EXPECT_EQ(format_phone_html(L"(123) 45678", L"000-00"), L"(123)&nbsp;456&minus;78");
}

TEST(PhoneText, TypedSeparatorsCount) {
    const struct {
        std::wstring typed, layout;
        bool matches;
    } cases[] = {{L"", L"", true},           {L"234", L"00-00", true},     {L"812", L"", false},
                 {L"12-3", L"00-00", true},  {L"12-3", L"000-0", false},   {L"(812)123", L"00-00", true},
                 {L"+7812", L"00-00", true}, {L"812 123", L"00-00", true}, {L"4A", L"0A", true}};
    for (const auto& [typed, layout, matches] : cases)
        EXPECT_EQ(filter_phone(typed).match(L"+7 (812) 1234", layout), matches) << WideToUtf8(typed);
}

TEST(PhoneText, AWholeNumberIsFoundInItsAreaAlone) {
    for (const std::wstring typed : {L"8121234567", L"88121234567", L"78121234567"}) {
        EXPECT_TRUE(filter_phone(typed).match(L"+7 (812) 123-45-67", L"000-00-00"));
        EXPECT_FALSE(filter_phone(typed).match(L"+7 (813) 123-45-67", L"000-00-00"));
    }
}

class Contacts : public testing::Test, protected TestCity {
protected:
    Contacts() {
        Table("org").add_row({});
        Table("fil").add_row({{"org", 1}, {"http", L"a.example"}});
        Table("fil").add_row({{"org", 1}});
        Table("fil").add_row({{"org", 1}, {"http", L"c.example"}, {"mailto", L"c@example"}});
    }

    std::wstring Card(std::uint32_t fil) {
        const auto contacts = open_contact_query(Tables());
        std::wstring card;
        for (bool found = contacts->find(fil); found; found = contacts->next())
            card += static_cast<wchar_t>(contacts->type()) + (L':' + contacts->phone()) + contacts->eaddr() +
                    contacts->ph_ext() + contacts->comment() + L' ';
        return card;
    }
};

TEST_F(Contacts, ComeFromTheNewestTableThatTheFileHas) {
    EXPECT_EQ(Card(3), L"w:c.example m:c@example ");

    Table("fil_phone").add_row({{"fil", 1}, {"phone", L"11"}, {"comment", L"касса"}});
    Table("fil_phone").add_row({{"fil", 1}, {"phone", L"22"}, {"type", 5}});
    Reopen();
    EXPECT_EQ(Card(1), L"p:11касса f:22 w:a.example ");
    EXPECT_EQ(Card(2) + Card(4), L"");

    Table("fil_contact").add_row({{"fil", 2}, {"type", 'p'}, {"phone", L"33"}, {"ph_ext", L"#4"}});
    Table("fil_contact").add_row({{"fil", 2}, {"type", 's'}, {"eaddr", L"kassa"}});
    Table("fil_contact").add_row({{"fil", 3}, {"type", 'i'}});
    Reopen();
    EXPECT_EQ(Card(1) + Card(2), L"p:33#4 s:kassa ");
}

// The low bytes of Cyrillic letters look like digits to the quick pass over the raw data.
TEST_F(Contacts, ThePhoneFilterMissesNoNumberHoweverItIsWritten) {
    std::mt19937 random(1);
    const auto anyText = [&](std::wstring_view characters, std::size_t length) {
        std::wstring text(length, L' ');
        std::ranges::generate(text, [&] { return characters[random() % characters.size()]; });
        return text;
    };
    const std::uint32_t rows = 500;
    for (std::uint32_t row = 1; row <= rows; ++row) {
        const std::wstring phone = anyText(row % 5 ? L"123123123-+( )" : L"123-бвг", random() % (row % 50 ? 12 : 200));
        Table("fil_contact").add_row({{"fil", row}, {"phone", phone}, {"ph_format", 1}});
    }
    Table("phone_format").add_row({});

    for (const std::wstring layout : {L"00-00", L"0-2-00"}) {
        Table("phone_format").set(1, {"format", layout});
        Reopen();
        for (int question = 0; question < 100; ++question) {
            const std::wstring typed = anyText(L"123123-", 1 + random() % 6);
            Rows expected;
            for (std::uint32_t row = 1; row <= rows; ++row)
                if (filter_phone(typed).match(Table("fil_contact").text(row, "phone"), layout))
                    expected.push_back(row);
            qit_table_filter scan(Get<tbl_fil_contact>());
            Get<tbl_fil_contact>().add_contact_phone_filter(scan, typed);
            ASSERT_EQ(PassingRows(scan), expected) << WideToUtf8(typed);
        }
    }
}

TEST_F(Contacts, TheWrappingOfAWebAddressIsNotSearched) {
    const std::wstring redirect = GetProductAddress(ProductAddress::RedirectHost);
    for (const std::wstring& address : {redirect + L"/shop?HTTP://bread.example",
                                        std::wstring(L"shop.example/?http://bread"), std::wstring(L"milk.example")})
        Table("fil_contact").add_row({{"fil", 1}, {"eaddr", address}});
    for (const auto& [text, rows] : {std::pair(L"BREAD", Rows{1, 2}), std::pair(L"shop", Rows{2})}) {
        qit_table_filter scan(Get<tbl_fil_contact>());
        add_eaddr_filter(scan, "eaddr", text);
        EXPECT_EQ(PassingRows(scan), rows);
    }
}

} // namespace
} // namespace VeskData
