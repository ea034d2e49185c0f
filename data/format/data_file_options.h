#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

namespace VeskData {

/// The side of the road that traffic keeps to; stored as "l" or "r".
enum class traffic_side { left = 0, right = 1 };

struct phone_prefix_replacement {
    std::wstring prefix;
    std::wstring replacement;

    bool operator==(const phone_prefix_replacement&) const = default;
};

/// The map window builds an extra element from it when the first two numbers are not 0.
struct map_reference {
    std::string text;
    std::array<std::uint32_t, 4> numbers{};

    bool operator==(const map_reference&) const = default;
};

/// The options of a city data file, with the values of a file that has none; each field is named after its key.
struct data_file_options {
    bool maaon = false; ///< The map is antialiased by default.
    std::uint32_t maalc = 0;
    bool mp3d = false;                           ///< The map offers its 3D mode.
    std::vector<phone_prefix_replacement> dphcr; ///< Turn a phone number into the one to dial.
    map_reference msref;
    bool aaao = false;
    std::uint32_t abtct = 0; ///< Period of the toolbar banner in milliseconds; 0 stops it.
    std::uint32_t trchc = 5000;
    bool fbon = false;  ///< Feedback is offered.
    bool rubon = false; ///< The rubricator is offered.
    std::uint32_t ssact = 0xFFFFFFFF;
    bool rtrl = false;
    traffic_side rotr = traffic_side::right;
    std::uint32_t ctrws = 56;

    // In a file that has options, each of these four is empty unless it is stored.
    std::string rnprj = "UMLRULIC";
    std::string dcw = "3D";
    std::string adcop; ///< Extra text of the About dialog.
    std::string ddgc;

    bool operator==(const data_file_options&) const = default;
};

/// Calls `visit(key, field)` for every option.
template <class Options, class Visitor>
void visit_option_keys(Options& options, Visitor visit) {
    visit("maaon", options.maaon);
    visit("maalc", options.maalc);
    visit("mp3d", options.mp3d);
    visit("dphcr", options.dphcr);
    visit("msref", options.msref);
    visit("aaao", options.aaao);
    visit("abtct", options.abtct);
    visit("trchc", options.trchc);
    visit("fbon", options.fbon);
    visit("rubon", options.rubon);
    visit("ssact", options.ssact);
    visit("rtrl", options.rtrl);
    visit("rotr", options.rotr);
    visit("ctrws", options.ctrws);
    visit("rnprj", options.rnprj);
    visit("dcw", options.dcw);
    visit("adcop", options.adcop);
    visit("ddgc", options.ddgc);
}

} // namespace VeskData
