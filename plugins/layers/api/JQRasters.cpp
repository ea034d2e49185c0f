#include "plugins/layers/api/JQRasters.h"

#include "platform/drawing/PictureFile.h"
#include "platform/objects/Dispatch.h"
#include "plugins/shared/api/HostValues.h"

using namespace VeskCore;

namespace LumoLayer {

TPicture MakePicture(std::string file) {
    return file.empty() ? nullptr : std::make_shared<const std::string>(std::move(file));
}

TPicture FitForMap(TPicture picture) {
    constexpr SIZE kMost{48, 48};
    if (!picture)
        return nullptr;
    const std::span bytes(reinterpret_cast<const BYTE*>(picture->data()), picture->size());
    TPicture smaller = MakePicture(Platform::ShrinkPictureFile(bytes, kMost));
    return smaller ? smaller : picture;
}

static bool IsIcon(const std::string& file) {
    using namespace std::string_view_literals;
    return file.starts_with("\0\0\1\0"sv);
}

ComPtr<IUnknown> TJQRaster::GetUnk() const {
    return m_bag ? ComPtr<IUnknown>(m_bag) : ComPtr<IUnknown>(m_raster);
}

std::optional<SIZE> TJQRaster::GetSize() const {
    if (!m_raster)
        return std::nullopt;
    const auto size = Ask(m_raster, &IRaster::get_Size);
    return SIZE{Ask(size, &IDevSize::get_Width), Ask(size, &IDevSize::get_Height)};
}

void TJQRaster::SetPicture(TPicture picture) {
    m_picture = std::move(picture);
    if (m_factory)
        Initialize(m_factory);
}

HRESULT TJQRaster::Initialize(const ComPtr<IVeskObjectFactory>& factory) {
    if (!factory || !m_picture)
        return E_INVALIDARG;
    const bool wantsBag = UseBag && IsIcon(*m_picture);
    if (m_made == m_picture && m_factory == factory && bool(m_bag) == wantsBag)
        return S_OK;

    // The caller's may be the very one that is dropped here.
    const ComPtr<IVeskObjectFactory> maker = factory;
    Terminate();
    try {
        const auto maker2 = wantsBag ? maker.As<IVeskObjectFactory2>() : nullptr;
        if (maker2)
            ApiCall([&] { m_bag = RasterBagFromBytes(maker2.Get(), *m_picture); });
        if (!m_bag)
            m_raster = RasterFromBytes(maker.Get(), *FitForMap(m_picture));
    } catch (...) {
        return Platform::CaughtResult();
    }
    m_made = m_picture;
    m_factory = maker;
    return S_OK;
}

void TJQRaster::Terminate() {
    m_bag = nullptr;
    m_raster = nullptr;
    m_made = nullptr;
    m_factory = nullptr;
}

void TJQRasterList::Assign(std::span<const TPicture> pictures) {
    Items.clear();
    for (const TPicture& picture : pictures) {
        Items.emplace_back(picture);
        Items.back().Tag = std::to_wstring(Items.size() - 1);
    }
}

void TJQRasterList::Initialize(const ComPtr<IVeskObjectFactory>& factory) {
    const auto set = Ask(factory, &IVeskObjectFactory::CreateRasterSet);
    for (TJQRaster& item : Items) {
        item.Initialize(factory);
        if (item.GetRaster())
            Tell(set, &IRasterSetEdit::Add, item.Tag, item.GetRaster());
    }
    m_set = set.As<IRasterSet>();
}

void TJQRasterList::TerminateAll() {
    m_set = nullptr;
    for (TJQRaster& item : Items)
        item.Terminate();
}

} // namespace LumoLayer
