#include "stat/files/packing/Metadata.h"

#include "core/file/CompressedWriter.h"
#include "core/registry/RegistryWrite.h"
#include "core/text/Escaping.h"
#include "core/text/RussianCase.h"
#include "platform/objects/Guids.h"
#include "stat/files/formats/SharedFiles.h"
#include "stat/files/formats/StatFile.h"

using namespace Platform;

namespace Stat::ExtStat {
namespace {

constexpr wchar_t kKey[] = L"Software\\Kestra\\VeskUpdateCenter\\AddTag";
constexpr wchar_t kValue[] = L"uid";

GUID NewGuid() {
    GUID guid{};
    CoCreateGuid(&guid);
    return guid;
}

/// In small letters, without braces.
std::wstring IdentifierOf(const GUID& guid) {
    const std::wstring text = GuidText(guid);
    return ToLowerRu(text.substr(1, text.size() - 2));
}

std::optional<GUID> FromRegistry(HKEY root) try {
    VeskCommon::RegistryWrite key(root, kKey);
    if (const auto stored = ParseGuid(key.GetString(kValue, L"")))
        return stored;
    const GUID guid = NewGuid();
    key.SetString(kValue, GuidText(guid));
    return guid;
} catch (const std::runtime_error&) {
    return std::nullopt;
}

/// The file holds UTF-16 units and nothing else.
std::wstring FromFile(const std::wstring& path) {
    auto file = TryHold(path);
    std::string bytes = file ? file->ReadAll() : "";
    std::wstring identifier;
    for (Tesvil::memory_cursor cursor(bytes); cursor.remaining() >= sizeof(char16_t);)
        identifier += Tesvil::read_little_endian<char16_t>(cursor);
    if (!identifier.empty())
        return identifier;

    identifier = IdentifierOf(NewGuid());
    bytes.clear();
    for (const wchar_t unit : identifier)
        Tesvil::append_little_endian<char16_t>(bytes, unit);
    WriteWhole(path, bytes);
    return identifier;
}

} // namespace

std::wstring GetInstallationUid(const std::wstring& folder) {
    for (const HKEY root : {HKEY_LOCAL_MACHINE, HKEY_CURRENT_USER})
        if (const auto guid = FromRegistry(root))
            return IdentifierOf(*guid);
    return FromFile(folder + L"uid.dat");
}

std::wstring MakeStatMetadata(bool withSchemaMarker, const std::wstring& folder) {
    return L"<metadata><identity><uid>" + XmlEscape(GetInstallationUid(folder)) + L"</uid></identity>" +
           (withSchemaMarker ? kSchemaMarker : L"") + L"</metadata>";
}

} // namespace Stat::ExtStat
