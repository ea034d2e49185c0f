#pragma once

#include <memory>
#include <string_view>
#include <vector>

class UniSearchClientCustomized;
class UniSearchData;

/// The client of a field, over those of the data base's tables that the city has. Null, with a line in the log, when it
/// has none of them: the field is then disabled.
std::shared_ptr<UniSearchClientCustomized>
CreateFieldClient(const UniSearchData& data, const std::vector<std::string_view>& tables, bool wordForms);
