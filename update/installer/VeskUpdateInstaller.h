#pragma once

#include "update/installer/PackageInstallers.h"
#include "update/installer/UpdateInstallerSignaller.h"

namespace UpdateUtil {
class InfoFilesSnapshot;
class UpdateUtilContext;
} // namespace UpdateUtil

/// Whether the program must start anew after a package has been installed. It is made before the installation, on the
/// thread that installs, and asked afterwards on the UI thread.
class IPackageRestartCheck {
public:
    virtual ~IPackageRestartCheck() = default;
    virtual bool IsRestartNeeded() = 0;
};

/// Installs downloaded packages one after the other, on a thread of its own: by the installation service, or else by
/// starting the installer. For the UI thread, but for ManualInstall. The caller holds the update lock.
class VeskUpdateInstaller {
public:
    struct Owner {
        /// Outlives the installer.
        UpdateUtil::UpdateUtilContext& engine;
        UpdateInstallerSignaller::Post post;
        /// With what the catalogue knows before the installation.
        std::function<std::unique_ptr<IPackageRestartCheck>(const UpdateServerLib::V3::PackageParsedName&,
                                                            const UpdateUtil::InfoFilesSnapshot&)>
            makeRestartCheck;
        /// Called on the thread that installs, once for each run.
        std::function<PackageInstallers()> makeInstallers = MakePackageInstallers;
        /// For ManualInstall.
        PackageInstaller manualInstaller = InstallPackageManually;
    };

    explicit VeskUpdateInstaller(Owner owner);
    /// A run must have been stopped.
    ~VeskUpdateInstaller();

    /// To the end of the list; an empty name, or one that is there, changes nothing.
    void AddPackage(const std::string& fullName);
    /// False when a run is still active, or there are no packages.
    bool StartInstall();
    bool IsRunning();
    /// Waits for the package that is being installed, and drops the others.
    void Stop();

    /// One package, on the calling thread, with the installer's own windows and without the service.
    bool ManualInstall(const UpdateServerLib::V3::PackageParsedName& package);
    /// After the last of them.
    void FinishManualInstall();

    IUpdateInstallerSignaller& GetSignaller() const;
    /// For who hears that a package has failed: what the service or the installer has said, in its own words.
    const std::string& GetLastFailure() const;

    /// The program has to start anew for something that was installed, by this installer or, as RequireRestart says, by
    /// others.
    bool IsRestartRequired() const;
    void RequireRestart();

private:
    class Impl;
    std::unique_ptr<Impl> m_impl;
};
