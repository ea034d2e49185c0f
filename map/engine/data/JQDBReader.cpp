#include "map/engine/data/JQDBReader.h"

#include <algorithm>

namespace jqMap::jqcmp {

JQDBFileReader::JQDBFileReader(std::unique_ptr<IDataInputStream> input) : JQDBReader(std::move(input)) {
    std::ranges::stable_sort(m_entries, {}, &JQFileEntry::name);
}

int JQDBFileReader::Find(std::string_view name) const {
    const auto found = std::ranges::lower_bound(m_entries, name, std::less<>(), &JQFileEntry::name);
    return found != m_entries.end() && found->name == name ? static_cast<int>(found - m_entries.begin()) : -1;
}

} // namespace jqMap::jqcmp
