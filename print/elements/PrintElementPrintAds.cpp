#include "city/City.h"
#include "print/elements/HTMLPrintJob.h"
#include "print/elements/PrintElementHtml.h"
#include "print/elements/PrintElements.h"

#include "city/BaseQueryCache.h"
#include "core/text/FilledText.h"
#include "core/text/Markup.h"
#include "map/engine/device/JQRaster.h"
#include "print/printer/PrinterLog.h"
#include "ui/html/ImageMap.h"
#include "ui/html/print/HTMLitePrinter.h"

#include <cmath>

namespace {

constexpr const wchar_t* kPictureName = L"banner_image";

std::wstring WholeMillimetres(int pixels) {
    return std::to_wstring(static_cast<int>(std::ceil(pixels * 25.4 / print_impl::kPictureDotsPerInch)));
}

std::wstring MakeContent(const jqMap::JQRaster& picture, const std::wstring& text) {
    return FillText(L"<table width=\"100%\" cellspacing=\"0\" cellpadding=\"0\"><tr>"
                    L"<td style=\"vertical-align:middle; align:left; width:{width}mm;\">"
                    L"<img src=\"banner_image\" style=\"width:{width}mm; height:{height}mm; margin-right:3mm;\"></td>"
                    L"<td width=\"100%\" align=\"left\">",
                    {{L"{width}", WholeMillimetres(picture.GetWidth())},
                     {L"{height}", WholeMillimetres(picture.GetHeight())}}) +
           MarkupToHtml(text) + L"</td></tr></table><hr size=\"1\" color=\"#999999\" style=\"margin-top:3mm\">";
}

/// The city's advert, whole on each page.
class PrintElementPrintAds final : public print_impl::PrintElementHtml, public Private::IPrintElementPropertiesInt {
public:
    explicit PrintElementPrintAds(VeskData::tbl_org_ad_print::i_query& advert) {
        const auto picture = std::make_shared<jqMap::JQRaster>(advert.pict().data(), advert.pict().size());
        const auto images = std::make_shared<ImageMap>();
        images->Add(kPictureName, picture);
        m_document->SetImages(images);
        m_document->LoadHtml(print_impl::MakePageHtml(MakeContent(*picture, advert.text())));
    }

    std::shared_ptr<VeskHidden::IElementPrintJob> CreatePrintJob(HDC) override {
        return CreateHTMLPrintJob(m_document, true);
    }

    bool IsFixed() const override { return true; }
    bool IsAtTop() const override { return true; }
    bool IsAtBottom() const override { return false; }

private:
    std::shared_ptr<HTMLitePrinter> GetDocument() override { return m_document; }

    std::shared_ptr<HTMLitePrinter> m_document = std::make_shared<HTMLitePrinter>();
};

} // namespace

PrintElementPtr CreatePrintElementPrintAds(City& city) try {
    auto* advert = city.GetQueryCache().org_ad_print_query();
    return advert && advert->go_to(1) ? std::make_shared<PrintElementPrintAds>(*advert) : nullptr;
} catch (const std::exception& error) {
    LogPrinterError(error.what());
    return nullptr;
}
