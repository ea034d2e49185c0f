#pragma once

#include "core/dialogs/ModalDialog.h"

class City;

/// "Выходные данные": the imprint in the header of the view's data file.
class CMediaImprintDlg final : public ModalDialog {
public:
    explicit CMediaImprintDlg(City& city) : m_city(city) {}

private:
    DialogTemplate GetTemplate() const override;
    bool OnInitDialog() override;

    City& m_city;
};
