#pragma once

#include "platform/windows/WindowObject.h"
#include "plugins/layers/frame/TLayerSession.h"

namespace LumoLayer {

/// The layers as a tree. Its items stand for objects, which know them.
class TLayerTree : public WindowObject {
public:
    struct Events {
        /// Another selection, or a click
        std::function<void()> onSelection;
        std::function<void()> onDoubleClick;
        /// On the screen
        std::function<void(POINT)> onContextMenu;
    };
    TLayerTree(TLayerSession& session, HWND parent, Events events);
    ~TLayerTree() override;

    /// A built-in picture, by its number.
    static TPicture GetIcon(int number);

    void Clear();
    /// With all that is in it. A null folder means the top level.
    void AddObjectNode(TUIObject& object, TUIFolder* folder);
    /// After a change of the object or of what is in it.
    void RefreshNode(TUIObject& object);
    /// With those below it. The object stays.
    void DeleteNode(TUIObject& object);

    /// In the order in which they were chosen.
    std::vector<TUIObject*> Selected() const;
    /// That one alone; null selects nothing.
    void Select(TUIObject* object);
    /// Null for an empty tree.
    TUIObject* First() const;
    /// The first folder of notes in the tree, or null.
    TUIObject* FindNotesFolder() const;
    /// Of the objects in the tree, how many have a time span.
    int CountTimeSpans() const;
};

} // namespace LumoLayer
