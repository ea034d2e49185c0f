#pragma once

#include "map/engine/data/writer/JQListWriter.h"
#include "map/engine/data/writer/JQTableWriter.h"

#include <set>
#include <string>
#include <string_view>

namespace jqMap::jqcmp {

/// Makes a map data container. The same calls give the same bytes. An empty entry or a name given twice raises
/// JqException.
class JQDatabaseWriter {
public:
    void AddEntry(const std::string& name, std::span<const std::uint8_t> data);
    void AddEntry(const std::string& name, std::string_view data);
    /// Encodes the table at once, with its ".meta" and ".spidx" entries.
    void AddTable(const JQTableWriter& table);

    /// The container, as JQDatabase::OpenFromMemory takes it.
    std::vector<std::uint8_t> Finish() const { return m_directory.Finish(); }

private:
    void Add(const std::string& name, std::uint16_t kind, std::span<const std::uint8_t> data);

    JQListWriter m_directory;
    std::set<std::string> m_names;
};

} // namespace jqMap::jqcmp
