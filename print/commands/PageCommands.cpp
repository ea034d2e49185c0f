#include "api/util/commands/Commands.h"
#include "api/util/commands/VeskCOMPopupMenu.h"
#include "api/util/rasters/ResourceRasterLoader.h"
#include "app/view/actions/VeskActionContainer.h"
#include "core/text/FilledText.h"
#include "platform/windows/Input.h"
#include "print/commands/PreviewCommands.h"
#include "print/printer/PrinterSettings.h"
#include "strings/PrintText.h"

#include <iomanip>
#include <sstream>

// The drop-downs with the page's parameters, and their entries.

using namespace VeskCore;

namespace {

struct MarginEntry {
    const MarginPreset& preset;
    const wchar_t* tag;
    const wchar_t* placementCode;
};

constexpr MarginEntry kPresets[] = {
    {kCommonMargins, L"Vesk.PrintCommandCommonMargin", L"1000PageMargin:200"},
    {kNarrowMargins, L"Vesk.PrintCommandNarrowMargin", L"1000PageMargin:300"},
    {kMiddleMargins, L"Vesk.PrintCommandMiddleMargin", L"1000PageMargin:400"},
    {kWideMargins, L"Vesk.PrintCommandWideMargin", L"1000PageMargin:500"},
};

class PrintCommandMargin final : public VeskUtil::VisibleStateCommandBase {
public:
    explicit PrintCommandMargin(const MarginEntry& entry) : m_margins(entry.preset.margins) {
        Init(entry.placementCode, entry.tag,
             StringResourceWithName(PrintText::kNamedMargins, LoadStringResource(entry.preset.nameId)));
    }

private:
    bool IsChecked() const override { return PrinterSettings::Instance().GetMargins() == m_margins; }
    void Execute() override { PrinterSettings::Instance().SetMargins(m_margins); }

    const RECT m_margins;
};

class PrintCommandOrientation final : public VeskUtil::VisibleStateCommandBase {
public:
    PrintCommandOrientation(short orientation, const wchar_t* placementCode, const wchar_t* tag, UINT caption,
                            UINT description)
        : m_orientation(orientation) {
        Init(placementCode, tag, caption, description);
    }

private:
    bool IsChecked() const override { return PrinterSettings::Instance().GetOrientation() & m_orientation; }
    void Execute() override {
        if (!IsChecked())
            PrinterSettings::Instance().SetOrientation(m_orientation);
    }

    const short m_orientation;
};

std::wstring CentimetresText(LONG tenthsOfMillimetre) {
    std::wostringstream text;
    text << std::fixed << std::setprecision(2) << tenthsOfMillimetre / 100.0;
    return text.str();
}

std::wstring PaperText(const PrinterPaper& paper) {
    return FillStringResource(PrintText::kPaper, {{L"{cx}", CentimetresText(paper.size.cx)},
                                                  {L"{cy}", CentimetresText(paper.size.cy)},
                                                  {L"{name}", paper.name}});
}

class PrintCommandPageSize final : public VeskUtil::VisibleStateCommandBase {
public:
    PrintCommandPageSize(const PrinterPaper& paper, std::size_t index) : m_paper(paper.id) {
        Init(L"150PaperSize:" + paper.name, L"Vesk.PrintCommandPaperSize" + std::to_wstring(index), PaperText(paper));
    }

private:
    bool IsEnabled() const override {
        DEVMODEW mode = PrinterSettings::Instance().GetDevMode();
        mode.dmPaperSize = m_paper;
        return IsPaperAllowed(mode);
    }
    bool IsChecked() const override { return PrinterSettings::Instance().GetPaperSize() == m_paper; }
    void Execute() override {
        if (!IsChecked())
            PrinterSettings::Instance().SetPaperSize(m_paper);
    }

    const WORD m_paper;
};

/// Something to open, and not to run.
class DropDownButton : public ExtendedObject<VeskUtil::VisibleCommandBase, ICommandPopup> {
public:
    HRESULT get_PopupControl(IUnknown** popup) override {
        return ApiResult(popup, [&] {
            Update();
            return m_menu;
        });
    }

protected:
    explicit DropDownButton(VeskActionContainer& actions) : m_actions(actions) {}

    /// Fills the list, before it opens.
    virtual void Update() = 0;

    bool HasMenu() const { return static_cast<bool>(m_menu); }
    void StartMenu() { m_menu = VeskCOMPopupMenu::Create(m_actions); }
    void Add(const ComPtr<IUnknown>& entry) const { Tell(m_menu, &IControlSet::AddControl, entry); }
    void Remove(const ComPtr<IUnknown>& entry) const { Tell(m_menu, &IControlSet::RemoveControl, entry); }

private:
    bool Offers(const IID& iid) const override { return iid != ICommandAction::kIid && ExtendedObject::Offers(iid); }
    void Execute() override {}

    VeskActionContainer& m_actions;
    ComPtr<IPopupMenu> m_menu;
};

ComPtr<IUnknown> MakeIcons(int large, int small) {
    return GetDefaultRasterLoader().CreateRasterBag({large, small});
}

class PrintCommandButtonMargins final : public DropDownButton {
public:
    PrintCommandButtonMargins(VeskActionContainer& actions, VeskPrintPreview& preview)
        : DropDownButton(actions), m_preview(preview) {
        Init(L"1000PageParams:100", L"Vesk.PrintPreviewMargin", PrintText::kMargins, PrintText::kMarginsTip,
             MakeIcons(563, 458));
    }

private:
    void Update() override {
        if (!HasMenu())
            FillMenu();
        if (const ComPtr<IUnknown> outdated = std::exchange(m_custom, nullptr))
            Remove(outdated);

        const RECT margins = PrinterSettings::Instance().GetMargins();
        if (std::ranges::count(kPresets, margins, [](const MarginEntry& entry) { return entry.preset.margins; }) > 0)
            return;
        const MarginPreset custom{PrintText::kCustomMargins, margins};
        m_custom = VeskUtil::MakeCommand<PrintCommandMargin>(
            MarginEntry{custom, L"Vesk.PrintCommandCustomMargin", L"1000PageMargin:100"});
        Add(m_custom);
    }

    void FillMenu() {
        StartMenu();
        for (const MarginEntry& entry : kPresets)
            Add(VeskUtil::MakeCommand<PrintCommandMargin>(entry));
        Add(MakePrintParamsCommand(m_preview));
    }

    VeskPrintPreview& m_preview;
    /// For margins that are none of the presets.
    ComPtr<IUnknown> m_custom;
};

class PrintCommandButtonOrientation final : public DropDownButton {
public:
    explicit PrintCommandButtonOrientation(VeskActionContainer& actions) : DropDownButton(actions) {
        Init(L"1000PageParams:200", L"Vesk.PrintPreviewPageOrientation", PrintText::kOrientation,
             PrintText::kOrientationTip, MakeIcons(564, 459));
    }

private:
    void Update() override {
        if (HasMenu())
            return;
        StartMenu();
        Add(VeskUtil::MakeCommand<PrintCommandOrientation>(DMORIENT_PORTRAIT, L"1000PageOrientation:100",
                                                           L"Vesk.PrintCommandOrientationPortrait",
                                                           PrintText::kPortrait, PrintText::kPortraitTip));
        Add(VeskUtil::MakeCommand<PrintCommandOrientation>(DMORIENT_LANDSCAPE, L"1000PageOrientation:200",
                                                           L"Vesk.PrintCommandOrientationLandscape",
                                                           PrintText::kLandscape, PrintText::kLandscapeTip));
    }
};

class PrintCommandButtonPageSize final : public DropDownButton {
public:
    explicit PrintCommandButtonPageSize(VeskActionContainer& actions) : DropDownButton(actions) {
        Init(L"1000PageParams:300", L"Vesk.PrintPreviewPageSize", PrintText::kPaperSize, PrintText::kPaperSizeTip,
             MakeIcons(565, 460));
    }

private:
    void Update() override {
        const PrinterSettings& settings = PrinterSettings::Instance();
        const std::wstring printer = settings.GetDevMode().dmDeviceName;
        if (HasMenu() && printer == m_printer)
            return;

        StartMenu();
        m_printer = printer;
        const std::vector<PrinterPaper> papers = PaperCapabilities(settings.GetPrinter());
        for (std::size_t index = 0; index < papers.size(); ++index)
            if (IsPaperUsable(papers[index]))
                Add(VeskUtil::MakeCommand<PrintCommandPageSize>(papers[index], index));
    }

    /// The one whose papers the list has.
    std::wstring m_printer;
};

} // namespace

ComPtr<IUnknown> MakeMarginsButton(VeskActionContainer& actions, VeskPrintPreview& preview) {
    return VeskUtil::MakeCommand<PrintCommandButtonMargins>(actions, preview);
}

ComPtr<IUnknown> MakeOrientationButton(VeskActionContainer& actions) {
    return VeskUtil::MakeCommand<PrintCommandButtonOrientation>(actions);
}

ComPtr<IUnknown> MakePageSizeButton(VeskActionContainer& actions) {
    return VeskUtil::MakeCommand<PrintCommandButtonPageSize>(actions);
}
