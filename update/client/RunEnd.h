#pragma once

#include <string>
#include <vector>

/// How an update run has ended, over all its attempts. All that the user and the log are told of it is made of this.
struct RunEnd {
    struct Package {
        enum Fate { Installed, InstalledByOthers, NotInstalled };

        std::string fullName;
        std::wstring title;
        Fate fate = NotInstalled;
        /// Why it is not installed, in words for the user. Empty when the run was stopped before.
        std::wstring reason;
    };

    /// Something has changed on the machine, by this run or while it waited for others.
    bool HasNews() const;
    bool HasInstalled() const;
    /// What can be tried again.
    std::vector<std::string> GetLeftOut() const;

    /// For the log.
    std::string GetSummary() const;
    /// For a balloon. Empty when there is nothing to tell. It ends with what a click on it does: that starts the
    /// program anew if that is due, and else tries again what was left out.
    std::wstring GetText() const;

    std::vector<Package> packages;
    /// By the user, or with the program.
    bool isStopped = false;
    /// Something of the news takes effect only when the program starts anew.
    bool needsRestart = false;
};
