#pragma once

#include <string>
#include <string_view>

namespace Probe {

/// What the probe prints, errors included, for a command line after CITY. Double quotes group words.
std::string Ask(const std::string& city, const std::string& question);

/// Puts the questions of a file in tools/probe/questions to the sample town. A line "> VERB ..." is a question, and the
/// lines up to the next one are its whole answer, in which "*" stands for any text within a line; a last line "..."
/// allows more to follow. Empty lines and those that start with "#" do not count.
void ExpectAnswers(std::string_view fileName);

} // namespace Probe
