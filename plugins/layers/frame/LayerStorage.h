#pragma once

#include "plugins/layers/document/LayerReader.h"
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

    /// The layers are to be saved soon.
    void Changed();
    /// They have changed by themselves, which may happen again and again: a minute later is soon enough.
    void ChangedByThemselves();
    /// For the last time, if something has changed.
    void Save();

    // The owner is that of the messages.
    void BackupSave(HWND owner);
    void BackupRestore(HWND owner);

private:
    std::shared_ptr<PartFile> MakePart(const std::wstring& folder);
    /// False when the user has stopped it, or the city has closed.
    bool LoadParts(LayerReader& reader);
    /// The user does without his layers until the next start, which also has those that he makes or opens meanwhile.
    void BeginAnew();
    /// Tells the user if the layers are not those of his file.
    bool HasAllLayers(HWND owner) const;
    bool LoadReleasePart(LayerReader& reader);
    bool LoadUserPart(LayerReader& reader);
    void TellLostPictures(const std::set<std::wstring>& paths);
    void ShowTree();
    void AddMissingNodes();
    void UpdateTimeSpans();
    void AddShippedLayers();
    void ImportMapNotes();

    void SaveWithinAMinute();
    AutoSaver::Writer TakeParts(bool isLast);

    LayerReader::Opened Restore(const std::wstring& path);

    TLayerSession& m_session;
    TLayerTree& m_tree;
    const std::wstring m_baseName;
    const std::wstring m_cityName;

    /// There was no file of his, not even one that can't be read.
    bool m_isUserNew = false;
    /// By the user.
    bool m_isLoadStopped = false;

    std::shared_ptr<PartFile> m_releasePart;
    std::shared_ptr<PartFile> m_userPart;
    /// Since the start, and how many of them are on the disk.
    unsigned m_changes = 0;
    std::atomic<unsigned> m_savedChanges = 0;
    /// Of what has moved to the release part, how many are only there on the disk.
    std::atomic<std::size_t> m_settledMoves = 0;
    AutoSaver m_saver;
    OnceTimer m_minute;
};

} // namespace LumoLayer
