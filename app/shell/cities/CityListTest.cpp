#include "app/shell/cities/CityList.h"

#include "api/host/BaseCollection.h"
#include "core/text/Conversion.h"
#include "data/format/opening_dates.h"
#include "data/testing/TestCity.h"

#include <gtest/gtest.h>

namespace {

std::wstring AddCity(VeskCore::IBaseCollection& collection, const std::wstring& name, int days,
                     DATE leastProgram = VeskData::kProgramIssueDate) {
    static int files = 0;
    const auto bytes = encode_data_file(VeskData::data_file_content{
        .header = {.bd = VeskData::kMinVersionDate + days, .mpd = leastProgram, .name = name}});
    const std::wstring path =
        AnsiToWide(Testing::WriteScratchFile(std::to_string(++files) + ".jqdat", Tesvil::as_text(bytes)).string());
    EXPECT_TRUE(TryFindBase(collection, path));
    return path;
}

TEST(CityListTest, EditionsShareARowAndLinksCountThroughAllRows) {
    const auto collection = GetBaseCollection();
    const std::wstring older = AddCity(*collection.Get(), L"бор", 0);
    AddCity(*collection.Get(), L"Бор", 31);
    AddCity(*collection.Get(), L"Бор", 31);
    AddCity(*collection.Get(), L"Будущее", 0, VeskData::kProgramIssueDate + 1000);
    const std::wstring last = AddCity(*collection.Get(), L"Яр & <Лог>", 0);

    const CityList list(*collection.Get());
    EXPECT_EQ(
        WideToAnsi(list.GetTableHtml()),
        "<table width='100%' border=0 cellspacing=0 cellpadding=10>"
        "<tr bgcolor=#ffffff><td valign=top><a style='color:#006633;' href=\"vbp:0\"><b>Бор</b></a>"
        "<td align=right><a style='color:#006633;' href=\"vbp:0\">1 января 2012</a>"
        "<br><a style='color:#6aaa6a;' href=\"vbp:1\">1 декабря 2011</a></td></tr>"
        "<tr bgcolor=#E8E8E8><td valign=top><a style='color:#006633;' href=\"vbp:2\"><b>Яр &amp; &lt;Лог&gt;</b></a>"
        "<td align=right><a style='color:#006633;' href=\"vbp:2\">1 декабря 2011</a></td></tr></table>");
    EXPECT_EQ(*list.FindPath(L"vbp:1"), older);
    EXPECT_EQ(*list.FindPath(L"vbp:2"), last);
    EXPECT_FALSE(list.FindPath(L"vbp:3") || list.FindPath(L"vbp:x"));
}

} // namespace
