#pragma once

#include "api/rows/queries/VeskCOMQueryBase.h"

// The queries for cities, streets and addresses. A criterion that ends in "_part" keeps the rows whose name or number
// contains it, in any letter case.

/// The criterion "belong": "any", "map" for what is drawn, or "directory" for what has organisations.
enum class BelongMode { Any, Map, Directory };

/// By "city_name_part".
class VeskCOMQueryCity final : public VeskCOMQueryBase {
public:
    explicit VeskCOMQueryCity(BaseViewThreadContext& context) : VeskCOMQueryBase(context) {}

private:
    void AcceptCriterion(std::wstring_view name, const VARIANT& value) override;
    void FindRows(BaseViewThreadContext& context) override;

    std::wstring m_namePart;
};

/// By "street_name_part", "belong", and either "city_name" or "city_index".
class VeskCOMQueryStreet final : public VeskCOMQueryBase {
public:
    explicit VeskCOMQueryStreet(BaseViewThreadContext& context) : VeskCOMQueryBase(context) {}

private:
    void AcceptCriterion(std::wstring_view name, const VARIANT& value) override;
    void FindRows(BaseViewThreadContext& context) override;

    std::wstring m_cityName;
    std::wstring m_namePart;
    std::uint32_t m_cityIndex = 0;
    BelongMode m_belong = BelongMode::Any;
};

/// By "street_index", which it needs, "number_part" and "belong".
class VeskCOMQueryAddress final : public VeskCOMQueryBase {
public:
    explicit VeskCOMQueryAddress(BaseViewThreadContext& context) : VeskCOMQueryBase(context) {}

private:
    void AcceptCriterion(std::wstring_view name, const VARIANT& value) override;
    void FindRows(BaseViewThreadContext& context) override;

    std::wstring m_numberPart;
    std::uint32_t m_streetIndex = 0;
    BelongMode m_belong = BelongMode::Any;
};
