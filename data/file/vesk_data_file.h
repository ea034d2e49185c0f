#pragma once

#include "core/file/FileView.h"
#include "data/file/i_progress.h"
#include "data/file/part_directory.h"
#include "data/format/data_file_header.h"
#include "data/format/data_file_options.h"
#include "data/storage/table_set.h"

#include <cstdint>
#include <optional>
#include <string>

namespace VeskData {

/// An open city data file (data/FORMAT.md). Opening reads only the sizes of its blocks; all else is loaded on first
/// use and kept. A load that fails raises and is tried again by the next call.
///
/// There is no lock: one thread loads a member before others use it. What is handed out may be used from any thread.
class vesk_data_file {
public:
    /// With `verify`, every block is checked against its CRC before it is used.
    vesk_data_file(const std::wstring& path, bool verify);
    /// One that lies within another file, and has no path.
    vesk_data_file(const Tesvil::file_view& file, bool verify);

    const std::wstring& path() const { return m_path; }

    /// As file_access_win32 has it.
    bool is_intact() const { return m_blocks.header.reader().access().is_intact(); }
    /// Whether a table that the file has could not be read since the last call.
    bool take_table_failure() const { return m_tables && m_tables->take_failure(); }

    const data_file_header& get_header();

    /// Loads the main block's directory and the aligned data, as every getter of theirs does without a progress.
    void ensure_data_opened(i_progress* progress = nullptr);

    const table_set& get_tables();
    const data_file_options& get_options();

    /// Each raises "unavailable part requested: NAME" when the file lacks the part.
    Tesvil::file_view get_map_part() { return main_parts().at(kMapPart); }
    Tesvil::file_view get_ui_part() { return main_parts().at(kUiPart); }
    Tesvil::file_view get_transport_part() { return main_parts().at(kTransportPart); }

    /// Starts at a multiple of 4 in the file. Raises "aligneddata block is absent".
    Tesvil::file_view get_aligned_data();

    bool has_quickdata() const { return m_quick_parts || m_blocks.quick; }
    /// Both raise "quickdata block is absent" when there is none, and after a first failure to load it.
    void open_quickdata();
    const table_set& get_quick_tables();

    /// Whether every block has passed its check. A file that was cut short never has.
    bool is_fully_verified(bool ignore_quick) const;

private:
    struct block_layout {
        Tesvil::file_view header;
        Tesvil::file_view main;
        std::optional<Tesvil::file_view> quick;
        std::optional<Tesvil::file_view> aligned;
        bool is_truncated = false;
    };

    static block_layout read_layout(const Tesvil::file_view& file);
    const part_directory& main_parts();

    std::wstring m_path;
    bool m_verify;
    block_layout m_blocks;

    std::optional<data_file_header> m_header;
    std::optional<part_directory> m_main_parts;
    std::optional<table_set> m_tables;
    std::optional<data_file_options> m_options;
    std::optional<part_directory> m_quick_parts;
    std::optional<table_set> m_quick_tables;
    std::optional<Tesvil::file_view> m_aligned_data;
};

/// Whether every block of the file can be read and passes its check.
bool is_whole_data_file(const std::wstring& path);

} // namespace VeskData
