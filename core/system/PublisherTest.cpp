#include "core/system/Publisher.h"

#include <gtest/gtest.h>
#include <sstream>

namespace {

Publisher Read(const std::string& text) {
    std::istringstream file(text);
    return ReadPublisher(file);
}

TEST(Publisher, IsReadFromItsFile) {
    const Publisher publisher = Read("# feedback_host = nobody\n"
                                     "update_servers = http://a.example/ver3/  http://б.example:8080\r\n"
                                     "feedback_host=f.example:81\n"
                                     "plugins_page =\n"
                                     "private_key = /secret\n"
                                     "-----BEGIN PUBLIC KEY-----\nMIGd\nMA0G\n-----END PUBLIC KEY-----\n");
    EXPECT_EQ(publisher.updateServers, (std::vector<std::wstring>{L"http://a.example/ver3", L"http://б.example:8080"}));
    EXPECT_EQ(publisher.feedbackHost, L"f.example:81");
    EXPECT_EQ(publisher.pluginsPage, Publisher().pluginsPage);
    EXPECT_EQ(publisher.packageKey, "30819D300D06");
}

TEST(Publisher, WhatItDoesNotKnowIsToldAndPassedOver) {
    const Publisher publisher = Read("\xEF\xBB\xBF"
                                     "feedback_host = f.example\r\n\r\n"
                                     "  # comment = x\r\n"
                                     "update_server = http://a.example/ver3\r\n"
                                     "newer =\n"
                                     "update_servers\n"
                                     "plugins_page: p.example\n");
    EXPECT_EQ(publisher.feedbackHost, L"f.example");
    EXPECT_TRUE(publisher.updateServers.empty());
    EXPECT_EQ(publisher.unknownNames, (std::vector<std::string>{"update_server", "newer", "plugins_page: p.example"}));
}

TEST(Publisher, WhoNamesNoKeyTrustsNobody) {
    const Publisher nobody = Read("");
    EXPECT_EQ(nobody.packageKey, "");
    EXPECT_TRUE(nobody.updateServers.empty());
    EXPECT_FALSE(GetPublisher().updateServers.empty());
}

} // namespace
