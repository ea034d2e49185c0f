#include "platform/objects/Guest.h"
#include "api/idl/BaseView.h"
#include "api/idl/Commands.h"
#include "api/idl/Contexts.h"
#include "api/idl/HiddenInterfaces.h"
#include "api/idl/IRubricatorController.h"
#include "api/idl/Library.h"
#include "api/idl/Menus.h"
#include "platform/objects/Object.h"
#include "platform/objects/SafeArray.h"
#include "platform/objects/TypeLibrary.h"
#include "platform/windows/Messages.h"
#include "platform/windows/WindowObject.h"

#include <gmock/gmock.h>

namespace {

using namespace VeskCore;
using testing::ElementsAre;

/// Keeps one value, and what it is given.
struct Shelf : Object<IContextBase, IControlSet, ConnectionPointContainer> {
    HRESULT get_CustomInfo(BSTR, VARIANT* value) override { return VariantCopy(value, &kept); }
    HRESULT put_CustomInfo(BSTR, VARIANT value) override { return VariantCopy(&kept, &value); }
    HRESULT AddControl(IUnknown* control) override {
        controls.emplace_back(control);
        Platform::NoteAddition(*this, control, [this, control] { RemoveControl(control); });
        return S_OK;
    }
    HRESULT RemoveControl(IUnknown* control) override {
        return std::erase(controls, ComPtr(control)) != 0 ? S_OK : S_FALSE;
    }

    Variant kept;
    std::vector<ComPtr<IUnknown>> controls;
    CProxy_IBaseViewFrameEvents events{*this};
};

/// What a guest gives away, and throws at each call.
struct Thrower : Object<ICommandAction, IControlAppearance, BaseViewFrameEventsSink> {
    HRESULT OnCommand() override { throw std::runtime_error("no"); }
    HRESULT get_Tag(BSTR*) override { throw 5; }
    HRESULT get_Caption(BSTR* caption) override { return *caption = SysAllocString(L"Caption"), S_OK; }
    HRESULT get_Description(BSTR*) override { return E_NOTIMPL; }
    HRESULT get_Icon(IUnknown** icon) override {
        return *icon = MakeObject<Thrower>().As<ICommandAction>().Detach(), S_OK;
    }
    HRESULT Invoke(DISPID, std::span<const VARIANT>, VARIANT*) override { throw std::runtime_error("no events"); }
};

/// Claims to have every interface, and has only one.
struct Boaster : Object<VeskHidden::IRubricatorController> {
    HRESULT QueryInterface(const IID&, void** result) override {
        AddRef();
        return *result = static_cast<VeskHidden::IRubricatorController*>(this), S_OK;
    }
    HRESULT IsRubricAvailable(IDataRow*, VARIANT_BOOL*) override { throw 5; }
};

/// Of the program alone.
struct IPrivate : IUnknown {
    static constexpr IID kIid{0x5AF3D1B6};
};

/// The guest's own object, through which he is handed the program's.
struct Visitor : Object<IControlSet> {
    HRESULT AddControl(IUnknown* control) override {
        shelf = ComPtr(control).As<IContextBase>();
        return shelf ? S_OK : E_INVALIDARG;
    }
    HRESULT RemoveControl(IUnknown* control) override {
        if (onRemove)
            onRemove();
        return control == static_cast<IControlSet*>(this) ? S_OK : S_FALSE;
    }

    ComPtr<IContextBase> shelf;
    std::function<void()> onRemove;
};

class Guests : public testing::Test {
protected:
    void SetUp() override {
        Platform::AddTypeLibrary(GetTypeLibrary());
        AddHiddenInterfaces();
        visitor = MakeObject<Visitor>();
        seen = guest->ForProgram(visitor.As<IUnknown>()).As<IControlSet>();
        ASSERT_EQ(seen->AddControl(shelf.As<IUnknown>().Get()), S_OK);
    }

    /// The guest puts it on the shelf, and the program takes it from there.
    ComPtr<IUnknown> Hand(IUnknown* object) {
        EXPECT_EQ(visitor->shelf->put_CustomInfo(nullptr, Variant(object)), S_OK);
        return shelf->kept.punkVal;
    }

    std::vector<std::string> thrown;
    int threads = 0;
    std::shared_ptr<Platform::Guest> guest = std::make_shared<Platform::Guest>(
        [this](std::string_view member) { thrown.emplace_back(member); }, [this](int change) { threads += change; });
    ComPtr<Shelf> shelf = MakeObject<Shelf>();
    ComPtr<Visitor> visitor;
    ComPtr<IControlSet> seen;
};

TEST_F(Guests, WhatAGuestThrowsIsThatCallsFailure) {
    const ComPtr<IUnknown> given = Hand(MakeObject<Thrower>().As<IUnknown>().Get());
    EXPECT_EQ(given.As<ICommandAction>()->OnCommand(), E_FAIL);

    const auto appearance = given.As<IControlAppearance>();
    Bstr text;
    EXPECT_EQ(appearance->get_Tag(text.Receive()), E_FAIL);
    EXPECT_EQ(appearance->get_Caption(text.Receive()), S_OK);
    EXPECT_EQ(text.View(), L"Caption");
    EXPECT_EQ(appearance->get_Description(text.Receive()), E_NOTIMPL);

    // What he answers is as foreign as what he gave.
    ComPtr<IUnknown> icon;
    EXPECT_EQ(appearance->get_Icon(icon.Receive()), S_OK);
    EXPECT_EQ(icon.As<ICommandAction>()->OnCommand(), E_FAIL);
    EXPECT_THAT(thrown, ElementsAre("OnCommand", "get_Tag", "OnCommand"));
}

TEST_F(Guests, ObjectsComeHomeAsThemselves) {
    EXPECT_NE(visitor->shelf.Get(), shelf.As<IContextBase>().Get());
    EXPECT_EQ(Hand(visitor->shelf.Get()).As<IContextBase>().Get(), shelf.As<IContextBase>().Get());
    EXPECT_EQ(seen->RemoveControl(seen.Get()), S_OK) << "the guest gets his own object";
    EXPECT_EQ(Hand(visitor.As<IUnknown>().Get()), seen.As<IUnknown>()) << "one stand-in for one object";

    SAFEARRAY* list = SafeArrayCreateVector(VT_VARIANT, 0, 2);
    Platform::PutElement(*list, 1, Variant(visitor->shelf.Get()));
    VARIANT value{.vt = VT_ARRAY | VT_VARIANT, .parray = list};
    EXPECT_EQ(visitor->shelf->put_CustomInfo(nullptr, value), S_OK);
    EXPECT_EQ(Platform::PeekElement(*shelf->kept.parray, 1).punkVal, shelf.As<IUnknown>().Get());
    VariantClear(&value);
    shelf->kept = {};
}

TEST_F(Guests, AreOnlyCalledThroughDescribedInterfaces) {
    const ComPtr<IUnknown> boaster = Hand(MakeObject<Boaster>().Get());
    EXPECT_FALSE(boaster.As<IPrivate>());
    VARIANT_BOOL available = VARIANT_TRUE;
    EXPECT_EQ(boaster.As<VeskHidden::IRubricatorController>()->IsRubricAvailable(nullptr, &available), E_FAIL);
    EXPECT_FALSE(Platform::FindInterface(VeskHidden::IRubricatorController::kIid)) << "the bus would offer it";
}

TEST_F(Guests, TheirRunningThreadsAreCounted) {
    int others = 0;
    const auto other = std::make_shared<Platform::Guest>(nullptr, [&](int change) { others += change; });
    const auto otherVisitor = MakeObject<Visitor>();
    const auto otherSeen = other->ForProgram(otherVisitor.As<IUnknown>()).As<IControlSet>();

    // One calls the other through the program: only the innermost counts.
    visitor->onRemove = [&] {
        EXPECT_EQ(threads, 1);
        otherSeen->RemoveControl(nullptr);
        EXPECT_EQ(threads, 1);
    };
    otherVisitor->onRemove = [&] {
        EXPECT_EQ(threads, 0);
        EXPECT_EQ(others, 1);
    };
    seen->RemoveControl(nullptr);
    EXPECT_EQ(threads, 0);
    EXPECT_EQ(others, 0);
}

TEST_F(Guests, WhatTheirWindowsThrowGoesNoFurther) {
    constexpr UINT kMessage = WM_USER;
    const auto procedure = [](HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
        return message == kMessage ? throw 5 : DefWindowProcW(window, message, wParam, lParam);
    };
    std::optional<CallbackWindow> window;
    visitor->onRemove = [&] { window.emplace(procedure, WindowOptions{}); };
    seen->RemoveControl(nullptr);
    EXPECT_EQ(SendMessageW(window->Handle(), kMessage, 0, 0), 0);
    EXPECT_THAT(thrown, ElementsAre("a window's procedure"));
}

/// What a guest's code calls by a message.
struct ProgramWindow {
    std::function<void()> onMessage;
    CallbackWindow window{[this](HWND handle, UINT message, WPARAM wParam, LPARAM lParam) {
                              if (message != WM_USER)
                                  return DefWindowProcW(handle, message, wParam, lParam);
                              return onMessage(), LRESULT{7};
                          },
                          WindowOptions{}};
};

TEST_F(Guests, TheProgramsWindowsStayTheProgramsWhileAGuestCallsThem) {
    ProgramWindow called;
    std::optional<ProgramWindow> later;
    const auto other = std::make_shared<Platform::Guest>([this](std::string_view) { thrown.emplace_back("other"); });
    const auto otherVisitor = MakeObject<Visitor>();
    const auto otherSeen = other->ForProgram(otherVisitor.As<IUnknown>()).As<IControlSet>();
    otherVisitor->onRemove = [] { throw 5; };

    called.onMessage = [&] {
        EXPECT_EQ(threads, 1) << "whoever has called is held to account for a crash";
        EXPECT_EQ(otherSeen->RemoveControl(nullptr), E_FAIL);
        later.emplace().onMessage = [] { throw std::logic_error("the program's"); };
    };
    visitor->onRemove = [&] {
        EXPECT_EQ(SendMessageW(called.window.Handle(), WM_USER, 0, 0), 7);
        EXPECT_EQ(SendMessageW(later->window.Handle(), WM_USER, 0, 0), 0);
    };
    EXPECT_EQ(seen->RemoveControl(nullptr), S_FALSE) << "the guest knows nothing of it";
    EXPECT_THAT(thrown, ElementsAre("other"));

    EXPECT_THROW(Platform::ThrowKeptFailure(), std::logic_error);
    EXPECT_NO_THROW(Platform::ThrowKeptFailure());
    EXPECT_THROW(SendMessageW(later->window.Handle(), WM_USER, 0, 0), std::logic_error) << "it's the program's own";
}

TEST_F(Guests, ThrowingSinksHinderNobody) {
    const auto sink = MakeObject<Thrower>();
    DWORD cookie = 0;
    EXPECT_EQ(AtlAdvise(visitor->shelf.Get(), sink.As<ICommandAction>().Get(), _IBaseViewFrameEvents::kIid, &cookie),
              S_OK);
    shelf->events.Fire_OnAfterViewModeChange(BaseFrameViewModePrintPreview);
    EXPECT_THAT(thrown, ElementsAre("OnAfterViewModeChange"));
    EXPECT_EQ(AtlUnadvise(visitor->shelf.Get(), _IBaseViewFrameEvents::kIid, cookie), S_OK);
}

TEST_F(Guests, WhatAGuestAddsIsHisOwn) {
    const auto controls = visitor->shelf.As<IControlSet>();
    const auto command = MakeObject<Thrower>();
    {
        Platform::GuestAdditions additions(*guest);
        EXPECT_EQ(controls->AddControl(command.As<IUnknown>().Get()), S_OK);
        // The program adds something of its own meanwhile.
        EXPECT_EQ(shelf->AddControl(shelf.As<IUnknown>().Get()), S_OK);
        EXPECT_EQ(shelf->controls.size(), 2U);
    }
    EXPECT_THAT(shelf->controls, ElementsAre(shelf.As<IUnknown>()));
    shelf->controls.clear();
}

/// Makes something for its caller.
struct Maker : Object<ICommandAction> {
    HRESULT OnCommand() override {
        Platform::NoteAddition(*this, nullptr, [this] { ++takenBack; });
        return S_OK;
    }
    int takenBack = 0;
};

TEST_F(Guests, WhatIsMadeForSomebodyIsTheCallers) {
    const auto maker = MakeObject<Maker>();
    EXPECT_EQ(seen->AddControl(shelf.As<IUnknown>().Get()), S_OK);
    shelf->kept = Variant(maker.As<IUnknown>().Get());
    Variant given;
    EXPECT_EQ(visitor->shelf->get_CustomInfo(nullptr, given.Receive()), S_OK);
    Platform::Additions ofClient;
    {
        Platform::GuestAdditions additions(*guest);
        EXPECT_EQ(ComPtr(given.punkVal).As<ICommandAction>()->OnCommand(), S_OK);
        const Platform::VisitScope work({.ofClient = &ofClient});
        EXPECT_EQ(maker->OnCommand(), S_OK);
    }
    EXPECT_EQ(maker->takenBack, 1);
    EXPECT_EQ(maker->OnCommand(), S_OK) << "for the program itself";
    ofClient.TakeBack();
    EXPECT_EQ(maker->takenBack, 2);
    shelf->kept = {};
}

TEST_F(Guests, NothingStaysOfWhatFailsToBeAdded) {
    const auto addHalf = [&] {
        shelf->controls.emplace_back(seen.As<IUnknown>());
        throw std::runtime_error("no icon");
    };
    EXPECT_ANY_THROW(Platform::AddForCaller(*shelf.Get(), seen.Get(), addHalf,
                                            [&] { shelf->RemoveControl(seen.As<IUnknown>().Get()); }));
    EXPECT_TRUE(shelf->controls.empty());
}

} // namespace
