#include "api/util/ApiCall.h"

#include "api/idl/Commands.h"
#include "api/util/Wrappers.h"

#include <gtest/gtest.h>

using namespace VeskCore;

namespace {

TEST(ApiCall, OnlyARefusalChoosesItsResultCode) {
    EXPECT_EQ(ApiCall([] {}), S_OK);
    EXPECT_EQ(ApiCall([] { return S_FALSE; }), S_FALSE);
    EXPECT_EQ(ApiCall([] { RequireArgument(false); }), E_INVALIDARG);
    EXPECT_EQ(ApiCall([] { ThrowIfFailed(E_INVALIDARG); }), E_FAIL);
    EXPECT_EQ(ApiCall([] { throw std::bad_alloc(); }), E_FAIL);
    EXPECT_EQ(ApiCall([] { throw 1; }), E_FAIL);
}

TEST(ApiCall, ChecksAndClearsTheResultBeforeTheBodyRuns) {
    const auto refuse = []() -> LONG { RefuseCall(E_NOTIMPL); };
    LONG number = 7;
    EXPECT_EQ(ApiResult(static_cast<LONG*>(nullptr), refuse), E_POINTER);
    EXPECT_EQ(ApiResult(&number, refuse), E_NOTIMPL);
    EXPECT_EQ(number, 0);

    VARIANT_BOOL flag = 0;
    EXPECT_EQ(ApiResult(&flag, [] { return true; }), S_OK);
    EXPECT_EQ(flag, VARIANT_TRUE);
    EXPECT_EQ(ApiResult(&flag, [] { return std::optional<bool>(); }), S_FALSE);
    EXPECT_EQ(flag, VARIANT_FALSE);
}

struct Shelf {
    std::wstring code = L"1:2";
};

template <template <class...> class Base>
class ShelfObject final : public Base<Shelf, IControlPlacement> {
public:
    HRESULT get_PlacementCode(BSTR* code) override {
        return ApiResult(code, [&] { return this->GetContent().code; });
    }
};

HRESULT Probe(const ComPtr<IControlPlacement>& wrapper) {
    return wrapper->get_PlacementCode(Bstr().Receive());
}

TEST(ApiCall, ATextOfOneZeroIsEmpty) {
    Shelf shelf{.code = std::wstring(1, L'\0')};
    WrapperContentBase<Shelf, ShelfObject<WrapperCOMBase>> content(shelf);
    EXPECT_EQ(Ask(content.GetWrapper(), &IControlPlacement::get_PlacementCode), L"");
}

TEST(Wrappers, ASharedWrapperOutlivesItsContentAndThenFails) {
    Shelf shelf;
    auto content = std::make_unique<WrapperContentBase<Shelf, ShelfObject<WrapperCOMBase>>>(shelf);
    EXPECT_EQ(content->FindWrapper(), nullptr);
    const ComPtr<IControlPlacement> wrapper = content->GetWrapper();
    EXPECT_EQ(content->GetWrapper(), wrapper.Get());
    EXPECT_EQ(Ask(wrapper, &IControlPlacement::get_PlacementCode), L"1:2");

    content.reset();
    EXPECT_EQ(Probe(wrapper), E_FAIL);
    EXPECT_EQ(wrapper->get_PlacementCode(nullptr), E_POINTER);
    EXPECT_THROW(Ask(wrapper, &IControlPlacement::get_PlacementCode), _com_error);
}

TEST(Wrappers, EachClientHasItsOwnWrapperWhileItHoldsIt) {
    Shelf shelf;
    MultiWrappedContentBase<Shelf, ShelfObject<MultiWrapperCOMBase>> content(shelf);
    const ClientIdentityPtr one = std::make_shared<COMClientInternal>(), other = std::make_shared<COMClientInternal>();

    const auto first = content.GetWrapper(one);
    auto second = content.GetWrapper(other);
    EXPECT_NE(first, second);
    EXPECT_EQ(content.GetWrapper(one), first);
    EXPECT_EQ(second->GetIdentity(), other);

    const ULONG objects = Platform::ModuleLock::Count();
    second = nullptr;
    EXPECT_EQ(Platform::ModuleLock::Count(), objects - 1);
    EXPECT_EQ(content.GetLiveWrappers().size(), 1u);
    EXPECT_EQ(Probe(content.GetWrapper(other)), S_OK);

    content.DisconnectAll();
    EXPECT_EQ(Probe(first), E_FAIL);
    EXPECT_FALSE(content.GetWrapper(one));
}

TEST(ClientIdentity, APluginIsNamedInItsPrompt) {
    EXPECT_EQ(COMClientPlugin(L"Заметки").GetProxyAuthPrompt(),
              L"Введите логин и пароль для подключения модуля «Заметки» к интернету.");
    EXPECT_EQ(COMClientInternal().GetProxyAuthPrompt(), L"Введите логин и пароль для подключения Velm к интернету.");
}

} // namespace
