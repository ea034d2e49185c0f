#pragma once

#include "platform/printing/cups/Spooler.h"

#include <chrono>
#include <future>
#include <map>
#include <optional>
#include <thread>

namespace Platform {

/// The library would ask for them on the terminal. Holds for the calling thread.
void ForbidPasswords();

/// On a thread of its own, which is left behind when nobody waits any longer.
template <class Question, class Answer = std::invoke_result_t<Question>>
std::future<Answer> Begin(Question question) {
    std::packaged_task<Answer()> task(std::move(question));
    std::future<Answer> answer = task.get_future();
    std::thread([task = std::move(task)]() mutable {
        ForbidPasswords();
        task();
    }).detach();
    return answer;
}

/// What the print system prints to.
struct Queue {
    std::string name;
    std::string shownName; ///< Of one that was made for a printer on the network, that one's; "" if unknown.
    std::string address;   ///< Of its printer.
    bool isTemporary = false;
    bool takesJobs = true;      ///< A temporary one does when it is ready.
    std::chrono::seconds age{}; ///< Since it has changed.
};

/// The print system makes a queue for it when it is asked.
struct NetworkPrinter {
    std::string name;           ///< As its owner calls it.
    std::string address;        ///< As in "ipp://host:631/ipp/print".
    std::string reachable = {}; ///< The address by which the print system finds it. Only a chosen one has it.
};

/// As programs name the queue of a printer. Of all but Latin letters and digits only "_" is left.
std::string ToQueueName(std::string_view printer);

/// By its own name or that of its queue.
bool IsCalled(const std::string& printer, const std::string& name);

/// Those that are there now and have none of the queues. Takes half a second, and two when one has gone or the service
/// that watches the network is silent; less when the wanted one, which may be empty, is found. Nothing at once when
/// there is no such service.
std::optional<std::vector<NetworkPrinter>> FindOnNetwork(const std::vector<Queue>& queues, const std::string& wanted);

/// How well a printer's papers suit, the best first.
enum class Papers { ForLetters, LargeEnough, TooSmall };

Papers RatePapers(const std::vector<Spooler::Medium>& media);

/// Asks printers for their papers, each until it answers.
class PaperSurvey {
public:
    /// Of those with the best papers the first that it hasn't chosen before; nothing when all are worse than that. One
    /// that sleeps or hangs is awaited only when no other has paper for letters. One that has refused is asked again.
    std::optional<NetworkPrinter> Choose(const std::vector<NetworkPrinter>& printers, Papers worst,
                                         std::chrono::milliseconds patience);
    /// Somebody hasn't answered yet, and may be asleep.
    bool IsAwaitingAny() const;

private:
    struct Reply {
        std::optional<Papers> papers; ///< Nothing when the printer hasn't answered.
        std::string reachable;
        bool isNameUseless; ///< No name server knows the printer's host.
    };
    using Answer = std::shared_future<Reply>;

    static bool HasCome(const Answer& answer) {
        return answer.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
    }
    static bool IsRefusal(const Answer& answer) { return answer.valid() && HasCome(answer) && !answer.get().papers; }

    std::map<std::string, Answer> m_answers; ///< By the printers' names. That of a chosen one is gone.
};

} // namespace Platform
