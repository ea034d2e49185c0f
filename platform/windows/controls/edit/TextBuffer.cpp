#include "platform/windows/controls/edit/TextBuffer.h"

#include "platform/drawing/fonts/TextLine.h"

#include <utility>

namespace Platform {
namespace {

constexpr std::size_t kUndoSteps = 100;

enum class Kind { Space, Sign, Letter };

Kind KindOf(wchar_t unit) {
    if (unit <= L' ' || unit == L'\u00A0')
        return Kind::Space;
    const bool plain =
        (unit >= L'0' && unit <= L'9') || (unit >= L'a' && unit <= L'z') || (unit >= L'A' && unit <= L'Z');
    const bool typographic = unit >= L'\u2000' && unit <= L'\u2BFF';
    return plain || unit == L'_' || (unit >= L'\u00C0' && !typographic) ? Kind::Letter : Kind::Sign;
}

} // namespace

std::wstring_view TextBuffer::Selected() const {
    return std::wstring_view(Text()).substr(Start(), End() - Start());
}

void TextBuffer::Reset(std::wstring text) {
    *this = {};
    m_now.text = std::move(text);
}

void TextBuffer::Select(Position anchor, Position caret) {
    const auto valid = [&](Position position) {
        return IsInsideCharacter(position) ? position - 1 : std::min(position, Text().size());
    };
    m_now.anchor = valid(anchor);
    m_now.caret = valid(caret);
    m_typing = false;
}

void TextBuffer::Replace(std::wstring_view text, bool typed) {
    if (!typed || !m_typing)
        Remember();
    Splice(Start(), End(), text);
    m_typing = typed && !text.ends_with(L' ');
}

void TextBuffer::EraseTo(Position position) {
    const Position other = Start() == End() ? position : Anchor();
    Remember();
    Splice(std::min(other, Caret()), std::max(other, Caret()), {});
    m_typing = false;
}

TextBuffer::Position TextBuffer::Previous(Position position) const {
    return position == 0 ? 0 : position - (IsInsideCharacter(position - 1) ? 2 : 1);
}

TextBuffer::Position TextBuffer::Next(Position position) const {
    return std::min(Text().size(), position + (IsInsideCharacter(position + 1) ? 2 : 1));
}

TextBuffer::Position TextBuffer::PreviousWord(Position position) const {
    if (position > 0 && KindOf(Text()[position - 1]) == Kind::Space)
        position = RunStart(position - 1);
    return position == 0 ? 0 : RunStart(position - 1);
}

TextBuffer::Position TextBuffer::NextWord(Position position) const {
    position = RunEnd(position);
    return position < Text().size() && KindOf(Text()[position]) == Kind::Space ? RunEnd(position) : position;
}

void TextBuffer::SelectWordAt(Position position) {
    if (Text().empty())
        return;
    const bool endsWord = position > 0 && KindOf(Text()[position - 1]) == Kind::Letter;
    const Position inside = position >= Text().size() || endsWord ? position - 1 : position;
    Select(RunStart(inside), RunEnd(inside));
}

bool TextBuffer::IsInsideCharacter(Position position) const {
    if (position == 0 || position >= Text().size())
        return false;
    return SplitsCharacter(Text(), position) || (Text()[position - 1] == L'\r' && Text()[position] == L'\n');
}

TextBuffer::Position TextBuffer::RunStart(Position inside) const {
    Position start = inside;
    while (start > 0 && KindOf(Text()[start - 1]) == KindOf(Text()[inside]))
        --start;
    return start;
}

TextBuffer::Position TextBuffer::RunEnd(Position inside) const {
    Position end = inside;
    while (end < Text().size() && KindOf(Text()[end]) == KindOf(Text()[inside]))
        ++end;
    return end;
}

void TextBuffer::Remember() {
    if (m_past.size() == kUndoSteps)
        m_past.erase(m_past.begin());
    m_past.push_back(m_now);
    m_future.clear();
}

void TextBuffer::Splice(Position start, Position end, std::wstring_view text) {
    m_now.text.replace(start, end - start, text);
    m_now.anchor = m_now.caret = start + text.size();
}

bool TextBuffer::Travel(std::vector<State>& from, std::vector<State>& to) {
    if (from.empty())
        return false;
    to.push_back(std::exchange(m_now, std::move(from.back())));
    from.pop_back();
    m_typing = false;
    return true;
}

} // namespace Platform
