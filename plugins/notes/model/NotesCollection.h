#pragma once

#include "api/idl/Database.h"
#include "platform/objects/ComPtr.h"
#include "plugins/notes/model/CollectionElement.h"

#include <functional>
#include <map>

namespace LumoNotes {

/// The notes of the open city by the rows of their organisations. None of them is empty. Those whose organisation this
/// issue of the city lacks have no row, but count like the others.
class NotesCollection {
public:
    void SetStableTable(ComPtr<VeskCore::IStableTable> organisations) { m_organisations = std::move(organisations); }

    int Count() const { return static_cast<int>(m_notes.size() + m_missing.size()); }
    bool Contains(int row) const { return m_notes.contains(row); }
    /// Null when the organisation has none.
    const CollectionElement* Find(int row) const;
    bool HasCategory(int category, int row) const;
    /// The same for an organisation's lasting number.
    const CollectionElement* FindById(int id) const;

    /// An empty note changes nothing.
    void Put(int row, CollectionElement note);
    void Erase(int row) { m_notes.erase(row); }

    // Each takes the notes that ReadElements gives, and answers the number that it has stored.

    /// Forgets all others.
    int LoadReplace(const std::vector<CollectionElement>& notes);
    /// The new notes win in the first, the present ones in the second.
    int LoadOverwrite(const std::vector<CollectionElement>& notes);
    int LoadKeep(const std::vector<CollectionElement>& notes);

    /// All of them, those without a row last.
    std::vector<CollectionElement> Elements() const;

    /// All notes below the element, also those of unknown organisations, with their known categories. Empty ones and
    /// those without an organisation are left out.
    static std::vector<CollectionElement> ReadElements(const TiXmlElement& parent);

    /// Calls the function with the id of each note that has a row first. Gives the number of all.
    int ClearAll(const std::function<void(int id)>& forget);

    /// For the quick filters: see ICategoryMatcher.
    int CategorySkipCount(int row, int category) const;
    int TextSkipCount(int row, const std::wstring& upperCased) const;

private:
    /// 0 when this issue of the city lacks the organisation.
    int RowOf(int id) const;
    template <class Matches>
    int SkipCount(int row, Matches matches) const;

    ComPtr<VeskCore::IStableTable> m_organisations;
    std::map<int, CollectionElement> m_notes;
    /// By the lasting numbers of their organisations.
    std::map<int, CollectionElement> m_missing;
};

} // namespace LumoNotes
