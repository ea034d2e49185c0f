#include "platform/printing/cups/Spooler.h"

#include "platform/system/LateLibrary.h"

#include <iostream>

namespace Platform {

Spooler& TheSpooler() {
    static Spooler& spooler = []() -> Spooler& {
        try {
            Spooler& (*open)() = LateLibrary::Own("spooler")["OpenSpooler"];
            return open();
        } catch (const std::runtime_error& error) {
            std::cerr << error.what() << '\n';
            return *new Spooler;
        }
    }();
    return spooler;
}

} // namespace Platform
