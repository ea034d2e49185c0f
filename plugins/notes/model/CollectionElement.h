#pragma once

#include <string>
#include <vector>

class TiXmlElement;

namespace LumoNotes {

/// One note: a text and a set of colour categories, kept in the order in which they were added.
class CollectionElement {
public:
    const std::wstring& GetText() const { return m_text; }
    /// Lines end with a line feed. Blanks and line ends at the end are cut off.
    void SetText(std::wstring text);

    const std::vector<int>& GetCategories() const { return m_categories; }
    bool HasCategory(int category) const;
    void AddCategory(int category);
    /// Whether it was there.
    bool RemoveCategory(int category);
    void RemoveCategories() { m_categories.clear(); }
    void KeepCategoriesInRange(int low, int high);

    bool IsEmpty() const { return m_text.empty() && m_categories.empty(); }

    /// The organisation's lasting number, which each issue of a city keeps; 0 for none.
    int GetId() const { return m_id; }
    void SetId(int id) { m_id = id; }

    /// Appends the note's elements to the parent, and reads them from there. What is missing or malformed is left out.
    void Save(TiXmlElement& parent) const;
    void Load(const TiXmlElement& parent);

    /// The same text and categories, in any order and on any organisation.
    friend bool operator==(const CollectionElement& one, const CollectionElement& other);

private:
    std::wstring m_text;
    std::vector<int> m_categories;
    int m_id = 0;
};

} // namespace LumoNotes
