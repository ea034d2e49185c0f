#include "core/system/VersionInfo.h"

#include "core/Exceptions.h"
#include "core/system/Module.h"

#include <algorithm>
#include <cstring>
#include <cwchar>
#include <vector>

namespace VeskCommon {
namespace {

struct Translation {
    LANGID language;
    WORD codePage;
};

std::vector<BYTE> ReadBlock(const std::wstring& path) {
    const DWORD size = GetFileVersionInfoSizeW(path.c_str(), nullptr);
    std::vector<BYTE> block(size);
    if (size == 0 || !GetFileVersionInfoW(path.c_str(), 0, size, block.data()))
        throw tstd::umsgexception(L"Can't find module version information: " + path);
    return block;
}

/// Empty when the block has no such value.
template <class Record>
std::vector<Record> Query(const std::vector<BYTE>& block, const wchar_t* name) {
    const void* value = nullptr;
    UINT size = 0;
    if (!VerQueryValueW(block.data(), name, &value, &size))
        return {};
    std::vector<Record> records(size / sizeof(Record));
    std::memcpy(records.data(), value, records.size() * sizeof(Record));
    return records;
}

Translation Choose(const std::vector<Translation>& offered, Translation asked) {
    if (offered.empty())
        throw std::runtime_error("no translation info");
    if (asked.language == 0)
        asked = {GetUserDefaultLangID(), 0};
    for (const Translation wanted : {asked, Translation{asked.language, 0}, Translation{LANGID_ENGLISH_US, 0}})
        for (const Translation pair : offered)
            if (pair.language == wanted.language && (wanted.codePage == 0 || pair.codePage == wanted.codePage))
                return pair;
    return offered.front();
}

} // namespace

CVersionInfo::CVersionInfo(HMODULE module, LANGID language, WORD codePage)
    : CVersionInfo(ModuleFilePath(module), language, codePage) {}

CVersionInfo::CVersionInfo(const std::wstring& path, LANGID language, WORD codePage) {
    const std::vector<BYTE> block = ReadBlock(path);
    m_fixed = Query<VS_FIXEDFILEINFO>(block, L"\\").at(0);
    const Translation chosen = Choose(Query<Translation>(block, L"\\VarFileInfo\\Translation"), {language, codePage});
    wchar_t key[16];
    std::swprintf(key, std::size(key), L"%04x%04x", chosen.language, chosen.codePage);
    m_translationKey = key;
}

std::uint64_t CVersionInfo::ProductVersion() const {
    return std::uint64_t{m_fixed.dwProductVersionMS} << 32 | m_fixed.dwProductVersionLS;
}

std::uint64_t CVersionInfo::FileVersion() const {
    return std::uint64_t{m_fixed.dwFileVersionMS} << 32 | m_fixed.dwFileVersionLS;
}

std::wstring CVersionInfo::FileVersionText() const {
    const auto [major, minor, build, revision] = SplitVersion(FileVersion());
    using std::to_wstring;
    return to_wstring(major) + L'.' + to_wstring(minor) + L'.' + to_wstring(build) + L'.' + to_wstring(revision);
}

} // namespace VeskCommon
