#include "data/file/vesk_data_file.h"

#include "core/file/ViewCursor.h"
#include "data/file/checked_block.h"
#include "data/file/keyed_values.h"

#include <stdexcept>
#include <utility>

namespace VeskData {
namespace {

using Tesvil::file_view;
using Tesvil::view_cursor;

constexpr std::uint32_t kSizeFieldSize = sizeof(std::uint32_t);

/// Shows the checks of several blocks as one.
class combined_progress final : public i_progress {
public:
    combined_progress(i_progress* outer, std::uint32_t total) : m_outer(outer) {
        if (m_outer)
            m_outer->set_range(0, total);
    }

    void set_range(std::uint32_t, std::uint32_t) override {}

    void set_position(std::uint32_t done) override {
        if (m_outer)
            m_outer->set_position(m_base + done);
    }

    bool is_canceled() override { return m_outer && m_outer->is_canceled(); }

    void finish_block(std::uint32_t size) {
        set_position(size);
        m_base += size;
    }

private:
    i_progress* m_outer;
    std::uint32_t m_base = 0;
};

void check_signature(view_cursor& file) {
    if (file.remaining() == 0)
        throw std::runtime_error("File is empty or did not open");
    if (file.remaining() < kSignature.size())
        throw std::runtime_error("File header read error");
    for (const std::uint8_t expected : kSignature)
        if (file.read_byte() != expected)
            throw std::runtime_error("Invalid file format (bad signature)");
}

file_view take_block(view_cursor& file, std::uint32_t size) {
    if (size > file.remaining())
        throw std::runtime_error("file is too short");
    file.skip(size);
    return {file.view().reader(), file.view().offset() + file.position() - size, size};
}

std::optional<file_view> take_optional_block(view_cursor& file, bool& is_truncated) {
    if (file.remaining() <= kSizeFieldSize) {
        // What is left can only be the size of an empty block, or of one that was cut off.
        while (!file.at_end())
            is_truncated |= file.read_byte() != 0;
        return std::nullopt;
    }
    const auto size = Tesvil::read_little_endian<std::uint32_t>(file);
    is_truncated |= size > file.remaining();
    if (size == 0 || size > file.remaining())
        return std::nullopt;
    return take_block(file, size);
}

file_view header_keys(const file_view& header_data) {
    view_cursor cursor(header_data);
    if (cursor.read_byte() != kHeaderVersion)
        throw std::runtime_error("unsupported header version");
    cursor.skip(1); // Reserved.
    return read_block(file_view(header_data, cursor.position(), cursor.remaining()), true);
}

} // namespace

vesk_data_file::vesk_data_file(const std::wstring& path, bool verify)
    : vesk_data_file(file_view(file_view::reader_type(path)), verify) {
    m_path = path;
}

vesk_data_file::vesk_data_file(const file_view& file, bool verify) : m_verify(verify), m_blocks(read_layout(file)) {}

vesk_data_file::block_layout vesk_data_file::read_layout(const file_view& file) {
    view_cursor cursor(file);
    check_signature(cursor);
    if (cursor.remaining() < 2 * kSizeFieldSize)
        throw std::runtime_error("Invalid file format (bad file size: " + std::to_string(file.size()) + " bytes)");
    const auto header_size = Tesvil::read_little_endian<std::uint32_t>(cursor);
    const auto main_size = Tesvil::read_little_endian<std::uint32_t>(cursor);

    block_layout blocks{take_block(cursor, header_size), take_block(cursor, main_size)};
    blocks.quick = take_optional_block(cursor, blocks.is_truncated);
    blocks.aligned = take_optional_block(cursor, blocks.is_truncated);
    return blocks;
}

const data_file_header& vesk_data_file::get_header() {
    if (!m_header)
        m_header = read_header_keys(part_directory(header_keys(read_block(m_blocks.header, m_verify))));
    return *m_header;
}

void vesk_data_file::ensure_data_opened(i_progress* progress) {
    const bool needs_main = !m_main_parts;
    const bool needs_aligned = !m_aligned_data && m_blocks.aligned;
    if (!needs_main && !needs_aligned)
        return;
    combined_progress combined(progress, (needs_main ? m_blocks.main.size() : 0) +
                                             (needs_aligned ? m_blocks.aligned->size() : 0));
    if (needs_main) {
        m_main_parts.emplace(read_block(m_blocks.main, m_verify, &combined));
        combined.finish_block(m_blocks.main.size());
    }
    if (needs_aligned) {
        m_aligned_data = read_block(*m_blocks.aligned, m_verify, &combined, kAlignedDataAlignment);
        combined.finish_block(m_blocks.aligned->size());
    }
}

const part_directory& vesk_data_file::main_parts() {
    ensure_data_opened();
    return *m_main_parts;
}

const table_set& vesk_data_file::get_tables() {
    if (!m_tables)
        m_tables.emplace(main_parts().at(kTablesPart));
    return *m_tables;
}

const data_file_options& vesk_data_file::get_options() {
    if (!m_options) {
        const file_view* part = main_parts().find(kOptionsPart);
        m_options = part ? read_option_keys(part_directory(*part)) : data_file_options();
    }
    return *m_options;
}

file_view vesk_data_file::get_aligned_data() {
    ensure_data_opened();
    if (!m_aligned_data)
        throw std::runtime_error("aligneddata block is absent");
    return *m_aligned_data;
}

void vesk_data_file::open_quickdata() {
    if (m_quick_parts)
        return;
    // The block gets one try: after a failure it counts as absent.
    const std::optional<file_view> block = std::exchange(m_blocks.quick, std::nullopt);
    if (!block)
        throw std::runtime_error("quickdata block is absent");
    m_quick_parts.emplace(read_block(*block, m_verify));
}

const table_set& vesk_data_file::get_quick_tables() {
    open_quickdata();
    if (!m_quick_tables)
        m_quick_tables.emplace(m_quick_parts->at(kTablesPart));
    return *m_quick_tables;
}

bool vesk_data_file::is_fully_verified(bool ignore_quick) const {
    return m_verify && !m_blocks.is_truncated && m_header && m_main_parts && (ignore_quick || m_quick_parts) &&
           (m_aligned_data || !m_blocks.aligned);
}

bool is_whole_data_file(const std::wstring& path) try {
    vesk_data_file file(path, true);
    file.get_header();
    file.ensure_data_opened();
    const bool has_quickdata = file.has_quickdata();
    if (has_quickdata)
        file.open_quickdata();
    return file.is_fully_verified(!has_quickdata) && file.is_intact();
} catch (const std::exception&) {
    return false;
}

} // namespace VeskData
