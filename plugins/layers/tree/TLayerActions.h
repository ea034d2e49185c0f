#pragma once

#include "plugins/layers/tree/CommandBars.h"
#include "plugins/layers/tree/Mailing.h"
#include "plugins/layers/tree/TLayerTree.h"

namespace LumoLayer {

/// What the user can do with the layers: the commands of the tool bars, of the tree's menu and of the keyboard.
///
/// Run, ShowMenu and OpenLayerFile may handle messages, and the city may close meanwhile. The caller sees to it that
/// the session, the tree and this object stay until they return.
class TLayerActions {
public:
    /// The ids of the commands. "Установить фильтр" is the frame's.
    enum Command {
        actAddCatalog = 101,
        actAddGroup,
        actToolPoint,
        actToolLine,
        actToolPolygon,
        actOpenFile,
        actSaveFile,
        actEditItem,
        actDeleteItem,
        actUnselect,
        actShowObject,
        actSendEMail,
        btnTimeFilter,
    };

    /// The parent gets the messages of the bars and of the shortcuts.
    TLayerActions(TLayerSession& session, TLayerTree& tree, HWND parent);

    /// The tool bars above and below the tree. The parent places them.
    HWND barMain() const { return m_bars.barMain(); }
    HWND barButtons() const { return m_bars.barButtons(); }

    /// Does nothing while the command is disabled or the property dialog is open.
    void Run(int command);
    /// Enables the commands that suit the selection.
    void UpdateActions();
    void ShowMenu(POINT screenPoint);

    void EditObject(TUIObject& object);
    /// The property dialog has closed.
    void PropertyDialogClosed();

    /// Appends the layers of a KML or KMZ file. Tells the user when it can't.
    void OpenLayerFile(const std::wstring& path);
    /// A note where the map's menu was opened.
    void AddNoteAtContextMenu();

private:
    void Execute(int command);
    bool IsEditing() const { return m_session.PropertyDialog && m_session.PropertyDialog->IsOpen(); }
    /// Null unless exactly one is selected.
    TUIObject* SelectedObject() const;

    void AddObject(TUIKind kind, const std::optional<TMapPointRec>& place = {});
    void OpenDialog(std::unique_ptr<TUIProxy> proxy, const std::wstring& folder);
    void TakeOver(TUIProxy& proxy);
    void TakeBack(TUIObject& object);

    void DeleteSelected();

    void ShowObject(TUIObject& object);
    void ForceFolderLayer(TUIObject& object);
    void RestoreFolderLayer();

    void ChooseFileToOpen();
    void SaveFile(TUIObject& object);
    /// For the pictures of what lies in that part of the document.
    std::wstring ResourceFolder(const std::wstring& folder) const;
    void ShowError(const std::wstring& text, const wchar_t* caption) const;

    TLayerSession& m_session;
    TLayerTree& m_tree;
    const HWND m_page;
    CommandBars m_bars;
    Mailing m_mailing;

    /// Of the open property dialog.
    std::unique_ptr<TUIProxy> m_proxy;
    /// Its layer shows at every scale until the object has been shown or edited.
    TUIFolder* m_refreshedFolder = nullptr;
};

} // namespace LumoLayer
