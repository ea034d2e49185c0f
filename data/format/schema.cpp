#include "data/format/schema.h"

#include "data/format/descriptions.h"

#include <algorithm>
#include <stdexcept>
#include <string>

namespace VeskData {
namespace {

column_description column(std::string_view name, value_type type, std::string_view meaning) {
    return {.schema = {.name = name, .type = type}, .meaning = meaning};
}
column_description number(std::string_view name, std::string_view meaning) {
    return column(name, value_type::number, meaning);
}
column_description integer(std::string_view name, std::string_view meaning) {
    return column(name, value_type::integer, meaning);
}
column_description flag(std::string_view name, std::string_view meaning) {
    return column(name, value_type::flag, meaning);
}
column_description text(std::string_view name, std::string_view meaning) {
    return column(name, value_type::text, meaning);
}
column_description bytes(std::string_view name, std::string_view meaning) {
    return column(name, value_type::bytes, meaning);
}
/// A picture that is shown in its own size.
column_description picture(std::string_view name, int width, int height, std::string_view meaning = {}) {
    return {.schema = {.name = name, .type = value_type::bytes}, .meaning = meaning, .width = width, .height = height};
}
/// Rows of a table.
column_description row(std::string_view name, std::string_view table, std::string_view meaning = {}) {
    return {.schema = {.name = name, .refers_to = table}, .meaning = meaning};
}
/// Objects of a map layer.
column_description object(std::string_view name, std::string_view layer, std::string_view meaning = {}) {
    return {.schema = {.name = name}, .map_layer = layer, .meaning = meaning};
}

column_description grouped(column_description column) {
    column.schema.layout = value_layout::srv_field_grouped_val_file;
    return column;
}

column_description indexed(column_description column) {
    column.schema.is_indexed = true;
    return column;
}

column_description key(column_description column) {
    return indexed(grouped(column));
}

column_description optional(column_description column, std::string_view only_with = {}) {
    column.schema.is_optional = true;
    column.schema.only_with = only_with;
    return column;
}

column_description warning(std::string_view name) {
    return optional(grouped(row(name, "ad_warnings", "the small print below it")));
}

std::vector<column_description> with_uid(std::vector<column_description> columns) {
    columns.push_back(optional(grouped(number("uid_gtk", "a number of the table's own"))));
    columns.push_back(optional(number("uid_pk", "with `uid_gtk`, the row's own number in every issue")));
    return columns;
}

table_description aliases_of(std::string_view name, column_description link, std::vector<std::string_view> needs = {}) {
    return {name, "Other names by which people look for it.", needs,
            {},   "the search knows only the full names",     {indexed(link), text("alias", "one of them")}};
}

template <class Schema>
const Schema* find_named(std::span<const Schema> schemas, std::string_view name) {
    const auto found = std::ranges::find(schemas, name, &Schema::name);
    return found == schemas.end() ? nullptr : &*found;
}

// clang-format off

std::vector<table_description> place_tables() {
    return {
        {"city", "The city, then the settlements around it.", {}, {}, "no street can be found", with_uid({
            text("name", "such as «Ольховец»"),
            optional(object("map_oid", "UMLRCITY")),
            optional(row("city_type", "city_type")),
            optional(grouped(flag("default_city", "true in row 1: addresses there leave the city's name out")))})},
        {"city_type", "Kinds of settlement.", {}, {}, "settlements bear their bare names", {
            text("name", "«посёлок»"),
            text("name_abbr", "«пос.»")}},
        {"street", "Streets.", {"city"}, {}, "no address can be found or shown", with_uid({
            grouped(row("city", "city")),
            text("name", "in whole words: «Садовая улица»"),
            grouped(flag("is_map", "the map shows it")),
            grouped(flag("is_dir", "some branch has its address there")),
            optional(grouped(number("importance", "not read"))),
            optional(text("name_d", "the dative, for «прямо по …»: «Садовой улице». Where cars drive, it is needed")),
            optional(text("name_v", "the accusative, for «направо на …»: «Садовую улицу». Needed likewise"))})},
        {"address_elem", "Addresses: a house at a crossing has two, but no two houses share one.", {"street"}, {},
            "no house can be found, and branches have no place", with_uid({
            key(row("street", "street")),
            text("building", "the house's number, if it has one: «12а»"),
            number("priority", "the order of one house's addresses, from 0"),
            object("map_oid", "UMLRHOUS", "firms outside houses have 0, and no mark on the map"),
            grouped(flag("is_map", "the map shows the house")),
            grouped(flag("is_dir", "some branch is there; the search by place passes over all others")),
            optional(integer("map_x", "a point in the house, in map units: where marks stand")),
            optional(integer("map_y", "the same; it grows to the south")),
            optional(grouped(number("importance", "not read")))})},
        {"district", "Districts.", {}, {}, "the search knows no districts", with_uid({
            text("name", "such as «Заречный район»"),
            object("map_oid", "UMLRADM0"),
            optional(grouped(row("city", "city")))})},
        {"larial", "Neighbourhoods.", {}, {}, "the search knows no neighbourhoods", with_uid({
            text("name", "such as «Сосновый микрорайон»"),
            object("map_oid", "UMLRLREG")})},
        {"territory", "Parks, lakes, squares and industrial estates.", {}, {}, "none can be found", with_uid({
            text("name", "such as «Городской парк»"),
            object("map_oid", "UMLRPLCS")})},
        {"jdstan", "Railway stations. Not read: `ctr_station` has them.", {}, {}, {}, with_uid({
            text("name", "the station's name"),
            object("map_oid", "UMLRJDST")})},
        {"sight", "Sights.", {}, {}, "the search and the callouts know no sights", with_uid({
            text("name", "such as «Водонапорная башня»"),
            object("map_oid", "UMLRPOIS"),
            grouped(row("type", "sight_type")),
            object("map_oid_bld", "UMLRHOUS", "the house that it is, or is in"),
            text("info", "XML, or nothing: `<sight_info><author>…</author><dates>…</dates><description>…</description>"
                         "</sight_info>`, each part optional. Marks of HTML in them are escaped: `&lt;br&gt;`")})},
        {"sight_type", "Kinds of sight.", {}, {}, "sights are of no kind", {
            text("name", "«Памятник»")}},
        {"station_name", "Not read: `ctr_station` has the names.", {}, {}, {}, with_uid({
            text("name", "a stop's name")})},
        {"road_name", "Bridges and other roads that have a name besides their street's.", {}, {},
            "driving directions name only streets", with_uid({
            text("name", "«мост Дружбы»"),
            optional(grouped(text("name_v", "the accusative"))),
            optional(grouped(text("name_d", "the dative")))})},
        {"building", "What is known of a house.", {"map_to_building"}, {},
            "the callouts of houses lack names, purposes and postal codes", {
            grouped(text("post_index", "the postal code")),
            row("purpose", "bld_purpose"),
            row("name", "bld_name")}},
        {"bld_name", "Names of houses. People find one by its name only if `address_alias` has it, too.", {}, {},
            "houses bear only their addresses", {
            text("name", "«Дом культуры»")}},
        {"bld_purpose", "What houses are for.", {}, {}, "houses have no purpose", {
            text("name", "«Жилой дом»")}},
        {"bld_info", "How high houses are.", {}, {}, "the callouts of houses don't tell their floors", {
            key(object("map_oid", "UMLRHOUS")),
            grouped(number("elev_min", "floors, in its lowest part")),
            optional(grouped(number("elev_add", "how many more in its highest")))}},
        {"map_layer", "The layers that the transport tables refer to. Their rows are the numbers in `layer`.", {},
            "ctr_station", "stops and routes are not on the map", {
            text("code", "the layer's code on the map: «UMLROSTP»"),
            grouped(number("mul", "an object's **map hash** is `mul` × its number + `add`, modulo 2³²")),
            number("add", "choose both so that no two objects get the same hash: 16, and the row")}},
    };
}

std::vector<table_description> organisation_tables() {
    return {
        {"org", "Organisations, best by name: then lists come quicker.", {}, {}, "there are none", with_uid({
            text("name", "as cards show it: «Ромашка, аптека»"),
            number("id", "its own in every issue of the city, and not 0: users' notes hold on to it"),
            grouped(text("ad_comment", "an advertising text, with [markup](#markup)")),
            optional(grouped(text("ad_article", "a page of `ad_file`: «firms/7.html»"))),
            optional(grouped(row("ad_banner", "org_banner", "shown in place of the name"))),
            optional(grouped(row("ad_file", "chm_store", "the help file that has its article"))),
            optional(grouped(flag("adv", "it advertises"))),
            optional(grouped(number("ad_level", "0: does not advertise"))),
            optional(grouped(number("ad_listpos", "the highest come first in a list; 0: in its turn"))),
            optional(grouped(text("ad_discount_article", "a page of `ad_discount_file`"))),
            optional(grouped(row("ad_discount_file", "chm_store", "the help file with its coupon")),
                     "ad_discount_article"),
            optional(number("real_fil_count", "how many of its branches have `real_fil`")),
            optional(grouped(text("ad_microcomment", "a line below the name in lists"))),
            warning("ad_microcomment_warning"),
            warning("ad_comment_warning"),
            optional(grouped(flag("has_discounts", "not read"))),
            warning("ad_banner_warning")})},
        {"fil", "Branches: the places where organisations are. Each has at least one.", {"org"}, "org",
            "organisations have no addresses, phones and hours", with_uid({
            key(row("org", "org")),
            grouped(text("office", "where in the house: «3 этаж, офис 12»")),
            grouped(text("ad_comment", "an advertising text, with [markup](#markup)")),
            optional(grouped(text("title", "what sets it apart from the other branches"))),
            optional(grouped(text("http", "its site, for files without `fil_contact`"))),
            optional(grouped(text("mailto", "its mail address, likewise"))),
            optional(grouped(row("wrk_time", "wrk_time"))),
            optional(grouped(text("wrk_time_comment", "what else to know of its hours")), "wrk_time"),
            optional(grouped(flag("real_fil", "it is a place to go to; without the column all are"))),
            warning("ad_comment_warning"),
            optional(grouped(flag("show_dresk_link", "its card links to its reviews"))),
            optional(grouped(number("dresk_review_count", "how many there are")))})},
        {"fil_contact", "The phones and addresses of branches, in the order in which cards show them.", {"fil"}, "fil",
            "cards have no phones", {
            key(row("fil", "fil")),
            number("type", "the code of a letter: 112 `p` phone, 102 `f` fax, 109 `m` mail, 119 `w` site, 105 `i` ICQ, "
                           "106 `j` Jabber, 115 `s` Skype"),
            text("phone", "of a phone or fax: «+7 (383) 2223344»"),
            text("eaddr", "of any other: «info@example.ru», «www.example.ru»"),
            grouped(text("comment", "«приёмная»")),
            optional(grouped(text("grpname", "a heading for it and those after it that have the same"))),
            optional(grouped(text("ph_ext", "what is dialled after the phone"))),
            optional(grouped(row("ph_format", "phone_format"))),
            optional(grouped(text("eaddr_name", "what the link says in place of the address")))}},
        {"fil_phone", "Phones in older files, in place of `fil_contact`.", {"fil"}, {}, {}, {
            key(row("fil", "fil")),
            text("phone", "the number"),
            number("type", "0 for a phone, else a fax"),
            grouped(text("comment", "«приёмная»"))}},
        {"phone_format", "How local numbers are written.", {}, {}, "phones are shown as a row of digits", {
            text("format", "a 0 for each digit, counted from the end: «000-00-00»")}},
        {"fil_payment", "How branches can be paid.", {"fil"}, {}, "cards don't tell how to pay", {
            key(row("fil", "fil")),
            row("payment", "payment_type")}},
        {"payment_type", "Ways to pay.", {"fil_payment"}, {}, "cards don't tell how to pay", {
            text("code", "a word of Latin letters, its own: «cash»"),
            text("name", "«Наличный расчёт»"),
            picture("pict", 16, 16)}},
        {"wrk_time", "Weeks of working hours.", {}, {}, "cards have no hours", {
            text("schedule", "[XML](FORMAT.md#working-time)")}},
        {"org_firstpage", "What the page of organisations shows before the first search, in this order.", {"org"}, {},
            "that page begins empty", {
            row("org", "org")}},
    };
}

std::vector<table_description> rubric_tables() {
    return {
        {"rub1", "The sections of the catalogue of rubrics.", {}, "org",
            "there is no catalogue, and organisations can be found only by name and place", with_uid({
            text("name", "«Медицина»"),
            optional(row("pict", "rub1_picture")),
            optional(grouped(number("priority", "the highest come first")))})},
        {"rub2", "The groups of a section.", {"rub1"}, "org", "there is no catalogue", with_uid({
            text("name", "«Аптеки и оптика»"),
            key(row("rub1", "rub1"))})},
        {"rub3", "The rubrics of a group.", {"rub2"}, "org", "there is no catalogue", with_uid({
            text("name", "«Аптеки»; with a blank before it, it also stands above all sections"),
            key(row("rub2", "rub2")),
            optional(number("id", "its own in every issue of the city")),
            optional(number("real_fil_count", "not read")),
            optional(number("logo_layer", "the `id` of the map's layer with its logos; 0: none")),
            optional(grouped(number("priority", "the highest come first"))),
            optional(number("popularity", "not read"))})},
        {"rub1_picture", "Pictures of the sections.", {}, {}, "the catalogue has no pictures", {
            bytes("pict", "a [picture](#pictures) of 48 pixels")}},
        {"rub3_keyword", "Words that lead to a rubric in the catalogue.", {"rub3"}, {}, {}, {
            text("kwd", "«лекарства»"),
            row("rub3", "rub3")}},
        {"org_rub", "Which rubrics an organisation is in, the main one first.", {"org", "rub3"}, "org",
            "cards have no rubrics, and a search for a rubric finds nothing", {
            key(row("org", "org")),
            row("rub", "rub3")}},
        {"fil_rub", "Rubrics that a branch has besides its organisation's; maybe none.", {"fil", "rub3"}, "fil",
            "branches are only in the rubrics of their organisation", {
            key(row("fil", "fil")),
            row("rub", "rub3")}},
    };
}

std::vector<table_description> advertising_tables() {
    return {
        {"org_adprop", "Organisations that stand out in a rubric's list. Within a rubric `org` ascends.", {}, {},
            "lists of a rubric are in order of name", {
            key(row("rub", "rub3")),
            row("org", "org"),
            grouped(number("ad_listpos", "the highest come first; 0: in its turn")),
            optional(grouped(row("ad_banner", "org_banner"))),
            warning("ad_banner_warning"),
            optional(grouped(text("ad_microcomment", "a line below the name"))),
            warning("ad_microcomment_warning")}},
        {"rub3_advertisement", "Adverts above the list of a rubric.", {}, {}, {}, with_uid({
            key(row("rub", "rub3")),
            grouped(row("org", "org")),
            text("caption", "its heading"),
            text("text", "the rest"),
            warning("warning")})},
        {"ad_warnings", "Small print that the law demands.", {}, {}, {}, {
            text("warning", "«Имеются противопоказания»")}},
        {"org_ad_print", "An advert on printed pages. Only the first row counts.", {}, {}, {}, {
            row("org", "org"),
            bytes("pict", "a [picture](#pictures)"),
            text("text", "beside it")}},
        {"ad_discounts", "Discounts. `org_to_discounts` and `fil_to_discounts` tell whose.", {}, {}, "there are none", {
            text("header", "«Скидка 10 %»"),
            text("description", "what it is"),
            text("conditions", "who gets it"),
            text("promocode", "what to say"),
            grouped(text("web_coupon_href", "where a coupon can be had")),
            grouped(text("web_coupon_alias", "what that link says")),
            number("begin_time", "in seconds since 1970-01-01 UTC; 0: none"),
            number("end_time", "likewise"),
            grouped(row("warning", "ad_warnings")),
            optional(grouped(row("pict", "discount_picture")))}},
        {"start_org_group", "Themes, one of which the page of organisations begins with each time.", {}, {}, {}, {
            text("description", "«Всё для ремонта»"),
            text("template_path", "a folder in `VeskUI`, below «common/StartThemes/», with header.html, footer.html, "
                                  "org_collapsed.html and org_expanded.html, as in tools/samplecity/ThemeTemplates.h"),
            text("banner_path", "a picture below «common/StartThemes/»")}},
        {"start_org_group_org", "The organisations of a theme.", {"start_org_group"}, "start_org_group",
            "there are no themes", {
            key(row("start_org_group", "start_org_group")),
            row("org", "org"),
            text("comment", "below its name"),
            number("ad_level", "the lowest come first"),
            warning("comment_warning")}},
        {"start_org_group_rub", "The rubrics of a theme.", {"start_org_group"}, "start_org_group",
            "there are no themes", {
            key(row("start_org_group", "start_org_group")),
            row("rub3", "rub3")}},
        {"banner_main", "Banners below the side column, which becomes as wide.", {}, {}, {}, {
            row("org", "org"),
            picture("pict", 300, 150)}},
        {"banner_toolbar", "Banners in a corner of the map, in turn. The option `abtct` says how long each stays.",
            {}, {}, {}, {
            row("org", "org"),
            picture("pict", 240, 60)}},
        {"org_banner", "Banners on cards.", {}, {}, {}, {
            bytes("pict", "a [picture](#pictures)")}},
        {"discount_picture", "Pictures of discounts.", {}, {}, {}, {
            bytes("pict", "a [picture](#pictures)")}},
        {"chm_store", "Compiled help files with articles.", {}, {}, {}, {
            bytes("data", "a whole «.chm» file, which `build/bin/makehelp` makes, or nothing")}},
        {"back_splash", "Pictures of the dialog at the end.", {}, {}, {}, {
            row("ad_file", "chm_store"),
            text("ad_article", "a page there"),
            picture("pict", 400, 300),
            optional(row("org", "org"))}},
        {"front_splash", "Pictures of the start-up dialog. It belongs into the quick data, not here.", {}, {}, {}, {
            row("org", "org"),
            row("ad_file", "chm_store"),
            text("ad_article", "a page there"),
            picture("pict", 544, 320, "those of 265 × 162 stand four at a time, others take turns")}},
    };
}

std::vector<table_description> alias_tables() {
    return {
        aliases_of("territory_alias", row("territory", "territory")),
        aliases_of("org_alias", row("org", "org"), {"org"}),
        aliases_of("address_alias", row("address", "address_elem")),
        aliases_of("street_alias", row("street", "street")),
        aliases_of("larial_alias", row("larial", "larial")),
        aliases_of("district_alias", row("district", "district")),
        aliases_of("ctr_station_alias", row("station", "ctr_station")),
        aliases_of("rub3_alias", row("rub3", "rub3"), {"rub3"}),
        aliases_of("sight_alias", row("sight", "sight")),
    };
}

std::vector<table_description> transport_tables() {
    return {
        {"ctr_station", "Stops and stations, each once, whatever its number of platforms.", {}, "ctr_route",
            "there is no public transport", with_uid({
            text("name", "«Площадь Мира»"),
            number("av_weight", "not read"),
            optional(grouped(number("importance", "not read"))),
            grouped(number("type", "a `type` of `station_type`")),
            grouped(row("city", "city")),
            grouped(number("ctr_cluster", "not read")),
            number("ctr_priority", "not read"),
            grouped(number("ctr_unigroup", "not read"))})},
        {"station_type", "Kinds of stop.", {}, "ctr_station", "stops are of no kind", {
            key(number("type", "1, 2 and so on")),
            text("name", "«Остановка»")}},
        {"ctr_route", "Routes.", {}, {}, "there is no public transport", with_uid({
            grouped(row("city", "city")),
            grouped(number("type", "1 bus, 2 trolleybus, 3 tram, 4 minibus, 5 metro, 6 electric train, 7 funicular, "
                                   "8 monorail, 9 river boat, 10 ropeway, 11 fast tram")),
            grouped(text("name", "«12к»"))})},
        {"ctr_route_trip", "The ways that a route's vehicles go: as a rule there, and back.", {}, "ctr_route",
            "routes have no stops", {
            key(row("route", "ctr_route")),
            grouped(number("type", "0 from end to end; 1 a ring that ends where it began, with its first stop again as "
                                   "the last row; 2 a ring without end")),
            optional(text("name", "«Вокзал – Площадь Мира», or nothing"))}},
        {"ctr_rt_stop", "The stops of a trip, in its order.", {}, "ctr_route_trip", "routes have no stops", {
            key(row("rt_trip", "ctr_route_trip")),
            grouped(row("st_stop", "ctr_st_stop")),
            grouped(number("weight", "seconds from the stop before")),
            grouped(number("brd_weight", "seconds of waiting: half the time between two vehicles")),
            integer("brd_flags", "1: nobody gets on, as at the last stop"),
            integer("lnd_flags", "1: nobody gets off, as at the first"),
            integer("tr_flags", "not read")}},
        {"ctr_segment", "The lines on the map that a trip follows from a stop to the next.", {}, {}, "the map can't show a route", {
            key(row("rt_stop", "ctr_rt_stop")),
            grouped(row("layer", "map_layer")),
            grouped(number("oid", "an object of that layer"))}},
        {"ctr_st_stop", "Platforms: where a stop's vehicles halt.", {}, "ctr_station",
            "there is no public transport", with_uid({
            key(row("station", "ctr_station")),
            grouped(row("layer", "map_layer")),
            grouped(number("oid", "an object of that layer"))})},
        {"ctr_crossing", "Ways on foot from one platform to another, one way each.", {}, {},
            "nobody changes between stops", {
            key(row("from", "ctr_st_stop")),
            grouped(row("to", "ctr_st_stop")),
            grouped(number("weight", "seconds; all other walks go by the option `ctrws`")),
            integer("cross_flags", "not read")}},
        {"ctr_keystop", "The stops that describe a route in lists.", {}, {}, "routes are listed by number only", {
            key(row("route", "ctr_route")),
            grouped(row("station", "ctr_station"))}},
        {"tr_type_info", "Kinds of transport.", {}, "ctr_route", "routes have no kind and no sign", {
            indexed(number("type", "a `type` of `ctr_route`")),
            text("name", "«Автобус»"),
            bytes("dict_pict", "a [picture](#pictures), best an icon of 16 and 100 pixels")}},
        {"ad_tr_blocks", "Adverts beside routes, in turn. Their texts may have HTML.", {}, {}, {}, {
            key(number("tr_type", "1 beside a way by car, 2 by public transport")),
            text("title", "its heading"),
            text("descr", "the rest"),
            row("org", "org")}},
    };
}

std::vector<table_description> road_tables() {
    const column_description tr_type = row("tr_type", "route_tr_type", "one vehicle, or 0 for all");
    const column_description time = row("time", "route_time_table", "when it holds, or 0 for always");
    const column_description road_class = grouped(row("class", "route_road_class"));
    return {
        {"route_edge", "The road network. Each stretch between two junctions is a line of its own on the map, with a "
                       "row for each direction in which one may drive. Roads that lead to no others are left out, or "
                       "the places beside them have no way. Rows ascend by `from`.", {}, {},
            "there are no ways by car", {
            object("map_oid", "UMLRROAD", "its line, of one part"),
            number("from", "the junction where it begins: any numbers, their own"),
            number("to", "the one where it ends"),
            row("street", "street"),
            number("length", "in centimetres"),
            road_class,
            grouped(number("component_idx", "0")),
            grouped(number("start_geom", "0")),
            grouped(number("end_geom", "32767: the whole line")),
            flag("direct", "it is driven as the line runs; else against it"),
            optional(grouped(row("type", "route_edge_type"))),
            optional(row("turn_to", "route_edge", "the same stretch the other way"))}},
        {"route_tr_type", "Vehicles that a way can be asked for.", {}, "route_edge", "no way by car can be asked for", {
            text("name", "«На легковом автомобиле»"),
            text("code", "its own: «car»")}},
        {"route_edge_type", "Kinds of road.", {}, {}, {}, {
            text("name", "«Круговое движение»"),
            text("code", "«circle»: a roundabout, whose exits directions count. «link»: a part of a junction, as a "
                         "slip road or the metres between two carriageways: directions pass over it, and no way "
                         "begins or ends there")}},
        {"route_road_class", "Classes of road.", {}, "route_edge", "directions don't know the main road", {
            text("name", "«Проспект»"),
            text("code", "a word of Latin letters"),
            optional(number("priority", "the highest is the main road at a junction"))}},
        {"route_time_table", "Times when rules hold.", {}, {}, {}, {
            text("data", "XML: `<RESTSCHEDULE><SCHEDULE><WEEKDAY Code=\"mon\" Start=\"8:00\" Finish=\"9:59\"/>"
                         "</SCHEDULE></RESTSCHEDULE>`. `SCHEDULE` may have `StartDay`, `StartMonth`, `FinishDay` and "
                         "`FinishMonth`")}},
        {"route_speed", "Speeds that stretches of their own have.", {}, {}, {}, {
            grouped(number("speed", "in km/h; 0: closed")), tr_type, time}},
        {"route_def_speed", "The speeds of all others. Rows ascend by `class`, then by `tr_type`.", {}, "route_edge",
            "there are no ways by car", {
            road_class, row("tr_type", "route_tr_type"), number("speed", "in km/h; of several that hold, the first"),
            time}},
        {"route_edge_speed", "Which stretches have speeds of their own.", {"route_edge", "route_speed"}, {}, {}, {
            key(row("edge", "route_edge")), row("speed", "route_speed")}},
        {"route_turn_restriction", "Forbidden turns. Rows ascend by `from`.", {}, {}, "ways by car take them", {
            row("from", "route_edge"), row("to", "route_edge"), tr_type, grouped(time)}},
        {"route_maneuver_desc", "What directions say of a turn, in place of their own words.", {}, {}, {}, {
            key(row("route_edge_to", "route_edge")),
            row("route_edge_from", "route_edge"),
            text("description", "«по мосту на другой берег»")}},
    };
}

std::vector<index_description> all_indexes() {
    constexpr bool kAscending = true;
    constexpr index_end house{{}, "UMLRHOUS"}, line{{}, "UMLRULIC"}, hash{{}, {}, "a map hash"};
    return {
        {"map_to_street", {"street"}, line, {"street"}, "the map", "a click on a street finds nothing"},
        {"map_to_district", {"district"}, {{}, "UMLRADM0"}, {"district"}, "`map_oid` of `district`",
            "a click on a district finds nothing"},
        {"map_to_sight", {"sight"}, {{}, "UMLRPOIS"}, {"sight"}, "`map_oid` of `sight`",
            "a click on a sight finds nothing"},
        {"map_bld_to_sight", {"sight"}, house, {"sight"}, "`map_oid_bld` of `sight`",
            "the callouts of houses don't tell of their sights"},
        {"map_to_road_name", {"road_name"}, line, {"road_name"}, "the map", "a click on a bridge finds nothing"},
        {"map_to_city", {"city"}, {{}, "UMLRCITY"}, {"city"}, "`map_oid` of `city`",
            "a click on a settlement finds nothing"},
        {"map_to_territory", {"territory"}, {{}, "UMLRPLCS"}, {"territory"}, "`map_oid` of `territory`",
            "a click on a park finds nothing"},
        {"map_to_building", {}, house, {"building"}, "the map",
            "the callouts of houses lack names, purposes and postal codes"},
        {"map_to_addrelem", {"address_elem"}, house, {"address_elem"}, "`map_oid` of `address_elem`",
            "a click on a house doesn't tell its address"},
        {"map_to_org", {"org"}, house, {"org"}, "`fil_to_addrelem` and `map_oid` of `address_elem`",
            "a click on a house doesn't tell who is in it"},
        {"logo_to_fil", {"fil"}, {{}, "LOGO"}, {"fil"}, "the map", "a click on a logo finds nothing"},
        {"logoar_to_fil", {"fil"}, {{}, "LOGOALLR"}, {"fil"}, "the map", "a click on a logo finds nothing"},
        {"street_to_map", {"street"}, {"street"}, line, "`map_to_street`", "the map can't show a street"},
        {"road_name_to_map", {"road_name"}, {"road_name"}, line, "`map_to_road_name`", "the map can't show a bridge"},
        {"fil_to_addrelem", {"fil", "address_elem"}, {"fil"}, {"address_elem"},
            "where the branches are, with all addresses of a house", "branches have no address"},
        {"addrelem_to_fil", {"fil", "address_elem"}, {"address_elem"}, {"fil"}, "`fil_to_addrelem`",
            "no organisation is found by its address", kAscending},
        {"district_to_fil", {"fil", "district"}, {"district"}, {"fil"}, "the map",
            "no organisation is found by its district", kAscending},
        {"org_to_alwaysshowfil", {"fil"}, {"org"}, {"fil"}, "which branches all lists show", {}, kAscending},
        {"rub_to_org", {"rub3", "org"}, {"rub3"}, {"org"}, "`org_rub`, and `fil_rub` for branches",
            "a search for a rubric finds nothing", kAscending},
        {"id_to_org", {"org"}, {{}, {}, "an `id` of `org`"}, {"org"}, "`id` of `org`",
            "users' notes lose their organisations"},
        {"org_to_discounts", {"org", "ad_discounts"}, {"org"}, {"ad_discounts"}, "whose discounts they are", {}},
        {"fil_to_discounts", {"ad_discounts"}, {"fil"}, {"ad_discounts"}, "whose discounts they are", {}},
        {"st_stop_to_rt_stop", {"ctr_st_stop", "ctr_rt_stop"}, {"ctr_st_stop"}, {"ctr_rt_stop"},
            "`st_stop` of `ctr_rt_stop`", "stops don't tell their routes"},
        {"maphash_to_st_stop", {"ctr_st_stop"}, hash, {"ctr_st_stop"}, "`ctr_st_stop` and `map_layer`",
            "a click on a stop finds nothing"},
        {"maphash_to_route", {"ctr_route"}, hash, {"ctr_route"}, "`ctr_rt_stop`, `ctr_st_stop` and `map_layer`",
            "a stop's callout doesn't tell its routes"},
        {"edge_to_road_name", {"road_name", "route_edge"}, {"route_edge"}, {"road_name"}, "the map", {}},
        {"routeedge_to_speed", {"route_edge"}, {"route_edge"}, {"route_speed"},
            "`route_edge_speed`, which older files lack", {}},
    };
}

// clang-format on

std::vector<table_description> all_tables() {
    std::vector<table_description> tables;
    for (const auto family : {place_tables, organisation_tables, rubric_tables, advertising_tables, alias_tables,
                              transport_tables, road_tables})
        std::ranges::move(family(), std::back_inserter(tables));
    return tables;
}

std::vector<table_schema> schemas_of(std::span<const table_description> descriptions) {
    std::vector<table_schema> schemas;
    for (const table_description& table : descriptions) {
        table_schema& schema = schemas.emplace_back(table_schema{.name = table.name, .needs = table.needs});
        for (const column_description& column : table.columns)
            schema.columns.push_back(column.schema);
    }
    return schemas;
}

std::vector<index_schema> schemas_of(std::span<const index_description> descriptions) {
    std::vector<index_schema> schemas;
    for (const index_description& index : descriptions)
        schemas.push_back({index.name, index.needs, index.key.table, index.value.table, index.is_ascending});
    return schemas;
}

} // namespace

std::size_t table_schema::place_of(std::string_view column) const {
    const column_schema* found = find_named<column_schema>(columns, column);
    if (!found)
        throw std::logic_error("table " + std::string(name) + " has no column " + std::string(column));
    return found - columns.data();
}

std::span<const table_description> table_descriptions() {
    static const std::vector<table_description> descriptions = all_tables();
    return descriptions;
}

std::span<const index_description> index_descriptions() {
    static const std::vector<index_description> descriptions = all_indexes();
    return descriptions;
}

std::span<const table_schema> table_schemas() {
    static const std::vector<table_schema> schemas = schemas_of(table_descriptions());
    return schemas;
}

std::span<const index_schema> index_schemas() {
    static const std::vector<index_schema> schemas = schemas_of(index_descriptions());
    return schemas;
}

const table_schema* find_table_schema(std::string_view name) {
    return find_named(table_schemas(), name);
}

const index_schema* find_index_schema(std::string_view name) {
    return find_named(index_schemas(), name);
}

} // namespace VeskData
