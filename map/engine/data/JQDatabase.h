#pragma once

#include "map/engine/data/JQDBTable.h"
#include "map/engine/data/JqException.h"

#include <cstdio>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Tesvil {
class file_view;
}

namespace jqMap::jqcmp {

class JQDBFileReader;

/// The map data container (FORMAT.md): tables and named entries. Damage raises JqException.
/// A database, its tables and the streams it hands out are used by one thread at a time, and only until it is closed.
class JQDatabase {
public:
    /// In bytes. A screen that needs more has all of it until the user moves on.
    static constexpr std::size_t kDecodedBudget = 32 << 20;

    explicit JQDatabase(std::wstring path = {});
    ~JQDatabase();

    /// Opens the file, the stored one when `path` is empty; does nothing when that file is open already.
    void Open(const std::wstring& path = {}, std::uint32_t offset = 0);
    /// The file stays the caller's.
    void OpenFromFile(std::FILE* file, std::uint32_t offset);
    void OpenFromMemory(std::vector<std::uint8_t> bytes);
    /// The map of a city file, whose other readers are not disturbed.
    void OpenFromView(const Tesvil::file_view& view);
    /// Opens the container that begins at `offset`, or for 0 at the stream's position. A failure leaves the database
    /// closed.
    void ReadDirectory(std::unique_ptr<IDataInputStream> input, std::uint32_t offset = 0);
    void Close();
    bool IsOpen() const { return m_directory != nullptr; }

    /// Compares names, or else aliases, ignoring ASCII case. Null when there is none.
    JQDBTable* FindTable(std::string_view name, bool byName = true, int* index = nullptr) const;
    /// Sorted by name.
    const std::vector<std::unique_ptr<JQDBTable>>& GetTables() const { return m_tables; }

    /// The data of the entry with exactly this name; null when there is none.
    std::unique_ptr<IDataInputStream> OpenEntry(std::string_view name, JQEntryHeader* header = nullptr) const;
    std::optional<std::vector<std::uint8_t>> ReadEntry(std::string_view name) const;

    /// Opens every table.
    GeoRect GetExtent() const;

    /// Drops the decoded blocks of all tables that have gone unused longest, until the rest fit the budget; but none
    /// that was used since the last call. Call it only where nobody holds a text or shape of a table.
    void Trim(std::size_t budget = kDecodedBudget);

private:
    const JQDBFileReader& Directory() const;

    std::wstring m_path;
    std::unique_ptr<JQDBFileReader> m_directory;
    std::vector<std::unique_ptr<JQDBTable>> m_tables;
};

} // namespace jqMap::jqcmp
