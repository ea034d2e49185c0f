#include "platform/objects/Object.h"

#include "platform/objects/Additions.h"
#include "platform/objects/Apartment.h"
#include "platform/objects/Variant.h"

#include <gtest/gtest.h>

namespace {

struct IShape : IUnknown {
    static constexpr IID kIid{1};
};

struct ICircle : IShape {
    static constexpr IID kIid{2};
    using Base = IShape;
};

struct IAtTimes : IUnknown {
    static constexpr IID kIid{3};
};

struct Circle : Object<ICircle, IAtTimes> {
    bool Offers(const IID& iid) const override { return open || iid != IAtTimes::kIid; }
    bool open = false;
};

TEST(Objects, AnswerForTheirInterfacesWithOneIdentity) {
    const ULONG locks = Platform::ModuleLock::Count();
    auto circle = MakeObject<Circle>();
    EXPECT_EQ(circle.As<IShape>().Get(), static_cast<IShape*>(circle.Get()));
    EXPECT_FALSE(circle.As<IAtTimes>());
    circle->open = true;
    auto other = circle.As<IAtTimes>();
    EXPECT_EQ(other.As<IUnknown>(), circle.As<IShape>().As<IUnknown>());
    circle = nullptr;
    EXPECT_EQ(Platform::ModuleLock::Count(), locks + 1);
    other = nullptr;
    EXPECT_EQ(Platform::ModuleLock::Count(), locks);
}

TEST(Objects, VariantsOwnTheirTextsAndReferences) {
    const ULONG locks = Platform::ModuleLock::Count();
    VARIANT text{.vt = VT_BSTR, .bstrVal = SysAllocStringLen(L"a\0b", 3)};
    VARIANT object{.vt = VT_UNKNOWN, .punkVal = MakeObject<Circle>().As<IUnknown>().Detach()};
    VARIANT copy{};
    EXPECT_EQ(VariantCopy(&copy, &object), S_OK);
    EXPECT_EQ(VariantClear(&object), S_OK);
    EXPECT_EQ(Platform::ModuleLock::Count(), locks + 1);
    EXPECT_EQ(VariantCopy(&copy, &text), S_OK);
    EXPECT_EQ(Platform::ModuleLock::Count(), locks);
    VariantClear(&text);
    EXPECT_EQ(BstrView(copy.bstrVal), std::wstring_view(L"a\0b", 3));
    VariantClear(&copy);
}

TEST(Objects, DatesCountDaysFromTheEndOf1899) {
    const std::pair<DATE, SYSTEMTIME> cases[] = {{39818.5, {2009, 1, 1, 5, 12}}, {-1.25, {1899, 12, 5, 29, 6}}};
    for (const auto& [date, time] : cases) {
        SYSTEMTIME split{};
        DATE joined = 0;
        EXPECT_TRUE(VariantTimeToSystemTime(date, &split) && SystemTimeToVariantTime(&time, &joined));
        EXPECT_EQ(split, time);
        EXPECT_EQ(joined, date);
    }
    SYSTEMTIME impossible{2009, 2, 0, 29};
    DATE date = 0;
    EXPECT_FALSE(SystemTimeToVariantTime(&impossible, &date));
    EXPECT_FALSE(VariantTimeToSystemTime(1e300, &impossible));
}

TEST(Objects, AThreadKeepsItsModelUntilTheLastUninitialize) {
    EXPECT_EQ(CoInitializeEx(nullptr, COINIT_APARTMENTTHREADED), S_OK);
    EXPECT_EQ(CoInitializeEx(nullptr, COINIT_APARTMENTTHREADED), S_FALSE);
    CoUninitialize();
    EXPECT_EQ(CoInitializeEx(nullptr, COINIT_MULTITHREADED), RPC_E_CHANGED_MODE);
    CoUninitialize();
    EXPECT_EQ(CoInitializeEx(nullptr, COINIT_MULTITHREADED), S_OK);
    CoUninitialize();
}

} // namespace
