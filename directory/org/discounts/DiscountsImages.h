#pragma once

#include "ui/html/ImageMap.h"

#include <cstdint>

class City;

namespace Discounts {

/// The name by which a page shows that row of the city's discount pictures.
std::wstring MakeDiscountPictureName(std::uint32_t row);

/// The city's discount pictures. Each is decoded when a page first asks for it; a damaged one counts as missing.
class DiscountsImages final : public ImageMap {
public:
    /// The context must outlive the object.
    explicit DiscountsImages(City& city) : m_city(city) {}

    std::shared_ptr<IJQRasterBuffer> Get(const std::wstring& name) override;

private:
    std::shared_ptr<IJQRasterBuffer> Load(std::uint32_t row) const;

    City& m_city;
};

} // namespace Discounts
