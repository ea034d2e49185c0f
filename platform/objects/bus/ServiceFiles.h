#pragma once

#include <filesystem>
#include <string>
#include <vector>

// Files by which the bus and systemd learn of servers.

namespace Platform {

/// What a bus reads to start the server of a name.
std::string ActivationText(const std::string& name, const std::vector<std::string>& command);

bool HoldsText(const std::filesystem::path& file, const std::string& text);

/// Makes the folders too. Daemons watch them, and never read half a file. False on failure.
bool WriteForDaemons(const std::filesystem::path& file, const std::string& text);

} // namespace Platform
