#include "plugins/notes/CommunicationManager.h"

using namespace VeskCore;

namespace LumoNotes {

void CommunicationManager::ShowOrgInBlocks(IDataRow*) {}
void CommunicationManager::HideOrgFromBlocks(IDataRow*) {}
bool CommunicationManager::IsOrgInBlock(const std::wstring&, int) const {
    return false;
}
void CommunicationManager::RegisterBlocks() {}
void CommunicationManager::UnregisterBlocks() {}
void CommunicationManager::UpdateBlockForOrg(const CollectionElement&, int, bool) {}
void CommunicationManager::HideOrgByStableId(int) {}

} // namespace LumoNotes
