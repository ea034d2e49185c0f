#pragma once

#include "platform/printing/Printers.h"

#include <memory>
#include <string_view>

namespace Platform {

/// All that is asked of CUPS. Each call has a connection of its own; a question is given up after 5 seconds. This base
/// class is a machine without CUPS.
class Spooler {
public:
    struct Medium {
        PrinterPaper paper;
        std::string keyword; ///< As in "iso_a4_210x297mm".
        SIZE size;           ///< Upright, in hundredths of a millimetre, like the edges.
        RECT edges;          ///< How far from each side the printer cannot reach.
    };

    struct Description {
        std::wstring name;
        std::vector<Medium> media; ///< Not empty.
        WORD defaultPaper;         ///< One of them.
    };

    struct Listing {
        std::vector<std::wstring> names;
        std::wstring defaultName; ///< Empty when none is the default.
    };

    struct Job {
        std::wstring printer;
        std::wstring title;
        std::string medium;
        int copies;
        bool collates;
        std::string_view pdf;
    };

    virtual ~Spooler() = default;

    virtual std::optional<Listing> List() { return std::nullopt; }

    /// Null when there is no such printer, or no answer.
    virtual std::shared_ptr<const Description> Describe(const std::wstring&) { return nullptr; }

    /// As Describe has last answered for the printer, if it ever has.
    virtual std::shared_ptr<const Description> Recall(const std::wstring&) { return nullptr; }

    /// False when the job was not accepted; nothing of it then stays in the queue.
    virtual bool Submit(const Job&) { return false; }
};

/// The first call loads it.
Spooler& TheSpooler();

} // namespace Platform
