#pragma once

#include "core/IJQRasterBuffer.h"
#include "platform/drawing/Icons.h"

#include <memory>
#include <mutex>
#include <string>
#include <vector>

class fipWinImage;

namespace jqMap {

class IJQRaster : public IJQRasterBuffer {
public:
    virtual std::shared_ptr<fipWinImage> GetImage() const = 0;
};

/// A decoded picture that can be shared between threads. Constructors raise std::runtime_error when there is none.
class JQRaster : public IJQRaster {
public:
    explicit JQRaster(const std::wstring& path);
    /// The bitmap stays the caller's, and so does the icon.
    explicit JQRaster(HBITMAP bitmap);
    explicit JQRaster(HICON icon);
    JQRaster(const void* bytes, int size);
    JQRaster(std::shared_ptr<fipWinImage> image, bool copy);
    /// Without a type: the "PNG" resource of that name, or else the bitmap resource.
    JQRaster(const wchar_t* name, HINSTANCE module, const wchar_t* type = nullptr);
    JQRaster(int id, HINSTANCE module, const wchar_t* type = nullptr);

    /// The bytes that it was made from where they are kept, or else a PNG file, which is made once.
    const BYTE* GetData() const override;
    int GetDataSize() const override;
    /// Never null.
    std::shared_ptr<fipWinImage> GetImage() const override { return m_image; }

    int GetWidth() const;
    int GetHeight() const;

private:
    const std::vector<BYTE>& Encoded() const;

    std::shared_ptr<fipWinImage> m_image;
    mutable std::mutex m_encoding;
    mutable std::vector<BYTE> m_encoded;
};

/// A resource as the bytes of a picture file: a bitmap resource gets its file header. Empty when there is none.
std::vector<BYTE> ReadResourceStream(const wchar_t* type, const wchar_t* name, HINSTANCE module);

} // namespace jqMap
