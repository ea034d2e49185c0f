#pragma once

#include "map/engine/device/GdiObject.h"
#include "map/engine/symbols/metafile/TMetaRecord.h"

#include <optional>

namespace jqMap {

/// Sets the pen, the brush or both for the records that follow. What Play selects stays the record's own, and what it
/// replaces is not touched: whoever plays it puts the context's objects back.
class TMetaSelectObject : public TMetaRecord {
public:
    TMetaSelectObject() = default;
    TMetaSelectObject(std::optional<LOGPEN> pen, std::optional<LOGBRUSH> brush) : m_pen(pen), m_brush(brush) {}

    const std::optional<LOGPEN>& GetPen() const { return m_pen; }

    MetaRecordType GetType() const override { return kMetaSelectObject; }
    void Assign(const TMetaRecord& other) override;
    RECT GetBounds() const override { return {}; }
    void CutHalfPlane(int, int, int, int) override {}
    void Offset(int, int) override {}
    void Rotate(double, double) override {}
    void Scale(double fx, double fy) override;
    void ToDevice(const IJQDeviceGraphLibScale& scale) override;
    void Play(IJQDevice& device, double factor, bool backgroundMode) override;

    int GetControlPointCount() const override { return 0; }
    POINT GetControlPoint(int) const override { return {}; }
    void SetControlPoint(int, int, int) override {}
    bool HitTest(int, int, double) const override { return false; }

private:
    std::size_t GetParametersSize() const override;
    void WriteParameters(jqcmp::IDataOutputStream& out) const override;
    void ReadParameters(jqcmp::IDataInputStream& in, std::uint32_t length) override;
    void SelectPen(HDC dc, const LOGPEN& pen);
    void SelectBrush(HDC dc, const LOGBRUSH& brush);

    std::optional<LOGPEN> m_pen;
    std::optional<LOGBRUSH> m_brush;

    // What the last Play made, and of what.
    GdiObject m_madePen;
    LOGPEN m_madePenFrom{};
    GdiObject m_madeBrush;
    LOGBRUSH m_madeBrushFrom{};
};

} // namespace jqMap
