#include "api/host/CommandLine.h"

#include "api/util/ApiCall.h"

#include <gtest/gtest.h>

namespace {

using VeskCore::ICommandLine;
using Words = std::vector<std::wstring>;

Words WordsOf(const ComPtr<ICommandLine>& line) {
    Words words;
    for (LONG position = 0; position < Ask(line, &ICommandLine::get_ArgumentCount); ++position)
        words.push_back(Ask(line, &ICommandLine::get_ArgumentValue, position).AsText());
    return words;
}

TEST(CommandLine, IsCutAtBlanksOutsideQuotes) {
    const std::pair<const wchar_t*, Words> cases[] = {
        {L"", {}},
        {L"  \"\"  ", {}},
        {L"\"/мой город.jqdat\"  !find \"улица Мира\"", {L"/мой город.jqdat", L"!find", L"улица Мира"}},
        {L"ab\"c d\"e", {L"abc de"}},
        {L"a \"b c ", {L"a", L"b c "}},
        {L"a\tb c\\\"d e", {L"a\tb", L"c\\d e"}},
    };
    for (const auto& [text, words] : cases)
        EXPECT_EQ(WordsOf(CreateCommandLineObject(text)), words);
}

TEST(CommandLine, ACopyIsIndependentAndKeepsTypes) {
    const auto source = CreateCommandLineObject(L"a");
    source->PushBack(Variant(7));
    const auto copy = CopyCommandLine(source.Get());
    copy->PopFront();
    EXPECT_EQ(copy->Front().vt, VT_I4);
    copy->PopFront();
    copy->PopFront();
    EXPECT_EQ(copy->Front().vt, VT_EMPTY);
    EXPECT_EQ(WordsOf(source), (Words{L"a", L"7"}));

    for (const LONG outside : {-1, 2})
        EXPECT_EQ(source->get_ArgumentValue(outside, Variant().Receive()), E_INVALIDARG);
}

} // namespace
