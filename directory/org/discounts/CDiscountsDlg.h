#pragma once

#include "core/dialogs/ModalDialog.h"
#include "directory/org/discounts/DiscountsNavigator.h"

#include <memory>

class City;

namespace CoolRubricator {
class HtmlWindow;
}

namespace HtmlUi {
class ZipArchivePathAdapter;
}

namespace Discounts {

/// The current discounts of one organisation, as pages that link to each other.
class CDiscountsDlg final : public ModalDialog {
public:
    /// The branch may be 0. Throws when the organisation or one of its branches cannot be read.
    CDiscountsDlg(City& city, std::uint32_t organisation, std::uint32_t branch);
    ~CDiscountsDlg() override;

private:
    DialogTemplate GetTemplate() const override;
    bool OnInitDialog() override;
    /// Enter is no answer to anything here.
    void OnOK() override {}

    std::wstring GetPageHtml() const;
    void OnHtmlLink(const std::wstring& text);

    City& m_city;
    const std::shared_ptr<HtmlUi::ZipArchivePathAdapter> m_folder;
    DiscountsNavigator m_navigator;
    std::unique_ptr<CoolRubricator::HtmlWindow> m_htmlWindow;
};

} // namespace Discounts
