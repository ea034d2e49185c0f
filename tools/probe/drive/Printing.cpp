#include "tools/probe/drive/Printing.h"

namespace fs = std::filesystem;
using Testing::PrintedJob;
using Testing::PrintServer;

namespace Probe::Drive {
namespace {

constexpr std::pair<std::string_view, PrintServer::Queues> kQueueNames[] = {
    {"on", PrintServer::Queues::Accepting},
    {"rejecting", PrintServer::Queues::Rejecting},
    {"photo", PrintServer::Queues::OnlyPhoto},
    {"none", PrintServer::Queues::None}};

void SetPrinters(PrintServer& server, const std::string& state) {
    if (state == "off")
        return server.Stop();
    for (const auto& [name, queues] : kQueueNames) {
        if (name == state)
            return server.Start(queues);
    }
    throw std::runtime_error("not a state of the printers: " + state);
}

void ExpectNumber(const std::string& subject, int found, int wanted) {
    if (found != wanted)
        throw std::runtime_error(subject + ": " + std::to_string(found));
}

/// Without `times`, at least once.
void ExpectText(const PrintedJob& job, int page, const std::string& wanted, std::span<const int> times) {
    const std::string text = job.Text(page);
    int found = 0;
    for (std::size_t at = 0; !wanted.empty() && (at = text.find(wanted, at)) != text.npos; at += wanted.size())
        ++found;
    if (times.empty() ? found == 0 : found != times[0])
        throw std::runtime_error(wanted + " is printed " + std::to_string(found) + " times in: " + text);
}

void Save(const PrintedJob& job, fs::path path) {
    fs::create_directories(path.parent_path());
    fs::copy_file(job.Pdf(), path, fs::copy_options::overwrite_existing);
    job.SavePictures(path.replace_extension());
}

} // namespace

void PlayPrintingStep(const Step& step, PrintServer& server, const fs::path& folder) {
    const std::span<const int> numbers = step.numbers;
    switch (step.action) {
    case Action::Printers: return SetPrinters(server, step.words[0]);
    case Action::ExpectJobs: return ExpectNumber("jobs", server.JobCount(), numbers[0]);
    case Action::ExpectPages: return ExpectNumber("pages", server.Job(numbers[0]).PageCount(), numbers[1]);
    case Action::ExpectPrinted: return ExpectText(server.Job(numbers[0]), 0, step.words[0], numbers.subspan(1));
    case Action::ExpectOnPage: return ExpectText(server.Job(numbers[0]), numbers[1], step.words[0], numbers.subspan(2));
    case Action::SaveJob: return Save(server.Job(numbers[0]), folder / step.words[0]);
    default: return;
    }
}

} // namespace Probe::Drive
