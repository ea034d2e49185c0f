#include "platform/windows/drive/TextAssembly.h"

#include "platform/Rect.h"
#include "platform/text/CodePages.h"

namespace Platform {
namespace {

/// Cells may be so far apart, or overlap so much, and still touch.
constexpr int kSlack = 1;

// In heights of a line.
constexpr double kWidestUndrawnBlank = 0.4;
constexpr double kWidestGapInParagraph = 3;

struct Piece {
    ShownText shown;
    Letter first;
    Letter last;

    explicit Piece(const Letter& letter) : first(letter) { Add(letter); }

    void Add(const Letter& letter) {
        AppendUtf16(shown.text, letter.character);
        shown.cells.resize(shown.text.size(), letter.cell);
        last = letter;
    }

    void AddSeparator(wchar_t separator) {
        shown.text += separator;
        shown.cells.emplace_back();
    }
};

bool AreLevel(const RECT& a, const RECT& b) {
    return 2 * (std::min(a.bottom, b.bottom) - std::max(a.top, b.top)) > std::min(Height(a), Height(b));
}

/// How far behind a letter the next one of its text may begin.
double Reach(const Letter& letter, const Letter& next) {
    if (!letter.closes || !next.opens)
        return std::max(letter.blankAfter, next.blankBefore) + kSlack;
    const double undrawn = letter.paragraph ? kWidestGapInParagraph : kWidestUndrawnBlank;
    return letter.blankAfter + next.blankBefore + undrawn * Height(letter.cell);
}

bool Follows(const Letter& letter, const Letter& next) {
    if (!AreLevel(letter.cell, next.cell) || (letter.closes && next.opens && letter.paragraph != next.paragraph))
        return false;
    const int gap = next.cell.left - letter.cell.right;
    return 2 * gap >= -Width(letter.cell) && gap <= Reach(letter, next);
}

void Continue(Piece& line, const Letter& letter) {
    const int gap = letter.cell.left - line.last.cell.right;
    if (gap > kSlack || (gap > 0 && (line.last.blankAfter || letter.blankBefore)))
        line.AddSeparator(L' ');
    line.Add(letter);
}

std::vector<Piece> JoinIntoLines(std::vector<Letter> letters) {
    std::ranges::stable_sort(letters, {}, [](const Letter& letter) { return letter.cell.left; });
    std::vector<Piece> lines;
    std::multimap<LONG, std::size_t> byTop;
    int tallest = 0;
    for (const Letter& letter : letters) {
        const auto end = byTop.lower_bound(letter.cell.bottom);
        const auto found = std::find_if(byTop.lower_bound(letter.cell.top - tallest), end,
                                        [&](const auto& entry) { return Follows(lines[entry.second].last, letter); });
        if (found != end) {
            Continue(lines[found->second], letter);
            continue;
        }
        tallest = std::max(tallest, Height(letter.cell));
        byTop.emplace(letter.cell.top, lines.size());
        lines.emplace_back(letter);
    }
    return lines;
}

bool GoesOnIn(const Piece& text, const Piece& line) {
    const Letter& last = text.last;
    return last.paragraph && last.paragraph == line.first.paragraph && last.closes && line.first.opens &&
           line.first.cell.top - last.cell.bottom <= kWidestGapInParagraph * Height(last.cell) &&
           (!AreLevel(last.cell, line.first.cell) || line.first.cell.left >= last.cell.right);
}

void Append(Piece& text, const Piece& line) {
    text.AddSeparator(L'\n');
    text.shown.text += line.shown.text;
    text.shown.cells.insert(text.shown.cells.end(), line.shown.cells.begin(), line.shown.cells.end());
    text.last = line.last;
}

} // namespace

std::vector<ShownText> AssembleTexts(std::vector<Letter> letters) {
    std::vector<Piece> lines = JoinIntoLines(std::move(letters));
    std::ranges::stable_sort(lines, {}, [](const Piece& line) { return line.first.cell.top; });

    std::vector<Piece> pieces;
    for (Piece& line : lines) {
        const auto found =
            std::find_if(pieces.rbegin(), pieces.rend(), [&](const Piece& text) { return GoesOnIn(text, line); });
        if (found != pieces.rend())
            Append(*found, line);
        else
            pieces.push_back(std::move(line));
    }

    std::vector<ShownText> texts;
    for (Piece& piece : pieces) {
        piece.shown.cutAtStart = !piece.first.opens;
        piece.shown.cutAtEnd = !piece.last.closes;
        texts.push_back(std::move(piece.shown));
    }
    return texts;
}

} // namespace Platform
