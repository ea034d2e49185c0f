#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <string_view>

namespace jqMap {

class JQRaster;

/// The marker pictures of a map, by name and by the scale from which on each is used.
class RasterIconTable {
public:
    /// A threshold that the name has already keeps its pictures.
    void Add(const std::string& name, std::uint32_t threshold, std::shared_ptr<JQRaster> normal,
             std::shared_ptr<JQRaster> alternative);
    /// The picture of the greatest threshold that is not above the scale, or null.
    std::shared_ptr<JQRaster> Lookup(std::string_view name, std::uint32_t scale, bool alternative) const;
    void Clear() { m_icons.clear(); }

private:
    struct Pictures {
        std::shared_ptr<JQRaster> normal;
        std::shared_ptr<JQRaster> alternative;
    };

    std::map<std::string, std::map<std::uint32_t, Pictures>, std::less<>> m_icons;
};

} // namespace jqMap
