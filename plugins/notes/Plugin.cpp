#include "api/idl/BaseView.h"
#include "api/idl/Plugins.h"
#include "api/util/ApiCall.h"
#include "platform/objects/Object.h"
#include "platform/windows/MessageBox.h"
#include "plugins/notes/CommunicationManager.h"
#include "plugins/notes/options/Dialogs.h"

using namespace VeskCore;

namespace LumoNotes {
namespace {

constexpr const wchar_t* kDescription =
    L"<vesk_plugin_info><name>Заметки справочника организаций</name><description>Модуль позволяет добавлять "
    L"собственные "
    L"текстовые комментарии и цветовые категории к данным организаций в справочнике</description>"
    L"<tag>Velm.LumoNotes</tag><requirements><requirement_api>API-1.0</requirement_api></requirements>"
    L"</vesk_plugin_info>";

class PluginImpl final : public Object<IVeskPlugin, IVeskPluginInfo, IVeskPluginOptions> {
public:
    HRESULT Initialize(IVesk*, IBaseViewThread* view) override {
        const auto core = std::make_shared<CommunicationManager>(view);
        const HRESULT result = ApiCall([&] { core->Start(); });
        if (SUCCEEDED(result)) {
            m_core = core;
            return S_OK;
        }
        core->Stop();
        MessageBoxW(nullptr, L"ERROR", L"coudn't load nodes", MB_OK);
        return E_FAIL;
    }

    HRESULT Terminate() override {
        if (const auto core = std::exchange(m_core, nullptr))
            core->Stop();
        return S_OK;
    }

    HRESULT get_XMLInfo(BSTR* info) override {
        return ApiResult(info, [] { return kDescription; });
    }

    HRESULT OptionDialog(VARIANT_BOOL*) override {
        if (const auto core = m_core)
            ShowOptionsDialog(*core);
        return S_OK;
    }

private:
    std::shared_ptr<CommunicationManager> m_core;
};

} // namespace
} // namespace LumoNotes

extern "C" HRESULT CreateVeskPlugin(IUnknown** plugin) {
    return MakeObject<LumoNotes::PluginImpl>()->QueryInterface(IUnknown::kIid, reinterpret_cast<void**>(plugin));
}
