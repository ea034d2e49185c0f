#pragma once

#include "platform/Types.h"

class BaseViewThreadContext;

/// Tells the user of an open city what its pages don't: that others have written to its file or cut it, that its medium
/// has gone, or that memory has run out. The user can open a changed file again; until then nothing is read from it.
class CityFileWatch {
public:
    explicit CityFileWatch(BaseViewThreadContext& context);

    /// Costs less than a microsecond. Asked after an answer was read, it tells whether the answer holds.
    bool IsIntact() const;

    /// The frame must be idle, with no dialog above it.
    void OnIdle();

    /// The user goes on with the city, and may want to open a changed file again now.
    void OfferAgain() { m_toldOfChange = false; }

private:
    void Tell(void (CityFileWatch::*question)());
    void OfferToReopen();
    void TellOfLackingMemory();
    void TellOfUnreadTable();

    BaseViewThreadContext& m_context;
    bool m_toldOfChange = false;
    bool m_toldOfUnreadTable = false;
};
