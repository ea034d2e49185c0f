#pragma once

#include "search/interpreter/TranslatedSearchResult.h"
#include "ui/search/popup/IPopupCtrlItem.h"

#include <functional>
#include <optional>

class UniSearchClientCustomized;
class UniSearchItemBase;

/// Which row a typed text means, among those that it has found. "Садовая 10" also finds house 102, and the houses 10 of
/// similar streets; but only the house that it names is meant, and for want of that its street.
class MeantHouse {
public:
    using Search = std::function<UniSearch::Interpreter::TranslatedSearchResults()>;
    /// Makes rows of what a search finds, as the field does; none when that fails.
    using RowMaker = std::function<PopupCtrlItems(const Search&)>;

    MeantHouse(std::shared_ptr<UniSearchClientCustomized> client, RowMaker makeRows, std::wstring text,
               PopupCtrlItems rows);

    /// The first row, unless that is another house than the text names; -1 when no row is meant.
    int FindRow();
    /// For want of a row that is meant: a new one for the street; null when the city has none that is called so.
    PopupCtrlItemPtr FindStreet();

private:
    /// Null for a row of another kind.
    const UniSearchItemBase* AsHouse(const PopupCtrlItemPtr& row) const;
    int Rate(const UniSearchItemBase& house);
    bool IsOnNamedStreet(const UniSearchItemBase& house);
    const PopupCtrlItems& GetNamedStreets();

    std::shared_ptr<UniSearchClientCustomized> m_client;
    RowMaker m_makeRows;
    std::wstring m_text;
    PopupCtrlItems m_rows;
    std::optional<PopupCtrlItems> m_namedStreets;
};
