#pragma once

#include <map>
#include <string>

// Which layers the user has switched off, by name, for all cities. The registry lists only those.

/// True unless it is known to be off. Never fails.
bool ReadLayerVisibleState(const std::wstring& name);

/// Throws when the key cannot be opened for writing.
void WriteLayerVisibleState(const std::wstring& name, bool visible);

/// For a step that may switch thousands of layers. As long as it lives, writing only takes notes in this thread, and
/// its end stores them together: each by itself would wait for the disk.
class LayerVisibilityBatch {
public:
    LayerVisibilityBatch();
    ~LayerVisibilityBatch();
    LayerVisibilityBatch(const LayerVisibilityBatch&) = delete;
    LayerVisibilityBatch& operator=(const LayerVisibilityBatch&) = delete;

    using States = std::map<std::wstring, bool>;

private:
    States m_states;
};
