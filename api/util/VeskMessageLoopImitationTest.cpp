#include "api/util/VeskMessageLoopImitation.h"

#include <gtest/gtest.h>

namespace {

class MessageLoopTest : public testing::Test {
protected:
    /// Notes its letter when called, and then does what it was told to.
    struct Listener : CMessageFilter, CIdleHandler {
        Listener(MessageLoopTest& test, char letter) : test(test), letter(letter) {
            test.m_loop->AddMessageFilter(this);
            test.m_loop->AddIdleHandler(this);
        }

        BOOL PreTranslateMessage(MSG*) override { return OnIdle(); }

        BOOL OnIdle() override {
            test.m_calls += letter;
            if (work)
                work();
            return answer;
        }

        MessageLoopTest& test;
        char letter;
        BOOL answer = FALSE;
        std::function<void()> work;
    };

    std::string Filter() {
        MSG message{};
        const BOOL handled = m_loop->PreTranslateMessage(&message);
        return std::exchange(m_calls, {}) + (handled ? "!" : "");
    }

    std::string Idle() {
        EXPECT_FALSE(m_loop->OnIdle());
        return std::exchange(m_calls, {});
    }

    std::unique_ptr<VeskMessageLoopImitation> m_loop = std::make_unique<VeskMessageLoopImitation>();
    std::string m_calls;
    Listener m_a{*this, 'a'}, m_b{*this, 'b'}, m_c{*this, 'c'}, m_d{*this, 'd'};
};

TEST_F(MessageLoopTest, TheNewestFilterIsAskedFirstAndEveryIdleHandlerIsCalled) {
    EXPECT_EQ(Filter(), "dcba");
    m_a.answer = m_c.answer = TRUE;
    EXPECT_EQ(Filter(), "dc!");

    m_loop->AddIdleHandler(nullptr);
    m_loop->AddIdleHandler(&m_a);
    EXPECT_EQ(Idle(), "abcda");
    EXPECT_TRUE(m_loop->RemoveIdleHandler(&m_a));
    EXPECT_EQ(Idle(), "bcda");
    EXPECT_FALSE(m_loop->RemoveMessageFilter(nullptr));
}

TEST_F(MessageLoopTest, NobodyIsSkippedOrCalledAfterRemoval) {
    m_a.work = [&] { m_loop->RemoveIdleHandler(&m_a), m_loop->RemoveIdleHandler(&m_c); };
    m_b.work = [&] { m_loop->AddIdleHandler(&m_c); };
    EXPECT_EQ(Idle(), "abd");

    m_d.work = [&] { m_loop->RemoveMessageFilter(&m_d), m_loop->RemoveMessageFilter(&m_b); };
    EXPECT_EQ(Filter(), "dca");
}

TEST_F(MessageLoopTest, AHandlerMayEndTheLoop) {
    m_b.work = [&] { m_loop.reset(); };
    EXPECT_EQ(Idle(), "ab");
}

} // namespace
