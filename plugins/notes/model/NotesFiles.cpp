#include "plugins/notes/CommunicationManager.h"

namespace LumoNotes {

int CommunicationManager::ExportNotes(const std::wstring&) {
    return 0;
}
int CommunicationManager::ImportNotesReplacing(const std::wstring&) {
    return 0;
}
int CommunicationManager::ImportNotesKeeping(const std::wstring&) {
    return 0;
}
void CommunicationManager::SetCategoryNames(const std::vector<std::wstring>&) {}
int CommunicationManager::DeleteAllNotes() {
    return 0;
}
std::vector<CollectionElement> CommunicationManager::ReadNotesFile(const std::wstring&) const {
    return {};
}
bool CommunicationManager::HasNoConflicts(const std::vector<CollectionElement>&) const {
    return true;
}
void CommunicationManager::LoadNotes() {}
void CommunicationManager::SaveNotes() {}

Categories::Categories() {}
Categories::~Categories() {}
void Categories::LoadImages(VeskCore::IBaseViewThread*) {}
std::wstring Categories::Name(int) const {
    return {};
}
std::wstring Categories::Tag(int) const {
    return {};
}

} // namespace LumoNotes
