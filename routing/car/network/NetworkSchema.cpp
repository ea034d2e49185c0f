#include "routing/car/network/NetworkSchema.h"

#include "platform/sync/SharedWork.h"

#include <algorithm>
#include <functional>

namespace VeskRouting {

NetworkSchema::NetworkSchema(const VeskData::table_set& tables)
    : m_loader(tables), m_transportTypes(m_loader.GetTransportTypes()) {}

void NetworkSchema::LoadIndexes() const {
    // All cores share in the reading of each table.
    Edges();
    SpeedRestrictions();
    DefaultSpeeds();
    EdgeSpeedLinks();
    TurnRestrictions();
    const std::function<void()> indexes[] = {[this] { Profiles(); }, [this] { RestrictionsAfter(); },
                                             [this] { OutgoingEdges(); }, [this] { IncomingEdges(); },
                                             [this] { FeatureEdges(); }};
    Platform::ShareWork(static_cast<int>(std::size(indexes)), [&](int index) { indexes[index](); });
}

const KeyIndex& NetworkSchema::OutgoingEdges() const {
    return m_outgoingEdges ? *m_outgoingEdges : m_outgoingEdges.emplace(Edges(), &NetworkEdge::from);
}

const KeyIndex& NetworkSchema::IncomingEdges() const {
    return m_incomingEdges ? *m_incomingEdges : m_incomingEdges.emplace(Edges(), &NetworkEdge::to);
}

const KeyIndex& NetworkSchema::FeatureEdges() const {
    return m_featureEdges ? *m_featureEdges : m_featureEdges.emplace(Edges(), &NetworkEdge::map_oid);
}

const KeyIndex& NetworkSchema::RestrictionsAfter() const {
    return m_restrictionsAfter ? *m_restrictionsAfter
                               : m_restrictionsAfter.emplace(TurnRestrictions(), &TurnRestriction::from);
}

const SpeedProfiles& NetworkSchema::Profiles() const {
    return m_profiles ? *m_profiles : m_profiles.emplace(*this);
}

int NetworkSchema::TransportTypeCount() const {
    return static_cast<int>(m_transportTypes.size());
}

std::wstring NetworkSchema::TransportTypeCode(int index) const {
    return index >= 0 && index < TransportTypeCount() ? m_transportTypes[index].code : std::wstring();
}

int NetworkSchema::FindTransportType(const wchar_t* code) const {
    if (!code)
        return kNoTransportType;
    const auto found = std::ranges::find(m_transportTypes, std::wstring_view(code), &TransportType::code);
    return found == m_transportTypes.end() ? kNoTransportType : static_cast<int>(found - m_transportTypes.begin());
}

int NetworkSchema::MaxSpeed(int index) const {
    return index >= 0 && index < TransportTypeCount() ? m_loader.GetMaxSpeeds()[index] : 0;
}

} // namespace VeskRouting
