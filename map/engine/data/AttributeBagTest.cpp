#include "map/engine/data/AttributeBag.h"

#include "core/file/Bytes.h"

#include <gtest/gtest.h>

namespace jqMap {
namespace {

using namespace std::literals;
using Tesvil::as_bytes;
using Tesvil::as_text;

AttributeBag Loaded(std::string_view bytes, int layout) {
    AttributeBag bag;
    bag.Load(as_bytes(bytes), layout);
    return bag;
}

TEST(AttributeBag, RecordsChangeAtTheirPlace) {
    AttributeBag bag;
    bag.Set('h', as_bytes("ABCD"));
    EXPECT_EQ(as_text(bag.GetBytes()), "$1$h\4ABCD");
    bag.SetWideText(L"Я\0ignored"sv);
    bag.Set('h', as_bytes("WXYZ"));
    EXPECT_EQ(as_text(bag.GetBytes()), "$1$h\4WXYZt\2\x2F\4");
    bag.Set('h', as_bytes("XY"));
    EXPECT_EQ(as_text(bag.GetBytes()), "$1$h\2XYt\2\x2F\4");
    EXPECT_EQ(bag.GetNumber('h', -1), -1);
    EXPECT_EQ(bag.GetWideText(), L"Я");

    bag.SetWideText(L"");
    bag.Remove('h');
    EXPECT_EQ(as_text(bag.GetBytes()), "$1$t\0"sv);
    bag.Remove('t');
    EXPECT_TRUE(bag.GetBytes().empty());
    EXPECT_EQ(bag.GetWideText(), std::nullopt);
}

TEST(AttributeBag, OlderLayoutsConvertBothWays) {
    const struct {
        int layout;
        std::string_view legacy;
        std::string_view stored;
    } cases[] = {
        {0, "\7\1", "$1$s\2\7\1"},
        {1, "WXYZ", "$1$r\4WXYZ"},
        {1, "\16\0\2\0\0\0xy"sv, "$1$i\6\2\0\0\0xy"sv},
        {2, "HWXYZ", "$1$h\4WXYZ"},
        {3, "\7\1\xDF", "$1$s\2\7\1t\2\x2F\4"},
        {4, "WXYZ", "$1$b\4WXYZ"},
    };
    for (const auto& [layout, legacy, stored] : cases) {
        EXPECT_EQ(as_text(Loaded(legacy, layout).GetBytes()), stored);
        EXPECT_EQ(as_text(Loaded(stored, 0).LegacyBytes(layout)), legacy);
    }
}

TEST(AttributeBag, WhatDoesNotFitLoadsEmpty) {
    const std::pair<std::string_view, int> cases[] = {
        {"$1$h\4ABCDt\3x", 0},
        {"$1$h", 0},
        {"$1$h\xFF", 0},
        {"$1$h\xF7\1\1\1\1", 0},
        {"\7\1\1", 0},
        {"H\0\0\0\0"sv, 2},
        {"\7", 3},
        {"\16\0\xFF\xFF\xFF\xFFxy"sv, 1},
        {"WXY", 4},
        {"WXYZ", kNoLegacyLayout},
    };
    for (const auto& [bytes, layout] : cases)
        EXPECT_TRUE(Loaded(bytes, layout).GetBytes().empty()) << bytes;
}

TEST(AttributeBag, LongRecordsSurviveStoring) {
    const std::wstring text(1'100'000, L'ж');
    AttributeBag bag;
    bag.SetWideText(text);
    bag.SetNumber('h', 5);
    const AttributeBag loaded(bag.GetBytes());
    EXPECT_TRUE(loaded.GetWideText() == text);
    EXPECT_EQ(loaded.GetNumber('h', 0), 5);
}

} // namespace
} // namespace jqMap
