#pragma once

#include <cstdint>
#include <ctime>
#include <map>
#include <memory>

class CHelpRefFile;

/// The help files that were used last. Its capacity is a soft bound: no file goes that was used in the last ten
/// minutes.
class HelpRefCache {
public:
    /// Counts as a use. Null when the file is not there.
    std::shared_ptr<CHelpRefFile> Find(std::uint32_t fileId);
    void Insert(std::uint32_t fileId, std::shared_ptr<CHelpRefFile> file);

private:
    struct Entry {
        std::shared_ptr<CHelpRefFile> file;
        std::time_t lastUse;
    };

    void Purge(std::time_t now);

    std::map<std::uint32_t, Entry> m_entries;
};
