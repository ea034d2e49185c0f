#include "platform/windows/controls/edit/TextLayout.h"

#include "platform/drawing/fonts/TextLine.h"
#include "platform/windows/Windows.h"

#include <algorithm>
#include <cmath>

namespace Platform {
namespace {

std::vector<TextLayout::Line> ParagraphsOf(std::wstring_view text) {
    std::vector<TextLayout::Line> paragraphs;
    std::size_t start = 0;
    for (std::size_t end = text.find(L'\n'); end != text.npos; end = text.find(L'\n', start)) {
        paragraphs.push_back({start, end > start && text[end - 1] == L'\r' ? end - 1 : end});
        start = end + 1;
    }
    paragraphs.push_back({start, text.size()});
    return paragraphs;
}

} // namespace

void TextLayout::Arrange(std::wstring text, HFONT font, std::optional<int> wrapWidth) {
    const std::vector<Line> paragraphs = wrapWidth ? ParagraphsOf(text) : std::vector{Line{0, text.size()}};
    m_text = std::move(text);
    std::ranges::replace_if(
        m_text, [](wchar_t unit) { return unit < L' '; }, L' ');
    Measure(font);

    m_lines.clear();
    for (const Line& paragraph : paragraphs)
        Wrap(paragraph, wrapWidth.value_or(m_edges.back()));
}

int TextLayout::LineOf(std::size_t position) const {
    return static_cast<int>(std::ranges::upper_bound(m_lines, position, {}, &Line::start) - m_lines.begin() - 1);
}

std::wstring_view TextLayout::TextOf(int line) const {
    return std::wstring_view(m_text).substr(m_lines[line].start, m_lines[line].end - m_lines[line].start);
}

int TextLayout::XOf(int line, std::size_t position) const {
    return m_edges[std::clamp(position, m_lines[line].start, m_lines[line].end)] - m_edges[m_lines[line].start];
}

std::size_t TextLayout::PositionAt(int line, int x) const {
    line = std::clamp(line, 0, LineCount() - 1);
    const auto [start, end] = m_lines[line];
    const bool wrapped = line + 1 < LineCount() && m_lines[line + 1].start == end; // its end is the next one's start
    std::size_t position = start;
    while (position < (wrapped ? end - 1 : end) && (XOf(line, position) + XOf(line, position + 1)) / 2 < x)
        ++position;
    return position;
}

void TextLayout::Measure(HFONT font) {
    const HDC dc = GetDC(nullptr);
    SelectObject(dc, font);
    LetterSetter setter(SelectedFace(*FindContext(dc)));
    m_edges.assign(1, 0);
    for (std::size_t at = 0; at < m_text.size();) {
        m_edges.back() = Narrow(std::llround(setter.Add(NextCharacter(m_text, at))));
        m_edges.resize(at + 1, Narrow(std::llround(setter.End())));
    }
    ReleaseDC(nullptr, dc);
}

/// Lines break after spaces, which may overhang; a word that is too long is cut.
void TextLayout::Wrap(Line paragraph, int width) {
    std::size_t start = paragraph.start;
    std::size_t afterSpace = start;
    for (std::size_t at = start; at < paragraph.end; ++at) {
        if (m_text[at] == L' ') {
            afterSpace = at + 1;
        } else if (at > start && m_edges[at + 1] - m_edges[start] > width && !SplitsCharacter(m_text, at)) {
            m_lines.push_back({start, afterSpace > start ? afterSpace : at});
            start = m_lines.back().end;
        }
    }
    m_lines.push_back({start, paragraph.end});
}

} // namespace Platform
