#pragma once

/// The resource number of the program's icon, for LoadSharedIcon. Windows without an icon of their own show it.
constexpr int kProgramIcon = 128;
