#include "platform/programs/Resources.h"

#include "platform/PluginCalls.h"
#include "platform/programs/EmbeddedResources.h"
#include "platform/programs/Libraries.h"
#include "platform/system/Errors.h"
#include "platform/text/CodePages.h"

#include <algorithm>

using namespace Platform;

namespace {

std::string KeyPart(const wchar_t* name) {
    if (IS_INTRESOURCE(name))
        return '#' + std::to_string(reinterpret_cast<UINT_PTR>(name));
    std::string text = ToUtf8(name);
    for (char& letter : text)
        if (letter >= 'a' && letter <= 'z')
            letter -= 'a' - 'A';
    return text;
}

const Resources::Entry* EntryOf(HRSRC resource) {
    return reinterpret_cast<const Resources::Entry*>(resource);
}

} // namespace

HRSRC FindResourceW(HMODULE module, const wchar_t* name, const wchar_t* type) {
    const auto* table = static_cast<const Resources::Table*>(GetProcAddress(module, Resources::kTableSymbol));
    const Resources::Table entries = table ? *table : Resources::Table();
    const std::string key = KeyPart(type) + '/' + KeyPart(name);
    const auto found = std::ranges::lower_bound(entries, std::string_view(key), {}, &Resources::Entry::key);
    if (found != entries.end() && found->key == key)
        return reinterpret_cast<HRSRC>(&*found);
    SetLastError(ERROR_RESOURCE_NAME_NOT_FOUND);
    return nullptr;
}

DWORD SizeofResource(HMODULE, HRSRC resource) {
    return resource ? EntryOf(resource)->size : 0;
}

const void* LoadResource(HMODULE, HRSRC resource) {
    return resource ? EntryOf(resource)->bytes : nullptr;
}

std::span<const BYTE> Platform::ResourceBytes(HMODULE module, const wchar_t* name, const wchar_t* type) {
    const HRSRC resource = FindResourceW(module, name, type);
    return {static_cast<const BYTE*>(LoadResource(module, resource)), SizeofResource(module, resource)};
}

std::wstring Platform::ResourceText(HMODULE module, UINT id) {
    if (id != LOWORD(id))
        return {};
    const auto bytes = ResourceBytes(module, MAKEINTRESOURCEW(LOWORD(id)), RT_STRING);
    return FromUtf8({reinterpret_cast<const char*>(bytes.data()), bytes.size()});
}
