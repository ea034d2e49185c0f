#pragma once

#include "api/idl/Factory.h"
#include "api/idl/Rasters.h"
#include "plugins/lan/api/JQClasses.h"

namespace LumoLan {

class TJQRaster : public TJQWrapper {
public:
    explicit TJQRaster(ComPtr<VeskCore::IRaster> raster = {}) : Raster(std::move(raster)) {}
    ComPtr<IUnknown> GetUnk() const override { return Raster; }

    ComPtr<VeskCore::IRaster> Clone() const { return Ask(Raster, &VeskCore::IRaster::Clone); }
    TDevPointRec Size() const { return DevSizeFromIntf(Ask(Raster, &VeskCore::IRaster::get_Size).Get()); }
    LONG BitPerPixel() const { return Ask(Raster, &VeskCore::IRaster::get_BitPerPixel); }

    ComPtr<VeskCore::IRaster> Raster;
};

/// Pictures by name.
class TJQRasterSet : public TJQWrapper {
public:
    explicit TJQRasterSet(ComPtr<VeskCore::IRasterSet> set) : RasterSet(std::move(set)) {}
    ComPtr<IUnknown> GetUnk() const override { return RasterSet; }

    /// Throws _com_error for an unknown tag.
    ComPtr<VeskCore::IRaster> GetRaster(std::wstring_view tag) const {
        return Ask(RasterSet, &VeskCore::IRasterSet::get_Raster, tag);
    }

    const ComPtr<VeskCore::IRasterSet> RasterSet;
};

class TJQRasterSetEdit : public TJQRasterSet {
public:
    explicit TJQRasterSetEdit(ComPtr<VeskCore::IRasterSetEdit> set)
        : TJQRasterSet(set.As<VeskCore::IRasterSet>()), RasterSetEdit(std::move(set)) {}

    void Append(std::wstring_view tag, const ComPtr<VeskCore::IRaster>& raster) {
        Tell(RasterSetEdit, &VeskCore::IRasterSetEdit::Add, tag, raster);
    }
    void Remove(std::wstring_view tag) { Tell(RasterSetEdit, &VeskCore::IRasterSetEdit::Remove, tag); }
    void LockEditIntf() { Tell(RasterSetEdit, &VeskCore::IRasterSetEdit::LockEditItf); }

    const ComPtr<VeskCore::IRasterSetEdit> RasterSetEdit;
};

/// A picture of the plug-in's own, which the program's factory reads. An icon with several sizes becomes a bag of them,
/// and Raster is its first. What is no picture leaves it empty.
class TRaster : public TJQRaster {
public:
    TRaster() = default;
    template <class... Source>
    explicit TRaster(VeskCore::IVeskObjectFactory2* factory, const Source&... source) {
        Initialize(factory, source...);
    }

    /// The bag, if there is one.
    ComPtr<IUnknown> GetUnk() const override;

    /// The bytes of a picture file.
    void Initialize(VeskCore::IVeskObjectFactory2* factory, std::span<const BYTE> stream, bool createBag);
    void Initialize(VeskCore::IVeskObjectFactory2* factory, HBITMAP graphic);
    /// A bag.
    void Initialize(VeskCore::IVeskObjectFactory2* factory, HCURSOR icon);
    /// A bag for "*.ico". Throws std::runtime_error when the file can't be read.
    void Initialize(VeskCore::IVeskObjectFactory2* factory, const std::wstring& fileName);
    /// A resource of the plug-in; a bag for RT_ICON. Throws std::runtime_error when there is none.
    void Initialize(VeskCore::IVeskObjectFactory2* factory, const std::wstring& resName, const wchar_t* resType);
    /// Throws as Base64ToStr does.
    void Initialize(VeskCore::IVeskObjectFactory2* factory, std::string_view base64);

    TMapPointRec HotSpot;
    std::wstring Tag;
    std::wstring Ext;
    std::wstring Path;

private:
    void Read(VeskCore::IVeskObjectFactory2* factory, std::string_view file, bool createBag);

    ComPtr<VeskCore::IRasterBag> m_bag;
};

} // namespace LumoLan
