#pragma once

#include "plugins/lan/files/Records.h"

/// Opens an office's addresses in the user's own programs.
namespace LumoLan::TShellExec {

void CallEMail(const TBranchRec& office);

/// An address without "http://" or "https://" gets the first.
void CallWebsite(const TBranchRec& office);

} // namespace LumoLan::TShellExec
