#pragma once

#include <filesystem>
#include <optional>
#include <string>

namespace Probe::Drive {

class Children;

/// The folder that stands in for the user's and the machine's own.
class Home {
public:
    /// Without a path it is a new folder, which goes with this object.
    explicit Home(const std::optional<std::filesystem::path>& path);
    ~Home();
    Home(const Home&) = delete;
    Home& operator=(const Home&) = delete;

    const std::filesystem::path& Path() const { return m_path; }

    /// Furnishes the folder, and points this process's closed environment into it.
    void MoveIn() const;

    /// Starts a session bus, names it in the environment, and returns its process id.
    int StartBus(Children& children) const;

    /// The program that records the links that are opened.
    std::filesystem::path LinkHandler() const;

    /// Since MoveIn.
    std::optional<std::string> LastOpenedLink() const;

private:
    std::filesystem::path m_path;
    bool m_isTemporary;
};

} // namespace Probe::Drive
