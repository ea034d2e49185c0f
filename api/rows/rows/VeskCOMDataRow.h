#pragma once

#include "api/idl/Database.h"
#include "api/rows/rows/DatabaseLink.h"
#include "core/com/COMWeakPtr.h"
#include "platform/objects/Object.h"
#include "platform/objects/Variant.h"

#include <map>
#include <string>
#include <vector>

class VeskCOMDatabase;

// The bases of all rows. A concrete row is an Object<BASE, more interfaces...> whose constructor calls Init. Rows are
// for the UI thread. Their values (api/rows/NamedValues.cpp) are read when first asked for, and never change.

/// A row, or null, as a value.
Variant RowValue(const ComPtr<VeskCore::IDataRow>& row);
/// Rows give their numbers as VT_INT.
Variant IntValue(std::size_t number);

class VeskCOMDataRow : public VeskCore::IDataRow, public VeskCOMUtil::COMWeakPtrSupport {
public:
    HRESULT get_Type(BSTR* type) override;
    HRESULT get_Index(LONG* index) override;
    HRESULT get_Value(BSTR name, VARIANT* value) override;

    std::uint32_t GetIndex() const { return m_index; }

protected:
    ~VeskCOMDataRow() override { Detach(); }

    void Init(std::wstring_view type, std::uint32_t index);

    /// Answers from the stored values, loading them on a miss; S_FALSE for a name that the row does not have.
    virtual HRESULT LookupValue(const std::wstring& name, VARIANT& value);

    /// Stores the whole group of values that the name belongs to; false when there is nothing to store. It is asked
    /// again at each miss, so it must remember the groups that it has read.
    virtual bool LoadValue(const std::wstring& name) = 0;

    /// Throws when the row is no longer to answer.
    virtual void RequireUsable() const {}

    void SetValue(const std::wstring& name, Variant value) { m_values[name] = std::move(value); }

    /// A list is stored as PREFIXcount and PREFIX1 to PREFIXn.
    void SetListCount(std::wstring_view prefix, std::size_t count);
    void SetListItem(std::wstring_view prefix, std::size_t number, Variant value);

    template <class Row>
    void SetRowList(std::wstring_view prefix, const std::vector<ComPtr<Row>>& rows) {
        for (std::size_t number = 1; const ComPtr<Row>& row : rows)
            SetListItem(prefix, number++, RowValue(row.template As<VeskCore::IDataRow>()));
        SetListCount(prefix, rows.size());
    }

private:
    std::wstring m_type;
    std::uint32_t m_index = 0;
    std::map<std::wstring, Variant> m_values;
};

/// A row that reads from its view, and answers E_FAIL once that has closed.
class VeskCOMDataRowWithContext : public VeskCOMDataRow {
protected:
    void Init(VeskCOMDatabase& database, std::wstring_view type, std::uint32_t index);

    VeskCOMDatabase& GetDatabase() const { return m_database.Get(); }
    void RequireUsable() const override { GetDatabase(); }

private:
    DatabaseLink m_database;
};

/// A row that answers "parent". It does not keep the parent alive, and answers E_FAIL when it can find none.
class VeskCOMDataRowWithParent : public VeskCOMDataRowWithContext {
public:
    void SetParent(VeskCore::IDataRow* parent) { m_parent.Assign(parent); }

protected:
    HRESULT LookupValue(const std::wstring& name, VARIANT& value) override;

    /// For a parent that was never set or has gone.
    virtual ComPtr<VeskCore::IDataRow> CreateParent() { return nullptr; }

private:
    VeskCOMUtil::COMWeakPtr m_parent;
};
