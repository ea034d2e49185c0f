#include "map/engine/project/MarkerPile.h"

#include "map/engine/device/JQSimpleDrawDevice.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>

namespace jqMap {
namespace {

constexpr RECT kArea{0, 0, 200, 150};

struct Canvas : MemoryBitmap {
    Canvas() { Create(nullptr, kArea.right, kArea.bottom); }
};

struct PixelDevice : JQSimpleDrawDevice {
    explicit PixelDevice(const Canvas& canvas) : JQSimpleDrawDevice(canvas.GetDC(), kArea), bits(canvas.GetBits()) {}
    void* GetBits() const override { return bits; }
    void* const bits;
};

/// An opaque disc whose rim fades away.
std::shared_ptr<const MarkerPicture> MakeDisc(int size, std::uint32_t colour) {
    auto bitmap = std::make_unique<MemoryBitmap>();
    bitmap->Create(nullptr, size, size);
    for (int index = 0; std::uint32_t & pixel : bitmap->GetPixels()) {
        const int x = 2 * (index % size) + 1 - size, y = 2 * (index / size) + 1 - size;
        const int inside = size * size - x * x - y * y;
        pixel = inside > 2 * size ? 0xFF000000 | colour : inside > 0 ? 0x80000000 | (colour >> 1 & 0x7F7F7F) : 0;
        ++index;
    }
    return std::make_shared<MarkerPicture>(std::move(bitmap));
}

TEST(MarkerPile, LeavesOutOnlyWhatNobodyCouldSee) {
    constexpr int kMarkers = 80000;
    const std::shared_ptr<const MarkerPicture> pictures[] = {MakeDisc(16, 0xCC2211), MakeDisc(9, 0x1177EE)};
    std::mt19937 random(1);
    const Canvas piled, separate;
    PixelDevice piledDevice(piled), separateDevice(separate);
    MarkerPile pile(piledDevice);
    for (int count = 0; count < kMarkers; ++count) {
        const auto& picture = pictures[random() % 2];
        const LONG x = LONG(random() % 220) - 15, y = LONG(random() % 170) - 15;
        const LONG size = picture->GetSize().cx * (1 + random() % 4) / 2;
        const RECT place{x, y, x + size, y + size};
        pile.AddPicture(picture, place);
        MarkerPile alone(separateDevice);
        alone.AddPicture(picture, place);
        alone.Draw();
    }
    pile.Draw();
    EXPECT_TRUE(std::ranges::equal(piled.GetPixels(), separate.GetPixels()));
    EXPECT_LT(pile.GetPlaces().size(), kMarkers / 2);
}

TEST(MarkerPile, TextsShowUntilTheyAreCovered) {
    const Canvas canvas;
    JQSimpleDrawDevice device(canvas.GetDC(), kArea);
    MarkerPile pile(device);
    const auto disc = MakeDisc(40, 0xCC2211);
    std::string drawn;
    const auto write = [&](char name, const RECT& place) {
        pile.AddText(place, [&drawn, name, place](IJQDevice&) {
            drawn += name;
            return place;
        });
    };
    write('a', {60, 60, 70, 65});
    write('b', {60, 60, 100, 65});
    for (int count = 0; count < 2000; ++count)
        pile.AddPicture(disc, {45, 45, 85, 85});
    write('c', {60, 60, 70, 65});
    pile.Draw();
    EXPECT_EQ(drawn, "bc");
}

} // namespace
} // namespace jqMap
