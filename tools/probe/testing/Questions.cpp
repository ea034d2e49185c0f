#include "tools/probe/testing/Questions.h"

#include "testing/TestFiles.h"
#include "tools/probe/Verb.h"

#include <gtest/gtest.h>
#include <iomanip>
#include <sstream>

namespace Probe {
namespace {

using Lines = std::vector<std::string>;

Lines SplitLines(const std::string& text) {
    Lines lines;
    std::istringstream stream(text);
    for (std::string line; std::getline(stream, line);)
        if (!line.empty() && line[0] != '#')
            lines.push_back(line);
    return lines;
}

bool Matches(std::string_view pattern, std::string_view text) {
    const std::size_t star = pattern.find('*');
    if (star == pattern.npos)
        return pattern == text;
    if (!text.starts_with(pattern.substr(0, star)))
        return false;
    for (std::size_t rest = star; rest <= text.size(); ++rest)
        if (Matches(pattern.substr(star + 1), text.substr(rest)))
            return true;
    return false;
}

void ExpectAnswer(const std::string& question, Lines expected) {
    Lines answer = SplitLines(Ask(Testing::SampleTownPath(), question));
    if (!expected.empty() && expected.back() == "...") {
        expected.pop_back();
        answer.resize(std::min(answer.size(), expected.size()));
    }
    EXPECT_TRUE(std::ranges::equal(expected, answer, Matches))
        << "> " << question << "\nexpected " << testing::PrintToString(expected) << "\nanswered "
        << testing::PrintToString(answer);
}

} // namespace

std::string Ask(const std::string& city, const std::string& question) {
    std::vector<std::string> words{city};
    std::istringstream stream(question);
    for (std::string word; stream >> std::quoted(word);)
        words.push_back(word);
    std::ostringstream answer;
    Run(words, answer, answer);
    return answer.str();
}

void ExpectAnswers(std::string_view fileName) {
    const Lines lines = SplitLines(Testing::ReadBytes(Testing::SourcePath("tools/probe/questions") / fileName));
    const auto isQuestion = [](const std::string& line) { return line.starts_with("> "); };
    ASSERT_TRUE(!lines.empty() && isQuestion(lines.front()));
    for (auto question = lines.begin(); question != lines.end();) {
        const auto next = std::find_if(question + 1, lines.end(), isQuestion);
        ExpectAnswer(question->substr(2), {question + 1, next});
        question = next;
    }
}

} // namespace Probe
