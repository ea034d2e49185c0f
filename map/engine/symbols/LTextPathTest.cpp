#include "map/engine/symbols/LTextPath.h"

#include <gtest/gtest.h>

namespace jqMap {
namespace {

using Places = std::vector<std::array<int, 3>>;

/// "a" is 10 pixels wide, "b" 11 and so on.
struct AlphabetStyle : LDrawStyle {
    SIZE Measure(std::wstring_view text) const override { return {static_cast<LONG>(10 + text[0] - L'a'), 16}; }
};

TEST(TextPath, LettersFollowTheLine) {
    const struct {
        const char* name;
        std::vector<POINT> line;
        bool centred;
        Places expected; // x, y, angle
    } cases[] = {
        {"level", {{0, 100}, {200, 100}}, false, {{0, 100, 0}, {11, 100, 0}, {24, 100, 0}}},
        {"centred", {{0, 100}, {200, 100}}, true, {{0, 104, 0}, {11, 104, 0}, {24, 104, 0}}},
        {"repeated points", {{0, 0}, {0, 0}, {5, 0}, {5, 0}, {90, 0}}, false, {{0, 0, 0}, {11, 0, 0}, {24, 0, 0}}},
        {"up", {{0, 100}, {0, 0}}, true, {{4, 100, 90}, {4, 89, 90}, {4, 76, 90}}},
        {"left", {{100, 0}, {0, 0}}, false, {{100, 0, -180}, {89, 0, -180}, {76, 0, -180}}},
        {"up and left", {{100, 100}, {0, 0}}, false, {{100, 100, 135}, {92, 92, 135}, {82, 82, 135}}},
        {"round a corner", {{0, 0}, {16, 0}, {16, 90}}, false, {{0, 0, 0}, {11, 0, -67}, {16, 12, -90}}},
        {"past the end", {{0, 0}, {0, 15}}, false, {{0, 0, -90}, {0, 11, -90}, {0, 24, -90}}},
        {"shorter than a letter", {{0, 0}, {0, -2}}, false, {{0, 0, 90}, {0, -11, 90}, {0, -24, 90}}},
        {"one point", {{5, 5}}, false, {{5, 5, 0}, {16, 5, 0}, {29, 5, 0}}},
        {"no point", {}, false, {}},
    };
    LTextPath path;
    for (const auto& each : cases) {
        EXPECT_EQ(path.Layout(L"aca", each.line, AlphabetStyle(), each.centred), !each.line.empty());
        Places places;
        for (const TextPiece& piece : path.GetPieces())
            places.push_back({piece.x, piece.y, piece.angle});
        EXPECT_EQ(places, each.expected) << each.name;
    }
}

} // namespace
} // namespace jqMap
