#include "platform/drawing/fonts/TextBlock.h"

#include "platform/drawing/fonts/TextLine.h"

#include <cmath>

namespace Platform {
namespace {

constexpr std::size_t kNone = std::wstring::npos;
constexpr int kLettersPerTab = 8;
constexpr std::wstring_view kEllipsis = L"...";

/// Takes the text up to the next line break, and the break, off the front.
std::wstring_view TakeParagraph(std::wstring_view& text) {
    const std::wstring_view paragraph = text.substr(0, text.find_first_of(L"\r\n"));
    text.remove_prefix(paragraph.size());
    text.remove_prefix(text.starts_with(L"\r\n") ? 2 : std::min<std::size_t>(text.size(), 1));
    return paragraph;
}

/// Adds the number of spaces that comes nearest to the next tab stop.
void AppendTab(FontFace& face, std::wstring& text) {
    const int tab = std::max(kLettersPerTab * face.Metrics().tmAveCharWidth, 1);
    const int space = static_cast<int>(std::max<Coordinate>(TextWidth(face, L" "), 1));
    const Coordinate gap = tab - TextWidth(face, text) % tab;
    text.append(std::max<Coordinate>((gap + space / 2) / space, 1), L' ');
}

BlockLine Unescape(FontFace& face, std::wstring_view text, UINT format) {
    BlockLine line;
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] == L'&' && !(format & DT_NOPREFIX)) {
            if (++i == text.size())
                break;
            if (text[i] != L'&' && !(format & DT_HIDEPREFIX))
                line.mnemonic = line.text.size();
        }
        if (text[i] == L'\t' && format & DT_EXPANDTABS)
            AppendTab(face, line.text);
        else
            line.text += text[i];
    }
    return line;
}

std::size_t CharacterLength(std::wstring_view text, std::size_t index) {
    return SplitsCharacter(text, index + 1) ? 2 : 1;
}

/// How many elements from the start fit the width.
std::size_t CountFitting(FontFace& face, std::wstring_view text, Coordinate width) {
    LetterSetter setter(face);
    std::size_t count = 0;
    for (std::size_t next = 0; next < text.size(); count = next) {
        setter.Add(NextCharacter(text, next));
        if (std::llround(setter.End()) > width)
            break;
    }
    return count;
}

/// How many elements of a text that is not empty make its first line, without the spaces at which it breaks.
std::size_t FirstLineLength(FontFace& face, std::wstring_view text, Coordinate width, UINT format) {
    const std::size_t fitting = CountFitting(face, text, width);
    const std::size_t firstWord = text.find_first_not_of(L' ');
    if (fitting == text.size() || firstWord == kNone)
        return text.size();
    if (const std::size_t space = text.rfind(L' ', fitting); space != kNone && space > firstWord)
        return text.find_last_not_of(L' ', space) + 1;
    if (format & DT_EDITCONTROL)
        return std::max(fitting, CharacterLength(text, 0));
    return std::min(text.find(L' ', firstWord), text.size());
}

void Wrap(FontFace& face, const BlockLine& paragraph, Coordinate width, UINT format, std::vector<BlockLine>& lines) {
    const std::wstring_view text = paragraph.text;
    for (std::size_t start = 0; start < text.size();) {
        const std::size_t length = FirstLineLength(face, text.substr(start), width, format);
        const bool hasMnemonic = paragraph.mnemonic >= start && paragraph.mnemonic < start + length;
        lines.push_back({std::wstring(text.substr(start, length)), hasMnemonic ? paragraph.mnemonic - start : kNone});
        start = text.find_first_not_of(L' ', start + length);
    }
}

void Shorten(FontFace& face, BlockLine& line, Coordinate width) {
    if (line.text.empty() || TextWidth(face, line.text) <= width)
        return;
    const std::size_t fitting = CountFitting(face, line.text, width - TextWidth(face, kEllipsis));
    line.text.resize(std::max(fitting, CharacterLength(line.text, 0)));
    if (line.mnemonic >= line.text.size())
        line.mnemonic = kNone;
    line.text += kEllipsis;
}

} // namespace

std::vector<BlockLine> BreakIntoLines(FontFace& face, std::wstring_view text, Coordinate width, UINT format) {
    const bool single = format & DT_SINGLELINE;
    std::vector<BlockLine> lines;
    do {
        BlockLine paragraph = Unescape(face, single ? std::exchange(text, {}) : TakeParagraph(text), format);
        if (!single && format & DT_WORDBREAK && !paragraph.text.empty())
            Wrap(face, paragraph, width, format, lines);
        else
            lines.push_back(std::move(paragraph));
    } while (!text.empty());
    if (format & DT_END_ELLIPSIS) {
        for (BlockLine& line : lines)
            Shorten(face, line, width);
    }
    return lines;
}

} // namespace Platform
