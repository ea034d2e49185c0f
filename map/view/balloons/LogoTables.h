#pragma once

#include "platform/Types.h"

#include <map>
#include <memory>
#include <string>
#include <vector>

namespace jqMap {

class JQRaster;

namespace jqcmp {
class JQDatabase;
}

/// The logo pictures of one map. The table of a code is the container's entry "<code>_LOGO": u32 count, then for each
/// logo u32 length, u32 unused, and a picture file of that length. Each is read once and decoded when first wanted.
class LogoTables {
public:
    /// The data base must outlive this.
    explicit LogoTables(const jqcmp::JQDatabase& database) : m_database(database) {}

    /// Raises jqcmp::JqException for an empty code, and for a table that is missing or damaged.
    void LoadLogoTable(const std::string& code) { TableOf(code); }
    /// Raises the same. Null for an index beyond the table; 0 by 0 pixels when the bytes are no picture.
    std::shared_ptr<JQRaster> GetLogoRaster(const std::string& code, int index);
    /// Of those decoded so far, and never below 200 by 100.
    SIZE GetMaxLogoSize() const { return m_maxLogoSize; }

private:
    struct LogoRecord {
        std::vector<BYTE> data; ///< until it is decoded
        std::shared_ptr<JQRaster> raster;
    };
    using Table = std::vector<LogoRecord>;

    Table& TableOf(const std::string& code);
    Table ReadTable(const std::string& code) const;
    void Decode(LogoRecord& record);

    const jqcmp::JQDatabase& m_database;
    std::map<std::string, Table> m_tables;
    SIZE m_maxLogoSize{200, 100};
};

} // namespace jqMap
