#include "core/file/Compressed.h"

#include "core/file/CompressedWriter.h"
#include "core/file/Crc32.h"
#include "core/file/ViewCursor.h"
#include "core/text/Conversion.h"
#include "testing/Damage.h"
#include "testing/ErrorOf.h"
#include "testing/TestFiles.h"

#include <gtest/gtest.h>

using namespace Tesvil;
using namespace std::literals;
using Testing::ErrorOf;

namespace {

/// Runs the check on a memory cursor and on a view cursor over the same bytes.
template <class Check>
void WithBothCursors(std::string_view bytes, Check check) {
    SCOPED_TRACE(testing::PrintToString(bytes));
    memory_cursor memory(bytes);
    check(memory);
    const file_view::reader_type file(AnsiToWide(Testing::WriteScratchFile("values", bytes).native()));
    view_cursor view{file_view(file)};
    check(view);
}

TEST(Compressed, IntegersHaveTheseBytes) {
    const std::pair<std::uint32_t, std::string_view> cases[] = {{0, "\0"sv},
                                                                {127, "\x7F"},
                                                                {128, "\x80\x80"},
                                                                {16383, "\xBF\xFF"},
                                                                {16384, "\xC0\x40\0"sv},
                                                                {65536, "\xC1\0\0"sv},
                                                                {0x200000, "\xE0\x20\0\0"sv},
                                                                {0xFFFFFFF, "\xEF\xFF\xFF\xFF"},
                                                                {0x10000000, "\xF0\x10\0\0\0"sv},
                                                                {0xFFFFFFFF, "\xF0\xFF\xFF\xFF\xFF"}};
    for (const auto& [value, bytes] : cases) {
        std::vector<std::uint8_t> written;
        append_compressed_integral(written, value);
        EXPECT_EQ(as_text(written), bytes);
        WithBothCursors(bytes, [&](auto& cursor) {
            EXPECT_EQ(read_compressed_integral(cursor), value);
            EXPECT_TRUE(cursor.at_end());
        });
    }
    WithBothCursors("\x80\x7F", [](auto& cursor) { EXPECT_EQ(read_compressed_integral(cursor), 127u); });
}

TEST(Compressed, BadIntegersGiveTheirErrors) {
    const std::tuple<std::string_view, const char*, unsigned> cases[] = {
        {"\xF1\0\0\0\0\0"sv, "integer overflow", 5},
        {"\xFB---------", "integer overflow", 9},
        {"\xFC--", "invalid compressed integral format", 1},
        {"\xC0-", "read beyond EOF", 2},
        {"", "read beyond EOF", 0}};
    for (const auto& [bytes, error, consumed] : cases)
        WithBothCursors(bytes, [&](auto& cursor) {
            EXPECT_EQ(ErrorOf([&] { read_compressed_integral(cursor); }), error);
            EXPECT_EQ(cursor.position(), consumed);
        });
}

TEST(Compressed, WideStringsHaveTheseBytes) {
    const std::pair<std::wstring, std::string_view> cases[] = {
        {L"", "\0"sv},
        {L"ok", "\x03\x02ok"},
        {L"да", "\x06\x02\x34\x30\x01\x04\0"sv},
        {L"да, я", "\x0C\x05\x34\x30, \x4F\x02\x04\0\x04\x05\0"sv}};
    for (const auto& [text, bytes] : cases) {
        std::string written;
        append_wide_string(written, text);
        EXPECT_EQ(written, bytes);
        WithBothCursors(bytes, [&](auto& cursor) {
            EXPECT_EQ(read_wide_string(cursor), text);
            EXPECT_TRUE(cursor.at_end());
        });
    }
}

TEST(Compressed, BadWideStringsGiveTheirErrors) {
    const std::string_view invalid[] = {
        "\x01\0"sv,                   // no characters
        "\x02\x05xxxxx",              // more characters than bytes
        "\x03\x01x\0"sv,              // an empty table
        "\x05\x01x\x01\x04\x02",      // a run beyond the text
        "\x06\x02xy\x01\x04\x01\0"sv, // runs that cover too little
        "\x06\x01x\x01\x04\0\0"sv,    // a byte left over
    };
    for (const std::string_view bytes : invalid)
        WithBothCursors(bytes, [](auto& cursor) {
            EXPECT_EQ(ErrorOf([&] { read_wide_string(cursor); }), "invalid wide string format");
        });
    WithBothCursors("\xF0\xFF\xFF\xFF\xFFx",
                    [](auto& cursor) { EXPECT_EQ(ErrorOf([&] { read_wide_string(cursor); }), "read beyond EOF"); });
}

TEST(Compressed, DamagedValuesAreReadOrRefused) {
    std::wstring manyScripts;
    for (wchar_t unit = 1; unit < 0xFFFF; unit += 0x2FF)
        manyScripts += unit;
    std::string good;
    for (const std::wstring& text : {L"ул. Мира, 5 (вход №2)"s, L"plain"s, manyScripts})
        append_wide_string(good, text);
    const auto readThree = [](auto& cursor) {
        return std::vector{read_wide_string(cursor), read_wide_string(cursor), read_wide_string(cursor)};
    };
    WithBothCursors(good, [&](auto& cursor) { EXPECT_EQ(readThree(cursor).back(), manyScripts); });

    const std::set<std::string> known = {"", "read beyond EOF", "invalid wide string format", "integer overflow",
                                         "invalid compressed integral format"};
    for (unsigned seed = 0; seed < Testing::DamageRounds(300); ++seed)
        WithBothCursors(Testing::Damaged(good, seed),
                        [&](auto& cursor) { EXPECT_TRUE(known.contains(ErrorOf([&] { readThree(cursor); }))); });
}

TEST(Crc32, IsTheStandardOneInAnySteps) {
    const std::string_view text = "The quick brown fox jumps over the lazy dog";
    EXPECT_EQ(crc32::of("123456789"), 0xCBF43926);
    for (std::size_t cut = 0; cut <= text.size(); ++cut) {
        crc32 sum;
        sum.update(text.data(), cut);
        sum.update(text.data() + cut, text.size() - cut);
        EXPECT_EQ(sum.result(), 0x414FA339u);
    }
}

} // namespace
