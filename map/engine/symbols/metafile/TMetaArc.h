#pragma once

#include "map/engine/symbols/metafile/TMetaEllipse.h"

namespace jqMap {

/// Control points: the start, the end, and a handle on the arc between them.
class TMetaArc : public TMetaEllipse {
public:
    TMetaArc() = default;
    TMetaArc(const RECT& box, POINT start, POINT end) : TMetaEllipse(box), m_start(start), m_end(end) {}

    MetaRecordType GetType() const override { return kMetaArc; }
    void Assign(const TMetaRecord& other) override { *this = static_cast<const TMetaArc&>(other); }
    void Offset(int dx, int dy) override;
    void Rotate(double a, double b) override;
    void Scale(double fx, double fy) override;
    void ToDevice(const IJQDeviceGraphLibScale& scale) override;

    int GetControlPointCount() const override { return 3; }
    POINT GetControlPoint(int index) const override;
    void SetControlPoint(int index, int x, int y) override;
    bool HitTest(int x, int y, double tolerance) const override;

protected:
    std::size_t GetParametersSize() const override;
    void WriteParameters(jqcmp::IDataOutputStream& out) const override;
    void ReadParameters(jqcmp::IDataInputStream& in, std::uint32_t length) override;
    void DrawFigure(HDC dc, const RECT& box, double factor) const override;

    bool IsWithinAngle(POINT point) const;

    POINT m_start{};
    POINT m_end{};

private:
    POINT GetHandle() const;
    void SetHandle(POINT handle);
    void MoveEnd(POINT& moved, POINT other, POINT target, int side);
};

class TMetaChord : public TMetaArc {
public:
    using TMetaArc::TMetaArc;

    MetaRecordType GetType() const override { return kMetaChord; }
    bool HitTest(int x, int y, double tolerance) const override;
};

/// Control points: the centre, the start and the end.
class TMetaPie : public TMetaArc {
public:
    using TMetaArc::TMetaArc;

    MetaRecordType GetType() const override { return kMetaPie; }
    POINT GetControlPoint(int index) const override;
    void SetControlPoint(int index, int x, int y) override;
    bool HitTest(int x, int y, double tolerance) const override;

private:
    void MoveRay(POINT& moved, POINT& other, POINT target);
};

} // namespace jqMap
