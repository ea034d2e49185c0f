#include "api/util/rasters/Rasters.h"

#include "api/util/ApiCall.h"
#include "api/util/values/Geometry.h"
#include "core/Exceptions.h"
#include "core/drawing/LoadImage.h"
#include "map/engine/device/GdiObject.h"
#include "platform/drawing/FinePictures.h"
#include "platform/drawing/pictures/Transforms.h"
#include "platform/objects/Object.h"

using namespace VeskCore;
using jqMap::JQRaster;

namespace VeskUtil {

namespace {

/// An icon has a few sizes. Others may name any number.
constexpr LONG kMostInBag = 100;

void Brighten(RGBQUAD& pixel, COLORREF colour) {
    const auto add = [](BYTE& channel, BYTE amount) { channel = static_cast<BYTE>(std::min(channel + amount, 255)); };
    add(pixel.rgbRed, GetRValue(colour));
    add(pixel.rgbGreen, GetGValue(colour));
    add(pixel.rgbBlue, GetBValue(colour));
}

void Brighten(fipWinImage& image, COLORREF colour) {
    for (RGBQUAD& entry : image.Palette())
        Brighten(entry, colour);
    if (!image.Palette().empty())
        return;

    if (image.getBitsPerPixel() == 16)
        image.convertTo24Bits();
    for (unsigned y = 0; y < image.getHeight(); ++y) {
        for (unsigned x = 0; x < image.getWidth(); ++x) {
            RGBQUAD pixel = image.getPixelColor(x, y);
            Brighten(pixel, colour);
            image.setPixelColor(x, y, pixel);
        }
    }
}

class VeskRaster final : public Object<Private::IRasterInternal> {
public:
    explicit VeskRaster(std::shared_ptr<JQRaster> raster) : m_raster(std::move(raster)) {}

    HRESULT get_Size(IDevSize** size) override {
        return ApiResult(size, [&] { return MakeDevSizeRO(Image().getWidth(), Image().getHeight()); });
    }

    HRESULT get_BitPerPixel(LONG* bits) override {
        return ApiResult(bits, [&] { return Image().getBitsPerPixel(); });
    }

    HRESULT Clone(IRaster** clone) override {
        return ApiResult(clone, [&] { return CreateRasterFromImage(std::make_shared<fipWinImage>(Image())); });
    }

    std::shared_ptr<JQRaster> GetRaster() const override { return m_raster; }

    void Highlight(COLORREF colour) override {
        const auto copy = std::make_shared<fipWinImage>(Image());
        Brighten(*copy, colour);
        const jqMap::GdiObject before(Image().createBitmap()), after(copy->createBitmap());
        Platform::BrightenFinePicture(static_cast<HBITMAP>(before.get()), static_cast<HBITMAP>(after.get()), colour);
        m_raster = std::make_shared<JQRaster>(copy, false);
    }

private:
    const fipWinImage& Image() const {
        if (!m_raster || !m_raster->GetImage()->isValid())
            throw Tesvil::exception("");
        return *m_raster->GetImage();
    }

    std::shared_ptr<JQRaster> m_raster;
};

class RasterBagCOMObject final : public Object<IRasterBag> {
public:
    HRESULT get_Count(LONG* count) override {
        return ApiResult(count, [&] { return m_rasters.size(); });
    }

    HRESULT get_Item(LONG index, IRaster** raster) override {
        return ApiResult(raster, [&] {
            RequireArgument(index >= 0 && index < std::ssize(m_rasters));
            return m_rasters[index];
        });
    }

    HRESULT Add(IRaster* raster) override {
        return ApiCall([&] {
            RequireArgument(raster);
            m_rasters.emplace_back(raster);
        });
    }

private:
    std::vector<ComPtr<IRaster>> m_rasters;
};

SIZE SizeOf(const ComPtr<IRaster>& raster) {
    return ReadDevSize(Ask(raster, &IRaster::get_Size));
}

std::optional<SIZE> FindSizeOf(const ComPtr<IRaster>& raster) try {
    return SizeOf(raster);
} catch (const std::exception&) {
    return std::nullopt;
}

/// Where each is nearer in one direction, the smaller of those two distances decides.
bool IsNearer(SIZE a, SIZE b, SIZE wanted) {
    const auto distances = [&](SIZE size) {
        return std::pair(std::abs(std::int64_t{size.cx} - wanted.cx), std::abs(std::int64_t{size.cy} - wanted.cy));
    };
    const auto [widthA, heightA] = distances(a);
    const auto [widthB, heightB] = distances(b);
    if (widthA < widthB)
        return heightA < heightB || widthA < heightB;
    return heightA < heightB && heightA < widthB;
}

} // namespace

ComPtr<IRaster> CreateRasterObject(std::shared_ptr<JQRaster> raster, bool copy) {
    if (copy && raster)
        raster = std::make_shared<JQRaster>(raster->GetImage(), true);
    return MakeObject<VeskRaster>(std::move(raster));
}

ComPtr<IRaster> CreateRasterFromImage(std::shared_ptr<fipWinImage> image, bool copy) {
    return CreateRasterObject(std::make_shared<JQRaster>(std::move(image), copy));
}

ComPtr<IRaster> CreateRasterFromFile(const std::wstring& path) {
    return CreateRasterObject(std::make_shared<JQRaster>(path));
}

ComPtr<IRaster> CreateRasterFromMemory(std::span<const BYTE> bytes) {
    return CreateRasterObject(std::make_shared<JQRaster>(bytes.data(), static_cast<int>(bytes.size())));
}

ComPtr<IRaster> CreateRasterFromBitmap(HBITMAP bitmap) {
    return CreateRasterObject(std::make_shared<JQRaster>(bitmap));
}

ComPtr<IRaster> CreateRasterFromIcon(HICON icon) {
    return CreateRasterObject(std::make_shared<JQRaster>(icon));
}

ComPtr<IRaster> CreateRasterFromImageList(HIMAGELIST list, int index) {
    const std::unique_ptr<CursorHandle, BOOL (*)(HICON)> icon(ImageList_GetIcon(list, index, ILD_NORMAL), DestroyIcon);
    return icon ? CreateRasterFromIcon(icon.get()) : nullptr;
}

ComPtr<IRasterBag> CreateRasterBag() {
    return MakeObject<RasterBagCOMObject>();
}

ComPtr<IRasterBag> LoadRasterFromMemory(std::span<const BYTE> bytes) {
    const auto pages = LoadImagePagesFromMemory(bytes);
    if (!pages)
        return nullptr;

    const auto bag = CreateRasterBag();
    for (const auto& page : *pages)
        Tell(bag, &IRasterBag::Add, CreateRasterFromImage(page));
    return bag;
}

std::shared_ptr<JQRaster> ReadRaster(const ComPtr<IRaster>& raster) {
    const auto own = raster.As<Private::IRasterInternal>();
    return own ? own->GetRaster() : nullptr;
}

std::vector<ComPtr<IRaster>> RastersOf(const ComPtr<IUnknown>& icon) {
    if (const auto raster = icon.As<IRaster>())
        return {raster};
    const auto bag = icon.As<IRasterBag>();
    LONG count = 0;
    if (!bag || FAILED(bag->get_Count(&count)))
        return {};

    std::vector<ComPtr<IRaster>> rasters;
    for (LONG index = 0; index < std::min(count, kMostInBag); ++index) {
        ComPtr<IRaster> item;
        if (SUCCEEDED(bag->get_Item(index, item.Receive())) && item)
            rasters.push_back(std::move(item));
    }
    return rasters;
}

ComPtr<IRaster> PickRasterForSize(const ComPtr<IUnknown>& icon, int width, int height) {
    const std::vector<ComPtr<IRaster>> rasters = RastersOf(icon);
    if (rasters.size() == 1)
        return rasters.front();

    ComPtr<IRaster> best;
    SIZE bestSize{};
    for (const ComPtr<IRaster>& raster : rasters) {
        const std::optional<SIZE> size = FindSizeOf(raster);
        if (!size || (best && IsNearer(bestSize, *size, {width, height})))
            continue;
        best = raster;
        bestSize = *size;
    }
    return best;
}

ComPtr<IRaster> FitRasterToSize(const ComPtr<IRaster>& raster, int width, int height) {
    const auto own = ReadRaster(raster);
    if (!own || SizeOf(raster) == SIZE{width, height})
        return raster;

    const auto image =
        std::make_shared<fipWinImage>(Platform::Resized(*own->GetImage(), {width, height}, Platform::Filter::BSpline));
    if (!image->isValid())
        throw Tesvil::exception("can't resize image");
    return CreateRasterFromImage(image);
}

DeviceType CheckDrawType(int drawType) {
    if (drawType < DeviceTypeWindow || drawType > DeviceTypePrinter)
        throw Tesvil::exception("invalid draw type");
    return static_cast<DeviceType>(drawType);
}

} // namespace VeskUtil

ComPtr<IRaster> CreateRasterFromResource(HMODULE module, int id, const wchar_t* type) {
    return VeskUtil::CreateRasterObject(std::make_shared<JQRaster>(id, module, type));
}
