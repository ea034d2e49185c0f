#include "platform/sync/BriefWait.h"
#include "platform/system/CodePages.h"
#include "platform/system/FreeWith.h"
#include "spooler/Features.h"
#include "spooler/Media.h"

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

/// The library tries again and again after each of its own time-outs, so the question is asked on a thread that can be
/// left behind. It must own all that it uses. The answer is empty when the time is over.
template <class Question, class Answer = std::invoke_result_t<Question>>
Answer AskInTime(Question question) {
    const BriefWait wait;
    std::packaged_task<Answer()> task(std::move(question));
    std::future<Answer> answer = task.get_future();
    std::thread asker(std::move(task));

    // Turns are counted, not the time: when the whole machine stands still for seconds, so does the server.
    constexpr std::chrono::milliseconds kTurn(100);
    int turns = std::chrono::seconds(kPatienceInSeconds) / kTurn;
    while (answer.wait_for(kTurn) != std::future_status::ready) {
        if (--turns == 0) {
            asker.detach();
            return {};
        }
    }
    asker.join();
    return answer.get();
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

/// By its name: the library's own search compares exact sizes, which printers round. Null when there is none.
const pwg_media_t* DefaultMedium(http_t* connection, cups_dest_t* destination, cups_dinfo_t* info) {
    if (const pwg_media_t* saved = SavedPaper(*destination))
        return saved;
    const char* name = ippGetString(cupsFindDestDefault(connection, destination, info, "media"), 0, nullptr);
    if (!name)
        return nullptr;
    const pwg_media_t* standard = pwgMediaForPWG(name);
    return standard ? standard : pwgMediaForPPD(name);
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
    const pwg_media_t* preferred = DefaultMedium(connection.get(), destination.get(), info.get());
    Description description = DescribeMedia(printer, sizes, preferred ? preferred->pwg : "");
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

bool SendDocument(http_t* connection, const char* printer, int id, const char* title, const Spooler::Job& job) {
    const char* format = job.document.starts_with("%!") ? CUPS_FORMAT_POSTSCRIPT : CUPS_FORMAT_PDF;
    if (cupsStartDocument(connection, printer, id, title, format, 1) != HTTP_STATUS_CONTINUE)
        return false;
    for (std::string_view rest = job.document; !rest.empty(); rest.remove_prefix(std::min(kPortion, rest.size()))) {
        const std::string_view portion = rest.substr(0, kPortion);
        if (!job.goesOn() || cupsWriteRequestData(connection, portion.data(), portion.size()) != HTTP_STATUS_CONTINUE)
            return false;
    }
    return cupsFinishDocument(connection, printer) <= IPP_STATUS_OK_CONFLICTING;
}

class CupsSpooler final : public Spooler {
public:
    std::optional<Listing> List() override { return AskInTime(ReadListing); }

    std::shared_ptr<const Description> Describe(const std::wstring& printer) override {
        const auto description = AskInTime([printer] { return ReadDescription(printer); });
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

    bool Submit(const Job& job) override {
        // A job that is under way cannot be left behind, so it is begun only with a server that answers.
        const BriefWait wait;
        const Connection connection = Describe(job.printer) ? Connect() : nullptr;
        if (!connection)
            return false;

        const std::string printer = ToUtf8(job.printer);
        const std::string title = ToUtf8(job.title);
        const Destination destination = FindDestination(connection.get(), printer);
        if (!destination)
            return false;
        JobOptions options(*destination);
        SetOptions(options, job);
        const int id = cupsCreateJob(connection.get(), printer.c_str(), title.c_str(), options.Count(), options.List());
        if (id <= 0)
            return false;
        if (SendDocument(connection.get(), printer.c_str(), id, title.c_str(), job))
            return true;

        if (const Connection fresh = Connect())
            cupsCancelJob2(fresh.get(), printer.c_str(), id, 0);
        return false;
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
