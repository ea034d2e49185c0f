#include "api/idl/BaseView.h"
#include "api/idl/Bases.h"
#include "api/util/ApiCall.h"
#include "platform/files/FileContent.h"
#include "plugins/notes/CommunicationManager.h"
#include "plugins/notes/model/Exceptions.h"
#include "plugins/notes/model/NotesFile.h"
#include "plugins/notes/model/XmlFiles.h"

#include <algorithm>

using namespace VeskCore;

namespace LumoNotes {

void CommunicationManager::LoadNotes() {
    const auto base = Ask(m_view, &IBaseViewThread::get_BaseReference);
    const auto tell = [this](const std::wstring& text) { m_saver->Tell(text); };
    const auto file = std::make_shared<NotesFile>(Ask(base, &IBaseReference::get_FullPath), GetCityName(), tell);
    m_saver = std::make_unique<AutoSaver>(L"заметки", [this, file](bool) -> AutoSaver::Writer {
        const auto content = std::make_shared<const NotesContent>(NotesContent{m_notes.Elements(), m_categories});
        return [file, content](bool isLastChance) { return file->Save(*content, isLastChance); };
    });
    ApiCall([&] {
        const NotesContent content = file->Load();
        for (int category = 0; category < Categories::kCount; ++category)
            m_categories.SetName(category, content.categories.Name(category));
        m_notes.LoadReplace(content.notes);
    });
}

int CommunicationManager::ExportNotes(const std::wstring& path) {
    TiXmlDocument document;
    FillDocument(document, GetCityName(), {m_notes.Elements(), m_categories});
    if (!Platform::ReplaceFileContent(path, XmlFileContent(document)))
        throw tstd::umsgexception(L"Не удалось экспортировать заметки.");
    return m_notes.Count();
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
    m_saver->Changed();
    if (count > 0)
        RerunCurrentSearch();
    return count;
}

void CommunicationManager::SetCategoryNames(const std::vector<std::wstring>& names) {
    bool changed = false;
    for (int category = 0; category < std::min(std::ssize(names), std::ptrdiff_t{Categories::kCount}); ++category)
        changed |= m_categories.SetName(category, names[category]);
    if (!changed)
        return;
    m_saver->Changed();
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
    m_saver->Changed();
    if (count > 0)
        RerunCurrentSearch();
    return count;
}

std::vector<CollectionElement> CommunicationManager::ReadNotesFile(const std::wstring& path) const {
    TiXmlDocument document;
    LoadXmlFile(path, document);
    return NotesCollection::ReadElements(RootOfCity(document, GetCityName()));
}

bool CommunicationManager::HasNoConflicts(const std::vector<CollectionElement>& notes) const {
    return std::ranges::none_of(notes, [&](const CollectionElement& note) {
        const CollectionElement* held = m_notes.FindById(note.GetId());
        return held && *held != note;
    });
}

} // namespace LumoNotes
