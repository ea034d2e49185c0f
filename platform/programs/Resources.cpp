#include "platform/programs/Resources.h"

#include "platform/programs/EmbeddedResources.h"
#include "platform/programs/Libraries.h"
#include "platform/system/Errors.h"
#include "platform/text/CodePages.h"

#include <algorithm>

using namespace Platform;

namespace {

std::string KeyPart(const wchar_t* name) {
    if (const auto number = reinterpret_cast<UINT_PTR>(name); number <= 0xFFFF)
        return '#' + std::to_string(number);
    std::string text = ToUtf8(name);
    for (char& letter : text)
        if (letter >= 'a' && letter <= 'z')
            letter -= 'a' - 'A';
    return text;
}

} // namespace

std::span<const BYTE> Platform::ResourceBytes(HMODULE module, const wchar_t* name, const wchar_t* type) {
    const auto* table = static_cast<const Resources::Table*>(GetProcAddress(module, Resources::kTableSymbol));
    const Resources::Table entries = table ? *table : Resources::Table();
    const std::string key = KeyPart(type) + '/' + KeyPart(name);
    const auto found = std::ranges::lower_bound(entries, std::string_view(key), {}, &Resources::Entry::key);
    if (found != entries.end() && found->key == key)
        return {found->bytes, found->size};
    SetLastError(ERROR_RESOURCE_NAME_NOT_FOUND);
    return {};
}

std::wstring Platform::ResourceText(HMODULE module, UINT id) {
    if (id != LOWORD(id))
        return {};
    const auto bytes = ResourceBytes(module, MAKEINTRESOURCEW(LOWORD(id)), RT_STRING);
    return FromUtf8({reinterpret_cast<const char*>(bytes.data()), bytes.size()});
}
