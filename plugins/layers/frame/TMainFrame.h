#pragma once

#include "plugins/layers/tree/TLayerActions.h"

namespace LumoLayer {

/// The content of the page "Дополнительные слои", and the keeper of a city's layers: it loads them at the start and
/// saves them at the end. Hold it while calling it, for a call may handle messages, and the city may close meanwhile.
class TMainFrame : public WindowObject, public std::enable_shared_from_this<TMainFrame> {
public:
    /// Loads the layers and shows them on the map. Both wrappers must stay until Finalize.
    static std::shared_ptr<TMainFrame> Initialize(TJQBaseView& view, TJQMap& map, ComPtr<TJQCustomPage> page);
    ~TMainFrame() override;

    /// The page is shown for the first time.
    void OnFirstShow();
    /// Takes the layers off the map and saves them. Later calls do nothing.
    void Finalize();

    /// Appends the layers of a KML or KMZ file.
    void OpenLayerFile(const std::wstring& path);
    /// A note where the map's menu was opened.
    void AddNoteAtContextMenu();
    /// The plug-in's settings.
    void ShowOptions();

private:
    TMainFrame() = default;
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
};

} // namespace LumoLayer
