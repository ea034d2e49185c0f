#pragma once

#include "plugins/layers/tree/TLayerTree.h"

namespace LumoLayer {

/// Loads a city's layers at the start, saves them at the end, and makes backups of them. A load may handle messages,
/// and the city may close meanwhile.
class LayerStorage {
public:
    /// Makes the session's folders.
    LayerStorage(TLayerSession& session, TLayerTree& tree);

    /// The tree then shows the layers, with those that came with the plug-in and, the first time, the older notes.
    void LoadAtStart();

    /// Asks first when that would replace a file that couldn't be read. Tells of no failure.
    void Save();

    // The owner is that of the messages.
    void BackupSave(HWND owner);
    void BackupRestore(HWND owner);

private:
    void UseFolder(const std::wstring& folder) const;
    void ShowTree();
    void AddMissingNodes();
    void UpdateTimeSpans();
    void AddShippedLayers();
    void ImportMapNotes();

    void SaveReleasePart() const;
    bool SaveUserPart() const;
    std::wstring FileIn(const std::wstring& folder) const { return folder + m_baseName + L".kml"; }

    TUIDocument::Opened Restore(const std::wstring& path);

    TLayerSession& m_session;
    TLayerTree& m_tree;
    const std::wstring m_baseName;
    const std::wstring m_cityName;

    // What was loaded; empty for nothing.
    std::wstring ReleaseFile;
    std::wstring UserFile;
    std::string m_loadedRelease;
    std::string m_loadedUser;
    bool ReleaseLoadOk = true;
    bool UserLoadOk = true;
};

} // namespace LumoLayer
