#include "platform/printing/cups/Spooler.h"

#include "platform/system/LateLibrary.h"

#include <iostream>

namespace Platform {
namespace {

const OwnLateLibrary library("spooler");

} // namespace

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
