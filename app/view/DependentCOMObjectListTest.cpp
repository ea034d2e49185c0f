#include "app/view/DependentCOMObjectList.h"

#include "platform/objects/Object.h"

#include <gtest/gtest.h>

namespace {

struct Dependent : Object<Private::IDependentCOMObject> {
    explicit Dependent(std::function<void()> work) : onDisconnect(std::move(work)) {}
    void Disconnect() override { onDisconnect(); }
    std::function<void()> onDisconnect;
};

TEST(DependentCOMObjectList, DisconnectsEachObjectOnceWhateverTheOthersDo) {
    DependentCOMObjectList list;
    std::string order;
    const auto removed = MakeObject<Dependent>([&] { order += "removed "; });
    const auto last = MakeObject<Dependent>([&] { order += "last"; });
    const auto first = MakeObject<Dependent>([&] {
        order += "first ";
        list.Remove(last.Get());
        list.Add(removed.Get());
        throw std::runtime_error("failed");
    });
    for (Dependent* object : {first.Get(), removed.Get(), first.Get(), last.Get()})
        list.Add(object);
    list.Remove(removed.Get());

    list.DisconnectAll();
    list.DisconnectAll();
    EXPECT_EQ(order, "first last");
}

} // namespace
