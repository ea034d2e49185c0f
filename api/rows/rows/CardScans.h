#pragma once

#include "data/tables/organisations/tbl_fil.h"
#include "data/tables/organisations/tbl_org.h"

#include <span>

class City;

// What organisations, branches and discounts read in the same way.

/// Of the list of rubrics among a row's values.
constexpr std::wstring_view kRubricPrefix = L"rub_";

/// The view's shared query, standing on that row. They throw "can't execute org query" and "can't execute fil query".
VeskData::tbl_org::i_query_cardscan& SeekOrgCardScan(City& city, std::uint32_t org);
VeskData::tbl_fil::i_query_cardscan& SeekFilCardScan(City& city, std::uint32_t branch);

/// A branch's addresses as one line of HTML.
std::wstring FormatAddressList(std::span<const VeskData::address_record> addresses);

/// An advert's legal warning by its row; empty for none.
std::wstring WarningHtml(City& city, std::uint32_t warning);

/// For a text that is null where the file lacks its column.
std::wstring OptionalTextHtml(const wchar_t* text);
