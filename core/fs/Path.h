#pragma once

#include <string>
#include <string_view>

namespace Tesvil::fs {

using name_check = bool (*)(std::wstring_view name);

/// Refuses an empty name, control characters, any of <>:"/\| and a final space or dot. With it "\" separates too.
bool WindowsNameCheck(std::wstring_view name);

/// Accepts every name; only "/" separates. The one for paths that users give, whose names may hold anything.
bool NoNameCheck(std::wstring_view name);

/// A path in generic form: a root name ("c:", "//server") and a root directory "/", both optional, then names with
/// single "/" between them.
class path {
public:
    path() = default;
    /// Drops "." elements. Throws filesystem_error for a name that the check refuses.
    path(std::wstring_view text, name_check check);

    const std::wstring& string() const { return m_text; }
    /// With "\" between the names. The platform's calls take either form.
    std::wstring native() const;
    bool empty() const { return m_text.empty(); }

    std::wstring root_name() const;
    bool has_root_name() const { return !root_name().empty(); }
    bool has_root_directory() const;
    /// Whether it does not depend on the current directory. "/a" needs no drive for that: there is only one root.
    bool is_complete() const;
    path parent_path() const;

    /// Removes every "name/.." and a final "/"; the root stays. An empty result becomes ".".
    path& normalize();

    path& operator/=(const path& right);
    friend path operator/(path left, const path& right) { return left /= right; }
    bool operator==(const path&) const = default;

private:
    void append(std::wstring_view source, name_check check);
    void append_name(std::wstring_view name);
    void drop_dots_at_root();
    /// Of the root name and the root directory together.
    std::size_t root_length() const;

    std::wstring m_text;
};

/// The path, with what it lacks to be complete taken from the base.
path complete(const path& subject, const path& base);

} // namespace Tesvil::fs
