#pragma once

#include "plugins/layers/forms/MessageHold.h"
#include "plugins/layers/frame/LayerStorage.h"
#include "plugins/layers/frame/MapCallouts.h"
#include "plugins/layers/frame/TimeFilter.h"

namespace LumoLayer {

/// The content of the page "Дополнительные слои", and the keeper of a city's layers: it loads them at the start and
/// saves them at the end. Hold it while calling it, for a call may handle messages, and the city may close meanwhile.
class TMainFrame : public WindowObject, public std::enable_shared_from_this<TMainFrame> {
public:
    /// With an empty window, which the page takes in.
    static std::shared_ptr<TMainFrame> Make(std::shared_ptr<TJQBaseView> view, std::shared_ptr<TJQMap> map,
                                            ComPtr<TJQCustomPage> page);
    ~TMainFrame() override;

    /// Loads the layers and shows them on the map.
    void Initialize();
    /// The page is shown for the first time.
    void OnFirstShow();
    /// Takes the layers off the map and saves them. Later calls do nothing.
    void Finalize();

    /// Appends the layers of a KML or KMZ file, once the city's own are loaded.
    void OpenLayerFile(const std::wstring& path);
    /// A note where the map's menu was opened.
    void AddNoteAtContextMenu();
    /// The plug-in's settings.
    void ShowOptions();

private:
    TMainFrame(std::shared_ptr<TJQBaseView> view, std::shared_ptr<TJQMap> map, ComPtr<TJQCustomPage> page);
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnCommand(int command);
    void Place() const;

    void Load();
    void MakeDocument();
    void MakeTree();
    void MakeCallouts();
    void OnGroupReloaded(TUIGroup& group);

    // What the session refers to.
    const std::shared_ptr<TJQBaseView> m_view;
    const std::shared_ptr<TJQMap> m_map;
    TLayerSession m_session;

    ComPtr<TJQMapInfoController> InfoController;
    std::unique_ptr<TLayerTree> tvMain;
    std::unique_ptr<TLayerActions> m_actions;
    std::unique_ptr<TimeFilter> m_timeFilter;
    std::unique_ptr<MapCallouts> m_callouts;
    std::unique_ptr<LayerStorage> m_storage;
    bool m_isFirstShowDue = false;
    std::vector<std::wstring> m_filesToOpen;
    MessageHold m_hold;
};

} // namespace LumoLayer
