#pragma once

#include "platform/objects/Object.h"
#include "plugins/notes/model/NotesCollection.h"

namespace LumoNotes {

class OrganisationRow final : public Object<VeskCore::IDataRow> {
public:
    explicit OrganisationRow(LONG index) : m_index(index) {}
    HRESULT get_Type(BSTR*) override { return E_NOTIMPL; }
    HRESULT get_Index(LONG* index) override { return *index = m_index, S_OK; }
    HRESULT get_Value(BSTR, VARIANT*) override { return E_NOTIMPL; }

private:
    const LONG m_index;
};

/// An issue of the city whose organisations have the numbers 1001 and so on, in rows that are shifted.
class CityIssue final : public Object<VeskCore::IStableTable> {
public:
    CityIssue(LONG count, LONG shift) : m_count(count), m_shift(shift) {}
    HRESULT get_Type(BSTR*) override { return E_NOTIMPL; }
    HRESULT get_RecordCount(LONG*) override { return E_NOTIMPL; }
    HRESULT GetRecord(LONG, VeskCore::IDataRow**) override { return E_NOTIMPL; }
    HRESULT GetRecordByStableID(LONG id, VeskCore::IDataRow** row) override {
        if (id == kFailing)
            return E_FAIL;
        if (id <= 1000 || id > 1000 + m_count)
            return S_FALSE;
        *row = MakeObject<OrganisationRow>(id - 1000 + m_shift).Detach();
        return S_OK;
    }
    static constexpr LONG kFailing = 13;

private:
    const LONG m_count, m_shift;
};

inline CollectionElement Note(int id, const std::wstring& text, const std::vector<int>& categories = {}) {
    CollectionElement note;
    note.SetId(id);
    note.SetText(text);
    for (const int category : categories)
        note.AddCategory(category);
    return note;
}

inline NotesCollection NotesOf(LONG organisations, LONG shift = 0) {
    NotesCollection notes;
    notes.SetStableTable(MakeObject<CityIssue>(organisations, shift));
    return notes;
}

} // namespace LumoNotes
