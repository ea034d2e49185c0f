#pragma once

#include "api/rows/queries/VeskCOMQueryBase.h"

class VeskCOMDatabase;

// The queries for cities, streets and addresses. A criterion that ends in "_part" keeps the rows whose name or number
// contains it, in any letter case.

/// The criterion "belong".
enum class BelongMode { Any, Map, Directory };

class VeskCOMQueryCity final : public VeskCOMQueryBase {
public:
    explicit VeskCOMQueryCity(VeskCOMDatabase& database) : VeskCOMQueryBase(database, QueryType::kCity) {}

private:
    void AcceptCriterion(std::wstring_view name, const VARIANT& value) override;
    void FindRows(VeskCOMDatabase& database) override;

    std::wstring m_namePart;
};

class VeskCOMQueryStreet final : public VeskCOMQueryBase {
public:
    explicit VeskCOMQueryStreet(VeskCOMDatabase& database) : VeskCOMQueryBase(database, QueryType::kStreet) {}

private:
    void AcceptCriterion(std::wstring_view name, const VARIANT& value) override;
    void FindRows(VeskCOMDatabase& database) override;

    std::wstring m_cityName;
    std::wstring m_namePart;
    std::uint32_t m_cityIndex = 0;
    BelongMode m_belong = BelongMode::Any;
};

class VeskCOMQueryAddress final : public VeskCOMQueryBase {
public:
    explicit VeskCOMQueryAddress(VeskCOMDatabase& database) : VeskCOMQueryBase(database, QueryType::kAddress) {}

private:
    void AcceptCriterion(std::wstring_view name, const VARIANT& value) override;
    void FindRows(VeskCOMDatabase& database) override;

    std::wstring m_numberPart;
    std::uint32_t m_streetIndex = 0;
    BelongMode m_belong = BelongMode::Any;
};
