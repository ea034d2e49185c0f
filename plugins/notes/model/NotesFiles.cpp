#include "api/idl/BaseView.h"
#include "api/idl/Bases.h"
#include "api/util/ApiCall.h"
#include "platform/sync/NamedLock.h"
#include "platform/system/FileContent.h"
#include "platform/system/FileInformation.h"
#include "platform/system/Paths.h"
#include "platform/system/ShellFolders.h"
#include "plugins/notes/CommunicationManager.h"
#include "plugins/notes/model/DnsNotes.h"
#include "plugins/notes/model/Exceptions.h"
#include "plugins/notes/model/NotesDocument.h"
#include "plugins/notes/model/XmlFiles.h"

#include <algorithm>
#include <tinyxml.h>

using namespace VeskCore;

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

bool Exists(const std::wstring& path) {
    return GetFileAttributesW(path.c_str()) != INVALID_FILE_ATTRIBUTES;
}

/// The document is empty when the file can't be read.
void TryLoadXmlFile(const std::wstring& path, TiXmlDocument& document) try {
    LoadXmlFile(path, document);
} catch (const loadException&) {
}

/// Gives the file a free name. Whether nothing is left at the path.
bool PutAside(const std::wstring& path) {
    std::wstring name = path + L".bad";
    for (int number = 2; Exists(name); ++number)
        name = path + L"." + std::to_wstring(number) + L".bad";
    return MoveFileExW(path.c_str(), name.c_str(), MOVEFILE_REPLACE_EXISTING) || !Exists(path);
}

} // namespace

/// The first of two cities whose files have one name keeps the short path.
std::wstring CommunicationManager::OpenNotesFile(TiXmlDocument& document) const {
    const auto base = Ask(m_view, &IBaseViewThread::get_BaseReference);
    const std::wstring path = NotesFolder() + FileTitle(Ask(base, &IBaseReference::get_FullPath));
    std::wstring city = GetCityName();
    TryLoadXmlFile(path + L".xml", document);
    if (!IsOfOtherCity(document, city))
        return path + L".xml";
    std::ranges::replace(city, L'/', L'_');
    const std::wstring longPath = path + L"." + city + L".xml";
    TryLoadXmlFile(longPath, document);
    return longPath;
}

void CommunicationManager::LoadNotes() {
    ApiCall([&] {
        TiXmlDocument document;
        if (Exists(OpenNotesFile(document))) {
            const TiXmlElement& root = RootOfCity(document, GetCityName());
            m_categories.Load(root);
            m_loadedCategories.Load(root);
            m_loadedNotes = NotesCollection::ReadElements(root);
        } else {
            m_loadedNotes =
                ReadDnsNotes(Platform::ReadFileContent(NotesFolder() + GetCityName() + L".dns").value_or(""));
        }
        m_notes.LoadReplace(m_loadedNotes);
    });
}

void CommunicationManager::SaveNotes() {
    ApiCall([&] {
        std::filesystem::create_directories(Platform::NativePath(NotesFolder()));
        const Platform::NamedLock lock(L"Local\\VeskNotes"); // another process may save now
        TiXmlDocument document;
        const std::wstring path = OpenNotesFile(document);
        if (!Exists(path) || TakeUpNotes(document) || PutAside(path))
            WriteNotesFile(path, true);
    });
}

bool CommunicationManager::TakeUpNotes(const TiXmlDocument& document) try {
    const TiXmlElement& root = RootOfCity(document, GetCityName());
    m_notes.TakeUpChanges(m_loadedNotes, NotesCollection::ReadElements(root));
    Categories present;
    present.Load(root);
    m_categories.TakeUpChanges(m_loadedCategories, present);
    return true;
} catch (const std::exception&) {
    return false;
}

int CommunicationManager::ExportNotes(const std::wstring& path) {
    return WriteNotesFile(path, false);
}

int CommunicationManager::WriteNotesFile(const std::wstring& path, bool withMissing) const {
    TiXmlDocument document;
    const int count = FillDocument(document, GetCityName(), m_categories, m_notes, withMissing);
    if (!SaveXmlFile(path, document))
        throw tstd::umsgexception(L"Не удалось экспортировать заметки.");
    return count;
}

int CommunicationManager::ImportNotesReplacing(const std::wstring& path) {
    return LoadNotesFile(path, ImportMode::ReplaceExistingNotes);
}

int CommunicationManager::ImportNotesKeeping(const std::wstring& path) {
    return LoadNotesFile(path, ImportMode::KeepExistingNotes);
}

int CommunicationManager::LoadNotesFile(const std::wstring& path, ImportMode mode) {
    TiXmlDocument document;
    LoadXmlFile(path, document);
    const TiXmlElement& root = RootOfCity(document, GetCityName());
    const auto notes = NotesCollection::ReadElements(root);
    const bool replaces = mode == ImportMode::ReplaceExistingNotes;
    const int count = replaces ? m_notes.LoadOverwrite(notes) : m_notes.LoadKeep(notes);
    if (replaces && m_categories.Load(root))
        ShowCategoryNames();
    if (count > 0)
        RerunCurrentSearch();
    return count;
}

void CommunicationManager::SetCategoryNames(const std::vector<std::wstring>& names) {
    bool changed = false;
    for (int category = 0; category < std::min(std::ssize(names), std::ptrdiff_t{Categories::kCount}); ++category)
        changed |= m_categories.SetName(category, names[category]);
    if (changed)
        ShowCategoryNames();
}

void CommunicationManager::ShowCategoryNames() {
    m_commands.RefreshCategoryCaptions();
    if (m_categorySearch)
        m_categorySearch->ReloadCategories();
    UnregisterBlocks();
    RegisterBlocks();
}

int CommunicationManager::DeleteAllNotes() {
    const int count = m_notes.ClearAll([this](int id) { HideOrgByStableId(id); });
    if (count > 0)
        RerunCurrentSearch();
    return count;
}

std::vector<CollectionElement> CommunicationManager::ReadNotesFile(const std::wstring& path) const {
    TiXmlDocument document;
    LoadXmlFile(path, document);
    return NotesCollection::ReadElements(*document.RootElement());
}

bool CommunicationManager::HasNoConflicts(const std::vector<CollectionElement>& notes) const {
    return std::ranges::none_of(notes, [&](const CollectionElement& note) {
        const CollectionElement* held = m_notes.Find(m_notes.RowOf(note.GetId()));
        return held && *held != note;
    });
}

} // namespace LumoNotes
