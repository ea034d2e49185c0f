#include "directory/org/discounts/CDiscountsDlg.h"

#include "api/util/rasters/RasterSets.h"
#include "city/City.h"
#include "core/dialogs/DialogItems.h"
#include "core/links/OpenUrl.h"
#include "core/text/StringResource.h"
#include "directory/org/discounts/DiscountsDialog.h"
#include "directory/org/discounts/DiscountsHtmlBuilder.h"
#include "directory/org/discounts/DiscountsImages.h"
#include "directory/org/discounts/PrintHtmlPage.h"
#include "platform/programs/Shell.h"
#include "platform/windows/Messages.h"
#include "platform/windows/WindowIcons.h"
#include "strings/MapMarkText.h"
#include "ui/dialogs/HtmlWindow.h"
#include "ui/frame/view/TellFailure.h"

namespace {

constexpr int kPlaceholder = 1296;
/// 514 by 257 units of an 8-point font. In those of our larger one it would not fit a screen of 1024 pixels.
constexpr SIZE kSize{771, 418};
constexpr int kIcon = 1059;

} // namespace

namespace Discounts {

CDiscountsDlg::CDiscountsDlg(City& city, std::uint32_t organisation, std::uint32_t branch)
    : m_city(city), m_folder(HtmlUi::GetResourceArchive().GetAdapter(L"DiscountsUI/", &city)),
      m_navigator(city, organisation, branch) {}

CDiscountsDlg::~CDiscountsDlg() = default;

DialogTemplate CDiscountsDlg::GetTemplate() const {
    using namespace DialogItems;
    return {.caption = LoadStringResource(MapMarkText::kDiscountsTitle),
            .style = WS_POPUP | WS_CAPTION | WS_SYSMENU,
            .width = kSize.cx,
            .height = kSize.cy,
            .items = {Hidden(Label(kPlaceholder, {}, {0, 0, kSize.cx, kSize.cy}))},
            .inPixels = true,
            .helpPage = L"cards.html#discounts"};
}

bool CDiscountsDlg::OnInitDialog() {
    SendMessageW(Handle(), WM_SETICON, ICON_SMALL, reinterpret_cast<LPARAM>(LoadSharedIcon(nullptr, kIcon)));

    const auto pictures = std::make_shared<DiscountsImages>(m_city);
    m_htmlWindow = std::make_unique<CoolRubricator::HtmlWindow>(
        Item(kPlaceholder), std::make_shared<VeskUtil::JoinedImageMap>(pictures, m_folder->Images()),
        [this] { return GetPageHtml(); }, [this](const std::wstring& text) { OnHtmlLink(text); });
    return true;
}

std::wstring CDiscountsDlg::GetPageHtml() const {
    return m_navigator.RenderPage(DiscountsHtmlBuilder(*m_folder));
}

void CDiscountsDlg::OnHtmlLink(const std::wstring& text) try {
    // On the pages only outside addresses are whole ones.
    if (Platform::WebAddress(text) == text)
        return OpenUrl(text);
    if (text == L"PrintDiscount")
        return PrintHtmlPage(Handle(), m_navigator.RenderPrintPage(DiscountsHtmlBuilder(*m_folder)),
                             m_htmlWindow->GetImages());

    if (const std::uint32_t id = ParseDiscountDetailsLink(text))
        m_navigator.ShowDetails(id, true);
    else if (text == L"Back")
        m_navigator.GoBack();
    else if (text == L"AllDiscounts")
        m_navigator.ShowAll();
    else
        return;
    m_htmlWindow->Render();
} catch (const std::exception& error) {
    TellFailure(Handle(), MapMarkText::kDiscountsNotShown, error);
}

} // namespace Discounts

void ShowDiscountsDialog(City& city, std::uint32_t organisation, std::uint32_t branch) try {
    Discounts::CDiscountsDlg(city, organisation, branch).DoModal();
} catch (const std::exception& error) {
    TellFailure(nullptr, MapMarkText::kDiscountsNotShown, error);
}
