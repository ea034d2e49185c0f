#pragma once

#include "plugins/layers/tree/TLayerTree.h"

namespace LumoLayer {

/// What the user can do with the layers: the commands of the tool bars, of the tree's menu and of the keyboard.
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

    /// The parent gets the bars' messages.
    TLayerActions(TLayerSession& session, TLayerTree& tree, HWND parent);
    ~TLayerActions();

    /// The tool bars above and below the tree. The parent places them.
    HWND barMain() const;
    HWND barButtons() const;

    /// Does nothing while the command is disabled.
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
};

} // namespace LumoLayer
