#include "core/file/Crc32.h"

#include "core/file/MemoryCursor.h"

#include <array>
#include <utility>

namespace Tesvil {
namespace {

constexpr std::uint32_t kPolynomial = 0xEDB88320;
constexpr std::size_t kStride = 16;

/// kTables[n][b] is what byte b adds to the state when n more bytes follow it, so a stride's bytes are independent.
constexpr auto kTables = [] {
    std::array<std::array<std::uint32_t, 256>, kStride> tables{};
    for (std::uint32_t byte = 0; byte < 256; ++byte) {
        std::uint32_t state = byte;
        for (auto& table : tables) {
            for (int bit = 0; bit < 8; ++bit)
                state = state & 1 ? state >> 1 ^ kPolynomial : state >> 1;
            table[byte] = state;
        }
    }
    return tables;
}();

template <std::size_t Following>
std::uint32_t word_share(std::uint32_t word) {
    return kTables[Following + 3][word & 0xFF] ^ kTables[Following + 2][word >> 8 & 0xFF] ^
           kTables[Following + 1][word >> 16 & 0xFF] ^ kTables[Following][word >> 24];
}

} // namespace

std::uint32_t crc32::of(byte_span bytes) {
    crc32 sum;
    sum.update(bytes.data(), bytes.size());
    return sum.result();
}

void crc32::update(const void* bytes, std::size_t count) {
    auto next = static_cast<const std::uint8_t*>(bytes);
    const auto word = [&](int index) { return load_little_endian<std::uint32_t>(next + 4 * index); };
    std::uint32_t state = m_state;
    for (; count >= kStride; count -= kStride, next += kStride)
        state =
            word_share<0>(word(3)) ^ word_share<4>(word(2)) ^ word_share<8>(word(1)) ^ word_share<12>(word(0) ^ state);
    for (; count > 0; --count)
        state = kTables[0][(state ^ *next++) & 0xFF] ^ state >> 8;
    m_state = state;
}

} // namespace Tesvil
