#include "feedback/card/CardXml.h"

#include "core/text/Escaping.h"
#include "feedback/card/CardMarkup.h"
#include "feedback/sending/XmlFragment.h"

#include <algorithm>
#include <ostream>

namespace Feedback {
namespace {

std::wstring TextElement(std::wstring_view name, std::wstring_view text) {
    return MakeElement(name, XmlEscape(text));
}

/// An element that wraps those of a list's items.
template <class T>
std::wstring ListElement(std::wstring_view name, const KeeperList<T>& items,
                         std::wstring (*writeItem)(const Keeper<T>& item)) {
    std::wstring content;
    for (const auto& item : items)
        content += writeItem(*item);
    return MakeElement(name, content);
}

template <class T>
bool IsUpdated(const Keeper<T>& item) {
    return item.existing && item.state == ChangeState::Updated;
}

std::wstring WriteRubricXml(const Keeper<OrganizationRubric>& rubric) {
    const std::int32_t id = rubric.value.stable_id;
    return WriteChangeStatus(L"rubric", rubric.state, XmlEscape(rubric.value.name),
                             id != 0 ? MakeNumberAttribute(L"stable_id", id) : std::wstring());
}

std::wstring WriteRubricsXml(const Keeper<OrganizationRubrics>& rubrics) {
    return MakeElement(L"rubrics", TextElement(L"description", rubrics.value.comment) +
                                       ListElement(L"rubric_list", rubrics.items, WriteRubricXml));
}

std::wstring_view ContactTypeWord(ContactType type) {
    constexpr std::wstring_view kWords[] = {L"phone", L"fax", L"site", L"email", L"icq", L"jabber", L"skype"};
    return kWords[static_cast<std::size_t>(type)];
}

std::wstring WriteContactXml(const Keeper<Contact>& contact) {
    const auto& [comment, type, value, additional, description] = contact.value;
    std::wstring content = TextElement(L"comment", comment) + TextElement(L"value", value) +
                           TextElement(L"description", description) + MakeElement(L"type", ContactTypeWord(type)) +
                           TextElement(L"additional", additional);
    if (IsUpdated(contact)) {
        const Contact& old = contact.old_value;
        content +=
            MakeElement(L"old_data", TextElement(L"value", old.value) + TextElement(L"description", old.description) +
                                         TextElement(L"additional", old.additional) +
                                         MakeElement(L"type", ContactTypeWord(old.type)));
    }
    return WriteChangeStatus(IsPhone(contact.value) ? L"phone" : L"eaddr", contact.state, content);
}

std::wstring WriteContactGroupXml(const Keeper<ContactGroup>& group) {
    std::wstring content = TextElement(L"comment", group.value.comment) + TextElement(L"caption", group.value.caption);
    if (IsUpdated(group))
        content += MakeElement(L"old_data", TextElement(L"caption", group.old_value.caption));
    if (group.state != ChangeState::Deleted)
        content += ListElement(L"contact_list", group.contacts, WriteContactXml);
    return WriteChangeStatus(L"contact_group", group.state, content);
}

/// The schedule is XML itself, but only a document may begin with a declaration.
std::wstring_view WithoutDeclaration(std::wstring_view schedule) {
    constexpr std::wstring_view kStart = L"<?xml";
    constexpr std::wstring_view kEnd = L"?>";
    const std::size_t start = schedule.find_first_not_of(L"\xFEFF \t\r\n");
    if (start == schedule.npos || !schedule.substr(start).starts_with(kStart))
        return schedule;
    const std::size_t end = schedule.find(kEnd, start);
    return end == schedule.npos ? std::wstring_view() : schedule.substr(end + kEnd.size());
}

/// Of the hours themselves the user corrects nothing, but describes what is wrong.
std::wstring WriteScheduleXml(const Keeper<Hours>& hours) {
    std::wstring content = TextElement(L"comment", hours.value.comment);
    if (IsUpdated(hours))
        content += MakeElement(
            L"old_data", TextElement(L"work_comment", hours.old_value.work_comment) +
                             MakeElement(L"schedule", FragmentOrText(WithoutDeclaration(hours.old_value.schedule))));
    return WriteChangeStatus(L"schedule", hours.state, content);
}

std::wstring WriteTypeListXml(std::vector<std::wstring> current, std::vector<std::wstring> loaded) {
    std::ranges::sort(current);
    std::ranges::sort(loaded);
    std::wstring content;
    const auto write = [&](const std::wstring& type, ChangeState state) {
        content += WriteChangeStatus(L"type", state, XmlEscape(type));
    };
    auto next = current.begin();
    auto old = loaded.begin();
    while (next != current.end() || old != loaded.end()) {
        if (next == current.end() || (old != loaded.end() && *old < *next))
            write(*old++, ChangeState::Deleted);
        else if (old == loaded.end() || *next < *old)
            write(*next++, ChangeState::Added);
        else
            write(*next++, ChangeState::NotChanged), ++old;
    }
    return MakeElement(L"type_list", content);
}

std::wstring WritePaymentXml(const Keeper<PaymentTypes>& payment) {
    std::wstring content = TextElement(L"comment", payment.value.comment);
    if (payment.state != ChangeState::Deleted)
        content += WriteTypeListXml(payment.value.types,
                                    payment.existing ? payment.old_value.types : std::vector<std::wstring>());
    return WriteChangeStatus(L"payment", payment.state, content);
}

std::wstring WriteAddressXml(const Branch& branch) {
    return TextElement(L"address", branch.address) + TextElement(L"office", branch.office) +
           TextElement(L"description", branch.description);
}

std::wstring WriteBranchXml(const Keeper<Branch>& branch) {
    std::wstring content = TextElement(L"comment", branch.value.comment) + WriteAddressXml(branch.value);
    if (IsUpdated(branch))
        content += MakeElement(L"old_data", WriteAddressXml(branch.old_value));
    if (branch.state != ChangeState::Deleted) {
        content += WriteRubricsXml(*branch.rubrics);
        content += ListElement(L"contact_group_list", branch.contact_groups->items, WriteContactGroupXml);
        if (branch.hours)
            content += WriteScheduleXml(*branch.hours);
        if (branch.payment_types)
            content += WritePaymentXml(*branch.payment_types);
    }
    return WriteChangeStatus(L"branch", branch.state, content);
}

} // namespace

std::wostream& WriteOrgXml(std::wostream& out, const Keeper<Organization>& organization) {
    const Organization& value = organization.value;
    std::wstring content = TextElement(L"comment", value.comment) + TextElement(L"caption", value.caption);
    if (organization.existing && organization.state != ChangeState::NotChanged)
        content += MakeElement(L"old_data", TextElement(L"caption", organization.old_value.caption));
    if (organization.state != ChangeState::Deleted) {
        content += WriteRubricsXml(*organization.rubrics);
        content += ListElement(L"branch_list", organization.branches->items, WriteBranchXml);
    }
    return out << WriteChangeStatus(L"org", organization.state, content,
                                    organization.existing ? MakeNumberAttribute(L"stable_id", value.stable_id)
                                                          : std::wstring());
}

} // namespace Feedback
