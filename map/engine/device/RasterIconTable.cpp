#include "map/engine/device/RasterIconTable.h"

namespace jqMap {

void RasterIconTable::Add(const std::string& name, std::uint32_t threshold, std::shared_ptr<JQRaster> normal,
                          std::shared_ptr<JQRaster> alternative) {
    m_icons[name].try_emplace(threshold, Pictures{std::move(normal), std::move(alternative)});
}

std::shared_ptr<JQRaster> RasterIconTable::Lookup(std::string_view name, std::uint32_t scale, bool alternative) const {
    const auto icon = m_icons.find(name);
    if (icon == m_icons.end())
        return nullptr;
    const auto above = icon->second.upper_bound(scale);
    if (above == icon->second.begin())
        return nullptr;
    const Pictures& pictures = std::prev(above)->second;
    return alternative ? pictures.alternative : pictures.normal;
}

} // namespace jqMap
