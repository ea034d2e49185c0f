#pragma once

#include "plugins/lan/api/JQMain.h"
#include "plugins/lan/files/Records.h"

/// Finds out which rows of the open city the addresses of networks are. Names are compared in any case. Throws
/// _com_error when the program refuses a query.
namespace LumoLan::TFeatureLoader {

/// Looks up every address with its building. A street or house that isn't there loses its AddrId, but no FeaId; a city
/// that isn't there loses neither.
void CreateFeatures(TJQBaseView& view, TAddrTableRec& table);

/// Looks up buildings alone: of the addresses that have none, or else of all. One that isn't found stays as it was.
void LoadFeatures(TJQBaseView& view, TAddrTableRec& table, bool renew);

} // namespace LumoLan::TFeatureLoader
