#include "platform/html/paint/DisplayList.h"

#include <algorithm>
#include <map>

namespace Platform::Html {
namespace {

using Kind = DisplayItem::Kind;

/// Boxes with a position, by their z-index and then in document order.
using Lifted = std::multimap<int, Box*>;

void Append(DisplayList& list, const DisplayList& more) {
    list.insert(list.end(), more.begin(), more.end());
}

void Add(DisplayList& list, const DisplayItem& item) {
    if (item.box->style->text.isVisible)
        list.push_back(item);
}

/// What is inside a box that is drawn in one piece: blocks lie lowest, then floats, then the content of lines.
class Layer {
public:
    /// With room for so many items, which costs less than to move them again and again.
    Layer(Box& box, Lifted& lifted, std::size_t room = 0) : m_lifted(lifted) {
        m_blocks.reserve(room);
        m_lines.reserve(room);
        AddContent(box);
    }

    void AppendTo(DisplayList& list) const {
        for (const DisplayList* part : {&m_blocks, &m_floats, &m_lines})
            Append(list, *part);
    }

private:
    void AddContent(Box& box) {
        if (box.style->display == Display::ListItem && !box.style->text.hasMarkerInside)
            Add(m_lines, {Kind::Marker, &box, box.frame, box.place});
        for (Box* part : box.parts)
            AddChild(*part);

        const Box* frame = box.scrolling ? &box : box.frame;
        for (const Fragment& fragment : box.fragments) {
            const bool isText = fragment.kind == Fragment::Kind::Text;
            if (fragment.kind == Fragment::Kind::Child)
                AddChild(*fragment.box);
            else
                Add(m_lines, {isText ? Kind::Text : Kind::Surface, fragment.box, frame, fragment.place, fragment.text,
                              fragment.hasStart, fragment.hasEnd, fragment.remainder});
        }
    }

    void AddChild(Box& box) {
        if (box.style->position != Position::Static) {
            m_lifted.emplace(box.style->zIndex, &box);
        } else if (box.style->floatSide != FloatSide::None) {
            AddWhole(m_floats, box);
        } else if (box.style->display <= Display::InlineTable) {
            AddWhole(m_lines, box);
        } else {
            Add(m_blocks, {Kind::Surface, &box, box.frame, box.place});
            AddContent(box);
        }
    }

    void AddWhole(DisplayList& list, Box& box) {
        Add(list, {Kind::Surface, &box, box.frame, box.place});
        Layer(box, m_lifted).AppendTo(list);
    }

    Lifted& m_lifted;
    DisplayList m_blocks;
    DisplayList m_floats;
    DisplayList m_lines;
};

void AddStack(DisplayList& list, Box& box, std::size_t room = 0) {
    Lifted lifted;
    const Layer layer(box, lifted, room);
    const auto addLifted = [&](const auto& entry) { AddStack(list, *entry.second); };

    Add(list, {Kind::Surface, &box, box.frame, box.place});
    std::for_each(lifted.begin(), lifted.lower_bound(0), addLifted);
    layer.AppendTo(list);
    std::for_each(lifted.lower_bound(0), lifted.end(), addLifted);
}

} // namespace

DisplayList MakeDisplayList(Box& root, std::size_t room) {
    DisplayList list;
    list.reserve(room);
    AddStack(list, root, room);
    return list;
}

} // namespace Platform::Html
