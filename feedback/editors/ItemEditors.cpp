#include "feedback/editors/ItemEditors.h"

#include "core/text/StringResource.h"
#include "feedback/editors/SubDialogPayment.h"
#include "feedback/editors/SubDialogs.h"
#include "strings/FeedbackCardText.h"
#include "strings/FeedbackEditorText.h"

namespace Feedback {
namespace {

/// Of an editor: its title, and its icon.
struct Face {
    UINT title;
    int icon;
};

constexpr Face kOrganization{FeedbackEditorText::kOrganisation, 848};
constexpr Face kBranch{FeedbackEditorText::kBranch, 843};
constexpr Face kContactGroup{FeedbackCardText::kContactGroup, 845};
constexpr Face kHours{FeedbackCardText::kHoursHeading, 851};
constexpr Face kPaymentTypes{FeedbackEditorText::kPaymentTypes, 849};

std::wstring MakeEditorTitle(UINT caption, const std::wstring& value = {}) {
    return LoadStringResource(caption) + (value.empty() ? L"" : L": " + value);
}

std::wstring CommentHint(bool addedByUser) {
    return LoadStringResource(addedByUser ? FeedbackEditorText::kLeaveComment : FeedbackEditorText::kDescribeError);
}

/// The fields edit the same item.
template <class T>
std::optional<T> Run(T& item, EditorParams params, std::unique_ptr<FeedbackSubDialogBase> fields,
                     const OnTyped<T>& onTyped) {
    const T before = item;
    T told = item;
    const auto tell = [&](const T& typed) {
        if (typed == told)
            return;
        told = typed;
        if (onTyped)
            onTyped(typed == before ? nullptr : &typed);
    };
    params.onTyped = [&] {
        tell(item);
        item = before;
    };
    FeedbackMainEditor editor(std::move(params), item.comment, std::move(fields));
    if (editor.Run())
        return std::move(item);
    tell(before);
    return std::nullopt;
}

std::unique_ptr<FeedbackSubDialogBase> MakeNameField(std::wstring hint, std::wstring& name) {
    return std::make_unique<EditBoxesSubDialog>(std::vector<EditBoxesSubDialog::EditBox>{
        {LoadStringResource(FeedbackEditorText::kGroupName), std::move(hint), &name}});
}

// Contacts

struct ContactTexts {
    Face face;
    UINT label;
    UINT hint;
    UINT descriptionHint;
};

/// By ContactType; a phone's fields are its own.
constexpr ContactTexts kContactTexts[] = {
    {{FeedbackEditorText::kPhone, 850}, 0, 0, 0},
    {{FeedbackEditorText::kPhone, 850}, 0, 0, 0},
    {{FeedbackEditorText::kSite, 846},
     FeedbackEditorText::kSiteAddress,
     FeedbackEditorText::kSiteAddressHint,
     FeedbackEditorText::kSiteHint},
    {{FeedbackEditorText::kEmail, 844},
     FeedbackEditorText::kEmailAddress,
     FeedbackEditorText::kEmailAddressHint,
     FeedbackEditorText::kEmailHint},
    {{FeedbackEditorText::kIcq, 1043},
     FeedbackEditorText::kIcqNumber,
     FeedbackEditorText::kIcqNumberHint,
     FeedbackEditorText::kIcqHint},
    {{FeedbackEditorText::kJabber, 1044},
     FeedbackEditorText::kJabberAddress,
     FeedbackEditorText::kJabberAddressHint,
     FeedbackEditorText::kJabberHint},
    {{FeedbackEditorText::kSkype, 1045},
     FeedbackEditorText::kSkypeAddress,
     FeedbackEditorText::kSkypeAddressHint,
     FeedbackEditorText::kSkypeHint},
};

std::unique_ptr<FeedbackSubDialogBase> MakeContactFields(const ContactTexts& texts, Contact& contact) {
    if (IsPhone(contact))
        return std::make_unique<SubDialogPhone>(contact);
    return std::make_unique<EditBoxesSubDialog>(std::vector<EditBoxesSubDialog::EditBox>{
        {LoadStringResource(texts.label), LoadStringResource(texts.hint), &contact.value, 0},
        {LoadStringResource(FeedbackEditorText::kDescription), LoadStringResource(texts.descriptionHint),
         &contact.description, 1}});
}

std::optional<Contact> EditContact(Contact contact, bool isNew, bool addedByUser, bool expanded,
                                   const OnTyped<Contact>& onTyped) {
    const ContactTexts& texts = kContactTexts[static_cast<std::size_t>(contact.type)];
    return Run(contact,
               {.title = MakeEditorTitle(texts.face.title, contact.value),
                .hint = CommentHint(addedByUser),
                .icon = texts.face.icon,
                .okText = isNew ? LoadStringResource(FeedbackCardText::kAdd) : std::wstring(),
                .expanded = expanded},
               MakeContactFields(texts, contact), onTyped);
}

} // namespace

std::optional<Organization> EditOrganization(const Organization& item, bool addedByUser, bool expanded,
                                             const OnTyped<Organization>& onTyped) {
    Organization copy = item;
    return Run(copy,
               {.title = MakeEditorTitle(kOrganization.title, item.caption),
                .hint = CommentHint(addedByUser),
                .icon = kOrganization.icon,
                .expanded = expanded},
               MakeNameField(L"Название компании", copy.caption), onTyped);
}

std::optional<Branch> EditBranch(BaseViewThreadContext& context, const std::optional<Branch>& item, bool addedByUser,
                                 bool expanded, const OnTyped<Branch>& onTyped) {
    Branch copy = item.value_or(Branch());
    return Run(copy,
               {.title = MakeEditorTitle(kBranch.title, copy.address),
                .hint = CommentHint(addedByUser || !item),
                .icon = kBranch.icon,
                .expanded = expanded},
               std::make_unique<SubDialogBranch>(context, copy), onTyped);
}

std::optional<ContactGroup> EditContactGroup(const std::optional<ContactGroup>& item, bool addedByUser, bool expanded,
                                             const OnTyped<ContactGroup>& onTyped) {
    ContactGroup copy = item.value_or(ContactGroup());
    return Run(copy,
               {.title = MakeEditorTitle(kContactGroup.title, copy.caption),
                .hint = item ? CommentHint(addedByUser) : LoadStringResource(FeedbackEditorText::kNewGroupHint),
                .icon = kContactGroup.icon,
                .okText = item ? std::wstring() : LoadStringResource(FeedbackCardText::kAdd),
                .expanded = expanded},
               MakeNameField(LoadStringResource(FeedbackEditorText::kGroupNameHint), copy.caption), onTyped);
}

std::optional<Hours> EditHours(const std::optional<Hours>& item, const OnTyped<Hours>& onTyped) {
    Hours copy = item.value_or(Hours());
    return Run(
        copy,
        {.title = MakeEditorTitle(kHours.title),
         .hint = LoadStringResource(item ? FeedbackEditorText::kDescribeError : FeedbackEditorText::kNewHoursHint),
         .icon = kHours.icon},
        nullptr, onTyped);
}

std::optional<PaymentTypes> EditPaymentTypes(City& city, const std::optional<PaymentTypes>& item, bool addedByUser,
                                             bool expanded, const OnTyped<PaymentTypes>& onTyped) {
    PaymentTypeList types = MakePaymentTypeList(city);
    if (types.empty())
        return std::nullopt;

    PaymentTypes copy = item.value_or(PaymentTypes());
    return Run(copy,
               {.title = MakeEditorTitle(kPaymentTypes.title),
                .hint = copy.types.empty() ? LoadStringResource(FeedbackEditorText::kNewPaymentHint)
                                           : CommentHint(addedByUser),
                .icon = kPaymentTypes.icon,
                .expanded = expanded},
               std::make_unique<SubDialogPayment>(copy, std::move(types)), onTyped);
}

std::optional<Contact> EditExistingContact(const Contact& contact, bool addedByUser, bool expanded,
                                           const OnTyped<Contact>& onTyped) {
    return EditContact(contact, false, addedByUser, expanded, onTyped);
}

std::optional<Contact> AddContact(ContactType type, const OnTyped<Contact>& onTyped) {
    return EditContact({.type = type}, true, true, true, onTyped);
}

} // namespace Feedback
