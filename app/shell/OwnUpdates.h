#pragma once

/// Whether this program is updating itself or the cities, or has done so: it tells the user of that in its own way.
bool HasOwnUpdates();
