#include "print/map/CalloutPrintElement.h"

#include "api/idl/Menus.h"
#include "api/util/ApiCall.h"
#include "api/util/rasters/RasterSets.h"
#include "map/engine/device/JQRaster.h"
#include "map/view/callouts/CalloutTab.h"
#include "map/view/callouts/JQCallout.h"
#include "platform/drawing/DeviceContexts.h"
#include "print/commands/PopupCommands.h"
#include "print/elements/PrintElementHtml.h"
#include "print/layout/PaperLengths.h"
#include "print/map/PrintCalloutBase.h"
#include "print/map/PrintCalloutPlaces.h"
#include "ui/html/print/HTMLitePrinter.h"
#include "ui/html/print/print_helpers.h"

namespace {

constexpr int kMarkerImage = 584;
constexpr const wchar_t* kMarkerName = L"callout_image";

/// What lies between the body's tags; a text without them is taken whole.
std::wstring BodyOf(const std::wstring& page) {
    constexpr std::wstring_view kStart = L"<body>", kEnd = L"</body>";
    const std::size_t start = page.find(kStart);
    if (start == std::wstring::npos)
        return page;
    const std::size_t from = start + kStart.size();
    return page.substr(from, page.find(kEnd, from) - from);
}

class CalloutPrintElement final : public print_impl::PrintElementHtml,
                                  public Private::IPrintCalloutInt,
                                  public std::enable_shared_from_this<CalloutPrintElement> {
public:
    CalloutPrintElement(PrintElementSet& elements, HWND previewWindow, const jqMap::JQCallout& callout,
                        bool printingEnabled);

    void SetLabel(const std::wstring& label) override;
    void SetViewMode(ViewMode mode) override { m_callout->SetViewMode(mode); }
    ViewMode GetViewMode() const override { return m_callout->GetViewMode(); }
    void SetPrintingEnabled(bool enabled) override { m_callout->SetPrinting(enabled); }
    bool IsPrintingEnabled() const override { return m_callout->IsPrinting(); }
    void PrepareContent(HDC dc) override { m_callout->Render(dc); }
    void FitToPage(HDC dc, const RECT& pageRect) override;
    void ForgetCard() override { m_card.reset(); }
    PrintCalloutPlace GetPlace(const IMapCoordinateConverter& view) const override { return m_callout->GetPlace(view); }
    void SetPlace(const PrintCalloutPlace& place) override { m_callout->SetPlace(place); }
    void ForgetPlace() override { m_callout->ForgetPlace(); }
    void Paint(HDC dc, const IMapCoordinateConverter& view) override { m_callout->Draw(dc, view); }
    bool HandleMouse(UINT message, WPARAM, LPARAM lParam, const IMapCoordinateConverter& view) override {
        return m_callout->OnMouseMessage(message, lParam, view);
    }
    RECT GetRect() const override { return m_callout->GetFrameRect(); }
    RECT GetBounds() const override { return m_callout->GetRepaintRect(); }
    jqMap::tagGeoPoint GetAnchor() const override { return m_callout->GetAnchor(); }
    void SetAnchor(jqMap::tagGeoPoint anchor) override { m_callout->SetAnchor(anchor); }
    const jqMap::JQCallout* GetCallout() const override { return m_callout->GetCallout(); }
    void AddPreviewCommands(VeskCore::IControlSet& menu) override;

private:
    std::wstring MarkerImageHtml() const;
    std::wstring BuildMarkerHtml() const;
    std::wstring BuildInfoCardHtml(const std::wstring& content) const;
    std::shared_ptr<HTMLitePrinter> GetDocument() override;
    std::shared_ptr<HTMLitePrinter> MakeCard() const;

    PrintElementSet& m_elements;
    std::shared_ptr<IImageMap> m_images;
    std::unique_ptr<PrintCalloutBase> m_callout;
    bool m_canChangeView = true;
    std::wstring m_label;
    std::shared_ptr<HTMLitePrinter> m_card; ///< Kept, because every page begins a pass. Null until it is needed.
    SIZE m_markerSize;                      ///< in millimetres
};

CalloutPrintElement::CalloutPrintElement(PrintElementSet& elements, HWND previewWindow, const jqMap::JQCallout& callout,
                                         bool printingEnabled)
    : m_elements(elements) {
    const auto marker = std::make_shared<jqMap::JQRaster>(kMarkerImage, nullptr);
    m_markerSize = print_impl::GetSizeOnPaper(*marker);

    const auto tab = callout.GetTab(callout.GetActiveTab());
    const auto own = std::make_shared<ImageMap>();
    own->Add(kMarkerName, marker);
    m_images = std::make_shared<VeskUtil::JoinedImageMap>(own, tab ? tab->GetElement().GetImages() : nullptr);
    m_callout = std::make_unique<PrintCalloutBase>(previewWindow, callout, m_images, printingEnabled);
}

// On the map

/// Lowered to the middle of the digits, which are as high as the image.
std::wstring CalloutPrintElement::MarkerImageHtml() const {
    return std::wstring(L"<img src=\"") + kMarkerName + L"\" style=\"vertical-align:-1.4mm; width:" +
           std::to_wstring(m_markerSize.cx) + L"mm; height:" + std::to_wstring(m_markerSize.cy) + L"mm;\">";
}

std::wstring CalloutPrintElement::BuildMarkerHtml() const {
    return print_impl::MakePageHtml(L"<nobr>" + MarkerImageHtml() + m_label + L"</nobr>",
                                    std::to_wstring(m_markerSize.cy) + L"mm");
}

void CalloutPrintElement::SetLabel(const std::wstring& label) {
    if (label == m_label)
        return;
    m_label = label;
    ForgetCard();
    m_callout->SetSimpleHtml(BuildMarkerHtml());
}

void CalloutPrintElement::FitToPage(HDC dc, const RECT& pageRect) {
    const SIZE content = m_callout->GetContentSize();
    const int pageWidth = DotsToHundredths(Width(pageRect), GetDeviceCaps(dc, LOGPIXELSX));
    const int pageHeight = DotsToHundredths(Height(pageRect), GetDeviceCaps(dc, LOGPIXELSY));
    if (content.cx <= pageWidth / 2 && content.cy <= pageHeight / 4)
        return;
    SetViewMode(Simple);
    m_canChangeView = false;
}

void CalloutPrintElement::AddPreviewCommands(VeskCore::IControlSet& menu) {
    const auto add = [&](const ComPtr<VeskCore::ICommandAction>& command) {
        Tell(&menu, &VeskCore::IControlSet::AddControl, command);
    };
    if (m_canChangeView)
        add(MakeCalloutViewSwitch(m_elements, shared_from_this(), GetViewMode() == Full ? Simple : Full));
    add(MakeCalloutPrintingSwitch(m_elements, shared_from_this(), !IsPrintingEnabled()));
}

// The card

std::wstring CalloutPrintElement::BuildInfoCardHtml(const std::wstring& content) const {
    std::wstring title = m_callout->GetTitleHtml();
    if (!title.empty())
        title = L"<tr><td colspan=\"2\">" + title + L"</td></tr>";
    return print_impl::MakePageHtml(
        L"<table cellspacing=\"0\" cellpadding=\"0\" vesk_full_h_print=\"1\">" + title +
        L"<tr><td style=\"width:max-intrinsic;display:block; vertical-align:top; color:#808080; font-size:" +
        std::to_wstring(m_markerSize.cy) + L"mm;\">" + MarkerImageHtml() + m_label +
        L"</td><td style=\"padding-left:2mm;\">" + content + L"<br></td></tr></table>");
}

std::shared_ptr<HTMLitePrinter> CalloutPrintElement::GetDocument() {
    if (GetViewMode() == Full)
        return nullptr;
    if (!m_card)
        m_card = MakeCard();
    return m_card;
}

std::shared_ptr<HTMLitePrinter> CalloutPrintElement::MakeCard() const {
    auto printer = std::make_shared<HTMLitePrinter>();
    printer->SetImages(m_images);
    printer->LoadHtml(BuildInfoCardHtml(BodyOf(m_callout->GetFullHtml())));
    print_helpers::remove_scrolls(printer.get());
    print_helpers::remove_100percent_height(printer.get());
    return printer;
}

} // namespace

PrintElementPtr CreateCalloutPrintElement(PrintElementSet& elements, HWND previewWindow,
                                          const jqMap::JQCallout& callout, bool printingEnabled) {
    return std::make_shared<CalloutPrintElement>(elements, previewWindow, callout, printingEnabled);
}
