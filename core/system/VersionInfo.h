#pragma once

#include "platform/programs/Version.h"
#include "platform/text/Locale.h"

#include <string>

namespace VeskCommon {

/// A 64-bit version taken apart, most significant part first.
struct VersionParts {
    WORD major;
    WORD minor;
    WORD build;
    WORD revision;
    auto operator<=>(const VersionParts&) const = default;
};

constexpr VersionParts SplitVersion(std::uint64_t version) {
    return {HIWORD(version >> 32), LOWORD(version >> 32), HIWORD(version), LOWORD(version)};
}

/// The version data of a module or a file. Throws tstd::umsgexception when it has none, and std::runtime_error
/// "no translation info" when they name no language.
class CVersionInfo {
public:
    /// Null is the program itself; language 0 is the user's, code page 0 any.
    explicit CVersionInfo(HMODULE module = nullptr, LANGID language = 0, WORD codePage = 0);
    explicit CVersionInfo(const std::wstring& path, LANGID language = 0, WORD codePage = 0);

    std::uint64_t ProductVersion() const;
    std::uint64_t FileVersion() const;
    /// "a.b.c.d"
    std::wstring FileVersionText() const;

    /// The language and code page that suit best, as eight hexadecimal digits.
    const std::wstring& TranslationKey() const { return m_translationKey; }

private:
    VS_FIXEDFILEINFO m_fixed;
    std::wstring m_translationKey;
};

} // namespace VeskCommon
