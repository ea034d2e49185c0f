#include "map/engine/device/JQRaster.h"

#include "core/Exceptions.h"
#include "core/drawing/LoadImage.h"
#include "core/file/UniqueHandle.h"
#include "map/engine/device/BitmapFile.h"
#include "map/engine/device/GdiObject.h"
#include "platform/drawing/pictures/AnyFormat.h"
#include "platform/files/Files.h"
#include "platform/programs/Resources.h"

#include <algorithm>

using Platform::PictureFormat;

namespace jqMap {

namespace {

constexpr unsigned kBitsWithAlpha = 32;

std::vector<BYTE> ReadWholeFile(const std::wstring& path) {
    const Tesvil::unique_handle file(CreateFileW(path.c_str(), GENERIC_READ, FILE_SHARE_READ, nullptr, OPEN_EXISTING,
                                                 FILE_ATTRIBUTE_NORMAL, nullptr));
    if (file.get() == INVALID_HANDLE_VALUE)
        throw Tesvil::exception("can't open file");
    DWORD high = 0;
    const DWORD size = GetFileSize(file.get(), &high);
    if (high != 0 || size > INT32_MAX)
        throw Tesvil::exception("can't load file");
    std::vector<BYTE> bytes(size);
    DWORD read = 0;
    if (size > 0 && (!ReadFile(file.get(), bytes.data(), size, &read, nullptr) || read != size))
        throw Tesvil::exception("can't load file");
    return bytes;
}

std::shared_ptr<fipWinImage> Decode(const std::vector<BYTE>& bytes, bool takeIconsMask = false) {
    auto image = LoadImageFromMemory(bytes, takeIconsMask);
    if (!image)
        throw Tesvil::exception("invalid image format");
    return image;
}

/// In a picture without transparency of its own, the colour of the top left pixel stands for it.
void MakeCornerColourTransparent(fipWinImage& image) {
    if (image.getBitsPerPixel() >= kBitsWithAlpha)
        return;
    const RGBQUAD corner = image.getPixelColor(0, image.getHeight() - 1);
    const std::span palette = image.Palette();
    if (palette.empty()) {
        image.background = corner;
        return;
    }
    const auto colourOf = [](RGBQUAD entry) { return RGB(entry.rgbRed, entry.rgbGreen, entry.rgbBlue); };
    const auto first = std::ranges::find(palette, colourOf(corner), colourOf);
    image.paletteAlpha.assign(first - palette.begin() + 1, 255);
    image.paletteAlpha.back() = 0;
}

bool TakeAlphaFromMask(fipWinImage& image, HBITMAP maskBitmap) {
    fipWinImage mask;
    if (!mask.copyFromBitmap(maskBitmap) || mask.getSize() != image.getSize())
        return false;
    image.convertTo32Bits();
    for (unsigned row = 0; row < image.getHeight(); ++row)
        for (unsigned x = 0; x < image.getWidth(); ++x)
            image.Pixels(row)[x].rgbReserved = static_cast<BYTE>(255 - mask.getPixelColor(x, row).rgbGreen);
    return true;
}

} // namespace

std::vector<BYTE> ReadResourceStream(const wchar_t* type, const wchar_t* name, HINSTANCE module) {
    const std::span<const BYTE> bytes = Platform::ResourceBytes(module, name, type);
    return type == RT_BITMAP ? AddBitmapFileHeader(bytes) : std::vector(bytes.begin(), bytes.end());
}

JQRaster::JQRaster(const std::wstring& path) : m_encoded(ReadWholeFile(path)) {
    m_image = Decode(m_encoded);
    if (Platform::FormatOf(m_encoded) == PictureFormat::Bmp)
        MakeCornerColourTransparent(*m_image);
}

JQRaster::JQRaster(HBITMAP bitmap) : m_image(std::make_shared<fipWinImage>()) {
    if (!m_image->copyFromBitmap(bitmap))
        throw Tesvil::exception("invalid bitmap handle");
    MakeCornerColourTransparent(*m_image);
}

JQRaster::JQRaster(HICON icon) : m_image(std::make_shared<fipWinImage>()) {
    ICONINFO info{};
    GetIconInfo(icon, &info);
    const GdiObject colours(info.hbmColor), mask(info.hbmMask);
    if (!m_image->copyFromBitmap(info.hbmColor))
        throw Tesvil::exception("invalid icon handle");
    const bool hasAlpha = m_image->getBitsPerPixel() == kBitsWithAlpha;
    if (mask && !hasAlpha && !TakeAlphaFromMask(*m_image, info.hbmMask))
        throw Tesvil::exception("invalid icon handle");
}

JQRaster::JQRaster(const void* bytes, int size) {
    if (!bytes || size <= 0)
        throw Tesvil::exception("invlaid image buffer");
    std::vector<BYTE> file(static_cast<const BYTE*>(bytes), static_cast<const BYTE*>(bytes) + size);
    m_image = Decode(file, true);
    if (Platform::FormatOf(file) == PictureFormat::Bmp)
        MakeCornerColourTransparent(*m_image);
    if (Platform::FormatOf(file) == PictureFormat::Png)
        m_encoded = std::move(file);
}

JQRaster::JQRaster(std::shared_ptr<fipWinImage> image, bool copy) : m_image(std::move(image)) {
    if (!m_image)
        throw Tesvil::exception("invalid source image");
    if (copy)
        m_image = std::make_shared<fipWinImage>(*m_image);
}

JQRaster::JQRaster(const wchar_t* name, HINSTANCE module, const wchar_t* type) {
    if (!type)
        type = Platform::ResourceBytes(module, name, L"PNG").empty() ? RT_BITMAP : L"PNG";
    std::vector<BYTE> file = ReadResourceStream(type, name, module);
    if (file.empty())
        throw Tesvil::exception("resource is not available");
    m_image = Decode(file);
    if (type != RT_BITMAP)
        m_encoded = std::move(file);
}

JQRaster::JQRaster(int id, HINSTANCE module, const wchar_t* type)
    : JQRaster(MAKEINTRESOURCEW(static_cast<WORD>(id)), module, type) {}

const std::vector<BYTE>& JQRaster::Encoded() const {
    const std::lock_guard lock(m_encoding);
    if (!m_encoded.empty())
        return m_encoded;
    const std::string file = m_image->isValid() ? Platform::WritePng(*m_image) : "";
    if (file.empty())
        throw Tesvil::exception("can't encode image to buffer");
    m_encoded.assign(file.begin(), file.end());
    return m_encoded;
}

const BYTE* JQRaster::GetData() const {
    return Encoded().data();
}

int JQRaster::GetDataSize() const {
    return static_cast<int>(Encoded().size());
}

int JQRaster::GetWidth() const {
    return static_cast<int>(m_image->getWidth());
}

int JQRaster::GetHeight() const {
    return static_cast<int>(m_image->getHeight());
}

} // namespace jqMap
