#pragma once

#include "plugins/lan/files/Records.h"

#include <functional>

// What the program shows of the networks. Pictures are named as in the set that the program gets with the page, a
// card's logo by the card's Reserved; links and elements have names that the plug-in knows when they are clicked.
// `cityName` is the open city's: addresses in it don't name it.

namespace LumoLan::THTMLMaker {

// A card in the directory, folded and unfolded, and as it is printed and copied.

std::wstring MakeDirHeader(const TCardRec& card);
std::wstring MakeDirContent(std::wstring_view cityName, const TAddrTableRec& table, const TCardRec& card);
std::wstring MakeDirPrintContent(std::wstring_view cityName, const TAddrTableRec& table, const TCardRec& card);
std::wstring MakeClipboardText(const TAddrTableRec& table, const TCardRec& card);

// What the directory shows before any search.

std::wstring MakeStartContent();
std::wstring MakeStartText();

/// The link to the card in the cell of the network's own firm.
std::wstring MakeOrgLink(const TCardRec& card);

using CardList = std::vector<const TCardRec*>;

/// The tab of a building's callout.
struct Tab {
    const TAddrTableRec& table;
    /// All networks that it tells of.
    const CardList& cards;
    /// Whether a network is among the directory's present results. Those come first, the others are folded.
    std::function<bool(const TCardRec&)> isFound;
};

/// The tab has a part for the offices in the building, one for the networks that cover it, or both.
struct TabPart {
    const CardList& cards;
    /// Unfolds the first entry.
    bool openFirst = false;
    // Whether the tab begins and ends with this part.
    bool starting = true;
    bool ending = true;
};

std::wstring MakeHouseInfo(const Tab& tab, const TabPart& part);

/// `building` is the program's index of the building.
std::wstring MakeOfficeInfo(const Tab& tab, const TabPart& part, DWORD building);

} // namespace LumoLan::THTMLMaker
