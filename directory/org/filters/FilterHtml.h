#pragma once

#include "directory/org/filters/UserFilters.h"

namespace HtmlUi {
class ZipArchivePathAdapter;
}

namespace UserFilters {

inline constexpr const wchar_t* kTemplateFolder = L"Directory/FiltersUI/";

/// The block above the cards, from a template of that folder. Filters without states are left out.
std::wstring MakeHtmlValues(const HtmlUi::ZipArchivePathAdapter& folder, const FilterList& filters, bool expanded,
                            bool noneChecked, std::size_t visibleCount);

} // namespace UserFilters
