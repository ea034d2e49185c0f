#pragma once

#include "platform/html/layout/Box.h"
#include "platform/html/layout/Word.h"
#include "platform/html/style/Cascade.h"

namespace Platform::Html {

/// Makes the boxes and words for a tree of nodes. It calls nothing outside, so the tree cannot change under it.
class BoxBuilder {
public:
    BoxBuilder(litehtml::document::ptr document, Container& container, const Cascade& cascade);

    /// Throws LayoutTooCostly.
    std::shared_ptr<Box> Build(const NodePtr& root, Style& origin);

    /// In document order.
    const std::vector<Box*>& Boxes() const { return m_boxes; }

    /// Boxes and words together.
    std::size_t ElementCount() const { return m_elementCount; }

private:
    /// The cells of the innermost table.
    struct Grid {
        std::int64_t rows = 0;
        std::int64_t columns = 0;
        std::int64_t columnsInRow = 0;
    };

    std::shared_ptr<Box> AddBox(Box* parent, const NodePtr& node, Style& style);
    void EndWordAt(const Box& box);
    void AddChildren(Box& box);
    void AddChild(Box& box, const NodePtr& child);
    void NoteCell(Box& cell);
    void AddText(Box& parent, std::string_view text);
    void AddWord(Box& parent, std::string_view text);
    void AddSpace(Box& parent, std::string_view blank);
    template <class Kind>
    Kind& AddTextElement(Box& parent, std::string_view text);
    void Count();

    litehtml::document::ptr m_document;
    Container& m_container;
    const Cascade& m_cascade;
    std::vector<Box*> m_boxes;
    std::size_t m_elementCount = 0;
    Grid m_grid;
    Word* m_openWord = nullptr; ///< The one that a word which came now would be joined to.
};

} // namespace Platform::Html
