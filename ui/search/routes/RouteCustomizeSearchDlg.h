#pragma once

#include "core/dialogs/ModalDialog.h"
#include "platform/objects/VariantTime.h"

class RouteStopList;

/// "Параметры поиска проезда": for which moment a car route is built, and whether it is the quickest or the shortest.
/// "OK" writes both into the list; they count from the next search.
class RouteCustomizeSearchDlg final : public ModalDialog {
public:
    RouteCustomizeSearchDlg(RouteStopList& list, HWND owner) : ModalDialog(owner), m_list(list) {}

private:
    DialogTemplate GetTemplate() const override;
    bool OnInitDialog() override;
    void OnClicked(int id) override;
    void OnOK() override;

    void MakeSizeEven(int id);
    void ShowCriterion();
    void ShowMoment();
    void EnablePickers();
    /// What the two pickers show, to the minute.
    DATE GetPickedMoment() const;

    RouteStopList& m_list;
};
