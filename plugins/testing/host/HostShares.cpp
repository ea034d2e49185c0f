#include "api/idl/Bases.h"
#include "api/idl/Commands.h"
#include "api/idl/Database.h"
#include "api/idl/Directory.h"
#include "api/idl/Geometry.h"
#include "api/idl/Map.h"
#include "api/idl/Menus.h"
#include "api/idl/Plugins.h"
#include "api/idl/VeskHStat.h"
#include "api/idl/testing/PlainTool.h"
#include "platform/windows/Accelerators.h"
#include "platform/windows/Input.h"
#include "platform/windows/MessageBox.h"
#include "plugins/testing/Share.h"
#include "plugins/testing/TestPluginApi.h"

#include <cstdlib>

using namespace VeskCore;

namespace TestPlugin {
namespace {

std::wstring FirstOrganisation(const Host& host) {
    const auto table = Ask(Ask(host.view, &IBaseViewThread::get_Database), &IDatabase::get_Table, L"vesk_org");
    const Variant name = Ask(Ask(table, &ITable::GetRecord, 1), &IDataRow::get_Value, L"name");
    return std::wstring(BstrView(name.bstrVal));
}

/// Reads the directory, and greets each plug-in that it requires through that one's own interface.
class ReadingShare final : public Share {
public:
    explicit ReadingShare(Host& host) {
        host.Note(FirstOrganisation(host));

        const auto plugins = Ask(host.view, &IBaseViewThread::get_PluginManager);
        const auto city = Ask(host.view, &IBaseViewThread::get_BaseReference);
        for (const std::wstring& tag : host.settings.List(L"requires")) {
            const auto other = Ask(plugins, &IPluginManager::get_Plugin, tag).As<TestPluginApi::ITestPlugin>();
            host.Note(Ask(other, &TestPluginApi::ITestPlugin::Greet, city));
        }
    }
};

/// Shows the map to each plug-in that it requires, and bears it that one doesn't greet.
class MeetingShare final : public Share {
public:
    explicit MeetingShare(Host& host) {
        const auto plugins = Ask(host.view, &IBaseViewThread::get_PluginManager);
        for (const std::wstring& tag : host.settings.List(L"requires")) {
            const auto other = Ask(plugins, &IPluginManager::get_Plugin, tag).As<TestPluginApi::ITestPlugin>();
            const auto map = Ask(host.frame, &IBaseViewFrame::get_Map);
            host.Note(Ask(other, &TestPluginApi::ITestPlugin::HasMap, map) ? L"one map" : L"two maps");
            Bstr greeting;
            host.Note(other->Greet(nullptr, greeting.Receive()) == E_FAIL ? L"no greeting" : L"a greeting");
        }
    }
};

/// Uses the map, the pages and the data in Terminate, and shows a message box there.
class FarewellShare final : public Share {
public:
    explicit FarewellShare(Host& host) : m_host(host) {}

    void Terminate() override {
        const auto map = Ask(m_host.frame, &IBaseViewFrame::get_Map);
        const auto pages = Ask(m_host.frame, &IBaseViewFrame::get_DirectoryCollection);
        if (Ask(map, &IMap::GetMapVisibleRect) && Ask(pages, &IDirectoryCollection::get_Directory, L"Vesk.DirPage.Org"))
            MessageBoxW(Ask(m_host.frame, &IBaseViewFrame::get_HWindow), FirstOrganisation(m_host).c_str(),
                        L"До свидания", MB_OK);
        m_host.Note(L"farewell");
    }

private:
    Host& m_host;
};

/// Counts its starts in a format of its own.
class StatisticsShare final : public Share {
public:
    explicit StatisticsShare(Host& host) {
        using namespace VeskHStat;
        const auto collector =
            Ask(host.factory.As<IVeskStatObjectFactory>(), &IVeskStatObjectFactory::CreateStatCollector, L"Test.Starts",
                L"<data_structure><record_content><field type='uint' tag='starts' agg='sum'>Starts"
                L"</field></record_content></data_structure>");
        const auto table = Ask(collector, &IStatCollector::GetTable, Ask(collector, &IStatCollector::NewTableKey));
        const auto record = Ask(table, &IStatTable::NewRecord);
        Tell(record, &IFieldSet::SetValue, L"starts", 1);
        Tell(table, &IStatTable::AddRecord, record);
    }
};

/// F11 opens the chooser of rubrics. Its command throws afterwards, as its sink of the frame's events always does.
class RubricShare final : public Share {
public:
    explicit RubricShare(Host& host)
        : m_keys(Ask(host.frame, &IBaseViewFrame::get_AcceleratorTable)), m_command(MakeObject<Command>(host)) {
        Tell(m_keys, &IControlSet::AddControl, m_command.As<IUnknown>());
        DWORD cookie = 0;
        ThrowIfFailed(AtlAdvise(host.frame.Get(), MakeObject<Sink>().Get(), _IBaseViewFrameEvents::kIid, &cookie));
    }

    void Terminate() override { Tell(m_keys, &IControlSet::RemoveControl, m_command.As<IUnknown>()); }

private:
    struct Command final : Object<ICommandAction, ICommandAccelerator> {
        explicit Command(Host& owner) : host(owner) {}

        HRESULT get_Accelerator(LONG* key) override {
            return ApiResult(key, [] { return MAKELONG(VK_F11, FVIRTKEY); });
        }

        HRESULT OnCommand() override {
            const auto rubric = Ask(host.frame, &IBaseViewFrame2::ShowRubricator, L"Аптеки");
            host.Note(rubric ? std::wstring(BstrView(Ask(rubric, &IDataRow::get_Value, L"name").bstrVal)) : L"none");
            throw Mishap();
        }

        Host& host;
    };

    struct Sink final : Object<_IBaseViewFrameEvents> {
        HRESULT Invoke(DISPID, std::span<const VARIANT>, VARIANT*) override { throw Mishap(); }
    };

    ComPtr<IAcceleratorTable> m_keys;
    ComPtr<Command> m_command;
};

/// Ends the program when the map is first drawn.
class DeadlyShare final : public Share {
public:
    explicit DeadlyShare(Host& host) {
        const auto graphic = MakeObject<PlainGraphic>();
        graphic->onDraw = [](IMapDevice*) { std::_Exit(3); };
        Tell(Ask(host.frame, &IBaseViewFrame::get_Map).As<IMapGraphics>(), &IMapGraphics::AddGraphic, graphic);
    }
};

const ShareRegistration<ReadingShare> reading(L"reading");
const ShareRegistration<MeetingShare> meeting(L"meeting");
const ShareRegistration<FarewellShare> farewell(L"farewell");
const ShareRegistration<StatisticsShare> statistics(L"statistics");
const ShareRegistration<RubricShare> rubric(L"rubric");
const ShareRegistration<DeadlyShare> deadly(L"deadly");

} // namespace
} // namespace TestPlugin
