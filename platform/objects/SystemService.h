#pragma once

#include <filesystem>
#include <string>

namespace Platform {

/// A program that runs as root when somebody calls for its name on the machine's bus. The bus starts it, through
/// systemd where that runs. Both learn of it from files below SystemRoot().
class SystemService {
public:
    /// The program takes no arguments. systemd's unit has the name of its file.
    SystemService(std::string busName, std::string description, std::filesystem::path program);

    bool IsInstalled() const;
    bool MayBeRemoved() const;

    /// These are false when this user may not do that. A service that runs goes on with its call first.
    bool Install() const;
    bool Remove() const;
    /// True also when it does not run.
    bool Stop() const;

private:
    std::filesystem::path PolicyFile() const;
    std::filesystem::path ActivationFile() const;
    std::filesystem::path UnitFile() const;

    std::string PolicyText() const;
    std::string UnitText() const;

    const std::string m_busName;
    const std::string m_description;
    const std::filesystem::path m_program;
};

} // namespace Platform
