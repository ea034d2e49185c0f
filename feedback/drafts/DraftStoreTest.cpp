#include "feedback/drafts/DraftStore.h"

#include "core/registry/SettingsKeys.h"
#include "testing/FreshProcess.h"

#include <gmock/gmock.h>

#include <csignal>
#include <sys/resource.h>

using Feedback::DraftStore;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

void LetFilesGrowTo(rlim_t size) {
    const rlimit limit{size, RLIM_INFINITY};
    setrlimit(RLIMIT_FSIZE, &limit);
}

TEST(DraftStore, WhatTheSettingsCannotTakeNowCountsAsWritten) {
    Testing::InFreshProcess([] {
        signal(SIGXFSZ, SIG_IGN);
        DraftStore& store = DraftStore::Get();
        const DraftStore::Place sent{L"Ольховец", L"card 1"}, kept{L"Ольховец", L"card 2"};
        EXPECT_TRUE(store.Replace(sent, L"", L"до"));
        EXPECT_FALSE(store.Replace(sent, L"", L"другое"));

        LetFilesGrowTo(1);
        EXPECT_TRUE(store.Replace(sent, L"до", L"Не отвечает"));
        EXPECT_TRUE(store.Replace(kept, L"", L"Дом снесён"));
        EXPECT_EQ(store.Load(sent), L"Не отвечает");
        EXPECT_THAT(store.GetNames(sent.city), ElementsAre(sent.name, kept.name));
        EXPECT_TRUE(store.Replace(sent, L"Не отвечает", L""));
        EXPECT_EQ(store.Load(sent), L"");
        EXPECT_THAT(store.GetNames(sent.city), ElementsAre(kept.name));
        EXPECT_THAT(store.GetNames(L"Заречье"), IsEmpty());

        LetFilesGrowTo(RLIM_INFINITY);
        EXPECT_TRUE(store.Replace({L"Заречье", L"card 3"}, L"", L"x"));
        const auto settings = VeskCommon::OpenSettingsKeyRead(L"Common\\Feedback\\Drafts\\" + sent.city);
        EXPECT_EQ(settings->GetString(sent.name, L"gone"), L"gone");
        EXPECT_EQ(settings->GetString(kept.name), L"Дом снесён");
    });
}

} // namespace
