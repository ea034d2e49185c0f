#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <string>
#include <vector>

namespace Stat {

/// The content of an organisation file. Earlier versions of the program wrote them; this one only passes them on.
class OrgStatFile {
public:
    using Counters = std::array<std::uint32_t, 3>;

    struct DataBlock {
        std::wstring name;
        std::string text;
        /// Empty when the stored block was damaged.
        std::map<std::uint32_t, Counters> records;

        /// Adds the counters of equal keys.
        void Merge(const DataBlock& other);
    };

    /// Reads version 1; an empty file has no blocks. Throws std::runtime_error.
    static OrgStatFile Load(std::string_view bytes);

    const std::vector<DataBlock>& GetBlocks() const { return m_blocks; }

    /// Blocks of the same name and text become one.
    void MergeFile(const OrgStatFile& other);

    /// The bytes of version 2.
    std::string Save(std::wstring_view metadata) const;

private:
    std::vector<DataBlock> m_blocks;
};

} // namespace Stat
