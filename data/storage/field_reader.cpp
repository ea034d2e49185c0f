#include "data/storage/field_reader.h"

#include "core/file/Compressed.h"

#include <algorithm>
#include <array>

namespace VeskData {
namespace {

/// Names, phones and the like are unscrambled on the stack.
constexpr std::size_t kShortTextSize = 256;

Tesvil::byte_span unscramble(Tesvil::byte_span stored, std::uint8_t* plain) {
    std::ranges::transform(stored, plain, [](std::uint8_t byte) { return byte ^ kScrambleByte; });
    return {plain, stored.size()};
}

} // namespace

const std::wstring& empty_text() {
    static const std::wstring empty;
    return empty;
}

void Private::decode(data_cursor cursor, std::wstring& value) {
    const Tesvil::byte_span stored = cursor.take(cursor.read_number());
    if (stored.size() <= kShortTextSize) {
        std::array<std::uint8_t, kShortTextSize> plain;
        Tesvil::decode_wide_string(unscramble(stored, plain.data()), value);
    } else {
        byte_string plain(stored.size());
        Tesvil::decode_wide_string(unscramble(stored, plain.data()), value);
    }
}

void Private::decode(data_cursor cursor, byte_string& value) {
    const Tesvil::byte_span stored = cursor.take(cursor.read_number());
    value.resize(stored.size());
    unscramble(stored, value.data());
}

} // namespace VeskData
