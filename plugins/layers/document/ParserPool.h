#pragma once

#include "plugins/layers/kml/TKMLParser.h"

namespace LumoLayer {

/// Has a parser for everybody who reads or writes layers, for a download in one may take as long as it likes.
class ParserPool {
public:
    /// All have the main one's settings, and at first its folder.
    explicit ParserPool(std::shared_ptr<TKMLParser> main);

    /// It is the borrower's alone while he holds it, and forgets then what it has read.
    std::shared_ptr<TKMLParser> Lend();
    /// Relative names start there, for parsers that are lent from then on.
    void UseFolder(const std::wstring& folder) { m_folder = folder; }
    /// Ends all downloads.
    void Abort();

private:
    struct Lendable {
        std::shared_ptr<TKMLParser> parser;
        std::weak_ptr<TKMLParser> lent;
    };
    /// The main one first.
    std::vector<Lendable> m_parsers;
    std::wstring m_folder;
};

} // namespace LumoLayer
