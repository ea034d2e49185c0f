#include "feedback/map/MapErrorSubDialogs.h"

#include "core/Exceptions.h"
#include "core/dialogs/DialogItems.h"
#include "core/drawing/WindowPainting.h"
#include "core/text/StringResource.h"
#include "directory/TransportNames.h"
#include "feedback/map/DialogLook.h"
#include "platform/windows/ComboBox.h"
#include "platform/windows/Input.h"
#include "strings/MapErrorText.h"
#include "ui/frame/VeskPaintManager.h"

using namespace DialogItems;

namespace Feedback {
namespace {

constexpr int kFirstMark = 1220;
constexpr int kSecondMark = 1221;
constexpr int kFirstText = 1222;
constexpr int kSecondText = 1223;
constexpr int kFirstTitle = 1224;
constexpr int kSecondTitle = 1225;
constexpr int kNumberLabel = 1226;
constexpr int kTypeLabel = 1227;
constexpr int kNumber = 1228;
constexpr int kType = 1229;
constexpr int kPoints = 1231;
constexpr int kDescriptionTitle = 1233;
constexpr int kBeforePoints = 2;
constexpr int kAfterPoints = 3;

/// Of the types that are offered by name: bus, trolleybus, tram and minibus.
constexpr int kLastNamedType = 4;

/// The texts of the question, around the words that stand for the points.
struct RouteQuestion {
    UINT before;
    UINT points;
    UINT after;
    UINT title;
};

constexpr RouteQuestion kCarQuestion{MapErrorText::kCarQuestionBegin, MapErrorText::kCarQuestionPlaces,
                                     MapErrorText::kCarQuestionEnd, MapErrorText::kCarQuestionHint};
constexpr RouteQuestion kTripQuestion{MapErrorText::kTripQuestionBegin, MapErrorText::kTripQuestionPlaces,
                                      MapErrorText::kTripQuestionEnd, MapErrorText::kTripQuestionHint};

// In dialog units
constexpr int kMarkLeft = 7;
constexpr int kLeft = 15;
constexpr int kWidth = 179;

DialogTemplate MakeLayout(std::vector<DialogItem> items) {
    return {.style = WS_CHILD | DS_CONTROL, .width = 201, .height = 68, .items = std::move(items), .exStyle = 0};
}

} // namespace

void MapErrorSubDialog::CreateIn(HWND parent) {
    if (!Handle() && !Create(GetTemplate(), parent, nullptr))
        throw Tesvil::exception("can't create the report's dialog");
}

// A place of the map

DialogTemplate MapErrorBaseSubDialog::GetTemplate() const {
    std::vector<DialogItem> items;
    const auto add = [&](const MapErrorSubDialogTexts::Block& block, int mark, int title, int text, int top) {
        if (block.title == 0)
            return;
        items.push_back(RequiredMark(mark, kMarkLeft, top));
        items.push_back(Label(title, LoadStringResource(block.title), {kLeft, top, kWidth, 9}, SS_NOPREFIX));
        items.push_back(Label(text, LoadStringResource(block.text), {kLeft, top + 9, kWidth, 18}, SS_NOPREFIX));
    };
    add(m_texts.first, kFirstMark, kFirstTitle, kFirstText, 3);
    add(m_texts.second, kSecondMark, kSecondTitle, kSecondText, 36);
    return MakeLayout(std::move(items));
}

bool MapErrorBaseSubDialog::OnInitDialog() {
    SetFonts(Handle(), {kFirstTitle, kSecondTitle}, GetVeskPaintManager().GetBoldFont());
    ShowRequiredMarks(Handle(), {kFirstMark, kSecondMark});
    return false;
}

// A route of public transport

DialogTemplate MapErrorHandlerRouteSubDlg::GetTemplate() const {
    return MakeLayout({RequiredMark(kFirstMark, kMarkLeft, 3),
                       Label(kNumberLabel, LoadStringResource(MapErrorText::kRouteNumber), {kLeft, 3, kWidth, 9}),
                       Edit(kNumber, {kLeft, 13, kWidth, 13}), RequiredMark(kSecondMark, kMarkLeft, 34),
                       Label(kTypeLabel, LoadStringResource(MapErrorText::kTransportType), {kLeft, 34, kWidth, 9}),
                       Make(WC_COMBOBOX, kType, {}, {kLeft, 44, kWidth, 13}, WS_TABSTOP | CBS_DROPDOWNLIST)});
}

bool MapErrorHandlerRouteSubDlg::OnInitDialog() {
    SetFonts(Handle(), {kNumberLabel, kTypeLabel}, GetVeskPaintManager().GetBoldFont());
    ShowRequiredMarks(Handle(), {kFirstMark, kSecondMark});
    const auto add = [&](const std::wstring& type) {
        if (!type.empty())
            SendDlgItemMessageW(Handle(), kType, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(type.c_str()));
    };
    for (int type = 1; type <= kLastNamedType; ++type)
        add(GetTransportTypeName(type, m_city));
    add(LoadStringResource(MapErrorText::kOtherTransport));
    return false;
}

INT_PTR MapErrorHandlerRouteSubDlg::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    const int id = LOWORD(wParam);
    if (message == WM_COMMAND && (id == kNumber || id == kType))
        PostMessageW(GetParent(Handle()), WM_UPDATE_SEND_STATE, 0, 0);
    return MapErrorSubDialog::OnMessage(message, wParam, lParam);
}

MapErrorHandlerRouteSubDlg::RouteFields MapErrorHandlerRouteSubDlg::GetRouteFields() const {
    return {GetDlgItemTextW(Handle(), kNumber), GetDlgItemTextW(Handle(), kType)};
}

bool MapErrorHandlerRouteSubDlg::IsComplete() const {
    const auto [number, transportType] = GetRouteFields();
    return !number.empty() && !transportType.empty();
}

void MapErrorHandlerRouteSubDlg::SetRouteFields(const RouteFields& fields) {
    SetDlgItemTextW(Handle(), kNumber, fields.number.c_str());
    EnableWindow(GetDlgItem(Handle(), kNumber), fields.number.empty());

    const auto type = reinterpret_cast<LPARAM>(fields.transportType.c_str());
    LRESULT item = CB_ERR;
    if (!fields.transportType.empty()) {
        item = SendDlgItemMessageW(Handle(), kType, CB_FINDSTRINGEXACT, -1, type);
        if (item == CB_ERR)
            item = SendDlgItemMessageW(Handle(), kType, CB_ADDSTRING, 0, type);
    }
    SendDlgItemMessageW(Handle(), kType, CB_SETCURSEL, item, 0);
    EnableWindow(GetDlgItem(Handle(), kType), item == CB_ERR);
    PostMessageW(GetParent(Handle()), WM_SET_DESCRIPTION, TRUE, 0);
}

void MapErrorHandlerRouteSubDlg::KeepFields(const std::shared_ptr<Draft>& draft) {
    const std::wstring type = draft->Text(L"type");
    const LRESULT item =
        SendDlgItemMessageW(Handle(), kType, CB_FINDSTRINGEXACT, -1, reinterpret_cast<LPARAM>(type.c_str()));
    SendDlgItemMessageW(Handle(), kType, CB_SETCURSEL, item, 0);
    m_type.Attach(GetDlgItem(Handle(), kType), draft, L"type");
    m_number.Attach(GetDlgItem(Handle(), kNumber), draft, L"number");
}

// A route that was found

DialogTemplate MapErrorHandlerNotOptimalRouteSubDlg::GetTemplate() const {
    const RouteQuestion& question = m_isCarRoute ? kCarQuestion : kTripQuestion;
    return MakeLayout({Label(kBeforePoints, LoadStringResource(question.before), {kLeft, 9, kWidth, 9}),
                       Label(kPoints, LoadStringResource(question.points), {kLeft, 18, 90, 10}, SS_NOTIFY),
                       Label(kAfterPoints, LoadStringResource(question.after), {105, 18, 89, 10}),
                       Label(kDescriptionTitle, LoadStringResource(question.title), {kLeft, 44, kWidth, 9})});
}

bool MapErrorHandlerNotOptimalRouteSubDlg::OnInitDialog() {
    SetFonts(Handle(), {kDescriptionTitle}, GetVeskPaintManager().GetBoldFont());

    // The words go on as one sentence.
    const HWND points = GetDlgItem(Handle(), kPoints), after = GetDlgItem(Handle(), kAfterPoints);
    RECT place = RectInParent(points);
    place.right = place.left + TextWidth(points, GetWindowTextW(points));
    MoveWindowTo(points, place);
    const bool isNewWord = GetWindowTextW(after) != L".";
    RECT rest = RectInParent(after);
    rest.left = place.right + (isNewWord ? TextWidth(after, L" ") : 0);
    MoveWindowTo(after, rest);

    m_pointsControl.SubclassWindow(points);
    m_pointsControl.SetTooltipText(m_points);
    return false;
}

} // namespace Feedback
