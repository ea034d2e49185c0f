#include "map/engine/device/JQResourceManager.h"

#include "map/engine/device/GdiObject.h"
#include "map/engine/device/JQRaster.h"
#include "platform/drawing/Bitmaps.h"
#include "platform/programs/Resources.h"
#include "platform/windows/Cursors.h"

#include <algorithm>

namespace jqMap {

class JQResourceManager::JQCursorImpl final : public IJQCursor {
public:
    explicit JQCursorImpl(HCURSOR handle) : m_handle(handle) {}
    JQCursorImpl(const JQCursorImpl&) = delete;
    JQCursorImpl& operator=(const JQCursorImpl&) = delete;
    ~JQCursorImpl() override { DestroyCursor(m_handle); }

    HCURSOR GetHandle() const override { return m_handle; }

private:
    HCURSOR m_handle;
};

std::shared_ptr<JQRaster> JQResourceManager::GetRaster(WORD id) {
    const std::lock_guard lock(m_lock);
    if (const auto cached = m_rasters.find(id); cached != m_rasters.end())
        return cached->second;
    auto raster = LoadRaster(id);
    return m_rasters[id] = std::move(raster);
}

std::shared_ptr<IJQCursor> JQResourceManager::GetCursor(WORD id) {
    const std::lock_guard lock(m_lock);
    const auto [entry, isNew] = m_cursors.try_emplace(id);
    if (const HCURSOR handle = isNew ? LoadCursorW(m_module, id) : nullptr)
        entry->second = std::make_shared<JQCursorImpl>(handle);
    return entry->second;
}

std::shared_ptr<JQRaster> JQResourceManager::LoadRaster(WORD id) const {
    if (const GdiObject bitmap{LoadBitmapW(m_module, MAKEINTRESOURCEW(id))})
        return std::make_shared<JQRaster>(static_cast<HBITMAP>(bitmap.get()));
    return LoadResourceData(id) ? std::make_shared<JQRaster>(id, m_module) : nullptr;
}

bool JQResourceManager::LoadResourceData(WORD id) const {
    constexpr BYTE kSignature[] = {0x89, 'P', 'N', 'G'};
    const std::span<const BYTE> bytes = Platform::ResourceBytes(m_module, MAKEINTRESOURCEW(id), L"PNG");
    return bytes.size() >= sizeof kSignature && std::ranges::equal(bytes.first(sizeof kSignature), kSignature);
}

} // namespace jqMap
