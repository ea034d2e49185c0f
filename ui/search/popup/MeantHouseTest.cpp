#include "ui/search/popup/MeantHouse.h"

#include "city/City.h"
#include "city/search/UniSearchClientCustomized.h"
#include "core/text/Conversion.h"
#include "core/text/Utf8.h"
#include "testing/TestFiles.h"
#include "ui/search/items/UniSearchItems.h"

#include <gtest/gtest.h>

namespace {

/// As a field that takes all rows.
PopupCtrlItems MakeRows(const MeantHouse::Search& search) {
    PopupCtrlItems rows;
    for (const auto& hit : search())
        rows.push_back(std::make_shared<UniSearchItemBase>(hit));
    return rows;
}

TEST(MeantHouse, IsTheOneThatTheTextNamesOrElseItsStreet) {
    City city(AnsiToWide(Testing::SampleTownPath().string()));
    const auto client = CreateUniSearchClient(city.GetUniSearchData(),
                                              {MakeResultKindKey("street"), MakeResultKindKey("address_elem")}, false);

    const std::pair<std::wstring, std::string> cases[] = {
        {L"книжная ул", "Книжная улица"},
        {L"Книжная улица 11", "Книжная улица, 11"},
        {L"книжная, д. 11а", "Книжная улица, 11а"},
        {L"Книжная улица 1", "новая: Книжная улица"},
    };
    for (const auto& [text, meant] : cases) {
        const PopupCtrlItems rows = MakeRows([&] { return client->SearchWithTableLimit(text); });
        MeantHouse house(client, MakeRows, text, rows);
        const int row = house.FindRow();
        const std::wstring found = row == -1 ? L"новая: " + house.FindStreet()->GetText() : rows.at(row)->GetText();
        EXPECT_EQ(WideToUtf8(found), meant) << WideToUtf8(text);
    }
}

} // namespace
