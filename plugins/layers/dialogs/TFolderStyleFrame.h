#pragma once

#include "plugins/layers/dialogs/PictureButton.h"
#include "plugins/layers/dialogs/TStyleFrame.h"
#include "plugins/layers/icons/TIconChooseForm.h"

namespace LumoLayer {

/// Of a folder or group: up to which scale its objects show, and how those look that are made in it.
class TFolderStyleFrame final : public TStyleFrame {
public:
    TFolderStyleFrame(HWND parent, TIconChooseForm& chooser);

    void Load(const TUIProxy& proxy) override;
    /// A new folder whose name speaks of notes becomes one for notes.
    void Store(TUIProxy& proxy, const std::wstring& resourceFolder) const override;

private:
    void OnCommand(int id, int event) override;
    void ChooseIcon();

    TIconChooseForm& m_chooser;
    PictureButton imgPict;
    TIconLook m_icon;
    bool m_appliesToNested = false;
};

} // namespace LumoLayer
