#include "plugins/lan/directory/TCardCtr.h"

#include "plugins/lan/directory/LentControllers.h"

#include <gtest/gtest.h>

using namespace LumoLan;
using namespace VeskCore;

namespace {

class Cell final : public Object<IDirectoryViewCell, IDirectoryHTMLViewCell> {
public:
    HRESULT get_View(IDirectoryView** view) override {
        return ApiCall(view, [] { return S_FALSE; });
    }
    HRESULT Update() override { return S_OK; }
};

TEST(TCardCtr, IsItsCardsLinkWhileItIsShown) {
    LentControllers lent;
    TCardRec card;
    const TAddrTableRec addresses;
    const auto before = lent.Lend<TCardCtr>(card, addresses);
    auto now = lent.Lend<TCardCtr>(card, addresses);
    EXPECT_EQ(card.Link, now.Get());
    EXPECT_FALSE(card.Link->Visible());

    // The way back in the history of searches shows the former results.
    before.As<IDirectoryViewCellController>()->OnAttach(MakeObject<Cell>().Get());
    EXPECT_EQ(card.Link, before.Get());
    EXPECT_TRUE(card.Link->Visible());
    now = nullptr;
    EXPECT_EQ(card.Link, before.Get());
    ComPtr(before)->Terminate();
    EXPECT_FALSE(card.Link);
}

TEST(TCardCtr, FollowsOnlyLinksToWhatTheCardHas) {
    TCardRec card{.Branches = {{.Address = {0}}, {.Address = {7}}}};
    TAddrTableRec addresses;
    TNumberRec house;
    addresses.Addresses = {&house};
    const auto controller = Create<TCardCtr>(card, addresses);
    int shown = 0;
    controller->OnShowAddress = [&](const TNumberRec& number) { shown += &number == &house; };
    for (const wchar_t* target : {L"lumolan_address0", L"lumolan_address1", L"lumolan_address2", L"lumolan_address",
                                  L"lumolan_address-1", L"lumolan_website2", L"lumolan_emailto2", L"", L"0"})
        EXPECT_EQ(controller->OnLink(Bstr(target).Get()), S_OK) << target;
    EXPECT_EQ(shown, 1);
}

TEST(TCardCtr, DoesNothingOnceTheDirectoryHasEnded) {
    int events = 0;
    ComPtr<TCardCtr> controller;
    {
        TCardRec card;
        const TAddrTableRec addresses;
        LentControllers lent;
        controller = lent.Lend<TCardCtr>(card, addresses);
        controller->OnHide = controller->OnExpand = controller->OnShowMap = [&](TCardRec&) { ++events; };
        controller.As<IDirectoryViewCellController>()->OnAttach(MakeObject<Cell>().Get());
        EXPECT_EQ(controller->Expand(), S_OK);
        EXPECT_EQ(events, 1);
    }
    Bstr html;
    EXPECT_EQ(controller->MakeContent(html.Receive()), S_FALSE);
    EXPECT_EQ(controller->Collapse(), S_OK);
    EXPECT_EQ(controller->Expand(), S_OK);
    EXPECT_EQ(controller->OnLink(Bstr(L"lumolan_showmap").Get()), S_OK);
    EXPECT_EQ(controller.As<IDirectoryViewCellController>()->OnDetach(), S_OK);
    EXPECT_EQ(events, 1);
}

} // namespace
