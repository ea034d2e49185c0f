#include "map/engine/device/JQGraphLibScaleDevice.h"

#include "map/engine/geometry/GeoPoint.h"

#include <algorithm>

namespace jqMap {

namespace {

constexpr double kMillimetresPerInch = 25.4;
constexpr double kTenthsPerMillimetre = 10;
constexpr double kScreenDotsPerInch = 100;

/// Truncates, and leaves room to add such sizes up.
int ToPixels(double value) {
    constexpr int kLimit = IJQDeviceTransformation::kCoordinateLimit;
    return std::clamp(ToCoordinate(value), -kLimit, kLimit);
}

} // namespace

void JQGraphLibScaleDevice::SetPixelsPerMillimetre(double pixels) {
    m_pixelsPerMillimetre = pixels;
    SetDotsPerInch(ToCoordinate(pixels * kMillimetresPerInch));
}

void JQGraphLibScaleDevice::SetDotsPerInch(int dots) {
    m_dotsPerInch = dots;
    m_dpiFactor = 0;
}

void JQGraphLibScaleDevice::UpdateDpiFactor() {
    m_dpiFactor = std::max(ToCoordinate(m_dotsPerInch / kScreenDotsPerInch + 0.5), 1);
}

double JQGraphLibScaleDevice::GetSymbolScaleFactor(const SymbolScale& scale) const {
    int current = scale.scale;
    if (scale.maximum != 0)
        current = std::min(current, scale.maximum);
    if (scale.minimum != 0)
        current = std::max(current, scale.minimum);
    return current == 0 || scale.reference == 0 ? 1.0 : double(scale.reference) / current;
}

double JQGraphLibScaleDevice::PixelsPerSymbolUnit(const SymbolScale* scale) const {
    return GetSymbolScaleFactor(scale ? *scale : m_symbolScale) * m_pixelsPerMillimetre / kTenthsPerMillimetre;
}

int JQGraphLibScaleDevice::ScaleLength(int length, const SymbolScale* scale) const {
    return ToPixels(PixelsPerSymbolUnit(scale) * length);
}

int JQGraphLibScaleDevice::ScaleLengthAtLeastOne(int length, const SymbolScale* scale) const {
    return std::max(ScaleLength(length, scale), 1);
}

int JQGraphLibScaleDevice::ScaleLengthNonZero(int length, const SymbolScale* scale) const {
    const int pixels = ScaleLength(length, scale);
    return pixels == 0 ? 1 : pixels;
}

int JQGraphLibScaleDevice::ScaleEvenWidth(int length, const SymbolScale* scale) const {
    if (length <= 0)
        return 0;
    return std::max((ScaleLength(ToCoordinate(2.0 * length), scale) + 1) / 2 * 2, 2);
}

void JQGraphLibScaleDevice::ScalePointByDpi(POINT& result, const POINT& point) {
    if (m_dpiFactor == 0)
        UpdateDpiFactor();
    result = {ToCoordinate(double(point.x) * m_dpiFactor), ToCoordinate(double(point.y) * m_dpiFactor)};
}

void JQGraphLibScaleDevice::ScalePoints(POINT* points, std::size_t count, const SymbolScale* scale) const {
    const double factor = PixelsPerSymbolUnit(scale);
    for (POINT& point : std::span(points, count))
        point = {ToPixels(factor * point.x), ToPixels(factor * point.y)};
}

void JQGraphLibScaleDevice::ScaleRect(POINT* corners, const SymbolScale* scale) const {
    ScalePoints(corners, 2, scale);
}

int JQGraphLibScaleDevice::ToDevicePixels(int tenths) const {
    return ToPixels(tenths * m_pixelsPerMillimetre / kTenthsPerMillimetre + 0.5);
}

int JQGraphLibScaleDevice::FromDevicePixels(int pixels) const {
    return ToCoordinate(pixels * kTenthsPerMillimetre / m_pixelsPerMillimetre + 0.5);
}

} // namespace jqMap
