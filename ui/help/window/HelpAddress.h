#pragma once

#include <string>
#include <string_view>

/// A place in a help file.
struct HelpAddress {
    /// From the root, with its "/".
    std::wstring path;
    /// The id or name of an element; empty for the top of the page.
    std::wstring fragment;

    bool operator==(const HelpAddress&) const = default;
};

/// Whether a link names something outside the help file: it has a scheme or a host.
bool IsOutsideLink(std::wstring_view link);

/// Where any other link leads from the page with that path. No ".." climbs above the root.
HelpAddress ResolveHelpLink(std::wstring_view page, std::wstring_view link);
