#include "plugins/notes/model/NotesFile.h"

#include "platform/sync/NamedLock.h"
#include "platform/system/FileContent.h"
#include "platform/system/Files.h"
#include "platform/system/Paths.h"
#include "platform/system/ShellFolders.h"
#include "plugins/notes/model/DnsNotes.h"
#include "plugins/notes/model/Exceptions.h"
#include "plugins/notes/model/NotesCollection.h"
#include "plugins/notes/model/XmlFiles.h"

#include <algorithm>

namespace LumoNotes {
namespace {

std::wstring NotesFolder() {
    wchar_t folder[MAX_PATH] = {};
    SHGetFolderPathW(nullptr, CSIDL_APPDATA, nullptr, SHGFP_TYPE_CURRENT, folder);
    return folder + std::wstring(*folder ? L"/" : L"") + L"Vesk/DirNotes/";
}

std::wstring FileTitle(const std::wstring& path) {
    const std::wstring name = path.substr(path.find_last_of(L"/\\") + 1);
    return name.substr(0, name.rfind(L'.'));
}

/// The document is empty when the file can't be read.
void TryLoadXmlFile(const std::wstring& path, TiXmlDocument& document) try {
    LoadXmlFile(path, document);
} catch (const loadException&) {
}

/// Null for a document that isn't the city's.
std::shared_ptr<const NotesContent> Read(const TiXmlDocument& document, const std::wstring& city) try {
    const TiXmlElement& root = RootOfCity(document, city);
    const auto content = std::make_shared<NotesContent>();
    content->notes = NotesCollection::ReadElements(root);
    content->categories.Load(root);
    return content;
} catch (const loadException&) {
    return nullptr;
}

} // namespace

NotesFile::NotesFile(const std::wstring& cityFile, std::wstring city)
    : m_path(NotesFolder() + FileTitle(cityFile)), m_city(std::move(city)) {}

std::wstring NotesFile::Open(TiXmlDocument& document) const {
    TryLoadXmlFile(m_path + L".xml", document);
    if (!IsOfOtherCity(document, m_city))
        return m_path + L".xml";
    std::wstring city = m_city;
    std::ranges::replace(city, L'/', L'_');
    const std::wstring longPath = m_path + L"." + city + L".xml";
    TryLoadXmlFile(longPath, document);
    return longPath;
}

std::shared_ptr<const NotesContent> NotesFile::Load() {
    TiXmlDocument document;
    if (PathFileExistsW(Open(document).c_str())) {
        if (const auto content = Read(document, m_city))
            m_former = content;
        return m_former;
    }
    const auto older = std::make_shared<NotesContent>();
    older->notes = ReadDnsNotes(Platform::ReadFileContent(NotesFolder() + m_city + L".dns").value_or(""));
    return m_former = older;
}

SaveResult NotesFile::Save(std::shared_ptr<const NotesContent> own) {
    const Platform::NamedLock lock(L"Local\\VeskNotes"); // another process may save now
    TiXmlDocument document;
    const std::wstring path = Open(document);
    const auto present = Read(document, m_city);
    NotesContent content = *own;
    if (present)
        TakeUpChanges(content, *m_former, *present);

    TiXmlDocument changed;
    FillDocument(changed, m_city, content);
    const bool isDamaged = !present && PathFileExistsW(path.c_str());
    const SaveResult result = (isDamaged ? SaveBesideDamaged : SaveUserFile)(path, XmlFileContent(changed));
    if (!result)
        m_former = std::move(own);
    return result;
}

} // namespace LumoNotes
