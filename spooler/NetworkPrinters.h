#pragma once

#include "platform/printing/cups/Spooler.h"

#include <optional>

namespace Platform {

/// The library would ask for them on the terminal. Holds for the calling thread.
void ForbidPasswords();

/// One that was only seen on the network. The print system makes a queue for it when it is asked.
struct NetworkPrinter {
    std::string name;    ///< That of its queue.
    std::string address; ///< As in "ipp://host:631/ipp/print".
};

/// Where the printer is now that the library knows as "ipp://NAME._ipp._tcp.local/"; empty when it is gone. Any
/// other address stays. The library's own question often misses the answer, and then takes seconds longer.
std::string FindAddress(const std::string& uri);

/// Those that are there now and have no queue, neither of their name nor with their address. Takes half a second, and
/// two when the service that watches the network is silent.
std::vector<NetworkPrinter> FindOnNetwork(const std::vector<std::wstring>& queues,
                                          const std::vector<std::string>& addresses);

/// How well a printer's papers suit, the best first.
enum class Papers { ForLetters, LargeEnough, TooSmall };

Papers RatePapers(const std::vector<Spooler::Medium>& media);

/// The first of those with the best papers, by what they tell themselves. One that sleeps or hangs is awaited only when
/// no other has paper for letters. Nothing when none has answered for 4 seconds.
std::optional<NetworkPrinter> ChooseOnNetwork(const std::vector<NetworkPrinter>& printers);

} // namespace Platform
