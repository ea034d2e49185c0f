#include "api/idl/Directory.h"
#include "api/rows/cards/ContactLines.h"
#include "api/rows/cards/VeskRubricList.h"
#include "api/rows/cards/WorkTimeBlock.h"
#include "api/rows/testing/RowTesting.h"
#include "platform/sync/Clock.h"
#include "platform/sync/WallClock.h"

#include <sstream>

namespace {

using namespace RowTesting;
using testing::ElementsAre;
using testing::EndsWith;
using testing::HasSubstr;
using testing::Not;

constexpr CardContent kScreen = VeskCore::CellAdditionalContentTypeViewHTML;
constexpr CardContent kPrint = VeskCore::CellAdditionalContentTypePrintHTML;
constexpr CardContent kClipboard = VeskCore::CellAdditionalContentTypeClipboardHTML;
constexpr CardContent kPlain = VeskCore::CellAdditionalContentTypeClipboardRawText;

/// What the function writes, in UTF-8, which failures print readably.
template <class Write>
std::string Written(Write write) {
    std::wostringstream out;
    write(out);
    return WideToUtf8(out.str());
}

struct ContactsTest : SmallCityFixture {
    ContactsTest() { Add("fil", {{"org", 1}}); }

    void AddAddress(char kind, std::wstring_view address, std::wstring_view name = {}, std::wstring_view comment = {}) {
        Add("fil_contact",
            {{"fil", 1}, {"type", kind}, {"eaddr", address}, {"eaddr_name", name}, {"comment", comment}});
    }

    std::string Line(std::size_t position, CardContent form) {
        const auto branch = Branch();
        const VeskContactGroup& group = branch->GetContactList().GetGroups().at(0);
        return Written([&](auto& out) { FormatFilialContactsHtml(group, position, out, form); });
    }
};

TEST_F(ContactsTest, RunsOfOneTitleAreGroupsAndBadRecordsAreDropped) {
    const std::tuple<const wchar_t*, char, const wchar_t*> records[] = {
        {L"A", 'm', L"1"}, {L"A", 'x', L"2"}, {L"A", 'w', L"3"}, {L"B", 'm', L"4"},
        {L"C", 'm', L""},  {L"C", 'p', L"5"}, {L"A", 'i', L"6"}};
    for (const auto& [title, kind, address] : records)
        Add("fil_contact", {{"fil", 1}, {"grpname", title}, {"type", kind}, {"eaddr", address}});

    const auto branch = Branch();
    std::vector<std::wstring> groups;
    for (const VeskContactGroup& group : branch->GetContactList().GetGroups()) {
        groups.push_back(group.title);
        for (const auto& entry : group.entries)
            groups.back() += entry->GetValue();
    }
    EXPECT_THAT(groups, ElementsAre(L"A13", L"B4", L"A6"));
}

TEST_F(ContactsTest, APhoneIsLaidOutAndDialled) {
    content.options->dphcr = {{L"+1", L"0"}, {L"+7", L"8"}, {L"8", L"9"}};
    Add("phone_format", {{"format", L"000-00-00"}});
    Add("fil_contact", {{"fil", 1},
                        {"type", 'p'},
                        {"phone", L"+7 (123) 4567890"},
                        {"ph_format", 1},
                        {"ph_ext", L"12"},
                        {"comment", L"<касса>"}});

    EXPECT_EQ(Line(0, kPlain), "тел.  +7 (123) 456-78-90, доп. 12 (<касса>)");
    EXPECT_THAT(Line(0, kClipboard), testing::StartsWith("тел.&nbsp;+7&nbsp;(123)&nbsp;456&minus;78"));

    const auto branch = Branch();
    const auto& entry = *branch->GetContactList().GetGroups().at(0).entries.at(0);
    const auto callable = [&](CardContent form) {
        const auto& phone = dynamic_cast<const VeskCOMDataRowOrgFilContactPhone&>(entry);
        return Written([&](auto& out) { WritePhoneContactLine(out, form, phone, CardPicture::kPhone, L"", true); });
    };
    EXPECT_THAT(callable(kScreen), HasSubstr(R"(href="callto:81234567890"><img align="middle" src="vesk:phone">)"));
    EXPECT_THAT(callable(kScreen), EndsWith("&nbsp;&mdash; &lt;касса&gt;</span>"));
    EXPECT_THAT(callable(kPrint), Not(HasSubstr("<a")));
}

TEST_F(ContactsTest, WithoutLayoutsAPhoneStaysUnformatted) {
    Add("fil_contact", {{"fil", 1}, {"type", 'f'}, {"phone", L"4567890"}, {"ph_format", 1}});
    EXPECT_EQ(Line(0, kPlain), "факс  4567890");
}

TEST_F(ContactsTest, AnAddressIsEscapedInEveryHtmlForm) {
    AddAddress('m', L"a\"<b@c", {}, L"R&D");

    const std::string link = R"(<a style="color:#1f91a2;" href="vesk_ml:a&quot;&lt;b@c">)";
    EXPECT_EQ(Line(0, kScreen), link + R"(<img style="margin-top:1px;" align="middle" src="vesk:email"></a>&nbsp;)" +
                                    link + "a&quot;&lt;b@c</a>" +
                                    R"(<span style="font-size:11px; color:#7c7c7d;">&nbsp;&mdash; R&amp;D</span>)");
    EXPECT_EQ(
        Line(0, kPrint),
        R"(<img align="middle" src="vesk:email">&nbsp;<u style="color:#1f91a2">a&quot;&lt;b@c</u> &mdash; R&amp;D)");
    EXPECT_EQ(Line(0, kClipboard),
              R"(<a style="color:#1f91a2" href="mailto:a&quot;&lt;b@c">a&quot;&lt;b@c</a> &mdash; R&amp;D)");
    EXPECT_EQ(Line(0, kPlain), "mailto:a\"<b@c (R&D)");
}

TEST_F(ContactsTest, ASiteIsOpenedThroughTheRedirectAndShownWithoutIt) {
    AddAddress('w', L"go.vesk.test/7?http://a.example?http://b.example/x", L"b.example");
    AddAddress('w', L"go.vesk.testing/?http://c.example");
    AddAddress('w', L"https://d.example");

    EXPECT_THAT(Line(0, kScreen), HasSubstr(R"(href="vesk_wb:go.vesk.test/7?http://a.example?http://b.example/x")"
                                            R"( tooltip_caption="b.example/x">b.example</a>)"));
    EXPECT_EQ(Line(0, kPlain), "http://b.example/x");
    EXPECT_EQ(Line(1, kPlain), "http://go.vesk.testing/?http://c.example");
    EXPECT_EQ(Line(2, kPlain), "https://d.example");
}

TEST_F(ContactsTest, AJabberNameIsNoLinkIsCutAndCanBeCopied) {
    const std::string fits(32, 'j'), tooLong = fits + 'k';
    AddAddress('j', Utf8ToWide(fits));
    AddAddress('j', Utf8ToWide(tooLong));

    EXPECT_THAT(Line(0, kScreen),
                HasSubstr("&nbsp;" + fits + "&nbsp;<a vesk_purpose=\"display-only\" href=\"vesk_copyaddr:" + fits));
    EXPECT_THAT(Line(0, kScreen), Not(HasSubstr("vesk_xmpp:")));
    EXPECT_THAT(Line(1, kScreen), HasSubstr("tooltip_description=\"" + tooLong + "\">" + fits + "...</span>"));
    EXPECT_THAT(Line(1, kPrint), EndsWith(fits + "...</u>"));
    EXPECT_THAT(Line(1, kClipboard), EndsWith(tooLong + "</a>"));

    PressedCopyImageId() = Utf8ToWide("vesk_mimg_copyaddr:" + fits);
    EXPECT_THAT(Line(0, kScreen), EndsWith(R"(src="vesk:copyaddrpressed"></a>)"));
    EXPECT_THAT(Line(1, kScreen), EndsWith(R"(src="vesk:copyaddr"></a>)"));
    PressedCopyImageId().clear();
}

using RubricListTest = SmallCityFixture;

TEST_F(RubricListTest, HasAHeadingForItsOwnerAndItsLength) {
    Add("rub1", {});
    Add("rub2", {{"rub1", 1}});
    Add("rub3", {{"name", L" B&B / 'Отели' "}, {"rub2", 1}});
    Add("rub3", {{"name", L"Бани"}, {"rub2", 1}});
    Add("org_rub", {{"org", 1}, {"rub", 2}});
    Add("fil", {{"org", 1}});
    Add("fil", {{"org", 1}});
    Add("fil_rub", {{"fil", 1}, {"rub", 1}});
    Add("fil_rub", {{"fil", 1}, {"rub", 2}});

    const auto org = Org();
    const auto block = [](const VeskRubricList& list, CardContent form, bool isBranch) {
        return Written([&](auto& out) { list.FormatRubricListHtml(out, form, isBranch); });
    };
    EXPECT_EQ(block(org->GetRubricList(), kPrint, false),
              R"(<div style="margin-left:4mm">Сфера деятельности:<br><u style="color:#555555">Бани</u></div>)");
    EXPECT_EQ(block(Branch(1)->GetRubricList(), kPlain, true),
              ">> Сферы деятельности отделения:\r\n   B&B / 'Отели', Бани\r\n");
    EXPECT_THAT(block(Branch(1)->GetRubricList(), kScreen, true),
                HasSubstr(R"(href="vesk_rb:1" tooltip_caption='Показать все организации рубрики )"
                          R"("B&amp;B&nbsp;/ &#39;Отели&#39;"'>B&amp;B&nbsp;/ 'Отели'</a>, )"));
    EXPECT_EQ(block(Branch(2)->GetRubricList(), kScreen, true), "");
    EXPECT_EQ(block(org->GetRubricList(), VeskCore::CellAdditionalContentTypePinInfoCardHTML, false), "");
}

/// Branch 1 works from Monday to Wednesday, with a lunch on the first two; 2 always; 3 has no schedule.
struct WorkTimeTest : SmallCityFixture {
    WorkTimeTest() {
        const std::wstring lunchDay = Hours(L"09:05", L"13:00") + Hours(L"14:00", L"18:00");
        AddSchedule({lunchDay, lunchDay, Hours(L"20:00", L"02:00")});
        AddSchedule(std::vector(7, Hours(L"00:00", L"24:00")));
        Add("fil", {{"org", 1}, {"wrk_time", 1}, {"wrk_time_comment", L"<по записи>"}});
        Add("fil", {{"org", 1}, {"wrk_time", 2}});
        Add("fil", {{"org", 1}});
        SetToday(0);
    }

    static std::wstring Hours(const std::wstring& from, const std::wstring& to) {
        return L"<working_hours from='" + from + L"' to='" + to + L"'/>";
    }

    void AddSchedule(const std::vector<std::wstring>& days) {
        const wchar_t* labels[] = {L"Mon", L"Tue", L"Wed", L"Thu", L"Fri", L"Sat", L"Sun"};
        std::wstring xml = L"<schedule>";
        for (std::size_t day = 0; day < days.size(); ++day)
            xml.append(L"<day label='").append(labels[day]).append(L"'>").append(days[day]).append(L"</day>");
        Add("wrk_time", {{"schedule", xml + L"</schedule>"}});
    }

    /// From 0, Monday.
    static void SetToday(int day) {
        std::tm noon{};
        noon.tm_year = 2012 - 1900, noon.tm_mday = 2 + day, noon.tm_hour = 12;
        SetWallClock(std::chrono::system_clock::from_time_t(std::mktime(&noon)));
    }

    std::string Block(int branch, CardContent form, bool expanded) {
        return Written(
            [&](auto& out) { WriteWorkTimeBlockForFilial(out, form, *Branch(branch).Get(), expanded, L"", L"t"); });
    }

    VirtualClock clock;
};

TEST_F(WorkTimeTest, TheFoldedLineTellsOfToday) {
    const std::pair<int, const char*> lines[] = {
        {0, R"(Сегодня: 9<sup>05</sup> - 18<sup>00</sup>&nbsp;<img align="middle" src="vesk::lunch"/>&nbsp;)"
            "13<sup>00</sup> - 14<sup>00</sup></span>"},
        {2, "Сегодня: 20<sup>00</sup> - 2<sup>00</sup></span>"},
        {6, "Сегодня: не работает</span>"}};
    for (const auto& [day, line] : lines) {
        SetToday(day);
        EXPECT_THAT(Block(1, kScreen, false), HasSubstr(line));
    }
    EXPECT_THAT(Block(1, kScreen, false), HasSubstr("href=\"vesk_wt:1\" tooltip_caption='Показать время работы"));
    EXPECT_THAT(Block(2, kScreen, false), HasSubstr(">Круглосуточно</span>"));
    EXPECT_EQ(Block(3, kScreen, false) + Block(3, kScreen, true) + Block(1, kClipboard, false), "");
}

TEST_F(WorkTimeTest, TheTableMarksTodayInEachRow) {
    SetToday(2);
    const std::string table = Block(1, kScreen, true);
    EXPECT_THAT(table, HasSubstr(R"(#40A0B0; color: #FFFFFF; margin: 0; padding: 0.2em 0.4em;">Ср<)"));
    EXPECT_THAT(table, HasSubstr(R"(color:#FFFFFF;">20<sup>00</sup><br/>2<sup>00</sup></td>)"));
    EXPECT_THAT(table, HasSubstr(R"(color:#FFFFFF;">Нет</td>)"));
    EXPECT_THAT(table, HasSubstr(R"(color:#0066CC;">13<sup>00</sup><br/>14<sup>00</sup></td>)"));
    EXPECT_THAT(table, EndsWith(">&lt;по записи&gt;</td></tr></table></div>"));
    EXPECT_THAT(Block(2, kScreen, true), Not(HasSubstr("<sup>")));
}

TEST_F(WorkTimeTest, TheClipboardGetsNeitherLinksNorPictures) {
    EXPECT_THAT(Block(1, kClipboard, true), Not(testing::AnyOf(HasSubstr("<a "), HasSubstr("<img"))));
    for (const std::string colour : {"#dfdfdf", "#c9d1e4"}) // rules stay thin with the empty line that editors add
        EXPECT_THAT(Block(1, kClipboard, true), HasSubstr("line-height:1px; background-color:" + colour));
    EXPECT_EQ(Block(1, kPlain, true), "Пн-Вт: 9:05 - 18:00, обед 13:00 - 14:00\r\nСр: 20:00 - 2:00\r\n"
                                      "Чт-Вс: не работает\r\n<по записи>");
    EXPECT_EQ(Block(2, kPlain, true), "Пн-Вс: Круглосуточно");
}

} // namespace
