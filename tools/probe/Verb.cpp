#include "tools/probe/Verb.h"

#include <charconv>
#include <filesystem>
#include <stdexcept>

namespace Probe {
namespace {

struct VerbEntry {
    std::string usage;
    Verb::Function function;
    Verb::Subject subject;
};

std::map<std::string, VerbEntry>& Verbs() {
    static std::map<std::string, VerbEntry> verbs;
    return verbs;
}

std::string UsageOf(const std::string& name, const VerbEntry& verb) {
    const char* before = verb.subject == Verb::Subject::City ? "CITY " : "";
    const char* after = verb.subject == Verb::Subject::Folder ? " FOLDER " : " ";
    return std::string("usage: probe ") + before + name + after + verb.usage + '\n';
}

int PrintUsage(std::ostream& errors) {
    for (const auto& [name, verb] : Verbs())
        errors << UsageOf(name, verb);
    return 2;
}

} // namespace

Arguments::Arguments(std::string city, const std::vector<std::string>& words, std::string_view usage)
    : m_city(std::move(city)) {
    for (auto word = words.begin(); word != words.end(); ++word) {
        if (!word->starts_with("--")) {
            m_words.push_back(*word);
            continue;
        }
        auto& values = m_options[*word];
        if (usage.find(*word + ']') != usage.npos)
            continue;
        if (usage.find(*word + ' ') == usage.npos)
            throw std::invalid_argument("unknown option " + *word);
        if (word + 1 == words.end())
            throw std::invalid_argument(*word + " needs a value");
        values.push_back(*++word);
    }
}

const std::string& Arguments::Word(std::size_t index) const {
    if (index >= m_words.size())
        throw std::invalid_argument("too few arguments");
    return m_words[index];
}

std::optional<std::string> Arguments::Find(const std::string& option) const {
    const auto values = All(option);
    return values.empty() ? std::nullopt : std::optional(values.back());
}

std::string Arguments::Required(const std::string& option) const {
    if (const auto value = Find(option))
        return *value;
    throw std::invalid_argument(option + " is missing");
}

std::vector<std::string> Arguments::All(const std::string& option) const {
    return Has(option) ? m_options.at(option) : std::vector<std::string>();
}

int ParseNumber(std::string_view text) {
    int number = 0;
    const auto [end, error] = std::from_chars(text.begin(), text.end(), number);
    if (error != std::errc() || end != text.end())
        throw std::invalid_argument("not a number: " + std::string(text));
    return number;
}

std::vector<int> ParseNumbers(std::string_view text, std::size_t count, char separator) {
    std::vector<int> numbers;
    for (std::size_t start = 0; start <= text.size();) {
        const std::size_t end = std::min(text.find(separator, start), text.size());
        numbers.push_back(ParseNumber(text.substr(start, end - start)));
        start = end + 1;
    }
    if (numbers.size() != count)
        throw std::invalid_argument(std::to_string(count) + " numbers expected: " + std::string(text));
    return numbers;
}

Verb::Verb(const char* name, const char* usage, Function function, Subject subject) {
    Verbs()[name] = {usage, function, subject};
}

int Run(std::vector<std::string> words, std::ostream& out, std::ostream& errors) {
    const bool beginsWithVerb = !words.empty() && Verbs().contains(words[0]);
    const Verb::Subject subject = beginsWithVerb ? Verbs().at(words[0]).subject : Verb::Subject::City;
    if (subject == Verb::Subject::None)
        words.emplace(words.begin());
    else if (subject == Verb::Subject::Folder && words.size() >= 2)
        std::swap(words[0], words[1]);

    if (words.size() < 2 || !Verbs().contains(words[1]))
        return PrintUsage(errors);
    const VerbEntry& verb = Verbs().at(words[1]);
    try {
        if (subject == Verb::Subject::City && !std::filesystem::exists(words[0]))
            throw std::runtime_error("there is no file " + words[0]);
        verb.function(Arguments(words[0], {words.begin() + 2, words.end()}, verb.usage), out);
        return 0;
    } catch (const ReportedFailure& failure) {
        return failure.exitCode;
    } catch (const std::invalid_argument& error) {
        errors << "probe: " << error.what() << '\n' << UsageOf(words[1], verb);
        return 2;
    } catch (const std::exception& error) {
        errors << "probe: " << error.what() << '\n';
        return 1;
    }
}

} // namespace Probe
