#pragma once

#include "platform/Types.h"
#include "update/engine/IPackageDownloader.h"

#include <memory>

class VeskUpdateContext;

/// What the update centre asks of the client. A start is true when the work has begun.
struct UpdateCentreActions {
    /// With the real sizes that are known.
    std::function<bool(std::shared_ptr<const UpdateUtil::IPackageDownloader::RealSizeMap>)> installPackages;
    std::function<void()> stop;
    std::function<bool()> resumeInstall;
    /// An automatic update is under way, which needs no window.
    std::function<bool()> runsByItself;
};

/// The program's own updates: it owns the update engine, opens the update centre, and updates by itself when the
/// user wants that. One for a process, on the UI thread. Its end and its failures reach the application as thread
/// messages.
class VeskUpdateClient {
public:
    /// Posted to the UI thread, without parameters.
    enum ThreadMessage : UINT {
        kShutDownUpdates = 2020,
        kQuitWithoutFrames = 2021,
        // To the application, from anywhere.
        kShowUpdateCentre = 2022,
        kTryUpdatesAgain = 2023,
    };

    /// An installation needs the program to start anew. The user may have asked for that.
    using RestartOffer = std::function<void(bool isWanted)>;

    /// Throws tstd::umsgexception when the engine cannot work, as for a program that was started over the network.
    explicit VeskUpdateClient(RestartOffer offerRestart);
    ~VeskUpdateClient();

    /// Looks for updates when the user's settings say so.
    void StartBackgroundChecks();
    /// Looks for updates and installs them by itself, if the user wants that. The end is told by kQuitWithoutFrames.
    void UpdateUnattended();
    /// `markAnnounced` notes that the user knows of the updates.
    void ShowUpdateCentre(bool markAnnounced = false);
    /// Installs all updates before the user's eyes, who has heard that an update without windows has failed.
    void TryAgain();
    bool IsUpdateFrameVisible() const;

    /// After the user has changed the connection's settings.
    void RefreshPackagesCatalog();
    /// Ends the centre, the run and the engine.
    void Shutdown();

    /// Also after Shutdown.
    bool WasPackageInstalled() const;

    /// Null after Shutdown.
    VeskUpdateContext* GetContext() const;

private:
    class Impl;
    std::unique_ptr<Impl> m_impl;
};
