#pragma once

#include <string>

/// The log of a package, to which each attempt to install it adds. The object stands for one attempt, and is made
/// before it.
class InstallationLog {
public:
    explicit InstallationLog(std::wstring path);

    /// Why the installer has failed, in its own words; empty when the log does not tell.
    std::string FindFailure() const;
    /// In the way of the installer, for an attempt that has not come so far.
    void AddFailure(const std::string& reason) const;

private:
    std::string Read() const;

    const std::wstring m_path;
    const std::size_t m_begin;
};
