#pragma once

#include "tools/samplecity/model/Directory.h"

namespace SampleCity {

/// Opens in the first month and stays.
constexpr std::wstring_view kNewcomerName = L"Новосёл, цветочный салон";

/// Lets time pass. In each month one organisation in a hundred gets another phone number, and a few close and open.
/// Those that stay keep their ids, and N + 1 months give what N months do and one more. Advertisers never close.
void PassMonths(Directory& directory, std::uint32_t months, std::uint32_t seed);

} // namespace SampleCity
