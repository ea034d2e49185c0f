#include "ui/html/archive/CachedImageMap.h"

#include "ui/html/archive/ZipArchivePathAdapter.h"

namespace zip_mem {

std::shared_ptr<IJQRasterBuffer> CachedImageMap::Get(const std::wstring& name) {
    std::wstring file = name;
    std::erase(file, L'\'');
    if (const auto cached = m_cache.find(file); cached != m_cache.end())
        return cached->second;
    const auto adapter = m_adapter.lock();
    if (!adapter)
        return nullptr;
    std::string bytes = adapter->Read(file);
    return m_cache[file] = bytes.empty() ? nullptr : std::make_shared<JQRasterBuffer>(std::move(bytes));
}

} // namespace zip_mem
