#pragma once

#include <any>
#include <memory>
#include <string>
#include <unordered_map>

namespace litehtml {
class style;
}

namespace Platform::Html {

/// The properties of an element. All elements with the same declarations, on them and on each of their ancestors,
/// share one Style, across pages too: so the costly reading of values happens once for a whole list of cards.
class Style {
public:
    /// What is above the root. It keeps all styles below it alive; when they grow too many, a fresh one is given out.
    static std::shared_ptr<Style> Origin(bool forPaper);

    explicit Style(Style* parent = nullptr, std::string_view declarations = {});
    ~Style();

    /// For a child with the result of Cascade::DeclarationsOf.
    Style& Child(const std::string& declarations);

    /// Null when it is not set. Shorthands are found under their single properties.
    const char* Find(const char* name, bool inherited = false) const;

    /// The same, empty for none.
    std::string_view Get(const char* name, bool inherited = false) const;

    /// Where the layout keeps what it has made of the properties.
    std::any& Resolved() { return m_resolved; }

private:
    Style* m_parent;
    Style& m_origin;
    std::size_t m_descendantCount = 0;
    std::unique_ptr<litehtml::style> m_properties;
    std::unordered_map<std::string, std::unique_ptr<Style>> m_children;
    std::any m_resolved;
};

} // namespace Platform::Html
