#include "platform/printing/cups/Spooler.h"

#include "platform/programs/LateLibrary.h"

#include <algorithm>
#include <iostream>

namespace Platform {
namespace {

const OwnLateLibrary library("spooler");

} // namespace

const Spooler::Medium& Spooler::Description::FindMedium(WORD paper) const {
    const auto find = [this](WORD id) {
        return std::ranges::find(media, id, [](const Medium& medium) { return medium.paper.id; });
    };
    const auto found = find(paper);
    return found != media.end() ? *found : *find(defaultPaper);
}

Spooler& TheSpooler() {
    static Spooler& spooler = []() -> Spooler& {
        try {
            Spooler& (*open)() = library.Load()["OpenSpooler"];
            return open();
        } catch (const std::runtime_error& error) {
            std::cerr << error.what() << '\n';
            return *new Spooler;
        }
    }();
    return spooler;
}

} // namespace Platform
