#pragma once

#include "platform/html/layout/Box.h"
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
    void AddChildren(Box& box);
    void NoteCell(Box& cell);
    void AddText(Box& parent, std::string_view text);
    template <class Kind>
    void AddWord(Box& parent, std::string_view word);
    void Count();

    litehtml::document::ptr m_document;
    Container& m_container;
    const Cascade& m_cascade;
    std::vector<Box*> m_boxes;
    std::size_t m_elementCount = 0;
    Grid m_grid;
};

} // namespace Platform::Html
