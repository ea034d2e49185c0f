#include "app/shell/start/StartArguments.h"

#include "api/host/CommandLine.h"

#include <algorithm>

StartArguments::StartArguments(const std::vector<std::wstring>& words) {
    for (const std::wstring& word : words) {
        if (const auto given = ParseSwitch(word))
            switches.push_back(*given);
        else if (!word.starts_with(L'-'))
            operands.push_back(word);
        else if (unknownSwitch.empty())
            unknownSwitch = word;
    }
}

bool StartArguments::Has(Switch name) const {
    return std::ranges::count(switches, name, &GivenSwitch::name) > 0;
}

void StartArguments::ApplySwitches() const {
    std::ranges::for_each(switches, ApplySwitch);
}

std::vector<std::wstring> WithAbsoluteCityPath(std::vector<std::wstring> words) {
    const auto city = std::ranges::find_if(words, [](const std::wstring& word) { return !ParseSwitch(word); });
    if (city != words.end())
        *city = CompleteCityPath(*city);
    return words;
}
