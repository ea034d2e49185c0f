#pragma once

#include "plugins/layers/api/JQMain.h"
#include "plugins/layers/api/JQMapWork.h"
#include "plugins/layers/document/TUIProxy.h"
#include "plugins/layers/forms/Form.h"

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
    };
    explicit TPropForm(Surroundings surroundings);
    ~TPropForm() override;

    /// The proxy must stay until the dialog has closed. Chosen icons are copied to the folder.
    void Open(TUIProxy& proxy, const std::wstring& resourceFolder);
    /// As its button "Отменить" does.
    void Cancel();
    bool IsOpen() const;

    /// Shows a built-in picture as the object's.
    void ShowTreeIcon(int number);
    /// The user has clicked a building, whose address is taken while the page with coordinates shows.
    void TakeFeatureAddress(VeskCore::IFeature* feature);

    /// Whether the proxy has the user's values.
    bool Saved = false;

private:
    void OnCommand(int id, int event) override;
};

} // namespace LumoLayer
