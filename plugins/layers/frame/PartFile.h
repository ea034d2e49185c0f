#pragma once

#include "plugins/layers/kml/TKMLDraft.h"

namespace LumoLayer {

/// Where one view of a city has a part of its layers on the disk, with their pictures in the folder "files" beside it.
/// Other views and processes may save there too. One thread at a time may use it.
class PartFile {
public:
    /// The folder ends with a separator. `loadedPath` is the file that was loaded, or empty.
    PartFile(std::wstring folder, std::wstring baseName, std::wstring cityName, std::wstring loadedPath);

    /// Replaces the file, but keeps what others have changed there since this view has loaded or saved. One that can't
    /// be read is put aside.
    SaveResult Save(const TKMLDraft& draft);
    /// Whether the file still holds what this view has loaded or saved.
    bool IsUnchanged() const;
    void Remove() const;

private:
    SaveResult Write(const std::wstring& path, const LongContent& own) const;

    const std::wstring m_folder;
    const std::wstring m_baseName;
    const std::wstring m_cityName;
    const std::wstring m_loadedPath;
    /// The file's content as this view had loaded it, or would have saved it by itself.
    LongContent m_former;
};

} // namespace LumoLayer
