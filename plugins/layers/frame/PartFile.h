#pragma once

#include "plugins/layers/kml/TKMLDraft.h"
#include "plugins/shared/xml/UnknownParts.h"

namespace LumoLayer {

/// Where one window of a city has a part of its layers on the disk, with their pictures in the folder "files" beside
/// it. See UserFile.
class PartFile {
public:
    /// The folder ends with a separator.
    PartFile(const std::wstring& folder, const std::wstring& baseName, const std::wstring& cityName,
             UserFile::Tell tell);

    UserFile::Opened Open();
    /// Begins with what another city file's has, unread.
    void CopyFrom(const std::wstring& path);
    void Refuse(const std::wstring& path) { m_file.Refuse(path); }
    bool IsUnchanged() const { return m_file.IsUnchanged(); }

    /// A picture that can't be stored keeps nothing else from being saved.
    SaveResult Save(const TKMLDraft& draft, bool isLastChance = false);

private:
    const std::wstring m_pictures;
    UserFile m_file;
    /// Until the first save has looked what a newer version has put there.
    std::wstring m_loadedPath;
    UnknownParts m_unknown;
};

} // namespace LumoLayer
