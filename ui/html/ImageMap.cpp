#include "ui/html/ImageMap.h"

std::shared_ptr<IJQRasterBuffer> ImageMap::Get(const std::wstring& name) {
    const auto found = m_rasters.find(name);
    return found == m_rasters.end() ? nullptr : found->second;
}

void ImageMap::Add(const std::wstring& name, std::shared_ptr<IJQRasterBuffer> raster) {
    m_rasters.try_emplace(name, std::move(raster));
}

void ImageMap::Remove(const std::wstring& name) {
    m_rasters.erase(name);
}
