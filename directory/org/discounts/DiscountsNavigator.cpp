#include "directory/org/discounts/DiscountsNavigator.h"

#include "directory/org/discounts/DiscountsHtmlBuilder.h"

namespace Discounts {

DiscountsNavigator::DiscountsNavigator(City& city, std::uint32_t organisation, std::uint32_t branch)
    : m_city(city), m_organisation(organisation), m_discounts(city, organisation) {
    if (branch != 0)
        ShowFilial(branch);
    else
        ShowAll();
}

void DiscountsNavigator::ShowAll() {
    if (const auto only = m_discounts.GetSingleDiscount())
        ShowDetails(*only, false);
    else
        m_page = OrgDiscountsPage{m_discounts};
}

void DiscountsNavigator::ShowFilial(std::uint32_t branch) {
    const auto only = m_discounts.GetSingleFilDiscount(branch);
    if (!only) {
        m_page = MakeFilPage(branch);
        return;
    }

    m_returnBranch = branch;
    ShowDetails(*only, !m_discounts.GetOrgDiscounts().empty());
}

void DiscountsNavigator::ShowDetails(std::uint32_t id, bool backEnabled) {
    DiscountDetailsPage details{.discount = {}, .backEnabled = backEnabled};
    LoadFullDiscountData(m_city, id, m_organisation, m_discounts.FindFilialOfDiscount(id), details.discount);

    if (backEnabled)
        RememberFilial();
    m_page = std::move(details);
}

bool DiscountsNavigator::GoBack() {
    if (!std::holds_alternative<DiscountDetailsPage>(m_page))
        return false;

    if (const std::uint32_t branch = std::exchange(m_returnBranch, 0))
        m_page = MakeFilPage(branch);
    else
        m_page = OrgDiscountsPage{m_discounts};
    return true;
}

void DiscountsNavigator::RememberFilial() {
    const auto* page = std::get_if<FilDiscountsPage>(&m_page);
    m_returnBranch = page ? page->branch : 0;
}

FilDiscountsPage DiscountsNavigator::MakeFilPage(std::uint32_t branch) const {
    const auto own = m_discounts.GetFilDiscounts().find(branch);
    const bool hasOwn = own != m_discounts.GetFilDiscounts().end();
    return {m_discounts.GetOrgDiscounts(), hasOwn ? own->second : ActiveOrgDiscounts::List(), branch};
}

std::wstring DiscountsNavigator::RenderPage(const DiscountsHtmlBuilder& builder) const {
    if (const auto* page = std::get_if<OrgDiscountsPage>(&m_page))
        return builder.RenderOrgPage(*page);
    if (const auto* page = std::get_if<FilDiscountsPage>(&m_page))
        return builder.RenderFilPage(*page);
    return builder.RenderDetailsPage(std::get<DiscountDetailsPage>(m_page));
}

std::wstring DiscountsNavigator::RenderPrintPage(const DiscountsHtmlBuilder& builder) const {
    const auto* page = std::get_if<DiscountDetailsPage>(&m_page);
    return page ? builder.RenderPrintPage(*page) : std::wstring();
}

} // namespace Discounts
