#include "api/idl/Commands.h"
#include "api/idl/MapInfoLayer.h"
#include "api/map/CalloutInternal.h"
#include "api/map/CalloutTabEvents.h"
#include "api/map/MapInfoControllers.h"
#include "api/rows/rows/ViewLink.h"
#include "api/util/AskOrNothing.h"
#include "app/view/BaseViewThreadContext.h"
#include "app/view/actions/VeskActionContainer.h"
#include "core/log/Log.h"
#include "map/ui/info/BuiltInControllers.h"
#include "map/ui/info/IMapInfoControllerInternal.h"
#include "map/ui/marks/VeskMapInfoLayer.h"
#include "platform/objects/Additions.h"
#include "platform/objects/Object.h"

#include <boost/multi_index/hashed_index.hpp>
#include <boost/multi_index/mem_fun.hpp>
#include <boost/multi_index/sequenced_index.hpp>
#include <boost/multi_index_container.hpp>

using namespace VeskCore;

namespace {

using Controller = ComPtr<IMapInfoController>;

/// Runs a step whose failure is only written to the log; false after one.
template <class Step>
bool Attempt(Step&& step) {
    try {
        step();
        return true;
    } catch (const std::exception& error) {
        VeskLog::Log<VeskLog::ERROR>(L"MapInfoControllers") << error.what();
        return false;
    }
}

/// Passes the events of a tab to the controller that has filled it.
class CalloutTabEventHandlerCallback final : public ICalloutTabEventHandlerCallback {
public:
    explicit CalloutTabEventHandlerCallback(Controller controller) : m_controller(std::move(controller)) {}

    // Each holds the controller itself, for the click may remove it together with this object.

    void OnAction(ICalloutTab* tab, const std::wstring& actionId) override {
        Controller(m_controller)->OnTabAction(tab, Bstr(actionId).Get());
    }

    void OnLeftMouseButtonClick(ICalloutTab* tab, const std::wstring& blockId) override {
        if (const auto own = m_controller.As<::Private::IMapInfoControllerInternal2>())
            own->OnLeftMouseButtonClick(tab, Bstr(blockId).Get());
    }

private:
    Controller m_controller;
};

bool HasTag(const Controller& controller, std::wstring_view tag) {
    const auto appearance = controller.As<IControlAppearance>();
    Bstr own;
    return appearance && SUCCEEDED(appearance->get_Tag(own.Receive())) && own.View() == tag;
}

/// That of the info layer's block whose mark the user has just clicked.
Controller ControllerOfSelectedBlock(BaseViewThreadContext& context) {
    const ComPtr<IContextBase> values = context.GetActionContainer().GetContext();
    Variant value;
    if (FAILED(values->get_CustomInfo(Bstr(kSelectedBlockKey).Get(), value.Receive())) || value.vt != VT_UNKNOWN)
        return nullptr;

    return AskOrNothing(QueryAs<IMapInfoLayerBlock>(value.punkVal), &IMapInfoLayerBlock::get_MapInfoController);
}

void CopyAppearance(const Controller& controller, const ComPtr<ICalloutTab>& tab) {
    const auto appearance = controller.As<IControlAppearance>();
    if (const std::wstring description = AskOrNothing(appearance, &IControlAppearance::get_Description);
        !description.empty())
        Tell(tab.As<ICalloutTab3>(), &ICalloutTab3::put_Description, description);
    if (const ComPtr<IUnknown> icon = AskOrNothing(appearance, &IControlAppearance::get_Icon))
        tab->putref_TitleIcon(icon.Get());
}

/// Null, with the callout as it was, when the controller has nothing to tell or fails.
ComPtr<ICalloutTab> AddFilledTab(const Controller& controller, const ComPtr<IFeature>& feature, ICallout* callout) {
    ComPtr<ICalloutTab> tab;
    const bool filled = Attempt([&] {
        if (!Ask(controller, &IMapInfoController::Check, feature))
            return;
        tab = Ask(callout, &ICallout::AddTab, Ask(controller, &IMapInfoController::get_Title));
        CopyAppearance(controller, tab);
        Tell(controller, &IMapInfoController::Fill, feature, tab);

        const auto ownTab = tab.As<::Private::ICalloutTabInternal>();
        if (const auto own = controller.As<::Private::IMapInfoControllerInternal>(); own && ownTab)
            ownTab->SetTextHidden(own->IsTextHidden());
    });

    if (filled || !tab)
        return tab;
    Attempt([&] { Ask(callout, &ICallout::RemoveTab, tab); });
    return nullptr;
}

class MapInfoControllersCOMObject final : public Object<IMapInfoControllers2, ::Private::IMapInfoControllersInternal> {
public:
    explicit MapInfoControllersCOMObject(BaseViewThreadContext& context) : m_view(context) {}

    HRESULT AddController(IMapInfoController* controller) override {
        return ApiCall([&] {
            RequireArgument(controller);
            auto& known = m_entries.get<kByController>();
            if (const auto entry = known.find(controller); entry != known.end())
                ++(*entry)->registrations;
            else
                m_entries.push_back(std::make_shared<Entry>(controller));
            Platform::NoteAddition(*this, controller, [this, controller] { RemoveController(controller); });
        });
    }

    HRESULT RemoveController(IMapInfoController* controller) override {
        return ApiCall([&] {
            auto& known = m_entries.get<kByController>();
            const auto place = known.find(controller);
            RequireArgument(place != known.end());

            // The controller ends only when the list is in order again, for it may call back as it does.
            const std::shared_ptr<Entry> entry = *place;
            if (--entry->registrations == 0)
                known.erase(place);
            Platform::NoteRemoval(*this, controller);
        });
    }

    HRESULT FindMapInfoController(BSTR tag, IMapInfoController** controller) override {
        return ApiResult(controller, [&] { return FalseIfNull(FindByTag(RequireText(tag))); });
    }

    bool FillCallout(IFeature* clicked, ICallout* callout) override {
        if (!clicked)
            return false;

        ComPtr<IFeature> feature = clicked;
        const Controller preferred = GetBuildingFeatureOfSight(m_view.Get().GetCOMDatabase(), feature)
                                         ? FindByTag(kSightControllerTag)
                                         : ControllerOfSelectedBlock(m_view.Get());

        ComPtr<ICalloutTab> chosen;
        for (const auto& entry : Entries(m_entries)) {
            const auto tab = entry->registrations > 0 ? AddFilledTab(entry->controller, feature, callout) : nullptr;
            if (!tab || !Attempt([&] { entry->Listen(tab); }))
                continue;
            if (!chosen && entry->controller.As<IUnknown>() == preferred.As<IUnknown>())
                chosen = tab;
        }

        if (chosen)
            Tell(callout, &ICallout::putref_ActiveTab, chosen);
        return bool(chosen);
    }

    void TellClick(IFeature* clicked) override {
        ComPtr<IFeature> feature = clicked;
        GetBuildingFeatureOfSight(m_view.Get().GetCOMDatabase(), feature);
        for (const auto& entry : Entries(m_entries))
            if (entry->registrations > 0)
                AskOrNothing(entry->controller, &IMapInfoController::Check, feature);
    }

    void Clear() override { Entries().swap(m_entries); }

private:
    struct Entry {
        explicit Entry(Controller registered) : controller(std::move(registered)) {}

        IMapInfoController* GetController() const { return controller.Get(); }

        void Listen(const ComPtr<ICalloutTab>& tab) {
            const ComPtr<ICalloutTabEventInt> handler = CreateCalloutTabEventHandler();
            handler->SetCallback(std::make_shared<CalloutTabEventHandlerCallback>(controller));
            Tell(handler, &ICalloutTabEventInt::Advise, tab);
            handlers.Add(handler);
        }

        Controller controller;
        int registrations = 1;
        CalloutTabEventContainer handlers;
    };

    /// In the order of their adding. Whoever calls controllers walks a copy, for they may add and remove controllers.
    using Entries = boost::multi_index_container<
        std::shared_ptr<Entry>,
        boost::multi_index::indexed_by<boost::multi_index::sequenced<>,
                                       boost::multi_index::hashed_unique<boost::multi_index::const_mem_fun<
                                           Entry, IMapInfoController*, &Entry::GetController>>>>;
    static constexpr int kByController = 1;

    Controller FindByTag(std::wstring_view tag) const {
        for (const auto& entry : Entries(m_entries))
            if (HasTag(entry->controller, tag))
                return entry->controller;
        return nullptr;
    }

    ViewLink m_view;
    Entries m_entries;
};

} // namespace

ComPtr<IMapInfoControllers> CreateMapInfoControllersObject(BaseViewThreadContext& context) {
    return MakeObject<MapInfoControllersCOMObject>(context);
}
