#include "update/installer/InstallationLog.h"

#include "platform/files/Paths.h"
#include "update/packages/files/FileHelpers.h"

#include <fstream>

namespace {
constexpr std::string_view kFailure = "failed: ";
}

InstallationLog::InstallationLog(std::wstring path) : m_path(std::move(path)), m_begin(Read().size()) {}

std::string InstallationLog::FindFailure() const {
    const std::string log = Read();
    const std::size_t found = log.rfind(kFailure);
    if (found == log.npos || found < m_begin)
        return {};
    const std::size_t begin = found + kFailure.size();
    return log.substr(begin, log.find('\n', begin) - begin);
}

void InstallationLog::AddFailure(const std::string& reason) const {
    std::ofstream(Platform::NativePath(m_path), std::ios::app) << kFailure << reason << '\n';
}

std::string InstallationLog::Read() const try { return ReadWholeFile(m_path); } catch (const std::exception&) {
    return {};
}
