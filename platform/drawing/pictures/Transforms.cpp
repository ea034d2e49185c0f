#include "platform/drawing/pictures/Transforms.h"

#include "platform/drawing/PictureFile.h"
#include "platform/drawing/raster/Blending.h"

#include <cmath>
#include <numbers>

namespace Platform {
namespace {

/// Of pixels, each with its weight.
class Mix {
public:
    void Add(RGBQUAD pixel, double weight) {
        m_blue += pixel.rgbBlue * weight;
        m_green += pixel.rgbGreen * weight;
        m_red += pixel.rgbRed * weight;
        m_alpha += pixel.rgbReserved * weight;
    }

    RGBQUAD Pixel() const { return {Rounded(m_blue), Rounded(m_green), Rounded(m_red), Rounded(m_alpha)}; }

private:
    static BYTE Rounded(double channel) { return static_cast<BYTE>(std::clamp(channel + 0.5, 0.0, 255.0)); }

    double m_blue = 0, m_green = 0, m_red = 0, m_alpha = 0;
};

double Sinc(double x) {
    return x == 0 ? 1 : std::sin(x * std::numbers::pi) / (x * std::numbers::pi);
}

/// How far from its middle it takes pixels in.
constexpr double ReachOf(Filter filter) {
    return filter == Filter::Bilinear ? 1 : filter == Filter::BSpline ? 2 : 3;
}

double WeightAt(Filter filter, double distance) {
    const double x = std::abs(distance);
    if (x >= ReachOf(filter))
        return 0;
    switch (filter) {
    case Filter::Bilinear: return 1 - x;
    case Filter::BSpline: return x < 1 ? (4 + x * x * (3 * x - 6)) / 6 : std::pow(2 - x, 3) / 6;
    case Filter::Lanczos3: return Sinc(x) * Sinc(x / 3);
    }
    return 0;
}

/// Pixels of a line, from the first on, that make up one of the resized line.
struct Source {
    int first;
    std::vector<double> weights;
};

std::vector<Source> SourcesOf(int oldLength, int newLength, Filter filter) {
    const double scale = static_cast<double>(newLength) / oldLength, density = std::min(scale, 1.0);
    const double reach = ReachOf(filter) / density;
    std::vector<Source> sources;
    for (int index = 0; index < newLength; ++index) {
        const double middle = (index + 0.5) / scale;
        Source source{std::max(0, static_cast<int>(middle - reach + 0.5)), {}};
        const int end = std::min(oldLength, static_cast<int>(middle + reach + 0.5));
        double sum = 0;
        for (int pixel = source.first; pixel < end; ++pixel)
            sum += source.weights.emplace_back(WeightAt(filter, (pixel + 0.5 - middle) * density));
        for (double& weight : source.weights)
            weight /= sum;
        sources.push_back(std::move(source));
    }
    return sources;
}

fipWinImage WithWidth(const fipWinImage& picture, int width, Filter filter) {
    fipWinImage result(width, picture.getHeight(), 32);
    const std::vector<Source> sources = SourcesOf(picture.getWidth(), width, filter);
    for (unsigned row = 0; row < result.getHeight(); ++row)
        std::ranges::transform(sources, result.Pixels(row).begin(), [&](const Source& source) {
            Mix mix;
            const RGBQUAD* next = &picture.Pixels(row)[source.first];
            for (const double weight : source.weights)
                mix.Add(*next++, weight);
            return mix.Pixel();
        });
    return result;
}

fipWinImage WithHeight(const fipWinImage& picture, int height, Filter filter) {
    fipWinImage result(picture.getWidth(), height, 32);
    const std::vector<Source> sources = SourcesOf(picture.getHeight(), height, filter);
    for (int row = 0; row < height; ++row) {
        std::vector<Mix> mixes(picture.getWidth());
        unsigned next = sources[row].first;
        for (const double weight : sources[row].weights) {
            const auto pixels = picture.Pixels(next++);
            for (std::size_t x = 0; x < mixes.size(); ++x)
                mixes[x].Add(pixels[x], weight);
        }
        std::ranges::transform(mixes, result.Pixels(row).begin(), &Mix::Pixel);
    }
    return result;
}

/// From the four pixels around the place; clear outside the picture.
RGBQUAD PixelAt(const fipWinImage& picture, double x, double y) {
    const double left = std::floor(x), low = std::floor(y);
    Mix mix;
    for (const double row : {low, low + 1})
        for (const double column : {left, left + 1})
            if (row >= 0 && row < picture.getHeight() && column >= 0 && column < picture.getWidth())
                mix.Add(picture.Pixels(static_cast<unsigned>(row))[static_cast<std::size_t>(column)],
                        (1 - std::abs(row - y)) * (1 - std::abs(column - x)));
    return mix.Pixel();
}

} // namespace

void Premultiply(fipWinImage& picture) {
    for (unsigned row = 0; row < picture.getHeight(); ++row) {
        auto* const pixels = reinterpret_cast<Pixel*>(picture.Pixels(row).data());
        std::transform(pixels, pixels + picture.getWidth(), pixels, Premultiplied);
    }
}

fipWinImage Resized(fipWinImage picture, SIZE size, Filter filter) {
    if (!picture.isValid() || size.cx <= 0 || size.cy <= 0 || !IsSanePictureSize(size.cx, size.cy))
        return {};
    const bool hasAlpha = picture.getBitsPerPixel() == 32 || !picture.paletteAlpha.empty();
    picture.convertTo32Bits();
    const auto resizeWidth = [&] {
        if (picture.getSize().cx != size.cx)
            picture = WithWidth(picture, size.cx, filter);
    };
    const bool getsNarrower = size.cx <= picture.getSize().cx; // which leaves less to do
    if (getsNarrower)
        resizeWidth();
    if (picture.getSize().cy != size.cy)
        picture = WithHeight(picture, size.cy, filter);
    if (!getsNarrower)
        resizeWidth();
    if (!hasAlpha)
        picture.convertTo24Bits();
    return picture;
}

fipWinImage Turned(const fipWinImage& picture, int degrees) {
    const double angle = degrees * std::numbers::pi / 180, cosine = std::cos(angle), sine = std::sin(angle);
    const double width = picture.getWidth(), height = picture.getHeight();
    const auto reach = [&](double along, double across) {
        return static_cast<unsigned>(std::lround(std::abs(along * cosine) + std::abs(across * sine))) +
               (degrees % 90 == 0 ? 0 : 1);
    };
    fipWinImage turned(reach(width, height), reach(height, width), 32);
    for (unsigned row = 0; row < turned.getHeight(); ++row)
        for (unsigned column = 0; column < turned.getWidth(); ++column) {
            const double x = column + 0.5 - turned.getWidth() / 2.0, y = row + 0.5 - turned.getHeight() / 2.0;
            turned.Pixels(row)[column] =
                PixelAt(picture, x * cosine + y * sine + width / 2 - 0.5, y * cosine - x * sine + height / 2 - 0.5);
        }
    return turned;
}

} // namespace Platform
