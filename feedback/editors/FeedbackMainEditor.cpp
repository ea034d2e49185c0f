#include "feedback/editors/FeedbackMainEditor.h"

#include "core/dialogs/CImageHyperLink.h"
#include "core/dialogs/DialogItems.h"
#include "core/drawing/WindowPainting.h"
#include "core/text/StringResource.h"
#include "feedback/drafts/Draft.h"
#include "feedback/editors/AskToSave.h"
#include "platform/Rect.h"
#include "platform/windows/Input.h"
#include "platform/windows/ListView.h"
#include "platform/windows/WindowIcons.h"
#include "strings/FeedbackEditorText.h"
#include "ui/frame/VeskPaintManager.h"

namespace Feedback {
namespace {

constexpr int kIcon = 1153;
constexpr int kComment = 1154;
constexpr int kLink = 1155;

constexpr UINT_PTR kTypingTimer = 1;

// In dialog units
constexpr int kFieldsTop = 43;
constexpr int kLinkHeight = 10;
constexpr int kGap = 9;
constexpr int kButtonHeight = 14;
constexpr int kMargin = 7;

bool IsChangeOfField(UINT message, WPARAM wParam, LPARAM lParam) {
    return message == WM_UPDATE_OK_STATE || (message == WM_COMMAND && HIWORD(wParam) == EN_CHANGE) ||
           (message == WM_NOTIFY && reinterpret_cast<const NMHDR*>(lParam)->code == LVN_ITEMCHANGED);
}

} // namespace

FeedbackMainEditor::FeedbackMainEditor(EditorParams params, std::wstring& comment,
                                       std::unique_ptr<FeedbackSubDialogBase> fields)
    : m_params(std::move(params)), m_comment(comment), m_fields(std::move(fields)),
      m_fieldItems(m_fields ? m_fields->MakeItems() : std::vector<DialogItem>()) {}

FeedbackMainEditor::~FeedbackMainEditor() = default;

bool FeedbackMainEditor::Run() {
    DoModal();
    return m_changed;
}

int FeedbackMainEditor::GetButtonTop() const {
    int bottom = m_fieldItems.empty() ? 0 : kLinkHeight;
    if (m_params.expanded)
        for (const DialogItem& item : m_fieldItems)
            bottom = std::max(bottom, item.y + item.height);
    return kFieldsTop + bottom + kGap;
}

DialogTemplate FeedbackMainEditor::GetTemplate() const {
    using namespace DialogItems;
    const int buttons = GetButtonTop();
    DialogTemplate result{
        .caption = m_params.title,
        .width = 262,
        .height = buttons + kButtonHeight + kMargin,
        .items = {Label(kIcon, {}, {kLabelLeft, 7, 32, 30}, SS_ICON),
                  Edit(kComment, {kFieldLeft, 7, kFieldRight - kFieldLeft, 30}, ES_MULTILINE | ES_WANTRETURN),
                  Hidden(Label(kLink, LoadStringResource(FeedbackEditorText::kKnowHowItShouldBe),
                               {130, kFieldsTop, 124, kLinkHeight}, SS_RIGHT))}};
    for (DialogItem item : m_fieldItems) {
        item.y += kFieldsTop;
        result.items.push_back(std::move(item));
    }
    result.items.push_back(
        Button(IDOK, m_params.okText.empty() ? LoadStringResource(FeedbackEditorText::kOk) : m_params.okText,
               {147, buttons, 50, kButtonHeight}));
    result.items.push_back(
        Button(IDCANCEL, LoadStringResource(FeedbackEditorText::kCancel), {204, buttons, 50, kButtonHeight}));
    return result;
}

bool FeedbackMainEditor::OnInitDialog() {
    SendMessageW(Item(kIcon), STM_SETIMAGE, 0, reinterpret_cast<LPARAM>(LoadSharedIcon(nullptr, m_params.icon)));
    SetText(kComment, m_comment);
    SendMessageW(Item(kComment), EM_SETCUEBANNER, TRUE, reinterpret_cast<LPARAM>(m_params.hint.c_str()));
    SendMessageW(Item(kComment), EM_SETSEL, 0, -1);
    SendMessageW(Item(kComment), EM_SCROLLCARET, 0, 0);

    if (m_fields) {
        m_fields->OnInitDialog(Handle());
        m_link = std::make_unique<VeskUtil::CImageHyperLink>();
        m_link->SubclassCommandLink(Item(kLink), [this] { Expand(); });
        const COLORREF accent = GetVeskPaintManager().GetColours().accent;
        m_link->SetColors(accent, accent);
        m_link->SetHoverColor(accent);
        ShowFields(m_params.expanded);
    }
    UpdateOkState();
    SetTimer(Handle(), kTypingTimer, kSavingInterval, nullptr);

    if (!m_params.expanded)
        SetFocus(Item(kComment));
    return false;
}

void FeedbackMainEditor::ShowFields(bool shown) {
    ShowWindow(Item(kLink), shown ? SW_HIDE : SW_SHOW);
    for (const DialogItem& item : m_fieldItems)
        ShowWindow(Item(item.id), shown ? SW_SHOW : SW_HIDE);
    if (!shown)
        return;
    const HWND first = GetNextDlgTabItem(Handle(), Item(kComment), FALSE);
    SendMessageW(first, EM_SETSEL, 0, -1);
    SetFocus(first);
}

void FeedbackMainEditor::Expand() {
    const int before = GetButtonTop();
    m_params.expanded = true;
    RECT growth{0, 0, 0, GetButtonTop() - before};
    MapDialogRect(Handle(), &growth);

    RECT window = WindowRectOf(Handle());
    window.bottom += growth.bottom;
    MoveWindowTo(Handle(), window);
    for (const int id : {IDOK, IDCANCEL}) {
        RECT button = ItemRect(id);
        OffsetRect(&button, 0, growth.bottom);
        MoveWindowTo(Item(id), button);
    }
    ShowFields(true);
}

void FeedbackMainEditor::UpdateOkState() {
    EnableItems({IDOK}, !GetText(kComment).empty() || (m_fields && m_fields->HasContent()));
}

INT_PTR FeedbackMainEditor::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (IsChangeOfField(message, wParam, lParam))
        UpdateOkState();
    // Escape and the close box, but not the button
    if (message == WM_COMMAND && LOWORD(wParam) == IDCANCEL && !lParam) {
        AskToClose();
        return TRUE;
    }
    if (message == WM_TIMER && wParam == kTypingTimer) {
        TellWhatIsTyped();
        return TRUE;
    }
    if (message == WM_DESTROY) {
        if (!m_answered)
            TakeOver();
        // When the view is closing, the fields must not outlive it until the dialog's loop has ended.
        m_fields.reset();
    }
    return ModalDialog::OnMessage(message, wParam, lParam);
}

void FeedbackMainEditor::OnOK() {
    m_answered = true;
    TakeOver();
    EndDialog(IDOK);
}

void FeedbackMainEditor::OnCancel() {
    m_answered = true;
    m_changed = false;
    EndDialog(IDCANCEL);
}

void FeedbackMainEditor::AskToClose() {
    TakeOver();
    const int answer = m_changed ? AskToSave(Handle()) : IDNO;
    // The city may have closed meanwhile.
    if (answer == IDYES && Handle())
        OnOK();
    else if (answer == IDNO && Handle())
        OnCancel();
}

void FeedbackMainEditor::TellWhatIsTyped() {
    TakeOver();
    m_params.onTyped();
    m_changed = false;
}

void FeedbackMainEditor::TakeOver() {
    // What could not be confirmed is no correction.
    if (!IsWindowEnabled(Item(IDOK)))
        return;
    std::wstring comment = GetText(kComment);
    if (comment != m_comment && comment != LoadStringResource(FeedbackEditorText::kCommentHint)) {
        m_comment = std::move(comment);
        m_changed = true;
    }
    if (m_fields && m_fields->Apply())
        m_changed = true;
}

} // namespace Feedback
