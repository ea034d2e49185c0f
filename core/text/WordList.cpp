#include "core/text/WordList.h"

#include "core/text/Characters.h"
#include "core/text/RussianCase.h"
#include "core/text/StringResource.h"

#include <algorithm>
#include <string>
#include <vector>

namespace {

std::vector<std::wstring> LowerCaseWords(std::wstring_view text) {
    std::vector<std::wstring> words(1);
    for (const wchar_t each : text) {
        if (IsLetterOrDigit(each) || each == L'-')
            words.back() += ToLowerRu(each);
        else if (!words.back().empty())
            words.emplace_back();
    }

    if (words.back().empty())
        words.pop_back();
    return words;
}

} // namespace

bool HoldsWordOf(std::wstring_view name, unsigned stringId) {
    const std::vector<std::wstring> words = LowerCaseWords(name);
    return std::ranges::find_first_of(words, LowerCaseWords(LoadStringResource(stringId))) != words.end();
}
