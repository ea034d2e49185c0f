#pragma once

#include "platform/html/boxes/Box.h"

namespace Platform::Html {

/// Writes the items of one block: cuts its text into measured words, collapses blanks, and marks where a line may
/// end. Tags make no difference to that.
class ItemWriter {
public:
    ItemWriter(BoxTree& tree, Box& block) : m_tree(tree), m_items(block.items) {}

    /// `owner` is the block, or the inline element that the text stands in.
    void AddText(Box& owner, std::wstring_view text);
    void AddBox(Box& box, Item::Kind kind);
    void AllowBreak() { m_offered = Item::Break::Yes; }

private:
    bool IsTextOf(const Box& owner, std::size_t index) const;
    float WidthOfText(std::size_t index) const;
    void AddBlank(Box& owner, wchar_t blank);
    void AddLetter(Box& owner, wchar_t letter);
    void StartText(Box& owner, Item::Kind kind);
    void Append(wchar_t character);
    void MarkBreak(const Box& owner, Item::Break natural);
    void Remember(wchar_t character);

    BoxTree& m_tree;
    std::vector<Item>& m_items;
    wchar_t m_last = L'\n';
    wchar_t m_beforeLast = L'\n';
    Item::Break m_offered = Item::Break::No; ///< By what came since the last word, wherever the next one stands.
    Item::Break m_marked = Item::Break::No;  ///< For the item that is about to be added.
};

} // namespace Platform::Html
