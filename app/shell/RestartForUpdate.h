#pragma once

#include "platform/Types.h"

#include <memory>

class Alarm;
class CommonFrame;

/// Closes the program after an update that needs it, with the user's consent, and starts it anew with the same cities.
class RestartForUpdate {
public:
    RestartForUpdate();
    ~RestartForUpdate();

    /// Asks whether the program may start anew, which an installation needs. Who hasn't asked for that is at work, and
    /// hears of it after a long absence. Nobody does while a dialog holds what would be lost.
    void Offer(bool isWanted);
    /// For each idle turn of the message loop: who has asked for it hears of it as soon as no dialog is in its way.
    void OnIdle();

    /// That frame's answer to the request, a WM_CLOSE with these parameters. The program closes, if the user agrees.
    static bool IsCloseForUpdate(WPARAM wParam, LPARAM lParam);
    void AskToCloseForUpdate(CommonFrame& frame);

    /// The program starts anew whenever it ends.
    void SetAgreed() { m_isAgreed = true; }
    /// Before the message loop's windows go. What has been agreed holds.
    void Stop();
    /// In place of this process, which has ended: the program anew, or else the notifier, if the user wants that.
    void LaunchSuccessor() const;

private:
    enum class State {
        None,
        Offered, ///< It waits for its time.
        Asking,
    };

    bool IsUserAway() const;
    /// Puts the question to the city's frame that was active last.
    void RequestQuestion();

    State m_state = State::None;
    bool m_isWanted = false;
    /// Holds until the end: a window may refuse to close for now.
    bool m_isAgreed = false;
    bool m_isBehind = false; ///< Another program was in front, and stays there.
    DWORD m_offerTime = 0;
    std::unique_ptr<Alarm> m_alarm;
};
