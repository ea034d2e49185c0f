#pragma once

#include "map/engine/geometry/GeoRect.h"

#include <vector>

namespace jqMap {

class IJQClipEngineDataReceiver {
public:
    /// Returns how many points it has taken.
    virtual int OnClippedData(const tagGeoPoint* points, std::size_t count) = 0;

protected:
    ~IJQClipEngineDataReceiver() = default;
};

/// Cuts a line or a ring to a rectangle and keeps it in one piece: what lies outside becomes a run along the border.
class ClipVector {
public:
    explicit ClipVector(IJQClipEngineDataReceiver& receiver) : m_receiver(receiver) {}

    /// The greatest column and row of the rectangle lie outside. Until this is called nothing is cut.
    void SetClipRect(const GeoRect& rect);
    /// Whether the points lie well inside, none repeats the one before it, and a ring is closed already.
    bool LeavesUnchanged(GeoChain points, bool closed) const;
    void Reset();
    void AddPoints(const tagGeoPoint* points, std::size_t count);
    /// Hands the result, if there is any, to the receiver and returns its answer.
    int Flush(bool closed);

private:
    /// A point with the sides of the rectangle beyond which it lies.
    struct End {
        tagGeoPoint point;
        int code;
    };

    int Outcode(const tagGeoPoint& point) const;
    int BorderCode(const End& end) const;
    void AddInputPoint(const tagGeoPoint& point);
    void AddCutSegment(const End& next);
    End MoveOntoBorder(int code, const tagGeoPoint& a, const tagGeoPoint& b) const;
    void RouteCorners(int from, int to);
    void AddCorner(int code);
    void AddOutputPoint(tagGeoPoint point);
    bool RunAlongBorder(const tagGeoPoint& a, const tagGeoPoint& b, const tagGeoPoint& c) const;
    void Close();

    IJQClipEngineDataReceiver& m_receiver;
    tagGeoPoint m_least{INT32_MIN, INT32_MIN};    ///< first column and row inside
    tagGeoPoint m_greatest{INT32_MAX, INT32_MAX}; ///< last column and row inside
    std::vector<tagGeoPoint> m_output;
    tagGeoPoint m_first{};
    End m_previous{};
};

} // namespace jqMap
