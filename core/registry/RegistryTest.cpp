#include "core/registry/SettingsKeys.h"
#include "testing/ErrorOf.h"

#include <gtest/gtest.h>

using namespace VeskCommon;
using namespace std::literals;
using Testing::ErrorOf;

namespace {

void SetRaw(const RegistryWrite& key, const wchar_t* name, DWORD type, std::string_view data) {
    RegSetValueExW(key.Key(), name, 0, type, reinterpret_cast<const BYTE*>(data.data()), data.size());
}

TEST(Settings, ValuesReadBackOnlyAsTheirOwnType) {
    EXPECT_EQ(ErrorOf([] { OpenSettingsKeyRead(L"Typed"); }), "no registry key");
    const auto writer = OpenSettingsKeyWrite(L"Typed");
    const RegistryRead reader(HKEY_CURRENT_USER, L"Software\\Kestra\\Vesk\\Typed");
    writer->SetDword(L"dword", 7);
    writer->SetQword(L"qword", 1ULL << 40);
    EXPECT_EQ(reader.GetDword(L"dword"), 7u);
    EXPECT_EQ(reader.GetQword(L"qword"), 1ULL << 40);
    for (const std::wstring& text : {L""s, L"а\0б"s, std::wstring(1000, L'я'), L"1"s}) {
        EXPECT_EQ(writer->SetString(L"text", text), ERROR_SUCCESS);
        EXPECT_EQ(reader.GetString(L"text"), text);
    }
    EXPECT_EQ(ErrorOf([&] { reader.GetDword(L"text"); }), "registry value is absent");
    EXPECT_EQ(reader.GetQword(L"dword", 3), 3u);
    writer->DeleteValue(L"text");
    EXPECT_EQ(reader.GetString(L"text", L"gone"), L"gone");
    EXPECT_EQ(OpenMachineSettingsKeyRead()->GetDword(L"dword", 1), 1u);
}

TEST(Settings, AKeyOpensBelowAnotherAndOutlivesIt) {
    RegistryWrite map(OpenSettingsKeyWrite(L"Город")->Key(), L"map");
    map.SetDword(L"scale", 5);
    EXPECT_EQ(RegistryRead(OpenSettingsKeyRead(L"Город")->Key(), L"map").GetDword(L"scale"), 5u);
    EXPECT_EQ(OpenSettingsKeyRead(L"Город\\map")->GetDword(L"scale"), 5u);
}

TEST(Settings, OddValuesAreAbsentButCanBeFound) {
    const RegistryWrite key(HKEY_CURRENT_USER, L"Odd");
    EXPECT_FALSE(key.FindValue([](auto...) { return true; }));
    SetRaw(key, L"open", REG_SZ, "a\0"sv);
    SetRaw(key, L"short", REG_DWORD, "ab");
    SetRaw(key, L"expand", REG_EXPAND_SZ, "%\0\0\0"sv);
    SetRaw(key, L"none", REG_SZ, "");
    for (const wchar_t* name : {L"open", L"expand", L"none"})
        EXPECT_EQ(key.GetString(name, L"absent"), L"absent");
    EXPECT_EQ(key.GetDword(L"short", 9), 9u);

    std::wstring seen;
    const auto untilExpand = [&](const std::wstring& name, const std::wstring& text) {
        seen += name + L'=' + text + L' ';
        return name == L"expand";
    };
    EXPECT_FALSE(key.FindStringValue(untilExpand));
    EXPECT_TRUE(key.FindStringValueExtended(untilExpand));
    EXPECT_EQ(seen, L"open=a none= open=a expand=% ");
}

TEST(Settings, AUniqueNameAvoidsThoseInUse) {
    RegistryWrite key(HKEY_CURRENT_USER, L"Unique");
    const auto name = [&](unsigned attempts) {
        std::srand(1);
        return key.MakeUniqueValueName(L"Base", false, attempts);
    };
    key.SetDword(name(1), 0);
    EXPECT_EQ(name(1), L"");
    EXPECT_TRUE(name(2).starts_with(L"Base"));
}

} // namespace
