#include "data/format/cell_value.h"

#include "core/text/Utf8.h"

namespace VeskData {
namespace {

std::string as_line(std::int64_t number) {
    return std::to_string(number);
}

std::string as_line(const std::wstring& text) {
    std::string line;
    for (const char byte : WideToUtf8(text)) {
        switch (byte) {
        case '\\': line += "\\\\"; break;
        case '\t': line += "\\t"; break;
        case '\n': line += "\\n"; break;
        case '\r': line += "\\r"; break;
        default: line += byte;
        }
    }
    return line;
}

std::string as_line(const byte_string& bytes) {
    constexpr std::string_view kDigits = "0123456789abcdef";
    std::string line;
    for (const std::uint8_t byte : bytes)
        line += {kDigits[byte / kDigits.size()], kDigits[byte % kDigits.size()]};
    return line;
}

} // namespace

std::string cell_text(const cell_value& value) {
    return std::visit([](const auto& held) { return as_line(held); }, value);
}

} // namespace VeskData
