#include "feedback/card/CardModel.h"

#include <algorithm>

namespace Feedback {
namespace {

template <class T>
bool IsChanged(const KeeperPtr<T>& item) {
    return item && item->state != ChangeState::NotChanged;
}

bool HasChanges(const auto& items) {
    return std::ranges::any_of(items, [](const auto& item) { return IsChanged(item); });
}

bool HasChangesInGroup(const KeeperPtr<ContactGroup>& group) {
    return IsChanged(group) || HasChanges(group->contacts);
}

bool HasChangesInBranch(const KeeperPtr<Branch>& branch) {
    return IsChanged(branch) || IsChanged(branch->rubrics) || HasChanges(branch->rubrics->items) ||
           IsChanged(branch->contact_groups) || std::ranges::any_of(branch->contact_groups->items, HasChangesInGroup) ||
           IsChanged(branch->hours) || IsChanged(branch->payment_types);
}

} // namespace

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

bool HasChanges(const Keeper<Organization>& organization) {
    return organization.state != ChangeState::NotChanged || IsChanged(organization.rubrics) ||
           HasChanges(organization.rubrics->items) || IsChanged(organization.branches) ||
           std::ranges::any_of(organization.branches->items, HasChangesInBranch);
}

std::size_t CountPresent(const Keeper<Branches>& branches) {
    return std::ranges::count_if(branches.items,
                                 [](const auto& branch) { return branch->state != ChangeState::Deleted; });
}

} // namespace Feedback
