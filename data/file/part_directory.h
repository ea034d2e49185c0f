#pragma once

#include "core/file/FileView.h"
#include "data/format/constants.h"

#include <map>
#include <stdexcept>
#include <string>
#include <string_view>

namespace VeskData {

/// A file that was made without a part, as older ones are.
class missing_part : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

/// The named parts of a container. Only the list of names is read; a container that is cut short or names more than
/// it holds raises.
class part_directory {
public:
    using part_map = std::map<std::string, Tesvil::file_view, std::less<>>;

    explicit part_directory(const Tesvil::file_view& container);

    /// Null when no part has exactly that name.
    const Tesvil::file_view* find(std::string_view name) const;
    /// Raises missing_part: "unavailable part requested: NAME".
    const Tesvil::file_view& at(std::string_view name) const;

    const part_map& entries() const { return m_parts; }

private:
    part_map m_parts;
};

/// All bytes of a part.
byte_string read_part(const Tesvil::file_view& part);

} // namespace VeskData
