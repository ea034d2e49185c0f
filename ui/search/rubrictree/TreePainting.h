#pragma once

#include "ui/search/rubrictree/VeskCustomTreeCtrl.h"

// How a VeskCustomTreeCtrl differs from a plain tree to the eye.

/// Answers a stage of the tree's NM_CUSTOMDRAW.
LRESULT DrawRubricTree(HWND tree, const IVeskCustomTreeDrawConfigurator& configurator, NMTVCUSTOMDRAW& drawing);

void PaintEmptyTree(HDC dc, const RECT& client, const VeskPaintManager& theme);
