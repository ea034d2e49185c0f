#pragma once

#include "plugins/layers/frame/LayerFiles.h"
#include "plugins/layers/frame/PartFile.h"
#include "plugins/layers/tree/TLayerTree.h"
#include "plugins/shared/api/OnceTimer.h"
#include "plugins/shared/saving/AutoSaver.h"

#include <atomic>

namespace LumoLayer {

/// Loads a city's layers at the start, saves them as they change and at the end, and makes backups of them. A load may
/// handle messages, and the city may close meanwhile.
class LayerStorage {
public:
    /// Makes the session's folders.
    LayerStorage(TLayerSession& session, TLayerTree& tree);

    /// Whether that is better left for after the program's start.
    bool TakesLongToLoad() const;
    /// The tree then shows the layers, with those that came with the plug-in and, the first time, the older notes.
    void LoadAtStart();

    /// The layers are to be saved soon. Until Save, they don't replace a file that couldn't be read, but lie beside it.
    void Changed();
    /// They have changed by themselves, which may happen again and again: a minute later is soon enough.
    void ChangedByThemselves();
    /// For the last time, if something has changed. Asks first when that would replace such a file.
    void Save();

    // The owner is that of the messages.
    void BackupSave(HWND owner);
    void BackupRestore(HWND owner);

private:
    FoundLayerFile FindReleaseFile() const;
    std::wstring FindUserFile() const;
    /// False when the user has stopped it, or the city has closed.
    bool LoadParts();
    bool LoadSparePart();
    void ShowTree();
    void AddMissingNodes();
    void UpdateTimeSpans();
    void AddShippedLayers();
    void ImportMapNotes();

    void SaveWithinAMinute();
    AutoSaver::Writer TakeParts();

    TUIDocument::Opened Restore(const std::wstring& path);

    TLayerSession& m_session;
    TLayerTree& m_tree;
    const std::wstring m_baseName;
    const std::wstring m_cityName;

    /// What was loaded; empty for nothing.
    std::wstring UserFile;
    bool ReleaseLoadOk = true;
    bool UserLoadOk = true;

    std::shared_ptr<PartFile> m_releasePart;
    std::shared_ptr<PartFile> m_userPart;
    /// Has the user's part while his file can't be read and may not be replaced.
    std::shared_ptr<PartFile> m_sparePart;
    /// Since the start, and how many of them are on the disk.
    unsigned m_changes = 0;
    std::atomic<unsigned> m_savedChanges = 0;
    AutoSaver m_saver;
    OnceTimer m_minute;
};

} // namespace LumoLayer
