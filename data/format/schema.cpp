#include "data/format/schema.h"

#include <algorithm>
#include <stdexcept>
#include <string>

namespace VeskData {
namespace {

column_schema number(std::string_view name) {
    return {name, value_type::number};
}
column_schema integer(std::string_view name) {
    return {name, value_type::integer};
}
column_schema flag(std::string_view name) {
    return {name, value_type::flag};
}
column_schema text(std::string_view name) {
    return {name, value_type::text};
}
column_schema bytes(std::string_view name) {
    return {name, value_type::bytes};
}

/// Rows of a table: by default of the one that the column is named after.
column_schema row(std::string_view name, std::string_view table = {}) {
    return {.name = name, .refers_to = table.empty() ? name : table};
}

column_schema grouped(column_schema column) {
    column.layout = value_layout::srv_field_grouped_val_file;
    return column;
}

column_schema indexed(column_schema column) {
    column.is_indexed = true;
    return column;
}

column_schema key(column_schema column) {
    return indexed(grouped(column));
}

column_schema optional(column_schema column, std::string_view only_with = {}) {
    column.is_optional = true;
    column.only_with = only_with;
    return column;
}

column_schema warning(std::string_view name) {
    return optional(grouped(row(name, "ad_warnings")));
}

std::vector<column_schema> with_uid(std::vector<column_schema> columns) {
    columns.push_back(optional(grouped(number("uid_gtk"))));
    columns.push_back(optional(number("uid_pk")));
    return columns;
}

std::vector<column_schema> aliases_of(column_schema link) {
    return {indexed(link), text("alias")};
}

template <class Schema>
const Schema* find_named(std::span<const Schema> schemas, std::string_view name) {
    const auto found = std::ranges::find(schemas, name, &Schema::name);
    return found == schemas.end() ? nullptr : &*found;
}

// clang-format off

std::vector<table_schema> place_tables() {
    return {
        {"city", {}, with_uid({
            text("name"), optional(number("map_oid")), optional(row("city_type")),
            optional(grouped(flag("default_city")))})},
        {"city_type", {}, {text("name"), text("name_abbr")}},
        {"street", {"city"}, with_uid({
            grouped(row("city")), text("name"), grouped(flag("is_map")), grouped(flag("is_dir")),
            optional(grouped(number("importance"))), optional(text("name_d")), optional(text("name_v"))})},
        {"address_elem", {"street"}, with_uid({
            key(row("street")), text("building"), number("priority"), number("map_oid"), grouped(flag("is_map")),
            grouped(flag("is_dir")), optional(integer("map_x")), optional(integer("map_y")),
            optional(grouped(number("importance")))})},
        {"district", {}, with_uid({text("name"), number("map_oid"), optional(grouped(row("city")))})},
        {"larial", {}, with_uid({text("name"), number("map_oid")})},
        {"territory", {}, with_uid({text("name"), number("map_oid")})},
        {"jdstan", {}, with_uid({text("name"), number("map_oid")})},
        {"sight", {}, with_uid({
            text("name"), number("map_oid"), grouped(row("type", "sight_type")), number("map_oid_bld"), text("info")})},
        {"sight_type", {}, {text("name")}},
        {"station_name", {}, with_uid({text("name")})},
        {"road_name", {}, with_uid({
            text("name"), optional(grouped(text("name_v"))), optional(grouped(text("name_d")))})},
        {"building", {"map_to_building"}, {
            grouped(text("post_index")), row("purpose", "bld_purpose"), row("name", "bld_name")}},
        {"bld_name", {}, {text("name")}},
        {"bld_purpose", {}, {text("name")}},
        {"bld_info", {}, {key(number("map_oid")), grouped(number("elev_min")), optional(grouped(number("elev_add")))}},
        {"map_layer", {}, {text("code"), grouped(number("mul")), number("add")}},
    };
}

std::vector<table_schema> organisation_tables() {
    return {
        {"org", {}, with_uid({
            text("name"), number("id"), grouped(text("ad_comment")), optional(grouped(text("ad_article"))),
            optional(grouped(row("ad_banner", "org_banner"))), optional(grouped(row("ad_file", "chm_store"))),
            optional(grouped(flag("adv"))), optional(grouped(number("ad_level"))),
            optional(grouped(number("ad_listpos"))), optional(grouped(text("ad_discount_article"))),
            optional(grouped(row("ad_discount_file", "chm_store")), "ad_discount_article"),
            optional(number("real_fil_count")), optional(grouped(text("ad_microcomment"))),
            warning("ad_microcomment_warning"), warning("ad_comment_warning"),
            optional(grouped(flag("has_discounts"))), warning("ad_banner_warning")})},
        {"fil", {"org"}, with_uid({
            key(row("org")), grouped(text("office")), grouped(text("ad_comment")), optional(grouped(text("title"))),
            optional(grouped(text("http"))), optional(grouped(text("mailto"))), optional(grouped(row("wrk_time"))),
            optional(grouped(text("wrk_time_comment")), "wrk_time"), optional(grouped(flag("real_fil"))),
            warning("ad_comment_warning"), optional(grouped(flag("show_dresk_link"))),
            optional(grouped(number("dresk_review_count")))})},
        {"fil_contact", {"fil"}, {
            key(row("fil")), number("type"), text("phone"), text("eaddr"), grouped(text("comment")),
            optional(grouped(text("grpname"))), optional(grouped(text("ph_ext"))),
            optional(grouped(row("ph_format", "phone_format"))), optional(grouped(text("eaddr_name")))}},
        {"fil_phone", {"fil"}, {key(row("fil")), text("phone"), number("type"), grouped(text("comment"))}},
        {"phone_format", {}, {text("format")}},
        {"fil_payment", {"fil"}, {key(row("fil")), row("payment", "payment_type")}},
        {"payment_type", {"fil_payment"}, {text("code"), text("name"), bytes("pict")}},
        {"wrk_time", {}, {text("schedule")}},
        {"org_firstpage", {"org"}, {row("org")}},
    };
}

std::vector<table_schema> rubric_tables() {
    return {
        {"rub1", {}, with_uid({
            text("name"), optional(row("pict", "rub1_picture")), optional(grouped(number("priority")))})},
        {"rub2", {"rub1"}, with_uid({text("name"), key(row("rub1"))})},
        {"rub3", {"rub2"}, with_uid({
            text("name"), key(row("rub2")), optional(number("id")), optional(number("real_fil_count")),
            optional(number("logo_layer")), optional(grouped(number("priority"))), optional(number("popularity"))})},
        {"rub1_picture", {}, {bytes("pict")}},
        {"rub3_keyword", {"rub3"}, {text("kwd"), row("rub3")}},
        {"org_rub", {"org", "rub3"}, {key(row("org")), row("rub", "rub3")}},
        {"fil_rub", {"fil", "rub3"}, {key(row("fil")), row("rub", "rub3")}},
    };
}

std::vector<table_schema> advertising_tables() {
    return {
        {"org_adprop", {}, {
            key(row("rub", "rub3")), row("org"), grouped(number("ad_listpos")),
            optional(grouped(row("ad_banner", "org_banner"))), warning("ad_banner_warning"),
            optional(grouped(text("ad_microcomment"))), warning("ad_microcomment_warning")}},
        {"rub3_advertisement", {}, with_uid({
            key(row("rub", "rub3")), grouped(row("org")), text("caption"), text("text"), warning("warning")})},
        {"ad_warnings", {}, {text("warning")}},
        {"org_ad_print", {}, {row("org"), bytes("pict"), text("text")}},
        {"ad_discounts", {}, {
            text("header"), text("description"), text("conditions"), text("promocode"),
            grouped(text("web_coupon_href")), grouped(text("web_coupon_alias")), number("begin_time"),
            number("end_time"), grouped(row("warning", "ad_warnings")),
            optional(grouped(row("pict", "discount_picture")))}},
        {"start_org_group", {}, {text("description"), text("template_path"), text("banner_path")}},
        {"start_org_group_org", {"start_org_group"}, {
            key(row("start_org_group")), row("org"), text("comment"), number("ad_level"), warning("comment_warning")}},
        {"start_org_group_rub", {"start_org_group"}, {key(row("start_org_group")), row("rub3")}},
        {"banner_main", {}, {row("org"), bytes("pict")}},
        {"banner_toolbar", {}, {row("org"), bytes("pict")}},
        {"org_banner", {}, {bytes("pict")}},
        {"discount_picture", {}, {bytes("pict")}},
        {"chm_store", {}, {bytes("data")}},
        {"back_splash", {}, {row("ad_file", "chm_store"), text("ad_article"), bytes("pict"), optional(row("org"))}},
        {"front_splash", {}, {row("org"), row("ad_file", "chm_store"), text("ad_article"), bytes("pict")}},
    };
}

std::vector<table_schema> alias_tables() {
    return {
        {"territory_alias", {}, aliases_of(row("territory"))},
        {"org_alias", {"org"}, aliases_of(row("org"))},
        {"address_alias", {}, aliases_of(row("address", "address_elem"))},
        {"street_alias", {}, aliases_of(row("street"))},
        {"larial_alias", {}, aliases_of(row("larial"))},
        {"district_alias", {}, aliases_of(row("district"))},
        {"ctr_station_alias", {}, aliases_of(row("station", "ctr_station"))},
        {"rub3_alias", {"rub3"}, aliases_of(row("rub3"))},
        {"sight_alias", {}, aliases_of(row("sight"))},
    };
}

std::vector<table_schema> transport_tables() {
    return {
        {"ctr_station", {}, with_uid({
            text("name"), number("av_weight"), optional(grouped(number("importance"))),
            grouped(row("type", "station_type")), grouped(row("city")), grouped(number("ctr_cluster")),
            number("ctr_priority"), grouped(number("ctr_unigroup"))})},
        {"station_type", {}, {key(number("type")), text("name")}},
        {"ctr_route", {}, with_uid({grouped(row("city")), grouped(number("type")), grouped(text("name"))})},
        {"ctr_route_trip", {}, {key(row("route", "ctr_route")), grouped(number("type")), optional(text("name"))}},
        {"ctr_rt_stop", {}, {
            key(row("rt_trip", "ctr_route_trip")), grouped(row("st_stop", "ctr_st_stop")), grouped(number("weight")),
            grouped(number("brd_weight")), integer("brd_flags"), integer("lnd_flags"), integer("tr_flags")}},
        {"ctr_segment", {}, {
            key(row("rt_stop", "ctr_rt_stop")), grouped(row("layer", "map_layer")), grouped(number("oid"))}},
        {"ctr_st_stop", {}, with_uid({
            key(row("station", "ctr_station")), grouped(row("layer", "map_layer")), grouped(number("oid"))})},
        {"ctr_crossing", {}, {
            key(row("from", "ctr_st_stop")), grouped(row("to", "ctr_st_stop")), grouped(number("weight")),
            integer("cross_flags")}},
        {"ctr_keystop", {}, {key(row("route", "ctr_route")), grouped(row("station", "ctr_station"))}},
        {"tr_type_info", {}, {indexed(number("type")), text("name"), bytes("dict_pict")}},
        {"ad_tr_blocks", {}, {key(number("tr_type")), text("title"), text("descr"), row("org")}},
    };
}

std::vector<table_schema> road_tables() {
    const column_schema tr_type = row("tr_type", "route_tr_type");
    const column_schema time = row("time", "route_time_table");
    const column_schema road_class = grouped(row("class", "route_road_class"));
    return {
        {"route_edge", {}, {
            number("map_oid"), number("from"), number("to"), number("street"), number("length"), road_class,
            grouped(number("component_idx")), grouped(number("start_geom")), grouped(number("end_geom")),
            flag("direct"), optional(grouped(row("type", "route_edge_type"))), optional(number("turn_to"))}},
        {"route_tr_type", {}, {text("name"), text("code")}},
        {"route_edge_type", {}, {text("name"), text("code")}},
        {"route_road_class", {}, {text("name"), text("code"), optional(number("priority"))}},
        {"route_time_table", {}, {text("data")}},
        {"route_speed", {}, {grouped(number("speed")), tr_type, time}},
        {"route_def_speed", {}, {road_class, tr_type, number("speed"), time}},
        {"route_edge_speed", {"route_edge", "route_speed"}, {
            key(row("edge", "route_edge")), row("speed", "route_speed")}},
        {"route_turn_restriction", {}, {row("from", "route_edge"), row("to", "route_edge"), tr_type, grouped(time)}},
        {"route_maneuver_desc", {}, {
            key(row("route_edge_to", "route_edge")), row("route_edge_from", "route_edge"), text("description")}},
    };
}

std::vector<index_schema> all_indexes() {
    constexpr bool kAscending = true;
    return {
        // name                  needs                           key            value
        {"map_to_street",        {"street"},                     "",            "street"},
        {"map_to_district",      {"district"},                   "",            "district"},
        {"map_to_sight",         {"sight"},                      "",            "sight"},
        {"map_bld_to_sight",     {"sight"},                      "",            "sight"},
        {"map_to_road_name",     {"road_name"},                  "",            "road_name"},
        {"map_to_city",          {"city"},                       "",            "city"},
        {"map_to_territory",     {"territory"},                  "",            "territory"},
        {"map_to_building",      {},                             "",            "building"},
        {"map_to_addrelem",      {"address_elem"},               "",            "address_elem"},
        {"map_to_org",           {"org"},                        "",            "org"},
        {"logo_to_fil",          {"fil"},                        "",            "fil"},
        {"logoar_to_fil",        {"fil"},                        "",            "fil"},
        {"street_to_map",        {"street"},                     "street",      ""},
        {"road_name_to_map",     {"road_name"},                  "road_name",   ""},
        {"fil_to_addrelem",      {"fil", "address_elem"},        "fil",         "address_elem"},
        {"addrelem_to_fil",      {"fil", "address_elem"},        "address_elem", "fil", kAscending},
        {"district_to_fil",      {"fil", "district"},            "district",    "fil", kAscending},
        {"org_to_alwaysshowfil", {"fil"},                        "org",         "fil", kAscending},
        {"rub_to_org",           {"rub3", "org"},                "rub3",        "org", kAscending},
        {"id_to_org",            {"org"},                        "",            "org"},
        {"org_to_discounts",     {"org", "ad_discounts"},        "org",         "ad_discounts"},
        {"fil_to_discounts",     {"ad_discounts"},               "fil",         "ad_discounts"},
        {"st_stop_to_rt_stop",   {"ctr_st_stop", "ctr_rt_stop"}, "ctr_st_stop", "ctr_rt_stop"},
        {"maphash_to_st_stop",   {"ctr_st_stop"},                "",            "ctr_st_stop"},
        {"maphash_to_route",     {"ctr_route"},                  "",            "ctr_route"},
        {"edge_to_road_name",    {"road_name", "route_edge"},    "route_edge",  "road_name"},
        {"routeedge_to_speed",   {"route_edge"},                 "route_edge",  "route_speed"},
    };
}

// clang-format on

std::vector<table_schema> all_tables() {
    std::vector<table_schema> tables;
    for (const auto family : {place_tables, organisation_tables, rubric_tables, advertising_tables, alias_tables,
                              transport_tables, road_tables})
        std::ranges::move(family(), std::back_inserter(tables));
    return tables;
}

} // namespace

std::size_t table_schema::place_of(std::string_view column) const {
    const column_schema* found = find_named<column_schema>(columns, column);
    if (!found)
        throw std::logic_error("table " + std::string(name) + " has no column " + std::string(column));
    return found - columns.data();
}

std::span<const table_schema> table_schemas() {
    static const std::vector<table_schema> schemas = all_tables();
    return schemas;
}

std::span<const index_schema> index_schemas() {
    static const std::vector<index_schema> schemas = all_indexes();
    return schemas;
}

const table_schema* find_table_schema(std::string_view name) {
    return find_named(table_schemas(), name);
}

const index_schema* find_index_schema(std::string_view name) {
    return find_named(index_schemas(), name);
}

} // namespace VeskData
