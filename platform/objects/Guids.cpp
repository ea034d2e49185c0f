#include "platform/objects/Guids.h"

#include <cwchar>
#include <cwctype>
#include <sys/random.h>

HRESULT CoCreateGuid(GUID* guid) {
    if (!guid)
        return E_INVALIDARG;
    if (getrandom(guid, sizeof *guid, 0) != sizeof *guid)
        return E_FAIL;

    // The marks of a random id: version 4, standard variant.
    guid->Data3 = (guid->Data3 & 0x0FFF) | 0x4000;
    guid->Data4[0] = (guid->Data4[0] & 0x3F) | 0x80;
    return S_OK;
}

std::wstring Platform::GuidText(const GUID& guid) {
    const BYTE* tail = guid.Data4;
    wchar_t text[40];
    std::swprintf(text, std::size(text), L"{%08X-%04X-%04X-%02X%02X-%02X%02X%02X%02X%02X%02X}", guid.Data1, guid.Data2,
                  guid.Data3, tail[0], tail[1], tail[2], tail[3], tail[4], tail[5], tail[6], tail[7]);
    return text;
}

std::optional<GUID> Platform::ParseGuid(std::wstring_view text) {
    const auto fits = [](wchar_t unit, wchar_t form) {
        return form == L'x' ? std::iswxdigit(unit) != 0 : unit == form;
    };
    if (!std::ranges::equal(text, std::wstring_view(L"{xxxxxxxx-xxxx-xxxx-xxxx-xxxxxxxxxxxx}"), fits))
        return std::nullopt;

    GUID guid{};
    BYTE* tail = guid.Data4;
    std::swscanf(std::wstring(text).c_str(), L"{%8x-%4hx-%4hx-%2hhx%2hhx-%2hhx%2hhx%2hhx%2hhx%2hhx%2hhx}", &guid.Data1,
                 &guid.Data2, &guid.Data3, tail, tail + 1, tail + 2, tail + 3, tail + 4, tail + 5, tail + 6, tail + 7);
    return guid;
}
