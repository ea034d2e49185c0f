#include "api/idl/Bases.h"
#include "api/idl/Map.h"
#include "api/idl/Plugins.h"
#include "platform/objects/ClassObjects.h"
#include "platform/programs/Resources.h"
#include "platform/windows/Input.h"
#include "platform/windows/MessageBox.h"
#include "plugins/testing/Share.h"
#include "plugins/testing/TestPluginApi.h"
#include "strings/TestingText.h"

#include <cstdlib>

using namespace VeskCore;

namespace TestPlugin {
namespace {

constexpr int kExitCode = 3;

void FailIfAskedTo(const wchar_t* call) {
    if (Settings().Lists(L"ends", call))
        std::_Exit(kExitCode);
    if (Settings().Lists(L"throws", call))
        throw Mishap();
}

class Plugin final : public Object<IVeskPlugin, IVeskPluginInfo, IVeskPluginOptions, TestPluginApi::ITestPlugin,
                                   TestPluginApi::INetworkEditor> {
public:
    ~Plugin() { Note(L"no plug-in"); }

    HRESULT get_XMLInfo(BSTR* info) override {
        FailIfAskedTo(L"XMLInfo");
        const Settings& settings = m_host.settings;
        const std::wstring api = settings.Text(L"api");

        std::wstring text = L"<vesk_plugin_info><requirements><requirement_api>";
        text += (api.empty() ? L"API-1.3" : api) + L"</requirement_api>";
        for (const std::wstring& tag : settings.List(L"requires"))
            text += L"<requirement_plugin>" + tag + L"</requirement_plugin>";
        for (const std::wstring& tag : settings.List(L"optional"))
            text += L"<requirement_plugin optional='true'>" + tag + L"</requirement_plugin>";
        return ApiResult(info, [&] { return text + L"</requirements></vesk_plugin_info>"; });
    }

    HRESULT Initialize(IVesk* root, IBaseViewThread* view) override {
        Note(L"Initialize");
        if (m_host.settings.Text(L"refuses") == L"yes")
            return S_FALSE;

        m_host.root = root;
        m_host.view = view;
        m_host.frame = Ask(view, &IBaseViewThread::get_Frame).As<IBaseViewFrame2>();
        m_host.factory = Ask(view, &IBaseViewThread::get_Factory).As<IVeskObjectFactory2>();
        for (const std::wstring& name : m_host.settings.List(L"shares"))
            m_shares.push_back(KnownShares().at(name)(m_host));
        FailIfAskedTo(L"Initialize");
        return S_OK;
    }

    HRESULT Terminate() override {
        Note(L"Terminate");
        StopThreads();
        m_host.onNote = nullptr;
        for (; !m_shares.empty(); m_shares.pop_back())
            m_shares.back()->Terminate();
        FailIfAskedTo(L"Terminate");
        return S_OK;
    }

    HRESULT OptionDialog(VARIANT_BOOL* changed) override {
        FailIfAskedTo(L"OptionDialog");
        const std::wstring caption = Platform::ResourceText(OwnModule(), TestingText::kOptionsTitle);
        const std::wstring text = Platform::ResourceText(OwnModule(), TestingText::kOptions);
        *changed = ToVariantBool(MessageBoxW(GetActiveWindow(), text.c_str(), caption.c_str(), MB_OKCANCEL) == IDOK);
        return S_OK;
    }

    HRESULT Greet(IBaseReference* city, BSTR* greeting) override {
        FailIfAskedTo(L"Greet");
        return ApiResult(greeting, [&] { return L"Здравствуй, " + Ask(city, &IBaseReference::get_Name); });
    }

    HRESULT HasMap(IMap* map, VARIANT_BOOL* has) override {
        return ApiResult(
            has, [&] { return Ask(m_host.frame, &IBaseViewFrame::get_Map).As<IUnknown>() == QueryAs<IUnknown>(map); });
    }

    HRESULT Open() override {
        return ApiCall([&] { m_host.Note(L"Open"); });
    }

private:
    bool Offers(const IID& iid) const override {
        return iid != IVeskPluginOptions::kIid || m_host.settings.Text(L"options") != L"no";
    }

    void Note(const wchar_t* call) const { WriteToJournal(std::wstring(call) + L' ' + std::to_wstring(m_number)); }

    /// Shows whether the objects come from one loading of the library.
    static inline int s_made = 0;

    const int m_number = ++s_made;
    Host m_host;
    std::vector<std::unique_ptr<Share>> m_shares;
};

class Factory final : public Object<IClassFactory> {
    HRESULT CreateInstance(IUnknown*, const IID& iid, void** result) override {
        return MakeObject<Plugin>()->QueryInterface(iid, result);
    }
};

/// The library's end.
const std::shared_ptr<void> unloading(nullptr, [](void*) { FailIfAskedTo(L"unloading"); });

} // namespace
} // namespace TestPlugin

extern "C" HRESULT CreateVeskPlugin(IUnknown** plugin) {
    TestPlugin::FailIfAskedTo(L"CreateVeskPlugin");
    if (TestPlugin::Settings().Text(L"gives") == L"nothing")
        return S_OK;
    return MakeObject<TestPlugin::Plugin>()->QueryInterface(IUnknown::kIid, reinterpret_cast<void**>(plugin));
}

/// It stands for whatever class it was registered as.
extern "C" HRESULT DllGetClassObject(const CLSID&, const IID& iid, void** result) {
    return MakeObject<TestPlugin::Factory>()->QueryInterface(iid, result);
}

extern "C" HRESULT DllCanUnloadNow() {
    return Platform::ModuleLock::Count() == 0 ? S_OK : S_FALSE;
}
