#pragma once

#include "map/engine/data/JQEntries.h"
#include "map/engine/data/stream/JQLimitedInputStream.h"

#include <memory>
#include <string_view>
#include <vector>

namespace jqMap::jqcmp {

/// One list of entries with the stream it lies in. The windows that it opens must not outlive it.
template <class Entry>
class JQDBReader {
public:
    /// Reads the headers and records, but no data. Throws JqException when the list does not fit the stream.
    explicit JQDBReader(std::unique_ptr<IDataInputStream> input) : m_input(std::move(input)) {
        while (ReadNext()) {
        }
    }

    const std::vector<Entry>& GetEntries() const { return m_entries; }
    std::uint32_t GetSize() const { return m_input->GetSize(); }

    std::unique_ptr<IDataInputStream> OpenAt(std::size_t index) const {
        const Entry& entry = m_entries.at(index);
        return std::make_unique<JQLimitedInputStream>(*m_input, entry.dataOffset, entry.header.dataLength);
    }

protected:
    std::vector<Entry> m_entries;

private:
    bool ReadNext() {
        Entry entry;
        if (!entry.Read(*m_input))
            return false;
        entry.dataOffset = m_input->Tell();
        m_input->Skip(entry.header.dataLength);
        m_entries.push_back(std::move(entry));
        return true;
    }

    std::unique_ptr<IDataInputStream> m_input;
};

using JQDBFieldReader = JQDBReader<JQFieldEntry>;
using JQMiniBlockReader = JQDBReader<JQMiniBlockEntry>;

/// The container's directory, sorted by name.
class JQDBFileReader : public JQDBReader<JQFileEntry> {
public:
    explicit JQDBFileReader(std::unique_ptr<IDataInputStream> input);

    /// The index of the first entry with exactly this name, or -1.
    int Find(std::string_view name) const;
};

} // namespace jqMap::jqcmp
