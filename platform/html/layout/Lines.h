#pragma once

#include "platform/html/layout/Flow.h"
#include "platform/html/layout/Sizes.h"

#include <span>

namespace Platform::Html {

/// Breaks the items of one block into lines, and places the floats among them.
class Lines {
public:
    Lines(Context& context, Flow& flow, Box& block, const Space& space, const Lane& lane);

    /// For each run of items between two blocks, in their order.
    void Place(std::span<const Item> items);

private:
    void SizeBoxes(std::span<const Item> items);
    std::size_t PlaceLine(std::span<const Item> items);
    std::optional<std::size_t> CountFitting(std::span<const Item> items);
    void MeetFloat(const Item& item, float used);
    void FindRoom();

    Context& m_context;
    Flow& m_flow;
    Box& m_block;
    const Space& m_space;
    const Lane m_lane;
    std::vector<Box*> m_openInlines;
    const Item* m_lastFloat = nullptr; ///< Items are gone through again when a line turns out too long.

    // Of the line that is being filled.
    float m_indent;
    float m_top = 0;
    Lane m_room{};
    std::vector<Box*> m_floatsBelow;
};

} // namespace Platform::Html
