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
using Names = std::vector<std::wstring>;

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
using DestinationInfo = std::unique_ptr<cups_dinfo_t, FreeWith<cupsFreeDestInfo>>;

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

/// Where the server's answers are counted: whoever waits is patient with each.
using AnswerCount = std::atomic<int>;

/// The library tries again and again after each of its own time-outs, and so is left behind with them. The answer is
/// empty when none has come.
template <class Question, class Answer = std::invoke_result_t<Question, http_t*, AnswerCount&>>
Answer Ask(Question question) {
    const auto answer = std::make_shared<Answer>();
    const auto ask = [=](AnswerCount& answers) {
        if (const Connection connection = Connect())
            *answer = question(connection.get(), answers);
    };
    return AwaitAnswers(ask, std::chrono::seconds(kPatienceInSeconds)) ? std::move(*answer) : Answer();
}

/// In alphabetical order.
std::optional<Names> ReadNames(http_t* connection, AnswerCount& answers) {
    ipp_t* question = ippNewRequest(IPP_OP_CUPS_GET_PRINTERS);
    ippAddString(question, IPP_TAG_OPERATION, IPP_TAG_NAME, "requesting-user-name", nullptr, cupsUser());
    ippAddString(question, IPP_TAG_OPERATION, IPP_TAG_KEYWORD, "requested-attributes", nullptr, "printer-name");
    const std::unique_ptr<ipp_t, FreeWith<ippDelete>> answer(cupsDoRequest(connection, question, "/"));
    ++answers;
    const ipp_status_t status = cupsLastError();
    if (!answer || (status > IPP_STATUS_OK_CONFLICTING && status != IPP_STATUS_ERROR_NOT_FOUND))
        return std::nullopt;

    Names names;
    for (ipp_attribute_t* name = ippFindAttribute(answer.get(), "printer-name", IPP_TAG_NAME); name;
         name = ippFindNextAttribute(answer.get(), "printer-name", IPP_TAG_NAME))
        names.push_back(FromUtf8(ippGetString(name, 0, nullptr)));
    return names;
}

/// With the options that the user has saved for it. Null stands for the default printer.
Destination ReadDestination(http_t* connection, const char* printer, AnswerCount& answers) {
    Destination destination(cupsGetNamedDest(connection, printer, nullptr));
    ++answers;
    return destination;
}

/// A set of options that is the user's default holds for its printer.
Destination FindDestination(http_t* connection, const std::string& printer, AnswerCount& answers) {
    Destination usual = ReadDestination(connection, nullptr, answers);
    return usual && usual->name == printer ? std::move(usual) : ReadDestination(connection, printer.c_str(), answers);
}

/// Not a device that was only seen on the network.
bool IsQueue(const cups_dest_t& destination) {
    return cupsGetOption("printer-uri-supported", destination.num_options, destination.options);
}

/// The first printer when none is the default; only then it reads the names.
Destination FindDefault(http_t* connection, std::optional<Names>& names, AnswerCount& answers) {
    Destination usual = ReadDestination(connection, nullptr, answers);
    if (usual && IsQueue(*usual))
        return usual;
    names = ReadNames(connection, answers);
    return names && !names->empty() ? ReadDestination(connection, ToUtf8(names->front()).c_str(), answers) : nullptr;
}

/// What it can do.
DestinationInfo ReadInfo(http_t* connection, const Destination& destination, AnswerCount& answers) {
    DestinationInfo info(destination ? cupsCopyDestInfo(connection, destination.get()) : nullptr);
    ++answers;
    return info;
}

/// By its name: the library's own search compares exact sizes, which printers round. Nothing when there is none.
std::optional<KnownPaper> DefaultPaper(http_t* connection, cups_dest_t* destination, cups_dinfo_t* info) {
    if (auto saved = SavedPaper(*destination))
        return saved;
    const char* name = ippGetString(cupsFindDestDefault(connection, destination, info, "media"), 0, nullptr);
    return name ? FindPaperNamed(name) : std::nullopt;
}

std::shared_ptr<const Description> ReadDescription(http_t* connection, const Destination& destination,
                                                   AnswerCount& answers) {
    const DestinationInfo info = ReadInfo(connection, destination, answers);
    if (!info)
        return nullptr;

    std::vector<cups_size_t> sizes(
        cupsGetDestMediaCount(connection, destination.get(), info.get(), CUPS_MEDIA_FLAGS_DEFAULT));
    for (int index = 0; index < std::ssize(sizes); ++index)
        cupsGetDestMediaByIndex(connection, destination.get(), info.get(), index, CUPS_MEDIA_FLAGS_DEFAULT,
                                &sizes[index]);
    Description description =
        DescribeMedia(FromUtf8(destination->name), sizes, DefaultPaper(connection, destination.get(), info.get()));
    description.defaultOrientation = SavedOrientation(*destination);
    description.defaultCopies = SavedCopies(*destination);
    ReadDriver(connection, *destination, description);
    ++answers;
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
    AnswerCount steps = 0; ///< That the server has taken.
    std::atomic<bool> hasJob = false;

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
    const Destination destination = connection ? FindDestination(connection.get(), printer, transfer.steps) : nullptr;
    const DestinationInfo info = ReadInfo(connection.get(), destination, transfer.steps);
    if (!info)
        return false;
    JobOptions options(*destination);
    SetOptions(options, transfer.job);
    int id = 0;
    cupsCreateDestJob(connection.get(), destination.get(), info.get(), &id, title.c_str(), options.Count(),
                      options.List());
    if (id <= 0)
        return false;
    transfer.hasJob = true;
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
                             : transfer.hasJob  ? kPatienceOfConnectionInSeconds
                                                : kPatienceInSeconds;
        if (turns >= patience * kTurnsPerSecond) {
            transfer.Cancel();
            return false;
        }
    }
    return result.get();
}

class CupsSpooler final : public Spooler {
public:
    std::optional<Names> List() override { return Ask(ReadNames); }

    Usual DescribeDefault(const std::wstring& other) override {
        const Usual usual = Ask([other](http_t* connection, AnswerCount& answers) {
            std::optional<Names> names;
            Usual found{ReadDescription(connection, FindDefault(connection, names, answers), answers)};
            if (found.printer && !other.empty() && found.printer->name != other) {
                if (!names)
                    names = ReadNames(connection, answers);
                found.isOtherGone = names && std::ranges::count(*names, other) == 0;
            }
            return found;
        });
        Remember(usual.printer);
        return usual;
    }

    std::shared_ptr<const Description> Describe(const std::wstring& printer) override {
        if (printer.empty())
            return nullptr;
        return Remember(Ask([name = ToUtf8(printer)](http_t* connection, AnswerCount& answers) {
            return ReadDescription(connection, FindDestination(connection, name, answers), answers);
        }));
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
    std::shared_ptr<const Description> Remember(std::shared_ptr<const Description> description) {
        if (description) {
            const std::lock_guard lock(m_mutex);
            m_descriptions[description->name] = description;
        }
        return description;
    }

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
