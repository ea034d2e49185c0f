#pragma once

#include "api/idl/Rasters.h"
#include "map/engine/device/JQRaster.h"
#include "platform/drawing/ImageList.h"
#include "platform/objects/ComPtr.h"

#include <memory>
#include <span>
#include <string>

// Pictures as objects of the API. The makers throw when there is no picture to be had, unless they say otherwise.

namespace VeskUtil {

namespace Private {

struct IRasterInternal : VeskCore::IRaster {
    static constexpr IID kIid{0xC2CF916D, 0x9AC3, 0x4759, {0x87, 0x39, 0xC2, 0x83, 0x90, 0x41, 0x19, 0x46}};
    using Base = IRaster;

    virtual std::shared_ptr<jqMap::JQRaster> GetRaster() const = 0;
    /// Adds the colour to every pixel of a copy, which the object stands for from now on.
    virtual void Highlight(COLORREF colour) = 0;
};

} // namespace Private

ComPtr<VeskCore::IRaster> CreateRasterObject(std::shared_ptr<jqMap::JQRaster> raster, bool copy = false);
ComPtr<VeskCore::IRaster> CreateRasterFromImage(std::shared_ptr<fipWinImage> image, bool copy = false);
ComPtr<VeskCore::IRaster> CreateRasterFromFile(const std::wstring& path);
ComPtr<VeskCore::IRaster> CreateRasterFromMemory(std::span<const BYTE> bytes);
/// The bitmap stays the caller's, and so does the icon.
ComPtr<VeskCore::IRaster> CreateRasterFromBitmap(HBITMAP bitmap);
ComPtr<VeskCore::IRaster> CreateRasterFromIcon(HICON icon);
/// Null when the list has no such picture.
ComPtr<VeskCore::IRaster> CreateRasterFromImageList(HIMAGELIST list, int index);

/// An empty list for one picture in several sizes.
ComPtr<VeskCore::IRasterBag> CreateRasterBag();

/// Every size of an icon, every frame of a GIF, or the one picture of another file; null for an unknown format.
ComPtr<VeskCore::IRasterBag> LoadRasterFromMemory(std::span<const BYTE> bytes);

/// The picture behind the object; null for null and for a plug-in's own object.
std::shared_ptr<jqMap::JQRaster> ReadRaster(const ComPtr<VeskCore::IRaster>& raster);

/// A raster itself, or what a bag gives of its items; else none.
std::vector<ComPtr<VeskCore::IRaster>> RastersOf(const ComPtr<IUnknown>& icon);

/// The one of them that is nearest to the size, the later of two as near. Null when there is none, or none of several
/// tells its size.
ComPtr<VeskCore::IRaster> PickRasterForSize(const ComPtr<IUnknown>& icon, int width, int height);

/// A scaled copy; the object itself when it has the size, is a plug-in's own, or is null.
ComPtr<VeskCore::IRaster> FitRasterToSize(const ComPtr<VeskCore::IRaster>& raster, int width, int height);

/// A copy with the text drawn into the rectangle, or into the whole picture for an empty one, as DrawTextW does it.
/// Without a font it takes the default one. Null for a plug-in's own object, and, unless the text is empty, for a
/// picture with fewer than 24 bits a pixel.
ComPtr<VeskCore::IRaster> DrawTextOnRaster(const ComPtr<VeskCore::IRaster>& raster, const std::wstring& text,
                                           COLORREF colour, HFONT font, UINT format, const RECT& rect = {});

/// The map engine's draw type as the API names it. Throws "invalid draw type".
VeskCore::DeviceType CheckDrawType(int drawType);

} // namespace VeskUtil

/// Without a type: the "PNG" resource of that number, or else the bitmap resource.
ComPtr<VeskCore::IRaster> CreateRasterFromResource(HMODULE module, int id, const wchar_t* type = nullptr);
