#pragma once

#include "feedback/card/CardModel.h"
#include "feedback/editors/FeedbackMainEditor.h"
#include "platform/drawing/ImageList.h"

class City;
class fipWinImage;

namespace Feedback {

struct PaymentTypeInfo {
    std::wstring code;
    std::wstring name;
    std::shared_ptr<fipWinImage> icon; ///< null without one that can be shown
};
using PaymentTypeList = std::vector<PaymentTypeInfo>;

/// What the city knows, in its order; empty for a city without payment types.
PaymentTypeList MakePaymentTypeList(City& city);

/// All payment types, with a check mark at the item's.
class SubDialogPayment final : public FeedbackSubDialogBase {
public:
    SubDialogPayment(PaymentTypes& item, PaymentTypeList types);
    ~SubDialogPayment() override;

    std::vector<DialogItem> MakeItems() const override;
    void OnInitDialog(HWND editor) override;
    bool HasContent() const override;
    /// Codes that the city does not know stay in the item.
    bool Apply() override;

private:
    int AddPicture(const PaymentTypeInfo& type);
    bool IsListed(const std::wstring& code) const;

    PaymentTypes& m_item;
    const PaymentTypeList m_types;
    HIMAGELIST m_pictures;
    HWND m_list = nullptr;
};

} // namespace Feedback
