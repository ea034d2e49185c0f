#pragma once

#include "map/engine/symbols/metafile/TMetaRecord.h"
#include "platform/drawing/Objects.h"

#include <vector>

namespace jqMap {

/// The picture of a symbol: a marker, a line's pattern or an area's tile. On a map its y grows upwards.
/// Drawing leaves the context as it was; with `highlight` it uses the context's background colour for everything.
/// For one thread at a time, even when const.
class TMetafile {
public:
    using Records = std::vector<std::unique_ptr<TMetaRecord>>;

    explicit TMetafile(int patternLength = 100) : m_patternLength(patternLength) {}

    /// For example Add(TMetaEllipse({-10, -10, 10, 10})).
    TMetafile& Add(const TMetaRecord& record);
    int GetPatternLength() const { return m_patternLength; }

    /// What stands in for the picture when symbols are off, or when its repeats would lie too close to be told apart.
    const LOGPEN& GetSubstitutePen() const { return m_substitutePen; }
    const LOGBRUSH& GetSubstituteBrush() const { return m_substituteBrush; }

    std::size_t SerializedSize() const;
    void Write(jqcmp::IDataOutputStream& out) const;
    /// Leaves out records of unknown types. Raises jqcmp::JqException for damaged bytes.
    void Read(jqcmp::IDataInputStream& in);

    /// Of all records, with room for the widest pen.
    RECT GetBounds() const;

    /// The middle of the picture's bounds lies on each point. All modes draw alike.
    void DrawAtPoints(IJQDevice& device, const POINT* points, int count, bool highlight, int mode = 0) const;
    /// The picture's x axis follows the line; at a bend it is cut and goes on in the new direction.
    void DrawAlongLine(IJQDevice& device, const POINT* points, int count, bool highlight) const;
    /// The tiles lie on a grid that moves with the map.
    void FillPolyPolygon(IJQDevice& device, const POINT* points, const int* partSizes, int partCount,
                         bool highlight) const;

private:
    class Stamp;

    Records m_records;
    int m_patternLength;
    LOGPEN m_substitutePen{PS_NULL, {}, 0};
    LOGBRUSH m_substituteBrush{BS_NULL, 0, 0};
    mutable Records m_workingCopy; ///< what drawing cuts, turns and moves
};

} // namespace jqMap
