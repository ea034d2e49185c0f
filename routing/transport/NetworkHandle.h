#pragma once

#include <cstdint>

namespace CityTransport::Network {

/// A row of one of the network's tables. Row 0 is none.
struct Handle {
    enum class Kind : std::uint8_t { None, Station, Stop, RouteStop };

    explicit operator bool() const { return row != 0; }
    bool operator==(const Handle&) const = default;

    Kind kind = Kind::None;
    std::uint32_t row = 0;
};

namespace Jqdat {

/// Between handles and the rows of "ctr_station", "ctr_st_stop" and "ctr_rt_stop". A handle of another kind has row 0.
struct HandleTranslatorShell {
    static Handle StationHandle(std::uint32_t row) { return Make(Handle::Kind::Station, row); }
    static Handle StopHandle(std::uint32_t row) { return Make(Handle::Kind::Stop, row); }
    static Handle RouteStopHandle(std::uint32_t row) { return Make(Handle::Kind::RouteStop, row); }

    static std::uint32_t StationOf(Handle handle) { return handle.kind == Handle::Kind::Station ? handle.row : 0; }
    static std::uint32_t StopOf(Handle handle) { return handle.kind == Handle::Kind::Stop ? handle.row : 0; }
    static std::uint32_t RouteStopOf(Handle handle) { return handle.kind == Handle::Kind::RouteStop ? handle.row : 0; }

private:
    static Handle Make(Handle::Kind kind, std::uint32_t row) { return row ? Handle{kind, row} : Handle{}; }
};

} // namespace Jqdat
} // namespace CityTransport::Network
