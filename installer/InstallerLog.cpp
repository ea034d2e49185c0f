#include "installer/InstallerLog.h"

#include <cstdio>
#include <ctime>
#include <fcntl.h>
#include <iostream>
#include <unistd.h>

namespace Installer {

InstallerLog::InstallerLog(const std::filesystem::path& path) {
    if (path == "-")
        m_file = STDOUT_FILENO;
    else if (!path.empty())
        m_file = open(path.c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0644);
    if (m_file < 0 && !path.empty())
        std::cerr << "vesk-installer: no log can be written to " << path.string() << '\n';
}

InstallerLog::~InstallerLog() {
    if (m_file > STDERR_FILENO)
        close(m_file);
}

void InstallerLog::Write(const std::string& text) const {
    if (m_file < 0)
        return;
    const std::time_t now = std::time(nullptr);
    std::tm local{};
    char time[32];
    std::strftime(time, sizeof time, "%F %T", localtime_r(&now, &local));
    dprintf(m_file, "%s %s\n", time, text.c_str());
}

} // namespace Installer
