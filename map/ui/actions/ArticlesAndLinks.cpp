#include "app/view/BaseViewThreadContext.h"
#include "city/City.h"
#include "core/links/OpenUrl.h"
#include "data/file/vesk_data_file.h"
#include "data/tables/organisations/tbl_org.h"
#include "map/ui/actions/MapObjectInfoActionsImpl.h"
#include "ui/help/CHelpRefFile.h"

bool MapObjectInfoActions::ShowHelpTopic(std::uint32_t fileId, const std::wstring& topic) {
    if (fileId == 0 || topic.empty())
        return false;

    BaseViewThreadContext& context = m_impl->context;
    auto file = m_impl->helpFiles.Find(fileId);
    if (!file) {
        file = CHelpRefFile::FromDataStore(context.GetCity().GetDataFile().get_tables(), fileId);
        m_impl->helpFiles.Insert(fileId, file);
    }
    return file->ShowTopic(*context.GetHelp(), topic);
}

bool MapObjectInfoActions::ShowOrgAdArticle(std::uint32_t orgId) {
    const auto* organisations = m_impl->context.GetCity().GetDataFile().get_tables().get<VeskData::tbl_org>();
    const auto advert = organisations ? organisations->get_ad(orgId) : nullptr;
    return advert && ShowHelpTopic(advert->file, advert->article);
}

bool MapObjectInfoActions::ShowOrgDiscountArticle(std::uint32_t orgId) {
    const auto* organisations = m_impl->context.GetCity().GetDataFile().get_tables().get<VeskData::tbl_org>();
    const auto advert = organisations ? organisations->get_discount(orgId) : nullptr;
    return advert && ShowHelpTopic(advert->file, advert->article);
}

void MapObjectInfoActions::OpenWebAddress(const std::wstring& address) {
    const bool hasScheme = address.starts_with(L"http://") || address.starts_with(L"https://");
    OpenUrl(hasScheme ? address : L"http://" + address);
}

void MapObjectInfoActions::OpenMailAddress(const std::wstring& address) {
    OpenUrl(L"mailto:" + address);
}
