#pragma once

#include "platform/html/style/ComputedStyle.h"
#include "platform/html/tree/Node.h"

#include <map>
#include <unordered_map>

namespace Platform::Html {

/// The properties of an element. All elements with the same declarations, on them and on each of their ancestors,
/// share one Style, across pages too: so the costly reading of values happens once for a whole list of cards.
class Style : public ComputedStyle {
public:
    /// What is above the root. It keeps all styles below it alive; when they grow too many, a fresh one is given out.
    static std::shared_ptr<Style> Origin(bool forPaper);

    explicit Style(bool forPaper);
    Style(Style& parent, std::string_view declarations);

    /// For a child with the result of Cascade::DeclarationsOf.
    Style& Child(const std::string& declarations);

    /// The text of a property that is set on this very element, or null. Shorthands are found under their single
    /// properties.
    const std::string* Find(std::string_view name) const { return FindValue(m_values, name); }

private:
    void Declare(std::string_view declarations);
    void Compute();
    std::shared_ptr<const Font> FindFont(const InheritedStyle& wanted);

    /// Families, size, bold and italic.
    using FontKey = std::tuple<std::string, float, bool, bool>;

    Style* m_parent = nullptr;
    Style& m_origin;
    NamedValues m_values;
    std::unordered_map<std::string, std::unique_ptr<Style>> m_children;

    // Of an origin.
    std::size_t m_descendantCount = 0;
    std::map<FontKey, std::shared_ptr<const Font>> m_fonts;
};

} // namespace Platform::Html
