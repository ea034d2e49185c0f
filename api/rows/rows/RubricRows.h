#pragma once

#include "api/rows/OrgRows.h"
#include "api/rows/rows/VeskCOMDataRow.h"

class VeskCOMDatabase;

// VeskCOMTableRub makes these. Each has a "name"; a null name, or a parent's number of 0, is read when needed.
// A rubric keeps the children that it has listed alive, but not its "parent".

class VeskCOMDataRowRub1 final : public Object<VeskCOMDataRowWithContext> {
public:
    VeskCOMDataRowRub1(VeskCOMDatabase& database, std::uint32_t index, const wchar_t* name);

private:
    bool LoadValue(const std::wstring& name) override;
    void LoadChildren();

    bool m_childrenLoaded = false;
};

class VeskCOMDataRowRub2 final : public Object<VeskCOMDataRowWithParent> {
public:
    VeskCOMDataRowRub2(VeskCOMDatabase& database, std::uint32_t index, const wchar_t* name, std::uint32_t parent);

private:
    bool LoadValue(const std::wstring& name) override;
    ComPtr<VeskCore::IDataRow> CreateParent() override;
    void LoadChildren();

    std::uint32_t m_parentNumber;
    bool m_childrenLoaded = false;
};

class VeskCOMDataRowRub3 final : public Object<VeskCOMDataRowWithParent, IVeskCOMDataRowRub3Internal> {
public:
    VeskCOMDataRowRub3(VeskCOMDatabase& database, std::uint32_t index, const wchar_t* name, std::uint32_t parent);

    std::uint32_t GetIndex() const override { return VeskCOMDataRow::GetIndex(); }
    const std::wstring& GetTrimmedName() override;
    const std::wstring& GetHtmlName() override;

private:
    bool LoadValue(const std::wstring& name) override;
    ComPtr<VeskCore::IDataRow> CreateParent() override;
    void LoadName();
    void SetName(const std::wstring& name);

    std::uint32_t m_parentNumber;
    bool m_nameLoaded = false;
    std::wstring m_trimmedName;
    std::wstring m_htmlName;
};
