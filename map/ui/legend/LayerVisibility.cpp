#include "map/ui/legend/LayerVisibility.h"

#include "core/log/Log.h"
#include "core/registry/SettingsKeys.h"
#include "platform/settings/RegistryBatch.h"

namespace {

std::wstring Section() {
    return std::wstring(VeskCommon::kCommonSection) + L"\\LayerVisibility";
}

void Store(const LayerVisibilityBatch::States& states) {
    const auto key = VeskCommon::OpenSettingsKeyWrite(Section());
    for (const auto& [name, visible] : states)
        if (visible)
            key->DeleteValue(name);
        else
            key->SetDword(name, 0);
}

bool TryToStoreTogether(const LayerVisibilityBatch::States& states) try {
    Platform::RegistryBatch batch;
    Store(states);
    return batch.Commit() == ERROR_SUCCESS;
} catch (const std::exception&) {
    return false;
}

void StoreAll(const LayerVisibilityBatch::States& states) try {
    // For what finds no room on the disk the registry waits, but not in a batch.
    if (!states.empty() && !TryToStoreTogether(states))
        Store(states);
} catch (const std::exception& error) {
    VeskLog::Log<VeskLog::lvl::ERROR>(L"MapView") << "can't keep the layers' states: " << error.what();
}

/// Of the outermost batch.
thread_local LayerVisibilityBatch::States* notes = nullptr;

} // namespace

bool ReadLayerVisibleState(const std::wstring& name) try {
    if (notes && notes->contains(name))
        return notes->at(name);
    return VeskCommon::OpenSettingsKeyRead(Section())->GetDword(name, 1) != 0;
} catch (const std::exception&) {
    return true;
}

void WriteLayerVisibleState(const std::wstring& name, bool visible) {
    if (notes)
        notes->insert_or_assign(name, visible);
    else
        Store({{name, visible}});
}

LayerVisibilityBatch::LayerVisibilityBatch() {
    if (!notes)
        notes = &m_states;
}

LayerVisibilityBatch::~LayerVisibilityBatch() {
    if (notes != &m_states)
        return;
    notes = nullptr;
    StoreAll(m_states);
}
