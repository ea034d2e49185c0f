#include "platform/printing/PrintDialogs.h"
#include "platform/printing/PrinterContexts.h"
#include "platform/printing/dialogs/Entries.h"
#include "platform/printing/dialogs/PrinterDialog.h"
#include "platform/windows/EditControl.h"
#include "platform/windows/UpDown.h"

using namespace Platform;

namespace {

enum Control { kAllPages = 101, kCurrentPage, kSomePages, kRanges, kCopies, kCopiesArrows, kCollate, kApply };

constexpr DWORD kMostCopies = 999;
constexpr DWORD kAnswerFlags = PD_PAGENUMS | PD_CURRENTPAGE;

class PrintDialog final : public PrinterDialog {
public:
    explicit PrintDialog(PRINTDLGEXW& request) : PrinterDialog(L"Печать", request.devMode), m_request(request) {
        if (!(request.Flags & PD_NOPAGENUMS))
            AddPageRows();

        AddRow(L"&Копии");
        AddEdit(kCopies, ES_NUMBER, 0, kFirstWidth - 2 * kGap);
        Add(UPDOWN_CLASS, kCopiesArrows, {}, UDS_AUTOBUDDY | UDS_ALIGNRIGHT, 0, 0);
        Add(WC_BUTTON, kCollate, L"Разо&брать по копиям", WS_GROUP | WS_TABSTOP | BS_AUTOCHECKBOX, kFirstWidth,
            kColumnWidth - kFirstWidth);

        // A caller that asks for a context keeps no settings.
        if (request.Flags & PD_RETURNDC)
            AddButtons({{IDOK, L"Печать"}, {IDCANCEL, L"Отмена"}});
        else
            AddButtons({{IDOK, L"Печать"}, {kApply, L"&Применить"}, {IDCANCEL, L"Отмена"}});
    }

private:
    static constexpr int kFirstWidth = 104;

    void AddPageRows() {
        AddRow(L"Страницы");
        AddRadio(kAllPages, L"&Все", true, 0, kColumnWidth);
        AddRow({});
        AddRadio(kCurrentPage, L"&Текущая", false, 0, kColumnWidth);
        AddRow({});
        AddRadio(kSomePages, L"&Номера", false, 0, kFirstWidth - kGap);
        AddEdit(kRanges, 0, kFirstWidth, kColumnWidth - kFirstWidth);
    }

    void OnInit() override {
        PrinterDialog::OnInit();
        CheckRadioButton(Handle(), kAllPages, kSomePages, kAllPages);
        SendDlgItemMessageW(Handle(), kRanges, EM_SETCUEBANNER, 0, reinterpret_cast<LPARAM>(L"Например, 1-3,5"));
        SendDlgItemMessageW(Handle(), kCopiesArrows, UDM_SETRANGE32, 1, kMostCopies);
        SendDlgItemMessageW(Handle(), kCopiesArrows, UDM_SETPOS32, 0, m_mode.dmCopies);
        CheckDlgButton(Handle(), kCollate, m_mode.dmCollate ? BST_CHECKED : BST_UNCHECKED);
    }

    void OnCommand(int id, int event) override {
        PrinterDialog::OnCommand(id, event);
        if (id == kRanges && event == EN_CHANGE)
            CheckRadioButton(Handle(), kAllPages, kSomePages, kSomePages);
    }

    bool Accept() override {
        std::optional<std::vector<PRINTPAGERANGE>> ranges(std::in_place);
        if (IsChecked(kSomePages))
            ranges = ParsePageRanges(GetDlgItemTextW(Handle(), kRanges), m_request.nMinPage, m_request.nMaxPage);
        if (!ranges)
            return Refuse(kRanges, AdviceOnPages());
        const auto copies = ParseCount(GetDlgItemTextW(Handle(), kCopies), 1, kMostCopies);
        if (!copies)
            return Refuse(kCopies, L"Укажите число копий " + Between(1, kMostCopies) + L'.');

        m_request.Flags &= ~kAnswerFlags;
        m_request.Flags |= IsChecked(kSomePages) ? PD_PAGENUMS : IsChecked(kCurrentPage) ? PD_CURRENTPAGE : 0;
        m_request.pageRanges = *ranges;
        m_mode.dmCopies = static_cast<short>(*copies);
        m_mode.dmCollate = IsChecked(kCollate);
        m_request.devMode = m_mode;
        return true;
    }

    std::wstring AdviceOnPages() const {
        if (m_request.nMinPage == m_request.nMaxPage)
            return L"Страница только одна, её номер — " + std::to_wstring(m_request.nMinPage) + L'.';
        return L"Укажите страницы " + Between(m_request.nMinPage, m_request.nMaxPage) +
               L": номера или диапазоны через запятую.";
    }

    static std::wstring Between(DWORD least, DWORD most) {
        return std::wstring(L"от ").append(std::to_wstring(least)).append(L" до ").append(std::to_wstring(most));
    }

    PRINTDLGEXW& m_request;
};

} // namespace

HRESULT PrintDlgExW(PRINTDLGEXW* dialog) {
    const INT_PTR button = PrintDialog(*dialog).Run(dialog->hwndOwner);
    dialog->dwResultAction = button == IDOK ? PD_RESULT_PRINT : button == kApply ? PD_RESULT_APPLY : PD_RESULT_CANCEL;

    const bool wantsContext = button == IDOK && (dialog->Flags & PD_RETURNDC);
    dialog->hDC = wantsContext ? CreateDCW(dialog->devMode.dmDeviceName, &dialog->devMode) : nullptr;
    return button < 0 ? E_FAIL : S_OK;
}
