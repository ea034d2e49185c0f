#pragma once

#include "app/shell/cities/CityList.h"
#include "core/dialogs/CImageHyperLink.h"
#include "core/dialogs/ModalDialog.h"
#include "ui/html/view/IElementHTMLiteEventHandler.h"

/// "Открыть базу города": opens one of the known cities, or any city's file. It also works before any city is open.
class OpenBaseDialog final : public ModalDialog, private IElementHTMLiteEventHandler {
public:
    OpenBaseDialog();
    ~OpenBaseDialog() override;

    /// IDOK when a city or the update centre was chosen, 0 when it was closed.
    INT_PTR DoModal() override;

private:
    class BasesViewWindow;

    DialogTemplate GetTemplate() const override;
    bool OnInitDialog() override;
    void OnOK() override { OnOpenFromFile(); }
    void OnCancel() override { EndDialog(0); }
    void OnClicked(int id) override;

    void OnLink(const std::wstring& href) override;
    void OnInvalidate(const RECT& area) override;

    void OnOpenFromFile();
    void OnUpdateCentreLink();

    VeskUtil::CImageHyperLink m_link;
    std::optional<CityList> m_cities;
    std::unique_ptr<BasesViewWindow> m_listWindow;
    /// Runs when the window has gone, which would otherwise put its owner in front of what was chosen.
    std::function<void()> m_showChoice;
};
