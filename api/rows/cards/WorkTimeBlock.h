#pragma once

#include "api/rows/cards/CardContent.h"

#include <iosfwd>
#include <string>

struct IVeskCOMDataRowOrgFilInternal;

// The hours of a branch on a card: today's in one line, or, expanded, the week with its comment. Nothing is written
// for a branch without a schedule, and the clipboard has only the expanded form.

/// A card on the screen has the screen's width, any other that of print; a callout always has the screen's.
enum class CardListWidth { OfContent, Screen };

/// An empty id is left out.
struct WorkTimeBlockIds {
    /// Follows CardLink::kWorkTime in the links that fold and unfold the block.
    std::wstring linkKey;
    std::wstring block;
    std::wstring table;
};

void WriteWorkTimeBlock(std::wostream& out, CardContent content, IVeskCOMDataRowOrgFilInternal& branch, bool expanded,
                        CardListWidth width, const WorkTimeBlockIds& ids);

void WriteWorkTimeBlockScreen(std::wostream& out, IVeskCOMDataRowOrgFilInternal& branch, bool expanded,
                              const WorkTimeBlockIds& ids);

/// Its links carry the branch's row.
void WriteWorkTimeBlockForFilial(std::wostream& out, CardContent content, IVeskCOMDataRowOrgFilInternal& branch,
                                 bool expanded, const std::wstring& blockId, const std::wstring& tableId);

/// With its unit.
std::wstring_view GetCardListWidth(CardListWidth width, CardContent content);

/// Stands between the organisations of a callout.
std::wstring MakeCardSeparatorHtml();
