#include "api/idl/Database.h"
#include "platform/windows/Dialogs.h"
#include "platform/windows/Input.h"
#include "plugins/notes/CommunicationManager.h"
#include "plugins/notes/cards/NodeAskDialog.h"
#include "plugins/notes/model/NoteTexts.h"
#include "plugins/notes/search/NodesDirController.h"

using namespace VeskCore;

namespace LumoNotes {
namespace {

using Command = CardCommandGroup::Command;

ComPtr<IStdDirectoryCustomControllerContainer> OrganisationCards(const ComPtr<IBaseViewThread>& view) {
    const auto directories = Ask(Ask(view, &IBaseViewThread::get_Frame), &IBaseViewFrame::get_DirectoryCollection);
    return Ask(directories, &IDirectoryCollection::get_Directory, L"Vesk.DirPage.Org")
        .As<IStdDirectoryCustomControllerContainer>();
}

/// At the pointer, or further left where that is far from the window's left edge.
POINT EditorPosition(HWND frame) {
    RECT window{};
    GetWindowRect(frame, &window);
    POINT position{};
    GetCursorPos(&position);
    if (position.x - window.left >= 400)
        position.x -= 300;
    return position;
}

/// A new note is already its organisation's.
CollectionElement CopyOrNew(const CollectionElement* present, const ComPtr<IDataRow>& organisation) {
    if (present)
        return *present;
    CollectionElement note;
    note.SetId(Ask(organisation, &IDataRow::get_Value, L"stable_id").As(VT_I4).lVal);
    return note;
}

} // namespace

void CommunicationManager::RegisterDirectoryController() {
    m_directoryController = MakeNodesDirController(weak_from_this()).As<IUnknown>();
    Tell(OrganisationCards(m_view), &IStdDirectoryCustomControllerContainer::RegisterController, m_directoryController);
}

void CommunicationManager::UnregisterDirectoryController() {
    const auto controller = std::exchange(m_directoryController, nullptr);
    if (!controller)
        return;
    ApiCall([&] {
        Tell(OrganisationCards(m_view), &IStdDirectoryCustomControllerContainer::UnregisterController, controller);
    });
}

void CommunicationManager::FillCardMenu(IMenu* menu, IStdDirectoryCellInfo* card) {
    m_currentCard = card;
    const auto organisation = Ask(card, &IStdDirectoryCellInfo::get_Record);
    const CollectionElement* const note = m_notes.Find(Ask(organisation, &IDataRow::get_Index));
    m_commands.FillMenu(menu, note ? note->GetCategories() : std::vector<int>(), note && !note->GetText().empty());
}

ComPtr<IRasterSet> CommunicationManager::GetCardImages() const {
    return m_categories.GetCardImageSet().GetRasterSet();
}

std::wstring CommunicationManager::GetNoteHtml(int row, CellAdditionalContentType type) const {
    const CollectionElement* const note = m_notes.Find(row);
    if (!note || note->GetText().empty())
        return {};

    std::wstring text = note->GetText();
    if (type == CellAdditionalContentTypeClipboardRawText) {
        ReplaceAllText(text, L"\n", L"\r\n");
        return L"\r\n" + text;
    }
    const std::wstring strong = L"<strong>" + EscapeHtml(std::move(text)) + L"</strong>";
    if (type == CellAdditionalContentTypePinInfoCardHTML)
        return strong;
    return L"<p style=\"margin-left:5px; margin-top:5px; margin-right:5px; margin-bottom:5px; \">" + strong + L"</p>";
}

std::wstring CommunicationManager::GetCategoryIconsHtml(int row) const {
    const CollectionElement* const note = m_notes.Find(row);
    if (!note || note->GetCategories().empty())
        return {};

    std::wstring html;
    for (const int category : note->GetCategories())
        html += CategoryImageSet::MakeImageHtml(category);
    return html + L' ';
}

void CommunicationManager::OnButtonClick(const std::wstring& command) {
    // The editor's loop can replace the list, and with it the current card.
    const auto card = m_currentCard;
    const auto organisation = Ask(card, &IStdDirectoryCellInfo::get_Record);
    const int row = Ask(organisation, &IDataRow::get_Index);
    CollectionElement note = CopyOrNew(m_notes.Find(row), organisation);

    std::wstring rest;
    switch (CardCommandGroup::ParseTag(command, rest)) {
    case Command::SwitchCategory: {
        const int category = std::stoi(rest);
        const bool remove = note.RemoveCategory(category);
        if (!remove)
            note.AddCategory(category);
        UpdateBlockForOrg(note, category, remove);
        break;
    }
    case Command::EditText: return EditNoteText(row, std::move(note));
    case Command::RemoveCategories:
        note.RemoveCategories();
        // The stored note still has them.
        HideOrgByStableId(note.GetId());
        break;
    case Command::RemoveText: note.SetText({}); break;
    case Command::None: break;
    }
    StoreNote(row, std::move(note));
}

void CommunicationManager::StoreNote(int row, CollectionElement note) {
    if (note.IsEmpty())
        m_notes.Erase(row);
    else
        m_notes.Put(row, std::move(note));
    m_saver->Changed();
    // One may be pinned to the map, and one in a list that has come meanwhile.
    if (const auto listed = m_listedOrgs.find(row); listed != m_listedOrgs.end())
        UpdateCards(listed->second.cards);
}

void CommunicationManager::EditNoteText(int row, CollectionElement note) {
    const HWND frame = Ask(Ask(m_view, &IBaseViewThread::get_Frame), &IBaseViewFrame::get_HWindow);
    NodeAskDialog dialog(note.GetText(), [&](std::wstring text) {
        note.SetText(std::move(text));
        StoreNote(row, note);
    });
    dialog.SetPosition(EditorPosition(frame));
    dialog.DoModal(GetActiveWindow());
}

} // namespace LumoNotes
