#include "plugins/layers/Server.h"

#include "api/idl/Directory.h"
#include "api/util/ApiCall.h"
#include "platform/objects/GlobalInterfaceTable.h"
#include "platform/objects/Object.h"
#include "platform/windows/TestDrive.h"
#include "platform/windows/WindowObject.h"
#include "plugins/layers/LumoLayer.h"

#include <gtest/gtest.h>

using namespace LumoLayer;

namespace {

ComPtr<IUnknown> MakePage() {
    ComPtr<IClassFactory> factory;
    ThrowIfFailed(DllGetClassObject(CLSID_LayerPage, IClassFactory::kIid, reinterpret_cast<void**>(factory.Receive())));
    ComPtr<IUnknown> page;
    ThrowIfFailed(factory->CreateInstance(nullptr, IUnknown::kIid, reinterpret_cast<void**>(page.Receive())));
    return page;
}

TEST(Server, EntersItsClassForTheUser) {
    CLSID clsid;
    EXPECT_EQ(DllRegisterServer(), S_OK);
    EXPECT_EQ(CLSIDFromProgID(L"LumoLayer.LayerPage", &clsid), S_OK);
    EXPECT_EQ(clsid, CLSID_LayerPage);
    EXPECT_EQ(DllUnregisterServer(), S_OK);
    EXPECT_NE(CLSIDFromProgID(L"LumoLayer.LayerPage", &clsid), S_OK);
}

TEST(LayerPage, KeepsItsPropertiesByNumber) {
    constexpr DISPID kCaption = -518, kSnapBuffer = 214, kExplicitWidth = 223;
    const auto page = MakePage().As<ILayerPage>();
    const auto put = [&](DISPID property, const VARIANT& value) {
        return page->Invoke(property, std::span(&value, 1), nullptr);
    };
    const auto get = [&](DISPID property) {
        Variant value;
        EXPECT_EQ(page->Invoke(property, {}, value.Receive()), S_OK);
        return value;
    };

    EXPECT_EQ(get(kCaption).AsText(), L"LayerPage");
    EXPECT_EQ(put(kCaption, Variant(L"Слои")), S_OK);
    EXPECT_EQ(get(kCaption).AsText(), L"Слои");
    // It stays a number.
    EXPECT_EQ(put(kSnapBuffer, Variant(L"25")), S_OK);
    EXPECT_EQ(get(kSnapBuffer).vt, VT_I4);
    EXPECT_EQ(get(kSnapBuffer).lVal, 25);
    EXPECT_EQ(put(kSnapBuffer, Variant(L"x")), DISP_E_TYPEMISMATCH);

    EXPECT_EQ(put(kExplicitWidth, Variant(LONG{1})), DISP_E_MEMBERNOTFOUND);
    EXPECT_EQ(get(kExplicitWidth).lVal, 305);
    EXPECT_EQ(put(1, Variant(LONG{1})), DISP_E_MEMBERNOTFOUND);
}

TEST(LayerPage, IsReadAndSetFromAnotherThread) {
    constexpr DISPID kCaption = -518;
    IGlobalInterfaceTable& table = Platform::GlobalInterfaceTable();
    TestDrive drive;
    WindowThread thread;
    DWORD cookie = 0;
    thread.Run([&] { table.RegisterInterfaceInGlobal(MakePage().Get(), ILayerPage::kIid, &cookie); });

    ComPtr<ILayerPage> page;
    ASSERT_EQ(table.GetInterfaceFromGlobal(cookie, ILayerPage::kIid, reinterpret_cast<void**>(page.Receive())), S_OK);
    const Variant text(L"Слои");
    EXPECT_EQ(page->Invoke(kCaption, std::span<const VARIANT>(&static_cast<const VARIANT&>(text), 1), nullptr), S_OK);
    Variant caption;
    EXPECT_EQ(page->Invoke(kCaption, {}, caption.Receive()), S_OK);
    EXPECT_EQ(caption.AsText(), L"Слои");
    page = nullptr;
    thread.Run([&] { table.RevokeInterfaceFromGlobal(cookie); });
}

TEST(LayerPage, TellsItsSinksOfTheWindow) {
    struct Sink final : Object<ILayerPageEventsSink> {
        void OnCreate() override { heard += "create "; }
        void OnDestroy() override { heard += "destroy "; }
        std::string heard;
    };
    ComPtr<IUnknown> page = MakePage();
    const auto sink = MakeObject<Sink>();
    DWORD cookie = 0;
    ASSERT_EQ(AtlAdvise(page.Get(), sink.Get(), ILayerPageEvents::kIid, &cookie), S_OK);

    const CallbackWindow parent(DefWindowProcW);
    const HWND window = Ask(page.As<VeskCore::ICustomPageControl>(), &VeskCore::ICustomPageControl::CreateControlWindow,
                            parent.Handle());
    EXPECT_EQ(GetParent(window), parent.Handle());
    DestroyWindow(window);
    EXPECT_EQ(sink->heard, "create destroy ");
}

} // namespace
