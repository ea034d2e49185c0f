#include "routing/car/network/INetworkLinkedPoint.h"

namespace VeskRouting {
namespace {

class NetworkLinkedPoint final : public INetworkLinkedPoint {
public:
    NetworkLinkedPoint(int linkId, tagGeoPoint sourcePoint, tagGeoPoint linkPoint, double position, int forwardEdge,
                       int backwardEdge, int tag)
        : m_linkId(linkId), m_forwardEdge(forwardEdge), m_backwardEdge(backwardEdge), m_tag(tag),
          m_sourcePoint(sourcePoint), m_linkPoint(linkPoint), m_position(position) {}

    int GetLinkId() const override { return m_linkId; }
    void SetLinkId(int linkId) override { m_linkId = linkId; }
    std::wstring GetName() const override { return m_name; }
    void SetName(std::wstring name) override { m_name = std::move(name); }
    tagGeoPoint GetSourcePoint() const override { return m_sourcePoint; }
    tagGeoPoint GetLinkPoint() const override { return m_linkPoint; }
    void SetSourcePoint(tagGeoPoint point) override { m_sourcePoint = point; }
    double GetPosition() const override { return m_position; }
    void SetPosition(double position) override { m_position = position; }
    int GetEdge(bool forward) const override { return forward ? m_forwardEdge : m_backwardEdge; }
    void SetEdge(bool forward, int edge) override { (forward ? m_forwardEdge : m_backwardEdge) = edge; }
    int GetTag() const override { return m_tag; }

private:
    int m_linkId;
    int m_forwardEdge;
    int m_backwardEdge;
    int m_tag;
    tagGeoPoint m_sourcePoint;
    tagGeoPoint m_linkPoint;
    std::wstring m_name;
    double m_position;
};

} // namespace

LinkedPointPtr CreateLinkedPoint(int linkId, tagGeoPoint sourcePoint, tagGeoPoint linkPoint, double position,
                                 int forwardEdge, int backwardEdge, int tag) {
    return std::make_shared<NetworkLinkedPoint>(linkId, sourcePoint, linkPoint, position, forwardEdge, backwardEdge,
                                                tag);
}

LinkedPointPtr CreateTaggedLinkedPoint(int tag) {
    return CreateLinkedPoint(kNoRoad, {}, {}, 0, kNoEdge, kNoEdge, tag);
}

LinkedPointPtr CloneLinkedPoint(const INetworkLinkedPoint& point) {
    auto clone = CreateLinkedPoint(point.GetLinkId(), point.GetSourcePoint(), point.GetLinkPoint(), point.GetPosition(),
                                   point.GetEdge(true), point.GetEdge(false), point.GetTag());
    clone->SetName(point.GetName());
    return clone;
}

} // namespace VeskRouting
