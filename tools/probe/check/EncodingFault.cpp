#include "tools/probe/check/EncodingFault.h"

#include "core/text/Conversion.h"

#include <algorithm>

namespace Probe {
namespace {

constexpr bool IsControl(wchar_t unit) {
    return (unit < L' ' && unit != L'\t' && unit != L'\n' && unit != L'\r') || (unit >= 0x7F && unit < 0xA0);
}

constexpr bool IsSurrogate(wchar_t unit) {
    return unit >= 0xD800 && unit < 0xE000;
}

bool HasLoneSurrogate(std::wstring_view text) {
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (!IsSurrogate(text[i]))
            continue;
        if (text[i] >= 0xDC00 || i + 1 == text.size() || text[i + 1] < 0xDC00 || text[i + 1] >= 0xE000)
            return true;
        ++i;
    }
    return false;
}

/// Whether the bytes are UTF-8 with at least two letters of two bytes, as Russian words are.
bool IsRussianUtf8(std::string_view bytes) {
    int letters = 0;
    for (std::size_t i = 0; i < bytes.size(); ++i) {
        const auto byte = static_cast<unsigned char>(bytes[i]);
        if (byte < 0x80)
            continue;
        const auto next = i + 1 < bytes.size() ? static_cast<unsigned char>(bytes[i + 1]) : 0;
        if ((byte != 0xD0 && byte != 0xD1) || (next & 0xC0) != 0x80)
            return false;
        ++letters;
        ++i;
    }
    return letters >= 2;
}

/// Such a text begins with the first byte of a Russian letter, and its second byte is no letter.
bool MayBeUtf8In1251(std::wstring_view text) {
    const auto first = std::ranges::find_if(text, [](wchar_t unit) { return unit >= 0x80; });
    return text.end() - first >= 2 && (*first == L'Р' || *first == L'С') && !(first[1] >= L'А' && first[1] <= L'я');
}

std::string Narrowed(std::wstring_view text) {
    std::string bytes(text.size(), '\0');
    std::ranges::transform(text, bytes.begin(), [](wchar_t unit) { return static_cast<char>(unit); });
    return bytes;
}

/// Russian letters of code page 1251, taken for those of Western Europe.
bool LooksWestern(std::wstring_view text) {
    const auto western = std::ranges::count_if(text, [](wchar_t unit) { return unit >= 0xC0 && unit <= 0xFF; });
    const auto latin = std::ranges::count_if(
        text, [](wchar_t unit) { return (unit >= L'a' && unit <= L'z') || (unit >= L'A' && unit <= L'Z'); });
    return western >= 3 && western > latin;
}

constexpr bool IsCapital(wchar_t unit) {
    return unit >= L'А' && unit <= L'Я';
}

constexpr bool IsSmall(wchar_t unit) {
    return unit >= L'а' && unit <= L'я';
}

/// KOI8-R has small letters where code page 1251 has capitals: "Садовая" is read as "уБДПЧБС", and the other way round.
bool LooksLikeKoi8(std::wstring_view text) {
    constexpr std::ptrdiff_t kFewest = 4;
    const auto isLetter = [](wchar_t unit) { return IsCapital(unit) || IsSmall(unit); };
    bool isTurned = false;
    for (auto first = std::ranges::find_if(text, isLetter); first != text.end();) {
        const auto end = std::find_if_not(first, text.end(), isLetter);
        if (end - first >= kFewest) {
            if (!std::all_of(first + 1, end, IsCapital))
                return false;
            isTurned |= IsSmall(*first);
        }
        first = std::find_if(end, text.end(), isLetter);
    }
    return isTurned;
}

/// Letters that an encoding lacks become question marks.
bool HasLostLetter(std::wstring_view text) {
    for (std::size_t mark = text.find(L'?'); mark != text.npos; mark = text.find(L'?', mark + 1)) {
        const bool beginsWord = mark == 0 || text[mark - 1] == L' ';
        if (beginsWord && (text.substr(mark, 3) == L"???" || (mark + 1 < text.size() && text[mark + 1] >= L'А')))
            return true;
    }
    return false;
}

/// Texts of DOS read as those of Windows, or the other way round, are full of frames and signs.
bool LooksLikeDos(std::wstring_view text) {
    constexpr std::wstring_view kSigns = L"¤ЎўЈҐ¦§©Є¬®Їђѓ†‡€‰Љ‹ЊЌЋЏ";
    const auto signs = std::ranges::count_if(
        text, [&](wchar_t unit) { return (unit >= 0x2500 && unit < 0x25A0) || kSigns.find(unit) != kSigns.npos; });
    return signs >= 2 && signs * 4 >= std::ssize(text);
}

} // namespace

std::string FindEncodingFault(std::wstring_view text) {
    if (HasLostLetter(text))
        return "its letters were lost: it was written in an encoding that lacks them";
    if (std::ranges::all_of(text, [](wchar_t unit) { return unit >= L' ' && unit < 0x7F; }))
        return {};
    const bool isNarrow = std::ranges::all_of(text, [](wchar_t unit) { return unit < 0x100; });
    if (isNarrow
            ? IsRussianUtf8(Narrowed(text)) || LooksWestern(text)
            : LooksLikeDos(text) || LooksLikeKoi8(text) || (MayBeUtf8In1251(text) && IsRussianUtf8(WideToCp1251(text))))
        return "it was read in another encoding than it was written: \"" + WideToAnsi(text.substr(0, 40)) + '"';
    if (std::ranges::any_of(text, IsControl))
        return "it has control characters: FORMAT.md tells how texts are stored, and scrambled";
    if (text.find(0xFFFD) != text.npos || HasLoneSurrogate(text))
        return "it has broken characters: it was read in another encoding than it was written";
    return {};
}

} // namespace Probe
