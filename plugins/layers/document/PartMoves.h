#pragma once

#include "plugins/layers/document/TUIDocument.h"

namespace LumoLayer {

// What the user drags from one part of his layers to the other is always in one of their files. So while these are
// saved, one after the other, it is in both. There are also two copies after a save that was broken off, and when
// another window has changed it where it was. Then it lies where the copy is that has moved more often, and says what
// the user has changed in the other one. If he has changed both, both stay.

/// Objects that are about to move.
class PartMoves {
public:
    explicit PartMoves(std::span<TUIObject* const> objects);
    /// They are in their new place.
    void Note() const;

private:
    struct Former {
        TUIObject* object;
        bool isUsers;
        unsigned moves;
    };
    std::vector<Former> m_former;
};

/// What the user's file has to keep until that of the release part is saved. Of FMovedToRelease, so many are settled.
std::vector<TUIObject*> FindMoved(TUIDocument& document, std::size_t settled);
/// Of two copies of an object in both parts, takes out the one that has moved less often, unless both are needed.
void DropFormerCopies(TUIDocument& document);

/// What it says, with its look, wherever it lies.
std::size_t ContentOf(TUIObject& object);
/// For the object in a file.
std::wstring UidWithMoves(const TUIObject& object, unsigned moves);
void LoadUid(const TKMLFeature& feature, TUIObject& object);

} // namespace LumoLayer
