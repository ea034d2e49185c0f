#pragma once

#include "platform/Types.h"

#include <span>
#include <string_view>
#include <vector>

namespace jqMap {

class LDrawStyle {
public:
    virtual SIZE Measure(std::wstring_view text) const = 0;

protected:
    ~LDrawStyle() = default;
};

/// Measures with the font that is selected in a context.
class xDrawStyle final : public LDrawStyle {
public:
    explicit xDrawStyle(HDC dc) : m_dc(dc) {}

    SIZE Measure(std::wstring_view text) const override;

private:
    HDC m_dc;
};

/// Where one letter stands.
struct TextPiece {
    int x; ///< of its origin on the baseline
    int y;
    int advance;
    int height;
    int angle; ///< degrees, counter-clockwise, from -180 to 179
};

/// Lays a text along a line, letter by letter. What the line is too short for runs straight on beyond its end.
/// Moving the line by whole pixels moves every letter by as much.
class LTextPath {
public:
    /// Pixels added to the width of every letter.
    static constexpr int kLetterSpacing = 1;

    /// With `centred` the line runs through the letters instead of under them. False for a line without points.
    bool Layout(std::wstring_view text, std::span<const POINT> points, const LDrawStyle& style, bool centred);
    /// One for each letter.
    const std::vector<TextPiece>& GetPieces() const { return m_pieces; }

private:
    std::vector<TextPiece> m_pieces;
};

} // namespace jqMap
