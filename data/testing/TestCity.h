#pragma once

#include "core/text/Utf8.h"
#include "data/file/vesk_data_file.h"
#include "data/writer/data_file_content.h"
#include "testing/TestFiles.h"

#include <memory>
#include <stdexcept>
#include <string>

// All inline, so that the tests of the folders above can use it too.
namespace VeskData {

/// Writes the bytes to a scratch file of their own and returns its path.
inline std::wstring ScratchDataFile(const byte_string& bytes) {
    // A file that is mapped must not be written again.
    static unsigned files = 0;
    const std::string name = "city" + std::to_string(++files) + ".jqdat";
    return Utf8ToWide(Testing::WriteScratchFile(name, Tesvil::as_text(bytes)).string());
}

/// The text of the exception that the function raises; empty when it raises none.
template <class Function>
std::string ErrorOf(Function function) {
    try {
        function();
    } catch (const std::exception& error) {
        return error.what();
    }
    return {};
}

/// A small data file for a test: fill the tables, then read them. The first read writes and opens the file.
class TestCity {
public:
    table_content& Table(std::string_view name) { return content.tables.table(name); }
    index_content& Index(std::string_view name) { return content.tables.index(name); }

    vesk_data_file& File() {
        if (!m_file)
            m_file = std::make_unique<vesk_data_file>(ScratchDataFile(encode_data_file(content)), true);
        return *m_file;
    }

    const table_set& Tables() { return File().get_tables(); }

    /// Throws when the table is not available.
    template <class Table>
    const Table& Get() {
        const Table* table = Tables().get<Table>();
        if (!table)
            throw std::runtime_error("no table " + std::string(Table::part_name()));
        return *table;
    }

    /// Lets the next read see what has changed in the content. Tables and queries handed out before are gone.
    void Reopen() { m_file.reset(); }

    data_file_content content;

private:
    std::unique_ptr<vesk_data_file> m_file;
};

} // namespace VeskData
