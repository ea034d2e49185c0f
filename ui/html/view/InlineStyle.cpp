#include "ui/html/view/InlineStyle.h"

#include "core/text/Characters.h"

#include <algorithm>
#include <vector>

namespace InlineStyle {
namespace {

std::vector<std::wstring_view> NonEmptyParts(std::wstring_view text, wchar_t separator) {
    std::vector<std::wstring_view> parts;
    for (std::size_t start = 0; start < text.size();) {
        const std::size_t end = std::min(text.find(separator, start), text.size());
        if (end > start)
            parts.push_back(text.substr(start, end - start));
        start = end + 1;
    }
    return parts;
}

std::optional<std::wstring_view> ValueIfNamed(std::wstring_view declaration, std::wstring_view name) {
    const auto parts = NonEmptyParts(declaration, L':');
    if (parts.size() != 2 || Trimmed(parts[0]) != name)
        return std::nullopt;
    return Trimmed(parts[1]);
}

} // namespace

std::optional<std::wstring> Find(std::wstring_view style, std::wstring_view name) {
    for (const auto declaration : NonEmptyParts(style, L';')) {
        if (const auto value = ValueIfNamed(declaration, name))
            return std::wstring(*value);
    }
    return std::nullopt;
}

std::wstring With(std::wstring_view style, std::wstring_view name, std::wstring_view value) {
    const std::wstring wanted = std::wstring(name).append(L":").append(value);
    std::wstring result;
    bool found = false;
    bool changed = false;
    for (const auto declaration : NonEmptyParts(style, L';')) {
        const auto present = ValueIfNamed(declaration, name);
        const bool differs = present && *present != value;
        result.append(differs ? wanted : declaration).append(L";");
        found |= present.has_value();
        changed |= differs;
    }
    if (!found)
        return result + wanted + L";";
    return changed ? result : std::wstring(style);
}

} // namespace InlineStyle
