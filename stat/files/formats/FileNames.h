#pragma once

// The files of the statistics folder. A table file is "xs_new_FORMAT_NUMBER.xstat", a usage file has only a number.

namespace Stat {

constexpr wchar_t kTablePrefix[] = L"xs_new_";
constexpr wchar_t kTableSuffix[] = L".xstat";
constexpr wchar_t kTablePattern[] = L"xs_new_*.xstat";

constexpr wchar_t kUsagePrefix[] = L"bd_usage_new_";
constexpr wchar_t kUsageSuffix[] = L".xml";
constexpr wchar_t kUsagePattern[] = L"bd_usage_new_*.xml";

constexpr wchar_t kOrganisationPattern[] = L"org_view_new_*.bin";

} // namespace Stat
