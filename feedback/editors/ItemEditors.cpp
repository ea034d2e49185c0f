#include "feedback/editors/ItemEditors.h"

#include "core/text/StringResource.h"
#include "feedback/editors/SubDialogPayment.h"
#include "feedback/editors/SubDialogs.h"

namespace Feedback {
namespace {

/// Of an editor: its title, and its icon.
struct Face {
    UINT title;
    int icon;
};

constexpr Face kOrganization{864, 848};
constexpr Face kBranch{862, 843};
constexpr Face kContactGroup{865, 845};
constexpr Face kHours{867, 851};
constexpr Face kPaymentTypes{869, 849};

constexpr UINT kTextLeaveComment = 718;
constexpr UINT kTextDescribeError = 980;
constexpr UINT kTextAdd = 853;
constexpr UINT kTextNewGroupHint = 866;
constexpr UINT kTextNewHoursHint = 868;
constexpr UINT kTextNewPaymentHint = 870;
constexpr UINT kTextDescription = 871;
constexpr UINT kTextName = 877;
constexpr UINT kTextGroupNameHint = 878;

std::wstring MakeEditorTitle(UINT caption, const std::wstring& value = {}) {
    return LoadStringResource(caption) + (value.empty() ? L"" : L": " + value);
}

std::wstring CommentHint(bool addedByUser) {
    return LoadStringResource(addedByUser ? kTextLeaveComment : kTextDescribeError);
}

/// The fields edit the same item.
template <class T>
std::optional<T> Run(T& item, EditorParams params, std::unique_ptr<FeedbackSubDialogBase> fields) {
    FeedbackMainEditor editor(std::move(params), item.comment, std::move(fields));
    return editor.Run() ? std::optional(std::move(item)) : std::nullopt;
}

std::unique_ptr<FeedbackSubDialogBase> MakeNameField(std::wstring hint, std::wstring& name) {
    return std::make_unique<EditBoxesSubDialog>(
        std::vector<EditBoxesSubDialog::EditBox>{{LoadStringResource(kTextName), std::move(hint), &name}});
}

// Contacts

struct ContactTexts {
    Face face;
    UINT label;
    UINT hint;
    UINT descriptionHint;
};

/// By type; a phone's fields are its own.
constexpr ContactTexts kContactTexts[] = {
    {{854, 850}, 0, 0, 0},        // phone
    {{854, 850}, 0, 0, 0},        // fax
    {{856, 846}, 886, 887, 888},  // site
    {{858, 844}, 879, 880, 881},  // e-mail
    {{847, 1043}, 850, 857, 861}, // ICQ
    {{848, 1044}, 851, 859, 863}, // Jabber
    {{849, 1045}, 855, 860, 889}, // Skype
};

std::unique_ptr<FeedbackSubDialogBase> MakeContactFields(const ContactTexts& texts, Contact& contact) {
    if (contact.type == ContactType::Phone || contact.type == ContactType::Fax)
        return std::make_unique<SubDialogPhone>(contact);
    return std::make_unique<EditBoxesSubDialog>(std::vector<EditBoxesSubDialog::EditBox>{
        {LoadStringResource(texts.label), LoadStringResource(texts.hint), &contact.value, 0},
        {LoadStringResource(kTextDescription), LoadStringResource(texts.descriptionHint), &contact.description, 1}});
}

std::optional<Contact> EditContact(Contact contact, bool isNew, bool addedByUser, bool expanded) {
    const ContactTexts& texts = kContactTexts[static_cast<std::size_t>(contact.type)];
    return Run(contact,
               {.title = MakeEditorTitle(texts.face.title, contact.value),
                .hint = CommentHint(addedByUser),
                .icon = texts.face.icon,
                .okText = isNew ? LoadStringResource(kTextAdd) : std::wstring(),
                .expanded = expanded},
               MakeContactFields(texts, contact));
}

} // namespace

std::optional<Organization> EditOrganization(const Organization& item, bool addedByUser, bool expanded) {
    Organization copy = item;
    return Run(copy,
               {.title = MakeEditorTitle(kOrganization.title, item.caption),
                .hint = CommentHint(addedByUser),
                .icon = kOrganization.icon,
                .expanded = expanded},
               MakeNameField(L"Название компании", copy.caption));
}

std::optional<Branch> EditBranch(BaseViewThreadContext& context, const std::optional<Branch>& item, bool addedByUser,
                                 bool expanded) {
    Branch copy = item.value_or(Branch());
    return Run(copy,
               {.title = MakeEditorTitle(kBranch.title, copy.address),
                .hint = CommentHint(addedByUser || !item),
                .icon = kBranch.icon,
                .expanded = expanded},
               std::make_unique<SubDialogBranch>(context, copy));
}

std::optional<ContactGroup> EditContactGroup(const std::optional<ContactGroup>& item, bool addedByUser, bool expanded) {
    ContactGroup copy = item.value_or(ContactGroup());
    return Run(copy,
               {.title = MakeEditorTitle(kContactGroup.title, copy.caption),
                .hint = item ? CommentHint(addedByUser) : LoadStringResource(kTextNewGroupHint),
                .icon = kContactGroup.icon,
                .okText = item ? std::wstring() : LoadStringResource(kTextAdd),
                .expanded = expanded},
               MakeNameField(LoadStringResource(kTextGroupNameHint), copy.caption));
}

std::optional<Hours> EditHours(const std::optional<Hours>& item) {
    Hours copy = item.value_or(Hours());
    return Run(copy,
               {.title = MakeEditorTitle(kHours.title),
                .hint = LoadStringResource(item ? kTextDescribeError : kTextNewHoursHint),
                .icon = kHours.icon},
               nullptr);
}

std::optional<PaymentTypes> EditPaymentTypes(BaseViewThreadContext& context, const std::optional<PaymentTypes>& item,
                                             bool addedByUser, bool expanded) {
    PaymentTypeList types = MakePaymentTypeList(context);
    if (types.empty())
        return std::nullopt;

    PaymentTypes copy = item.value_or(PaymentTypes());
    return Run(copy,
               {.title = MakeEditorTitle(kPaymentTypes.title),
                .hint = copy.types.empty() ? LoadStringResource(kTextNewPaymentHint) : CommentHint(addedByUser),
                .icon = kPaymentTypes.icon,
                .expanded = expanded},
               std::make_unique<SubDialogPayment>(copy, std::move(types)));
}

std::optional<Contact> EditExistingContact(const Contact& contact, bool addedByUser, bool expanded) {
    return EditContact(contact, false, addedByUser, expanded);
}

std::optional<Contact> AddContact(ContactType type) {
    return EditContact({.type = type}, true, true, true);
}

} // namespace Feedback
