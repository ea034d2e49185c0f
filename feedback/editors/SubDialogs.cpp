#include "feedback/editors/SubDialogs.h"

#include "core/dialogs/DialogItems.h"
#include "core/text/StringResource.h"
#include "platform/windows/Input.h"
#include "strings/FeedbackEditorText.h"
#include "ui/search/advanced/SuggestingEditors.h"
#include "ui/search/items/MainGroupItems.h"

namespace Feedback {
namespace {

constexpr int kFirstLabel = 1159;
constexpr int kFax = 1139;

// In dialog units
constexpr int kRowHeight = 13;
constexpr int kRowDistance = 17;
constexpr int kFaxLeft = 218;
constexpr int kPhoneGap = 6;
constexpr int kAdditionalLeft = (kFieldLeft + kFaxLeft) / 2;

} // namespace

// Fields for texts

std::vector<DialogItem> EditBoxesSubDialog::MakeItems() const {
    using namespace DialogItems;
    std::vector<DialogItem> items;
    for (int i = 0; const EditBox& box : m_boxes) {
        const int top = box.row * kRowDistance;
        if (!box.label.empty())
            items.push_back(Label(kFirstLabel + i, box.label, {kLabelLeft, top, kFieldLeft - kLabelLeft, kRowHeight},
                                  SS_CENTERIMAGE));
        items.push_back(Edit(kFirstBox + i, {box.left, top, box.right - box.left, kRowHeight}));
        ++i;
    }
    return items;
}

void EditBoxesSubDialog::OnInitDialog(HWND editor) {
    m_editor = editor;
    for (int id = kFirstBox; const EditBox& box : m_boxes) {
        SetDlgItemTextW(editor, id, box.text->c_str());
        SendDlgItemMessageW(editor, id++, EM_SETCUEBANNER, 0, reinterpret_cast<LPARAM>(box.hint.c_str()));
    }
}

std::wstring EditBoxesSubDialog::GetText(std::size_t box) const {
    return GetDlgItemTextW(m_editor, kFirstBox + static_cast<int>(box));
}

bool EditBoxesSubDialog::HasContent() const {
    for (std::size_t i = 0; i < m_boxes.size(); ++i)
        if (!GetText(i).empty())
            return true;
    return false;
}

bool EditBoxesSubDialog::Apply() {
    bool changed = false;
    for (std::size_t i = 0; i < m_boxes.size(); ++i) {
        std::wstring text = GetText(i);
        changed |= text != *m_boxes[i].text;
        *m_boxes[i].text = std::move(text);
    }
    return changed;
}

// Branch

class SubDialogBranch::AddressSearchCtrl final : public SuggestingEditor {
public:
    explicit AddressSearchCtrl(const Site& site)
        : SuggestingEditor(site, FeedbackEditorText::kAddressHint, {"street", "address_elem"}, true) {
        GetBehavior()->SetOptions(kFreeAddressField);
    }

    EditorKind GetKind() const override { return EditorKind::Location; }

    void RegisterResultKinds() override {
        RegisterKind<MainGroupMapItem>("street");
        RegisterKind<MainGroupMapItem>("address_elem");
    }
};

SubDialogBranch::SubDialogBranch(BaseViewThreadContext& context, Branch& branch)
    : EditBoxesSubDialog({{LoadStringResource(FeedbackEditorText::kAddress), {}, &branch.address, 0},
                          {LoadStringResource(FeedbackEditorText::kOffice),
                           LoadStringResource(FeedbackEditorText::kOfficeHint), &branch.office, 1},
                          {LoadStringResource(FeedbackEditorText::kDescription),
                           LoadStringResource(FeedbackEditorText::kBranchHint), &branch.description, 2}}),
      m_context(context), m_branch(branch) {}

SubDialogBranch::~SubDialogBranch() = default;

void SubDialogBranch::OnInitDialog(HWND editor) {
    EditBoxesSubDialog::OnInitDialog(editor);
    m_address = std::make_unique<AddressSearchCtrl>(SuggestingEditor::Site{m_context, *this, Item(kFirstBox)});
    m_address->SetText(m_branch.address);
    m_address->GetBehavior()->CancelQuery();
    // In a city without streets it is a field like any other.
    EnableWindow(Item(kFirstBox), TRUE);
}

std::wstring SubDialogBranch::GetText(std::size_t box) const {
    return box == 0 && m_address ? m_address->GetText() : EditBoxesSubDialog::GetText(box);
}

void SubDialogBranch::UpdateButtons() {
    PostMessageW(GetParent(Item(kFirstBox)), WM_UPDATE_OK_STATE, 0, 0);
}

// Phone

SubDialogPhone::SubDialogPhone(Contact& phone)
    : EditBoxesSubDialog(
          {{LoadStringResource(FeedbackEditorText::kPhone), LoadStringResource(FeedbackEditorText::kPhoneHint),
            &phone.value, 0, kFieldLeft, kAdditionalLeft - kPhoneGap},
           {{},
            LoadStringResource(FeedbackEditorText::kExtensionHint),
            &phone.additional,
            0,
            kAdditionalLeft,
            kFaxLeft - kPhoneGap},
           {LoadStringResource(FeedbackEditorText::kDescription),
            LoadStringResource(FeedbackEditorText::kPhoneDescriptionHint), &phone.description, 1}}),
      m_phone(phone) {}

std::vector<DialogItem> SubDialogPhone::MakeItems() const {
    auto items = EditBoxesSubDialog::MakeItems();
    items.insert(items.end() - 2, DialogItems::CheckBox(kFax, LoadStringResource(FeedbackEditorText::kFax),
                                                        {kFaxLeft, 0, kFieldRight - kFaxLeft, kRowHeight}));
    return items;
}

void SubDialogPhone::OnInitDialog(HWND editor) {
    EditBoxesSubDialog::OnInitDialog(editor);
    CheckDlgButton(editor, kFax, m_phone.type == ContactType::Fax ? BST_CHECKED : BST_UNCHECKED);
}

bool SubDialogPhone::Apply() {
    const bool isFax = SendMessageW(Item(kFax), BM_GETCHECK, 0, 0) == BST_CHECKED;
    const ContactType before = std::exchange(m_phone.type, isFax ? ContactType::Fax : ContactType::Phone);
    return EditBoxesSubDialog::Apply() || m_phone.type != before;
}

} // namespace Feedback
