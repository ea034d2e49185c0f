#pragma once

#include <string>

/// Shows one address in the user's browser. It is the work of a thread of its own, which owns it.
class COpenURLThread {
public:
    explicit COpenURLThread(std::wstring address) : m_address(std::move(address)) {}

    /// Asks a running browser of the old kind, if the user has one, and else the desktop.
    void operator()() const;

    /// Whether the command that is registered for web addresses starts a browser so old that it has to be asked to show
    /// an address in a window it has open. Throws when its program has no version data.
    static bool StartsOldBrowser(std::wstring_view command);

private:
    bool AskOldBrowser() const;

    std::wstring m_address;
};
