#include "plugins/shared/text/Base64.h"

#include <algorithm>

namespace {

constexpr std::string_view kAlphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
constexpr unsigned kForeign = kAlphabet.find('9');

unsigned ValueOf(char letter) {
    const std::size_t value = kAlphabet.find(letter);
    return value == kAlphabet.npos ? kForeign : static_cast<unsigned>(value);
}

} // namespace

std::string EncodeBase64(std::string_view bytes) {
    std::string text;
    text.reserve((bytes.size() + 2) / 3 * 4);
    for (; !bytes.empty(); bytes.remove_prefix(std::min<std::size_t>(3, bytes.size()))) {
        unsigned group = 0;
        for (std::size_t i = 0; i < 3; ++i)
            group = group << 8 | (i < bytes.size() ? static_cast<unsigned char>(bytes[i]) : 0);
        for (std::size_t i = 0; i < 4; ++i)
            text += i <= bytes.size() ? kAlphabet[group >> (18 - 6 * i) & 63] : '=';
    }
    return text;
}

std::string DecodeBase64(std::string_view text) {
    if (text.size() % 4 != 0)
        return {};
    const std::size_t padding = text.size() - (text.find_last_not_of('=') + 1);
    std::string bytes;
    bytes.reserve(text.size() / 4 * 3);
    for (; !text.empty(); text.remove_prefix(4)) {
        unsigned group = 0;
        for (const char letter : text.substr(0, 4))
            group = group << 6 | ValueOf(letter);
        for (const int shift : {16, 8, 0})
            bytes += static_cast<char>(group >> shift);
    }
    bytes.resize(bytes.size() - std::min(padding, bytes.size()));
    return bytes;
}
