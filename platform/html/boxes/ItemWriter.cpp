#include "platform/html/boxes/ItemWriter.h"

#include "platform/html/paint/Font.h"
#include "platform/html/tree/Ascii.h"
#include "platform/text/CodePages.h"

#include <glib.h>

namespace Platform::Html {
namespace {

using Break = Item::Break;
using Kind = Item::Kind;

constexpr wchar_t kNoBreakSpace = 0x00A0;
constexpr wchar_t kSoftHyphen = 0x00AD;
constexpr wchar_t kZeroWidthSpace = 0x200B;
constexpr wchar_t kHyphen = 0x2010;
constexpr wchar_t kAtom = 0xFFFC; ///< Stands for a picture or an inline block.
constexpr wchar_t kLastAscii = 0x7F;
constexpr int kBlanksInTab = 8;

bool IsAsciiDigit(wchar_t c) {
    return c >= L'0' && c <= L'9';
}

bool IsAsciiAlphanumeric(wchar_t c) {
    return IsAsciiDigit(c) || (c <= kLastAscii && IsLetter(static_cast<char>(c)));
}

bool ClingsToPrevious(wchar_t c) {
    return c == kNoBreakSpace || std::wstring_view(L")]}!?,.:;/'\"»…-–").find(c) != std::wstring_view::npos;
}

/// The rules that browsers follow for Russian and English.
bool MayBreakBetween(wchar_t beforeLast, wchar_t last, wchar_t next) {
    switch (last) {
    case kAtom: return next != kNoBreakSpace;
    case L'-':
        if (IsAsciiDigit(next))
            return IsAsciiAlphanumeric(beforeLast);
        return !ClingsToPrevious(next) && (next <= kLastAscii || (beforeLast != L' ' && beforeLast != L'\n'));
    case kHyphen:
    case L'–':
    case L'—':
    case L'…':
    case L'?': return !ClingsToPrevious(next);
    case L'/':
    case L'!': return next > kLastAscii && !ClingsToPrevious(next);
    case L' ': // The element that a blank stands in decides.
    case kNoBreakSpace: return false;
    default: return next == L'—';
    }
}

wchar_t Transformed(wchar_t letter, TextTransform transform, bool startsWord) {
    if (transform == TextTransform::Upper || (transform == TextTransform::Capitalize && startsWord))
        return g_unichar_toupper(letter);
    return transform == TextTransform::Lower ? g_unichar_tolower(letter) : letter;
}

} // namespace

void ItemWriter::AddText(Box& owner, std::wstring_view text) {
    const std::size_t first = m_items.size() - !m_items.empty();
    for (const wchar_t character : text) {
        if (character <= L' ')
            AddBlank(owner, character);
        else if (character != kSoftHyphen && character != kZeroWidthSpace)
            AddLetter(owner, character);
        else if (owner.style->text.Wraps())
            m_offered = std::max(m_offered, character == kSoftHyphen ? Break::WithHyphen : Break::Yes);
    }

    for (std::size_t index = first; index < m_items.size(); ++index) {
        if (IsTextOf(owner, index))
            m_items[index].width = WidthOfText(index);
    }
}

bool ItemWriter::IsTextOf(const Box& owner, std::size_t index) const {
    return index < m_items.size() && m_items[index].box == &owner && m_items[index].textLength != 0;
}

/// The kerning on both sides of a blank counts to it, so that it vanishes with it at the end of a line.
float ItemWriter::WidthOfText(std::size_t index) const {
    const Item& item = m_items[index];
    const Font& font = *item.box->style->text.font;
    const std::wstring_view all = m_tree.text;
    const auto kerningBefore = [&](std::size_t start) { return font.Kerning(all[start - 1], all[start]); };

    float width = font.Width(all.substr(item.textStart, item.textLength));
    if (item.kind == Kind::Blank && index > 0 && IsTextOf(*item.box, index - 1))
        width += kerningBefore(item.textStart);
    if (IsTextOf(*item.box, index + 1) && m_items[index + 1].kind == Kind::Word)
        width += kerningBefore(item.textStart + item.textLength);
    return width;
}

void ItemWriter::AddBlank(Box& owner, wchar_t blank) {
    const InheritedStyle& style = owner.style->text;
    if (blank == L'\n' && style.whiteSpace >= WhiteSpace::PreLine)
        return AddBox(owner, Kind::LineBreak);

    const bool isKept = style.whiteSpace >= WhiteSpace::Pre;
    if (isKept || (m_last != L' ' && m_last != L'\n')) {
        StartText(owner, style.whiteSpace == WhiteSpace::Pre ? Kind::Word : Kind::Blank);
        for (int count = isKept && blank == L'\t' ? kBlanksInTab : 1; count > 0; --count)
            Append(L' ');
    }
    if (style.Wraps())
        m_offered = Break::Yes;
}

void ItemWriter::AddLetter(Box& owner, wchar_t letter) {
    const InheritedStyle& style = owner.style->text;
    const bool mayBreak = MayBreakBetween(m_beforeLast, m_last, letter);
    const bool continuesWord = !mayBreak && m_offered == Break::No && !m_items.empty() &&
                               m_items.back().kind == Kind::Word && m_items.back().box == &owner;
    if (!continuesWord) {
        MarkBreak(owner, mayBreak ? Break::Yes : style.breaksLongWords ? Break::IfNeeded : Break::No);
        StartText(owner, Kind::Word);
    }
    Append(Transformed(letter, style.transform, m_last <= L' '));
}

void ItemWriter::AddBox(Box& box, Kind kind) {
    m_tree.CountElement();
    if (kind == Kind::Atom)
        MarkBreak(*box.parent, m_last == kNoBreakSpace ? Break::No : Break::Yes);
    m_items.push_back({kind, std::exchange(m_marked, Break::No), &box});
    if (kind == Kind::Atom)
        Remember(kAtom);
    else if (kind == Kind::LineBreak || kind == Kind::Block)
        Remember(L'\n');
}

void ItemWriter::StartText(Box& owner, Kind kind) {
    m_tree.CountElement();
    m_items.push_back({kind, std::exchange(m_marked, Break::No), &owner, static_cast<DWORD>(m_tree.text.size())});
}

void ItemWriter::Append(wchar_t character) {
    m_tree.text += character;
    ++m_items.back().textLength;
    Remember(character);
}

/// For the word or atom that comes next. The elements that start with it go to the next line together with it, and it
/// is the element around them that decides whether lines wrap there.
void ItemWriter::MarkBreak(const Box& owner, Break natural) {
    const Box* around = &owner;
    Break* mark = &m_marked;
    for (auto item = m_items.rbegin(); item != m_items.rend() && item->kind == Kind::Start; ++item) {
        around = item->box->parent;
        mark = &item->breakBefore;
    }
    *mark = std::max(std::exchange(m_offered, Break::No), around->style->text.Wraps() ? natural : Break::No);
}

void ItemWriter::Remember(wchar_t character) {
    m_beforeLast = std::exchange(m_last, character);
}

} // namespace Platform::Html
