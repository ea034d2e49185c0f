#pragma once

#include <string>

namespace ExtStat {

/// An element of the interface whose uses are counted.
class IUiStatisticsCountable {
public:
    virtual std::wstring GetStatisticsId() const = 0;

protected:
    ~IUiStatisticsCountable() = default;
};

} // namespace ExtStat
