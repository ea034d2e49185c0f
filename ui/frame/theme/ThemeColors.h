#pragma once

#include "platform/Types.h"

#include <map>
#include <optional>
#include <string>
#include <string_view>

/// The colours of a theme file: sections in brackets, lines of the form "Key = R G B", comments after ";".
class ThemeColors {
public:
    /// Throws Tesvil::exception, quoting the line, for one that is none of these.
    explicit ThemeColors(std::string_view text);

    std::optional<COLORREF> Find(std::wstring_view section, std::wstring_view key) const;

private:
    std::map<std::pair<std::wstring, std::wstring>, COLORREF> m_colours;
};
