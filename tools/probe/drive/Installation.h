#pragma once

#include "tools/probe/drive/Script.h"

#include <filesystem>

namespace Testing {
class UpdateServer;
}

namespace Probe::Drive {

/// How the program is installed and updated, as the steps about that have told.
class Installation {
public:
    /// The home is where its programs leave their traces. Without a server, no step speaks to one.
    Installation(std::filesystem::path home, std::filesystem::path programs, Testing::UpdateServer* server)
        : m_home(std::move(home)), m_programs(std::move(programs)), m_server(server) {}

    /// Any other step is left alone. A failure throws.
    void Play(const Step& step);

    /// For the program's process, before the program does anything.
    void MoveIn() const;
    /// That process has been started: from now on the user's settings are as the program leaves them.
    void ForgetUpdates() { m_updates.clear(); }

    /// The arguments, if the program has started itself anew since the last call.
    std::optional<std::vector<std::string>> TakeRestart() const;

private:
    Testing::UpdateServer& GetServer() const;
    void ExpectReported(const std::string& text) const;
    void FurnishFolder() const;

    std::filesystem::path m_home;
    std::filesystem::path m_programs;
    Testing::UpdateServer* m_server;
    std::optional<std::filesystem::path> m_folder;
    std::vector<std::string> m_updates; ///< The mode, and then the servers.
    std::string m_feedbackServer;
};

} // namespace Probe::Drive
