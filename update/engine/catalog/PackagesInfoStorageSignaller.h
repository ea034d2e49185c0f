#pragma once

#include "update/engine/IPackagesInfoStorage.h"
#include "update/engine/context/PostedSignal.h"

namespace UpdateUtil {

/// The catalogue's events and its state. Any thread may fire; the listeners hear of it later, on the owner's thread.
class PackagesInfoStorageSignaller final : public IPackagesInfoStorageSignaller {
public:
    explicit PackagesInfoStorageSignaller(IRequestContext& context)
        : m_stateChanged(context), m_newPackages(context), m_listChanged(context), m_catalogUpdated(context) {}

    Connection ConnectSynchronizeStateChanged(std::function<void(SynchronizeType)> slot) override {
        return m_stateChanged.Connect(slot);
    }
    Connection ConnectNewPackagesAvailable(Slot slot) override { return m_newPackages.Connect(slot); }
    Connection ConnectPackagesListChanged(Slot slot) override { return m_listChanged.Connect(slot); }
    Connection ConnectCatalogUpdated(Slot slot) override { return m_catalogUpdated.Connect(slot); }

    void FireNewPackagesAvailable() { m_newPackages.Post(); }
    void FirePackagesListChanged() { m_listChanged.Post(); }
    void FireCatalogUpdated() { m_catalogUpdated.Post(); }

    SynchronizeType GetSynchronizeState() const { return m_state; }
    /// Without an event.
    void StoreSynchronizeState(SynchronizeType state) { m_state = state; }

    void SetSynchronizeState(SynchronizeType state) {
        m_state = state;
        m_stateChanged.Post(state);
    }

private:
    PostedSignal<SynchronizeType> m_stateChanged;
    PostedSignal<> m_newPackages;
    PostedSignal<> m_listChanged;
    PostedSignal<> m_catalogUpdated;
    std::atomic<SynchronizeType> m_state = SynchronizeOk;
};

} // namespace UpdateUtil
