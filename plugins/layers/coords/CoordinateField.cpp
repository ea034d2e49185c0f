#include "plugins/layers/coords/CoordinateField.h"

#include <cmath>

namespace LumoLayer {
namespace {

constexpr const wchar_t* kMask = LR"(!990\°\ 00\'\ 00\.00\";1; )";

constexpr long kMinute = 6000; ///< in hundredths of a second
constexpr long kDegree = 60 * kMinute;
constexpr double kGreatest = 999; ///< the degrees that fit in

std::wstring Digits(long number, std::size_t width, wchar_t filler) {
    const std::wstring digits = std::to_wstring(number);
    return std::wstring(width - std::min(width, digits.size()), filler) + digits;
}

/// Whole seconds are never shown as 60.
std::wstring TextOf(double angle) {
    const long hundredths = std::lround(std::fmin(std::abs(angle), kGreatest) * kDegree);
    return Digits(hundredths / kDegree, 3, L' ') + L"° " + Digits(hundredths % kDegree / kMinute, 2, L'0') + L"' " +
           Digits(hundredths % kMinute / 100, 2, L'0') + L'.' + Digits(hundredths % 100, 2, L'0') + L'"';
}

/// What is no number counts as 0.
double NumberAt(const std::wstring& text, std::size_t place, std::size_t length) {
    return place < text.size() ? std::wcstol(text.substr(place, length).c_str(), nullptr, 10) : 0;
}

double AngleOf(const std::wstring& text) {
    return NumberAt(text, 0, 3) + NumberAt(text, 5, 2) / 60 +
           (NumberAt(text, 9, 2) + NumberAt(text, 12, 2) / 100) / 3600;
}

} // namespace

void CoordinateField::SetMask() {
    m_mask.SetMask(kMask);
}

void CoordinateField::Show(double angle) {
    m_shown = TextOf(angle);
    m_isNegative = angle < 0;
    SetWindowTextW(m_mask.Handle(), m_shown.c_str());
}

double CoordinateField::Read() const {
    const std::wstring text = GetWindowTextW(m_mask.Handle());
    return m_isNegative && text == m_shown ? -AngleOf(text) : AngleOf(text);
}

} // namespace LumoLayer
