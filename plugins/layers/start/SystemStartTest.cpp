#include "plugins/layers/start/SystemStart.h"

#include "api/idl/BaseView.h"
#include "api/idl/Plugins.h"
#include "api/util/ApiCall.h"
#include "platform/objects/Object.h"
#include "platform/windows/Input.h"
#include "platform/windows/ListBox.h"
#include "platform/windows/TestDrive.h"
#include "plugins/layers/LumoLayer.h"
#include "plugins/layers/start/TStartForm.h"

#include <gmock/gmock.h>

using namespace LumoLayer;
using namespace VeskCore;

namespace {

/// A known city, which is also its view and all that leads from there to the plug-in.
class City final : public Object<IBaseReference, IBaseViewThread, IPluginManager, IVeskPlugin, IEventHandler> {
public:
    explicit City(std::wstring name, bool isOpen = false) : name(std::move(name)), isOpen(isOpen) {}

    const std::wstring name;
    bool isOpen;
    std::wstring merged;

    HRESULT get_Name(BSTR* text) override {
        return ApiResult(text, [&] { return name; });
    }
    HRESULT get_IssueDate(DATE* date) override {
        constexpr DATE kSecondOfMay2012 = 41031;
        return ApiResult(date, [&] { return kSecondOfMay2012; });
    }
    HRESULT get_PluginManager(IPluginManager** manager) override {
        return ApiResult(manager, [&] { return this; });
    }
    HRESULT get_Plugin(BSTR tag, IVeskPlugin** plugin) override {
        return ApiResult(plugin, [&] { return BstrView(tag) == L"LUMOLAYERPLUGIN" ? this : nullptr; });
    }
    HRESULT MergeFile(BSTR path) override {
        merged = BstrView(path);
        return S_OK;
    }

    HRESULT get_FullName(BSTR*) override { return E_NOTIMPL; }
    HRESULT get_FullPath(BSTR*) override { return E_NOTIMPL; }
    HRESULT get_BaseReference(IBaseReference**) override { return E_NOTIMPL; }
    HRESULT Activate(LONG) override { return E_NOTIMPL; }
    HRESULT ExecuteCommandLine(ICommandLine*, VARIANT*) override { return E_NOTIMPL; }
    HRESULT get_Factory(IVeskObjectFactory**) override { return E_NOTIMPL; }
    HRESULT get_Database(IDatabase**) override { return E_NOTIMPL; }
    HRESULT get_Frame(IBaseViewFrame**) override { return E_NOTIMPL; }
    HRESULT Initialize(IVesk*, IBaseViewThread*) override { return E_NOTIMPL; }
    HRESULT Terminate() override { return E_NOTIMPL; }
};

using Cities = std::vector<ComPtr<City>>;

class Program final : public Object<IVesk, IBaseCollection, IBaseIterator> {
public:
    explicit Program(Cities cities) : m_cities(std::move(cities)) {}

    HRESULT get_BaseCollection(IBaseCollection** collection) override {
        return ApiResult(collection, [&] { return this; });
    }
    HRESULT GetBaseIterator(IBaseIterator** iterator) override {
        m_next = 0;
        return ApiResult(iterator, [&] { return this; });
    }
    HRESULT GetNext(IBaseReference** base) override {
        return ApiResult(base, [&] { return FalseIfNull(m_next < m_cities.size() ? m_cities[m_next++] : nullptr); });
    }
    HRESULT GetBaseView(IBaseReference* base, VARIANT_BOOL run, VARIANT_BOOL, IBaseViewThread** view) override {
        return ApiResult(view, [&] {
            const ComPtr city(static_cast<City*>(base));
            city->isOpen |= run != VARIANT_FALSE;
            return FalseIfNull(city->isOpen ? city : nullptr);
        });
    }

    HRESULT FindBase(BSTR, IBaseReference**) override { return E_NOTIMPL; }
    HRESULT get_IssueDate(DATE*) override { return E_NOTIMPL; }
    HRESULT get_MinBaseDate(DATE*) override { return E_NOTIMPL; }
    HRESULT get_ProcessId(LONG*) override { return E_NOTIMPL; }
    HRESULT get_MarkerWindow(HWND*) override { return E_NOTIMPL; }
    HRESULT ExecuteCommandLine(ICommandLine*, VARIANT*) override { return E_NOTIMPL; }

private:
    const Cities m_cities;
    std::size_t m_next = 0;
};

TEST(SystemStart, ChoosesTheCity) {
    struct Case {
        std::wstring ofFile;
        std::vector<std::wstring> known; ///< The open ones end with "*".
        std::wstring expected;           ///< Empty when the file goes nowhere.
        std::string message;
    };
    const Case cases[] = {
        {L"Бийск", {L"Анапа", L"БИЙСК"}, L"БИЙСК"},
        {L"Бийск", {L"Анапа*", L"Бийск"}, L"Анапа"},
        {L"Бийск", {L"Анапа*", L"Бийск", L"Бийск*"}, L"Бийск"},
        {L"самара", {L"Анапа", L"Самарская область"}, L"Самарская область"},
        {L"Самарская область", {L"Анапа", L"Самара"}, L"Самара"},
        {L"Самара", {L"Анапа"}, L"", "Ошибка открытия файла: Не найдена база города \"Самарская область\"\n"},
        {L"Бийск", {}, L"", "Ошибка открытия файла: Не найдена база города \"Бийск\"\n"},
        {L"", {L"Анапа"}, L"Анапа"},
        {L"", {L"Анапа", L"Бийск*"}, L"Бийск"},
        {L"", {L"Анапа", L"Бийск"}, L""}, // There is nobody to ask.
        {L"", {}, L""}};
    for (const auto& [ofFile, known, expected, message] : cases) {
        Cities cities;
        for (const std::wstring& name : known)
            cities.push_back(MakeObject<City>(name.substr(0, name.find(L'*')), name.ends_with(L'*')));
        testing::internal::CaptureStderr();
        OpenInProgram(*MakeObject<Program>(cities).Get(), L"/walk.kml", ofFile);
        EXPECT_EQ(testing::internal::GetCapturedStderr(), message);

        std::wstring opened;
        for (const auto& city : cities)
            opened += city->merged == L"/walk.kml" ? city->name : L"";
        EXPECT_EQ(opened, expected);
    }
}

TEST(StartForm, OffersEachCityOnce) {
    TestDrive drive;
    WindowThread thread;
    TStartForm form;
    const std::vector<ComPtr<IBaseReference>> bases = {MakeObject<City>(L"Анапа"), MakeObject<City>(L"Бийск"),
                                                       MakeObject<City>(L"Бийск"), MakeObject<City>(L"Вельск")};
    ComPtr<IBaseReference> chosen;
    const auto ask = [&] { thread.Start([&] { chosen = form.Choose(bases); }); };
    ask();
    std::wstring last;
    const HWND list = GetWindow(form.Handle(), GW_CHILD);
    EXPECT_EQ(SendMessageW(list, LB_GETCOUNT, 0, 0), 3);
    SendMessageW(list, LB_GETTEXT, 2, reinterpret_cast<LPARAM>(&last));
    EXPECT_EQ(last, L"Вельск (май 2012)");
    drive.TapKey(VK_DOWN);
    drive.TapKey(VK_RETURN);
    EXPECT_EQ(chosen, bases[1]);

    ask();
    drive.TapKey(VK_ESCAPE);
    EXPECT_FALSE(chosen);

    thread.Start([&] { form.Choose({}); });
    EXPECT_FALSE(form.Handle());
}

} // namespace
