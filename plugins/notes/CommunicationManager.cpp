#include "plugins/notes/CommunicationManager.h"

#include "api/idl/BaseView.h"
#include "api/idl/Bases.h"
#include "api/util/ApiCall.h"

using namespace VeskCore;

namespace LumoNotes {

void CommunicationManager::Start() {
    const auto table = Ask(Ask(m_view, &IBaseViewThread::get_Database), &IDatabase::get_Table, L"vesk_org");
    m_organisations = table.As<IStableTable>();
    m_notes.SetStableTable(m_organisations);
    LoadNotes();
    m_categories.LoadImages(m_view.Get());
    m_commands.Init(weak_from_this(), m_view.Get(), m_categories);
    CreateNotesSearchGroup();
    RegisterBlocks();
    RegisterDirectoryController();
    m_isStarted = true;
}

void CommunicationManager::Stop() {
    if (std::exchange(m_isStarted, false))
        m_saver->Finish();
    UnregisterDirectoryController();
    UnregisterBlocks();
    m_blocks.clear();
    m_listedOrgs.clear();
    m_currentCard = nullptr;
    m_categorySearch = nullptr;
    // A dialog that is still open holds the core.
    m_view = nullptr;
}

std::wstring CommunicationManager::GetCityName() const {
    return Ask(Ask(m_view, &IBaseViewThread::get_BaseReference), &IBaseReference::get_Name);
}

} // namespace LumoNotes
