#pragma once

#include "api/idl/Database.h"
#include "plugins/notes/model/CollectionElement.h"

#include <functional>
#include <map>
#include <optional>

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

    /// An empty note changes nothing.
    void Put(int row, CollectionElement note);
    void Erase(int row) { m_notes.erase(row); }

    /// All three read the notes below an element, and give the number that they have stored. A note of an organisation
    /// that this issue of the city lacks is not stored.
    int LoadReplace(const TiXmlElement& parent);   ///< Forgets all others.
    int LoadOverwrite(const TiXmlElement& parent); ///< The file's notes win.
    int LoadKeep(const TiXmlElement& parent);      ///< The present notes win.

    /// All notes that are not empty, also those of unknown organisations.
    static std::vector<CollectionElement> ReadElements(const TiXmlElement& parent);

    /// Gives the number of notes written.
    int Save(TiXmlElement& parent) const;

    /// Gives the number of notes that were left empty, and so went.
    int KeepCategoriesInRange(int low, int high);

    /// Calls the function with the id of each note first. Gives their number.
    int ClearAll(const std::function<void(int id)>& forget);

    /// For the quick filters: see ICategoryMatcher.
    int CategorySkipCount(int row, int category) const;
    int TextSkipCount(int row, const std::wstring& upperCased) const;

private:
    ComPtr<VeskCore::IStableTable> m_organisations;
    std::map<int, CollectionElement> m_notes;
};

} // namespace LumoNotes
