#pragma once

#include "platform/windows/Windows.h"

// Numbers that stand for texts in messages between windows of this process. Texts that differ in case differ.

/// The text's number, with a reference more that GlobalDeleteAtom takes back; 0 on failure.
ATOM GlobalAddAtomW(const wchar_t* text);

/// 0 on success. The number may stand for another text as soon as its last reference is gone.
ATOM GlobalDeleteAtom(ATOM atom);

/// Empty when the number stands for nothing.
std::wstring GlobalGetAtomNameW(ATOM atom);
