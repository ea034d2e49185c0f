#pragma once

#include <filesystem>

namespace Installer {

/// A line with the time for each step. They are added to what the file holds, so that a second attempt doesn't hide why
/// the first has failed. What cannot be written is lost: it is no reason to fail.
class InstallerLog {
public:
    /// "-" is the standard output, and an empty path no log.
    explicit InstallerLog(const std::filesystem::path& path);
    ~InstallerLog();
    InstallerLog(const InstallerLog&) = delete;
    InstallerLog& operator=(const InstallerLog&) = delete;

    void Write(const std::string& text) const;
    int GetDescriptor() const { return m_file; }

private:
    int m_file = -1;
};

} // namespace Installer
