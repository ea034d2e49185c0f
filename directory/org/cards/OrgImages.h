#pragma once

#include "directory/org/cards/PaymentType.h"
#include "ui/html/ImageMap.h"

#include <span>

class City;

/// The source of the banner in a card's HTML.
inline constexpr const char* kBannerImageName = "vesk:banner";

/// A copy of a picture file of the city; null when it is empty or damaged.
std::shared_ptr<IJQRasterBuffer> KeepPicture(std::span<const std::uint8_t> file);

/// Of a row of tbl_org_banner; null for 0, and when it cannot be read.
std::shared_ptr<IJQRasterBuffer> ReadBanner(City& city, std::uint32_t banner);

/// The pictures that all cards share.
std::shared_ptr<IImageMap> MakeOrgImageMap(City& city, const DirectoryOrg::PaymentType& payments);

/// Has that banner as kBannerImageName, if it can be read.
std::shared_ptr<IImageMap> MakeBannerImageMap(City& city, std::uint32_t banner);
