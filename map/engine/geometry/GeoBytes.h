#pragma once

#include "map/engine/data/JqException.h"

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <limits>
#include <span>

// What the serialised forms of rectangles, parts and objects are written and read with.
namespace jqMap::GeoBytes {

template <class Value>
std::uint8_t* Put(std::uint8_t* buffer, Value value) {
    std::memcpy(buffer, &value, sizeof value);
    return buffer + sizeof value;
}

inline std::uint8_t* PutCount(std::uint8_t* buffer, std::size_t count) {
    if (count > std::numeric_limits<std::int16_t>::max())
        throw jqcmp::JqException(L"Too many points or parts to serialize");
    return Put(buffer, static_cast<std::int16_t>(count));
}

/// Takes the bytes off the front of `buffer`.
inline std::span<const std::uint8_t> TakeBytes(std::span<const std::uint8_t>& buffer, std::size_t count) {
    if (count > buffer.size())
        throw jqcmp::JqException(L"Serialized geometry is cut off");
    const auto taken = buffer.first(count);
    buffer = buffer.subspan(count);
    return taken;
}

template <class Value>
Value Take(std::span<const std::uint8_t>& buffer) {
    Value value;
    std::memcpy(&value, TakeBytes(buffer, sizeof value).data(), sizeof value);
    return value;
}

inline std::size_t TakeCount(std::span<const std::uint8_t>& buffer) {
    const auto count = Take<std::int16_t>(buffer);
    if (count < 0)
        throw jqcmp::JqException(L"Serialized geometry has a negative count");
    return count;
}

} // namespace jqMap::GeoBytes
