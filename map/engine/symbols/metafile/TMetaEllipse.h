#pragma once

#include "map/engine/symbols/metafile/TMetaRecord.h"

#include <array>

namespace jqMap {

/// Control points: the centre, and the middle of the left side.
class TMetaEllipse : public TMetaRecord {
public:
    TMetaEllipse() = default;
    explicit TMetaEllipse(const RECT& box) : m_corners{{{box.left, box.top}, {box.right, box.bottom}}} {}

    MetaRecordType GetType() const override { return kMetaEllipse; }
    void Assign(const TMetaRecord& other) override { *this = static_cast<const TMetaEllipse&>(other); }
    RECT GetBounds() const override { return {m_corners[0].x, m_corners[0].y, m_corners[1].x, m_corners[1].y}; }
    /// All or nothing, by the side on which the centre lies.
    void CutHalfPlane(int x0, int y0, int dx, int dy) override;
    void Offset(int dx, int dy) override;
    /// Makes it a circle as wide as it was.
    void Rotate(double a, double b) override;
    void Scale(double fx, double fy) override;
    void ToDevice(const IJQDeviceGraphLibScale& scale) override;
    void Play(IJQDevice& device, double factor, bool backgroundMode) override;

    int GetControlPointCount() const override { return 2; }
    POINT GetControlPoint(int index) const override;
    void SetControlPoint(int index, int x, int y) override;
    bool HitTest(int x, int y, double tolerance) const override;

protected:
    std::size_t GetParametersSize() const override;
    void WriteParameters(jqcmp::IDataOutputStream& out) const override;
    void ReadParameters(jqcmp::IDataInputStream& in, std::uint32_t length) override;
    virtual void DrawFigure(HDC dc, const RECT& box, double factor) const;

    POINT GetCentre() const;
    int GetRadius() const;
    void MoveCentreTo(POINT point);
    void SetCircle(POINT centre, double radius);

private:
    std::array<POINT, 2> m_corners{};
    bool m_cutAway = false; ///< or moving the emptied box would bring it back as a dot
};

} // namespace jqMap
