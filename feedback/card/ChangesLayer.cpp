#include "feedback/card/ChangesLayer.h"

#include "core/text/StringResource.h"
#include "feedback/card/BranchPairs.h"
#include "feedback/card/ContactPairs.h"
#include "feedback/card/ItemMerge.h"
#include "strings/EngineText.h"

#include <algorithm>

namespace Feedback {
namespace {

/// Among the city's own items. Null when there is none.
template <class T>
Keeper<T>* Find(const KeeperList<T>& items, const auto& isMeant) {
    const auto found =
        std::ranges::find_if(items, [&](const auto& item) { return item->existing && isMeant(item->old_value); });
    return found == items.end() ? nullptr : found->get();
}

/// Other lines may have the same number.
std::wstring NameOf(const Contact& contact) {
    return contact.additional.empty()
               ? contact.value
               : contact.value + L", " + LoadStringResource(EngineText::kPhoneExtension) + L' ' + contact.additional;
}

/// `listed` is the same one in the city; null when that has gone.
void LayContact(const Keeper<Contact>& change, Keeper<Contact>* listed, Keeper<Branch>& branch,
                Keeper<ContactGroup>& group) {
    if (listed) {
        Keeper<Contact> rest = change;
        // The city may have corrected it, and spells it in its own way.
        if (!change.existing || !IsSameNumber(listed->old_value, change.old_value))
            rest.value.value = listed->old_value.value;
        return Merge(rest, *listed);
    }
    if (change.state == ChangeState::NotChanged || change.state == ChangeState::Deleted)
        return;
    if (!change.existing || change.value.value != change.old_value.value ||
        change.value.additional != change.old_value.additional)
        group.contacts.push_back(MakeAdded(change.value));
    else
        AddNote(branch, NameOf(change.old_value), change);
}

/// An added one may be there by now, and a renamed one have its new name.
Keeper<ContactGroup>* FindGroup(const Keeper<ContactGroup>& change, const KeeperList<ContactGroup>& groups) {
    const ContactGroup& meant = change.existing ? change.old_value : change.value;
    // Without a name it is the one with which an added branch begins, or else only a remark.
    if (!change.existing && meant.caption.empty())
        return meant.comment.empty() && !groups.empty() ? groups.front().get() : nullptr;
    const auto find = [&](const std::wstring& caption) {
        return Find(groups, [&](const ContactGroup& group) { return group.caption == caption; });
    };
    auto* group = find(meant.caption);
    return group ? group : find(change.value.caption);
}

/// For the contacts of a group that the city lacks. Null when the user has deleted it, or has changed nothing there.
Keeper<ContactGroup>* LayMissingGroup(const Keeper<ContactGroup>& change, Keeper<Branch>& branch) {
    auto& groups = branch.contact_groups->items;
    if (change.state == ChangeState::Deleted || !HasChanges(change))
        return nullptr;
    if (!change.existing || groups.empty()) {
        groups.push_back(MakeAdded(change.value));
        return groups.back().get();
    }
    Keeper<ContactGroup> heading(change.old_value, true);
    heading.Set(change.value);
    AddNote(branch, change.old_value.caption, heading);
    return groups.front().get();
}

void LayGroups(const Keeper<ContactGroups>& change, Keeper<Branch>& branch) {
    std::vector<PlacedContact> earlier, city;
    for (const auto& group : branch.contact_groups->items)
        for (const auto& contact : group->contacts)
            city.push_back({contact.get(), group.get()});

    std::vector<Keeper<ContactGroup>*> places;
    for (const auto& group : change.items) {
        Keeper<ContactGroup>* same = FindGroup(*group, branch.contact_groups->items);
        if (same)
            Merge(*group, *same);
        places.push_back(same ? same : LayMissingGroup(*group, branch));
        for (const auto& contact : group->contacts)
            earlier.push_back({contact.get(), contact->existing ? same : places.back()});
    }

    ContactPairs pairs = PairContacts(earlier, city);
    for (std::size_t i = 0; i < places.size(); ++i)
        for (const auto& contact : change.items[i]->contacts)
            if (places[i])
                LayContact(*contact, pairs[contact.get()], branch, *places[i]);
}

/// The city may have joined a branch to another one, as the user has said.
Keeper<Branch> WithoutDoneAddress(Keeper<Branch> change, const Keeper<Branches>& city) {
    const Branch& before = change.old_value;
    Branch& written = change.value;
    if (IsSameAddress(written.address, before.address))
        return change;
    const auto isThere = [&](const Branch& branch) { return IsSameAddress(branch.address, written.address); };
    if (const auto* joined = Find(city.items, isThere)) {
        written.address = before.address;
        if (written.office == joined->old_value.office)
            written.office = before.office;
    }
    return change;
}

template <class T>
void LayOptional(const KeeperPtr<T>& change, KeeperPtr<T>& item) {
    if (!change)
        return;
    if (change->state == ChangeState::Deleted) {
        // Who deletes what stood there says nothing of what stands there now.
        if (item && item->old_value == change->old_value)
            item->Delete();
    } else if (item) {
        Merge(*change, *item);
    } else {
        // Of one that has gone, only what the user has written.
        Keeper<T> written(T(), true);
        Merge(*change, written);
        if (HasChanges(written))
            item = MakeAdded(written.value);
    }
}

class Layer {
public:
    explicit Layer(const RubricFinder& findRubric) : m_findRubric(findRubric) {}

    void LayRubrics(const Keeper<OrganizationRubrics>& change, Keeper<OrganizationRubrics>& rubrics) const {
        Merge(change, rubrics);
        for (const auto& changed : change.items) {
            const std::wstring& name = changed->value.name;
            auto* rubric = Find(rubrics.items, [&](const OrganizationRubric& listed) { return listed.name == name; });
            if (changed->state == ChangeState::Deleted && rubric)
                rubric->Delete();
            else if (changed->state == ChangeState::Added && !rubric)
                rubrics.items.push_back(MakeAdded(m_findRubric(name)));
        }
    }

    /// Null for a branch that the city lacks.
    void LayBranch(const Keeper<Branch>& change, Keeper<Branch>* branch, Keeper<Organization>& card) const {
        if (!HasChanges(change) || (!branch && change.state == ChangeState::Deleted))
            return;
        if (!branch && change.existing)
            return AddNote(card, change.old_value.address, WithoutDoneAddress(change, *card.branches));
        if (!branch) {
            card.branches->items.push_back(MakeAdded(change.value));
            branch = card.branches->items.back().get();
            branch->contact_groups->items.clear();
        }

        Merge(change, *branch);
        LayRubrics(*change.rubrics, *branch->rubrics);
        LayGroups(*change.contact_groups, *branch);
        LayOptional(change.hours, branch->hours);
        LayOptional(change.payment_types, branch->payment_types);
    }

private:
    const RubricFinder& m_findRubric;
};

} // namespace

void LayOver(const Keeper<Organization>& changes, Keeper<Organization>& card, const RubricFinder& findRubric,
             bool hasAllBranches) {
    const Layer layer(findRubric);
    Merge(changes, card);
    layer.LayRubrics(*changes.rubrics, *card.rubrics);
    const BranchPairs pairs = PairBranches(changes.branches->items, card.branches->items, hasAllBranches);
    for (const auto& branch : changes.branches->items) {
        const auto pair = pairs.find(branch.get());
        layer.LayBranch(*branch, pair == pairs.end() ? nullptr : pair->second, card);
    }
}

} // namespace Feedback
