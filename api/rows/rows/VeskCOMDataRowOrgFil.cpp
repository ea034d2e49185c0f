#include "api/rows/rows/VeskCOMDataRowOrgFil.h"

#include "api/rows/RowTypes.h"
#include "api/rows/VeskCOMDatabase.h"
#include "api/rows/cards/BranchFacts.h"
#include "api/rows/cards/VeskContactList.h"
#include "api/rows/cards/VeskRubricList.h"
#include "api/rows/discounts/ActiveOrgDiscounts.h"
#include "api/rows/features/PlaceFeatures.h"
#include "api/rows/rows/CardScans.h"
#include "api/rows/tables/VeskCOMTableAddress.h"
#include "api/rows/tables/VeskCOMTableWorkTime.h"
#include "city/BaseQueryCache.h"
#include "city/City.h"
#include "core/links/ProductAddresses.h"
#include "core/text/Escaping.h"
#include "core/text/Markup.h"
#include "core/text/Utf8.h"
#include "data/file/vesk_data_file.h"

using namespace VeskCore;

namespace {

constexpr std::wstring_view kAddressPrefix = L"addr_";
constexpr const char* kReviewPath = "r/";
constexpr const char* kReviewQuery = "?utm_source=velm-desktop&utm_medium=link&utm_campaign=organizacii";

} // namespace

VeskCOMDataRowOrgFil::VeskCOMDataRowOrgFil(VeskCOMDatabase& database, std::uint32_t index, bool alwaysShown,
                                           IDataRow* organisation)
    : m_alwaysShown(alwaysShown), m_currentDiscount(Discounts::FilHasCurrentDiscount(database.GetCity(), index)) {
    Init(database, RowType::kOrgFil, index);
    SetParent(organisation);
}

VeskCOMDataRowOrgFil::~VeskCOMDataRowOrgFil() = default;

void VeskCOMDataRowOrgFil::ApplyHint(const VeskData::fil_list_item& hint) {
    SetBuilding(hint.map_oid, hint.has_coords, {hint.x, hint.y});
}

std::uint32_t VeskCOMDataRowOrgFil::GetBuildingId() {
    if (!m_place)
        LoadFilRecord();
    return m_place->objectId;
}

ComPtr<IFeature> VeskCOMDataRowOrgFil::GetAddrFeature() {
    // Not the table's feature, which may have the point of another address of the building.
    if (!m_building && GetBuildingId() != 0)
        m_building = MakeObject<VeskCOMFeatureMapBuilding>(GetDatabase(), *m_place);
    return m_building;
}

std::wstring VeskCOMDataRowOrgFil::GetAdCommentText() {
    return MarkupToPlain(HtmlToMarkup(GetAdComment()));
}

const VeskContactList& VeskCOMDataRowOrgFil::GetContactList() {
    if (!m_contacts) {
        BaseQueryCache& queries = GetDatabase().GetCity().GetQueryCache();
        m_contacts =
            std::make_unique<VeskContactList>(*queries.contact_query(), GetIndex(), *queries.phone_format_query(),
                                              GetDatabase().GetCity().GetDataFile().get_options());
    }
    return *m_contacts;
}

const VeskRubricList& VeskCOMDataRowOrgFil::GetRubricList() {
    if (!m_rubrics)
        m_rubrics = std::make_unique<VeskRubricList>(
            GetDatabase(), GetDatabase().GetCity().GetQueryCache().fil_rub_query(), GetIndex());
    return *m_rubrics;
}

const std::vector<std::wstring>& VeskCOMDataRowOrgFil::GetPaymentTypes() {
    if (!m_paymentTypes)
        m_paymentTypes = ReadPaymentCodes(GetDatabase().GetCity().GetQueryCache(), GetIndex());
    return *m_paymentTypes;
}

std::shared_ptr<const WorkTimeWeek> VeskCOMDataRowOrgFil::GetWorkTime() {
    if (!m_workTime && LoadFilRecord().workTime != 0)
        m_workTime = GetDatabase().GetWorkTimeTable().GetWorkTime(m_record->workTime);
    return m_workTime ? m_workTime->GetWeek() : nullptr;
}

std::string VeskCOMDataRowOrgFil::GetReviewLink() {
    static const std::string site = WideToUtf8(GetProductAddress(ProductAddress::ReviewsSite));
    return site + kReviewPath + std::to_string(GetReviewId()) + kReviewQuery;
}

bool VeskCOMDataRowOrgFil::LoadValue(const std::wstring& name) {
    if (name == L"addr_feature") {
        if (GetAddrFeature())
            SetValue(name, RowValue(m_building));
    } else if (name == L"addr_extinfo") {
        if (!GetOffice().empty())
            SetValue(name, GetOffice());
    } else if (name.starts_with(kAddressPrefix)) {
        LoadAddressRows();
    } else if (name.starts_with(kRubricPrefix)) {
        SetRowList(kRubricPrefix, GetRubricList().GetRubrics());
    } else {
        return false;
    }
    return true;
}

void VeskCOMDataRowOrgFil::LoadAddressRows() {
    if (m_addressRowsLoaded)
        return;

    VeskCOMTableAddress& table = GetDatabase().GetAddressTable();
    std::vector<ComPtr<IDataRow>> rows;
    for (const VeskData::address_record& address : LoadFilRecord().addresses)
        rows.push_back(table.GetAddressForRecord(address));
    SetRowList(kAddressPrefix, rows);
    m_addressRowsLoaded = true;
}

const VeskCOMDataRowOrgFil::Record& VeskCOMDataRowOrgFil::LoadFilRecord() {
    if (m_record)
        return *m_record;

    auto& scan = SeekFilCardScan(GetDatabase().GetCity(), GetIndex());
    SetBuilding(scan.map_oid(), scan.has_map_point(), {scan.map_x(), scan.map_y()});

    const bool hasComment = *scan.ad_comment() != 0;
    const VeskData::row_uid uid = scan.uid();
    m_record = std::make_unique<Record>(Record{
        .title = HtmlEscape(scan.title()),
        .addresses = scan.addresses(),
        .addressText = FormatAddressList(scan.addresses()),
        .office = HtmlEscape(scan.office()),
        .adComment = hasComment ? MarkupToHtml(scan.ad_comment()) : L"",
        .adCommentWarning = hasComment ? WarningHtml(GetDatabase().GetCity(), scan.ad_comment_warning()) : L"",
        .workTime = scan.wrk_time(),
        .workTimeComment = OptionalTextHtml(scan.wrk_time_comment()),
        .showReviewLink = scan.show_dresk_link(),
        .reviewCount = scan.dresk_review_count(),
        .reviewId = std::uint64_t{uid.gtk} << 32 | uid.pk,
    });
    return *m_record;
}

void VeskCOMDataRowOrgFil::SetBuilding(std::uint32_t objectId, bool hasPoint, jqMap::tagGeoPoint point) {
    if (!m_place)
        m_place = BuildingPlace{objectId, hasPoint ? std::optional(point) : std::nullopt};
}
