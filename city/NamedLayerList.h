#pragma once

#include <cstdint>
#include <string>
#include <vector>

class City;

namespace jqMap {
class IJQMapLayer;
class IJQMapProject;
} // namespace jqMap

/// The layers that the directory's tables refer to, by their number from 1, and how a key of the directory becomes the
/// id of an object there. A city without that table has none.
class NamedLayerList {
public:
    explicit NamedLayerList(City& city);

    int GetCount() const { return static_cast<int>(m_entries.size()); }
    /// Null for a number that the list lacks, and for a layer that the map lacks.
    jqMap::IJQMapLayer* GetLayer(int number) const;
    /// Both give 0 for a layer that the list lacks.
    int GetObjectId(int number, int key) const;
    int GetObjectIdByName(std::string_view layerName, int key) const;

private:
    struct Entry {
        std::string name;
        std::uint32_t factor;
        std::uint32_t offset;
    };

    const Entry* FindEntry(int number) const;

    jqMap::IJQMapProject& m_project;
    std::vector<Entry> m_entries;
};
