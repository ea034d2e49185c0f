#include "platform/printing/PrintDialogs.h"
#include "platform/printing/dialogs/Entries.h"
#include "platform/printing/dialogs/PrinterDialog.h"
#include "platform/windows/ComboBox.h"

#include <algorithm>

using namespace Platform;

namespace {

enum Control { kPaper = 101, kPortrait, kLandscape, kLeft, kRight, kTop, kBottom };

struct MarginField {
    Control id;
    const wchar_t* label;
    LONG RECT::*side;
};

/// Two in a row.
constexpr MarginField kMarginFields[] = {{kLeft, L"&Левое", &RECT::left},
                                         {kRight, L"&Правое", &RECT::right},
                                         {kTop, L"&Верхнее", &RECT::top},
                                         {kBottom, L"&Нижнее", &RECT::bottom}};

class PageSetupDialog final : public PrinterDialog {
public:
    explicit PageSetupDialog(PAGESETUPDLGW& request)
        : PrinterDialog(L"Параметры страницы", request.devMode), m_request(request) {
        AddRow(L"&Бумага");
        AddList(kPaper);

        AddRow(L"Ориентация");
        AddRadio(kPortrait, L"В&ертикальная", true, 0, kHalfWidth);
        AddRadio(kLandscape, L"&Горизонтальная", false, kSecondHalf, kHalfWidth);

        AddMarginFields();
        AddButtons({{IDOK, L"ОК"}, {IDCANCEL, L"Отмена"}});
    }

private:
    static constexpr int kHalfWidth = kColumnWidth / 2 - kGap;
    static constexpr int kSecondHalf = kColumnWidth - kHalfWidth;

    void AddMarginFields() {
        constexpr int kLabelWidth = 68;
        for (std::size_t index = 0; index < std::size(kMarginFields); ++index) {
            const bool beginsRow = index % 2 == 0;
            if (beginsRow)
                AddRow(index == 0 ? L"Поля, мм" : L"");
            const int x = beginsRow ? 0 : kSecondHalf;
            AddLabel(kMarginFields[index].label, x, kLabelWidth);
            AddEdit(kMarginFields[index].id, 0, x + kLabelWidth, kHalfWidth - kLabelWidth);
        }
    }

    void OnInit() override {
        PrinterDialog::OnInit();
        OnPrinterChosen();
        const bool isWide = m_mode.dmOrientation == DMORIENT_LANDSCAPE;
        CheckRadioButton(Handle(), kPortrait, kLandscape, isWide ? kLandscape : kPortrait);
        for (const MarginField& field : kMarginFields)
            SetDlgItemTextW(Handle(), field.id, FormatMillimetres(m_request.rtMargin.*field.side).c_str());
    }

    void OnPrinterChosen() override {
        m_papers = DeviceCapabilitiesW(m_mode.dmDeviceName);
        std::vector<std::wstring> names;
        std::ranges::transform(m_papers, std::back_inserter(names), &PrinterPaper::name);
        FillList(kPaper, names, std::ranges::find(m_papers, TakenPaper(m_mode), &PrinterPaper::id) - m_papers.begin());
        OnFeaturesChosen();
    }

    void OnFeaturesChosen() override {
        DEVMODEW mode = m_mode;
        for (std::size_t index = 0; index < m_papers.size(); ++index) {
            mode.dmPaperSize = m_papers[index].id;
            SendDlgItemMessageW(Handle(), kPaper, CB_ENABLEITEM, index, IsPaperAllowed(mode));
        }
    }

    void OnCommand(int id, int event) override {
        PrinterDialog::OnCommand(id, event);
        if (const auto chosen = id == kPaper && event == CBN_SELCHANGE ? ChoiceOf(kPaper) : std::nullopt)
            m_mode.dmPaperSize = m_papers[*chosen].id;
    }

    bool Accept() override {
        RECT margins{};
        for (const MarginField& field : kMarginFields) {
            const auto margin = ParseMillimetres(GetDlgItemTextW(Handle(), field.id));
            if (!margin)
                return Refuse(field.id, L"Укажите ширину поля в миллиметрах, например 12,7.");
            margins.*field.side = *margin;
        }

        m_mode.dmOrientation = IsChecked(kLandscape) ? DMORIENT_LANDSCAPE : DMORIENT_PORTRAIT;
        m_request.devMode = m_mode;
        m_request.rtMargin = margins;
        return true;
    }

    PAGESETUPDLGW& m_request;
    std::vector<PrinterPaper> m_papers;
};

} // namespace

BOOL PageSetupDlgW(PAGESETUPDLGW* dialog) {
    return PageSetupDialog(*dialog).Run(dialog->hwndOwner) == IDOK;
}
