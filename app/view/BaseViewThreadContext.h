#pragma once

#include "platform/objects/ComPtr.h"

#include <memory>
#include <optional>
#include <string>

class BaseStatCollector;
class BaseViewWrappers;
class BusyIndicator;
class CHelpSvc;
class City;
class CityFileWatch;
class CXTPImageManager;
class DependentCOMObjectList;
class DirectoryCollection;
class FrameModeSwitcher;
class ICOMClientIdentity;
class LayerStatePopup;
class LocationResolver;
class MapInfoLayerDataTree;
class MapInfoLayersWindow;
class MapLegend;
class MapObjectInfoActions;
class MapView;
class PluginManagerImpl;
class PrintContext;
class ResourceRasterLoader;
class RouteSearchState;
class RuntimeOptions;
class StartUpProgress;
class TimedDelayActionContainer;
class Variant;
class VeskActionContainer;
class VeskBaseViewFrame;
class VeskCOMDatabase;
class VeskMainRibbonBar;
class VeskMainSearchRibbonGroup;
class VeskMessageLoopImitation;
class VeskPrintPreview;

namespace ExtStat {
class StatCollectorFactory;
class UiElementsCounterEx;
} // namespace ExtStat

namespace Feedback {
class FeedbackRepository;
}

namespace Private {
struct IVeskRootInternal;
}

namespace VeskCommon {
class PostponedExec;
}

namespace VeskCore {
struct ILegend;
enum BaseFrameViewMode : LONG;
struct IAcceleratorTable;
struct IBaseReference;
struct IBaseViewThread;
struct ICommandLine;
struct IDataRow;
} // namespace VeskCore

namespace VeskHidden {
struct IRubricatorController;
}

namespace VeskUtil {
class ConnectionOptions;
}

namespace XTPExt {
class VeskCommandBars;
}

/// One open city: the place where the parts of its view meet. It owns the city, the frame and the view's services,
/// makes most of them on first request, and is used on the UI thread only. What it hands out lives as long as it does,
/// unless CloseView or OnFrameDestroyed says otherwise.
class BaseViewThreadContext final : public std::enable_shared_from_this<BaseViewThreadContext> {
public:
    /// A view of the program, as the root object makes it. Throws when the file is no city data file.
    explicit BaseViewThreadContext(VeskCore::IBaseReference* baseReference);
    /// A view without root object and base reference, for tools and tests; it needs no window until it is opened.
    /// With `verify`, the file's blocks are checked when they are first used.
    explicit BaseViewThreadContext(const std::wstring& path, bool verify = false);
    BaseViewThreadContext(const BaseViewThreadContext&) = delete;
    BaseViewThreadContext& operator=(const BaseViewThreadContext&) = delete;
    /// Destroys a frame that is still there.
    ~BaseViewThreadContext();

    // Opening and closing

    /// Builds the view in stages, which it reports to the start-up dialog if there is one. Throws what a stage throws,
    /// and InitializationAbortException when the dialog says stop; ReleaseFrame then closes what was built.
    void OpenView(HWND startUpDialog = nullptr);
    /// Where the user left it, else maximised.
    void ShowFrame();
    bool WasShown() const { return m_wasShown; }
    /// Restores the frame and brings it to the foreground.
    void Activate();
    /// Destroys the frame without the shut-down dialog. With `cancelled` the start-up dialog ends too.
    void ReleaseFrame(bool cancelled);

    // The frame's WM_DESTROY runs these three in this order. The context and the frame object outlive that message.

    void OnFrameDestroying();
    /// Runs the postponed work that is left and terminates the plug-ins. Only then it ends the directories, the legend,
    /// the options, the COM data base, the centroid and query caches.
    void CloseView(bool showShutDownDialog);
    /// Ends the actions and accelerators, and cuts off the API's view objects.
    void OnFrameDestroyed();

    /// Null outside OpenView.
    StartUpProgress* GetStartUpProgress() const { return m_startUpProgress; }

    // The frame

    /// Null before the frame's stage of OpenView and after OnFrameDestroyed.
    VeskBaseViewFrame* GetFrame() const { return m_frame; }
    /// Throws "main frame is absent" without a frame.
    VeskMessageLoopImitation& GetMessageLoopImitation() const;
    /// Throws "view is absent" without one.
    MapView& GetMapView() const;
    FrameModeSwitcher& GetViewModeSwitch();
    /// Both are made on first request, which throws without a frame. After OnFrameDestroyed they take no commands.
    VeskActionContainer& GetActionContainer();
    VeskCore::IAcceleratorTable& GetAcceleratorTable();
    /// These throw "main frame is absent" without a frame.
    XTPExt::VeskCommandBars& GetCommandBars() const;
    CXTPImageManager& GetImageManager() const;
    VeskMainRibbonBar& GetMainRibbonBar() const;
    /// Null when the ribbon has no such group, or there is no frame.
    VeskMainSearchRibbonGroup* GetMainSearchGroup() const;
    /// Shows or hides the catalogue; nothing happens without the main search group.
    void ShowRubricator(bool show) const;
    /// Lets the user choose a rubric of the third level in the modal tree; null when cancelled. The controller, which
    /// may be null, decides which can be chosen.
    ComPtr<VeskCore::IDataRow> ShowRubricatorDialog(const std::wstring& initialText,
                                                    VeskHidden::IRubricatorController* controller);

    /// Throws "main frame is absent" without a frame.
    VeskPrintPreview& GetPrintPreview() const;
    PrintContext& GetPrintContext();

    // The legend of the map's layers. It is made on first request, which throws without a frame.

    /// Empty after CloseView.
    MapInfoLayerDataTree& GetMapInfoLayerDataTree();
    /// Null when there is none yet and none is to be made.
    MapInfoLayersWindow* GetMapInfoLayersWindow(bool create);
    /// Null before ShowFrame and after CloseView.
    LayerStatePopup* GetLayerStatePopup() const;
    /// The same object each time. It answers E_FAIL after OnFrameDestroying.
    VeskCore::ILegend& GetLegendObject();

    // Services

    /// Null before the settings' stage of OpenView, which follows the frame's, and after CloseView.
    RuntimeOptions* GetRuntimeOptions() const { return m_runtimeOptions.get(); }
    /// Null before the end of OpenView, and after CloseView.
    VeskUtil::ConnectionOptions* GetConnectionOptions() const { return m_connectionOptions.get(); }
    /// The first call must come from the UI thread; OpenView makes it.
    const std::shared_ptr<VeskCommon::PostponedExec>& GetPostponedExec();
    TimedDelayActionContainer& GetTimedDelayActionContainer();
    ResourceRasterLoader& GetRasterLoader();
    /// For the guards of app/view/busy/ScopedBusyIndicator.h.
    static BusyIndicator& GetBusyIndicator();
    /// These two also serve after CloseView and OnFrameDestroyed.
    const std::shared_ptr<CHelpSvc>& GetHelp();
    MapObjectInfoActions& GetMapObjectInfoActions();
    /// Has its pages from the frame's stage of OpenView until CloseView.
    DirectoryCollection& GetDirectoryCollection();
    /// The ForceFeedback switch or the city's own option, as of the first call.
    bool IsFeedbackEnabled();
    /// Null when it is not available, before the settings' stage of OpenView, and from OnFrameDestroying on.
    Feedback::FeedbackRepository* GetFeedbackRepository() const { return m_feedbackRepository.get(); }

    // Statistics: the counts are written by CloseView, and later ones by OnFrameDestroyed.

    BaseStatCollector& GetStatCollector();
    /// Throws "main frame is absent" without a frame.
    ExtStat::StatCollectorFactory& GetStatCollectorFactory();
    ExtStat::UiElementsCounterEx& GetUiElementsCounter();

    // The plug-in API

    /// Null in a view that was made from a path.
    VeskCore::IBaseReference* GetBaseReference() const { return m_baseReference.Get(); }
    /// The view as that client sees it: the same object while the client holds it. Null once the frame is destroyed.
    ComPtr<VeskCore::IBaseViewThread> GetBaseViewThread(const std::shared_ptr<ICOMClientIdentity>& identity);
    /// What the commands have found (api/host/CommandStringInterpreter.h). Throws after telling the user of a bad one.
    Variant ExecuteCommandLine(VeskCore::ICommandLine& commandLine);
    VeskCOMDatabase& GetCOMDatabase();
    /// Null before the plug-ins' stage of OpenView, and once CloseView has terminated them.
    PluginManagerImpl* GetPluginManagerImpl() const { return m_pluginManager.get(); }
    /// Null when there is no list yet and none is to be made.
    DependentCOMObjectList* GetDependentObjects(bool create);

    void FireOnActivate();
    void FireOnDeactivate();
    void FireOnBeforeViewModeChange(VeskCore::BaseFrameViewMode mode);
    void FireOnAfterViewModeChange(VeskCore::BaseFrameViewMode mode);

    // The city

    City& GetCity() { return *m_city; }
    CityFileWatch& GetFileWatch();
    LocationResolver& GetLocationResolver();
    RouteSearchState& GetRouteSearchState();

private:
    class IdleWork;
    struct Actions;

    /// Throws "main frame is absent" without a frame.
    VeskBaseViewFrame& RequireFrame() const;
    BaseViewWrappers& GetWrappers();
    void RunOpeningStages(StartUpProgress& progress);
    void OpenDataBlocks();
    void CloseActions();
    void CloseStatistics();

    /// The member, which is made from the arguments if it is empty.
    template <class Service, class... Arguments>
    static Service& Lazy(std::unique_ptr<Service>& member, Arguments&&... arguments) {
        if (!member)
            member = std::make_unique<Service>(std::forward<Arguments>(arguments)...);
        return *member;
    }

    // Members end in the reverse of this order: each may use those above it to the last.
    ComPtr<Private::IVeskRootInternal> m_root;
    ComPtr<VeskCore::IBaseReference> m_baseReference;
    /// Keeps other programs from writing to the file.
    std::shared_ptr<void> m_fileHandle;
    std::unique_ptr<City> m_city;
    std::unique_ptr<CityFileWatch> m_fileWatch;
    std::unique_ptr<LocationResolver> m_locationResolver;
    std::unique_ptr<VeskCOMDatabase> m_comDatabase;

    std::shared_ptr<VeskCommon::PostponedExec> m_postponedExec;
    std::unique_ptr<TimedDelayActionContainer> m_timedDelayActions;
    std::unique_ptr<RuntimeOptions> m_runtimeOptions;
    std::shared_ptr<CHelpSvc> m_help;
    std::unique_ptr<MapObjectInfoActions> m_mapObjectInfoActions;
    std::shared_ptr<VeskUtil::ConnectionOptions> m_connectionOptions;
    std::unique_ptr<FrameModeSwitcher> m_viewModeSwitch;
    std::unique_ptr<DependentCOMObjectList> m_dependentObjects;
    std::unique_ptr<BaseViewWrappers> m_wrappers;
    std::unique_ptr<IdleWork> m_idleWork;
    std::shared_ptr<Actions> m_actions;
    std::shared_ptr<BaseStatCollector> m_statCollector;
    std::shared_ptr<ExtStat::StatCollectorFactory> m_statCollectorFactory;
    std::shared_ptr<ExtStat::UiElementsCounterEx> m_uiElementsCounter;
    std::unique_ptr<MapLegend> m_legend;
    std::shared_ptr<RouteSearchState> m_routeSearchState;
    std::shared_ptr<DirectoryCollection> m_directories;
    std::unique_ptr<PrintContext> m_printContext;
    /// Outlives its window, so that the code that closed it may return.
    std::unique_ptr<VeskBaseViewFrame> m_frameObject;
    std::shared_ptr<PluginManagerImpl> m_pluginManager;
    std::unique_ptr<Feedback::FeedbackRepository> m_feedbackRepository;

    VeskBaseViewFrame* m_frame = nullptr;
    StartUpProgress* m_startUpProgress = nullptr;
    HWND m_startUpDialog = nullptr;
    bool m_wasShown = false;
    std::optional<bool> m_feedbackAvailable;
};
