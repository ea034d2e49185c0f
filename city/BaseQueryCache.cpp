#include "city/BaseQueryCache.h"

#include "core/Exceptions.h"
#include "data/file/vesk_data_file.h"
#include "data/tables/indexes.h"

#include <functional>

using namespace VeskData;

namespace {

std::unique_ptr<srv_idx_impl::cursor> OpenCursor(const srv_idx_impl& index) {
    return std::make_unique<srv_idx_impl::cursor>(index.make_cursor());
}

template <class Query>
Query* Checked(Query* query, const char* error) {
    if (!query)
        throw Tesvil::exception(error);
    return query;
}

} // namespace

const table_set& BaseQueryCache::Tables() {
    return m_dataFile.get_tables();
}

template <class Table, class Query, class Factory>
Query* BaseQueryCache::Optional(std::unique_ptr<Query>& slot, Factory factory) {
    if (slot)
        return slot.get();
    if (const Table* table = Tables().get<Table>())
        slot = std::invoke(factory, *table);
    return slot.get();
}

template <class Table, class Query, class Factory>
Query* BaseQueryCache::Required(std::unique_ptr<Query>& slot, Factory factory, const char* error) {
    return Checked(Optional<Table>(slot, factory), error);
}

table_with_uid::i_query_uid* BaseQueryCache::rub3_uid_query() {
    return Required<tbl_rub3>(m_rub3Uid, &tbl_rub3::make_query_uid, "table rub3 is inaccessible");
}

srv_dictionary_impl::i_query* BaseQueryCache::rub1_query_name() {
    return Required<tbl_rub1>(m_rub1Name, &tbl_rub1::open_query, "rub1::query_name is inaccessible");
}

tbl_rub2::i_query_rub1* BaseQueryCache::rub2_query_rub1() {
    return Required<tbl_rub2>(m_rub2Rub1, &tbl_rub2::open_query_rub1, "rub2::query_rub1 is inaccessible");
}

srv_dictionary_impl::i_query* BaseQueryCache::rub2_query_name() {
    return Required<tbl_rub2>(m_rub2Name, &tbl_rub2::open_query, "rub2::query_name is inaccessible");
}

tbl_rub3::i_query_rub2* BaseQueryCache::rub3_query_rub2() {
    return Required<tbl_rub3>(m_rub3Rub2, &tbl_rub3::open_query_rub2, "rub3::query_rub2 is inaccessible");
}

srv_dictionary_impl::i_query* BaseQueryCache::rub3_query_name() {
    return Required<tbl_rub3>(m_rub3Name, &tbl_rub3::open_query, "rub3::query_name is inaccessible");
}

table_with_uid::i_query_uid* BaseQueryCache::org_uid_query() {
    return Required<tbl_org>(m_orgUid, &tbl_org::make_query_uid, "table org is inaccessible");
}

srv_idx_impl::cursor* BaseQueryCache::org_by_id() {
    return Required<idx_id_to_org>(m_orgById, OpenCursor, "idx_id_to_org is inaccessible");
}

tbl_org::i_query_cardscan* BaseQueryCache::org_query_cardscan() {
    return Required<tbl_org>(m_orgCardscan, &tbl_org::open_query_cardscan, "org::query_cardscan is inaccessible");
}

tbl_fil::i_query_org* BaseQueryCache::fil_org_query() {
    return Required<tbl_fil>(m_filOrg, &tbl_fil::open_query_org, "fil::org_query is inaccessible");
}

tbl_fil::i_query_cardscan* BaseQueryCache::fil_query_cardscan() {
    return Required<tbl_fil>(m_filCardscan, &tbl_fil::open_query_cardscan, "fil::query_cardscan is inaccessible");
}

tbl_fil_contact::i_query_cardscan* BaseQueryCache::contact_query() {
    if (!m_contact)
        m_contact = open_contact_query(Tables());
    return Checked(m_contact.get(), "filial contact_query is inaccessible");
}

tbl_city::i_query_city* BaseQueryCache::city_query() {
    return Required<tbl_city>(m_city, &tbl_city::open_query_city, "city::query is inaccessible");
}

tbl_street::i_query_street_name* BaseQueryCache::street_query() {
    return Required<tbl_street>(m_street, &tbl_street::open_query_street_name, "street::query is inaccessible");
}

tbl_address_elem::i_query_address* BaseQueryCache::address_query() {
    return Required<tbl_address_elem>(m_address, &tbl_address_elem::open_query_address,
                                      "address::query is inaccessible");
}

tbl_address_elem::i_query_mapoid* BaseQueryCache::address_map_query() {
    return Required<tbl_address_elem>(m_addressMap, &tbl_address_elem::open_query_mapoid,
                                      "address::map_query is inaccessible");
}

tbl_district::i_query_full_district_name* BaseQueryCache::district_query() {
    return Required<tbl_district>(m_district, &tbl_district::open_query_full_district_name,
                                  "district::query is inaccessible");
}

tbl_ctr_station::i_query_station* BaseQueryCache::station_name_query() {
    return Required<tbl_ctr_station>(m_stationName, &tbl_ctr_station::open_query_station,
                                     "station_name::query is inaccessible");
}

tbl_station_type::i_query_info* BaseQueryCache::station_type_query() {
    return Required<tbl_station_type>(m_stationType, &tbl_station_type::open_query_info,
                                      "station_type::query is inaccessible");
}

tbl_ctr_route::i_query_info* BaseQueryCache::ctr_route_query() {
    return Required<tbl_ctr_route>(m_ctrRoute, &tbl_ctr_route::open_query_info, "ctr_route::query is inaccessible");
}

tbl_ctr_route_trip::i_query_info* BaseQueryCache::ctr_route_trip_query() {
    return Required<tbl_ctr_route_trip>(m_ctrRouteTrip, &tbl_ctr_route_trip::open_query_info,
                                        "ctr_route_trip::query is inaccessible");
}

tbl_ctr_rt_stop::i_query_info* BaseQueryCache::ctr_rt_stop_query() {
    return Required<tbl_ctr_rt_stop>(m_ctrRtStop, &tbl_ctr_rt_stop::open_query_info,
                                     "ctr_rt_stop::query is inaccessible");
}

tbl_ctr_segment::i_query_info* BaseQueryCache::ctr_segment_query() {
    return Required<tbl_ctr_segment>(m_ctrSegment, &tbl_ctr_segment::open_query_info,
                                     "ctr_segment::query is inaccessible");
}

tbl_ctr_st_stop::i_query_info* BaseQueryCache::ctr_st_stop_query() {
    return Required<tbl_ctr_st_stop>(m_ctrStStop, &tbl_ctr_st_stop::open_query_info,
                                     "ctr_st_stop::query is inaccessible");
}

tbl_road_name::i_query_road_name* BaseQueryCache::road_name_query() {
    return Required<tbl_road_name>(m_roadName, &tbl_road_name::open_query_road_name,
                                   "road_name::query is inaccessible");
}

tbl_building::i_query_building_info* BaseQueryCache::building_query() {
    return Required<tbl_building>(m_building, &tbl_building::open_query_building_info,
                                  "tbl_building::query is inaccessible");
}

tbl_rub3::i_query_priority* BaseQueryCache::rub3_query_priority() {
    return Optional<tbl_rub3>(m_rub3Priority, &tbl_rub3::open_query_priority);
}

tbl_rub3::i_query_rub3_id* BaseQueryCache::rub3_query_rub3_id() {
    return Optional<tbl_rub3>(m_rub3Rub3Id, &tbl_rub3::open_query_rub3_id);
}

tbl_rub3_advertisement::i_query_by_rub* BaseQueryCache::rub3_advertisement_query_by_rub() {
    return Optional<tbl_rub3_advertisement>(m_rub3AdvertisementByRub, &tbl_rub3_advertisement::open_query);
}

itf_rub::i_query_rub* BaseQueryCache::org_rub_query() {
    return Optional<tbl_org_rub>(m_orgRub, &tbl_org_rub::open_query);
}

itf_rub::i_query_rub* BaseQueryCache::fil_rub_query() {
    return Optional<tbl_fil_rub>(m_filRub, &tbl_fil_rub::open_query);
}

tbl_org_ad_print::i_query* BaseQueryCache::org_ad_print_query() {
    return Optional<tbl_org_ad_print>(m_orgAdPrint, &tbl_org_ad_print::open_query);
}

tbl_adprop::i_query_orgadprop* BaseQueryCache::adprop_query() {
    return Optional<tbl_adprop>(m_adprop, &tbl_adprop::open_query_orgadprop);
}

tbl_ad_warnings::i_query* BaseQueryCache::ad_warnings_query() {
    return Optional<tbl_ad_warnings>(m_adWarnings, &tbl_ad_warnings::open_query);
}

tbl_ad_discounts::i_query* BaseQueryCache::ad_discounts_query() {
    return Optional<tbl_ad_discounts>(m_adDiscounts, &tbl_ad_discounts::open_query);
}

srv_idx_impl::cursor* BaseQueryCache::org_to_discounts_cursor() {
    return Optional<idx_org_to_discounts>(m_orgToDiscountsCursor, OpenCursor);
}

srv_idx_impl::cursor* BaseQueryCache::fil_to_discounts_cursor() {
    return Optional<idx_fil_to_discounts>(m_filToDiscountsCursor, OpenCursor);
}

tbl_fil_payment::i_query_cardscan* BaseQueryCache::fil_payment_query_cardscan() {
    return Optional<tbl_fil_payment>(m_filPaymentCardscan, &tbl_fil_payment::open_query_cardscan);
}

tbl_payment_type::i_query_payment_type* BaseQueryCache::payment_type_query() {
    return Optional<tbl_payment_type>(m_paymentType, &tbl_payment_type::open_query_payment_type);
}

tbl_wrk_time::i_query* BaseQueryCache::wrk_time_query() {
    return Optional<tbl_wrk_time>(m_wrkTime, &tbl_wrk_time::open_query);
}

tbl_city_type::i_query* BaseQueryCache::city_type_query() {
    return Optional<tbl_city_type>(m_cityType, &tbl_city_type::open_query);
}

tbl_sight::i_query_sight* BaseQueryCache::sight_query() {
    return Optional<tbl_sight>(m_sight, &tbl_sight::open_query_sight);
}

tbl_sight::i_query_sight_type* BaseQueryCache::sight_type_query() {
    return Optional<tbl_sight>(m_sightType, &tbl_sight::open_query_sight_type);
}

tbl_tr_type_info::i_query_tr_type_info* BaseQueryCache::tr_type_info_query() {
    return Optional<tbl_tr_type_info>(m_trTypeInfo, &tbl_tr_type_info::open_query_tr_type_info);
}

tbl_ctr_keystop::i_query_info* BaseQueryCache::ctr_keystop_query() {
    return Optional<tbl_ctr_keystop>(m_ctrKeystop, &tbl_ctr_keystop::open_query_info);
}

tbl_phone_format::i_query_phone_format* BaseQueryCache::phone_format_query() {
    if (!m_phoneFormat)
        m_phoneFormat = tbl_phone_format::open_query_phone_format(Tables().get<tbl_phone_format>());
    return m_phoneFormat.get();
}
