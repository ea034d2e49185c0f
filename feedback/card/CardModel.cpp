#include "feedback/card/CardModel.h"

#include <algorithm>

namespace Feedback {

KeeperPtr<Organization> MakeOrganization(Organization value, bool existing) {
    auto organization = std::make_shared<Keeper<Organization>>(std::move(value), existing);
    organization->rubrics = std::make_shared<Keeper<OrganizationRubrics>>(OrganizationRubrics{}, existing);
    organization->branches = std::make_shared<Keeper<Branches>>(Branches{}, existing);
    return organization;
}

KeeperPtr<Branch> MakeBranch(Branch value, bool existing) {
    auto branch = std::make_shared<Keeper<Branch>>(std::move(value), existing);
    branch->rubrics = std::make_shared<Keeper<BranchRubrics>>(BranchRubrics{}, existing);
    branch->contact_groups = std::make_shared<Keeper<ContactGroups>>(ContactGroups{}, existing);
    if (!existing)
        branch->contact_groups->items.push_back(std::make_shared<Keeper<ContactGroup>>(ContactGroup{}, false));
    return branch;
}

std::size_t CountPresent(const Keeper<Branches>& branches) {
    return std::ranges::count_if(branches.items,
                                 [](const auto& branch) { return branch->state != ChangeState::Deleted; });
}

} // namespace Feedback
