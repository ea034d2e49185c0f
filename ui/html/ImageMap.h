#pragma once

#include "core/IJQRasterBuffer.h"

#include <map>
#include <memory>
#include <string>
#include <string_view>

/// Before a picture's name: the same picture with 600 dots to the inch of paper, if there is one.
inline constexpr std::wstring_view kPaperPicture = L"paper/";

/// Gives the pictures that a document names. Names are looked up exactly as the document writes them.
class IImageMap {
public:
    /// Null when there is no such picture.
    virtual std::shared_ptr<IJQRasterBuffer> Get(const std::wstring& name) = 0;
    virtual ~IImageMap() = default;
};

/// A table that the owner of a document fills before loading it.
class ImageMap : public IImageMap {
public:
    std::shared_ptr<IJQRasterBuffer> Get(const std::wstring& name) override;

    /// A name that is already there keeps its first raster.
    void Add(const std::wstring& name, std::shared_ptr<IJQRasterBuffer> raster);
    void Remove(const std::wstring& name);

private:
    std::map<std::wstring, std::shared_ptr<IJQRasterBuffer>> m_rasters;
};

/// A picture file held in memory.
class MemoryRasterBuffer : public IJQRasterBuffer {
public:
    explicit MemoryRasterBuffer(std::string bytes) : m_bytes(std::move(bytes)) {}

    const BYTE* GetData() const override { return reinterpret_cast<const BYTE*>(m_bytes.data()); }
    int GetDataSize() const override { return static_cast<int>(m_bytes.size()); }

private:
    std::string m_bytes;
};
