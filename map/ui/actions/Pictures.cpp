#include "core/drawing/LoadImage.h"
#include "data/storage/table_set.h"
#include "data/tables/adverts/picture_tables.h"
#include "map/ui/actions/MapObjectInfoActionsImpl.h"
#include "ui/frame/commands/CommandImageManager.h"

std::shared_ptr<fipWinImage> MapObjectInfoActions::GetBannerImage(std::uint32_t bannerId) {
    auto& known = m_impl->bannerImages;
    if (const auto entry = known.find(bannerId); entry != known.end()) {
        if (auto image = entry->second.lock())
            return image;
        known.erase(entry);
    }

    const auto* banners = m_impl->GetTables().get<VeskData::tbl_org_banner>();
    const auto banner = banners ? banners->make_query() : nullptr;
    if (!banner || !banner->seek(bannerId))
        return nullptr;

    auto image = LoadImageFromMemory(banner->pict());
    if (image)
        known.emplace(bannerId, image);
    return image;
}

bool MapObjectInfoActions::SetCommandImage(UINT commandId, IUnknown* image) {
    return CommandImageManager(m_impl->context).SetIcon(commandId, image);
}

void MapObjectInfoActions::RemoveCommandImage(UINT commandId) {
    CommandImageManager(m_impl->context).RemoveIcon(commandId);
}
