#pragma once

#include "api/idl/Factory.h"
#include "api/idl/Rasters.h"
#include "plugins/layers/api/JQClasses.h"

#include <memory>
#include <vector>

namespace LumoLayer {

/// The bytes of a picture file, which never change. Null for no picture.
using TPicture = std::shared_ptr<const std::string>;

TPicture MakePicture(std::string file);

/// The same one, or a smaller copy of one that would cover a map. It is of the same format.
TPicture FitForMap(TPicture picture);

/// A picture and what the program's factory has made of it. Copies share both, so that a picture which many objects
/// show is read once.
class TJQRaster : public TJQWrapper {
public:
    TJQRaster() = default;
    explicit TJQRaster(TPicture picture) : m_picture(std::move(picture)) {}

    /// The bag, else the raster, else null.
    ComPtr<IUnknown> GetUnk() const override;
    const ComPtr<VeskCore::IRaster>& GetRaster() const { return m_raster; }
    /// In pixels; nothing without a raster.
    std::optional<SIZE> GetSize() const;

    const TPicture& GetPicture() const { return m_picture; }
    /// After Initialize, the factory makes the new picture's raster at once.
    void SetPicture(TPicture picture);

    /// E_INVALIDARG without a factory or a picture, else the factory's result; after a failure there is no raster.
    HRESULT Initialize(const ComPtr<VeskCore::IVeskObjectFactory>& factory);
    /// Lets go of the program's objects.
    void Terminate();

    /// Its name among others.
    std::wstring Tag;
    // What lies on a marker's point, as fractions of the width and height.
    double HotX = 0;
    double HotY = 0;
    /// Makes a bag with all sizes of an icon.
    bool UseBag = false;
    /// The file from which the picture came.
    std::wstring Path;

private:
    TPicture m_picture;
    /// Of which the objects below have been made.
    TPicture m_made;
    ComPtr<VeskCore::IVeskObjectFactory> m_factory;
    ComPtr<VeskCore::IRaster> m_raster;
    ComPtr<VeskCore::IRasterBag> m_bag;
};

/// Pictures that HTML names by their tags.
class TJQRasterList {
public:
    /// Replaces the items. Each one's tag is its index.
    void Assign(std::span<const TPicture> pictures);

    void Initialize(const ComPtr<VeskCore::IVeskObjectFactory>& factory);
    /// Null before Initialize.
    const ComPtr<VeskCore::IRasterSet>& GetRasterSet() const { return m_set; }
    void TerminateAll();

    std::vector<TJQRaster> Items;

private:
    ComPtr<VeskCore::IRasterSet> m_set;
};

} // namespace LumoLayer
