#pragma once

#include "api/idl/Directory.h"
#include "data/query/free_filters.h"

#include <memory>
#include <vector>

using RowFilter = std::shared_ptr<VeskData::i_external_index_filter>;

/// Passes just these rows, which may come in any order.
RowFilter MakeListedRowsFilter(std::vector<std::uint32_t> rows);

/// Lets a plug-in read its own criteria, and gives the filters that it adds meanwhile; those of a call that fails too,
/// because the criteria that it has read stay used.
std::vector<RowFilter> AskForQuickFilters(VeskCore::IStdDirectoryCustomFilterController& controller,
                                          VeskCore::IDirectoryCriteriaHelper& criteria);
