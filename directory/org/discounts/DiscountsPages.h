#pragma once

#include "api/rows/discounts/ActiveOrgDiscounts.h"

#include <variant>

namespace Discounts {

/// All current discounts of the organisation and its branches.
struct OrgDiscountsPage {
    ActiveOrgDiscounts discounts;
};

/// Those that hold in one branch.
struct FilDiscountsPage {
    ActiveOrgDiscounts::List ofOrganisation;
    ActiveOrgDiscounts::List ofBranch;
    std::uint32_t branch = 0;
};

struct DiscountDetailsPage {
    /// Empty for a discount that the city does not have.
    FullDiscountData discount;
    bool backEnabled = false;
};

/// What the dialog shows; nothing only while its first page is being chosen.
using DiscountsPage = std::variant<std::monostate, OrgDiscountsPage, FilDiscountsPage, DiscountDetailsPage>;

} // namespace Discounts
