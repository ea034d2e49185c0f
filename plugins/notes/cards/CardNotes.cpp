#include "plugins/notes/CommunicationManager.h"

using namespace VeskCore;

namespace LumoNotes {

void CommunicationManager::FillCardMenu(IMenu*, IStdDirectoryCellInfo*) {}
ComPtr<IRasterSet> CommunicationManager::GetCardImages() const {
    return {};
}
std::wstring CommunicationManager::GetNoteHtml(int, CellAdditionalContentType) const {
    return {};
}
std::wstring CommunicationManager::GetCategoryIconsHtml(int) const {
    return {};
}
void CommunicationManager::OnButtonClick(const std::wstring&) {}
void CommunicationManager::EditNoteText(CollectionElement&) {}
void CommunicationManager::RegisterDirectoryController() {}
void CommunicationManager::UnregisterDirectoryController() {}
void CardCommandGroup::Init(std::weak_ptr<IOnButtonClick>, IBaseViewThread*, const IMenuInformer&) {}
void CardCommandGroup::RefreshCategoryCaptions() {}

} // namespace LumoNotes
