#pragma once

#include "platform/files/FileInformation.h"

#include <memory>

class BaseViewThreadContext;

/// Tells the user of an open city what its pages don't: that others have written to its file or cut it, that its medium
/// has gone, or that memory has run out. The user can open a changed file again; until then nothing is read from it.
/// When another program has installed a newer issue, a balloon offers it; the old one works on.
class CityFileWatch {
public:
    explicit CityFileWatch(BaseViewThreadContext& context);

    /// Costs less than a microsecond. Asked after an answer was read, it tells whether the answer holds.
    bool IsIntact() const;
    /// Whether another issue of the city lies in the file's place now.
    bool HasNewIssue() const { return m_hasNewIssue; }

    /// This program has installed a city: whether that has put another file in the place of this one. It tells the user
    /// itself, so no balloon does.
    bool TakeOwnIssue();

    /// The frame must be idle, with no dialog above it.
    void OnIdle();

    /// The user goes on with the city, and may want to open a changed file again now.
    void OfferAgain();

private:
    BY_HANDLE_FILE_INFORMATION FileInPlace() const;
    void LookForNewIssue();
    void OfferNewIssue();
    void Tell(void (CityFileWatch::*question)());
    void OfferToReopen();
    bool WantsToReopen(UINT problem) const;
    void Reopen();
    void TellOfLackingMemory();
    void TellOfUnreadTable();

    BaseViewThreadContext& m_context;
    BY_HANDLE_FILE_INFORMATION m_fileInPlace; ///< When it was looked at last.
    bool m_hasNewIssue = false;
    bool m_isReopening = false;
    bool m_toldOfChange = false;
    bool m_toldOfUnreadTable = false;
    /// A balloon may outlive the object, and then leads nowhere.
    const std::shared_ptr<void> m_life = std::make_shared<char>();
};
