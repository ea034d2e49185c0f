#pragma once

#include "ui/dialogs/ElementDialog.h"

/// A message in HTML above two buttons. The dialog takes the size of the message; DoModal answers IDOK or IDCANCEL, and
/// throws "invalid HTML control" without Init. A derived dialog overrides OnOK, OnCancel and OnLink.
class VeskHTMLDialog : public ElementDialog {
public:
    static constexpr int kOkButton = 1077;
    static constexpr int kCancelButton = 1078;

    using ElementDialog::ElementDialog;

    /// The captions are numbers of texts. Throws while the dialog runs.
    void Init(std::shared_ptr<ElementHTMLite> element, UINT okCaptionId, UINT cancelCaptionId);

protected:
    DialogTemplate GetTemplate() const override;
    bool OnInitDialog() override;
    void OnClicked(int id) override;

private:
    RECT WithRoomForCaption(int button) const;
    void PlaceButtons(int clientWidth, int dy);

    UINT m_okCaptionId = 0;
    UINT m_cancelCaptionId = 0;
};
