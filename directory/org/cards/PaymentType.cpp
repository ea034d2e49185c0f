#include "directory/org/cards/PaymentType.h"

#include "city/BaseQueryCache.h"
#include "city/City.h"
#include "core/log/Log.h"
#include "directory/org/cards/OrgImages.h"

using PaymentType = DirectoryOrg::PaymentType;

PaymentType::PaymentDataManager::PaymentDataManager(City& city) {
    try {
        auto* types = city.GetQueryCache().payment_type_query();
        for (bool found = types && types->go_to(VeskData::kFirstRow); found; found = types->next()) {
            PaymentData data{types->name(), KeepPicture(types->pict())};
            m_types.emplace(types->code(), std::make_shared<PaymentData>(std::move(data)));
        }
    } catch (const std::exception& error) {
        VeskLog::Log<VeskLog::lvl::ERROR>(L"DirectoryOrg") << "can't read the payment types: " << error.what();
    }
}

std::shared_ptr<const PaymentType::PaymentData> PaymentType::PaymentDataManager::Find(std::wstring_view code) const {
    const auto found = m_types.find(code);
    return found == m_types.end() ? nullptr : found->second;
}

std::wstring PaymentType::PaymentDataManager::GetName(const std::wstring& code) const {
    const auto data = Find(code);
    return data ? data->name : code;
}
