#pragma once

#include "api/rows/rows/VeskCOMDataRow.h"

#include <optional>

class VeskCOMDatabase;

namespace VeskData {
struct address_record;
struct name_in_city;
} // namespace VeskData

// VeskCOMTableAddress makes these.

class VeskCOMDataRowCity final : public Object<VeskCOMDataRowWithContext> {
public:
    /// The key is the record in the city table; 0 is the data file's own city. An empty name is read when needed.
    VeskCOMDataRowCity(VeskCOMDatabase& database, std::uint32_t index, std::uint32_t key, const std::wstring& name);

private:
    HRESULT LookupValue(const std::wstring& name, VARIANT& value) override;
    bool LoadValue(const std::wstring& name) override;
    void LoadTypeNames();

    const std::uint32_t m_key;
    std::optional<std::uint32_t> m_mapObject;
};

/// Its "feature" is the first of its map objects.
class VeskCOMDataRowStreet final : public Object<VeskCOMDataRowWithContext> {
public:
    VeskCOMDataRowStreet(VeskCOMDatabase& database, std::uint32_t index);

    /// Spares the row the reading of its record.
    void SetRecord(const VeskData::name_in_city& record);

private:
    bool LoadValue(const std::wstring& name) override;
    void LoadFeature();

    bool m_valuesLoaded = false;
    bool m_featureLoaded = false;
};

class VeskCOMDataRowAddress final : public Object<VeskCOMDataRowWithContext> {
public:
    /// A null number is read when needed.
    VeskCOMDataRowAddress(VeskCOMDatabase& database, std::uint32_t index, const wchar_t* number);

    /// Spares the row the reading of its record.
    void LoadFromRecord(const VeskData::address_record& record);

private:
    bool LoadValue(const std::wstring& name) override;
    bool LoadFeature();

    bool m_recordLoaded = false;
    bool m_featureLoaded = false;
};
