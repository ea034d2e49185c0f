#pragma once

#include "data/storage/srv_idx_impl.h"

/// The indexes of the data file, but for those of places that need no class of their own. What their keys and values
/// are stands in data/format/schema.cpp.
namespace VeskData {

// From an object of the map to the rows that describe it.
using idx_map_to_street = stored_as<"map_to_street", srv_idx_impl>;
using idx_map_to_district = stored_as<"map_to_district", srv_idx_impl>;
using idx_map_to_sight = stored_as<"map_to_sight", srv_idx_impl>;
using idx_map_bld_to_sight = stored_as<"map_bld_to_sight", srv_idx_impl>;
using idx_map_to_road_name = stored_as<"map_to_road_name", srv_idx_impl>;
using idx_map_to_city = stored_as<"map_to_city", srv_idx_impl>;
using idx_map_to_building = stored_as<"map_to_building", srv_idx_impl>;
using idx_map_to_addrelem = stored_as<"map_to_addrelem", srv_idx_impl>;
using idx_map_to_org = stored_as<"map_to_org", srv_idx_impl>;
using idx_logo_to_fil = stored_as<"logo_to_fil", srv_idx_impl>;
using idx_logoar_to_fil = stored_as<"logoar_to_fil", srv_idx_impl>;

// From a row to its objects on the map.
using idx_street_to_map = stored_as<"street_to_map", srv_idx_impl>;
using idx_road_name_to_map = stored_as<"road_name_to_map", srv_idx_impl>;

// Organisations and their branches.
using idx_fil_to_addrelem = stored_as<"fil_to_addrelem", srv_idx_impl>;
using idx_addrelem_to_fil = stored_as<"addrelem_to_fil", srv_idx_impl>;
using idx_district_to_fil = stored_as<"district_to_fil", srv_idx_impl>;
using idx_org_to_alwaysshowfil = stored_as<"org_to_alwaysshowfil", srv_idx_impl>;
using idx_rub_to_org = stored_as<"rub_to_org", srv_idx_impl>;
using idx_id_to_org = stored_as<"id_to_org", srv_idx_impl>;
using idx_org_to_discounts = stored_as<"org_to_discounts", srv_idx_impl>;
using idx_fil_to_discounts = stored_as<"fil_to_discounts", srv_idx_impl>;

// Public transport and roads.
using idx_st_stop_to_rt_stop = stored_as<"st_stop_to_rt_stop", srv_idx_impl>;
using idx_maphash_to_st_stop = stored_as<"maphash_to_st_stop", srv_idx_impl>;
using idx_maphash_to_route = stored_as<"maphash_to_route", srv_idx_impl>;
using idx_edge_to_road_name = stored_as<"edge_to_road_name", srv_idx_impl>;
using idx_routeedge_to_speed = stored_as<"routeedge_to_speed", srv_idx_impl>;

} // namespace VeskData
