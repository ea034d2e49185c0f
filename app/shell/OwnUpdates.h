#pragma once

#include "platform/Types.h"

#include <functional>
#include <memory>
#include <string>

class OldClientRemoval;
class RestartForUpdate;
class VeskUpdateClient;
class VeskUpdateContext;

/// The program's own updates: holds their client, and removes the older update centre.
class OwnUpdates {
public:
    explicit OwnUpdates(RestartForUpdate& restart);
    ~OwnUpdates();

    /// Takes over the options of an older update client, if there is one, and removes it in the background.
    void StartOldClientRemoval();
    /// It is being removed, which this program must not meet with updates of its own.
    bool IsUpdateThreadRunning() const;

    /// A failure is only logged.
    void CreateUpdateClient();
    /// Null with the NoUpdate switch, in a server, and when the client cannot work.
    VeskUpdateClient* GetUpdateClient() const { return m_client.get(); }
    bool HasUpdateClient() const { return m_client != nullptr; }
    /// Null when there is no client, or it is shut down.
    VeskUpdateContext* GetUpdateContext() const;

    /// Shows the update centre, or else only looks for updates if the user wants that. Makes the client when there is
    /// none. Throws tstd::umsgexception when that fails.
    void RunUpdateClientAction(bool showCentre);
    /// The same from the message loop, if there is a client.
    static void RequestUpdateCentre();
    /// To update before the user's eyes, in the same way.
    static void RequestNewAttempt();

    /// For the thread messages without a window (VeskUpdateClient::ThreadMessage).
    void OnThreadMessage(UINT message);

    /// At the program's end. False when there was no client.
    bool ShutDown();

private:
    std::shared_ptr<VeskUpdateClient> MakeClient() const;

    RestartForUpdate& m_restart;
    std::shared_ptr<OldClientRemoval> m_oldClientRemoval;
    std::shared_ptr<VeskUpdateClient> m_client;
};

/// Whether this program may be replacing files now. Of what it has installed it tells the user in its own way.
bool IsInstallingOwnUpdates();

/// By a balloon, unless the user wants none: another program has installed a newer issue of an open city.
void TellOfNewIssue(const std::wstring& city, std::function<void()> onClick);
