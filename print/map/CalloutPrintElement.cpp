#include "print/map/CalloutPrintElement.h"

#include "api/idl/Menus.h"
#include "api/util/ApiCall.h"
#include "map/engine/device/JQRaster.h"
#include "map/view/callouts/CalloutTab.h"
#include "map/view/callouts/JQCallout.h"
#include "platform/drawing/DeviceContexts.h"
#include "platform/windows/MessageCodes.h"
#include "print/commands/PopupCommands.h"
#include "print/elements/HTMLPrintJob.h"
#include "print/layout/PaperLengths.h"
#include "print/map/PrintCalloutBase.h"
#include "ui/html/print/HTMLitePrinter.h"
#include "ui/html/print/print_helpers.h"

#include <cstdlib>

namespace {

constexpr int kMarkerImage = 584;
constexpr int kMarkerDotsPerInch = 600;
constexpr const wchar_t* kMarkerName = L"callout_image";

constexpr const wchar_t* kNoMargins = L"margin-left:0px;margin-right:0px;margin-top:0px;margin-bottom:0px;";

/// What lies between the body's tags; a text without them is taken whole.
std::wstring BodyOf(const std::wstring& page) {
    constexpr std::wstring_view kStart = L"<body>", kEnd = L"</body>";
    const std::size_t start = page.find(kStart);
    if (start == std::wstring::npos)
        return page;
    const std::size_t from = start + kStart.size();
    return page.substr(from, page.find(kEnd, from) - from);
}

std::wstring PageWith(const std::wstring& fontSize, const std::wstring& body) {
    return L"<html><head><style>"
           L"body {margin-top:0px; margin-bottom:0px; margin-left:0px; margin-right:0px;}"
           L"html {background-color: transparent; font-family:" +
           std::wstring(jqMap::GetCalloutFont().lfFaceName) + L"; font-size:" + fontSize +
           L";}"
           L"</style></head><body>" +
           body + L"</body></html>";
}

class CalloutPrintElement final : public VeskHidden::IPrintElement,
                                  public Private::IPrintCalloutInt,
                                  public std::enable_shared_from_this<CalloutPrintElement> {
public:
    CalloutPrintElement(BaseViewThreadContext& context, HWND previewWindow, const jqMap::JQCallout& callout,
                        bool printingEnabled);

    int GetWidth(HDC dc, int availableWidth) override { return LoadInfoCard()->ContentWidth(dc, availableWidth); }
    std::shared_ptr<VeskHidden::IElementPrintJob> CreatePrintJob(HDC dc) override;

    void SetLabel(const std::wstring& label) override;
    void SetViewMode(ViewMode mode) override { m_callout->SetViewMode(mode); }
    ViewMode GetViewMode() const override { return m_callout->GetViewMode(); }
    void SetPrintingEnabled(bool enabled) override { m_callout->SetPrinting(enabled); }
    bool IsPrintingEnabled() const override { return m_callout->IsPrinting(); }
    void PrepareContent(HDC dc) override { m_callout->Render(dc); }
    void FitToPage(HDC dc, const RECT& pageRect) override;
    void Paint(HDC dc, const IMapCoordinateConverter& view) override { m_callout->Draw(dc, view); }
    bool HandleMouse(UINT message, WPARAM, LPARAM lParam, const IMapCoordinateConverter& view) override {
        return m_callout->OnMouseMessage(message, lParam, view);
    }
    RECT GetRect() const override { return m_callout->GetFrameRect(); }
    RECT GetBounds() const override { return m_callout->GetRepaintRect(); }
    jqMap::tagGeoPoint GetAnchor() const override { return m_callout->GetAnchor(); }
    const jqMap::JQCallout* GetCallout() const override { return m_callout->GetCallout(); }
    void AddPreviewCommands(VeskCore::IControlSet& menu) override;

private:
    class JoinedImageMap;

    std::wstring MarkerImageHtml() const;
    std::wstring BuildMarkerHtml() const;
    std::wstring BuildInfoCardHtml(const std::wstring& content) const;
    std::shared_ptr<HTMLitePrinter> LoadInfoCard() const;

    BaseViewThreadContext& m_context;
    std::shared_ptr<IImageMap> m_images;
    std::unique_ptr<PrintCalloutBase> m_callout;
    bool m_canChangeView = true;
    std::wstring m_label;
    SIZE m_markerSize; ///< in millimetres
};

/// The marker's picture, and those of the callout's own page.
class CalloutPrintElement::JoinedImageMap final : public ImageMap {
public:
    explicit JoinedImageMap(std::shared_ptr<IImageMap> pageImages) : m_pageImages(std::move(pageImages)) {}

    std::shared_ptr<IJQRasterBuffer> Get(const std::wstring& name) override {
        if (auto own = ImageMap::Get(name))
            return own;
        return m_pageImages ? m_pageImages->Get(name) : nullptr;
    }

private:
    const std::shared_ptr<IImageMap> m_pageImages;
};

CalloutPrintElement::CalloutPrintElement(BaseViewThreadContext& context, HWND previewWindow,
                                         const jqMap::JQCallout& callout, bool printingEnabled)
    : m_context(context) {
    const auto marker = std::make_shared<jqMap::JQRaster>(kMarkerImage, nullptr);
    const auto toMillimetres = [](int pixels) { return pixels * 254 / (kMarkerDotsPerInch * 10); };
    m_markerSize = {toMillimetres(marker->GetWidth()), toMillimetres(marker->GetHeight())};

    const auto tab = callout.GetTab(callout.GetActiveTab());
    const auto images = std::make_shared<JoinedImageMap>(tab ? tab->GetElement().GetImages() : nullptr);
    images->Add(kMarkerName, marker);
    m_images = images;
    m_callout = std::make_unique<PrintCalloutBase>(previewWindow, callout, m_images, printingEnabled);
}

// On the map

std::wstring CalloutPrintElement::MarkerImageHtml() const {
    return std::wstring(L"<img src=\"") + kMarkerName + L"\" align=\"middle\" style=\"width:" +
           std::to_wstring(m_markerSize.cx) + L"mm; height:" + std::to_wstring(m_markerSize.cy) + L"mm;\">";
}

std::wstring CalloutPrintElement::BuildMarkerHtml() const {
    return PageWith(std::to_wstring(m_markerSize.cy) + L"mm", L"<nobr>" + MarkerImageHtml() + m_label + L"</nobr>");
}

void CalloutPrintElement::SetLabel(const std::wstring& label) {
    if (label == m_label)
        return;
    m_label = label;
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
        add(MakeCalloutViewSwitch(m_context, shared_from_this(), GetViewMode() == Full ? Simple : Full));
    add(MakeCalloutPrintingSwitch(m_context, shared_from_this(), !IsPrintingEnabled()));
}

// The card

std::wstring CalloutPrintElement::BuildInfoCardHtml(const std::wstring& content) const {
    const std::wstring rowStart = std::wstring(L"<tr style=\"") + kNoMargins + L"\">";
    std::wstring title = GetViewMode() == Simple ? m_callout->GetTitleHtml() : std::wstring();
    if (!title.empty())
        title = rowStart + L"<td colspan=\"2\">" + title + L"</td></tr>";
    return PageWith(std::to_wstring(std::abs(jqMap::GetCalloutFont().lfHeight)) + L"px",
                    std::wstring(L"<table style=\"") + kNoMargins + L"\">" + title + rowStart +
                        L"<td style=\"width:max-intrinsic;display:block; vertical-align:top;font-size:" +
                        std::to_wstring(m_markerSize.cy) + L"mm; color:#808080;" + kNoMargins + L"\">" +
                        MarkerImageHtml() + m_label + L"</td><td style=\"padding-left:1mm;\">" + content +
                        L"<br></td></tr></table>");
}

std::shared_ptr<HTMLitePrinter> CalloutPrintElement::LoadInfoCard() const {
    auto printer = std::make_shared<HTMLitePrinter>();
    printer->SetImages(m_images);
    printer->LoadHtml(BuildInfoCardHtml(BodyOf(m_callout->GetFullHtml())));
    print_helpers::remove_scrolls(printer.get());
    print_helpers::remove_100percent_height(printer.get());
    return printer;
}

std::shared_ptr<VeskHidden::IElementPrintJob> CalloutPrintElement::CreatePrintJob(HDC) {
    return GetViewMode() == Full ? nullptr : CreateHTMLPrintJob(LoadInfoCard(), false);
}

} // namespace

PrintElementPtr CreateCalloutPrintElement(BaseViewThreadContext& context, HWND previewWindow,
                                          const jqMap::JQCallout& callout, bool printingEnabled) {
    return std::make_shared<CalloutPrintElement>(context, previewWindow, callout, printingEnabled);
}
