#include "plugins/notes/CommunicationManager.h"

namespace LumoNotes {

void CommunicationManager::SetCategoryTag(const std::wstring&) {}
int CommunicationManager::MatchCategory(int) const {
    return -1;
}
void CommunicationManager::SetText(const std::wstring&) {}
int CommunicationManager::MatchText(int) const {
    return -1;
}
bool CommunicationManager::SearchByCategory(const std::wstring&) {
    return false;
}
void CommunicationManager::CreateNotesSearchGroup() {}
void CommunicationManager::RerunCurrentSearch() {}

} // namespace LumoNotes
