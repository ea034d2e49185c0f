#include "tools/samplecity/CommandLine.h"

#include <charconv>
#include <stdexcept>

namespace SampleCity {
namespace {

Size ParseSize(const std::string& text) {
    if (text == "town")
        return Size::Town;
    if (text == "city")
        return Size::City;
    if (text == "metropolis")
        return Size::Metropolis;
    throw std::invalid_argument("unknown size: " + text);
}

std::uint32_t ParseSeed(const std::string& text) {
    std::uint32_t seed = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), seed);
    if (error != std::errc() || end != text.data() + text.size())
        throw std::invalid_argument("not a seed: " + text);
    return seed;
}

} // namespace

CommandLine ParseCommandLine(std::span<const std::string> arguments) {
    CommandLine line;
    for (std::size_t i = 0; i < arguments.size(); ++i) {
        const std::string& argument = arguments[i];
        const auto value = [&]() -> const std::string& {
            if (++i == arguments.size())
                throw std::invalid_argument(argument + " needs a value");
            return arguments[i];
        };
        if (argument == "--size")
            line.size = ParseSize(value());
        else if (argument == "--seed")
            line.seed = ParseSeed(value());
        else if (argument == "--dump")
            line.dumpFolder = value();
        else if (argument.starts_with('-') || !line.output.empty())
            throw std::invalid_argument("unexpected argument: " + argument);
        else
            line.output = argument;
    }
    if (line.output.empty())
        throw std::invalid_argument("no output file");
    return line;
}

} // namespace SampleCity
