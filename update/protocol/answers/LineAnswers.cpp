#include "update/protocol/answers/LineAnswers.h"

#include "core/Exceptions.h"
#include "update/packages/text/InfoLine.h"
#include "update/packages/text/Numbers.h"
#include "update/protocol/answers/AcceptName.h"
#include "update/protocol/answers/MostEntries.h"

#include <algorithm>

namespace UpdateServerLib {
namespace {

/// Visits the values of each line before the first empty one.
void ForEachLine(std::string_view answer, const std::string& request, std::string_view tag,
                 const std::function<void(InfoLineValues)>& visit) {
    if (std::ranges::count(answer, '\n') > kMostEntries + 1)
        throw Tesvil::exception("Слишком длинный ответ на запрос " + request);

    const std::vector<std::string_view> lines = SplitAnswerLines(answer.data(), answer.size());
    if (lines.empty())
        throw Tesvil::exception("Пустой ответ на запрос " + request);
    if (!lines.back().empty())
        throw Tesvil::exception("Ответ на запрос " + request + " не завершается пустой строкой");

    for (auto line = lines.begin(); !line->empty(); ++line)
        visit(ParseInfoLine(tag, *line));
}

} // namespace

std::vector<std::string> ParseInfolistAnswer(std::string_view answer) {
    std::vector<std::string> names;
    ForEachLine(answer, "/infolist", "rv_il", [&](InfoLineValues line) {
        if (const std::string& name = line["full_name"]; AcceptName(name))
            names.push_back(name);
    });
    return names;
}

std::vector<delta_packet_descr> ParseDeltaListAnswer(std::string_view answer) {
    std::vector<delta_packet_descr> deltas;
    ForEachLine(answer, "/querydeltalist", "rv_deltadesc", [&](InfoLineValues line) {
        const delta_packet_descr delta{line["pkg"], line["src_ver"], ParseLeadingInteger(line["delta_size"])};
        if (AcceptName(delta.pkg) && AcceptName(delta.src_ver))
            deltas.push_back(delta);
    });
    return deltas;
}

std::vector<prepare_packet_descr> ParsePrepareAnswer(std::string_view answer) {
    std::vector<prepare_packet_descr> packages;
    ForEachLine(answer, "/prepare", "rv_prepare", [&](InfoLineValues line) {
        const prepare_packet_descr package{line["pkg"], line["src_ver"], ParsePrepareStatus(line["status"]),
                                           ParseLeadingInteger(line["size"]), line["msg"]};
        if (AcceptName(package.pkg) && AcceptName(package.src_ver))
            packages.push_back(package);
    });
    return packages;
}

PrepareStatus ParsePrepareStatus(const std::string& word) {
    constexpr std::pair<std::string_view, PrepareStatus> kWords[] = {{"ready", PrepareStatus::Ready},
                                                                     {"download", PrepareStatus::Download},
                                                                     {"prepare", PrepareStatus::Prepare},
                                                                     {"fault", PrepareStatus::Fault}};
    for (const auto& [known, status] : kWords)
        if (word == known)
            return status;
    throw Tesvil::exception("Некорректный статус пакета: " + word);
}

} // namespace UpdateServerLib
