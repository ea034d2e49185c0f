#include "feedback/sending/FeedbackEnvelope.h"

#include "core/text/Utf8.h"
#include "feedback/dialogs/FeedbackMoreOrgDialog.h"

#include <gtest/gtest.h>

namespace {

using namespace Feedback;

TEST(FeedbackEnvelope, HoldsWhatIsKnownOfTheSender) {
    EXPECT_EQ(MakeSenderXml(L"", L"", false, false), L"");
    EXPECT_EQ(MakeSenderXml(L"", L"", false, true), LR"(<sender interested_in_advertising="yes"></sender>)");
    EXPECT_EQ(MakeSenderXml(L"A&B <x>", L"\"дом\"\r\nд'2", true, true),
              LR"(<sender org_member="yes" interested_in_advertising="yes"><name>A&amp;B &lt;x&gt;</name>)"
              L"<contacts>&quot;дом&quot;\r\nд&apos;2</contacts></sender>");
    EXPECT_EQ(MakeFeedbackXml(L"<program_info/>", L"", L""), L"<feedback><program_info/><data></data></feedback>");

    EXPECT_EQ(FormatFeedbackDate(40607.5, true), L"2011.03.05");
    EXPECT_EQ(FormatFeedbackDateTm({.tm_min = 7, .tm_hour = 9, .tm_mday = 5, .tm_mon = 2, .tm_year = 111}, false),
              L"2011.03.05 09:07");
}

TEST(FeedbackEnvelope, RemembersTheSender) {
    std::wstring name = L"before", contacts = L"before";
    EXPECT_FALSE(LoadSenderInfo(name, contacts));
    EXPECT_EQ(name, L"before");

    EXPECT_TRUE(SaveSenderInfo(L"", L""));
    EXPECT_FALSE(LoadSenderInfo(name, contacts));
    EXPECT_TRUE(SaveSenderInfo(L"", L"тел. 5"));
    EXPECT_TRUE(LoadSenderInfo(name, contacts));
    EXPECT_EQ(name + L'|' + contacts, L"|тел. 5");
}

TEST(ShortInfo, SendsTheSearchAsItIsUnlessThatIsNoXml) {
    const std::wstring search = L"<criterion>рубрика &quot;Кафе&quot;</criterion><b>или</b><criterion/>"
                                L"<criterion>улица  Мира</criterion>";
    EXPECT_EQ(BuildShortInfoXml(search, L"", L"a < b & c"),
              L"<short_info><search_criteria><description>" + search +
                  L"</description></search_criteria><org_data><org_contact>a &lt; b &amp; c</org_contact></org_data>"
                  L"</short_info>");
    EXPECT_EQ(JoinCriteriaTexts(search), L"рубрика \"Кафе\", улица Мира");

    for (const std::wstring broken : {L"<criterion>", L"a & b", L"</description>", L"&nbsp;"}) {
        EXPECT_EQ(BuildShortInfoXml(broken, L"x", L"").find(L">" + broken), std::wstring::npos) << WideToUtf8(broken);
        EXPECT_EQ(JoinCriteriaTexts(broken), L"");
    }
}

} // namespace
