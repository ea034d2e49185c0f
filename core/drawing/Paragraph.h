#pragma once

#include "platform/Types.h"

#include <string>
#include <string_view>
#include <vector>

class DCFontScope;

namespace VeskCommon {

/// One paragraph of a data text (core/text/Markup.h), broken into lines and drawn in styles of the context's font.
class CParagraph {
public:
    struct Style {
        COLORREF colour = 0;
        /// Bold, Italic and Underline of DCFontScope.
        unsigned bits = 0;
        bool operator==(const Style&) const = default;
    };

    struct Run {
        Style style;
        std::wstring text;
        /// Known only for the runs of a line.
        int width = 0;
    };

    struct CDrawLine {
        std::vector<Run> runs;
        int Width() const;
    };

    enum Mode : int { Hyphenated = 1, WholeWords = 2 };
    enum Alignment : int { Left = 1, Right = 2, Centred = 3 };

    /// Stands for a non-breaking space in the parsed runs.
    static constexpr wchar_t kNoBreakSpace = 1;

    CParagraph(std::wstring_view text, Style initial, int mode);

    /// Returns the height. The indent moves the first line to the right or, when negative, all the others. A word wider
    /// than a line sticks out.
    int Layout(HDC dc, int width, int indent, int alignment);

    /// Draws the lines of the last layout; the context's font, colour and background mode stay as they were.
    void Draw(HDC dc, const RECT& rect) const;

    /// Of the context's font at the last layout: how far the first base line lies below the top.
    int GetAscent() const { return m_ascent; }

    const std::vector<Run>& Runs() const { return m_runs; }
    const std::vector<CDrawLine>& Lines() const { return m_lines; }

private:
    int LineStart(std::size_t index, const RECT& rect) const;
    void DrawLine(DCFontScope& scope, const CDrawLine& line, RECT place) const;

    std::vector<Run> m_runs;
    bool m_hyphenate;
    std::vector<CDrawLine> m_lines;
    int m_lineHeight = 0;
    int m_ascent = 0;
    int m_indent = 0;
    int m_alignment = Left;
};

} // namespace VeskCommon
