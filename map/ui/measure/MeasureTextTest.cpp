#include "map/ui/measure/MeasureText.h"

#include <gtest/gtest.h>

TEST(MeasureText, GivesTheDistanceAndTheTimeOnFoot) {
    const std::pair<double, std::wstring> cases[] = {
        {0.4, L"0 м"},
        {200, L"200 м (меньше 5 мин. пешком)"},
        {250, L"250 м (меньше 5 мин. пешком)"},
        {400, L"400 м (5 - 8 мин. пешком)"},
        {999.4, L"999 м (12 - 20 мин. пешком)"},
        {999.6, L"1000 м (12 - 20 мин. пешком)"},
        {1000, L"1.00 км (12 - 20 мин. пешком)"},
        {3000, L"3.00 км (36 мин. - 1 ч. 0 мин. пешком)"},
        {12'360, L"12.36 км (2 ч. 28 мин. - 4 ч. 7 мин. пешком)"},
        {30'000, L"30.00 км (6 ч. 0 мин. - 10 ч. пешком)"},
        {160'000, L"160.00 км (1.3 - 2.2 д. пешком)"},
    };
    for (const auto& [metres, text] : cases)
        EXPECT_EQ(FormatWalk(metres), text);
}
