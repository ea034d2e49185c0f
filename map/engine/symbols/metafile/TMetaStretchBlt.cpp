#include "map/engine/symbols/metafile/TMetaStretchBlt.h"

#include "map/engine/data/JqException.h"
#include "map/engine/device/BitmapFile.h"
#include "map/engine/device/IJQDevice.h"
#include "map/engine/device/MemoryBitmap.h"
#include "map/engine/symbols/metafile/MetaPoints.h"

namespace jqMap {

using namespace MetaPoints;

/// The stored file, and the bitmaps that are made of it when it is first drawn.
class TMetaStretchBlt::Image {
public:
    explicit Image(std::vector<BYTE> file) : m_file(std::move(file)) {}

    const std::vector<BYTE>& GetFile() const { return m_file; }

    void Draw(HDC dc, POINT from, POINT to, bool silhouette) {
        if (!std::exchange(m_decoded, true) && DecodeBitmapFile(m_file, m_colours))
            MakeMask();
        if (!m_mask.GetDC() || (silhouette && !MakeSilhouette(GetBkColor(dc))))
            return;
        const GeoDoublePoint size = Difference(to, from);
        const auto stretch = [&](const MemoryBitmap& source, DWORD operation) {
            StretchBlt(dc, from.x, from.y, ToCoordinate(size.x), ToCoordinate(size.y), source.GetDC(), 0, 0,
                       source.GetWidth(), source.GetHeight(), operation);
        };
        stretch(m_mask, MERGEPAINT);
        stretch(silhouette ? m_silhouette : m_colours, SRCAND);
    }

private:
    static constexpr std::uint32_t kWhite = 0xFFFFFF;

    /// White where the image is white, and the given pixel elsewhere.
    bool Recolour(MemoryBitmap& target, std::uint32_t pixel) const {
        if (!target.Create(nullptr, m_colours.GetWidth(), m_colours.GetHeight()))
            return false;
        std::ranges::transform(m_colours.GetPixels(), target.GetPixels().begin(),
                               [pixel](std::uint32_t own) { return (own & kWhite) == kWhite ? kWhite : pixel; });
        return true;
    }

    void MakeMask() { Recolour(m_mask, 0); }
    bool MakeSilhouette(COLORREF colour) { return Recolour(m_silhouette, DibSection::PixelOf(colour)); }

    std::vector<BYTE> m_file;
    bool m_decoded = false;
    MemoryBitmap m_colours;
    MemoryBitmap m_mask;
    MemoryBitmap m_silhouette;
};

TMetaStretchBlt::TMetaStretchBlt() : TMetaStretchBlt({}, {}) {}

TMetaStretchBlt::TMetaStretchBlt(const RECT& box, std::vector<BYTE> bitmapFile)
    : TMetaRectangle(box), m_image(std::make_shared<Image>(std::move(bitmapFile))) {}

void TMetaStretchBlt::Assign(const TMetaRecord& other) {
    TMetaRectangle::Assign(other);
    m_image = static_cast<const TMetaStretchBlt&>(other).m_image;
}

std::size_t TMetaStretchBlt::GetParametersSize() const {
    return TMetaRectangle::GetParametersSize() + sizeof(WORD) + m_image->GetFile().size();
}

void TMetaStretchBlt::WriteParameters(jqcmp::IDataOutputStream& out) const {
    TMetaRectangle::WriteParameters(out);
    out.WriteNumber<WORD>(0);
    out.WriteBytes(m_image->GetFile());
}

void TMetaStretchBlt::ReadParameters(jqcmp::IDataInputStream& in, std::uint32_t length) {
    TMetaRectangle::ReadParameters(in, length);
    in.ReadNumber<WORD>();
    const std::size_t beforeImage = kHeaderSize + TMetaRectangle::GetParametersSize() + sizeof(WORD);
    if (GetControlPointCount() != kCorners || length < beforeImage)
        throw jqcmp::JqException(L"Invalid metafile image record");
    m_image = std::make_shared<Image>(in.ReadBytes(length - beforeImage));
}

void TMetaStretchBlt::Play(IJQDevice& device, double factor, bool backgroundMode) {
    const HDC dc = DeviceContextOf(device);
    if (GetROP2(dc) == R2_XORPEN)
        return TMetaRectangle::Play(device, factor, backgroundMode);
    const POINT from = Scaled(m_points[0], factor, factor);
    const POINT to = Scaled(m_points[2], factor, factor);
    if (from == to)
        SetPixel(dc, from.x, from.y, RGB(0, 0, 0));
    else
        m_image->Draw(dc, from, to, backgroundMode);
}

} // namespace jqMap
