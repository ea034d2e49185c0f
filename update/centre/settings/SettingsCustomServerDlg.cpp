#include "update/centre/settings/SettingsCustomServerDlg.h"

#include "core/dialogs/DialogItems.h"
#include "core/drawing/WindowPainting.h"
#include "core/system/PostponedExec.h"
#include "core/system/SystemHelpers.h"
#include "core/text/RussianCase.h"
#include "core/text/StringResource.h"
#include "platform/windows/Input.h"
#include "platform/windows/WindowIcons.h"
#include "strings/EngineText.h"
#include "strings/UpdateCentreText.h"
#include "update/centre/settings/IListCustomServers.h"
#include "update/centre/settings/UpdateServerChecker.h"
#include "update/client/VeskUpdateContext.h"

namespace {

constexpr int kRemove = 1140;
constexpr int kAddress = 1232;
constexpr int kCheck = 1268;
constexpr int kStatus = 1270;
constexpr int kLabel = 1271;

constexpr int kRemoveIcon = 1025;

constexpr std::wstring_view kScheme = L"http://";

// In pixels
constexpr int kLeft = 17;
constexpr int kTop = 5;
constexpr int kLabelTop = 7;
constexpr int kGap = 5;
constexpr int kNarrowGap = 3;
constexpr int kLeastHeight = 26;

DialogTemplate MakeTemplate() {
    using namespace DialogItems;
    return {.style = WS_CHILD | DS_CONTROL,
            .width = 250,
            .height = 24,
            .items = {Label(kLabel, L"Сервер:", {0, 2, 28, 8}), Edit(kAddress, {28, 0, 146, 13}),
                      Button(kCheck, L"Проверить", {176, 0, 50, 13}),
                      Label(kStatus, {}, {28, 16, 199, 8}, SS_ENDELLIPSIS | SS_NOPREFIX),
                      // Tab leads from address to address.
                      Make(WC_BUTTON, kRemove, {}, {230, 0, 12, 13}, BS_PUSHBUTTON)},
            .exStyle = 0};
}

} // namespace

std::wstring NormalizeServerAddress(std::wstring address) {
    if (address.starts_with(kScheme)) {
        while (address.size() > kScheme.size() && address.back() == L'/')
            address.pop_back();
        return address;
    }
    const std::size_t known = StartsWithNoCase(address, kScheme) ? kScheme.size() : 0;
    return address.replace(0, known, kScheme);
}

LRESULT SettingsCustomServerDlg::Control::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_SETFOCUS)
        m_row.m_list.ShowServer(m_row);
    const LRESULT result = WindowObject::OnMessage(message, wParam, lParam);
    const bool endsDialog = wParam == VK_ESCAPE || (wParam == VK_RETURN && this == &m_row.m_addressField);
    return message == WM_GETDLGCODE && endsDialog ? result | DLGC_WANTALLKEYS : result;
}

SettingsCustomServerDlg::SettingsCustomServerDlg(const std::wstring& address, IListCustomServers& list, HWND parent,
                                                 const VeskUpdateContext& context,
                                                 const VeskUtil::ConnectionOptions& connection)
    : m_list(list), m_context(context), m_connection(connection) {
    if (!Create(MakeTemplate(), parent, nullptr))
        throw std::runtime_error("can't create the row of a server");
    SetDlgItemTextW(Handle(), kAddress, NormalizeServerAddress(address).c_str());
    ShowWindow(Handle(), SW_SHOWNA);
}

SettingsCustomServerDlg::~SettingsCustomServerDlg() = default;

bool SettingsCustomServerDlg::OnInitDialog() {
    m_addressField.SubclassWindow(GetDlgItem(Handle(), kAddress));
    m_checkButton.SubclassWindow(GetDlgItem(Handle(), kCheck));
    SendDlgItemMessageW(Handle(), kRemove, BM_SETIMAGE, 0,
                        reinterpret_cast<LPARAM>(LoadSharedIcon(nullptr, kRemoveIcon)));
    return false;
}

std::wstring SettingsCustomServerDlg::GetAddress() const {
    // An address that has just got its scheme still ends as it was typed, but requests bring a slash of their own.
    return NormalizeServerAddress(NormalizeServerAddress(GetDlgItemTextW(Handle(), kAddress)));
}

bool SettingsCustomServerDlg::AcceptsAddress() const {
    if (!StartsWithNoCase(GetAddress(), L"http://https://"))
        return true;
    ShowResourceMessage(UpdateCentreText::kNoHttps, EngineText::kProgramName);
    FocusAddress();
    return false;
}

int SettingsCustomServerDlg::Layout(int width) const {
    int height = kLeastHeight;
    const auto place = [&](int id, int left, int top, int itemWidth) {
        const HWND item = GetDlgItem(Handle(), id);
        const int bottom = top + Height(RectInParent(item));
        MoveWindowTo(item, {left, top, left + itemWidth, bottom});
        height = std::max(height, bottom);
        return bottom;
    };
    const auto widthOf = [&](int id) { return Width(RectInParent(GetDlgItem(Handle(), id))); };

    const int removeLeft = width - kGap - widthOf(kRemove);
    const int checkLeft = removeLeft - kGap - widthOf(kCheck);
    const int addressLeft = kLeft + widthOf(kLabel) + kNarrowGap;
    place(kLabel, kLeft, kLabelTop, widthOf(kLabel));
    place(kRemove, removeLeft, kTop, widthOf(kRemove));
    place(kAddress, addressLeft, kTop, checkLeft - kNarrowGap - addressLeft);
    const int checkBottom = place(kCheck, checkLeft, kTop, widthOf(kCheck));
    place(kStatus, addressLeft, checkBottom, width - kGap - addressLeft);
    return height;
}

void SettingsCustomServerDlg::Enable(bool enabled) const {
    for (const int id : {kLabel, kAddress, kRemove, kCheck, kStatus})
        EnableWindow(GetDlgItem(Handle(), id), enabled);
}

void SettingsCustomServerDlg::FocusAddress() const {
    SetFocus(m_addressField.Handle());
    SendMessageW(m_addressField.Handle(), EM_SETSEL, 0, -1);
}

INT_PTR SettingsCustomServerDlg::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message != WM_COMMAND || HIWORD(wParam) != BN_CLICKED)
        return VeskModelessDialogBase::OnMessage(message, wParam, lParam);

    switch (LOWORD(wParam)) {
    case kCheck: OnCheck(); return TRUE;
    case kRemove: m_list.RemoveServer(*this); return TRUE;
    default: return VeskModelessDialogBase::OnMessage(message, wParam, lParam);
    }
}

void SettingsCustomServerDlg::OnCheck() {
    if (!AcceptsAddress())
        return;
    const std::wstring typed = GetDlgItemTextW(Handle(), kAddress);
    if (const std::wstring address = NormalizeServerAddress(typed); address != typed)
        SetDlgItemTextW(Handle(), kAddress, address.c_str());

    m_checker = UpdateHelpers::CreateUpdateServerChecker(GetAddress(), m_connection);
    m_checker->Check(
        [exec = m_context.GetPostponedExec(), row = std::weak_ptr(m_lifetime)](bool found, const std::wstring& name) {
            exec->Post([row, text = found ? name : LoadStringResource(UpdateCentreText::kNoAnswer)] {
                if (const auto self = row.lock())
                    SetDlgItemTextW(self->Handle(), kStatus, text.c_str());
            });
        });
}
