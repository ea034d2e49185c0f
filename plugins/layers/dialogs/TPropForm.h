#pragma once

#include "platform/windows/InputHook.h"
#include "plugins/layers/api/JQMain.h"
#include "plugins/layers/api/JQMapWork.h"
#include "plugins/layers/coords/TCoordStyleFrame.h"
#include "plugins/layers/dialogs/PictureButton.h"
#include "plugins/layers/dialogs/TFolderStyleFrame.h"
#include "plugins/layers/dialogs/TLineStyleFrame.h"
#include "plugins/layers/dialogs/TPointStyleFrame.h"
#include "plugins/layers/dialogs/TPolyStyleFrame.h"
#include "plugins/layers/dialogs/TUpdStyleFrame.h"
#include "plugins/layers/text/THTMLEditFrame.h"
#include "plugins/layers/tools/TUITool.h"

namespace LumoLayer {

/// Edits one object after the other through its proxy. It is not modal: a drawing tool on the map works beside it.
class TPropForm : public Form {
public:
    struct Surroundings {
        TJQBaseView& view;
        TJQMap& map;
        /// Of the user's own icons, with a separator at its end.
        std::wstring iconFolder;
        /// A built-in picture of the tree, by its number.
        std::function<TPicture(int)> getTreeIcon;
        /// The dialog has closed. The proxy may go now.
        std::function<void()> onClose;
        /// The dialog has its window now.
        std::function<void(HWND)> onMade = [](HWND) {};
    };
    /// Until it is opened for the first time, it has neither window nor pages.
    explicit TPropForm(Surroundings surroundings);
    ~TPropForm() override;

    /// The proxy must stay until the dialog has closed. Chosen icons are copied to the folder. When the map refuses its
    /// tool, the dialog stays closed and tells nobody.
    void Open(TUIProxy& proxy, const std::wstring& resourceFolder);
    /// As its button "Отменить" does.
    void Cancel();
    /// The city closes, and nobody can be asked any more: what has been drawn or changed is taken over as it is.
    void Keep();
    bool IsOpen() const { return m_proxy; }

    /// Shows a built-in picture as the object's.
    void ShowTreeIcon(int number);
    /// The user has clicked a building, whose address is taken while the page with coordinates shows.
    void TakeFeatureAddress(VeskCore::IFeature* feature);

    /// Whether the proxy has the user's values.
    bool Saved = false;

private:
    void Make();

    enum Tab { tabDescription, tabStyle, tabCoords, tabUpdate, kTabCount };

    void CreateTabs();
    void CreateFrames();

    void Load();
    void LoadTreeIcon();
    void LoadKind();
    bool IsNote() const;
    int DefaultTreeIcon() const;
    void ShowOwnIcon(TPicture picture, std::wstring file);
    TStyleFrame& Style() const;

    void SetTabHidden(Tab tab, bool hidden);
    int SelectedTab() const;
    void SelectTab(Tab tab);
    /// Makes room for the settings, or takes it away.
    void Arrange();
    void ShowCoordinates();

    void StartTool();
    bool TakeKeyFromMap(const MSG& message);
    void OnPlacementChoice(bool byAddress);
    void ShowLookOnMap();

    INT_PTR OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnCommand(int id, int event) override;
    void ChooseIcon();
    void OfferIcons(POINT point);
    void AskToClose();
    bool IsTouched() const;
    void Save();
    bool HasEnoughPoints();
    void Commit();
    void Finish();

    const Surroundings m_around;
    PictureButton imgTreePict;
    HWND m_pages[kTabCount]{};

    TIconChooseForm m_chooser;
    std::unique_ptr<THTMLEditFrame> HTMLEditor;
    std::unique_ptr<TFolderStyleFrame> m_folderStyle;
    std::unique_ptr<TPointStyleFrame> m_pointStyle;
    std::unique_ptr<TLineStyleFrame> m_lineStyle;
    std::unique_ptr<TPolyStyleFrame> m_polyStyle;
    std::unique_ptr<TCoordStyleFrame> m_coords;
    std::unique_ptr<TUpdStyleFrame> m_update;

    /// Null while the dialog is closed.
    TUIProxy* m_proxy = nullptr;
    std::wstring m_resourceFolder;
    int TreeIconIndex = kOwnIcon;
    std::wstring TreeIconFile;
    std::unique_ptr<TUITool> m_tool;
    bool m_isLookChanged = false; ///< by the user, on the page of styles
    const InputHook m_keys{[this](const MSG& message) { return TakeKeyFromMap(message); }};
};

} // namespace LumoLayer
