#pragma once

#include "api/idl/Database.h"
#include "platform/objects/ComPtr.h"
#include "plugins/notes/model/CollectionElement.h"

#include <functional>
#include <map>

namespace LumoNotes {

/// The notes of the open city by the rows of their organisations. None of them is empty.
class NotesCollection {
public:
    void SetStableTable(ComPtr<VeskCore::IStableTable> organisations) { m_organisations = std::move(organisations); }

    int Count() const { return static_cast<int>(m_notes.size()); }
    bool Contains(int row) const { return m_notes.contains(row); }
    /// Null when the organisation has none.
    const CollectionElement* Find(int row) const;
    bool HasCategory(int category, int row) const;
    /// The row of the organisation with that lasting number; 0 when this issue of the city lacks it.
    int RowOf(int id) const;

    /// An empty note changes nothing.
    void Put(int row, CollectionElement note);
    void Erase(int row) { m_notes.erase(row); }

    // Each takes the notes that ReadElements gives, and answers the number that it has stored.

    /// Forgets all others. A note whose organisation this issue of the city lacks is set aside.
    int LoadReplace(const std::vector<CollectionElement>& notes);
    /// These leave out such a note. The new notes win in the first, the present ones in the second.
    int LoadOverwrite(const std::vector<CollectionElement>& notes) { return LoadOverwrite(notes, nullptr); }
    int LoadKeep(const std::vector<CollectionElement>& notes);

    /// On request also those that were set aside.
    std::vector<CollectionElement> Elements(bool withMissing) const;

    /// All notes below the element, also those of unknown organisations, with their known categories. Empty ones are
    /// left out.
    static std::vector<CollectionElement> ReadElements(const TiXmlElement& parent);

    /// Calls the function with the id of each note first. Gives their number, without those that were set aside.
    int ClearAll(const std::function<void(int id)>& forget);

    /// For the quick filters: see ICategoryMatcher.
    int CategorySkipCount(int row, int category) const;
    int TextSkipCount(int row, const std::wstring& upperCased) const;

private:
    /// Adds those to the missing, if wanted, whose organisation this issue of the city lacks.
    int LoadOverwrite(const std::vector<CollectionElement>& notes, std::vector<CollectionElement>* missing);
    template <class Matches>
    int SkipCount(int row, Matches matches) const;

    ComPtr<VeskCore::IStableTable> m_organisations;
    std::map<int, CollectionElement> m_notes;
    std::vector<CollectionElement> m_missing;
};

} // namespace LumoNotes
