#pragma once

#include <string>
#include <vector>

/// The program's arguments. Those that it does not know change nothing.
class TrayNotifyCommandLine {
public:
    explicit TrayNotifyCommandLine(const std::vector<std::wstring>& arguments) {
        for (const std::wstring& argument : arguments)
            ParseParam(argument);
    }

    /// The user has just logged on, and the machine has enough to do.
    bool m_delayedStart = false;

private:
    void ParseParam(const std::wstring& argument);
};
