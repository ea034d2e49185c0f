#include "plugins/layers/start/TStartForm.h"

#include "api/util/ApiCall.h"
#include "platform/objects/VariantTime.h"
#include "platform/windows/ListBox.h"
#include "platform/windows/Session.h"

using namespace VeskCore;

namespace LumoLayer {
namespace {

enum Control { BaseList = 10 };

const DialogTemplate& Layout() {
    static const DialogTemplate layout{
        .caption = L"Открытие файла KML",
        .width = 219,
        .height = 252,
        .items = {{WC_LISTBOX, L"", BaseList, WS_TABSTOP | WS_BORDER | LBS_NOTIFY, 8, 44, 203, 164},
                  {WC_STATIC, L"Выберите базу города для запуска:", 0, 0, 8, 8, 203, 32},
                  {WC_BUTTON, L"ОК", IDOK, WS_TABSTOP | BS_DEFPUSHBUTTON, 47, 220, 78, 24},
                  {WC_BUTTON, L"Отмена", IDCANCEL, WS_TABSTOP, 133, 220, 78, 24}},
        .inPixels = true};
    return layout;
}

std::wstring NameOf(const ComPtr<IBaseReference>& base) {
    return Ask(base, &IBaseReference::get_Name);
}

std::wstring MonthText(DATE date) {
    constexpr const wchar_t* kMonths[] = {L"янв", L"фев", L"мар", L"апр", L"май", L"июн",
                                          L"июл", L"авг", L"сен", L"окт", L"ноя", L"дек"};
    SYSTEMTIME time{};
    if (!VariantTimeToSystemTime(date, &time))
        return {};
    return std::wstring(L" (") + kMonths[time.wMonth - 1] + L' ' + std::to_wstring(time.wYear) + L')';
}

} // namespace

ComPtr<IBaseReference> TStartForm::Choose(const std::vector<ComPtr<IBaseReference>>& bases) {
    m_bases.clear();
    for (const auto& base : bases)
        if (!std::ranges::count(m_bases, NameOf(base), NameOf))
            m_bases.push_back(base);
    m_chosen = nullptr;
    if (!m_bases.empty() && HasUser())
        ShowModal(Layout(), nullptr);
    return m_chosen;
}

INT_PTR TStartForm::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_INITDIALOG) {
        for (const auto& base : m_bases) {
            const std::wstring text = NameOf(base) + MonthText(Ask(base, &IBaseReference::get_IssueDate));
            SendMessageW(Item(BaseList), LB_ADDSTRING, 0, reinterpret_cast<LPARAM>(text.c_str()));
        }
        SendMessageW(Item(BaseList), LB_SETCURSEL, 0, 0);
    }
    return Form::OnMessage(message, wParam, lParam);
}

void TStartForm::OnCommand(int id, int event) {
    if (id == IDOK || (id == BaseList && event == LBN_DBLCLK))
        m_chosen = m_bases.at(SendMessageW(Item(BaseList), LB_GETCURSEL, 0, 0));
    if (m_chosen || id == IDCANCEL)
        Close(id);
}

} // namespace LumoLayer
