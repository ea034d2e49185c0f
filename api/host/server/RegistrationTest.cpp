#include "api/host/server/Registration.h"
#include "api/host/server/CRegChkObject.h"
#include "api/host/server/TypeLibParse.h"
#include "api/host/server/VeskModule.h"
#include "core/registry/RegistryRead.h"
#include "platform/settings/RegistryBatch.h"
#include "testing/FreshProcess.h"
#include "testing/TestFiles.h"

#include <gmock/gmock.h>

namespace {

using VeskCommon::RegistryRead;

bool Exists(HKEY root, const wchar_t* path) {
    HKEY key = nullptr;
    return RegOpenKeyExW(root, path, 0, KEY_READ, &key) == ERROR_SUCCESS && RegCloseKey(key) == ERROR_SUCCESS;
}

std::wstring Script(const std::wstring& body) {
    return L"HKCU { NoRemove Scripts { " + body + L" } }";
}

TEST(Registrar, WritesChecksAndRemovesAScript) {
    ATLEx::CRegChkObject registrar;
    registrar.AddReplacement(L"Who", L"d''Arc %WHO%");
    const std::wstring script = Script(L"Delete Old ForceRemove 'a key' = s '%WHO% 5%%' { val n = d '7' "
                                       L"val b = b '0aFF' val m = m 'x\\0y' Below } Shared { val mine = s '}' }");
    registrar.StringRegister(Script(L"Old { Deep } 'a key' { Stale } 'a key2' Shared { Foreign }"));
    EXPECT_FALSE(registrar.StringCheck(script));

    EXPECT_EQ(registrar.StringRegister(script), S_OK);
    EXPECT_TRUE(registrar.StringCheck(script));
    EXPECT_EQ(RegistryRead(HKEY_CURRENT_USER, L"Scripts\\a key").GetString(L""), L"d'Arc %WHO% 5%");
    EXPECT_EQ(RegistryRead(HKEY_CURRENT_USER, L"Scripts\\a key").GetDword(L"n"), 7u);
    EXPECT_TRUE(registrar.StringCheck(Script(L"Delete Old 'A KEY' { Delete Stale } 'a key2'")));

    for (const wchar_t* differing :
         {L"'a key' = s 'D''Arc %%WHO%% 5%%'", L"'a key' { val n = d '8' }", L"'a key' { val n = b '07000000' }",
          L"'a key' { val b = b '0a' }", L"'a key' { val m = m 'x' }", L"'a key' { val none = s '' }",
          L"'a key' { Delete Below }", L"'a key\\Below'", L"'a key' {", L"'a key", L"%UNKNOWN%"})
        EXPECT_FALSE(registrar.StringCheck(Script(differing))) << differing;
    EXPECT_EQ(registrar.StringRegister(Script(L"First Second = x ''")), DISP_E_EXCEPTION);

    EXPECT_EQ(registrar.StringUnregister(script), S_OK);
    EXPECT_TRUE(registrar.StringCheck(Script(L"Delete First Delete 'a key' 'a key2' Shared { Foreign }")));
    EXPECT_FALSE(registrar.StringCheck(Script(L"Shared { val mine = s '}' }")));
}

TEST(Registrar, ABatchThatIsNotCommittedChangesNothing) {
    {
        const Platform::RegistryBatch batch;
        EXPECT_EQ(ATL::CRegObject().StringRegister(Script(L"Draft")), S_OK);
        EXPECT_TRUE(Exists(HKEY_CURRENT_USER, L"Scripts\\Draft"));
    }
    EXPECT_FALSE(Exists(HKEY_CURRENT_USER, L"Scripts\\Draft"));
}

TEST(Registration, GoesToTheUserWhenTheMachinesRegistryCannotBeWritten) {
    Testing::InFreshProcess([] {
        setenv("VESK_MACHINE_FOLDER", Testing::WriteScratchFile("no folder", "").c_str(), 1);
        ASSERT_EQ(VeskModule::Instance().RegisterCOMServer(), S_OK);
        EXPECT_TRUE(IsClassesAndTypeLibRegistered(true));

        const std::wstring path = ServerPath();
        const std::wstring library = L"TypeLib\\{7AA02C95-0B4A-43AA-92D8-BA40511A7F3F}\\3.2";
        const std::wstring events = L"Interface\\{98E734EB-E693-402E-807B-FBDC6FE183BA}";
        const std::pair<std::wstring, std::wstring> defaults[] = {
            {L"AppID\\{0C4A87EF-34D9-4287-A2CC-06D7217CAB3D}", L"Vesk"},
            {L"CLSID\\{1FE40EA0-BCD0-4235-B5F1-72123E3BA724}\\LocalServer32", L'"' + path + L'"'},
            {library, L"VeskCore"},
            {library + L"\\0\\win32", path},
            {library + L"\\FLAGS", L"0"},
            {library + L"\\HELPDIR", path.substr(0, path.rfind(L'/'))},
            {events, L"_IBaseCollectionEvents"},
            {events + L"\\ProxyStubClsid32", L"{00020420-0000-0000-C000-000000000046}"}};
        for (const auto& [key, text] : defaults)
            EXPECT_EQ(RegistryRead(HKEY_CURRENT_USER, L"Software\\Classes\\" + key).GetString(L""), text);

        RegDeleteTreeW(HKEY_CLASSES_ROOT, (events + L"\\TypeLib").c_str());
        EXPECT_TRUE(IsClassesAndTypeLibRegistered(false));
        EXPECT_FALSE(IsClassesAndTypeLibRegistered(true));
    });
}

TEST(TypeLibParse, YieldsOnlyInterfacesInTheLibrarysOrder) {
    using namespace Platform;
    const TypeInfo colours{TKIND_ENUM, "Colours"}, first{TKIND_DISPATCH, "_IFirst"}, thing{TKIND_COCLASS, "Thing"},
        second{TKIND_INTERFACE, "ISecond"};
    const TypeInfo* const types[] = {&colours, &first, &thing, &second, &colours};

    const auto namesIn = [&](std::size_t count) {
        const TypeLibrary library{.types = {types, count}};
        std::wstring names;
        for (auto place = TypeLibParse::CLibrary(library).GetInterfaces()->Begin(); place; place = place->Next())
            names += place->Get()->GetName();
        return names;
    };
    EXPECT_EQ(namesIn(5), L"_IFirstISecond");
    EXPECT_EQ(namesIn(1), L"");

    VeskModule::Instance();
    EXPECT_EQ(TypeLibParse::OpenTypeLib(ServerPath(), 1)->GetName(), L"VeskCore");
    EXPECT_THROW(TypeLibParse::OpenTypeLib(ServerPath(), 2), _com_error);
    EXPECT_THROW(TypeLibParse::OpenTypeLib(L"/bin/sh"), _com_error);
}

} // namespace
