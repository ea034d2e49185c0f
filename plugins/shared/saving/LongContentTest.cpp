#include "plugins/shared/saving/LongContent.h"

#include "platform/text/CodePages.h"
#include "testing/TestFiles.h"

#include <gtest/gtest.h>

namespace {

TEST(LongContent, IsTheSameInMemoryAndOnTheDisk) {
    for (const std::size_t size : {0, 1, 70'000, 1 << 20, 3'000'001}) {
        std::string bytes;
        while (bytes.size() < size)
            bytes += std::to_string(bytes.size()) + ' ';
        LongContent content;
        std::string part;
        for (std::size_t i = 0; i < bytes.size(); i += 1000)
            content.Append(std::string_view(bytes).substr(i, 1000));
        EXPECT_EQ(content.Size(), bytes.size());
        EXPECT_EQ(content.Bytes(), bytes);
        content.ForEachBlock(size / 3, size / 2, [&](std::string_view block) { return part += block, true; });
        EXPECT_EQ(part, bytes.substr(size / 3, size / 2 - size / 3));

        const std::wstring path = Platform::FromUtf8(Testing::WriteScratchFile("long", bytes + '.').native());
        EXPECT_FALSE(content.IsIn(path));
        ASSERT_TRUE(content.Replace(path));
        EXPECT_TRUE(content.IsIn(path));
        EXPECT_EQ(LongContent::Read(path)->Bytes(), bytes);
        if (!bytes.empty()) {
            bytes.back() = '!';
            Testing::WriteScratchFile("long", bytes);
            EXPECT_FALSE(content.IsIn(path));
        }
        content.Cut(size / 2);
        content.Append("!");
        EXPECT_EQ(content.Bytes(), bytes.substr(0, size / 2) + '!');
    }
}

} // namespace
