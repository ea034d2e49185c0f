#pragma once

#include "plugins/notes/model/NotesDocument.h"
#include "plugins/shared/saving/UserFiles.h"

#include <memory>

namespace LumoNotes {

/// Where one view of a city has its notes on the disk. Other views and processes may save there too. One thread at a
/// time may use it.
class NotesFile {
public:
    /// The first of two cities whose files have one name keeps the short path.
    NotesFile(const std::wstring& cityFile, std::wstring city);

    /// What was saved last, if need be by an older version; nothing when that can't be read.
    std::shared_ptr<const NotesContent> Load();

    /// Replaces the file, but keeps what others have changed there since this view has loaded or saved. A damaged file
    /// is put aside.
    SaveResult Save(std::shared_ptr<const NotesContent> own);

private:
    /// Loads the city's own file, and gives its path. The document is empty when the file is missing or damaged.
    std::wstring Open(TiXmlDocument& document) const;

    const std::wstring m_path; ///< without extension
    const std::wstring m_city;
    /// This view's notes when it last loaded or saved.
    std::shared_ptr<const NotesContent> m_former = std::make_shared<NotesContent>();
};

} // namespace LumoNotes
