#pragma once

#include <deque>
#include <memory>
#include <string>
#include <type_traits>
#include <vector>

// An organisation's card as the user corrects it: records, each in a keeper that knows what it was like and how it has
// changed. All texts are plain.

namespace Feedback {

enum class ChangeState { Added = 0, NotChanged = 1, Updated = 2, Deleted = 3 };

/// The user's notes are called comments, the directory's own remarks descriptions.
struct Organization {
    std::wstring comment;
    std::wstring caption;
    std::int32_t stable_id = 0; ///< 0 for a new organisation
    bool operator==(const Organization&) const = default;
};

struct OrganizationRubrics {
    std::wstring comment;
    bool operator==(const OrganizationRubrics&) const = default;
};

struct OrganizationRubric {
    std::int32_t stable_id = 0;
    std::wstring name;
    std::int32_t index = 0; ///< its row in the table of rubrics
    bool operator==(const OrganizationRubric&) const = default;
};

struct Branches {
    bool operator==(const Branches&) const = default;
};

struct Branch {
    std::wstring comment;
    std::wstring address;
    std::wstring office;
    std::wstring description;
    bool operator==(const Branch&) const = default;
};

/// What a branch has besides the rubrics of its organisation.
using BranchRubrics = OrganizationRubrics;
using BranchRubric = OrganizationRubric;

struct ContactGroups {
    bool operator==(const ContactGroups&) const = default;
};

struct ContactGroup {
    std::wstring comment;
    std::wstring caption; ///< empty for the unnamed group
    bool operator==(const ContactGroup&) const = default;
};

enum class ContactType { Phone = 0, Fax = 1, Site = 2, Email = 3, Icq = 4, Jabber = 5, Skype = 6 };

struct Contact {
    std::wstring comment;
    ContactType type = ContactType::Phone;
    std::wstring value;
    std::wstring additional; ///< a phone's extension
    std::wstring description;
    bool operator==(const Contact&) const = default;
};

inline bool IsPhone(const Contact& contact) {
    return contact.type == ContactType::Phone || contact.type == ContactType::Fax;
}

struct Hours {
    std::wstring comment;
    std::wstring schedule; ///< XML, as the directory has it
    std::wstring work_comment;
    bool operator==(const Hours&) const = default;
};

struct PaymentTypes {
    std::wstring comment;
    std::vector<std::wstring> types; ///< their codes
    bool operator==(const PaymentTypes&) const = default;
};

/// One item of the card. An item that was loaded stays in the card when the user deletes it.
template <class T>
struct KeeperBase {
    KeeperBase(T value, bool existing)
        : existing(existing), state(existing ? ChangeState::NotChanged : ChangeState::Added), value(value),
          seen_value(value), old_state(state), old_value(std::move(value)) {}

    /// An edit that leads back to what was loaded is no change.
    void Set(T newValue) {
        value = std::move(newValue);
        seen_value = old_value;
        if (state != ChangeState::Added)
            state = ChangeState::Updated;
        if (existing && value == old_value)
            Revert();
    }

    /// The items below stay as they are.
    void Revert() {
        state = old_state;
        value = old_value;
        seen_value = old_value;
    }

    /// False for an item that the user has added: it is to be taken off its list.
    bool Delete() {
        if (!existing)
            return false;
        Revert();
        state = ChangeState::Deleted;
        return true;
    }

    /// What another keeper of this item has.
    void Take(const KeeperBase& other) {
        state = other.state;
        value = other.value;
        seen_value = other.seen_value;
    }

    /// Whether the city has another value by now than the one that the user has corrected.
    bool IsOvertaken() const { return state == ChangeState::Updated && seen_value != old_value; }

    const bool existing;
    ChangeState state;
    T value;
    T seen_value; ///< what stood there when the user changed it
    const ChangeState old_state;
    const T old_value;
};

template <class T>
struct Keeper : KeeperBase<T> {
    using KeeperBase<T>::KeeperBase;
};

template <class T>
using KeeperPtr = std::shared_ptr<Keeper<T>>;
template <class T>
using KeeperList = std::deque<KeeperPtr<T>>;

template <>
struct Keeper<OrganizationRubrics> : KeeperBase<OrganizationRubrics> {
    using KeeperBase::KeeperBase;
    KeeperList<OrganizationRubric> items;
};

template <>
struct Keeper<ContactGroup> : KeeperBase<ContactGroup> {
    using KeeperBase::KeeperBase;
    KeeperList<Contact> contacts;
};

template <>
struct Keeper<ContactGroups> : KeeperBase<ContactGroups> {
    using KeeperBase::KeeperBase;
    KeeperList<ContactGroup> items;
};

template <>
struct Keeper<Branch> : KeeperBase<Branch> {
    using KeeperBase::KeeperBase;
    KeeperPtr<BranchRubrics> rubrics;
    KeeperPtr<ContactGroups> contact_groups;
    /// These two are null until there is such an item.
    KeeperPtr<Hours> hours;
    KeeperPtr<PaymentTypes> payment_types;
};

template <>
struct Keeper<Branches> : KeeperBase<Branches> {
    using KeeperBase::KeeperBase;
    KeeperList<Branch> items;
};

template <>
struct Keeper<Organization> : KeeperBase<Organization> {
    using KeeperBase::KeeperBase;
    KeeperPtr<OrganizationRubrics> rubrics;
    KeeperPtr<Branches> branches;
};

// These make an item with the lists below it, which are empty but for one unnamed group of contacts in a branch that
// the user adds.

KeeperPtr<Organization> MakeOrganization(Organization value, bool existing);
KeeperPtr<Branch> MakeBranch(Branch value, bool existing);

/// One that the user adds.
template <class T>
KeeperPtr<T> MakeAdded(T value) {
    if constexpr (std::is_same_v<T, Branch>)
        return MakeBranch(std::move(value), false);
    else
        return std::make_shared<Keeper<T>>(std::move(value), false);
}

/// Calls `visit` with each item directly below this one.
template <class T>
void VisitBelow(const Keeper<T>& item, const auto& visit) {
    const auto visitAll = [&](const auto& items) {
        for (const auto& below : items)
            visit(*below);
    };
    if constexpr (std::is_same_v<T, Organization>) {
        visit(*item.rubrics);
        visit(*item.branches);
    } else if constexpr (std::is_same_v<T, Branch>) {
        visit(*item.rubrics);
        visit(*item.contact_groups);
        if (item.hours)
            visit(*item.hours);
        if (item.payment_types)
            visit(*item.payment_types);
    } else if constexpr (std::is_same_v<T, ContactGroup>) {
        visitAll(item.contacts);
    } else if constexpr (requires { item.items; }) {
        visitAll(item.items);
    }
}

/// Whether this item or one below it differs from what was loaded.
template <class T>
bool HasChanges(const Keeper<T>& item) {
    bool hasChanges = item.state != ChangeState::NotChanged;
    VisitBelow(item, [&](const auto& below) { hasChanges = hasChanges || HasChanges(below); });
    return hasChanges;
}

/// Those that are not deleted.
std::size_t CountPresent(const Keeper<Branches>& branches);

} // namespace Feedback
