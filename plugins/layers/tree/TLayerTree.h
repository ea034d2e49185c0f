#pragma once

#include "platform/windows/TreeView.h"
#include "platform/windows/WindowObject.h"
#include "plugins/layers/frame/TLayerSession.h"
#include "plugins/layers/tree/Places.h"
#include "plugins/layers/tree/TreePictures.h"

namespace LumoLayer {

/// The layers as a tree, in which the user moves them about. Its items stand for objects, which know them. What lies in
/// a folder gets its items when that is opened for the first time. A group's reload may destroy objects while messages
/// are handled: an item whose object is gone shows, but stands for nothing.
class TLayerTree : public WindowObject {
public:
    struct Events {
        /// Another selection
        std::function<void()> onSelection;
        /// On an item
        std::function<void()> onDoubleClick;
        /// On the screen
        std::function<void(POINT)> onContextMenu;
    };
    TLayerTree(TLayerSession& session, HWND parent, Events events);

    /// A built-in picture, by its number.
    static TPicture GetIcon(int number) { return TreePictures::GetBuiltIn(number); }
    /// All pictures, as TreePictures tells.
    HIMAGELIST Pictures() const { return m_pictures.List(); }

    void Clear();
    /// With all that is in it. A null folder means the top level. A folder that hides its contents gets no item.
    void AddObjectNode(TUIObject& object, TUIFolder* folder);
    /// After a change of the object or of what is in it.
    void RefreshNode(TUIObject& object);
    /// With those below it. The object stays.
    void DeleteNode(TUIObject& object);
    void Expand(const TUIFolder& folder);

    /// In the order in which they were chosen.
    std::vector<TUIObject*> Selected() const;
    /// That one alone; null selects nothing.
    void Select(TUIObject* object);
    /// Whether the user finds it there, if need be in closed folders.
    bool Holds(const TUIObject& object) const;
    /// Null for an empty tree.
    TUIObject* First() const;
    /// The object above it in the same folder, or else its folder; null when it is the very first.
    TUIObject* Before(const TUIObject& object) const;
    /// The first folder of notes in the tree, or null.
    TUIObject* FindNotesFolder() const;
    /// Of the objects in the tree, how many have a time span.
    int CountTimeSpans() const;

private:
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    std::optional<LRESULT> OnReflected(UINT message, WPARAM wParam, LPARAM lParam) override;
    LRESULT OnDraw(NMTVCUSTOMDRAW& drawing) const;
    std::optional<COLORREF> ColourOf(TUIObject& object) const;
    void OpenMenu(POINT screenPoint);

    TUIObject* ObjectOf(HTREEITEM item) const;
    TUIObject* Relative(const TUIObject& object, WPARAM relation) const;
    HTREEITEM ItemUnderPointer() const;
    void AddNode(TUIObject& object, HTREEITEM parent, HTREEITEM before = nullptr);
    /// Those that are missing.
    void AddChildNodes(TUIFolder& folder);
    /// Makes the item of an object that the tree holds.
    void NeedNode(TUIObject& object);
    bool HasNodesOf(const TUIFolder& folder) const;
    TVITEMW Describe(const TUIObject& object);
    void DescribeNode(const TUIObject& object);

    bool BeginDrag();
    bool DragOver(HTREEITEM item);
    void EndDrag(HTREEITEM item, bool drops);
    void Move(const std::vector<TUIObject*>& dragged, const DropPlace& place);
    std::vector<TUIObject*> DraggedObjects() const;

    TLayerSession& m_session;
    const Events m_events;
    TreePictures m_pictures;
    std::vector<HTREEITEM> m_draggedNodes;
};

} // namespace LumoLayer
