#include "feedback/card/ContactControllers.h"

#include "api/idl/Commands.h"
#include "core/text/Escaping.h"
#include "core/text/StringResource.h"
#include "feedback/card/BranchController.h"
#include "feedback/card/CardMarkup.h"
#include "feedback/editors/ItemEditors.h"
#include "platform/text/CodePages.h"
#include "strings/EngineText.h"
#include "strings/FeedbackCardText.h"

namespace Feedback {
namespace {

constexpr std::size_t kLongestJabber = 32;

/// In the order of ContactType.
constexpr const wchar_t* kContactPictures[] = {L"vesk:phone", L"vesk:fax",    L"vesk:www",  L"vesk:email",
                                               L"vesk:icq",   L"vesk:jabber", L"vesk:skype"};

struct AddedContact {
    std::wstring_view element;
    ContactType type;
    AddItemKind kind;
};

constexpr AddedContact kAddedContacts[] = {
    {L"_add_phone", ContactType::Phone, AddItemKind::Phone},    {L"_add_http", ContactType::Site, AddItemKind::WebSite},
    {L"_add_email", ContactType::Email, AddItemKind::Email},    {L"_add_icq", ContactType::Icq, AddItemKind::Icq},
    {L"_add_jabber", ContactType::Jabber, AddItemKind::Jabber}, {L"_add_skype", ContactType::Skype, AddItemKind::Skype},
};

std::wstring MakeJabberSpan(const std::wstring& value) {
    const std::wstring classes = MakeAttribute(L"class", L"phone");
    if (value.size() <= kLongestJabber)
        return MakeElementAlways(L"span", XmlEscape(value), classes);
    const std::size_t length = kLongestJabber - Platform::IsHighSurrogate(value[kLongestJabber - 1]);
    return MakeElementAlways(L"span", XmlEscape(value.substr(0, length)) + L"...",
                             classes + MakeAttribute(L"tooltip_description", XmlEscape(value)));
}

std::wstring MakeValueSpan(const Contact& contact) {
    if (contact.type == ContactType::Jabber)
        return MakeJabberSpan(contact.value);
    const bool isLink = contact.type == ContactType::Site || contact.type == ContactType::Email;
    return MakeTag(L"span", {.classes = isLink ? L"link" : L"phone"}, XmlEscape(contact.value));
}

std::wstring MakeContactText(const Contact& contact) {
    std::wstring text = MakeValueSpan(contact);
    if (IsPhone(contact) && !contact.additional.empty())
        text += L", " + LoadStringResource(EngineText::kPhoneExtension) + L"&nbsp;" + XmlEscape(contact.additional);
    if (!contact.description.empty())
        text += (IsPhone(contact) ? L"&nbsp;&mdash; " : L", ") + XmlEscape(contact.description);
    return text;
}

} // namespace

// A contact

std::wstring Controller<Contact>::MakeHtml() const {
    const Contact& contact = Value();
    std::wstring text = MakeContactText(contact);
    if (State() == ChangeState::Deleted)
        text = MakeTag(L"span", {.classes = L"deleted_text"}, text);
    return MakeDiv({.id = GetElementId()},
                   MakeDiv({.id = Id(L"_content"),
                            .classes = std::wstring(ChangeStateName(State())) + L" bordered with_img",
                            .actions = std::wstring(ItemActions(State()))},
                           MakeImage(kContactPictures[static_cast<std::size_t>(contact.type)]) + L"&nbsp;" + text +
                               MakeComment(L"contact", contact.comment) +
                               MakeNewsIfOvertaken(L"contact", MakeContactText)));
}

std::optional<Contact> Controller<Contact>::RunEditor(bool expanded) const {
    return EditExistingContact(Value(), IsAdded(), expanded, KeepTyped());
}

void Controller<Contact>::Remove() {
    m_group.RemoveContact(*this);
}

// A group

Controller<ContactGroup>::Controller(std::shared_ptr<CardPage> page, KeeperPtr<ContactGroup> keeper,
                                     Controller<ContactGroups>& groups, bool alone)
    : ItemController(std::move(page), std::move(keeper)), m_groups(groups), m_isAlone(alone) {
    for (const auto& contact : GetKeeper()->contacts)
        m_contacts.push_back(std::make_shared<Controller<Contact>>(SharePage(), contact, *this));
}

std::wstring Controller<ContactGroup>::MakeHtml() const {
    const std::wstring heading = MakeDiv({.id = Id(L"_contact_group_name"),
                                          .classes = std::wstring(ChangeStateName(State())) + L" bordered",
                                          .actions = std::wstring(ItemActions(State())),
                                          .display = DisplayIf(!m_isAlone)},
                                         MakeHeading());
    const std::wstring content = MakeDiv({.id = Id(L"_content"),
                                          .classes = m_isAlone ? L"one_group_content" : L"group_content",
                                          .display = DisplayIf(State() != ChangeState::Deleted)},
                                         MakeContacts());
    return MakeDiv({.id = GetElementId()}, MakeDiv({.classes = L"group_name"}, heading) + content +
                                               MakeDiv({.id = Id(L"_after_contact_gorup_offset"),
                                                        .classes = L"after_contact_gorup_offset",
                                                        .display = DisplayIf(!m_groups.IsLast(*this))}));
}

std::wstring Controller<ContactGroup>::MakeHeading() const {
    return (Value().caption.empty() ? LoadStringResource(FeedbackCardText::kContactGroup)
                                    : XmlEscape(Value().caption)) +
           MakeComment(L"group", Value().comment) +
           MakeNewsIfOvertaken(L"group", [](const ContactGroup& group) { return XmlEscape(group.caption); });
}

std::wstring Controller<ContactGroup>::MakeContacts() const {
    std::wstring contacts;
    for (const auto& contact : m_contacts)
        contacts += contact->MakeHtml();
    return MakeDiv({.id = Id(L"_contact")}, contacts) + MakeDiv({.classes = L"after_bordered"}) +
           MakeDiv({.id = Id(L"_add_menu_block")}, MakeAddMenuLink(Id(L"_add"), DisplayIf(!m_isAlone, L"block")));
}

void Controller<ContactGroup>::RunAction(std::wstring_view element, ControllerActionType action) {
    if (action == ControllerActionType::Add) {
        if (const auto* added = std::ranges::find(kAddedContacts, element, &AddedContact::element);
            added != std::end(kAddedContacts))
            AddNewContact(added->type);
    } else if (action == ControllerActionType::ShowAddMenu) {
        MenuCommands commands;
        CollectAddCommands(commands);
        ShowPopupMenu(L"_add", commands);
    } else {
        ItemController::RunAction(element, action);
    }
}

void Controller<ContactGroup>::AddNewContact(ContactType type) {
    if (auto contact = AddContact(type, KeepTyped(GetKeeper()->contacts)))
        AddContactItem(std::move(*contact));
}

void Controller<ContactGroup>::AddContactItem(Contact contact) {
    auto& keepers = GetKeeper()->contacts;
    keepers.push_back(MakeAdded(std::move(contact)));
    m_contacts.push_back(std::make_shared<Controller<Contact>>(SharePage(), keepers.back(), *this));
    m_groups.OnContentChanged();
}

void Controller<ContactGroup>::RemoveContact(const Controller<Contact>& contact) {
    RemoveChild(m_contacts, GetKeeper()->contacts, contact);
    m_groups.OnContentChanged();
}

void Controller<ContactGroup>::CollectAddCommands(MenuCommands& commands) const {
    for (const auto& [element, type, kind] : kAddedContacts)
        commands.push_back(MakeCommand(kind, element));
}

std::optional<ContactGroup> Controller<ContactGroup>::RunEditor(bool expanded) const {
    return EditContactGroup(Value(), IsAdded(), expanded, KeepTyped());
}

void Controller<ContactGroup>::Remove() {
    m_groups.RemoveGroup(*this);
}

// A branch's groups

Controller<ContactGroups>::Controller(std::shared_ptr<CardPage> page, KeeperPtr<ContactGroups> keeper,
                                      Controller<Branch>& branch)
    : CardController(std::move(page)), m_keeper(std::move(keeper)), m_branch(branch) {
    const auto& groups = m_keeper->items;
    const bool isAlone = groups.size() == 1 && groups.front()->value.caption.empty();
    for (const auto& group : groups)
        m_groups.push_back(std::make_shared<Controller<ContactGroup>>(SharePage(), group, *this, isAlone));
}

std::wstring Controller<ContactGroups>::MakeHtml() const {
    std::wstring groups;
    for (const auto& group : m_groups)
        groups += group->MakeHtml();
    return MakeDiv({.id = GetElementId(), .classes = L"group"}, MakeDiv({.id = Id(L"_contact_group")}, groups));
}

void Controller<ContactGroups>::RunAction(std::wstring_view, ControllerActionType action) {
    if (action != ControllerActionType::Add)
        return;
    if (auto group = EditContactGroup(std::nullopt, true, true, KeepTyped(m_keeper->items)))
        AddContactGroup(std::move(*group));
}

void Controller<ContactGroups>::AddContactGroup(ContactGroup group) {
    auto& keepers = m_keeper->items;
    keepers.push_back(MakeAdded(std::move(group)));
    m_groups.push_back(std::make_shared<Controller<ContactGroup>>(SharePage(), keepers.back(), *this, false));
    OnContentChanged();
}

void Controller<ContactGroups>::RemoveGroup(const Controller<ContactGroup>& group) {
    RemoveChild(m_groups, m_keeper->items, group);
    OnContentChanged();
}

void Controller<ContactGroups>::OnContentChanged() const {
    m_branch.OnContentChanged();
}

void Controller<ContactGroups>::CollectAddCommands(MenuCommands& commands) const {
    const auto* first = GetFirst();
    if (first && first->IsAlone())
        first->CollectAddCommands(commands);
    else if (first)
        commands.push_back(MakeCommand(AddItemKind::ContactGroup, L"_add_contact_group"));
}

} // namespace Feedback
