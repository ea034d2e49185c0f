#include "core/file/FileView.h"

#include "core/text/Conversion.h"
#include "testing/ErrorOf.h"
#include "testing/TestFiles.h"

#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <sys/resource.h>
#include <thread>

using namespace Tesvil;
using Testing::ErrorOf;

namespace {

file_view ViewOf(std::string_view bytes) {
    return file_view(file_view::reader_type(AnsiToWide(Testing::WriteScratchFile("вид.bin", bytes).native())));
}

TEST(FileView, ReadsStayInsideTheWindow) {
    const file_view window(file_view(ViewOf("0123456789"), 1, 8), 2, 4);
    char bytes[10];
    EXPECT_EQ(std::string_view(bytes, window.read(1, bytes, 10)), "456");
    EXPECT_EQ(window.read(4, bytes, 1), 0u);
    EXPECT_EQ(window.read(UINT32_MAX, bytes, 1), 0u);
    EXPECT_EQ(ErrorOf([&] { read_exact(window, 99, bytes, 0); }), "");
    EXPECT_EQ(ErrorOf([&] { read_exact(window, 2, bytes, 3); }), "read beyond EOF");
    EXPECT_TRUE(has_magic(window.reader(), "012"));
    EXPECT_FALSE(has_magic(window.reader(), "013"));
}

TEST(FileView, ASubViewMustLieInItsParent) {
    const file_view parent(ViewOf("0123456789"), 2, 6);
    const std::tuple<std::uint32_t, std::uint32_t, bool> cases[] = {
        {0, 6, true}, {5, 0, true}, {6, 0, false}, {1, 6, false}, {3, UINT32_MAX - 1, false}, {UINT32_MAX, 2, false}};
    for (const auto& [offset, size, valid] : cases)
        EXPECT_EQ(ErrorOf([&] { file_view(parent, offset, size); }), valid ? "" : "invalid file view bounds") << offset;
}

TEST(FileView, AMappedRangeOutlivesTheReader) {
    const mapped_view_ptr mapped =
        file_view(ViewOf(std::string(70012, '.').replace(70001, 10, "город")), 70000, 12).map(1, 10);
    EXPECT_EQ(as_text(mapped->bytes()), "город");
}

TEST(FileView, AFileThatOthersWriteToIsReadNoMore) {
    const std::filesystem::path path = Testing::WriteScratchFile("город.bin", "сначала");
    const file_view view{file_view::reader_type(AnsiToWide(path.native()))};
    const mapped_view_ptr mapped = view.map();
    auto& file = view.reader().access();

    // Another file in its place leaves it as it was.
    std::filesystem::rename(path, path.native() + ".old");
    Testing::WriteScratchFile("город.bin", "другой");
    EXPECT_TRUE(file.is_intact());
    EXPECT_EQ(as_text(mapped->bytes()), "сначала");

    std::ofstream(path.native() + ".old", std::ios::app) << "...";
    EXPECT_FALSE(file.is_intact());
    EXPECT_EQ(as_text(mapped->bytes()), std::string(mapped->bytes().size(), '\0'));
    char byte;
    EXPECT_EQ(ErrorOf([&] { view.read(0, &byte, 1); }), "file has changed");
    std::filesystem::resize_file(path.native() + ".old", view.size());
    EXPECT_FALSE(file.is_intact());
}

TEST(FileView, WantOfMemoryIsNoFaultOfTheFile) {
    const file_view view = ViewOf("город");
    rlimit usual;
    ASSERT_EQ(getrlimit(RLIMIT_AS, &usual), 0);
    const rlimit none{0, usual.rlim_max};
    setrlimit(RLIMIT_AS, &none);
    EXPECT_THROW(view.map(), std::bad_alloc);
    setrlimit(RLIMIT_AS, &usual);
}

TEST(FileView, FailuresHaveTheirTexts) {
    EXPECT_EQ(ErrorOf([] { file_read_win32<>(L"/no/such/file"); }), "invalid handle");
    EXPECT_EQ(ErrorOf([] { ViewOf("").map(); }), "Can't map file");
    EXPECT_EQ(ErrorOf([] { file_view(ViewOf("abc").reader(), 1, 3).map(); }), "Can't map view of file");
    EXPECT_EQ(ErrorOf([] { file_view(ViewOf("abc"), 0, 1).map(0, 2); }), "Can't map view of file");
}

TEST(FileView, ThreadsGetTheirOwnBytes) {
    const file_view view = ViewOf("abcd");
    std::vector<std::jthread> threads;
    for (std::uint32_t offset = 0; offset < view.size(); ++offset)
        threads.emplace_back([&view, offset] {
            for (int i = 0; i < 1000; ++i) {
                std::uint8_t byte = 0;
                read_exact(view, offset, &byte, 1);
                ASSERT_EQ(byte, 'a' + offset);
            }
        });
}

} // namespace
