#pragma once

#include "platform/Types.h"

#include <memory>

namespace jqMap {

namespace jqcmp {
class IDataInputStream;
class IDataOutputStream;
} // namespace jqcmp

class IJQDevice;
class IJQDeviceGraphLibScale;

enum MetaRecordType : WORD {
    kMetaSelectObject = 0x012D,
    kMetaPolygon = 0x0324,
    kMetaPolyline = 0x0325,
    kMetaEllipse = 0x0418,
    kMetaRectangle = 0x041B,
    kMetaArc = 0x0817,
    kMetaPie = 0x081A,
    kMetaChord = 0x0830,
    kMetaStretchBlt = 0x0B23,
};

/// One step of a symbol's picture. Coordinates are tenths of a millimetre until ToDevice, and stored in 16 bits.
class TMetaRecord {
public:
    /// The record's length and its type.
    static constexpr std::size_t kHeaderSize = 6;

    virtual ~TMetaRecord() = default;

    virtual MetaRecordType GetType() const = 0;
    std::unique_ptr<TMetaRecord> Clone() const;
    /// Takes the content of a record of the same type, allocating only to grow.
    virtual void Assign(const TMetaRecord& other) = 0;

    std::size_t GetSize() const { return kHeaderSize + GetParametersSize(); }
    void Write(jqcmp::IDataOutputStream& out) const;
    /// The next record; null, having stepped over it, for one of an unknown type.
    /// Raises jqcmp::JqException for a damaged one.
    static std::unique_ptr<TMetaRecord> Read(jqcmp::IDataInputStream& in);

    /// All zero for a record that covers nothing.
    virtual RECT GetBounds() const = 0;
    /// Keeps the points P with (y0 - P.y) dx >= (x0 - P.x) dy.
    virtual void CutHalfPlane(int x0, int y0, int dx, int dy) = 0;
    virtual void Offset(int dx, int dy) = 0;
    /// About the origin, by the angle of the vector (a, b).
    virtual void Rotate(double a, double b) = 0;
    virtual void Scale(double fx, double fy) = 0;
    virtual void ToDevice(const IJQDeviceGraphLibScale& scale) = 0;
    /// In background mode everything is drawn in the context's background colour.
    virtual void Play(IJQDevice& device, double factor, bool backgroundMode) = 0;

    virtual int GetControlPointCount() const = 0;
    /// The new point's index, or -1 for a record that takes none.
    virtual int AddPoint(int /*x*/, int /*y*/) { return -1; }
    /// An index that the record lacks reads as (0, 0) and cannot be set.
    virtual POINT GetControlPoint(int index) const = 0;
    virtual void SetControlPoint(int index, int x, int y) = 0;
    virtual bool HitTest(int x, int y, double tolerance) const = 0;

protected:
    virtual std::size_t GetParametersSize() const = 0;
    virtual void WriteParameters(jqcmp::IDataOutputStream& out) const = 0;
    /// `length` is what the header claims for the whole record.
    virtual void ReadParameters(jqcmp::IDataInputStream& in, std::uint32_t length) = 0;
};

/// An empty record; null for an unknown type.
std::unique_ptr<TMetaRecord> CreateMetaRecord(int type);

} // namespace jqMap
