#pragma once

#include <cstdint>

namespace VeskData {

/// Follows the check of a data file, and may cancel it.
class i_progress {
public:
    virtual void set_range(std::uint32_t low, std::uint32_t high) = 0;
    virtual void set_position(std::uint32_t done) = 0;
    virtual bool is_canceled() = 0;

protected:
    ~i_progress() = default;
};

} // namespace VeskData
