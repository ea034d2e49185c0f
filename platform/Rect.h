#pragma once

#include "platform/Types.h"

#include <algorithm>

constexpr LONG Width(const RECT& rect) {
    return rect.right - rect.left;
}

constexpr LONG Height(const RECT& rect) {
    return rect.bottom - rect.top;
}

constexpr bool IsRectEmpty(const RECT* rect) {
    return rect->right <= rect->left || rect->bottom <= rect->top;
}

constexpr bool PtInRect(const RECT* rect, POINT point) {
    return point.x >= rect->left && point.x < rect->right && point.y >= rect->top && point.y < rect->bottom;
}

constexpr void OffsetRect(RECT* rect, int dx, int dy) {
    *rect = {rect->left + dx, rect->top + dy, rect->right + dx, rect->bottom + dy};
}

constexpr void InflateRect(RECT* rect, int dx, int dy) {
    *rect = {rect->left - dx, rect->top - dy, rect->right + dx, rect->bottom + dy};
}

/// False, with an all-zero result, when the two share nothing.
constexpr bool IntersectRect(RECT* result, const RECT* a, const RECT* b) {
    const RECT shared{std::max(a->left, b->left), std::max(a->top, b->top), std::min(a->right, b->right),
                      std::min(a->bottom, b->bottom)};
    *result = IsRectEmpty(&shared) ? RECT{} : shared;
    return !IsRectEmpty(result);
}

/// An empty operand is left out; false, with an all-zero result, when both are empty.
constexpr bool UnionRect(RECT* result, const RECT* a, const RECT* b) {
    if (IsRectEmpty(a))
        *result = IsRectEmpty(b) ? RECT{} : *b;
    else if (IsRectEmpty(b))
        *result = *a;
    else
        *result = {std::min(a->left, b->left), std::min(a->top, b->top), std::max(a->right, b->right),
                   std::max(a->bottom, b->bottom)};
    return !IsRectEmpty(result);
}
