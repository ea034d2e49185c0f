#pragma once

#include "directory/org/DirectoryOrg.h"

#include <map>

class City;
class IJQRasterBuffer;

/// The ways in which the branches of a city take payment.
class DirectoryOrg::PaymentType {
public:
    struct PaymentData {
        /// Plain.
        std::wstring name;
        /// Null when it has none that can be shown.
        std::shared_ptr<IJQRasterBuffer> picture;
    };

    /// Reads the city's table at once; what it cannot read stays unknown.
    class PaymentDataManager {
    public:
        explicit PaymentDataManager(City& city);

        /// Null for an unknown code.
        std::shared_ptr<const PaymentData> Find(std::wstring_view code) const;
        /// An unknown code is its own name.
        std::wstring GetName(const std::wstring& code) const;

    private:
        std::map<std::wstring, std::shared_ptr<const PaymentData>, std::less<>> m_types;
    };

    /// With a code behind them, these name its picture on a card and in a tooltip.
    static constexpr std::wstring_view kImagePrefix = L"vesk:payment:";
    static constexpr std::wstring_view kTooltipImagePrefix = L"vesk:payment_tt:";

    explicit PaymentType(City& city) : m_data(std::make_shared<PaymentDataManager>(city)) {}

    /// It may outlive the view.
    const std::shared_ptr<const PaymentDataManager>& GetDataManager() const { return m_data; }

private:
    std::shared_ptr<const PaymentDataManager> m_data;
};
