#pragma once

#include "plugins/notes/model/NotesDocument.h"
#include "plugins/shared/saving/UserFiles.h"

namespace LumoNotes {

/// Where one view of a city has its notes on the disk. See UserFile.
class NotesFile {
public:
    NotesFile(const std::wstring& cityFile, const std::wstring& city, UserFile::Tell tell);

    /// What was saved last, if need be by an older version; nothing when that can't be read.
    NotesContent Load();
    SaveResult Save(const NotesContent& own, bool isLastChance = false);

private:
    const std::wstring m_city;
    UserFile m_file;
    /// May have parts that this version doesn't know.
    TiXmlDocument m_loaded;
};

} // namespace LumoNotes
