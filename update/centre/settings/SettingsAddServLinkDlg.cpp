#include "update/centre/settings/SettingsAddServLinkDlg.h"

#include "core/dialogs/DialogItems.h"
#include "core/drawing/WindowPainting.h"
#include "update/centre/settings/IListCustomServers.h"

namespace {

constexpr int kLink = 1269;

DialogTemplate MakeTemplate() {
    using namespace DialogItems;
    return {.style = WS_CHILD | DS_CONTROL,
            .width = 81,
            .height = 12,
            .items = {Label(kLink, L"Добавить сервер", {9, 2, 64, 8})},
            .exStyle = 0};
}

} // namespace

SettingsAddServLinkDlg::SettingsAddServLinkDlg(IListCustomServers& list, HWND parent) : m_list(list) {
    if (!Create(MakeTemplate(), parent, nullptr))
        throw std::runtime_error("can't create the link that adds a server");
    ShowWindow(Handle(), SW_SHOWNA);
}

bool SettingsAddServLinkDlg::OnInitDialog() {
    m_link.SubclassCommandLink(GetDlgItem(Handle(), kLink), [this] { m_list.AddEmptyServer(); });
    const SIZE size = m_link.GetIdealSize().value_or(SIZE{});
    MoveWindowTo(m_link.Handle(), {0, 0, size.cx, size.cy});
    SetWindowPos(Handle(), nullptr, 0, 0, size.cx, size.cy, SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
    return false;
}

void SettingsAddServLinkDlg::Enable(bool enabled) const {
    EnableWindow(m_link.Handle(), enabled);
    EnableWindow(Handle(), enabled);
}

void SettingsAddServLinkDlg::SetTabStop(bool isTabStop) const {
    const LONG_PTR others = GetWindowLongPtrW(m_link.Handle(), GWL_STYLE) & ~LONG_PTR{WS_TABSTOP};
    SetWindowLongPtrW(m_link.Handle(), GWL_STYLE, others | (isTabStop ? WS_TABSTOP : 0));
}
