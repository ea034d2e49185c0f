#include "map/engine/symbols/metafile/TMetaSelectObject.h"

#include "map/engine/data/stream/DataStream.h"
#include "map/engine/device/IJQDevice.h"
#include "map/engine/geometry/GeoPoint.h"
#include "map/engine/symbols/Symbols.h"

#include <cstring>

namespace jqMap {

namespace {

// The record stores this mask less one.
constexpr int kHasPen = 1;
constexpr int kHasBrush = 2;

int ScaledWidth(int width, double factor) {
    return std::clamp(ToCoordinate(width * factor), 0, int{INT16_MAX});
}

template <class Description>
bool IsSame(const Description& a, const Description& b) {
    static_assert(std::has_unique_object_representations_v<Description>);
    return std::memcmp(&a, &b, sizeof a) == 0;
}

} // namespace

void TMetaSelectObject::Assign(const TMetaRecord& other) {
    m_pen = static_cast<const TMetaSelectObject&>(other).m_pen;
    m_brush = static_cast<const TMetaSelectObject&>(other).m_brush;
}

std::size_t TMetaSelectObject::GetParametersSize() const {
    return sizeof(WORD) + (m_pen ? kPen16Size : 0) + (m_brush ? kBrush16Size : 0);
}

void TMetaSelectObject::WriteParameters(jqcmp::IDataOutputStream& out) const {
    out.WriteNumber<WORD>((m_pen ? kHasPen : 0) + (m_brush ? kHasBrush : 0) - 1);
    if (m_pen)
        WritePen16(out, *m_pen);
    if (m_brush)
        WriteBrush16(out, *m_brush);
}

void TMetaSelectObject::ReadParameters(jqcmp::IDataInputStream& in, std::uint32_t) {
    const int mask = in.ReadNumber<WORD>() + 1;
    m_pen = mask & kHasPen ? std::optional(ReadPen16(in)) : std::nullopt;
    m_brush = mask & kHasBrush ? std::optional(ReadBrush16(in)) : std::nullopt;
}

void TMetaSelectObject::Scale(double fx, double) {
    if (m_pen)
        m_pen->lopnWidth.x = std::max(ScaledWidth(m_pen->lopnWidth.x, fx), 1);
}

void TMetaSelectObject::ToDevice(const IJQDeviceGraphLibScale& scale) {
    if (m_pen)
        m_pen->lopnWidth.x = scale.ScaleLengthAtLeastOne(m_pen->lopnWidth.x);
}

void TMetaSelectObject::Play(IJQDevice& device, double factor, bool backgroundMode) {
    const HDC dc = DeviceContextOf(device);
    const auto colourFor = [&](COLORREF own) { return backgroundMode ? GetBkColor(dc) : own; };
    if (m_pen)
        SelectPen(dc, {m_pen->lopnStyle, {ScaledWidth(m_pen->lopnWidth.x, factor), 0}, colourFor(m_pen->lopnColor)});
    if (m_brush)
        SelectBrush(dc, {m_brush->lbStyle, colourFor(m_brush->lbColor), m_brush->lbHatch});
}

void TMetaSelectObject::SelectPen(HDC dc, const LOGPEN& pen) {
    if (!m_madePen || !IsSame(pen, m_madePenFrom))
        m_madePen.reset(CreatePenIndirect(&pen));
    m_madePenFrom = pen;
    SelectObject(dc, m_madePen.get());
}

void TMetaSelectObject::SelectBrush(HDC dc, const LOGBRUSH& brush) {
    if (!m_madeBrush || !IsSame(brush, m_madeBrushFrom))
        m_madeBrush.reset(CreateStoredBrush(brush));
    m_madeBrushFrom = brush;
    SelectObject(dc, m_madeBrush.get());
}

} // namespace jqMap
