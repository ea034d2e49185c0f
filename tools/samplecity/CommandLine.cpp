#include "tools/samplecity/CommandLine.h"

#include "core/text/Utf8.h"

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

std::uint32_t ParseNumber(const std::string& text) {
    std::uint32_t number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || end != text.data() + text.size())
        throw std::invalid_argument("not a number: " + text);
    return number;
}

std::uint32_t ParseMonths(const std::string& text) {
    constexpr std::uint32_t kMostMonths = 120;
    const std::uint32_t months = ParseNumber(text);
    if (months > kMostMonths)
        throw std::invalid_argument("more than ten years: " + text);
    return months;
}

std::optional<std::uint32_t> ParseCountdown(const std::string& text) {
    return text == "none" ? std::nullopt : std::optional(ParseNumber(text));
}

std::chrono::year_month_day ParseDate(const std::string& text) {
    if (text.size() != std::size("YYYY-MM-DD") - 1 || text[4] != '-' || text[7] != '-')
        throw std::invalid_argument("not a date: " + text);

    const auto field = [&](int start, int length) { return static_cast<int>(ParseNumber(text.substr(start, length))); };
    const auto date = std::chrono::year(field(0, 4)) / field(5, 2) / field(8, 2);
    if (!date.ok())
        throw std::invalid_argument("no such day: " + text);
    return date;
}

std::chrono::year_month_day MonthsLater(std::chrono::year_month_day date, std::uint32_t months) {
    date += std::chrono::months(months);
    return date.ok() ? date : date.year() / date.month() / std::chrono::last;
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
            line.seed = ParseNumber(value());
        else if (argument == "--months")
            line.months = ParseMonths(value());
        else if (argument == "--dump")
            line.dumpFolder = value();
        else if (argument == "--networks")
            line.networksFolder = value();
        else if (argument == "--layers")
            line.layersFolder = value();
        else if (argument == "--name")
            line.name = Utf8ToWide(value());
        else if (argument == "--real-names")
            line.realNames = true;
        else if (argument == "--issued")
            line.edition.issued = ParseDate(value());
        else if (argument == "--countdown")
            line.edition.countdown = ParseCountdown(value());
        else if (argument == "--no-feedback")
            line.edition.feedback = false;
        else if (argument == "--no-splash")
            line.edition.splash = Edition::Splash::None;
        else if (argument.starts_with('-') || !line.output.empty())
            throw std::invalid_argument("unexpected argument: " + argument);
        else
            line.output = argument;
    }
    if (line.output.empty())
        throw std::invalid_argument("no output file");
    if (line.size != Size::Town && line.edition.splash != Edition::Splash::None)
        line.edition.splash = Edition::Splash::Single;
    line.edition.issued = MonthsLater(line.edition.issued, line.months);
    return line;
}

} // namespace SampleCity
