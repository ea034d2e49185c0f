#pragma once

#include "platform/html/layout/Floats.h"

#include <span>

namespace Platform::Html {

float LineHeightOf(const InheritedStyle& style);

/// How far an item whose box has been sized moves along its line.
float AdvanceOf(const Item& item);

/// Sets the items of one line side by side, aligns them, and adds their fragments to the block.
class Line {
public:
    /// `openInlines` are the elements that go on from the line before; it is kept up for the next one.
    Line(Context& context, Box& block, std::vector<Box*>& openInlines);

    /// `next` is the item that the following line starts with, if any.
    void Set(std::span<const Item> items, const Item* next, const Lane& room, float top);

    /// Such a line has no height, and margins pass through it.
    bool IsEmpty() const { return m_isEmpty; }
    float Height() const { return m_groups.front().below + m_groups.front().above; }
    float Baseline() const { return m_groups.front().baseline; }

private:
    /// What is aligned by one baseline: the line itself, or a box that sticks to its top or bottom with all in it.
    struct Group {
        VerticalAlign align;
        float above;
        float below;
        float baseline = 0;
    };

    /// The baseline of a box, below that of its group.
    struct Level {
        const Box* box;
        std::size_t group;
        float shift;
        std::size_t fragment = 0;
    };

    void Add(const Item& item, float stretch);
    void AddText(Box& owner, std::wstring_view text, float width, bool mayJoin);
    void AddAtom(Box& box);
    void StartInline(Box& box, bool hasStart);
    void EndInline(bool hasEnd);
    Level Align(const Box& box, float above, float below);
    void AddFragment(const Fragment& fragment, const Level& level);
    void AlignGroups(float top);
    void MoveIntoPlace(const Lane& room, float left, float top);

    Context& m_context;
    Box& m_block;
    std::vector<Box*>& m_openInlines;
    const std::size_t m_firstFragment;
    std::vector<Group> m_groups;
    std::vector<Level> m_levels;
    std::vector<std::size_t> m_groupOfFragment;
    float m_x = 0;
    bool m_isEmpty = true;
};

} // namespace Platform::Html
