#include "platform/text/CodePages.h"

#include <gtest/gtest.h>
#include <iconv.h>

using namespace Platform;

TEST(CodePages, Cp1251AgreesWithTheCLibrary) {
    std::string bytes;
    for (int byte = 1; byte < 256; ++byte)
        if (byte != 0x98) // unassigned
            bytes += static_cast<char>(byte);
    std::wstring expected(bytes.size(), 0);
    char* in = bytes.data();
    char* out = reinterpret_cast<char*>(expected.data());
    std::size_t inLeft = bytes.size(), outLeft = expected.size() * sizeof(wchar_t);
    const iconv_t converter = iconv_open("WCHAR_T", "CP1251");
    iconv(converter, &in, &inLeft, &out, &outLeft);
    iconv_close(converter);

    EXPECT_EQ(FromCp1251(bytes), expected);
    EXPECT_EQ(ToCp1251(expected), bytes);
    EXPECT_EQ(ToCp1251(L"é\xD83D\xDE00я"), "??\xFF");
}

TEST(CodePages, LongTextsStayWhole) {
    std::string bytes;
    std::wstring text;
    for (int length = 0; length < 300; ++length) {
        bytes += "aя€\U0001F600" + std::string(length, 'b') + "\u07FF\u0800";
        text += L"aя€\xD83D\xDE00" + std::wstring(length, L'b') + L"\u07FF\u0800";
        ASSERT_EQ(FromUtf8(bytes), text);
        ASSERT_EQ(ToUtf8(text), bytes);
    }
}

TEST(CodePages, MalformedUtf8IsReplaced) {
    EXPECT_EQ(FromUtf8("a\xFFя\xC0\xAF\xED\xB0\x80\xD1"), L"a\uFFFDя\uFFFD\uFFFD\uFFFD");
    EXPECT_EQ(ToUtf8(L"\xD83D\xDE00\xD83D!"), "\U0001F600\uFFFD!");
}
