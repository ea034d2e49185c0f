#include "feedback/map/FeedbackMapErrorEditor.h"

#include "app/view/BaseViewThreadContext.h"
#include "city/City.h"
#include "core/drawing/WindowPainting.h"
#include "core/text/StringResource.h"
#include "feedback/map/DialogLook.h"
#include "feedback/map/MapErrorHandlerRegistry.h"
#include "feedback/map/MapErrorMarkerHolder.h"
#include "feedback/map/MapErrorSubDialogs.h"
#include "feedback/map/ReportedPlace.h"
#include "map/ui/MapView.h"
#include "platform/windows/ComboBox.h"
#include "platform/windows/Input.h"
#include "platform/windows/WindowIcons.h"
#include "strings/MapErrorText.h"
#include "ui/frame/VeskPaintManager.h"

namespace Feedback {
namespace {

constexpr int kPicture = 1195;
constexpr int kLegendMark = 1210;
constexpr int kLegend = 1211;
constexpr int kTitle = 1212;
constexpr int kKindMark = 1213;
constexpr int kKindLabel = 1214;
constexpr int kKind = 1215;
constexpr int kSubDialogArea = 1216;
constexpr int kDescriptionMark = 1217;
constexpr int kDescriptionLabel = 1218;
constexpr int kDescription = 1219;

constexpr int kEditorPicture = 909;

constexpr UINT_PTR kKeepingTimer = 1;
constexpr UINT kKeepingInterval = 3000;

DialogTemplate MakeTemplate() {
    using namespace DialogItems;
    DialogItem legend = Label(kLegend, LoadStringResource(MapErrorText::kRequiredFields), {15, 35, 179, 9});
    legend.style |= WS_DISABLED;
    return {.style = WS_CHILD | DS_CONTROL,
            .width = 201,
            .height = 217,
            .items = {Label(kPicture, {}, {7, 9, 20, 18}, SS_ICON),
                      Label(kTitle, LoadStringResource(MapErrorText::kTitle), {32, 6, 162, 26}),
                      RequiredMark(kLegendMark, 7, 35), legend, RequiredMark(kKindMark, 7, 48),
                      Label(kKindLabel, LoadStringResource(MapErrorText::kKind), {15, 48, 179, 9}),
                      Make(WC_COMBOBOX, kKind, {}, {15, 58, 179, 13}, WS_TABSTOP | CBS_DROPDOWNLIST),
                      Hidden(Make(WC_BUTTON, kSubDialogArea, {}, {0, 74, 201, 68}, BS_GROUPBOX)),
                      RequiredMark(kDescriptionMark, 7, 142), Label(kDescriptionLabel, {}, {15, 142, 179, 9}),
                      Edit(kDescription, {15, 152, 179, 40}, ES_MULTILINE | ES_WANTRETURN | WS_VSCROLL),
                      Button(IDOK, LoadStringResource(MapErrorText::kSend), {15, 198, 50, 14}),
                      Button(IDCANCEL, LoadStringResource(MapErrorText::kCancel), {144, 198, 50, 14})},
            .exStyle = 0};
}

} // namespace

FeedbackMapErrorEditor::FeedbackMapErrorEditor(BaseViewThreadContext& context,
                                               std::shared_ptr<IMapErrorHandler> handler,
                                               std::weak_ptr<IFeedbackMainDlg> host)
    : m_context(context), m_host(std::move(host)), m_handler(std::move(handler)) {}

FeedbackMapErrorEditor::~FeedbackMapErrorEditor() {
    ReleaseHandler();
    Destroy();
}

/// Another page may have the handler next.
void FeedbackMapErrorEditor::ReleaseHandler() {
    KeepPlace();
    if (const auto handler = std::exchange(m_handler, nullptr))
        handler->Deactivate();
}

RECT FeedbackMapErrorEditor::GetProtectedArea() const {
    RECT area = m_protectsMarkers && m_handler ? m_handler->GetMarkerRect() : RECT{};
    if (IsRectEmpty(&area))
        return {};
    POINT origin{};
    ClientToScreen(m_context.GetMapView().Handle(), &origin);
    OffsetRect(&area, origin.x, origin.y);
    return area;
}

void FeedbackMapErrorEditor::Create(HWND parent) {
    if (Handle())
        return;
    if (!VeskModelessDialogBase::Create(MakeTemplate(), parent, nullptr))
        throw Tesvil::exception("can't create the report's page");
    OpenDraft();
}

/// A report on a place comes back with its kind and its markers.
void FeedbackMapErrorEditor::OpenDraft() {
    m_draft = m_handler->OpenDraft();
    m_description.Attach(GetDlgItem(Handle(), kDescription), m_draft);
    const auto place = ReadPlace(m_context.GetCity().GetGeography(), *m_draft);
    if (place) {
        m_handler = m_context.GetFeedbackRepository()->GetMapErrorHandlers().Get(place->type);
        m_handler->SetMarkers(place->markers);
        m_begun = place->begun;
    }
    SelectHandler(std::exchange(m_handler, nullptr), place ? Choice::AsLeft : Choice::Opened);
    m_handler->KeepFields(m_draft);

    if (const auto markers = m_handler->GetMarkers(); !place && !markers.empty()) {
        m_begun = markers.front();
        m_draft->Note(DescribePlace(), ReportedPlace::kPart);
    }
    m_knownPlace = DescribePlace();
    SetTimer(Handle(), kKeepingTimer, kKeepingInterval, nullptr);
}

/// Empty for a route.
std::wstring FeedbackMapErrorEditor::DescribePlace() const {
    const std::vector<jqMap::tagGeoPoint> markers =
        m_handler ? m_handler->GetMarkers() : std::vector<jqMap::tagGeoPoint>();
    if (markers.empty())
        return {};
    return PackPlace(m_context.GetCity().GetGeography(), {m_handler->GetType(), m_begun, markers});
}

void FeedbackMapErrorEditor::KeepPlace() {
    const std::wstring place = DescribePlace();
    if (m_draft && !place.empty() && place != std::exchange(m_knownPlace, place))
        m_draft->Keep(place, ReportedPlace::kPart);
}

bool FeedbackMapErrorEditor::MoveTo(jqMap::tagGeoPoint place) {
    FeedbackRepository* repository = m_context.GetFeedbackRepository();
    if (!repository || !m_handler || !IsWindowVisible(Handle()))
        return false;
    m_description.Save();
    KeepPlace();
    if (!m_draft->HasChanged()) {
        ReleaseHandler();
        return false;
    }

    m_begun = place;
    repository->GetMarkerHolder().SetPosition(place);
    KeepPlace();
    m_protectsMarkers = true;
    if (const auto host = m_host.lock())
        host->UncoverPageArea();
    SetFocus(GetDlgItem(Handle(), kDescription));
    return true;
}

bool FeedbackMapErrorEditor::OnInitDialog() {
    const VeskPaintManager& theme = GetVeskPaintManager();
    SetFonts(Handle(), {kTitle}, theme.GetLargeFont());
    SetFonts(Handle(), {kKindLabel, kDescriptionLabel}, theme.GetBoldFont());
    ShowRequiredMarks(Handle(), {kLegendMark, kKindMark, kDescriptionMark});
    SendDlgItemMessageW(Handle(), kPicture, STM_SETIMAGE, 0,
                        reinterpret_cast<LPARAM>(LoadSharedIcon(nullptr, kEditorPicture)));
    SendDlgItemMessageW(Handle(), kDescription, EM_SETCUEBANNER, 0,
                        reinterpret_cast<LPARAM>(LoadStringResource(MapErrorText::kDescriptionHint).c_str()));
    FillKinds();
    return false;
}

INT_PTR FeedbackMapErrorEditor::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_UPDATE_SEND_STATE: EnableWindow(GetDlgItem(Handle(), IDOK), CanSend()); return TRUE;
    case WM_SET_DESCRIPTION: SetDescription(wParam != 0, reinterpret_cast<const wchar_t*>(lParam)); return TRUE;
    case WM_TIMER: KeepPlace(); return TRUE;
    case WM_COMMAND:
        if (LOWORD(wParam) == IDCANCEL)
            KeepPlace();
        if (IsCancelRefused(m_draft, Handle(), message, wParam, lParam))
            return TRUE;
        if (HIWORD(wParam) == EN_CHANGE)
            PostMessageW(Handle(), WM_UPDATE_SEND_STATE, 0, 0);
        else if (LOWORD(wParam) == kKind && HIWORD(wParam) == CBN_SELENDOK)
            OnKindPicked();
        break;
    case WM_DESTROY:
        ReleaseHandler();
        if (const auto page = std::exchange(m_sendPage, nullptr); page && page->GetWindow())
            DestroyWindow(page->GetWindow());
        return FALSE;
    }
    return VeskModelessDialogBase::OnMessage(message, wParam, lParam);
}

// The kinds

void FeedbackMapErrorEditor::FillKinds() {
    FeedbackRepository* repository = m_context.GetFeedbackRepository();
    for (int type = 0; repository && type <= static_cast<int>(MapErrorType::OtherError); ++type)
        AddKind(*repository->GetMapErrorHandlers().Get(static_cast<MapErrorType>(type)));
}

void FeedbackMapErrorEditor::AddKind(const IMapErrorHandler& handler) {
    const std::wstring caption = LoadStringResource(handler.GetInfo().captionId);
    const LRESULT item =
        SendDlgItemMessageW(Handle(), kKind, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(caption.c_str()));
    SendDlgItemMessageW(Handle(), kKind, CB_SETITEMDATA, item, static_cast<LPARAM>(handler.GetType()));
}

/// A report on a route is no place's, and stays what it is.
void FeedbackMapErrorEditor::ShowKindInList() {
    const auto select = [&] {
        for (LRESULT item = SendDlgItemMessageW(Handle(), kKind, CB_GETCOUNT, 0, 0); item-- > 0;) {
            if (SendDlgItemMessageW(Handle(), kKind, CB_GETITEMDATA, item, 0) ==
                static_cast<LRESULT>(m_handler->GetType())) {
                SendDlgItemMessageW(Handle(), kKind, CB_SETCURSEL, item, 0);
                return true;
            }
        }
        return false;
    };
    if (select())
        return;
    AddKind(*m_handler);
    select();
    EnableWindow(GetDlgItem(Handle(), kKind), FALSE);
}

void FeedbackMapErrorEditor::OnKindPicked() {
    const LRESULT item = SendDlgItemMessageW(Handle(), kKind, CB_GETCURSEL, 0, 0);
    FeedbackRepository* repository = m_context.GetFeedbackRepository();
    if (item == CB_ERR || !repository)
        return;
    m_protectsMarkers = false;
    const auto type = static_cast<MapErrorType>(SendDlgItemMessageW(Handle(), kKind, CB_GETITEMDATA, item, 0));
    SelectHandler(repository->GetMapErrorHandlers().Get(type), Choice::PickedByUser);
}

void FeedbackMapErrorEditor::SelectHandler(std::shared_ptr<IMapErrorHandler> handler, Choice choice) {
    if (m_handler) {
        m_handler->Deactivate();
        if (const auto former = m_handler->GetDialog(Handle()))
            ShowWindow(former->GetWindow(), SW_HIDE);
    }
    m_handler = std::move(handler);
    const auto subDialog = m_handler ? m_handler->GetDialog(Handle()) : nullptr;
    if (!subDialog)
        return;

    ShowSubDialog(subDialog->GetWindow());
    const MapErrorHandlerInfo info = m_handler->GetInfo();
    SetDlgItemTextW(Handle(), kDescriptionLabel, LoadStringResource(info.descriptionLabelId).c_str());
    ShowWindow(GetDlgItem(Handle(), kDescriptionMark), info.descriptionRequired ? SW_SHOW : SW_HIDE);
    ShowKindInList();
    if (choice != Choice::PickedByUser)
        FocusFirstField(subDialog->GetWindow());

    m_handler->Activate(choice == Choice::AsLeft);
    PostMessageW(Handle(), WM_UPDATE_SEND_STATE, 0, 0);
    if (const auto host = m_host.lock())
        host->UncoverPageArea();
}

/// Its fields come first in the tab order, and then the description.
void FeedbackMapErrorEditor::ShowSubDialog(HWND window) {
    const RECT area = RectInParent(GetDlgItem(Handle(), kSubDialogArea));
    SetWindowPos(GetDlgItem(Handle(), kDescription), HWND_TOP, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    SetWindowPos(window, HWND_TOP, area.left, area.top, Width(area), Height(area), SWP_SHOWWINDOW | SWP_NOACTIVATE);
}

void FeedbackMapErrorEditor::FocusFirstField(HWND subDialog) {
    const HWND field = GetNextDlgTabItem(subDialog, nullptr, FALSE);
    SetFocus(field ? field : GetDlgItem(Handle(), kDescription));
}

void FeedbackMapErrorEditor::SetDescription(bool focus, const wchar_t* text) {
    const HWND description = GetDlgItem(Handle(), kDescription);
    if (text) {
        SetWindowTextW(description, text);
        SendMessageW(description, EM_SETSEL, 0, -1);
    }
    if (focus)
        SetFocus(description);
}

// Sending

bool FeedbackMapErrorEditor::CanSend() const {
    const bool isDescribed = !GetDlgItemTextW(Handle(), kDescription).empty();
    return m_handler && (isDescribed || !m_handler->GetInfo().descriptionRequired) && m_handler->IsComplete();
}

void FeedbackMapErrorEditor::Send() {
    const auto host = m_host.lock();
    if (!host || !CanSend())
        return;
    std::wstring report = m_handler->MakeXml(GetDlgItemTextW(Handle(), kDescription));
    m_handler->Deactivate();

    // The dialog holds only the page that it shows: until the send page ends, this one lives by its callback.
    if (!m_sendPage)
        m_sendPage = CreateSendPage([self = shared_from_this()](DialogEndState state) { self->OnSendPageEnd(state); },
                                    m_host, m_draft);
    m_sendPage->SetXmlData(std::move(report));
    host->SetPage(m_sendPage, false, true);
}

void FeedbackMapErrorEditor::OnSendPageEnd(DialogEndState state) {
    const auto self = shared_from_this();
    if (state == DialogEndState::Finished || state == DialogEndState::Cancelled) {
        Destroy();
    } else if (const auto host = m_host.lock(); host && state == DialogEndState::BackToEditing) {
        host->SetPage(self, false, host->IsModal());
        SelectHandler(m_handler, Choice::AsLeft);
    }
}

void FeedbackMapErrorEditor::OnCancel() {
    if (m_handler)
        m_handler->Deactivate();
    if (const auto host = m_host.lock())
        host->Close(IDCANCEL);
}

} // namespace Feedback
