#include "update/packages/PackageCategory.h"

#include <algorithm>

namespace UpdateServerLib::V3 {
namespace {

struct Category {
    PackageCategory number;
    std::wstring_view name;
    std::wstring_view componentKey;
};

constexpr Category kCategories[] = {
    {PackageCategory::Hidden, L"Hidden", L"000000Hidden"},
    {PackageCategory::Shell, L"Shell", L"003000Shell"},
    {PackageCategory::City, L"City", L"002000DB"},
    {PackageCategory::Plugin, L"Plugin", L"003000Plugins"},
    {PackageCategory::UpdateClient, L"UpdateClient", L"700000UpdateClient"},
};

template <class Value>
Category FindCategory(Value Category::*field, Value value) {
    const auto found = std::ranges::find(kCategories, value, field);
    return found != std::end(kCategories) ? *found : Category{PackageCategory::None};
}

} // namespace

std::wstring PlatformName(PackagePlatform platform) {
    return platform == PackagePlatform::LinuxWine ? L"linux_wine" : L"win32";
}

std::wstring CategoryName(PackageCategory category) {
    return std::wstring(FindCategory(&Category::number, category).name);
}

PackageCategory CategoryFromName(std::wstring_view name) {
    return FindCategory(&Category::name, name).number;
}

std::wstring ComponentKey(PackageCategory category) {
    return std::wstring(FindCategory(&Category::number, category).componentKey);
}

PackageCategory CategoryFromComponentKey(std::wstring_view key) {
    return FindCategory(&Category::componentKey, key).number;
}

} // namespace UpdateServerLib::V3
