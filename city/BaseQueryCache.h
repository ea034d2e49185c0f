#pragma once

#include "data/tables/adverts/advert_tables.h"
#include "data/tables/adverts/tbl_ad_discounts.h"
#include "data/tables/contacts/contact_tables.h"
#include "data/tables/organisations/service_tables.h"
#include "data/tables/organisations/tbl_fil.h"
#include "data/tables/organisations/tbl_org.h"
#include "data/tables/places/place_dictionaries.h"
#include "data/tables/places/tbl_address_elem.h"
#include "data/tables/places/tbl_building.h"
#include "data/tables/places/tbl_city.h"
#include "data/tables/places/tbl_street.h"
#include "data/tables/rubrics/rubric_links.h"
#include "data/tables/rubrics/rubric_tables.h"
#include "data/tables/transport/network_tables.h"
#include "data/tables/transport/tbl_ctr_route.h"
#include "data/tables/transport/tbl_ctr_station.h"

#include <memory>

namespace VeskData {
class vesk_data_file;
}

/// The ready-made queries of one city, each built on first request and kept as long as the cache. All callers of a
/// getter share one query, so each positions it before reading. For the UI thread only.
///
/// A getter that fails keeps nothing, and the next call tries again. The errors of the data file pass through.
class BaseQueryCache {
public:
    explicit BaseQueryCache(VeskData::vesk_data_file& dataFile) : m_dataFile(dataFile) {}

    /// These throw Tesvil::exception when the city lacks their table.
    VeskData::table_with_uid::i_query_uid* rub3_uid_query();
    VeskData::srv_dictionary_impl::i_query* rub1_query_name();
    VeskData::tbl_rub2::i_query_rub1* rub2_query_rub1();
    VeskData::srv_dictionary_impl::i_query* rub2_query_name();
    VeskData::tbl_rub3::i_query_rub2* rub3_query_rub2();
    VeskData::srv_dictionary_impl::i_query* rub3_query_name();
    VeskData::table_with_uid::i_query_uid* org_uid_query();
    VeskData::srv_idx_impl::cursor* org_by_id();
    VeskData::tbl_org::i_query_cardscan* org_query_cardscan();
    VeskData::tbl_fil::i_query_org* fil_org_query();
    VeskData::tbl_fil::i_query_cardscan* fil_query_cardscan();
    VeskData::tbl_fil_contact::i_query_cardscan* contact_query();
    VeskData::tbl_city::i_query_city* city_query();
    VeskData::tbl_street::i_query_street_name* street_query();
    VeskData::tbl_address_elem::i_query_address* address_query();
    VeskData::tbl_address_elem::i_query_mapoid* address_map_query();
    VeskData::tbl_district::i_query_full_district_name* district_query();
    VeskData::tbl_ctr_station::i_query_station* station_name_query();
    VeskData::tbl_station_type::i_query_info* station_type_query();
    VeskData::tbl_ctr_route::i_query_info* ctr_route_query();
    VeskData::tbl_ctr_route_trip::i_query_info* ctr_route_trip_query();
    VeskData::tbl_ctr_rt_stop::i_query_info* ctr_rt_stop_query();
    VeskData::tbl_ctr_segment::i_query_info* ctr_segment_query();
    VeskData::tbl_ctr_st_stop::i_query_info* ctr_st_stop_query();
    VeskData::tbl_road_name::i_query_road_name* road_name_query();
    VeskData::tbl_building::i_query_building_info* building_query();

    /// These return null when the city lacks their table or column.
    VeskData::tbl_rub3::i_query_priority* rub3_query_priority();
    VeskData::tbl_rub3::i_query_rub3_id* rub3_query_rub3_id();
    VeskData::tbl_rub3_advertisement::i_query_by_rub* rub3_advertisement_query_by_rub();
    VeskData::itf_rub::i_query_rub* org_rub_query();
    VeskData::itf_rub::i_query_rub* fil_rub_query();
    VeskData::tbl_org_ad_print::i_query* org_ad_print_query();
    VeskData::tbl_adprop::i_query_orgadprop* adprop_query();
    VeskData::tbl_ad_warnings::i_query* ad_warnings_query();
    VeskData::tbl_ad_discounts::i_query* ad_discounts_query();
    VeskData::srv_idx_impl::cursor* org_to_discounts_cursor();
    VeskData::srv_idx_impl::cursor* fil_to_discounts_cursor();
    VeskData::tbl_fil_payment::i_query_cardscan* fil_payment_query_cardscan();
    VeskData::tbl_payment_type::i_query_payment_type* payment_type_query();
    VeskData::tbl_wrk_time::i_query* wrk_time_query();
    VeskData::tbl_city_type::i_query* city_type_query();
    VeskData::tbl_sight::i_query_sight* sight_query();
    VeskData::tbl_sight::i_query_sight_type* sight_type_query();
    VeskData::tbl_tr_type_info::i_query_tr_type_info* tr_type_info_query();
    VeskData::tbl_ctr_keystop::i_query_info* ctr_keystop_query();

    /// Never null: without its table it knows no layouts.
    VeskData::tbl_phone_format::i_query_phone_format* phone_format_query();

private:
    const VeskData::table_set& Tables();

    template <class Table, class Query, class Factory>
    Query* Optional(std::unique_ptr<Query>& slot, Factory factory);
    template <class Table, class Query, class Factory>
    Query* Required(std::unique_ptr<Query>& slot, Factory factory, const char* error);

    VeskData::vesk_data_file& m_dataFile;

    std::unique_ptr<VeskData::table_with_uid::i_query_uid> m_rub3Uid;
    std::unique_ptr<VeskData::srv_dictionary_impl::i_query> m_rub1Name;
    std::unique_ptr<VeskData::tbl_rub2::i_query_rub1> m_rub2Rub1;
    std::unique_ptr<VeskData::srv_dictionary_impl::i_query> m_rub2Name;
    std::unique_ptr<VeskData::tbl_rub3::i_query_rub2> m_rub3Rub2;
    std::unique_ptr<VeskData::srv_dictionary_impl::i_query> m_rub3Name;
    std::unique_ptr<VeskData::table_with_uid::i_query_uid> m_orgUid;
    std::unique_ptr<VeskData::srv_idx_impl::cursor> m_orgById;
    std::unique_ptr<VeskData::tbl_org::i_query_cardscan> m_orgCardscan;
    std::unique_ptr<VeskData::tbl_fil::i_query_org> m_filOrg;
    std::unique_ptr<VeskData::tbl_fil::i_query_cardscan> m_filCardscan;
    std::unique_ptr<VeskData::itf_rub::i_query_rub> m_filRub;
    std::unique_ptr<VeskData::tbl_fil_contact::i_query_cardscan> m_contact;
    std::unique_ptr<VeskData::tbl_city::i_query_city> m_city;
    std::unique_ptr<VeskData::tbl_street::i_query_street_name> m_street;
    std::unique_ptr<VeskData::tbl_address_elem::i_query_address> m_address;
    std::unique_ptr<VeskData::tbl_address_elem::i_query_mapoid> m_addressMap;
    std::unique_ptr<VeskData::tbl_district::i_query_full_district_name> m_district;
    std::unique_ptr<VeskData::tbl_ctr_station::i_query_station> m_stationName;
    std::unique_ptr<VeskData::tbl_station_type::i_query_info> m_stationType;
    std::unique_ptr<VeskData::tbl_ctr_route::i_query_info> m_ctrRoute;
    std::unique_ptr<VeskData::tbl_ctr_route_trip::i_query_info> m_ctrRouteTrip;
    std::unique_ptr<VeskData::tbl_ctr_rt_stop::i_query_info> m_ctrRtStop;
    std::unique_ptr<VeskData::tbl_ctr_segment::i_query_info> m_ctrSegment;
    std::unique_ptr<VeskData::tbl_ctr_st_stop::i_query_info> m_ctrStStop;
    std::unique_ptr<VeskData::tbl_road_name::i_query_road_name> m_roadName;
    std::unique_ptr<VeskData::tbl_building::i_query_building_info> m_building;
    std::unique_ptr<VeskData::tbl_rub3::i_query_priority> m_rub3Priority;
    std::unique_ptr<VeskData::tbl_rub3::i_query_rub3_id> m_rub3Rub3Id;
    std::unique_ptr<VeskData::tbl_rub3_advertisement::i_query_by_rub> m_rub3AdvertisementByRub;
    std::unique_ptr<VeskData::itf_rub::i_query_rub> m_orgRub;
    std::unique_ptr<VeskData::tbl_org_ad_print::i_query> m_orgAdPrint;
    std::unique_ptr<VeskData::tbl_adprop::i_query_orgadprop> m_adprop;
    std::unique_ptr<VeskData::tbl_ad_warnings::i_query> m_adWarnings;
    std::unique_ptr<VeskData::tbl_ad_discounts::i_query> m_adDiscounts;
    std::unique_ptr<VeskData::srv_idx_impl::cursor> m_orgToDiscountsCursor;
    std::unique_ptr<VeskData::srv_idx_impl::cursor> m_filToDiscountsCursor;
    std::unique_ptr<VeskData::tbl_fil_payment::i_query_cardscan> m_filPaymentCardscan;
    std::unique_ptr<VeskData::tbl_payment_type::i_query_payment_type> m_paymentType;
    std::unique_ptr<VeskData::tbl_wrk_time::i_query> m_wrkTime;
    std::unique_ptr<VeskData::tbl_city_type::i_query> m_cityType;
    std::unique_ptr<VeskData::tbl_sight::i_query_sight> m_sight;
    std::unique_ptr<VeskData::tbl_sight::i_query_sight_type> m_sightType;
    std::unique_ptr<VeskData::tbl_tr_type_info::i_query_tr_type_info> m_trTypeInfo;
    std::unique_ptr<VeskData::tbl_ctr_keystop::i_query_info> m_ctrKeystop;
    std::unique_ptr<VeskData::tbl_phone_format::i_query_phone_format> m_phoneFormat;
};
