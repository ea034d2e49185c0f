#pragma once

#include "api/rows/features/PlaceFeatures.h"
#include "api/rows/tables/LiveRows.h"

/// The features of one built-in layer, numbered like its objects.
class VeskCOMTableMapBase {
public:
    virtual ~VeskCOMTableMapBase() = default;

    std::uint32_t RecordCount() const { return m_features.Count(); }

    /// The same object while a client holds it. Throws "invalid index" outside 1 to RecordCount.
    ComPtr<VeskCOMFeature> GetFeature(std::uint32_t number);

protected:
    /// Throws "required layer is absent".
    VeskCOMTableMapBase(BaseViewThreadContext& context, std::string_view layerTag);

    virtual ComPtr<VeskCOMFeature> CreateFeature(std::uint32_t number) = 0;

    BaseViewThreadContext& m_context;
    LiveRows<VeskCOMFeature> m_features;
    int m_layerId = 0;
};

class VeskCOMTableMapBuilding final : public VeskCOMTableMapBase {
public:
    static constexpr std::string_view kLayerTag = "UMLRHOUS";

    explicit VeskCOMTableMapBuilding(BaseViewThreadContext& context) : VeskCOMTableMapBase(context, kLayerTag) {}

    /// As GetFeature; only a new feature takes the place's point.
    ComPtr<VeskCOMFeature> GetBuildingWithPoint(const BuildingPlace& place);

private:
    ComPtr<VeskCOMFeature> CreateFeature(std::uint32_t number) override;
};

class VeskCOMTableMapCity final : public VeskCOMTableMapBase {
public:
    static constexpr std::string_view kLayerTag = "UMLRCITY";

    explicit VeskCOMTableMapCity(BaseViewThreadContext& context) : VeskCOMTableMapBase(context, kLayerTag) {}

private:
    ComPtr<VeskCOMFeature> CreateFeature(std::uint32_t number) override;
};

class VeskCOMTableMapStreet final : public VeskCOMTableMapBase {
public:
    static constexpr std::string_view kLayerTag = "UMLRULIC";

    explicit VeskCOMTableMapStreet(BaseViewThreadContext& context) : VeskCOMTableMapBase(context, kLayerTag) {}

private:
    ComPtr<VeskCOMFeature> CreateFeature(std::uint32_t number) override;
};
