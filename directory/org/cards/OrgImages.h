#pragma once

#include "directory/org/cards/PaymentType.h"
#include "ui/html/ImageMap.h"

/// The source of the banner in a card's HTML.
inline constexpr const char* kBannerImageName = "vesk:banner";

/// The pictures that all cards share.
std::shared_ptr<IImageMap> MakeOrgImageMap(BaseViewThreadContext& context, const DirectoryOrg::PaymentType& payments);

/// Has the picture of that row of tbl_org_banner as kBannerImageName; nothing when the row cannot be read.
std::shared_ptr<IImageMap> MakeBannerImageMap(BaseViewThreadContext& context, std::uint32_t banner);
