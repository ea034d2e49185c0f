#include "tools/samplecity/pictures/Artwork.h"

#include "core/file/CompressedWriter.h"
#include "tools/samplecity/pictures/Canvas.h"

#include <algorithm>

namespace SampleCity {
namespace {

constexpr Colour kWhite = 0xFFFFFF;

struct Scheme {
    Colour ground;
    Colour pattern;
    Colour accent;
};

constexpr Scheme kSchemes[] = {
    {0x1F5FA8, 0x2F72BE, 0xFFE28A}, {0xB7332C, 0xC84A40, 0xFFE9B8}, {0x2B7D46, 0x3C9158, 0xF4F7A8},
    {0x6B3F9E, 0x7E53B2, 0xFFD9F0}, {0xC8650F, 0xDB7A22, 0xFFF4D0}, {0x0F7C84, 0x229099, 0xD8FFF4},
    {0x3A4656, 0x4B596C, 0xFFCF5C}, {0xA82D68, 0xBC417C, 0xFFE4EE},
};

const Scheme& SchemeOf(std::wstring_view text) {
    std::size_t sum = 0;
    for (const wchar_t letter : text)
        sum += letter;
    return kSchemes[sum % std::size(kSchemes)];
}

} // namespace

Picture DrawIcon(std::wstring_view name, int size) {
    Canvas canvas(size, size);
    const Vec corner{1.0 * size, 1.0 * size};
    canvas.FillBox({}, corner, size / 5.0, SchemeOf(name).ground);
    canvas.Write(name.substr(0, 1), corner * 0.5, size / 2.0, size, kWhite);
    return canvas.Png();
}

Picture DrawIcons(std::wstring_view name, std::initializer_list<int> sizes) {
    constexpr std::size_t kHeaderSize = 6;
    constexpr std::size_t kEntrySize = 16;
    const auto putWord = [](Picture& file, std::size_t value) {
        Tesvil::append_little_endian<std::uint32_t>(file, static_cast<std::uint32_t>(value));
    };

    Picture file{0, 0, 1, 0, static_cast<std::uint8_t>(sizes.size()), 0};
    Picture pictures;
    for (const int size : sizes) {
        const Picture picture = DrawIcon(name, size);
        const auto side = static_cast<std::uint8_t>(size);
        file.insert(file.end(), {side, side, 0, 0, 1, 0, 32, 0});
        putWord(file, picture.size());
        putWord(file, kHeaderSize + kEntrySize * sizes.size() + pictures.size());
        pictures.insert(pictures.end(), picture.begin(), picture.end());
    }
    file.insert(file.end(), pictures.begin(), pictures.end());
    return file;
}

Picture DrawLogo(std::wstring_view name) {
    constexpr int kHeight = 20;
    constexpr int kGap = 5;
    constexpr int kPadding = 2;
    const Scheme& scheme = SchemeOf(name);
    const int nameWidth = std::min<int>(8 * name.size(), 112);
    Canvas canvas(kHeight + kGap + nameWidth + kPadding, kHeight);
    const Vec emblem{kHeight, kHeight};
    canvas.FillBox({}, emblem, name.size() % 2 == 0 ? kHeight / 2 : kHeight / 5, scheme.ground);
    canvas.Write(name.substr(0, 1), emblem * 0.5, kHeight / 2, kHeight, kWhite);
    canvas.Write(name, {kHeight + kGap + nameWidth / 2.0, kHeight / 2}, 9, nameWidth, scheme.ground);
    return canvas.Png();
}

Picture DrawBanner(std::wstring_view headline, std::wstring_view text, int width, int height) {
    const Scheme& scheme = SchemeOf(headline);
    Canvas canvas(width, height);
    canvas.FillBox({}, {1.0 * width, 1.0 * height}, 0, scheme.ground);
    canvas.FillDisc({0.08 * width, 0.1 * height}, 0.55 * height, scheme.pattern);
    canvas.FillDisc({0.95 * width, 1.0 * height}, 0.4 * height, scheme.pattern);
    canvas.Write(headline, {0.5 * width, 0.4 * height}, 0.26 * height, 0.86 * width, kWhite);
    canvas.Write(text, {0.5 * width, 0.74 * height}, 0.12 * height, 0.9 * width, scheme.accent);
    return canvas.Png();
}

} // namespace SampleCity
