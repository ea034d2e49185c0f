#include "core/text/Utf8.h"

#include "platform/text/CodePages.h"

using namespace Platform;

std::string WideToUtf8(std::wstring_view text) {
    std::string bytes;
    bytes.reserve(text.size());
    for (std::size_t i = 0; i < text.size(); ++i) {
        char32_t codePoint = text[i];
        if (IsHighSurrogate(codePoint)) {
            if (++i == text.size() || !IsLowSurrogate(text[i]))
                return {};
            codePoint = JoinSurrogates(codePoint, text[i]);
        }
        AppendUtf8(bytes, codePoint);
    }
    return bytes;
}

std::wstring Utf8ToWide(std::string_view bytes) {
    std::wstring text;
    text.reserve(bytes.size());
    while (!bytes.empty()) {
        const auto sequence = ReadUtf8Sequence(bytes);
        if (!sequence)
            return {};
        AppendUtf16(text, sequence->codePoint);
        bytes.remove_prefix(sequence->length);
    }
    return text;
}
