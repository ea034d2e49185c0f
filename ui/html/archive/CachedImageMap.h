#pragma once

#include "ui/html/ImageMap.h"

#include <map>
#include <memory>
#include <string>

namespace HtmlUi {
class ZipArchivePathAdapter;
}

namespace zip_mem {

/// The pictures of an archive folder, each read once; it also remembers those that are missing. It may outlive its
/// adapter, and then knows only what it has read.
class CachedImageMap : public IImageMap {
public:
    using JQRasterBuffer = MemoryRasterBuffer;

    explicit CachedImageMap(std::weak_ptr<const HtmlUi::ZipArchivePathAdapter> adapter)
        : m_adapter(std::move(adapter)) {}

    /// Single quotes in the name are ignored.
    std::shared_ptr<IJQRasterBuffer> Get(const std::wstring& name) override;

private:
    std::weak_ptr<const HtmlUi::ZipArchivePathAdapter> m_adapter;
    std::map<std::wstring, std::shared_ptr<IJQRasterBuffer>> m_cache;
};

} // namespace zip_mem
