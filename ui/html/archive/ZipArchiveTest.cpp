#include "ui/html/archive/ZipArchive.h"

#include "testing/Damage.h"
#include "ui/html/archive/ZipArchivePathAdapter.h"

#include <gmock/gmock.h>

using namespace HtmlUi;
using namespace std::string_literals;

namespace {

/// "aaaaaaaaaaa" as raw DEFLATE data.
const std::string kDeflated = "\x4B\x4C\x84\x03\x00"s;
const std::string kDescriptor = "PK\7\10" + std::string(12, '\0');
const std::string kDirectory = "PK\1\2" + std::string(24, '\0') + "\1\0\1\0\1\0"s + std::string(12, '\0') + "nec" +
                               "PK\5\6" + std::string(16, '\0') + "\2\0cc"s;

std::string Entry(const std::string& name, const std::string& data, char method = 0) {
    std::string header = "PK\3\4" + std::string(26, '\0');
    header[8] = method;
    header[18] = static_cast<char>(data.size());
    header[26] = static_cast<char>(name.size());
    header[28] = 2;
    return header + name + "xx" + data;
}

struct City final : IUiArchiveOwner {
    explicit City(std::string bytes) : archive(std::move(bytes)) {}
    ZipArchive& GetUiArchive() override { return archive; }
    ZipArchive archive;
};

TEST(ZipArchive, ReadsArchivesLaidEndToEnd) {
    const ZipArchive archive(Entry("a/б.txt", "old") + kDescriptor + Entry("packed", kDeflated, 9) +
                             Entry("dir/", "x") + kDirectory + Entry("a\\б.txt", "new") + "junk" + Entry("lost", "x"));
    const std::pair<const wchar_t*, const char*> cases[] = {
        {L"a/б.txt", "new"}, {L"a//б.txt", "new"},       {L"a\\б.txt", "new"}, {L"a///б.txt", ""},
        {L"A/б.txt", ""},    {L"packed", "aaaaaaaaaaa"}, {L"dir/", ""},        {L"lost", ""},
    };
    for (const auto& [path, data] : cases)
        EXPECT_EQ(archive.Get(path), data) << path;
}

TEST(ZipArchive, DamagedArchivesAreNeverReadPastTheirEnd) {
    const std::string sound = Entry("common/a", "12345") + kDescriptor + Entry("common/b", kDeflated, 8) + kDirectory;
    EXPECT_EQ(ZipArchive(sound.substr(0, 43)).Get(L"common/a"), "123");

    const auto read = [](const std::string& bytes) {
        // Of the exact size, so that the sanitizer sees a read beyond it.
        const std::vector<char> exact(bytes.begin(), bytes.end());
        ZipArchive archive(exact.data(), exact.size());
        return archive.GetAdapter(L"")->Read(L"a") + archive.GetAdapter(L"")->Read(L"b");
    };
    for (std::size_t size = 0; size <= sound.size(); ++size)
        EXPECT_THAT("12345aaaaaaaaaaa", testing::StartsWith(read(sound.substr(0, size))));
    for (unsigned seed = 0; seed < Testing::DamageRounds(500); ++seed)
        EXPECT_NO_THROW(read(Testing::Damaged(sound, seed)));
}

TEST(ZipArchive, TheCityGoesBeforeTheProgramAndTheLanguageBeforeCommon) {
    ZipArchive builtIn(Entry("ru/F/a", "program ru") + Entry("ru/F/b", "program ru") + Entry("common/F/b", "program") +
                       Entry("common/F/c", "program") + Entry("common/F/rub.html", "rubrics"));
    City city(Entry("common/F/a", "city") + Entry("ru/F/c", "\xFF\xFF", 8) + Entry("ru/F/d", "\xEF\xBB\xBFгород") +
              Entry("common/F/d", "city"));
    const auto adapter = builtIn.GetAdapter(L"F/", &city);
    EXPECT_EQ(adapter, builtIn.GetAdapter(L"F/", &city));
    EXPECT_EQ(adapter->Read(L"a"), "city");
    EXPECT_EQ(adapter->Read(L"b"), "program ru");
    EXPECT_EQ(adapter->Read(L"c"), "program");
    EXPECT_EQ(adapter->ReadWideText(L"d"), L"город");
    EXPECT_EQ(builtIn.GetAdapter(L"F/")->Read(L"a"), "program ru");

    EXPECT_EQ(adapter->ReadText(L"missing"), "");
    EXPECT_EQ(adapter->ReadPage(PageId::Rubrics), "rubrics");
    EXPECT_EQ(adapter->ReadPage(PageId::Search), "");
    EXPECT_EQ(adapter->ReadPage(static_cast<PageId>(12)), "<html><body></body></html>");
}

TEST(ZipArchive, PicturesAreReadOnceAndOutliveTheArchive) {
    auto archive = std::make_unique<ZipArchive>(Entry("common/p.png", "bytes") + Entry("common/q.png", "bytes"));
    const auto images = archive->GetAdapter(L"")->Images();
    const auto picture = images->Get(L"'p.png'");
    ASSERT_TRUE(picture);
    EXPECT_EQ(picture->GetDataSize(), 5);
    EXPECT_EQ(images->Get(L"missing.png"), nullptr);
    archive.reset();
    EXPECT_EQ(images->Get(L"p.png"), picture);
    EXPECT_EQ(images->Get(L"q.png"), nullptr);
}

TEST(ZipArchive, ACityWithoutThePartHasAnEmptyArchive) {
    EXPECT_EQ(LoadBaseViewArchive([]() -> std::string { throw std::runtime_error("no part"); })->Get(L"a"), "");
}

TEST(ZipArchive, TheProgramsPagesCarryTheSharedStyle) {
    EXPECT_THAT(GetResourceArchive().Get(L"common/style_sample.html"), testing::HasSubstr(".card {"));
}

} // namespace
