#pragma once

#include "plugins/layers/document/TUIDocument.h"

// Where objects come to lie in the document that the user adds, or drags about in the tree.

namespace LumoLayer {

/// The selected folder, or the one around what is selected; with no selection, the document. Never a read-only one, for
/// what lies there is not saved.
TUIFolder& FindTarget(TUIDocument& document, TUIObject* selected);

struct DropPlace {
    TUIFolder& folder;
    /// The objects go in front of it; null means the end of the folder.
    TUIObject* before;
};

/// Where objects go that are dropped on that one, or on none. Nothing when they can't go there, for it is one of them
/// or lies in one.
std::optional<DropPlace> FindDropPlace(TUIDocument& document, TUIObject* target, std::span<TUIObject* const> dragged);

struct Refusal {
    const wchar_t* text;
    const wchar_t* caption;
};

/// Why the user may not do it.
std::optional<Refusal> FindRefusal(const DropPlace& place, std::span<TUIObject* const> dragged);

inline constexpr Refusal kNothingIntoGroups{L"Невозможно добавить объект в обновляемую группу", L"Ошибка"};

/// Takes them out of their folders. They keep their order.
TChildren::Objects TakeObjects(std::span<TUIObject* const> objects);
void MoveObjects(const DropPlace& place, std::span<TUIObject* const> dragged);

} // namespace LumoLayer
