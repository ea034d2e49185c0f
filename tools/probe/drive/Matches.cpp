#include "tools/probe/drive/Matches.h"

#include "platform/text/CodePages.h"
#include "platform/windows/Desktop.h"
#include "tools/probe/drive/Words.h"

#include <ranges>
#include <set>

namespace Probe::Drive {
namespace {

// In heights of a line: how near another text must stand for a match to go on in it.
constexpr double kWidestGap = 2;
constexpr double kWidestLeading = 0.75;

RECT BoundsOf(std::span<const RECT> cells) {
    RECT bounds{};
    for (const RECT& cell : cells)
        UnionRect(&bounds, &bounds, &cell);
    return bounds;
}

/// That of a wrapped text's bounds may lie beside its letters.
POINT MiddleOfText(std::vector<RECT> cells) {
    std::erase(cells, RECT{});
    const RECT bounds = BoundsOf(cells);
    const RECT& middleCell = cells[cells.size() / 2];
    return MiddleOf(2 * Height(bounds) < 3 * Height(middleCell) ? bounds : middleCell);
}

/// Null when no part holds the point.
const ShownPart* PartAt(const ShownWindow& window, POINT point) {
    const auto found = std::find_if(window.parts.rbegin(), window.parts.rend(),
                                    [&](const ShownPart& part) { return PtInRect(&part.rect, point); });
    return found == window.parts.rend() ? nullptr : &*found;
}

Match MatchAt(const ShownWindow& window, const RECT& rect, POINT middle) {
    const ShownPart* part = PartAt(window, middle);
    return {window.handle, rect, middle, part ? *part : ShownPart()};
}

/// Whether a reader would go on from one to the other: further along the line, or in the line below.
bool LeadsTo(const ShownText& text, const ShownText& next) {
    if (&text == &next || text.cutAtEnd || next.cutAtStart)
        return false;
    const RECT& last = text.cells.back();
    const RECT& first = next.cells.front();
    const LONG middle = MiddleOf(first).y;
    if (middle < last.bottom)
        return middle >= last.top && first.left >= last.right && first.left - last.right <= kWidestGap * Height(last);
    return first.top - last.bottom <= kWidestLeading * Height(last) && first.left < last.right &&
           BoundsOf(next.cells).right > BoundsOf(text.cells).left;
}

void SkipBlank(std::wstring_view& wanted) {
    wanted.remove_prefix(wanted.starts_with(L' '));
}

/// Adds the cells of the letters that match from `index` on. A wrap may stand for a blank, or lie within a word.
bool MatchesFrom(const ShownWindow& window, const ShownText& text, std::size_t index, std::wstring_view wanted,
                 std::vector<RECT>& cells) {
    for (; index < text.text.size() && !wanted.empty(); ++index) {
        if (text.text[index] == L'\n')
            SkipBlank(wanted);
        else if (text.text[index] == wanted.front())
            wanted.remove_prefix(1);
        else
            return false;
        cells.push_back(text.cells[index]);
    }
    if (wanted.empty())
        return true;

    SkipBlank(wanted);
    const std::size_t matched = cells.size();
    return std::ranges::any_of(window.texts, [&](const ShownText& next) {
        cells.resize(matched);
        return next.text.front() == wanted.front() && LeadsTo(text, next) &&
               MatchesFrom(window, next, 0, wanted, cells);
    });
}

void AddTextMatches(const ShownWindow& window, const std::wstring& wanted, std::vector<Match>& matches) {
    for (const ShownText& text : window.texts) {
        for (std::size_t index = 0; (index = text.text.find(wanted.front(), index)) != text.text.npos;) {
            std::vector<RECT> cells;
            if (!MatchesFrom(window, text, index, wanted, cells)) {
                ++index;
                continue;
            }
            Match& match = matches.emplace_back(MatchAt(window, BoundsOf(cells), MiddleOfText(cells)));
            match.isWhole = index == 0 && cells.size() == text.cells.size();
            index += cells.size();
        }
    }
}

void AddTitleMatch(const ShownWindow& window, const std::wstring& wanted, std::vector<Match>& matches) {
    const std::wstring title = WithSingleBlanks(window.title);
    if (!window.hasTitleBar || title.find(wanted) == title.npos)
        return;
    const RECT bar{window.rect.left, window.rect.top - 1, window.rect.right, window.rect.top};
    WindowPart state = window.parts.empty() ? ShownPart() : window.parts.front();
    state.focused = window.handle == GetForegroundWindow();
    matches.push_back({window.handle, bar, MiddleOf(bar), state, title == wanted, true});
}

bool IsNamedBy(const WindowPart& part, const Target& target) {
    switch (target.kind) {
    case Target::Kind::Tag: return part.tag == target.text;
    case Target::Kind::Id: return part.id == target.id;
    case Target::Kind::Link: return part.link.starts_with(target.text) || part.anchor.starts_with(target.text);
    default: return false;
    }
}

std::vector<Match> MatchesIn(const ShownWindow& window, const Target& target) {
    std::vector<Match> matches;
    if (target.kind == Target::Kind::Text) {
        AddTitleMatch(window, target.text, matches);
        AddTextMatches(window, target.text, matches);
    }
    for (const ShownPart& part : window.parts)
        if (IsNamedBy(part, target))
            matches.push_back({window.handle, part.rect, part.middle, part});
    std::ranges::stable_sort(matches, {},
                             [](const Match& match) { return std::pair(match.rect.top, match.rect.left); });
    return matches;
}

std::vector<Match> MatchesOfPoint(const Screen& screen, POINT point) {
    const RECT pixel{point.x, point.y, point.x + 1, point.y + 1};
    for (const ShownWindow& window : screen)
        if (PartAt(window, point))
            return {MatchAt(window, pixel, point)};
    const RECT desktop{0, 0, GetSystemMetrics(SM_CXSCREEN), GetSystemMetrics(SM_CYSCREEN)};
    return PtInRect(&desktop, point) ? std::vector{Match{nullptr, pixel, point}} : std::vector<Match>();
}

/// Empty for a part that has neither a name nor a state.
std::string Describe(const WindowPart& part) {
    std::string words;
    const auto addName = [&](const char* prefix, const std::wstring& name) {
        const bool isPlain = name.find_first_of(L" \"\n") == name.npos;
        words += name.empty() ? "" : prefix + (isPlain ? Platform::ToUtf8(name) : Quoted(name));
    };
    addName(" tag:", part.tag);
    addName(" id:", part.id ? std::to_wstring(*part.id) : L"");
    addName(" link:", part.link);
    addName(" link:", part.anchor);
    for (const State state : {State::Disabled, State::Checked, State::Unchecked, State::Focused})
        if (HasState(part, state) && (state != State::Unchecked || part.checked))
            (words += ' ') += NameOf(state);
    return words;
}

std::string Describe(const RECT& rect) {
    return std::to_string(rect.left) + ',' + std::to_string(rect.top) + ' ' + std::to_string(Width(rect)) + 'x' +
           std::to_string(Height(rect));
}

/// The letters of a text that lie in a rectangle, with the blanks between them.
std::wstring PieceIn(const ShownText& text, const RECT& rect) {
    std::wstring piece;
    for (std::size_t index = 0; index < text.text.size(); ++index)
        if (IsBlank(text.text[index]) || PtInRect(&rect, MiddleOf(text.cells[index])))
            piece += text.text[index];
    return WithSingleBlanks(piece);
}

/// The texts that lie wholly in each part, and in none inside that.
std::map<const ShownPart*, std::vector<const ShownText*>> TextsByPart(const ShownWindow& window) {
    std::map<const ShownPart*, std::vector<const ShownText*>> texts;
    for (const ShownText& text : window.texts) {
        const ShownPart* part = PartAt(window, MiddleOfText(text.cells));
        if (part && PieceIn(text, part->rect) == WithSingleBlanks(text.text))
            texts[part].push_back(&text);
    }
    return texts;
}

/// A link may be some words of a paragraph. Empty for other parts.
std::wstring WordsOfLink(const ShownWindow& window, const ShownPart& part) {
    std::wstring words;
    if (!part.link.empty())
        for (const ShownText& text : window.texts)
            words += PieceIn(text, part.rect) + L' ';
    return words;
}

/// A control that holds just one text shares its line with it.
std::string ListTexts(const ShownWindow& window) {
    std::multimap<std::pair<LONG, LONG>, std::string> lines;
    const auto add = [&](const RECT& rect, std::wstring_view text, const std::string& words) {
        lines.emplace(std::pair(rect.top, rect.left), Describe(rect) + ' ' + Quoted(WithSingleBlanks(text)) + words);
    };

    auto textsByPart = TextsByPart(window);
    std::set<const ShownText*> listed;
    for (const ShownPart& part : window.parts | std::views::drop(1)) {
        const std::string words = Describe(part);
        if (words.empty())
            continue;
        const ShownText* text = textsByPart[&part].size() == 1 ? textsByPart[&part].front() : nullptr;
        add(part.rect, text ? text->text : WordsOfLink(window, part), words);
        listed.insert(text);
    }
    for (const ShownText& text : window.texts)
        if (!listed.contains(&text))
            add(BoundsOf(text.cells), text.text, "");

    std::string list = "window " + Quoted(window.title) + ' ' + Describe(window.rect) + '\n';
    for (const auto& [place, line] : lines)
        list += line + '\n';
    return list;
}

} // namespace

std::vector<Match> FindMatches(const Screen& screen, const Target& target) {
    if (target.kind == Target::Kind::At)
        return MatchesOfPoint(screen, target.point);
    std::vector<Match> matches;
    for (const ShownWindow& window : screen)
        std::ranges::move(MatchesIn(window, target), std::back_inserter(matches));
    std::ranges::stable_partition(matches, &Match::isWhole);
    return matches;
}

std::optional<Match> ChooseMatch(const std::vector<Match>& matches, const Target& target) {
    const std::size_t index = target.ordinal.value_or(1) - 1;
    if (index >= matches.size())
        return std::nullopt;
    const bool titleYields = !target.ordinal && matches[0].isTitle && matches.size() > 1 &&
                             matches[1].window == matches[0].window && matches[1].isWhole == matches[0].isWhole;
    return matches[titleYields ? 1 : index];
}

bool HasState(const WindowPart& part, State state) {
    switch (state) {
    case State::Enabled: return part.enabled;
    case State::Disabled: return !part.enabled;
    case State::Checked: return part.checked.value_or(false);
    case State::Unchecked: return !part.checked.value_or(false);
    case State::Focused: return part.focused;
    default: return true;
    }
}

std::string ListTexts(const Screen& screen) {
    std::string list;
    for (const ShownWindow& window : screen)
        list += ListTexts(window);
    return list;
}

} // namespace Probe::Drive
