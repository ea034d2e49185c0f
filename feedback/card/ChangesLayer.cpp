#include "feedback/card/ChangesLayer.h"

#include "data/tables/contacts/phone_text.h"
#include "feedback/card/BranchPairs.h"
#include "feedback/card/ItemMerge.h"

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

/// A typed number may lack its area code.
bool IsSameNumber(const Contact& listed, const Contact& typed) {
    if (listed.value == typed.value || !IsPhone(listed) || !IsPhone(typed))
        return listed.value == typed.value;
    const std::wstring full = VeskData::normalize_phone(listed.value), part = VeskData::normalize_phone(typed.value);
    return !part.empty() && (full == part || full.ends_with(L' ' + part));
}

/// In that group if possible, or else in another one of the branch.
Keeper<Contact>* FindContact(const Keeper<Branch>& branch, const Keeper<ContactGroup>& group, const auto& isMeant) {
    Keeper<Contact>* found = Find(group.contacts, isMeant);
    for (const auto& other : branch.contact_groups->items)
        found = found ? found : Find(other->contacts, isMeant);
    return found;
}
Keeper<Contact>* FindSame(const Keeper<Branch>& branch, const Keeper<ContactGroup>& group, Contact meant) {
    meant.comment.clear();
    return FindContact(branch, group, [&](const Contact& listed) { return listed == meant; });
}
Keeper<Contact>* FindNumber(const Keeper<Branch>& branch, const Keeper<ContactGroup>& group, const Contact& meant) {
    return FindContact(branch, group, [&](const Contact& listed) { return IsSameNumber(listed, meant); });
}

/// What the city has made of the user's own value by now. An added one is looked for only where he has added it.
Keeper<Contact>* FindDone(const Keeper<Contact>& change, const Keeper<Branch>& branch,
                          const Keeper<ContactGroup>& group) {
    if (!change.existing)
        return Find(group.contacts, [&](const Contact& listed) {
            return listed.type == change.value.type && IsSameNumber(listed, change.value);
        });
    auto* same = FindSame(branch, group, change.value);
    return same ? same : FindNumber(branch, group, change.value);
}

void LayContact(const Keeper<Contact>& change, Keeper<Branch>& branch, Keeper<ContactGroup>& group) {
    auto* contact = change.existing ? FindSame(branch, group, change.old_value) : nullptr;
    // The city may have exchanged two numbers, as the user has said.
    if (!contact && change.existing && !FindSame(branch, group, change.value))
        contact = FindNumber(branch, group, change.old_value);
    if (contact)
        return Merge(change, *contact);
    if (change.state == ChangeState::NotChanged || change.state == ChangeState::Deleted)
        return;
    if (auto* done = FindDone(change, branch, group)) {
        Keeper<Contact> rest = change;
        rest.value.value = done->value.value;
        Merge(rest, *done);
    } else if (!change.existing || change.value.value != change.old_value.value) {
        group.contacts.push_back(MakeAdded(change.value));
    } else {
        AddNote(branch, change.old_value.value, change);
    }
}

/// An added one may be there by now.
Keeper<ContactGroup>* FindGroup(const Keeper<ContactGroup>& change, const KeeperList<ContactGroup>& groups) {
    const ContactGroup& meant = change.existing ? change.old_value : change.value;
    // Without a name it is the one with which an added branch begins, or else only a remark.
    if (!change.existing && meant.caption.empty())
        return meant.comment.empty() && !groups.empty() ? groups.front().get() : nullptr;
    return Find(groups, [&](const ContactGroup& group) { return group.caption == meant.caption; });
}

void LayGroup(const Keeper<ContactGroup>& change, Keeper<Branch>& branch) {
    if (!HasChanges(change))
        return;
    auto& groups = branch.contact_groups->items;
    Keeper<ContactGroup>* group = FindGroup(change, groups);
    if (group) {
        Merge(change, *group);
    } else if (change.state == ChangeState::Deleted) {
        return;
    } else if (!change.existing || groups.empty()) {
        groups.push_back(MakeAdded(change.value));
        group = groups.back().get();
    } else {
        group = groups.front().get();
        Keeper<ContactGroup> heading(change.old_value, true);
        heading.Set(change.value);
        AddNote(branch, change.old_value.caption, heading);
    }
    for (const auto& contact : change.contacts)
        LayContact(*contact, branch, *group);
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
void LayOptional(const KeeperPtr<T>& change, KeeperPtr<T>& item, T fresh) {
    if (!change || change->state == ChangeState::NotChanged)
        return;
    if (item)
        Merge(*change, *item);
    else if (change->state != ChangeState::Deleted)
        item = MakeAdded(std::move(fresh));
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
        for (const auto& group : change.contact_groups->items)
            LayGroup(*group, *branch);
        if (change.hours)
            LayOptional(change.hours, branch->hours, {.comment = change.hours->value.comment});
        if (change.payment_types)
            LayOptional(change.payment_types, branch->payment_types, change.payment_types->value);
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
