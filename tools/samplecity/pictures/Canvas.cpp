#include "tools/samplecity/pictures/Canvas.h"

#include "core/file/CompressedWriter.h"
#include "core/file/Crc32.h"
#include "core/text/RussianCase.h"
#include "tools/samplecity/pictures/Glyphs.h"

#include <algorithm>
#include <stdexcept>
#include <zlib.h>

namespace SampleCity {
namespace {

constexpr double kOpaque = 255;

void AppendBigEndian(Picture& bytes, std::uint32_t value) {
    for (int shift = 24; shift >= 0; shift -= 8)
        bytes.push_back(static_cast<std::uint8_t>(value >> shift));
}

void AppendChunk(Picture& png, std::string_view type, const Picture& data) {
    AppendBigEndian(png, data.size());
    const std::size_t start = png.size();
    Tesvil::append_bytes(png, type);
    png.insert(png.end(), data.begin(), data.end());
    AppendBigEndian(png, Tesvil::crc32::of(std::span(png).subspan(start)));
}

Picture Deflated(const Picture& bytes) {
    uLongf size = compressBound(bytes.size());
    Picture packed(size);
    if (compress(packed.data(), &size, bytes.data(), bytes.size()) != Z_OK)
        throw std::runtime_error("cannot compress a picture");
    packed.resize(size);
    return packed;
}

} // namespace

Canvas::Canvas(int width, int height) : m_width(width), m_height(height), m_pixels(width * height) {}

void Canvas::Paint(Vec low, Vec high, Colour colour, auto&& distance) {
    for (int y = std::max(0, static_cast<int>(low.y) - 1); y < std::min<double>(m_height, high.y + 1); ++y) {
        for (int x = std::max(0, static_cast<int>(low.x) - 1); x < std::min<double>(m_width, high.x + 1); ++x) {
            const double cover = std::min(0.5 - distance(Vec{x + 0.5, y + 0.5}), 1.0);
            if (cover <= 0)
                continue;
            auto& pixel = m_pixels[y * m_width + x];
            const double opacity = cover + (1 - cover) * pixel[3] / kOpaque;
            for (int channel = 0; channel < 3; ++channel)
                pixel[channel] = std::lerp(pixel[channel], colour >> (16 - 8 * channel) & 0xFF, cover / opacity) + 0.5;
            pixel[3] = opacity * kOpaque + 0.5;
        }
    }
}

void Canvas::FillBox(Vec low, Vec high, double radius, Colour colour) {
    radius = std::max(radius, 0.5);
    Paint(low, high, colour, [&](Vec point) {
        const Vec core{std::min(std::max(point.x, low.x + radius), high.x - radius),
                       std::min(std::max(point.y, low.y + radius), high.y - radius)};
        return Distance(point, core) - radius;
    });
}

void Canvas::FillDisc(Vec centre, double radius, Colour colour) {
    Stroke(centre, centre, 2 * radius, colour);
}

void Canvas::Stroke(Vec from, Vec to, double width, Colour colour) {
    const double half = width / 2;
    Paint({std::min(from.x, to.x) - half, std::min(from.y, to.y) - half},
          {std::max(from.x, to.x) + half, std::max(from.y, to.y) + half}, colour,
          [&](Vec point) { return Distance(point, Nearest(point, from, to)) - half; });
}

void Canvas::Write(std::wstring_view text, Vec centre, double height, double widest, Colour colour) {
    constexpr double kAdvance = kGlyphWidth + 1.8;
    const double units = (text.size() - 1) * kAdvance + kGlyphWidth;
    const double scale = std::min(height / kGlyphHeight, widest / units);
    Vec origin = centre - Vec{units / 2, kGlyphHeight / 2 + 1} * scale;
    for (const wchar_t letter : text) {
        const auto glyph = std::ranges::find(kGlyphs, ToUpperRu(letter), &Glyph::letter);
        const std::string_view strokes = glyph == std::end(kGlyphs) ? "" : glyph->strokes;
        const auto pointAt = [&](std::size_t i) {
            return origin + Vec{1.0 * (strokes[i] - '0'), 1.0 * (strokes[i + 1] - '0')} * scale;
        };
        for (std::size_t i = 0; i + 3 < strokes.size(); i += strokes[i + 2] == ' ' ? 3 : 2) {
            if (strokes[i + 2] != ' ')
                Stroke(pointAt(i), pointAt(i + 2), std::max(1.0, 0.85 * scale), colour);
        }
        origin.x += kAdvance * scale;
    }
}

Picture Canvas::Png() const {
    // Eight bits a channel, colour with opacity, and the only compression, filtering and row order there are.
    constexpr std::uint8_t kLayout[] = {8, 6, 0, 0, 0};
    constexpr std::uint8_t kUnfiltered = 0;
    Picture header;
    AppendBigEndian(header, m_width);
    AppendBigEndian(header, m_height);
    header.insert(header.end(), std::begin(kLayout), std::end(kLayout));

    Picture rows;
    for (int y = 0; y < m_height; ++y) {
        const auto* row = reinterpret_cast<const std::uint8_t*>(&m_pixels[y * m_width]);
        rows.push_back(kUnfiltered);
        rows.insert(rows.end(), row, row + m_width * sizeof m_pixels[0]);
    }
    Picture png{0x89, 'P', 'N', 'G', '\r', '\n', 0x1A, '\n'};
    AppendChunk(png, "IHDR", header);
    AppendChunk(png, "IDAT", Deflated(rows));
    AppendChunk(png, "IEND", {});
    return png;
}

} // namespace SampleCity
