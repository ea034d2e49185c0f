#pragma once

#include <string>

namespace Probe {

/// The page on which publishers read what the tables and indexes of a city hold, data/TABLES.md.
std::string DescribeSchema();

} // namespace Probe
