#include "routing/car/network/INetworkSolveData.h"

#include <array>

namespace VeskRouting {
namespace {

auto FieldsOf(const std::tm& time) {
    return std::array{time.tm_sec,  time.tm_min,  time.tm_hour, time.tm_mday, time.tm_mon,
                      time.tm_year, time.tm_wday, time.tm_yday, time.tm_isdst};
}

class NetworkSolveData final : public INetworkSolveData {
public:
    NetworkSolveData(Metric metric, int transportType, const std::tm& time)
        : m_metric(metric), m_tripTime(time), m_transportType(transportType) {}

    int GetTransportType() const override { return m_transportType; }
    const std::tm& GetTime() const override { return m_tripTime; }
    Metric GetMetric() const override { return m_metric; }

    bool Equals(const INetworkSolveData* other) const override {
        return other && other->GetMetric() == m_metric && other->GetTransportType() == m_transportType &&
               FieldsOf(other->GetTime()) == FieldsOf(m_tripTime);
    }

private:
    Metric m_metric;
    std::tm m_tripTime;
    int m_transportType;
};

} // namespace

SolveDataPtr CreateSolveData(Metric metric, int transportType, const std::tm& time) {
    return std::make_shared<NetworkSolveData>(metric, transportType, time);
}

} // namespace VeskRouting
