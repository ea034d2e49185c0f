#pragma once

#include "map/engine/symbols/metafile/TMetaRecord.h"

#include <vector>

namespace jqMap {

/// Its points are its control points.
class TMetaPolyline : public TMetaRecord {
public:
    TMetaPolyline() = default;
    explicit TMetaPolyline(std::vector<POINT> points) : m_points(std::move(points)) {}

    MetaRecordType GetType() const override { return kMetaPolyline; }
    void Assign(const TMetaRecord& other) override { m_points = static_cast<const TMetaPolyline&>(other).m_points; }
    RECT GetBounds() const override;
    void CutHalfPlane(int x0, int y0, int dx, int dy) override;
    void Offset(int dx, int dy) override;
    void Rotate(double a, double b) override;
    void Scale(double fx, double fy) override;
    void ToDevice(const IJQDeviceGraphLibScale& scale) override;
    void Play(IJQDevice& device, double factor, bool backgroundMode) override;

    int GetControlPointCount() const override { return static_cast<int>(m_points.size()); }
    int AddPoint(int x, int y) override;
    POINT GetControlPoint(int index) const override { return HasPoint(index) ? m_points[index] : POINT{}; }
    void SetControlPoint(int index, int x, int y) override;
    bool HitTest(int x, int y, double tolerance) const override;

protected:
    std::size_t GetParametersSize() const override;
    void WriteParameters(jqcmp::IDataOutputStream& out) const override;
    void ReadParameters(jqcmp::IDataInputStream& in, std::uint32_t length) override;
    bool HasPoint(int index) const { return index >= 0 && index < GetControlPointCount(); }

    std::vector<POINT> m_points;

private:
    bool IsClosed() const { return GetType() != kMetaPolyline; }

    std::vector<POINT> m_scratch;
};

class TMetaPolygon : public TMetaPolyline {
public:
    using TMetaPolyline::TMetaPolyline;

    MetaRecordType GetType() const override { return kMetaPolygon; }
    bool HitTest(int x, int y, double tolerance) const override;
};

/// Its corners run from (left, top) by way of (right, top); setting one takes its neighbours along.
class TMetaRectangle : public TMetaPolygon {
public:
    static constexpr int kCorners = 4;

    explicit TMetaRectangle(const RECT& box = {});

    MetaRecordType GetType() const override { return kMetaRectangle; }
    int AddPoint(int, int) override { return -1; }
    void SetControlPoint(int index, int x, int y) override;
};

} // namespace jqMap
