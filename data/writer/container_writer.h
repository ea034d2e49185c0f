#pragma once

#include "data/format/constants.h"

#include <string_view>

namespace VeskData {

/// Puts named parts together into the container that part_directory reads.
class container_writer {
public:
    container_writer& add(std::string_view name, const byte_string& part);
    byte_string bytes() const;

private:
    byte_string m_names;
    byte_string m_parts;
    bool m_ends_with_empty_part = false;
};

inline void append(byte_string& target, const byte_string& bytes) {
    target.insert(target.end(), bytes.begin(), bytes.end());
}

} // namespace VeskData
