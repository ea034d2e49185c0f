#include "core/drawing/Paragraph.h"

#include "core/drawing/DCFontScope.h"
#include "core/text/Hyphenation.h"

#include <algorithm>
#include <utility>

namespace VeskCommon {
namespace {

using Style = CParagraph::Style;
using Run = CParagraph::Run;
using Line = CParagraph::CDrawLine;

constexpr UINT kTextFormat = DT_SINGLELINE | DT_NOPREFIX;

/// The style that a token with this letter changes, or 0.
unsigned StyleBitOf(wchar_t letter) {
    switch (letter) {
    case L'i': return DCFontScope::Italic;
    case L'u': return DCFontScope::Underline;
    case L'p': return DCFontScope::Bold;
    default: return 0;
    }
}

/// False when the two characters are no style token.
bool ApplyToken(wchar_t lead, wchar_t letter, Style& style) {
    const unsigned bit = StyleBitOf(letter);
    if (bit == 0)
        return false;
    // "p" stands for plain, so it is its closing token that makes the text bold.
    const bool on = lead == (letter == L'p' ? L'/' : L'\\');
    style.bits = on ? style.bits | bit : style.bits & ~bit;
    return true;
}

/// What a backslash and this character stand for, or 0.
wchar_t Unescaped(wchar_t character) {
    switch (character) {
    case L'\\':
    case L'/': return character;
    case L'_': return CParagraph::kNoBreakSpace;
    case L'n': return L'\n';
    default: return 0;
    }
}

std::vector<Run> Parse(std::wstring_view text, Style style) {
    std::vector<Run> runs;
    const auto emit = [&](wchar_t character) {
        if (runs.empty() || runs.back().style != style)
            runs.push_back({style});
        runs.back().text += character;
    };
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] != L'\\' && text[i] != L'/')
            emit(text[i]);
        else if (i + 1 == text.size() || ApplyToken(text[i], text[i + 1], style))
            ++i;
        else if (text[i] == L'\\' && Unescaped(text[i + 1]))
            emit(Unescaped(text[++i]));
        else
            emit(text[i]);
    }
    return runs;
}

HDC ApplyStyle(DCFontScope& scope, const Style& style) {
    scope.SetTextColor(style.colour);
    scope.SetStyle(style.bits);
    return scope.Apply();
}

int AscentOf(HDC dc) {
    TEXTMETRICW metrics{};
    GetTextMetricsW(dc, &metrics);
    return metrics.tmAscent;
}

/// Fills lines with the runs that it is given.
class LineBreaker {
public:
    LineBreaker(DCFontScope& scope, int firstWidth, int otherWidth)
        : m_scope(scope), m_firstWidth(firstWidth), m_otherWidth(otherWidth) {}

    void AddRun(const Style& style, std::wstring_view text) {
        m_style = style;
        std::wstring word;
        for (const wchar_t character : text) {
            m_skipSpaces = m_skipSpaces && character == L' ';
            if (character == L'\n' || character == L' ' || character == kOptionalHyphen ||
                character == kBreakAfterHyphen)
                word = BreakAt(character, word);
            else
                word += character == CParagraph::kNoBreakSpace ? L' ' : character;
        }
        AddWord(word, false);
        FlushRun();
    }

    std::vector<Line> Finish() {
        TrimLine();
        if (m_line.Width() > 0)
            m_lines.push_back(std::move(m_line));
        return std::move(m_lines);
    }

private:
    /// Places the word before a break point and returns the start of the next.
    std::wstring BreakAt(wchar_t point, const std::wstring& word) {
        if (!m_skipSpaces)
            AddWord(word, point == kOptionalHyphen);
        if (point == L'\n') {
            FinishLine();
            m_skipSpaces = false;
        }
        return point == L' ' && !m_skipSpaces ? L" " : L"";
    }

    void AddWord(std::wstring word, bool hyphen) {
        const int available = (m_lines.empty() ? m_firstWidth : m_otherWidth) - m_line.Width();
        if (Measure(m_style, m_accepted + word + (hyphen ? L"-" : L"")) > available) {
            FinishLine();
            word.erase(0, word.find_first_not_of(L' '));
            m_skipSpaces = word.empty();
        }
        m_accepted += word;
        m_endsInHyphen = hyphen;
    }

    void FlushRun() {
        const std::wstring text = std::exchange(m_accepted, {}) + (std::exchange(m_endsInHyphen, false) ? L"-" : L"");
        if (!text.empty())
            m_line.runs.push_back({m_style, text, Measure(m_style, text)});
    }

    void FinishLine() {
        FlushRun();
        TrimLine();
        m_lines.push_back(std::exchange(m_line, {}));
    }

    void TrimLine() {
        for (; !m_line.runs.empty(); m_line.runs.pop_back()) {
            Run& last = m_line.runs.back();
            last.text.erase(last.text.find_last_not_of(L' ') + 1);
            last.width = Measure(last.style, last.text);
            if (last.width > 0)
                return;
        }
    }

    int Measure(const Style& style, const std::wstring& text) {
        RECT extent{};
        DrawTextW(ApplyStyle(m_scope, style), text.c_str(), static_cast<int>(text.size()), &extent,
                  kTextFormat | DT_CALCRECT);
        return extent.right;
    }

    DCFontScope& m_scope;
    const int m_firstWidth;
    const int m_otherWidth;
    std::vector<Line> m_lines;
    Line m_line;
    Style m_style;
    /// What the current line holds of the current run, and whether a hyphen follows if the line ends there.
    std::wstring m_accepted;
    bool m_endsInHyphen = false;
    bool m_skipSpaces = false;
};

} // namespace

int CParagraph::CDrawLine::Width() const {
    int width = 0;
    for (const Run& run : runs)
        width += run.width;
    return width;
}

CParagraph::CParagraph(std::wstring_view text, Style initial, int mode)
    : m_runs(Parse(text, initial)), m_hyphenate(mode == Hyphenated) {}

int CParagraph::Layout(HDC dc, int width, int indent, int alignment) {
    DCFontScope scope(dc);
    SIZE letter{};
    GetTextExtentPoint32W(ApplyStyle(scope, {}), L"W", 1, &letter);
    m_lineHeight = letter.cy;
    m_ascent = AscentOf(dc);
    m_indent = indent;
    m_alignment = alignment;

    LineBreaker breaker(scope, width - std::max(indent, 0), width + std::min(indent, 0));
    for (const Run& run : m_runs)
        breaker.AddRun(run.style, m_hyphenate ? HyphenateRu(run.text) : run.text);
    m_lines = breaker.Finish();
    return m_lineHeight * static_cast<int>(m_lines.size());
}

void CParagraph::Draw(HDC dc, const RECT& rect) const {
    DCFontScope scope(dc);
    const int backgroundMode = SetBkMode(dc, TRANSPARENT);
    int top = rect.top;
    for (std::size_t i = 0; i < m_lines.size(); ++i, top += m_lineHeight)
        DrawLine(scope, m_lines[i], {LineStart(i, rect), top, rect.right, rect.bottom});
    SetBkMode(dc, backgroundMode);
}

int CParagraph::LineStart(std::size_t index, const RECT& rect) const {
    const int indented = rect.left + std::max(index == 0 ? m_indent : -m_indent, 0);
    switch (m_alignment) {
    case Left: return indented;
    case Centred: return indented + (rect.right - indented - m_lines[index].Width()) / 2;
    case Right: return rect.right - m_lines[index].Width();
    default: return rect.left;
    }
}

void CParagraph::DrawLine(DCFontScope& scope, const CDrawLine& line, RECT place) const {
    for (const Run& run : line.runs) {
        const HDC dc = ApplyStyle(scope, run.style);
        RECT target{place.left, place.top + AscentOf(dc) - m_ascent, place.right, place.bottom};
        DrawTextW(dc, run.text.c_str(), static_cast<int>(run.text.size()), &target, kTextFormat);
        place.left += run.width;
    }
}

} // namespace VeskCommon
