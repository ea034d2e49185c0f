#pragma once

#include <array>
#include <string_view>

struct LOGFONTW;

namespace jqMap {

/// The size of a text symbol's letters in pixels of an ordinary screen. Labels are laid out with these on every
/// device, so the same ones appear with and without antialiasing, and on paper.
class LabelMetrics {
public:
    static constexpr double kPixelsPerTenth = 96 / 254.0;

    explicit LabelMetrics(const LOGFONTW& font);

    int GetHeight() const { return m_height; }
    /// The text is in the map data's code page.
    int GetWidth(std::string_view text) const;

private:
    int m_height = 0;
    std::array<short, 256> m_widths{};
};

} // namespace jqMap
