#pragma once

#include "update/engine/IPackageDownloader.h"
#include "update/engine/context/PostedSignal.h"

namespace UpdateUtil {

/// Any thread may fire; the listeners hear of it later, on the owner's thread.
class PackageDownloaderSignaller final : public IPackageDownloaderSignaller {
public:
    explicit PackageDownloaderSignaller(IRequestContext& context) : m_context(context) {}

    Connection ConnectPackageDownloadStarted(NameSlot slot) override { return m_packageDownloadStarted.Connect(slot); }
    Connection ConnectDownloadProgress(ProgressSlot slot) override { return m_downloadProgress.Connect(slot); }
    Connection ConnectPackageFileReceived(NameSlot slot) override { return m_packageFileReceived.Connect(slot); }
    Connection ConnectPackageDownloaded(NameSlot slot) override { return m_packageDownloaded.Connect(slot); }
    Connection ConnectDownloadCompleted(Slot slot) override { return m_downloadCompleted.Connect(slot); }
    Connection ConnectPackageBrokenOff(NameSlot slot) override { return m_packageBrokenOff.Connect(slot); }
    Connection ConnectPackageDownloadFailed(NameSlot slot) override { return m_packageDownloadFailed.Connect(slot); }
    Connection ConnectPackageLacksRoom(RefusalSlot slot) override { return m_packageLacksRoom.Connect(slot); }
    Connection ConnectDownloadStopped(Slot slot) override { return m_downloadStopped.Connect(slot); }
    Connection ConnectDownloadAborted(Slot slot) override { return m_downloadAborted.Connect(slot); }
    Connection ConnectFileDownloadStarted(NameSlot slot) override { return m_fileDownloadStarted.Connect(slot); }
    Connection ConnectDescriptionFailed(Slot slot) override { return m_descriptionFailed.Connect(slot); }

    void FirePackageDownloadStarted(const std::string& name) { m_packageDownloadStarted.Post(name); }
    void FireDownloadProgress(const SharedInfo& package, std::uint32_t bytes) {
        m_downloadProgress.Post(package, bytes);
    }
    void FirePackageFileReceived(const std::string& name) { m_packageFileReceived.Post(name); }
    void FirePackageDownloaded(const std::string& name) { m_packageDownloaded.Post(name); }
    void FireDownloadCompleted() { m_downloadCompleted.Post(); }
    void FirePackageBrokenOff(const std::string& name) { m_packageBrokenOff.Post(name); }
    void FirePackageDownloadFailed(const std::string& name) { m_packageDownloadFailed.Post(name); }
    void FirePackageLacksRoom(const std::string& name, const std::wstring& reason) {
        m_packageLacksRoom.Post(name, reason);
    }
    void FireDownloadStopped() { m_downloadStopped.Post(); }
    void FireDownloadAborted() { m_downloadAborted.Post(); }
    void FireFileDownloadStarted(const std::string& name) { m_fileDownloadStarted.Post(name); }
    void FireDescriptionFailed() { m_descriptionFailed.Post(); }

private:
    IRequestContext& m_context;
    PostedSignal<std::string> m_packageDownloadStarted{m_context};
    PostedSignal<SharedInfo, std::uint32_t> m_downloadProgress{m_context};
    PostedSignal<std::string> m_packageFileReceived{m_context};
    PostedSignal<std::string> m_packageDownloaded{m_context};
    PostedSignal<> m_downloadCompleted{m_context};
    PostedSignal<std::string> m_packageBrokenOff{m_context};
    PostedSignal<std::string> m_packageDownloadFailed{m_context};
    PostedSignal<std::string, std::wstring> m_packageLacksRoom{m_context};
    PostedSignal<> m_downloadStopped{m_context};
    PostedSignal<> m_downloadAborted{m_context};
    PostedSignal<std::string> m_fileDownloadStarted{m_context};
    PostedSignal<> m_descriptionFailed{m_context};
};

} // namespace UpdateUtil
