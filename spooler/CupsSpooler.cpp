#include "platform/sync/BriefWait.h"
#include "platform/system/CodePages.h"
#include "platform/system/FreeWith.h"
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

using Connection = std::unique_ptr<http_t, FreeWith<httpClose>>;

struct FreeDestination {
    void operator()(cups_dest_t* destination) const { cupsFreeDests(1, destination); }
};

class Options {
public:
    Options(std::initializer_list<std::pair<const char*, std::string>> options) {
        for (const auto& [name, value] : options)
            count = cupsAddOption(name, value.c_str(), count, &list);
    }
    ~Options() { cupsFreeOptions(count, list); }
    Options(const Options&) = delete;
    Options& operator=(const Options&) = delete;

    int count = 0;
    cups_option_t* list = nullptr;
};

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
    const char* name = cupsGetOption("media", destination->num_options, destination->options);
    if (!name)
        name = ippGetString(cupsFindDestDefault(connection, destination, info, "media"), 0, nullptr);
    if (!name)
        return nullptr;
    const pwg_media_t* standard = pwgMediaForPWG(name);
    return standard ? standard : pwgMediaForPPD(name);
}

std::shared_ptr<const Description> ReadDescription(const std::wstring& printer) {
    const Connection connection = printer.empty() ? nullptr : Connect();
    if (!connection)
        return nullptr;
    const std::unique_ptr<cups_dest_t, FreeDestination> destination(
        cupsGetNamedDest(connection.get(), ToUtf8(printer).c_str(), nullptr));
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
    return std::make_shared<Description>(DescribeMedia(printer, sizes, preferred ? preferred->pwg : ""));
}

bool SendDocument(http_t* connection, const char* printer, int id, const char* title, std::string_view pdf) {
    return cupsStartDocument(connection, printer, id, title, CUPS_FORMAT_PDF, 1) == HTTP_STATUS_CONTINUE &&
           cupsWriteRequestData(connection, pdf.data(), pdf.size()) == HTTP_STATUS_CONTINUE &&
           cupsFinishDocument(connection, printer) <= IPP_STATUS_OK_CONFLICTING;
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
        const Options options{{"media", job.medium},
                              {"print-scaling", "none"},
                              {"copies", std::to_string(job.copies)},
                              {"multiple-document-handling", job.collates ? "separate-documents-collated-copies"
                                                                          : "separate-documents-uncollated-copies"}};
        const int id = cupsCreateJob(connection.get(), printer.c_str(), title.c_str(), options.count, options.list);
        if (id <= 0)
            return false;
        if (SendDocument(connection.get(), printer.c_str(), id, title.c_str(), job.pdf))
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
