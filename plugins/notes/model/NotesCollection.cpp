#include "plugins/notes/model/NotesCollection.h"

#include "api/util/ApiCall.h"
#include "plugins/notes/model/Categories.h"
#include "plugins/notes/model/NoteTexts.h"

#include <algorithm>
#include <ranges>
#include <tinyxml.h>

using namespace VeskCore;

namespace LumoNotes {

const CollectionElement* NotesCollection::Find(int row) const {
    const auto found = m_notes.find(row);
    return found == m_notes.end() ? nullptr : &found->second;
}

bool NotesCollection::HasCategory(int category, int row) const {
    const CollectionElement* note = Find(row);
    return note && note->HasCategory(category);
}

const CollectionElement* NotesCollection::FindById(int id) const {
    if (const int row = RowOf(id))
        return Find(row);
    const auto found = m_missing.find(id);
    return found == m_missing.end() ? nullptr : &found->second;
}

int NotesCollection::RowOf(int id) const {
    try {
        const auto organisation = Ask(m_organisations, &IStableTable::GetRecordByStableID, id);
        return organisation ? Ask(organisation, &IDataRow::get_Index) : 0;
    } catch (const _com_error&) {
        return 0;
    }
}

void NotesCollection::Put(int row, CollectionElement note) {
    if (!note.IsEmpty())
        m_notes.insert_or_assign(row, std::move(note));
}

int NotesCollection::LoadReplace(const std::vector<CollectionElement>& notes) {
    m_notes.clear();
    m_missing.clear();
    return LoadOverwrite(notes);
}

int NotesCollection::LoadOverwrite(const std::vector<CollectionElement>& notes) {
    for (const CollectionElement& note : notes)
        if (const int row = RowOf(note.GetId()))
            m_notes.insert_or_assign(row, note);
        else
            m_missing.insert_or_assign(note.GetId(), note);
    return static_cast<int>(notes.size());
}

int NotesCollection::LoadKeep(const std::vector<CollectionElement>& notes) {
    int count = 0;
    for (const CollectionElement& note : notes) {
        const int row = RowOf(note.GetId());
        count += row ? m_notes.try_emplace(row, note).second : m_missing.try_emplace(note.GetId(), note).second;
    }
    return count;
}

std::vector<CollectionElement> NotesCollection::Elements() const {
    std::vector<CollectionElement> notes;
    notes.reserve(Count());
    for (const auto* part : {&m_notes, &m_missing})
        std::ranges::copy(*part | std::views::values, std::back_inserter(notes));
    return notes;
}

std::vector<CollectionElement> NotesCollection::ReadElements(const TiXmlElement& parent) {
    std::vector<CollectionElement> notes;
    for (auto element = parent.FirstChildElement("Note"); element; element = element->NextSiblingElement()) {
        CollectionElement note;
        note.Load(*element);
        note.KeepCategoriesInRange(0, Categories::kCount - 1);
        if (!note.IsEmpty() && note.GetId() != 0)
            notes.push_back(std::move(note));
    }
    return notes;
}

int NotesCollection::ClearAll(const std::function<void(int id)>& forget) {
    for (const auto& [row, note] : m_notes)
        forget(note.GetId());
    const int count = Count();
    m_notes.clear();
    m_missing.clear();
    return count;
}

int NotesCollection::CategorySkipCount(int row, int category) const {
    return SkipCount(row, [&](const CollectionElement& note) { return note.HasCategory(category); });
}

int NotesCollection::TextSkipCount(int row, const std::wstring& upperCased) const {
    return SkipCount(row, [&](const CollectionElement& note) { return MatchesUpper(note.GetText(), upperCased); });
}

template <class Matches>
int NotesCollection::SkipCount(int row, Matches matches) const {
    auto next = m_notes.lower_bound(row);
    if (next != m_notes.end() && next->first == row) {
        if (matches(next->second))
            return 0;
        ++next;
    }
    return next == m_notes.end() ? -1 : next->first - row;
}

} // namespace LumoNotes
