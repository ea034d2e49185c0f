#pragma once

#include "update/protocol/ListRequests.h"

// Answers that are info lines and then an empty line. All throw Tesvil::exception for anything else, and leave out the
// entries that AcceptName refuses.

namespace UpdateServerLib {

std::vector<std::string> ParseInfolistAnswer(std::string_view answer);
std::vector<delta_packet_descr> ParseDeltaListAnswer(std::string_view answer);
std::vector<prepare_packet_descr> ParsePrepareAnswer(std::string_view answer);

PrepareStatus ParsePrepareStatus(const std::string& word);

} // namespace UpdateServerLib
