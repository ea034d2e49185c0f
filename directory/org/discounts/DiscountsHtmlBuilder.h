#pragma once

#include "directory/org/discounts/DiscountsPages.h"
#include "ui/html/archive/ZipArchivePathAdapter.h"

namespace HtmlGen {
class HostList;
}

namespace Discounts {

/// Makes the pages from the templates of "DiscountsUI/", which get every value as HTML. Throws for a template that
/// does not parse.
class DiscountsHtmlBuilder {
public:
    /// The folder is not owned.
    explicit DiscountsHtmlBuilder(const HtmlUi::ZipArchivePathAdapter& folder) : m_folder(folder) {}

    std::wstring RenderOrgPage(const OrgDiscountsPage& page) const;
    std::wstring RenderFilPage(const FilDiscountsPage& page) const;
    std::wstring RenderDetailsPage(const DiscountDetailsPage& page) const;
    /// The discount as a coupon on paper.
    std::wstring RenderPrintPage(const DiscountDetailsPage& page) const;

private:
    std::wstring RenderPage(HtmlGen::HostList& values, HtmlUi::PageId page) const;

    const HtmlUi::ZipArchivePathAdapter& m_folder;
};

std::wstring MakeDiscountDetailsLink(std::uint32_t id);
/// The id in such a link; 0 for any other text.
std::uint32_t ParseDiscountDetailsLink(std::wstring_view text);

} // namespace Discounts
