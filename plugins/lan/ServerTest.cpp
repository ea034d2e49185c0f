#include "plugins/lan/Server.h"

#include "api/util/ApiCall.h"
#include "platform/settings/Registry.h"
#include "plugins/lan/LumoLan.h"

#include <gtest/gtest.h>

using namespace LumoLan;

namespace {

bool IsRegistered() {
    CLSID clsid;
    return CLSIDFromProgID(L"LumoLan.EventHandler", &clsid) == S_OK && clsid == CLSID_EventHandler;
}

TEST(Server, EntersItsClassForTheUser) {
    EXPECT_EQ(DllRegisterServer(), S_OK);
    EXPECT_TRUE(IsRegistered());
    EXPECT_EQ(DllUnregisterServer(), S_OK);
    EXPECT_FALSE(IsRegistered());
}

TEST(Server, MakesHandlersThatBelongToNoCity) {
    ComPtr<IClassFactory> factory;
    void** const result = reinterpret_cast<void**>(factory.Receive());
    EXPECT_EQ(DllGetClassObject(IEventHandler::kIid, IClassFactory::kIid, result), CLASS_E_CLASSNOTAVAILABLE);
    ASSERT_EQ(DllGetClassObject(CLSID_EventHandler, IClassFactory::kIid, result), S_OK);
    EXPECT_EQ(DllCanUnloadNow(), S_FALSE);

    ComPtr<IEventHandler> handler;
    ASSERT_EQ(factory->CreateInstance(nullptr, IEventHandler::kIid, reinterpret_cast<void**>(handler.Receive())), S_OK);
    EXPECT_EQ(handler->ShowCardByOneCardFile(Bstr(L"network.xml").Get()), E_INVALIDARG);

    handler = nullptr;
    factory = nullptr;
    EXPECT_EQ(DllCanUnloadNow(), S_OK);
}

} // namespace
