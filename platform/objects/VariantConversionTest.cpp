#include "platform/objects/ComError.h"
#include "platform/objects/Guids.h"
#include "platform/objects/SafeArray.h"

#include <gtest/gtest.h>

namespace {

TEST(VariantChangeType, ConvertsOrSaysWhyNot) {
    const VARIANT noon{.vt = VT_DATE, .date = 40876.5};
    const std::tuple<Variant, VARTYPE, const wchar_t*> converted[] = {
        {{}, VT_BSTR, L""},
        {{}, VT_I4, L"0"},
        {2.5, VT_I4, L"2"},
        {-3.5, VT_INT, L"-4"},
        {L" +12.75 ", VT_R8, L"12.75"},
        {0.1 + 0.2, VT_BSTR, L"0.3"},
        {L"True", VT_BOOL, L"-1"},
        {4e9, VT_UINT, L"4000000000"},
        {noon, VT_BSTR, L"29.11.2011 12:00:00"},
        {40876, VT_DATE, L"29.11.2011"},
        {L"29.11.2011 12:00:00", VT_DATE, L"29.11.2011 12:00:00"}};
    for (const auto& [value, type, text] : converted) {
        EXPECT_EQ(value.As(type).vt, type);
        EXPECT_EQ(value.As(type).AsText(), text);
    }

    const std::tuple<Variant, VARTYPE, HRESULT> refused[] = {{32768, VT_I2, DISP_E_OVERFLOW},
                                                             {-1, VT_UI4, DISP_E_OVERFLOW},
                                                             {std::nan(""), VT_I4, DISP_E_OVERFLOW},
                                                             {L"12а", VT_I4, DISP_E_TYPEMISMATCH},
                                                             {L"", VT_R8, DISP_E_TYPEMISMATCH},
                                                             {L"31.11.2011", VT_DATE, DISP_E_TYPEMISMATCH},
                                                             {VARIANT{.vt = VT_NULL}, VT_BSTR, DISP_E_TYPEMISMATCH},
                                                             {7, VT_UNKNOWN, DISP_E_TYPEMISMATCH}};
    for (auto [value, type, error] : refused) {
        const VARTYPE before = value.vt;
        EXPECT_EQ(VariantChangeType(&value, &value, 0, type), error) << before << " to " << type;
        EXPECT_EQ(value.vt, before);
    }
}

TEST(SafeArray, ACopyOwnsItsElements) {
    Variant array;
    array.vt = VT_ARRAY | VT_BSTR;
    array.parray = SafeArrayCreateVector(VT_BSTR, -1, 2);
    Platform::PutElement(*array.parray, 1, L"дом");
    const Variant copy = array;
    array = {};

    LONG bound = 9;
    EXPECT_EQ(SafeArrayGetUBound(copy.parray, 1, &bound), S_OK);
    EXPECT_EQ(bound, 0);
    EXPECT_EQ(SafeArrayGetLBound(copy.parray, 2, &bound), DISP_E_BADINDEX);
    EXPECT_EQ(Platform::PeekElement(*copy.parray, 0).bstrVal, nullptr);
    EXPECT_EQ(BstrView(Platform::PeekElement(*copy.parray, 1).bstrVal), L"дом");

    const SAFEARRAYBOUND huge[] = {{0x80000000, 0}, {0x80000000, 0}};
    EXPECT_EQ(SafeArrayCreate(VT_I4, 2, huge), nullptr);
}

TEST(Guids, TextsAreInRegistryForm) {
    const GUID guid{0x060EA9BC, 0x5E81, 0x49F0, {0xAD, 0x1E, 0x4C, 0xE9, 0xCB, 0x50, 0x22, 0x0F}};
    EXPECT_EQ(Platform::GuidText(guid), L"{060EA9BC-5E81-49F0-AD1E-4CE9CB50220F}");
    EXPECT_EQ(Platform::ParseGuid(L"{060ea9bc-5E81-49F0-AD1E-4CE9CB50220f}"), guid);
    EXPECT_FALSE(Platform::ParseGuid(L"{060EA9BC-5E81-49F0-AD1E-4CE9CB50220}"));
    EXPECT_FALSE(Platform::ParseGuid(L"{+60EA9BC-5E81-49F0-AD1E-4CE9CB50220F}"));

    GUID first{}, second{};
    CoCreateGuid(&first);
    CoCreateGuid(&second);
    EXPECT_NE(first, second);
}

} // namespace
