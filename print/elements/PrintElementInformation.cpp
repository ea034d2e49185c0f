#include "print/elements/PrintElements.h"

#include "api/idl/Bases.h"
#include "api/util/ApiCall.h"
#include "app/view/BaseViewThreadContext.h"
#include "city/City.h"
#include "core/drawing/Paragraph.h"
#include "core/text/Markup.h"
#include "core/text/StringResource.h"
#include "data/file/vesk_data_file.h"
#include "map/engine/device/GdiObject.h"
#include "map/engine/device/JQRaster.h"
#include "platform/Rect.h"
#include "platform/drawing/Text.h"
#include "platform/drawing/WinImage.h"
#include "print/PrintContext.h"
#include "print/commands/ElementCommands.h"
#include "print/document/PrintElementSet.h"
#include "print/elements/PrintElementHtml.h"
#include "print/layout/PaperLengths.h"
#include "strings/PrintElementText.h"

using VeskCommon::CParagraph;
using VeskCore::IBaseReference;

namespace {

constexpr int kLogo = 219;

/// Room is kept for any number of three digits.
constexpr const wchar_t* kWidestNumber = L"999";
constexpr int kGap = 500;
/// A narrower footer has the city's short name.
constexpr int kFullNameWidth = 12'000;
/// How far the logo's foot lies below the top of the name's last line.
constexpr int kLogoFoot = 162;

std::wstring GetCityName(BaseViewThreadContext& context, HRESULT (IBaseReference::*kind)(BSTR*)) {
    IBaseReference* base = context.GetBaseReference();
    return base ? Ask(base, kind) : context.GetCity().GetDataFile().get_header().name;
}

/// Of 12 points at the context's resolution.
HFONT CreatePrintFont(HDC dc) {
    constexpr int kPoints = 12;
    constexpr int kPointsPerInch = 72;

    const LOGFONTW font{.lfHeight = -MulDiv(kPoints, GetDeviceCaps(dc, LOGPIXELSY), kPointsPerInch),
                        .lfWeight = FW_NORMAL,
                        .lfFaceName = L"Tahoma"};
    return CreateFontIndirectW(&font);
}

CParagraph MakeParagraph(const std::wstring& markup) {
    return {markup, {}, CParagraph::WholeWords};
}

SIZE MeasureText(HDC dc, const std::wstring& text) {
    SIZE size{};
    GetTextExtentPoint32W(dc, text.c_str(), static_cast<int>(text.size()), &size);
    return size;
}

/// The foot of each page: the logo, the city, and the page's number while that is shown.
class PrintElementInformation final : public VeskHidden::IPrintElement,
                                      public Private::IPrintElementPropertiesInt,
                                      public Private::IPrintElementInformationInt,
                                      public Private::IPrintPreviewCustomCommandOwner {
public:
    explicit PrintElementInformation(BaseViewThreadContext& context)
        : m_context(context),
          m_fullName(MakeParagraph(MarkupNoBreakSpaces(GetCityName(context, &IBaseReference::get_FullName)))),
          m_name(MakeParagraph(GetCityName(context, &IBaseReference::get_Name))) {}

    int GetWidth(HDC, int availableWidth) override { return availableWidth; }
    std::shared_ptr<VeskHidden::IElementPrintJob> CreatePrintJob(HDC dc) override;

    bool IsFixed() const override { return true; }
    bool IsAtTop() const override { return false; }
    bool IsAtBottom() const override { return true; }

    bool IsShown() const override { return m_shown; }
    ShowSource GetShowSource() const override { return m_source; }
    void SetShown(bool shown, ShowSource source) override;

    int GetCustomCommandCount() const override { return 1; }
    ComPtr<IUnknown> GetCustomCommand(int index) override;

private:
    class Job;

    RECT PlaceFooter(HDC dc, const RECT& area, int page, bool draw);

    BaseViewThreadContext& m_context;
    CParagraph m_fullName;
    CParagraph m_name;
    const jqMap::JQRaster m_logo{kLogo, nullptr};
    const std::wstring m_pageLabel = LoadStringResource(PrintElementText::kPage);
    bool m_shown = true;
    ShowSource m_source = Automatic;
    bool m_wasSet = false;
    ComPtr<IUnknown> m_command;
};

/// Its parts count as the pages, for each page's drawing begins with the first page.
class PrintElementInformation::Job final : public VeskHidden::IElementPrintJob {
public:
    explicit Job(PrintElementInformation& element) : m_element(element) {}

    RECT PrintPart(HDC dc, const RECT& area) override { return m_element.PlaceFooter(dc, area, ++m_page, true); }
    RECT MeasurePart(HDC dc, const RECT& area) override { return m_element.PlaceFooter(dc, area, ++m_page, false); }
    bool HasMore() const override { return false; }

private:
    PrintElementInformation& m_element;
    int m_page = 0;
};

std::shared_ptr<VeskHidden::IElementPrintJob> PrintElementInformation::CreatePrintJob(HDC) {
    return std::make_shared<Job>(*this);
}

void PrintElementInformation::SetShown(bool shown, ShowSource source) {
    if (source == Automatic && m_source == User)
        return;
    const bool isQuiet = !std::exchange(m_wasSet, true) && source == Automatic;
    if (shown == m_shown)
        return;
    m_shown = shown;
    m_source = source;
    PrintElementSet& elements = m_context.GetPrintContext().GetElementSet();
    elements.SetIncluded(elements.GetInformationElement(), true, isQuiet);
}

ComPtr<IUnknown> PrintElementInformation::GetCustomCommand(int index) {
    if (index != 0)
        throw std::runtime_error("Invalid custom command index in HeaderPrintElement");
    if (!m_command)
        m_command = MakePrintPageNumbersCommand(m_context.GetPrintContext().GetElementSet());
    return m_command;
}

RECT PrintElementInformation::PlaceFooter(HDC dc, const RECT& area, int page, bool draw) {
    const jqMap::GdiObject font(CreatePrintFont(dc));
    const jqMap::ScopedSelection selectedFont(dc, font.get());

    const int resolutionX = GetDeviceCaps(dc, LOGPIXELSX);
    const int resolutionY = GetDeviceCaps(dc, LOGPIXELSY);
    const int gap = HundredthsToDots(kGap, resolutionX);
    const SIZE number = m_shown ? MeasureText(dc, m_pageLabel + kWidestNumber) : SIZE{};
    const SIZE logo{MulDiv(m_logo.GetWidth(), resolutionX, print_impl::kPictureDotsPerInch),
                    MulDiv(m_logo.GetHeight(), resolutionY, print_impl::kPictureDotsPerInch)};

    const LONG nameLeft = area.left + logo.cx + gap;
    const LONG nameRight = area.right - number.cx - (m_shown ? gap : 0);
    CParagraph& name = DotsToHundredths(Width(area), resolutionX) < kFullNameWidth ? m_name : m_fullName;
    const int nameHeight = name.Layout(dc, nameRight - nameLeft, 0, CParagraph::Left);

    const int logoDrop = MulDiv(kLogoFoot, resolutionY, print_impl::kPictureDotsPerInch) - name.GetAscent();
    const LONG textBottom = area.bottom - std::max(logoDrop, 0);
    const LONG logoBottom = textBottom + logoDrop;
    if (draw) {
        m_logo.GetImage()->draw(dc, {area.left, logoBottom - logo.cy, area.left + logo.cx, logoBottom});
        name.Draw(dc, {nameLeft, textBottom - nameHeight, nameRight, textBottom});
        RECT numberPlace{area.right - number.cx, textBottom - number.cy, area.right, textBottom};
        if (m_shown)
            DrawTextW(dc, (m_pageLabel + std::to_wstring(page)).c_str(), -1, &numberPlace,
                      DT_NOPREFIX | DT_VCENTER | DT_CENTER);
    }
    const LONG bottom = std::max(logoBottom, textBottom);
    return {area.left, bottom - std::max({static_cast<LONG>(nameHeight), logo.cy, number.cy}), area.right, bottom};
}

} // namespace

PrintElementPtr CreatePrintElementInformation(BaseViewThreadContext& context) {
    return std::make_shared<PrintElementInformation>(context);
}
