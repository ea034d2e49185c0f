#include "api/host/PluginManagerImpl.h"

#include "api/host/plugins/PluginManagerCOMObject.h"
#include "api/host/plugins/PluginShell.h"
#include "api/host/plugins/ProhibitedPlugins.h"
#include "api/host/server/VeskModule.h"
#include "api/idl/BaseView.h"
#include "api/util/ApiCall.h"
#include "core/registry/SettingsKeys.h"
#include "platform/objects/ClassObjects.h"
#include "platform/objects/Guids.h"
#include "ui/frame/testing/FrameFixture.h"

namespace {

using namespace VeskCore;
using testing::ElementsAre;
using Lines = std::vector<std::wstring>;

/// Is its own class object. Notes its two calls, each with what the manager answers for the plug-in "first" then.
struct FakePlugin final : Object<IVeskPlugin, IVeskPluginInfo, IClassFactory> {
    FakePlugin(std::wstring ownTag, std::wstring requirementList, Lines& journal)
        : tag(std::move(ownTag)), requirements(std::move(requirementList)), calls(journal) {}

    HRESULT CreateInstance(IUnknown*, const IID& iid, void** result) override { return QueryInterface(iid, result); }

    HRESULT get_XMLInfo(BSTR* info) override {
        return ApiResult(info, [&] {
            return L"<vesk_plugin_info><requirements><requirement_api>API-1.3</requirement_api>" + requirements +
                   L"</requirements></vesk_plugin_info>";
        });
    }

    HRESULT Initialize(IVesk*, IBaseViewThread* view) override {
        manager = Ask(view, &IBaseViewThread::get_PluginManager);
        return Note(L"start ");
    }

    HRESULT Terminate() override { return Note(L"end "); }

    HRESULT Note(const wchar_t* call) {
        calls.push_back(call + tag + (Ask(manager, &IPluginManager::get_Plugin, L"first") ? L" with first" : L""));
        return S_OK;
    }

    std::wstring tag;
    std::wstring requirements;
    Lines& calls;
    ComPtr<IPluginManager> manager;
};

std::wstring Needs(const std::wstring& tag, const std::wstring& optional = L"false") {
    return L"<requirement_plugin optional='" + optional + L"'>" + tag + L"</requirement_plugin>";
}

class PluginManager : public FrameFixture {
protected:
    PluginManager() {
        VeskModule::Instance(); // it describes the API to the process
        std::filesystem::remove_all(Testing::ScratchFolder() / "Plugins");
        RegDeleteTreeW(VeskCommon::OpenSettingsKeyWrite()->Key(), L"plugins");
    }

    ~PluginManager() override {
        context.reset(); // the plug-ins note their end
        std::ranges::for_each(cookies, CoRevokeClassObject);
    }

    /// They are found in the order of these calls. Returns the descriptor's path.
    std::wstring Install(const std::wstring& tag, const std::wstring& requirements = {}) {
        CLSID id;
        CoCreateGuid(&id);
        plugins.push_back(MakeObject<FakePlugin>(tag, requirements, calls));
        CoRegisterClassObject(id, plugins.back().Get(), &cookies.emplace_back());

        const std::wstring text = L"<vesk_plugin_info><module_com progid='" + Platform::GuidText(id) + L"'/><tag>" +
                                  tag + L"</tag><name>«" + tag + L"»</name></vesk_plugin_info>";
        const std::string file = "Plugins/" + std::to_string(plugins.size()) + ".jqxpi";
        return AnsiToWide(Testing::WriteScratchFile(file, WideToAnsi(text)).native());
    }

    PluginManagerImpl& Manager() { return *context->GetPluginManagerImpl(); }

    /// Each plug-in's tag, and its status unless it runs.
    Lines Load() {
        Manager().LoadPlugins(AnsiToWide((Testing::ScratchFolder() / "Plugins").native()));
        Lines rows;
        for (const auto& shell : Manager().GetAllPlugins())
            rows.push_back(shell->GetDescription().GetTag() +
                           (shell->IsInitialized() ? L"" : L": " + shell->StatusText()));
        return rows;
    }

    Lines calls;
    std::vector<ComPtr<FakePlugin>> plugins;
    std::vector<DWORD> cookies;
};

TEST_F(PluginManager, StartsEachAfterThoseThatItRequires) {
    Install(L"last", Needs(L"second"));
    Install(L"second", Needs(L"first") + Needs(L"off", L"true"));
    Install(L"chained", Needs(L"needy"));
    Install(L"needy", Needs(L"off"));
    Install(L"first");
    Install(L"hopeful", Needs(L"absent", L"true"));
    Install(L"selfish", Needs(L"selfish"));
    ProhibitedPlugins().Save(Install(L"off"), false);

    EXPECT_THAT(Load(),
                ElementsAre(L"first", L"second", L"last", L"off: Выключен", L"needy: Заблокирован: зависит от «off»",
                            L"chained: Заблокирован: зависит от «needy»",
                            L"hopeful: Заблокирован: циклическая зависимость",
                            L"selfish: Заблокирован: циклическая зависимость"));

    // As an open dialog does.
    const PluginShells held = Manager().GetAllPlugins();
    context.reset();
    EXPECT_THAT(calls, ElementsAre(L"start first", L"start second with first", L"start last with first", L"end first",
                                   L"end second", L"end last"));
}

TEST_F(PluginManager, ItsObjectHandsOutRunningPluginsUntilTheViewCloses) {
    using VeskHidden::IPluginManagerPriv;
    Install(L"first");
    Install(L"second");
    Load();
    const auto manager = plugins[0]->manager.As<IPluginManagerPriv>();
    EXPECT_NE(plugins[0]->manager.Get(), plugins[1]->manager.Get());

    ComPtr<IVeskPlugin> found;
    EXPECT_EQ(Ask(manager, &IPluginManagerPriv::get_Count), 2);
    EXPECT_EQ(Ask(manager, &IPluginManagerPriv::get_Item, 1), Ask(manager, &IPluginManager::get_Plugin, L"second"));
    EXPECT_EQ(manager->get_Item(2, found.Receive()), E_INVALIDARG);
    EXPECT_EQ(manager->get_Plugin(Bstr(L"First").Get(), found.Receive()), S_FALSE);
    EXPECT_EQ(manager->get_Plugin(nullptr, found.Receive()), E_INVALIDARG);
    EXPECT_EQ(manager->get_Plugin(nullptr, nullptr), E_POINTER);

    context.reset();
    EXPECT_EQ(manager->get_Plugin(nullptr, nullptr), E_FAIL);
}

TEST_F(PluginManager, KeepsDisabledPluginsAsNumberedKeys) {
    const VeskCommon::RegistryWrite list(VeskCommon::OpenSettingsKeyWrite()->Key(), L"plugins\\prohibit_by_path");
    const auto entries = [&] {
        Lines found;
        for (wchar_t key[256]; RegEnumKeyW(list.Key(), DWORD(found.size()), key, std::size(key)) == ERROR_SUCCESS;)
            found.push_back(key + (L'=' + VeskCommon::RegistryRead(list.Key(), key).GetString(L"path")));
        return found;
    };
    for (const wchar_t* key : {L"item7", L"itemX", L"other"})
        VeskCommon::RegistryWrite(list.Key(), key).SetString(L"path", L"/a");
    EXPECT_FALSE(Manager().IsPluginEnabled(L"/a"));
    EXPECT_TRUE(Manager().IsPluginEnabled(L"/A"));

    Manager().SetPluginEnabled(L"/b", false);
    Manager().SetPluginEnabled(L"/b", false);
    Manager().SetPluginEnabled(L"/a", true);
    EXPECT_THAT(entries(), ElementsAre(L"item8=/b"));
}

} // namespace
