#include "chm/ChmFile.h"
#include "chm/ChmWriter.h"
#include "core/text/Conversion.h"
#include "testing/Damage.h"
#include "testing/ErrorOf.h"
#include "testing/TestFiles.h"

#include <gmock/gmock.h>

#include <cstring>

using namespace std::string_literals;

namespace {

ChmFile Open(std::string image) {
    return ChmFile(std::make_shared<std::string>(std::move(image)));
}

/// Made by Free Pascal's chmcmd, with byte 40 set to 0x11: "start.htm", which is the default page, and "second.htm".
std::string CompressedFile() {
    return Testing::ReadBytes(Testing::SourcePath("chm/testing/compressed.chm"));
}

std::string FileOfPages(int count) {
    ChmWriter writer(L"Статьи/1.html");
    for (int page = 0; page < count; ++page)
        writer.Add(L"Статьи/" + IntToWString(page) + L".html", std::string(page, 'a' + page % 26));
    return writer.Write();
}

TEST(Chm, EntriesOfManyChunksReadBackWhateverTheirCase) {
    ChmFile file = Open(FileOfPages(1000));
    EXPECT_EQ(file.GetDefaultPage(), L"Статьи/1.html");
    for (int page = 0; page < 1000; ++page)
        ASSERT_EQ(file.Read(L"/стаТЬИ/" + IntToWString(page) + L".HTML"), std::string(page, 'a' + page % 26));
    EXPECT_EQ(file.Read(L"/Статьи/1000.html"), std::nullopt);
}

TEST(Chm, TheWriterLaysOutTheBytesAsWorkedOutByHand) {
    ChmWriter writer(L"a");
    writer.Add(L"a", std::string(200, 'x'));
    EXPECT_THROW(writer.Add(L"/A", ""), std::invalid_argument);
    const std::string bytes = writer.Write();

    EXPECT_EQ(bytes.substr(0, 12), "ITSF\3\0\0\0\x60\0\0\0"s);
    EXPECT_EQ(bytes.substr(0x18, 32), CompressedFile().substr(0x18, 32));
    EXPECT_EQ(bytes.substr(0x58, 8), "\xCC\x10\0\0\0\0\0\0"s) << "where the content begins";
    EXPECT_EQ(bytes.substr(0x68, 8), "\x9E\x11\0\0\0\0\0\0"s) << "the file's size";
    EXPECT_EQ(bytes.substr(0xCC, 8), "PMGL\xD9\x0F\0\0"s);
    EXPECT_EQ(bytes.substr(0xE0, 19), "\x08/#SYSTEM\0\0\x0A\x02/a\0\x0A\x81\x48"s);
    EXPECT_EQ(bytes.substr(0x10CA), "\2\0\3\0\0\0\2\0\2\0a\0"s.append(200, 'x'));
}

TEST(Chm, ReadsACompressedFileOfAnotherMaker) {
    ChmFile file = Open(CompressedFile());
    EXPECT_EQ(file.GetDefaultPage(), L"start.htm");
    EXPECT_EQ(file.Read(L"/second.htm"), "<p>second</p>");

    const std::wstring page = DecodeHelpText(file.Read(L"/start.htm").value());
    EXPECT_EQ(page.size(), 4647u);
    EXPECT_TRUE(page.ends_with(L"<p>Сжатая страница.</p></body></html>"));
}

TEST(Chm, TextIsUtf8OrElseCodePage1251) {
    for (const char* bytes : {"Ёж", "\xEF\xBB\xBFЁж", "\xA8\xE6"})
        EXPECT_EQ(DecodeHelpText(bytes), L"Ёж");
}

TEST(Chm, RefusesForeignFilesCutEntriesAndHugeOnes) {
    EXPECT_THROW(Open(""), std::runtime_error);
    EXPECT_THROW(Open(std::string(5000, 'x')), std::runtime_error);

    ChmWriter writer(L"a");
    writer.Add(L"huge", std::string(ChmFile::kLargestEntry + 1, 'x'));
    writer.Add(L"last", "some text");
    std::string bytes = writer.Write();
    bytes.pop_back();
    ChmFile file = Open(bytes);
    EXPECT_THROW(file.Read(L"/huge"), std::runtime_error);
    EXPECT_THROW(file.Read(L"/last"), std::runtime_error);
    EXPECT_EQ(file.GetDefaultPage(), L"a");
}

TEST(Chm, RefusesADirectoryThatWouldFillTheMemory) {
    const auto withChunks = [](std::uint32_t count) {
        constexpr std::size_t kLastChunk = 0x9C, kChunkCount = 0xA4, kFileSize = 0x68, kFirstChunk = 0xCC;
        const std::string file = FileOfPages(100);
        std::string bytes = file.substr(0, kFirstChunk);
        for (std::uint32_t chunk = 0; chunk < count; ++chunk)
            bytes.append(file, kFirstChunk, 0x1000);

        const auto put = [&](std::size_t at, std::uint32_t number) { std::memcpy(&bytes[at], &number, sizeof number); };
        put(kLastChunk, count - 1);
        put(kChunkCount, count);
        put(kFileSize, bytes.size());
        return bytes;
    };
    EXPECT_NO_THROW(Open(withChunks(10)));
    EXPECT_THROW(Open(withChunks(8000)), std::runtime_error);
}

TEST(Chm, DamagedFilesGiveErrorsAndNothingWorse) {
    int refused = 0;
    for (const std::string& whole : {CompressedFile(), FileOfPages(200)}) {
        for (unsigned seed = 0; seed < Testing::DamageRounds(300); ++seed) {
            refused += !Testing::ErrorOf([&] {
                            ChmFile file = Open(Testing::Damaged(whole, seed));
                            file.Read(L"/" + file.GetDefaultPage());
                            file.Read(L"/second.htm");
                        }).empty();
        }
    }
    EXPECT_GT(refused, 0);
}

} // namespace
