#include "feedback/card/ChangesLayer.h"

#include "feedback/card/RecordFields.h"

#include <algorithm>

namespace Feedback {
namespace {

// A field as it was before the user's change, as he has left it, and as the city has it now. The last two come in with
// the city's value, and go out with what the card shows and with what the user had seen.

template <class T>
void MergeField(const T& before, const T& now, T& value, T& seen) {
    if (now == before || now == value)
        return;
    if (value != before)
        seen = before;
    value = now;
}

/// A list of codes: only those are added and removed that the user has.
void MergeField(const std::vector<std::wstring>& before, const std::vector<std::wstring>& now,
                std::vector<std::wstring>& value, std::vector<std::wstring>&) {
    const auto has = [](const auto& codes, const std::wstring& code) { return std::ranges::count(codes, code) != 0; };
    std::erase_if(value, [&](const std::wstring& code) { return has(before, code) && !has(now, code); });
    std::ranges::copy_if(now, std::back_inserter(value),
                         [&](const std::wstring& code) { return !has(before, code) && !has(value, code); });
}

template <class T>
T ValueBefore(const Keeper<T>& change) {
    return change.existing ? change.old_value : T();
}

template <class T>
void Merge(const Keeper<T>& change, Keeper<T>& item) {
    if (change.state == ChangeState::Deleted)
        item.Delete();
    if (change.state == ChangeState::Deleted || change.state == ChangeState::NotChanged)
        return;
    T before = ValueBefore(change), now = change.value, value = item.value, seen = item.seen_value;
    VisitFields([](auto&... fields) { MergeField(fields...); }, before, now, value, seen);
    item.Set(std::move(value));
    item.seen_value = std::move(seen);
}

void AppendWritten(std::wstring& text, const std::wstring& before, const std::wstring& now) {
    if (now != before && !now.empty())
        text += (text.empty() ? L"" : L", ") + now;
}
void AppendWritten(std::wstring&, const auto&, const auto&) {}

/// All that the user has written in this item and below it.
template <class T>
void AppendWritten(std::wstring& text, const Keeper<T>& change) {
    if (change.state == ChangeState::Updated || change.state == ChangeState::Added) {
        T before = ValueBefore(change), now = change.value;
        VisitFields([&](const auto& old, const auto& written) { AppendWritten(text, old, written); }, before, now);
    }
    VisitBelow(change, [&](const auto& below) { AppendWritten(text, below); });
}

/// For an item that has gone, in the comment of what it belonged to.
template <class Owner, class T>
void AddNote(Keeper<Owner>& owner, const std::wstring& name, const Keeper<T>& change) {
    std::wstring text;
    AppendWritten(text, change);
    if (text.empty())
        return;
    Owner value = owner.value, seen = owner.seen_value;
    value.comment += (value.comment.empty() ? L"" : L"\n") + (name.empty() ? L"" : name + L": ") + text;
    owner.Set(std::move(value));
    owner.seen_value = std::move(seen);
}

template <class T>
KeeperPtr<T> Added(T value) {
    return std::make_shared<Keeper<T>>(std::move(value), false);
}

/// Among the city's own items. Null when there is none.
template <class T>
Keeper<T>* Find(const KeeperList<T>& items, const auto& isMeant) {
    const auto found =
        std::ranges::find_if(items, [&](const auto& item) { return item->existing && isMeant(item->old_value); });
    return found == items.end() ? nullptr : found->get();
}

/// In that group if possible, or else in another one of the branch.
Keeper<Contact>* FindContact(const Keeper<Branch>& branch, const Contact& meant, const Keeper<ContactGroup>& group) {
    const auto isSame = [&](const Contact& contact) { return contact == meant; };
    const auto isSameNumber = [&](const Contact& contact) { return contact.value == meant.value; };
    if (auto* found = Find(group.contacts, isSame))
        return found;
    Keeper<Contact>* alike = Find(group.contacts, isSameNumber);
    for (const auto& other : branch.contact_groups->items) {
        if (auto* found = Find(other->contacts, isSame))
            return found;
        alike = alike ? alike : Find(other->contacts, isSameNumber);
    }
    return alike;
}

Contact WithoutComment(Contact contact) {
    contact.comment.clear();
    return contact;
}

void LayContact(const Keeper<Contact>& change, Keeper<Branch>& branch, Keeper<ContactGroup>& group) {
    if (change.state == ChangeState::NotChanged)
        return;
    Keeper<Contact>* contact = change.existing ? FindContact(branch, change.old_value, group) : nullptr;
    // The city may have the user's own value by now.
    if (!contact && change.state == ChangeState::Updated)
        contact = FindContact(branch, change.value, group);
    if (!contact && change.state == ChangeState::Added)
        contact = Find(group.contacts,
                       [plain = WithoutComment(change.value)](const Contact& listed) { return listed == plain; });

    if (contact)
        Merge(change, *contact);
    else if (change.state == ChangeState::Added || change.value.value != change.old_value.value)
        group.contacts.push_back(Added(change.value));
    else
        AddNote(branch, change.old_value.value, change);
}

void LayGroup(const Keeper<ContactGroup>& change, Keeper<Branch>& branch) {
    auto& groups = branch.contact_groups->items;
    const auto isSame = [&](const ContactGroup& group) { return group.caption == change.old_value.caption; };
    Keeper<ContactGroup>* group = change.existing ? Find(groups, isSame) : nullptr;
    if (group) {
        Merge(change, *group);
    } else if (!change.existing || groups.empty()) {
        groups.push_back(Added(change.value));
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

/// How much speaks for it that this is the branch in which the user has made the changes.
int GetLikeness(const Keeper<Branch>& branch, const Keeper<Branch>& changes) {
    constexpr int kSameAddress = 10'000, kSameOffice = 1'000;
    const Branch &now = branch.old_value, &before = changes.old_value;
    int likeness = now.address != before.address ? 0
                   : now.office != before.office ? kSameAddress
                                                 : kSameAddress + kSameOffice;
    for (const auto& group : changes.contact_groups->items)
        for (const auto& contact : group->contacts)
            likeness += contact->existing && FindContact(branch, contact->old_value, {{}, true});
    return likeness;
}

/// Null when none is like it. The only one has moved.
Keeper<Branch>* FindBranch(const KeeperList<Branch>& branches, const Keeper<Branch>& changes) {
    Keeper<Branch>* best = nullptr;
    int most = branches.size() == 1 ? -1 : 0;
    for (const auto& branch : branches) {
        if (const int likeness = branch->existing ? GetLikeness(*branch, changes) : -1; likeness > most) {
            best = branch.get();
            most = likeness;
        }
    }
    return best;
}

template <class T>
void LayOptional(const KeeperPtr<T>& change, KeeperPtr<T>& item, T fresh) {
    if (!change || change->state == ChangeState::NotChanged)
        return;
    if (item)
        Merge(*change, *item);
    else if (change->state != ChangeState::Deleted)
        item = Added(std::move(fresh));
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
                rubrics.items.push_back(Added(m_findRubric(name)));
        }
    }

    void LayBranch(const Keeper<Branch>& change, Keeper<Organization>& card) const {
        auto& branches = card.branches->items;
        Keeper<Branch>* branch = change.existing ? FindBranch(branches, change) : nullptr;
        if (!branch && change.existing)
            return AddNote(card, change.old_value.address, change);
        if (!branch) {
            branches.push_back(MakeBranch(change.value, false));
            branch = branches.back().get();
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

void LayOver(const Keeper<Organization>& changes, Keeper<Organization>& card, const RubricFinder& findRubric) {
    const Layer layer(findRubric);
    Merge(changes, card);
    layer.LayRubrics(*changes.rubrics, *card.rubrics);
    for (const auto& branch : changes.branches->items)
        layer.LayBranch(*branch, card);
}

} // namespace Feedback
