#pragma once

#include <map>
#include <optional>
#include <ostream>
#include <string>
#include <string_view>
#include <vector>

namespace Probe {

/// What follows "probe CITY VERB". Texts are UTF-8. Every accessor throws std::invalid_argument on what it can't use.
class Arguments {
public:
    /// The usage tells the options: "[--name T]" and "--name T" take a value, "[--flag]" takes none.
    Arguments(std::string city, const std::vector<std::string>& words, std::string_view usage);

    const std::string& City() const { return m_city; }
    /// The words that are neither options nor their values.
    const std::vector<std::string>& Words() const { return m_words; }
    const std::string& Word(std::size_t index) const;

    /// Options are named with their dashes: "--name".
    bool Has(const std::string& option) const { return m_options.contains(option); }
    std::optional<std::string> Find(const std::string& option) const;
    std::string Required(const std::string& option) const;
    /// The values of an option that may be repeated.
    std::vector<std::string> All(const std::string& option) const;

private:
    std::string m_city;
    std::vector<std::string> m_words;
    std::map<std::string, std::vector<std::string>> m_options;
};

int ParseNumber(std::string_view text);
/// Exactly that many numbers, as in "10,20" or "800x600".
std::vector<int> ParseNumbers(std::string_view text, std::size_t count, char separator = ',');

/// Thrown by a verb that has told the user all about its failure.
struct ReportedFailure {
    int exitCode;
};

/// A verb of the probe. Each is a constant in a source of its own and registers itself:
///     const Verb kRow("row", "TABLE N", PrintRow);
/// Its function reports a failure by throwing.
class Verb {
public:
    using Function = void (*)(const Arguments& arguments, std::ostream& out);

    /// A folder follows the verb, "probe stats FOLDER", and takes the city's place in the arguments. Without a
    /// subject the verb comes first too, and the city is empty.
    enum class Subject { City, Folder, None };

    Verb(const char* name, const char* usage, Function function, Subject subject = Subject::City);
};

/// Runs a command line without the program's name, "CITY VERB ...", and returns the exit code:
/// 0, 1 for a failure, 2 for wrong usage.
int Run(std::vector<std::string> words, std::ostream& out, std::ostream& errors);

} // namespace Probe
