#include "core/text/Conversion.h"
#include "map/ui/testing/TestBlock.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::ThrowsMessage;

namespace {

/// "+name", "-name" and "name=state"; the root is "root".
struct Recorder final : IMapInfoLayerDataTreeNotifyHandler {
    static std::string NameOf(const LegendItemPtr& item) {
        return item->GetParent() ? WideToAnsi(item->GetCaption()) : "root";
    }

    void OnStateChanged(const LegendItemPtr& item, LegendState state) override {
        constexpr const char* kStates[] = {"=on", "=off", "=mixed"};
        heard.push_back(NameOf(item) + kStates[static_cast<int>(state)]);
    }
    void OnItemAdded(const LegendItemPtr& item, LegendState, const LegendItemPtr&) override {
        heard.push_back("+" + NameOf(item));
    }
    void OnItemRemoved(const LegendItemPtr& item) override { heard.push_back("-" + NameOf(item)); }

    std::vector<std::string> heard;
};

struct LegendTree : testing::Test {
    LegendTree() {
        legend.RegisterNotifyHandler(std::make_shared<Recorder>());
        legend.RegisterNotifyHandler(recorder);
    }

    /// Since the last call, with an idle turn.
    std::vector<std::string> Heard() {
        loop.OnIdle();
        return std::exchange(recorder->heard, {});
    }

    VeskMessageLoopImitation loop;
    MapInfoLayerDataTree legend{loop};
    std::shared_ptr<Recorder> recorder = std::make_shared<Recorder>();
    ComPtr<TestBlock> group = MakeObject<TestBlock>(L"group");
    ComPtr<TestBlock> a = MakeObject<TestBlock>(L"a", group);
    ComPtr<TestBlock> b = MakeObject<TestBlock>(L"b", group);
};

} // namespace

TEST_F(LegendTree, GroupsComeWithTheirFirstBlockAndGoWithTheirLast) {
    const LegendItemPtr first = a->AddTo(legend), second = b->AddTo(legend);
    EXPECT_EQ(a->AddTo(legend), first);
    EXPECT_THAT(Heard(), ElementsAre("+root", "+group", "+a", "+b"));
    EXPECT_THAT(WideToAnsi(legend.GetRoot()->GetPlacementKey()),
                testing::MatchesRegex("[0-9]{4}PrivilegeRootLayer:[0-9]{4}"));

    legend.RemoveNode(first);
    legend.RemoveNode(second);
    EXPECT_THAT(Heard(), ElementsAre("-a", "-b", "-group", "-root"));
    EXPECT_ANY_THROW(legend.GetState(*first));

    first->SetVisibleState(LegendState::Off);
    EXPECT_TRUE(a->visible) << "a removed item has let go of its callback";
}

TEST_F(LegendTree, WhatAListenerAddsToAGroupThatGoesBringsItBack) {
    struct Adder final : IMapInfoLayerDataTreeNotifyHandler {
        void OnStateChanged(const LegendItemPtr&, LegendState) override {}
        void OnItemAdded(const LegendItemPtr&, LegendState, const LegendItemPtr&) override {}
        void OnItemRemoved(const LegendItemPtr& item) override {
            if (item->GetCaption() == L"group")
                add();
        }
        std::function<void()> add;
    };
    const auto adder = std::make_shared<Adder>();
    adder->add = [this] { b->AddTo(legend); };
    legend.RegisterNotifyHandler(adder);

    legend.RemoveNode(a->AddTo(legend));
    EXPECT_THAT(Heard(), ElementsAre("+root", "+group", "+a", "-a", "-group", "+group", "+b"));
}

TEST_F(LegendTree, StatesFollowTheBlocksAndAMixedGroupIsSwitchedOn) {
    const LegendId groupId = a->AddTo(legend)->GetParent()->GetId();
    b->AddTo(legend);
    Heard();

    a->visible = false;
    EXPECT_THAT(Heard(), ElementsAre("a=off", "group=mixed", "root=mixed"));
    EXPECT_THAT(Heard(), IsEmpty());

    legend.ToggleState(groupId);
    EXPECT_THAT(Heard(), ElementsAre("a=on", "group=on", "root=on"));
    legend.ToggleState(groupId);
    EXPECT_THAT(Heard(), ElementsAre("a=off", "b=off", "group=off", "root=off"));
}

TEST_F(LegendTree, ABlockIsToldOnceOfEachChange) {
    const LegendItemPtr item = a->AddTo(legend);
    Heard();

    // By a click in the tree, by one in the popup, and by itself.
    legend.ToggleState(item->GetId());
    EXPECT_THAT(Heard(), testing::Contains("a=off"));
    EXPECT_EQ(std::exchange(a->timesTold, 0), 1);
    item->SetVisibleState(LegendState::On);
    EXPECT_THAT(Heard(), testing::Contains("a=on"));
    EXPECT_EQ(std::exchange(a->timesTold, 0), 1);
    a->visible = false;
    EXPECT_THAT(Heard(), testing::Contains("a=off"));
    EXPECT_EQ(a->timesTold, 1);
}

TEST_F(LegendTree, AGroupBecomesABlockAndAGroupAgain) {
    const LegendItemPtr item = a->AddTo(legend)->GetParent();
    group->visible = false;
    EXPECT_EQ(group->AddTo(legend), item);
    EXPECT_THAT(Heard(), ElementsAre("+root", "+group", "+a", "group=mixed", "root=mixed"));

    legend.RemoveNode(item);
    EXPECT_FALSE(item->IsBlock());
    EXPECT_THAT(Heard(), ElementsAre("group=on", "root=on"));
}

TEST_F(LegendTree, WhatAsksToBeHiddenShowsOnlyWhileSomethingUnderItDoes) {
    const auto outer = MakeObject<TestBlock>(L"outer", group, true),
               inner = MakeObject<TestBlock>(L"inner", outer, true);
    inner->AddTo(legend);
    EXPECT_THAT(Heard(), ElementsAre("+root", "+group"));

    const auto leaf = MakeObject<TestBlock>(L"leaf", inner);
    const LegendItemPtr item = leaf->AddTo(legend);
    EXPECT_THAT(Heard(), ElementsAre("+outer", "+inner", "+leaf"));
    legend.RemoveNode(item);
    EXPECT_THAT(Heard(), ElementsAre("-leaf", "-inner", "-outer"));
}

TEST_F(LegendTree, RefusesBadBlocksWithoutAChange) {
    const auto refuses = [&](IUnknown* block, const char* reason) {
        EXPECT_THAT([&] { legend.AddNode(legend.GetRoot(), block, nullptr, true); },
                    ThrowsMessage<std::exception>(HasSubstr(reason)));
    };
    refuses(MakeObject<TestBlock>(L"child", MakeObject<TestBlock>(L""))->Unknown(), "caption is required");
    refuses(VeskUtil::MakeProxyCommand([] {}, L"Tag", L"Caption").Get(), "without IControlPlacement");

    group->parent = a;
    refuses(b->Unknown(), "cyclic references found");
    group->parent = nullptr;

    ComPtr<TestBlock> deepest = group;
    for (int ancestors = 1; ancestors <= 100; ++ancestors)
        deepest = MakeObject<TestBlock>(L"deep", deepest);
    refuses(deepest->Unknown(), "cyclic references found");
    EXPECT_THAT(Heard(), IsEmpty());
    EXPECT_TRUE(deepest->parent->AddTo(legend));
}
