#include "platform/html/layout/LongWords.h"

#include "platform/html/layout/Line.h"
#include "platform/html/paint/Font.h"
#include "platform/text/CodePages.h"

namespace Platform::Html {
namespace {

bool MayCut(const Item& item) {
    const InheritedStyle& style = item.box->style->text;
    return item.kind == Item::Kind::Word && style.breaksLongWords && style.Wraps();
}

/// Follows each run of items that has no other place for a line to end. A run that is too long starts a line.
class Cutter {
public:
    Cutter(Context& context, float width, float indent) : m_context(context), m_width(width), m_used(indent) {}

    std::vector<Item> Cut(std::span<const Item> items) {
        for (std::size_t index = 0; index < items.size(); ++index) {
            const Item& item = items[index];
            if (index > 0 &&
                (item.breakBefore >= Item::Break::WithHyphen || items[index - 1].kind == Item::Kind::LineBreak))
                m_used = 0;
            const bool isTooLong = !Fits(AdvanceOf(item));
            if (isTooLong && MayCut(item)) {
                if (m_items.empty())
                    m_items.assign(items.begin(), items.begin() + index);
                CutWord(item);
                continue;
            }
            m_used = (isTooLong && item.breakBefore != Item::Break::No ? 0 : m_used) + AdvanceOf(item);
            if (!m_items.empty())
                m_items.push_back(item);
        }
        return std::move(m_items);
    }

private:
    bool Fits(float width) const { return m_used + width <= m_width + kSlack / 2; }

    void CutWord(const Item& word) {
        const std::wstring_view text = m_context.TextOf(word);
        const Font& font = *word.box->style->text.font;
        Item piece = word;
        piece.textLength = 0;
        piece.width = 0;
        float widthLeft = word.width;
        for (std::size_t at = 0, length = 0; at < text.size(); at += length) {
            length = IsHighSurrogate(text[at]) && at + 1 < text.size() ? 2 : 1;
            const std::size_t next = at + length;
            const float width = next < text.size()
                                    ? font.Width(text.substr(at, length)) + font.Kerning(text[next - 1], text[next])
                                    : widthLeft;
            if (m_used > 0 && !Fits(width)) {
                if (piece.textLength > 0)
                    Add(piece);
                piece = {word.kind, piece.textLength > 0 ? Item::Break::IfNeeded : word.breakBefore, word.box,
                         static_cast<DWORD>(word.textStart + at)};
                m_used = 0;
            }
            piece.textLength += static_cast<DWORD>(length);
            piece.width += width;
            m_used += width;
            widthLeft -= width;
        }
        Add(piece);
    }

    void Add(const Item& piece) {
        m_context.Spend(1);
        m_items.push_back(piece);
    }

    Context& m_context;
    const float m_width;
    float m_used; ///< Of the line that the run has come to.
    std::vector<Item> m_items;
};

} // namespace

std::vector<Item> CutLongWords(Context& context, std::span<const Item> items, float width, float indent) {
    return Cutter(context, width, indent).Cut(items);
}

} // namespace Platform::Html
