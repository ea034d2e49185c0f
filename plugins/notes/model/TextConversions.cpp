#include "plugins/notes/model/TextConversions.h"

#include "platform/text/CodePages.h"

using namespace Platform;

namespace LumoNotes {

std::string Utf16ToUtf8(std::wstring_view text) {
    std::string bytes;
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (!IsHighSurrogate(text[i])) {
            AppendUtf8(bytes, text[i]);
            continue;
        }
        if (i + 1 == text.size() || !IsLowSurrogate(text[i + 1]))
            return {};
        AppendUtf8(bytes, JoinSurrogates(text[i], text[i + 1]));
        ++i;
    }
    return bytes;
}

std::wstring Utf8ToUtf16(std::string_view bytes) {
    std::wstring text;
    while (!bytes.empty()) {
        const auto sequence = ReadUtf8Sequence(bytes);
        if (!sequence)
            return {};
        AppendUtf16(text, sequence->codePoint);
        bytes.remove_prefix(sequence->length);
    }
    return text;
}

} // namespace LumoNotes
