#pragma once

#include "directory/org/discounts/DiscountsPages.h"

class City;

namespace Discounts {

class DiscountsHtmlBuilder;

/// Which page the dialog shows, of the discounts that one organisation had when it was opened. A list of only one
/// discount gives way to that one's details. What reads an organisation or a branch throws when that fails.
class DiscountsNavigator {
public:
    /// Begins with ShowFilial, or with ShowAll for branch 0. The context must outlive the object.
    DiscountsNavigator(City& city, std::uint32_t organisation, std::uint32_t branch);

    void ShowAll();
    void ShowFilial(std::uint32_t branch);
    void ShowDetails(std::uint32_t id, bool backEnabled);
    /// From details to the list that led there; false on any other page.
    bool GoBack();

    const DiscountsPage& GetPage() const { return m_page; }
    std::wstring RenderPage(const DiscountsHtmlBuilder& builder) const;
    /// Empty unless details are shown.
    std::wstring RenderPrintPage(const DiscountsHtmlBuilder& builder) const;

private:
    FilDiscountsPage MakeFilPage(std::uint32_t branch) const;
    void RememberFilial();

    City& m_city;
    const std::uint32_t m_organisation;
    const ActiveOrgDiscounts m_discounts;
    DiscountsPage m_page;
    /// To whose page GoBack returns; 0 for the organisation's.
    std::uint32_t m_returnBranch = 0;
};

} // namespace Discounts
