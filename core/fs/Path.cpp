#include "core/fs/Path.h"

#include "core/fs/FilesystemError.h"

#include <algorithm>
#include <ranges>
#include <vector>

namespace Tesvil::fs {
namespace {

constexpr auto npos = std::wstring_view::npos;

/// A colon makes a drive only before the first separator: further on it is part of an ordinary Linux name.
std::size_t drive_length(std::wstring_view text, std::wstring_view separators = L"/") {
    const std::size_t colon = text.find(L':');
    const bool shaped = text.size() >= 2 && (text[1] == L':' || text.back() == L':');
    return shaped && colon < text.find_first_of(separators) ? colon + 1 : 0;
}

/// Moves the root name at the start of the text, if it has one, into the result in generic form.
std::wstring take_root_name(std::wstring_view& text, std::wstring_view separators) {
    std::wstring root(text.substr(0, drive_length(text, separators)));
    if (root.empty() && text.size() >= 2 && text.substr(0, 2).find_first_not_of(separators) == npos)
        root.assign(text.substr(0, text.find_first_of(separators, 2))).replace(0, 2, L"//");
    text.remove_prefix(root.size());
    return root;
}

[[noreturn]] void throw_invalid_name(std::wstring_view name, std::wstring_view source) {
    throw filesystem_error(L"Tesvil::fs::path",
                           L"invalid name \"" + std::wstring(name) + L"\" in path: \"" + std::wstring(source) + L'"');
}

/// The names that are left when each ".." has cancelled the name before it. Nothing lies above a root directory.
std::vector<std::wstring_view> remaining_names(std::wstring_view text, bool rooted) {
    std::vector<std::wstring_view> names;
    for (const auto range : std::views::split(text, L'/')) {
        const std::wstring_view name(range.begin(), range.end());
        if (name == L".." && !names.empty() && names.back() != L"..")
            names.pop_back();
        else if (!name.empty() && name != L"." && !(name == L".." && rooted))
            names.push_back(name);
    }
    return names;
}

} // namespace

bool WindowsNameCheck(std::wstring_view name) {
    if (name.empty() || name.find_first_of(L"<>:\"/\\|") != npos)
        return false;
    if (std::ranges::any_of(name, [](wchar_t character) { return character < L' '; }))
        return false;
    return name.back() != L' ' && (name.back() != L'.' || name == L"." || name == L"..");
}

bool NoNameCheck(std::wstring_view) {
    return true;
}

path::path(std::wstring_view text, name_check check) {
    append(text, check);
}

void path::append(std::wstring_view source, name_check check) {
    const std::wstring_view separators = check == NoNameCheck ? L"/" : L"/\\";
    std::wstring_view rest = source;
    if (empty())
        m_text = take_root_name(rest, separators);
    if (rest.find_first_of(separators) == 0) {
        rest.remove_prefix(1);
        if (m_text == root_name())
            m_text += L'/';
    }
    while (!rest.empty()) {
        const std::wstring_view name = rest.substr(0, rest.find_first_of(separators));
        if (name != L"." && name != L".." && !check(name))
            throw_invalid_name(name, source);
        append_name(name);
        rest.remove_prefix(std::min(name.size() + 1, rest.size()));
    }
    drop_dots_at_root();
}

void path::append_name(std::wstring_view name) {
    if (name == L"." && !empty())
        return;
    if (m_text == L".") {
        if (!name.empty())
            m_text = name;
        return;
    }
    if (m_text.size() > drive_length(m_text) && m_text.back() != L'/')
        m_text += L'/';
    m_text += name;
}

void path::drop_dots_at_root() {
    const std::size_t root = drive_length(m_text);
    while (m_text.compare(root, 4, L"/../") == 0 || m_text.compare(root, npos, L"/..") == 0)
        m_text.erase(root + 1, 3);
}

std::wstring path::native() const {
    std::wstring text = m_text;
    std::ranges::replace(text, L'/', L'\\');
    return text;
}

std::wstring path::root_name() const {
    std::wstring_view text = m_text;
    return take_root_name(text, L"/");
}

std::size_t path::root_length() const {
    const std::size_t name = root_name().size();
    return m_text[name] == L'/' ? name + 1 : name;
}

bool path::has_root_directory() const {
    return m_text[drive_length(m_text)] == L'/';
}

bool path::is_complete() const {
    return has_root_directory() || (!empty() && drive_length(m_text) == m_text.size());
}

path path::parent_path() const {
    const std::size_t root = root_length();
    path parent;
    if (m_text.size() == root)
        parent.m_text = m_text.ends_with(L'/') && m_text != L"//" ? root_name() : L"";
    else if (const std::size_t separator = m_text.rfind(L'/'); separator != npos && separator >= root)
        parent.m_text = m_text.substr(0, separator);
    else
        parent.m_text = m_text.substr(0, root);
    return parent;
}

path& path::normalize() {
    const std::size_t root = root_length();
    path result;
    result.m_text = m_text.substr(0, root);
    for (const std::wstring_view name : remaining_names(std::wstring_view(m_text).substr(root), has_root_directory()))
        result.append_name(name);

    if (result.empty())
        result.m_text = L".";
    else if (result.m_text.ends_with(L'/') && result.m_text.size() > drive_length(result.m_text) + 1)
        result.m_text.pop_back();
    return *this = std::move(result);
}

path& path::operator/=(const path& right) {
    append(std::wstring(right.m_text), NoNameCheck); // a copy: it may be this very path
    return *this;
}

path complete(const path& subject, const path& base) {
    if (subject.has_root_directory() && !subject.has_root_name())
        return path(base.root_name(), WindowsNameCheck) / subject;
    return subject.empty() || subject.is_complete() ? subject : base / subject;
}

} // namespace Tesvil::fs
