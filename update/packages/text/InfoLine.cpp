#include "update/packages/text/InfoLine.h"

#include "core/Exceptions.h"

namespace UpdateServerLib {
namespace {

/// Takes the text up to the second quote off the front; empty when no whole pair is left.
std::string_view TakePair(std::string_view& rest) {
    rest.remove_prefix(std::min(rest.find_first_not_of(" \t\n\v\f\r"), rest.size()));
    const std::size_t opening = rest.find('"');
    const std::size_t closing = opening == rest.npos ? rest.npos : rest.find('"', opening + 1);
    if (rest.starts_with("/>") || closing == rest.npos)
        return {};

    const std::string_view pair = rest.substr(0, closing + 1);
    rest.remove_prefix(pair.size());
    return pair;
}

void AddPair(InfoLineValues& values, std::string_view pair) {
    const std::size_t equals = pair.find('=');
    if (equals == pair.npos)
        throw Tesvil::exception("Некорректная пара в инфо-строке: " + std::string(pair));

    const std::string_view quoted = pair.substr(equals + 1);
    values.emplace(pair.substr(0, equals), quoted.size() < 2 ? "" : quoted.substr(1, quoted.size() - 2));
}

} // namespace

std::vector<std::string_view> SplitAnswerLines(const char* body, std::size_t length) {
    std::vector<std::string_view> lines;
    std::string_view rest(body, length);
    for (std::size_t end; (end = rest.find('\n')) != rest.npos; rest.remove_prefix(end + 1))
        lines.push_back(rest.substr(0, end));
    return lines;
}

InfoLineValues ParseInfoLine(std::string_view tag, std::string_view line) {
    if (line.empty())
        return {};
    if (!line.starts_with('<') || !line.substr(1).starts_with(tag))
        throw Tesvil::exception("Неправильный тэг начала инфо-строки: " + std::string(tag) +
                                "; в строке: " + std::string(line));

    InfoLineValues values;
    std::string_view rest = line.substr(1 + tag.size());
    for (std::string_view pair; !(pair = TakePair(rest)).empty();)
        AddPair(values, pair);
    return values;
}

} // namespace UpdateServerLib
