#include "platform/sync/BriefWait.h"
#include "platform/system/FreeWith.h"
#include "platform/text/CodePages.h"
#include "platform/windows/AskOthers.h"
#include "spooler/Features.h"

#include <atomic>
#include <future>
#include <map>
#include <mutex>
#include <span>
#include <thread>

#include <cups/cups.h>

namespace Platform {
namespace {

using Description = Spooler::Description;
using Listing = Spooler::Listing;

constexpr int kPatienceInSeconds = 5;
/// A machine that stands still for a while must not cost a job that is under way.
constexpr int kPatienceOfConnectionInSeconds = 30;
/// With the server's taking a job back.
constexpr int kPatienceOfCancellingInSeconds = 2;

/// So much is sent between two questions whether the job goes on.
constexpr std::size_t kPortion = 1 << 16;

using Connection = std::unique_ptr<http_t, FreeWith<httpClose>>;

struct FreeDestination {
    void operator()(cups_dest_t* destination) const { cupsFreeDests(1, destination); }
};

using Destination = std::unique_ptr<cups_dest_t, FreeDestination>;

Connection Connect() {
    // The library reads the variable only once in each thread.
    if (const char* server = std::getenv("CUPS_SERVER"))
        cupsSetServer(server);
    // It would ask on the terminal.
    cupsSetPasswordCB2([](const char*, http_t*, const char*, const char*, void*) -> const char* { return nullptr; },
                       nullptr);

    Connection connection(httpConnect2(cupsServer(), ippPort(), nullptr, AF_UNSPEC, cupsEncryption(), 1,
                                       kPatienceInSeconds * 1000, nullptr));
    if (connection)
        httpSetTimeout(
            connection.get(), kPatienceOfConnectionInSeconds, [](http_t*, void*) { return 0; }, nullptr);
    return connection;
}

/// The library tries again and again after each of its own time-outs, and so is left behind with them. The answer is
/// empty when none has come.
template <class Question, class Answer = std::invoke_result_t<Question>>
Answer Ask(Question question) {
    return AskOthers(std::move(question), std::chrono::seconds(kPatienceInSeconds)).value_or(Answer());
}

/// Not another set of options for a queue, nor a device that was only seen on the network.
bool IsQueue(const cups_dest_t& destination) {
    return !destination.instance &&
           cupsGetOption("printer-uri-supported", destination.num_options, destination.options);
}

/// With the options that the user has saved for it. A set of options that is the user's default holds for its printer.
Destination FindDestination(http_t* connection, const std::string& printer) {
    Destination usual(cupsGetNamedDest(connection, nullptr, nullptr));
    return usual && usual->name == printer ? std::move(usual)
                                           : Destination(cupsGetNamedDest(connection, printer.c_str(), nullptr));
}

std::optional<Listing> ReadListing() {
    const Connection connection = Connect();
    if (!connection)
        return std::nullopt;

    cups_dest_t* destinations = nullptr;
    const int count = cupsGetDests2(connection.get(), &destinations);
    Listing listing;
    for (const cups_dest_t& destination : std::span(destinations, count)) {
        if (IsQueue(destination))
            listing.names.push_back(FromUtf8(destination.name));
        if (destination.is_default)
            listing.defaultName = FromUtf8(destination.name);
    }
    cupsFreeDests(count, destinations);
    return listing;
}

/// By its name: the library's own search compares exact sizes, which printers round. Nothing when there is none.
std::optional<KnownPaper> DefaultPaper(http_t* connection, cups_dest_t* destination, cups_dinfo_t* info) {
    if (auto saved = SavedPaper(*destination))
        return saved;
    const char* name = ippGetString(cupsFindDestDefault(connection, destination, info, "media"), 0, nullptr);
    return name ? FindPaperNamed(name) : std::nullopt;
}

std::shared_ptr<const Description> ReadDescription(const std::wstring& printer) {
    const Connection connection = printer.empty() ? nullptr : Connect();
    if (!connection)
        return nullptr;
    const Destination destination = FindDestination(connection.get(), ToUtf8(printer));
    if (!destination)
        return nullptr;
    const std::unique_ptr<cups_dinfo_t, FreeWith<cupsFreeDestInfo>> info(
        cupsCopyDestInfo(connection.get(), destination.get()));
    if (!info)
        return nullptr;

    std::vector<cups_size_t> sizes(
        cupsGetDestMediaCount(connection.get(), destination.get(), info.get(), CUPS_MEDIA_FLAGS_DEFAULT));
    for (int index = 0; index < std::ssize(sizes); ++index)
        cupsGetDestMediaByIndex(connection.get(), destination.get(), info.get(), index, CUPS_MEDIA_FLAGS_DEFAULT,
                                &sizes[index]);
    Description description =
        DescribeMedia(printer, sizes, DefaultPaper(connection.get(), destination.get(), info.get()));
    description.defaultOrientation = SavedOrientation(*destination);
    description.defaultCopies = SavedCopies(*destination);
    ReadDriver(connection.get(), *destination, description);
    return std::make_shared<Description>(std::move(description));
}

void SetOptions(JobOptions& options, const Spooler::Job& job) {
    options.SetPaper(job.medium);
    for (const auto& [feature, choice] : job.features)
        options.SetFeature(feature, choice);
    options.Set("print-scaling", "none");
    options.Set("copies", std::to_string(job.copies));
    options.Set("multiple-document-handling",
                job.collates ? "separate-documents-collated-copies" : "separate-documents-uncollated-copies");
}

/// A job on its way. The thread that sends it may be left behind with a silent server, so this owns all that it uses.
class Transfer {
public:
    explicit Transfer(Spooler::Job itsJob) : job(std::move(itsJob)) {}

    /// For both threads. Once it isn't so, nobody is asked any more.
    bool GoesOn() {
        const std::lock_guard lock(m_mutex);
        m_isCancelled = m_isCancelled || !job.goesOn();
        return !m_isCancelled;
    }
    void Cancel() {
        const std::lock_guard lock(m_mutex);
        m_isCancelled = true;
    }

    const Spooler::Job job;
    std::atomic<int> steps = 0; ///< That the server has taken.

private:
    std::mutex m_mutex;
    bool m_isCancelled = false;
};

bool SendDocument(http_t* connection, const char* printer, int id, const char* title, Transfer& transfer) {
    std::string_view rest = *transfer.job.document;
    const char* format = rest.starts_with("%!") ? CUPS_FORMAT_POSTSCRIPT : CUPS_FORMAT_PDF;
    if (cupsStartDocument(connection, printer, id, title, format, 1) != HTTP_STATUS_CONTINUE)
        return false;
    for (; !rest.empty(); rest.remove_prefix(std::min(kPortion, rest.size()))) {
        const std::string_view portion = rest.substr(0, kPortion);
        if (!transfer.GoesOn() ||
            cupsWriteRequestData(connection, portion.data(), portion.size()) != HTTP_STATUS_CONTINUE)
            return false;
        ++transfer.steps;
    }
    return cupsFinishDocument(connection, printer) <= IPP_STATUS_OK_CONFLICTING && transfer.GoesOn();
}

bool Send(Transfer& transfer) {
    const std::string printer = ToUtf8(transfer.job.printer);
    const std::string title = ToUtf8(transfer.job.title);
    const Connection connection = Connect();
    const Destination destination = connection ? FindDestination(connection.get(), printer) : nullptr;
    if (!destination)
        return false;
    JobOptions options(*destination);
    SetOptions(options, transfer.job);
    const int id = cupsCreateJob(connection.get(), printer.c_str(), title.c_str(), options.Count(), options.List());
    if (id <= 0)
        return false;
    ++transfer.steps;
    if (SendDocument(connection.get(), printer.c_str(), id, title.c_str(), transfer))
        return true;

    if (const Connection fresh = Connect())
        cupsCancelJob2(fresh.get(), printer.c_str(), id, 0);
    return false;
}

/// Turns are counted, not the time: when the whole machine stands still for seconds, so does the server.
bool AwaitEnd(Transfer& transfer, std::future<bool> result) {
    constexpr int kTurnsPerSecond = 10;
    int stepsBefore = 0;
    for (int turns = 1; result.wait_for(std::chrono::milliseconds(1000 / kTurnsPerSecond)) != std::future_status::ready;
         ++turns) {
        const int steps = transfer.steps;
        if (std::exchange(stepsBefore, steps) != steps)
            turns = 0;
        const int patience = !transfer.GoesOn() ? kPatienceOfCancellingInSeconds
                             : steps == 0       ? kPatienceInSeconds
                                                : kPatienceOfConnectionInSeconds;
        if (turns >= patience * kTurnsPerSecond) {
            transfer.Cancel();
            return false;
        }
    }
    return result.get();
}

class CupsSpooler final : public Spooler {
public:
    std::optional<Listing> List() override { return Ask(ReadListing); }

    std::shared_ptr<const Description> Describe(const std::wstring& printer) override {
        const auto description = Ask([printer] { return ReadDescription(printer); });
        if (description) {
            const std::lock_guard lock(m_mutex);
            m_descriptions[printer] = description;
        }
        return description;
    }

    std::shared_ptr<const Description> Recall(const std::wstring& printer) override {
        {
            const std::lock_guard lock(m_mutex);
            if (const auto found = m_descriptions.find(printer); found != m_descriptions.end())
                return found->second;
        }
        return Describe(printer);
    }

    /// The caller's thread stands still: nothing may change while it prints.
    bool Submit(const Job& job) override {
        const BriefWait wait;
        const auto transfer = std::make_shared<Transfer>(job);
        std::packaged_task<bool()> sending([transfer] { return Send(*transfer); });
        std::future<bool> result = sending.get_future();
        std::thread(std::move(sending)).detach();
        return AwaitEnd(*transfer, std::move(result));
    }

private:
    std::mutex m_mutex;
    std::map<std::wstring, std::shared_ptr<const Description>> m_descriptions; ///< The last of each printer.
};

} // namespace

/// For TheSpooler.
extern "C" Spooler& OpenSpooler() {
    static Spooler& spooler = *new CupsSpooler;
    return spooler;
}

} // namespace Platform
