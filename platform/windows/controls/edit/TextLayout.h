#pragma once

#include "platform/Types.h"

#include <optional>
#include <string>
#include <vector>

namespace Platform {

/// Where the letters of an edit control stand. There is always a line.
class TextLayout {
public:
    /// Without its line break.
    struct Line {
        std::size_t start = 0;
        std::size_t end = 0;
    };

    /// Without a width to wrap at, all is one line.
    void Arrange(std::wstring text, HFONT font, std::optional<int> wrapWidth);

    int LineCount() const { return static_cast<int>(m_lines.size()); }
    int LineOf(std::size_t position) const;

    /// What is drawn: control characters have become spaces.
    std::wstring_view TextOf(int line) const;

    /// From the start of a line; the position is kept within it.
    int XOf(int line, std::size_t position) const;

    /// The nearest place in the nearest line.
    std::size_t PositionAt(int line, int x) const;

private:
    void Measure(HFONT font);
    void Wrap(Line paragraph, int width);

    std::wstring m_text;
    std::vector<int> m_edges{0}; ///< Of each position, as if all were one line.
    std::vector<Line> m_lines{Line{}};
};

} // namespace Platform
