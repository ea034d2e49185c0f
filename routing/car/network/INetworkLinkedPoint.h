#pragma once

#include "routing/car/network/NetworkRecords.h"

#include <memory>
#include <string>
#include <vector>

namespace VeskRouting {

constexpr int kNoTag = -1;

/// A point of the map as a place on a road.
class INetworkLinkedPoint {
public:
    virtual ~INetworkLinkedPoint() = default;

    /// The road's object on the map, or kNoRoad.
    virtual int GetLinkId() const = 0;
    virtual void SetLinkId(int linkId) = 0;
    virtual std::wstring GetName() const = 0;
    virtual void SetName(std::wstring name) = 0;
    /// The point as it was given.
    virtual tagGeoPoint GetSourcePoint() const = 0;
    /// The nearest point of the road.
    virtual tagGeoPoint GetLinkPoint() const = 0;
    virtual void SetSourcePoint(tagGeoPoint point) = 0;
    /// The fraction of the road's line that lies before the link point.
    virtual double GetPosition() const = 0;
    virtual void SetPosition(double position) = 0;
    /// The edge along or against the line that passes the point; kNoEdge when going that way means turning round.
    virtual int GetEdge(bool forward) const = 0;
    virtual void SetEdge(bool forward, int edge) = 0;
    /// Whatever its creator knows it by.
    virtual int GetTag() const = 0;
};

using LinkedPointPtr = std::shared_ptr<INetworkLinkedPoint>;
using LinkedPoints = std::vector<LinkedPointPtr>;

LinkedPointPtr CreateLinkedPoint(int linkId, tagGeoPoint sourcePoint, tagGeoPoint linkPoint, double position,
                                 int forwardEdge, int backwardEdge, int tag);
/// A point that lies on no road.
LinkedPointPtr CreateTaggedLinkedPoint(int tag);
LinkedPointPtr CloneLinkedPoint(const INetworkLinkedPoint& point);

} // namespace VeskRouting
