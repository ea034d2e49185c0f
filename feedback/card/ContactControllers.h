#pragma once

#include "feedback/card/CardController.h"

namespace Feedback {

template <>
class Controller<Contact> final : public ItemController<Contact> {
public:
    Controller(std::shared_ptr<CardPage> page, KeeperPtr<Contact> keeper, Controller<ContactGroup>& group)
        : ItemController(std::move(page), std::move(keeper)), m_group(group) {}

    std::wstring MakeHtml() const override;

private:
    std::optional<Contact> RunEditor(bool expanded) const override;
    void Remove() override;

    Controller<ContactGroup>& m_group;
};

template <>
class Controller<ContactGroup> final : public ItemController<ContactGroup> {
public:
    /// One that is `alone` has no heading, and the branch's menu in place of its own.
    Controller(std::shared_ptr<CardPage> page, KeeperPtr<ContactGroup> keeper, Controller<ContactGroups>& groups,
               bool alone);

    std::wstring MakeHtml() const override;

    /// One of the user's.
    void AddContactItem(Contact contact);
    void RemoveContact(const Controller<Contact>& contact);

    bool IsAlone() const { return m_isAlone; }
    bool IsEmpty() const { return m_contacts.empty(); }

    void AddNewContact(ContactType type);
    void CollectAddCommands(MenuCommands& commands) const;

private:
    Children GetChildren() const override { return {m_contacts.begin(), m_contacts.end()}; }
    void RunAction(std::wstring_view element, ControllerActionType action) override;
    std::optional<ContactGroup> RunEditor(bool expanded) const override;
    void Remove() override;
    std::wstring MakeHeading() const;
    std::wstring MakeContacts() const;

    Controller<ContactGroups>& m_groups;
    const bool m_isAlone;
    std::vector<std::shared_ptr<Controller<Contact>>> m_contacts;
};

template <>
class Controller<ContactGroups> final : public CardController {
public:
    Controller(std::shared_ptr<CardPage> page, KeeperPtr<ContactGroups> keeper, Controller<Branch>& branch);

    std::wstring MakeHtml() const override;

    /// One of the user's.
    void AddContactGroup(ContactGroup group);
    void RemoveGroup(const Controller<ContactGroup>& group);
    /// Contacts or groups have come or gone.
    void OnContentChanged() const;

    /// Null when there is none.
    Controller<ContactGroup>* GetFirst() const { return m_groups.empty() ? nullptr : m_groups.front().get(); }
    bool IsLast(const Controller<ContactGroup>& group) const { return m_groups.back().get() == &group; }
    void CollectAddCommands(MenuCommands& commands) const;

private:
    Children GetChildren() const override { return {m_groups.begin(), m_groups.end()}; }
    void RunAction(std::wstring_view element, ControllerActionType action) override;

    KeeperPtr<ContactGroups> m_keeper;
    Controller<Branch>& m_branch;
    std::vector<std::shared_ptr<Controller<ContactGroup>>> m_groups;
};

} // namespace Feedback
