#pragma once

#include "routing/car/network/NetworkRecords.h"

#include <ctime>
#include <memory>

namespace VeskRouting {

/// The settings of a search. They never change.
class INetworkSolveData {
public:
    virtual ~INetworkSolveData() = default;

    /// An index of the schema's transport types, or kNoTransportType.
    virtual int GetTransportType() const = 0;
    /// The local time of the trip.
    virtual const std::tm& GetTime() const = 0;
    virtual Metric GetMetric() const = 0;
    /// False for null.
    virtual bool Equals(const INetworkSolveData* other) const = 0;
};

using SolveDataPtr = std::shared_ptr<const INetworkSolveData>;

SolveDataPtr CreateSolveData(Metric metric, int transportType, const std::tm& time);

} // namespace VeskRouting
