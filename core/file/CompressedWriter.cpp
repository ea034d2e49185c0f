#include "core/file/CompressedWriter.h"

#include <algorithm>

namespace Tesvil {
namespace {

char high_byte(wchar_t unit) {
    return static_cast<char>(unit >> 8);
}

std::string distinct_high_bytes(std::wstring_view text) {
    std::string table;
    for (const wchar_t unit : text)
        if (table.find(high_byte(unit)) == table.npos)
            table += high_byte(unit);
    return table;
}

void append_runs(std::string& body, std::wstring_view text, std::string_view table) {
    const std::size_t longest_run = UINT32_MAX / table.size() - 1;
    while (!text.empty()) {
        const char high = high_byte(text.front());
        const auto end = std::ranges::find_if(text, [high](wchar_t unit) { return high_byte(unit) != high; });
        const std::size_t length = std::min<std::size_t>(end - text.begin(), longest_run);
        const std::size_t stored = length == text.size() ? 0 : length;
        append_compressed_integral(body, static_cast<std::uint32_t>(stored * table.size() + table.find(high)));
        text.remove_prefix(length);
    }
}

} // namespace

std::string encode_wide_string(std::wstring_view text) {
    std::string body;
    if (text.empty())
        return body;
    append_compressed_integral(body, static_cast<std::uint32_t>(text.size()));
    for (const wchar_t unit : text)
        body += static_cast<char>(unit);

    const std::string table = distinct_high_bytes(text);
    if (table.size() > 1 || table[0] != 0) {
        append_byte_string(body, table);
        append_runs(body, text, table);
    }
    return body;
}

} // namespace Tesvil
