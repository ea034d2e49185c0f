#include "api/idl/Geometry.h"
#include "api/idl/Map.h"
#include "plugins/testing/controls/Contained.h"

using namespace VeskCore;

namespace TestPlugin {
namespace {

enum class Way { Throws, Refuses, GivesNull, Rambles };

/// A command that, once it stands in its place, cannot answer one question.
class TroubledCommand final : public WithAppearance<ICommandAction, ICommandState, ICommandAccelerator> {
    using Sound = WithAppearance<ICommandAction, ICommandState, ICommandAccelerator>;

public:
    TroubledCommand(std::wstring question, Way way)
        : Sound(question + std::to_wstring(int(way)), L"Больной " + question), m_question(std::move(question)),
          m_way(way) {}

    HRESULT OnCommand() override { throw Mishap(); }

    HRESULT get_Caption(BSTR* caption) override {
        return Answer(L"Caption", caption, [&] { return Sound::get_Caption(caption); });
    }
    HRESULT get_Description(BSTR* description) override {
        return Answer(L"Description", description, [&] { return Sound::get_Caption(description); });
    }
    HRESULT get_Icon(IUnknown** icon) override {
        return Answer(L"Icon", icon, [&] { return Sound::get_Icon(icon); });
    }
    HRESULT get_PlacementCode(BSTR* code) override {
        return Answer(L"PlacementCode", code, [&] { return Sound::get_PlacementCode(code); });
    }
    HRESULT get_Available(VARIANT_BOOL* available) override {
        return Answer(L"Available", available, [&] { return ApiResult(available, [] { return true; }); });
    }
    HRESULT get_Enabled(VARIANT_BOOL* enabled) override {
        return Answer(L"Enabled", enabled, [&] { return ApiResult(enabled, [] { return true; }); });
    }
    HRESULT get_Checked(VARIANT_BOOL* checked) override {
        return Answer(L"Checked", checked, [&] { return ApiResult(checked, [] { return true; }); });
    }
    HRESULT get_Accelerator(LONG* accelerator) override {
        return Answer(L"Accelerator", accelerator, [&] { return ApiResult(accelerator, [] { return 0; }); });
    }

    bool troubled = false;

private:
    template <class Out, class SoundAnswer>
    HRESULT Answer(std::wstring_view question, Out* out, SoundAnswer soundAnswer) const {
        if (!troubled || question != m_question)
            return soundAnswer();
        if (m_way == Way::Throws)
            throw Mishap();
        *out = {};
        if (m_way == Way::Refuses)
            return E_OUTOFMEMORY;
        if constexpr (std::same_as<Out, BSTR>)
            if (m_way == Way::Rambles)
                return ApiResult(out, [] { return std::wstring(1'000'000, L'Ы'); });
        return S_OK;
    }

    const std::wstring m_question;
    const Way m_way;
};

/// Puts commands that fail in every way into the map's menu and on a tab, and shows two menus in a row.
class TroublesShare final : public Share {
public:
    explicit TroublesShare(Host& host) : m_host(host) {
        const auto group = Ask(CreateTab(host, L"Test.Troubles", L"Беды"), &IRibbonTab::CreateGroup,
                               RibbonGroupTypeSimple, L"Test.Troubles", L"1", L"Беды")
                               .As<IControlSet>();
        const ComPtr<IControlSet> places[] = {group,
                                              Ask(Ask(host.frame, &IBaseViewFrame::get_Map), &IMap::get_ContextMenu)};
        for (const auto& place : places) {
            for (const wchar_t* question : {L"Caption", L"Description", L"Icon", L"PlacementCode", L"Available",
                                            L"Enabled", L"Checked", L"Accelerator"})
                for (const Way way : {Way::Throws, Way::Refuses, Way::GivesNull, Way::Rambles}) {
                    const auto command = MakeObject<TroubledCommand>(question, way);
                    Tell(place, &IControlSet::AddControl, command.As<IUnknown>());
                    command->troubled = true;
                }
            AddCommand(place.Get(), L"Two", L"Два меню", [this] { ShowTwoMenus(); });
        }
    }

private:
    void ShowTwoMenus() const {
        for (const wchar_t* name : {L"Первое", L"Второе"}) {
            const auto menu = Ask(m_host.factory, &IVeskObjectFactory::CreatePopupMenu);
            AddCommand(menu.Get(), name, name, [this, name] { m_host.Note(name); });
            Tell(menu, &IPopupMenu::Show, Ask(m_host.factory, &IVeskObjectFactory::CreateDevPoint, 900, 500), nullptr,
                 nullptr);
        }
    }

    Host& m_host;
};

const ShareRegistration<TroublesShare> registration(L"troubles");

} // namespace
} // namespace TestPlugin
